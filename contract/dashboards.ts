import { type Static, Type } from "@sinclair/typebox";
import { endpoint, Flag, Id, list, maybe, nullable, Text } from "./endpoint";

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

const cell = Type.Object({ columnName: Type.String(), columnData: optionalText });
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
const configures = { pages: ["configpage", "configpage_backup"] };
const editedRow = Type.Object({
  projectGroupId: Id,
  id: Id,
  titleDisplay: Text(),
  titleValue: Text(),
  imageFileName: Text(255),
  /** Base64 of a newly chosen file. Empty keeps the stored one. */
  titleFile: Type.String(),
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

export const dashboards = {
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
      "signedIn",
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
    updateConfigPageTitlesList: endpoint(
      configures,
      {
        userId: Id,
        clientId: Id,
        projectId: Id,
        pageName,
        pageTitleConfigurationList: Type.Array(editedRow, { maxItems: 200 }),
      },
      {},
      { bodyLimit: 30 * 1024 * 1024 },
    ),
    /** The lists run in parallel. The graph type "-1" keeps that of the page. */
    insertUpdateUserConfigPageTitles: endpoint(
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
