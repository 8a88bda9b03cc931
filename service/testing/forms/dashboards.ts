/*
 * Edit forms for the charts of a page, one for its general settings and one for a person's own.
 * Each case loads the stored rows, turns them into the request that an untouched form would send,
 * and derives two edits from it. The edits touch different fields of the same chart, so a save
 * that writes back stale fields would undo the other one.
 */
import type { ConfigurePage } from "../../../contract/dashboards";
import type { Person } from "../service";
import { formCase } from "./form-case";

const root = "restConfigureTitleWsUrl";
const page = { userId: 0, clientId: 11, projectId: 21, projectGroupId: -1, pageConfigTitleId: -1 };
const pageName = "Thrumwell";

/**
 * Other rows of the page are left out, so both forms deal with charts alone.
 */
async function charts(who: Person, which: "loadConfigPageTitles" | "loadUserConfigPageTitles") {
  const { configurePage = [] } = await who.call(root, which, { ...page, pageName });
  return configurePage.filter(({ chartFlag }) => chartFlag === "Y");
}

/**
 * Null becomes an empty text and a number its digits: 55 gives "55".
 */
const textOf = (value: unknown) => (value === null ? "" : String(value));
const edited = (row: ConfigurePage) => ({
  ...row,
  titleValue: textOf(row.titleValue),
  alternateTitleName: textOf(row.alternateTitleName),
  showPercent: textOf(row.showPercent),
  showHeight: textOf(row.showHeight),
  chartType: textOf(row.chartType),
  defaultGraphType: textOf(row.defaultGraphType),
  axisXLable: textOf(row.axisXLable),
  axisYLable: textOf(row.axisYLable),
  divSequence: textOf(row.divSequence),
  graphColor: textOf(row.graphColor),
  procedureName: textOf(row.procedureName),
  procedureImode: textOf(row.procedureImode),
  minGraphValue: textOf(row.minGraphValue),
  maxGraphValue: textOf(row.maxGraphValue),
  imageFileName: "",
  titleFile: "",
});

/**
 * Leaves out `showGraph`, which is the colleague's change, so that the two edits never meet in one
 * field.
 */
const otherChart = {
  showPercent: "55",
  showHeight: "444",
  chartType: "DROPDOWN",
  defaultGraphType: "BAR",
  divSequence: "99",
  procedureName: "categoryByDay",
  procedureImode: "2",
  graphColor: "#5aaec1,#0f6478",
  minGraphValue: "5.000000",
  maxGraphValue: "9.000000",
  showPointValue: "D",
};

/** The list with another value at a place. */
const withAt = <T>(list: T[], i: number, value: T) => list.with(i, value);

export const dashboardForms = [
  formCase(root, "updateConfigPageTitlesList", {
    // Sorted by id, so that the first record doesn't depend on the order in which the rows are
    // answered.
    load: async (who) => ({
      ...page,
      pageName,
      pageTitleConfigurationList: (await charts(who, "loadConfigPageTitles"))
        .map(edited)
        .sort((a, b) => a.id - b.id),
    }),
    // Without any chart the list stays empty, and neither edit changes a thing.
    theirs: ({ pageTitleConfigurationList: [first, ...rows], ...body }) => ({
      ...body,
      pageTitleConfigurationList: first ? [{ ...first, showGraph: "N" as const }, ...rows] : [],
    }),
    own: ({ pageTitleConfigurationList: [first, ...rows], ...body }) => ({
      ...body,
      pageTitleConfigurationList: first ? [{ ...first, ...otherChart }, ...rows] : [],
    }),
  }),
  formCase(root, "insertUpdateUserConfigPageTitles", {
    // The lists run in parallel: the same index means the same chart in each of them. They must
    // all come from the same `rows`, in one order.
    async load(who) {
      const rows = await charts(who, "loadUserConfigPageTitles");
      return {
        ...page,
        pageName,
        titleId: rows.map((row) => row.id),
        titleCode: rows.map((row) => row.titleCode),
        titleShow: rows.map((row) => row.showGraph === "Y"),
        titleShowPercent: rows.map((row) => textOf(row.showPercent)),
        titleShowHeight: rows.map((row) => textOf(row.showHeight)),
        defaultGraphType: rows.map((row) => textOf(row.defaultGraphType)),
      };
    },
    // Both edits take the second chart. `with` throws a RangeError if there are fewer than two, so
    // a page with too few charts fails here.
    theirs: (body) => ({ ...body, titleShow: withAt(body.titleShow, 1, !body.titleShow[1]) }),
    // Size and kind of graph change, while `titleShow` keeps the loaded value that the colleague
    // flips.
    own: (body) => ({
      ...body,
      titleShowHeight: withAt(body.titleShowHeight, 1, "333"),
      titleShowPercent: withAt(body.titleShowPercent, 1, "55"),
      defaultGraphType: withAt(body.defaultGraphType, 1, "BAR"),
    }),
  }),
];
