/*
 * Checks how configured rows become the panels, heading, inputs and filters of a dashboard, and
 * how the settings screen divides and saves them. The helpers `row` and `options` build small
 * inputs, which the tests pass straight to the functions without drawing a page.
 */
import { beforeAll, expect, test } from "vitest";
import type { ConfigurePage } from "../../../contract/dashboards";
import { local } from "../../common/stores";
import labels from "../../messages/messages_en_us.json";
import { datesOf, filtersOf, type Input, inputsOf, listsOf } from "./dashboard/inputs";
import { headerOf, placePanels } from "./dashboard/layout";
import { dealRows, detailsOf, draftOf, editedRow } from "./settings/drafts";

// The expected titles are texts from the labels, so these must be stored before the first test
// runs.
beforeAll(() => local.write("languageLabelList", labels));

/**
 * By default a shown chart of half width. The cast allows a test to fill in only the fields that
 * matter to it.
 */
const row = (titleCode: string, more: Partial<ConfigurePage> = {}) =>
  ({
    titleCode,
    titleDisplay: "Graph",
    showGraph: "Y",
    chartFlag: "Y",
    chartType: "DYNAMIC",
    showPercent: "50",
    ...more,
  }) as ConfigurePage;
/**
 * Each value becomes a record of two columns that hold the same data.
 */
const options = (...values: string[]) =>
  values.map((columnData) => [0, 1].map(() => ({ columnName: "", columnData })));

test("shown panels take their share of twelve columns, or a third", () => {
  // Of twelve columns 50% is 6 and 25% is 3, while 34% and 33% both round to 4. 1% would round to
  // 0, so that panel gets the third, 4, instead.
  const widths = ["50", "100", "34", "33", "33", "1", "25"];
  const rows = [
    row("PINPUT1", { chartFlag: "I" }),
    ...widths.map((showPercent, i) => row(`PCHRT${i}`, { showPercent })),
  ];
  // The input row, the hidden row and the row flagged "N" drop out, which leaves seven of the ten.
  const placed = placePanels([...rows, row("PCHRT8", { showGraph: "N" }), row("PCHRT9", { chartFlag: "N" })]);
  expect(placed.map(({ columns }) => columns)).toEqual([6, 12, 4, 4, 4, 4, 3]);
});

test("titles come from the labels alone, and the panel titled Registered Users is left out", () => {
  // "constructor" is a property that plain objects inherit, so it shows that only the labels' own
  // keys count. Like "Mine", it has no label, and such panels are named after their type: "Graph"
  // or "Grid".
  const titles = ["Overview by class", "constructor", "Registered Users", "RegisteredUser"];
  const rows = [
    ...titles.map((titleDisplay) => row("PCHRT", { titleDisplay })),
    row("PCHRT", { titleDisplay: "Mine", defaultGraphType: "GRID" }),
  ];
  expect(placePanels(rows).map(({ title }) => title)).toEqual([
    "Overview by category",
    "Graph",
    "Registered User",
    "Grid",
  ]);
});

test("the page's heading counts only before the stat boxes", () => {
  // The same two rows are given in both orders. The box is kept each time, but the heading is lost
  // when it comes second.
  const [heading, box] = [row("PHDR", { chartFlag: "N" }), row("PSTS1", { chartFlag: "N" })];
  expect([headerOf([heading, box]), headerOf([box, heading])]).toEqual([
    { heading: "Graph", boxes: [box] },
    { heading: undefined, boxes: [box] },
  ]);
});

test("a list sends -1 while it is missing or wholly chosen, else what is chosen", () => {
  // PINPUT3 offers "ALL" and starts wholly chosen, so it sends "-1". PINPUT4 has no such entry and
  // starts with its first value, "7". PINPUT5 has no data at all and sends "-1".
  const data = new Map([
    ["PINPUT3", options("ALL", "1", "2", "3")],
    ["PINPUT4", options("7", "8")],
  ]);
  const inputs = inputsOf(
    ["PINPUT1", "PINPUT3", "PINPUT4", "PINPUT5"].map((code) => row(code)),
    data,
  );
  expect(listsOf(inputs, "PINPUT")).toMatchObject({
    text: "-1",
    parameter4: "7",
    parameter5: "-1",
    parameter7: "-1",
  });
  // "3" and "1" come out as "1,3", whatever the order of choosing. An empty choice gives an empty
  // text, which differs from the "-1" for everything.
  const choosing = (chosen: string[]) => listsOf([{ ...inputs[1], chosen } as Input], "PINPUT").text;
  expect([choosing(["3", "1"]), choosing([])]).toEqual(["1,3", ""]);
  expect(datesOf(inputs)).toEqual({ fromDate: expect.stringMatching(/^\d\d\/01\/\d{4}$/), toDate: "null" });
});

test("a filter is offered where it leaves a choice, and starts with what the board was narrowed to", () => {
  // The second filter has a single value and the third has just one besides "null", so neither is
  // offered.
  const data = new Map(
    [options("1", "2"), options("1"), options("null", "2"), options("3", "4")].map((rows, i) => [
      `FILTER${i + 1}`,
      rows,
    ]),
  );
  // "4,7" meets the options "3" and "4" of FILTER4, which leaves "4" as chosen. The "-1" for
  // FILTER1 means all of its values.
  const asked = { text: "-1", parameter4: "9", parameter5: "-1", parameter6: "4,7", parameter7: "-1" };
  const filters = filtersOf(data, asked);
  expect(filters).toMatchObject([
    { code: "FILTER1", chosen: ["1", "2"] },
    { code: "FILTER4", chosen: ["4"] },
  ]);
  // Parameters without an offered filter keep what was asked, as the "9" of `parameter4` does.
  expect(listsOf(filters, "FILTER", asked)).toEqual({ ...asked, parameter6: "4" });
});

test("sections take runs of rows, and nothing is shown behind a row out of place", () => {
  // PCHRT1 fits neither header nor map, so those sections stay empty, and the chart section takes
  // it together with RCHART1. PHDR then comes too late for its section and blocks PEXP behind it.
  const dealt = dealRows(["PINPUT1", "PCHRT1", "RCHART1", "PHDR", "PEXP"].map((code) => row(code)));
  expect(dealt.map(({ rows }) => rows.length)).toEqual([1, 0, 0, 2, 0, 0]);
});

test("a row without a chart is saved without chart values, and a chart's empty bound as 0", () => {
  // Both rows hold the same values, so the differences in the results come from the title code
  // alone.
  const values = {
    graphColor: "#112233,",
    minGraphValue: "2.500000",
    maxGraphValue: null,
    showPointValue: "R",
  };
  const [plain, chart] = [row("PINPUT1", values), row("PCHRT1", values)];
  expect(editedRow(plain, draftOf(plain))).toMatchObject({
    chartType: "null",
    graphColor: "",
    minGraphValue: "0",
    showPointValue: "N",
  });
  expect(editedRow(chart, draftOf(chart), { ...detailsOf(chart), animation: "Y" })).toMatchObject({
    chartType: "DYNAMIC",
    graphColor: "#112233,",
    showPointValue: "R",
    animation: "Y",
    minGraphValue: "2.5",
    maxGraphValue: "0",
    titleFile: "",
  });
});
