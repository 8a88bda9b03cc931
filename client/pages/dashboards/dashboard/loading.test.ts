/*
 * Tests how loadProjectGroups uses data requested before group and days are known, and which day
 * startDays begins with. A stub in place of `fetch` notes each chart request as group and first
 * day, and returns the same text as the figure. One string thus tells both what was requested and
 * what ended up on the board.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { startDays } from "../../../../contract/panels";
import { session } from "../../../common/stores";
import { today } from "../../../common/texts/days";
import { loadProjectGroups } from "./loading";

const scope = { projectId: "21", isAllProjects: false, categoryType: "-1" } as const;

beforeEach(() => {
  session.write("USERINFO", { userId: 103, clientId: 11 });
  // Has to match the project of `scope`; otherwise expectedGroup gives 0 and no group is requested
  // early.
  session.set("sessionProjectId", 21);
});
afterEach(() => {
  vi.unstubAllGlobals();
  // The start selection kept for project 21 would otherwise reach the next test.
  session.clear();
});

const graph = (titleCode: string, cells: string[]) => ({
  titleCode,
  rowItems: [
    {
      columnItems: cells.map((columnData) => ({
        graphDataColumnDetail: { columnName: "value", columnData },
      })),
    },
  ],
});

/** A service whose project has the group 31 and starts with `days`. Its figures tell what they were asked for. */
function stubService(days: string[]) {
  const asked: string[] = [];
  const answers: Record<string, (body: Record<string, string>) => object> = {
    loadProjectGroups: () => ({ projects: [{ projectGroupId: 31, projectGroupName: "A", htmlName: "" }] }),
    // Only the two dates are configured, so all lists stay "-1", and group and days alone decide
    // whether the early request fits.
    loadUserConfigPageTitles: () => ({
      configurePage: ["PINPUT1", "PINPUT2"].map((titleCode) => ({ titleCode, showGraph: "Y" })),
    }),
    // Both inputs get both days, since inputOf reads the first cell for PINPUT1 and the second for
    // PINPUT2.
    loadThrumwellInputs: () => ({ graphWiseData: ["PINPUT1", "PINPUT2"].map((code) => graph(code, days)) }),
    loadBqThrumwellGraphs: ({ projectGroupId, fromDate }) => {
      asked.push(`${projectGroupId} ${fromDate}`);
      return { graphWiseData: [graph("PCHRT1", [`${projectGroupId} ${fromDate}`])] };
    },
  };
  // Finds the answer by the end of the address; any other request gets the bare envelope.
  vi.stubGlobal("fetch", async (url: string, { body }: { body: string }) => {
    const name = Object.keys(answers).find((one) => url.endsWith(one)) ?? "";
    return Response.json({ responseCode: 100, responseMessage: "", ...answers[name]?.(JSON.parse(body)) });
  });
  return asked;
}

const shownFigure = async () => (await loadProjectGroups(scope)).data.get("PCHRT1")?.[0]?.[0]?.columnData;

test("figures that were asked for too early are shown only if group and days turn out as expected", async () => {
  const [from, to] = startDays(today());
  // The cases build on each other through the session, so their order matters. With 30 stored, 30
  // is requested early and 31 once the groups have come. The third case first tries the usual
  // start, then the service's 02/01/2020, and stores that; hence the fourth needs one request.
  for (const [storedGroup, days, expected] of [
    [31, [from, to], [`31 ${from}`]],
    [30, [from, to], [`30 ${from}`, `31 ${from}`]],
    [31, ["02/01/2020", to], [`31 ${from}`, "31 02/01/2020"]],
    // As the time before.
    [31, ["02/01/2020", to], ["31 02/01/2020"]],
  ] as const) {
    session.set("sessionProjectGroupId", storedGroup);
    const asked = stubService([...days]);
    expect(await shownFigure()).toBe(expected.at(-1));
    // Compares number and order too, so a needless second request fails even where the right
    // figure is shown.
    expect(asked).toEqual(expected);
  }
});

// The start is the first of the month eleven months back, so the range touches twelve calendar
// months: September 2026 goes back to October 2025.
test.each([
  ["12/27/2026", "01/01/2026"],
  ["01/31/2027", "02/01/2026"],
  ["09/05/2026", "10/01/2025"],
])("a dashboard that is opened on %s starts on %s", (day, from) => {
  expect(startDays(day)).toEqual([from, day]);
});
