import { type Static, Type } from "@sinclair/typebox";
import { endpoint, FileContent, Flag, formEndpoint, Id, list, maybe, nullable, Text } from "./endpoint";
import { CategoryTypeFilter } from "./fields";
import { maxPageUpload } from "./panels";

const optionalText = nullable(Type.String());

/** One panel, heading, input or switch of a page that the service lays out. */
export const configurePage = Type.Object({
  id: Id,
  projectId: Id,
  projectGroupId: Id,
  pageName: Type.String(),
  titleCode: Type.String(),
  titleName: Type.String(),
  titleDisplay: Type.String(),
  titleValue: optionalText,
  alternateTitleName: optionalText,
  imageFileName: optionalText,
  showGraph: Flag,
  chartFlag: Type.String(),
  chartType: optionalText,
  defaultGraphType: optionalText,
  showPercent: optionalText,
  showHeight: nullable(Id),
  axisXLable: optionalText,
  axisYLable: optionalText,
  divSequence: nullable(Id),
  procedureName: optionalText,
  procedureImode: nullable(Id),
  graphColor: optionalText,
  showMultiColor: Flag,
  minGraphValue: optionalText,
  maxGraphValue: optionalText,
  showPointValue: Type.String(),
  showGroupValue: Flag,
  animation: Flag,
  fromUserConfig: Flag,
});
export type ConfigurePage = Static<typeof configurePage>;

/**
 * Where a category, location or status stands among all of its organisation, counted from 0, whatever is shown of them.
 * It picks the colour. A category also has a place among those of its type.
 */
const place = Type.Object({
  amongAll: Id,
  amongType: maybe(Id),
  type: maybe(Type.Union([Type.Literal("Positive"), Type.Literal("Negative")])),
  /** Of a status, where the panel sets no colours. */
  color: maybe(Type.String()),
});
export type Place = Static<typeof place>;

/** A series has its place in the first row's cell, and a row in its first cell. */
const cell = Type.Object({
  columnName: Type.String(),
  columnData: optionalText,
  place: maybe(place),
  /** Sorts a cell whose text would not, such as a month. */
  order: maybe(Type.Number()),
});
export type Cell = Static<typeof cell>;

/** The rows of each panel, input or filter under its title code; null where there are none. */
export const graphWiseData = list(
  Type.Object({
    titleCode: Type.String(),
    rowItems: nullable(
      list(Type.Object({ columnItems: list(Type.Object({ graphDataColumnDetail: cell })) })),
    ),
  }),
);
export type GraphWiseData = Static<typeof graphWiseData>;

const pageName = Text(100);
const configures = { pages: ["configpage", "configpage_backup"] } as const;
const editedRow = Type.Object({
  projectGroupId: Id,
  id: Id,
  titleDisplay: Text(),
  titleValue: Text(),
  imageFileName: Text(255),
  /** Base64 of a newly chosen file. Empty keeps the stored one. */
  titleFile: FileContent,
  showGraph: Flag,
  defaultGraphType: Text(50),
  chartType: Text(50),
  showPercent: Text(50),
  showHeight: Text(50),
  axisXLable: Text(),
  axisYLable: Text(),
  divSequence: Text(50),
  procedureName: Text(),
  procedureImode: Text(50),
  graphColor: Text(2000),
  showMultiColor: Text(4),
  minGraphValue: Text(50),
  maxGraphValue: Text(50),
  showPointValue: Text(4),
  showGroupValue: Text(4),
  animation: Text(4),
  alternateTitleName: Text(),
});
export type EditedRow = Static<typeof editedRow>;

/** Ids joined by ","; "-1" is all, and the empty text none. */
const chosen = Text(20_000);
const day = Text(50);
const ofPanels = { clientId: Id, projectId: Id, projectGroupId: Id, parentId: Id };
/** A date is MM/DD/YYYY, or "null" for no bound. `parameter8` is the language. */
const narrowed = {
  fromDate: day,
  toDate: day,
  parameter4: chosen,
  parameter5: chosen,
  parameter6: chosen,
  parameter7: chosen,
  parameter8: Id,
};
export type WantedCategoryType = Static<typeof CategoryTypeFilter>;
const chartRequest = { ...ofPanels, ...narrowed, text: chosen, userId: Id, categoryType: CategoryTypeFilter };
/** The panel is looked up: nothing is run by the names that come with it. */
const exportRequest = {
  ...ofPanels,
  ...narrowed,
  titleValue: Text(),
  procedureName: Text(),
  procedureImode: Text(50),
  filterData: Text(),
  exportFileName: Text(),
  parameter3: chosen,
  categoryType: maybe(CategoryTypeFilter),
};
const fileName = Type.String();

/** `parentReportId` 0 asks for the categories, -1 for the custom reports, a category's id for its reports. */
const reportListRequest = {
  active: Flag,
  parentReportId: Id,
  reportId: Id,
  clientId: Id,
  projectId: Id,
  userId: Id,
};
const reportList = list(
  Type.Object({ id: Id, name: Type.String(), reportType: Type.String(), reportPage: Type.String() }),
);

export const dashboards = {
  restChartWsUrl: {
    /** The default dates and the options of the input bar. */
    loadThrumwellInputs: endpoint(
      "signedIn",
      { ...ofPanels, userId: Id, parameter8: maybe(Id) },
      { graphWiseData },
    ),
    /** The options of one panel's filters. */
    loadThrumwellInputsByGraph: endpoint(
      "signedIn",
      { ...ofPanels, userId: Id, graphLocation: Text(), parameter8: maybe(Id) },
      { graphWiseData },
    ),
    /** The data of all panels. `text` holds categories, `parameter4` locations, `parameter5` statuses. */
    loadBqThrumwellGraphs: endpoint("signedIn", chartRequest, { graphWiseData }),
    loadWordCloud: endpoint("signedIn", chartRequest, {
      words: list(Type.Object({ word: Type.String(), count: Id })),
    }),
    /** `titleValue` is the panel's code. 200: there is nothing to export. */
    exportGraphDataToExcel: endpoint("signedIn", { ...exportRequest, userId: Id }, { fileName }),
    /** `titleValue` is the panel's own. */
    graphDataExport: endpoint("signedIn", exportRequest, { fileName }),
  },
  restReportWsUrl: {
    getReportListData: endpoint({ pages: ["reports", "viewReport"] }, reportListRequest, { reportList }),
    getReportListByClientId: endpoint({ pages: ["viewReport"], role: "admin" }, reportListRequest, {
      reportList,
    }),
    /** The dashboard may run the daily report, where it shows it. Paging, sheet names and the address are not used. */
    getReportData: endpoint(
      { pages: ["reports", "thrumwell"] },
      {
        isOnePagePerSheet: Text(5),
        clientId: Id,
        exportType: Type.Union([Type.Literal("H"), Type.Literal("X"), Type.Literal("C"), Type.Literal("P")]),
        reportNumber: Id,
        applyPagination: Text(5),
        startPageIndex: Id,
        endPageIndex: Id,
        reportXMLName: Text(),
        reportOutputFileName: Text(),
        webServiceURL: Text(),
        keyValuePairs: list(
          Type.Object({ stringKey: Text(100), objectValue: Type.Unsafe<string | number>(Text()) }),
        ),
        excelSheetNames: list(Text()),
      },
      { fileName },
    ),
  },
  restConfigureTitleWsUrl: {
    /** Group -1 is the project's first. */
    loadConfigPageTitles: endpoint(
      { pages: [...configures.pages, "reachOut", "customerProfileSearch", "customer-profile-details"] },
      {
        userId: maybe(Id),
        pageConfigTitleId: Id,
        clientId: maybe(Id),
        projectId: Id,
        projectGroupId: Id,
        pageName,
      },
      { configurePage: list(configurePage) },
    ),
    /** The same rows with the caller's own values in them. */
    loadUserConfigPageTitles: endpoint(
      "responder",
      {
        clientId: Id,
        pageName,
        projectId: Id,
        projectGroupId: Id,
        pageConfigTitleId: Id,
        userId: Id,
        langId: maybe(Id),
      },
      { configurePage: list(configurePage) },
    ),
    getDistinctPageNameList: endpoint(
      configures,
      { userId: Id, clientId: Id, projectId: Id, projectGroupId: Id },
      { distinctPageNameList: list(Type.Object({ pageName: Type.String() })) },
    ),
    /** `projectId` is that of the session: the rows' groups say where they belong. */
    updateConfigPageTitlesList: formEndpoint(
      configures,
      {
        userId: Id,
        clientId: Id,
        projectId: Id,
        pageName,
        pageTitleConfigurationList: Type.Array(editedRow, { maxItems: 200 }),
      },
      {},
      { bodyLimit: maxPageUpload + 2 * 1024 * 1024 },
    ),
    /** The lists run in parallel. The graph type "-1" keeps that of the page. */
    insertUpdateUserConfigPageTitles: formEndpoint(
      { pages: ["configureChartPage"] },
      {
        projectId: Id,
        userId: Id,
        pageName,
        titleId: Type.Array(Id, { maxItems: 200 }),
        titleCode: list(Text(50)),
        titleShow: list(Type.Boolean()),
        titleShowPercent: list(Text(50)),
        defaultGraphType: list(Text(50)),
        titleShowHeight: list(Text(50)),
      },
      {},
    ),
    /** Gives the caller own settings for the charts of a page, starting from the page's. */
    confirmAndInserUserChartDetails: endpoint(
      { pages: ["configureChartPage"] },
      { projectId: Id, userId: Id, clientId: Id, pageName, projectGroupId: Id },
      { confirmDone: Type.Boolean() },
    ),
  },
};
