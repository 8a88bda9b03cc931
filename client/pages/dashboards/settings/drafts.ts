import type { ConfigurePage, EditedRow } from "../../../../contract/dashboards";
import { orEmpty } from "../../../../contract/panels";

/** The sections of the screen by their label keys, with the beginnings of the title codes that belong to them. */
const sections = [
  ["input", /^PINPUT/],
  ["header", /^(PH|PS|CPH)/],
  ["GEOMAP", /^GEO/],
  ["chart", /^(PC|LC|NC|NS|CPC|RC|SC)/],
  ["PEXP", /^PEX/],
  ["SHRPT", /^SHR/],
] as const;

export const isChartRow = ({ titleCode }: ConfigurePage) => sections[3][1].test(titleCode);

export interface Section {
  key: string;
  rows: ConfigurePage[];
}

/** Each section takes the run of its rows that begins where the one before stopped. What is left is not shown. */
export function dealRows(rows: ConfigurePage[]): Section[] {
  let next = 0;
  return sections.map(([key, belongs]) => {
    const start = next;
    while (belongs.test(rows[next]?.titleCode ?? "")) next++;
    return { key, rows: rows.slice(start, next) };
  });
}

/** The fields of a row's form. */
export const draftOf = (row: ConfigurePage) => ({
  titleDisplay: row.titleDisplay,
  titleValue: orEmpty(row.titleValue),
  alternateTitleName: orEmpty(row.alternateTitleName),
  /** The file that the panel has. */
  storedFile: orEmpty(row.imageFileName),
  imageFileName: "",
  titleFile: "",
  showGraph: row.showGraph,
  showPercent: orEmpty(row.showPercent),
  showHeight: orEmpty(row.showHeight),
  chartType: orEmpty(row.chartType),
  defaultGraphType: orEmpty(row.defaultGraphType),
  axisXLable: orEmpty(row.axisXLable),
  axisYLable: orEmpty(row.axisYLable),
  divSequence: orEmpty(row.divSequence),
});
export type Draft = ReturnType<typeof draftOf>;

/** A file goes with one save alone: a colleague may have replaced it by the next. */
export const withoutUpload = ({ imageFileName, titleFile, ...values }: Partial<Draft>): Partial<Draft> =>
  imageFileName ? { ...values, storedFile: imageFileName } : values;

/** Without the zeros that fill up its six decimals; a bound of 0 is none. */
const shownBound = (bound: string | null) => (Number(orEmpty(bound)) ? String(Number(bound)) : "");

/** The fields of a row's dialog. */
export const detailsOf = (row: ConfigurePage) => ({
  procedureName: orEmpty(row.procedureName),
  procedureImode: orEmpty(row.procedureImode),
  graphColor: orEmpty(row.graphColor),
  showMultiColor: row.showMultiColor as string,
  minGraphValue: shownBound(row.minGraphValue),
  maxGraphValue: shownBound(row.maxGraphValue),
  showPointValue: ["R", "N"].includes(row.showPointValue) ? row.showPointValue : "D",
  showGroupValue: row.showGroupValue as string,
  animation: row.animation as string,
});
export type Details = ReturnType<typeof detailsOf>;

/** What a row without a chart sends, whatever its fields hold. */
const ofPlainRow = {
  chartType: "null",
  defaultGraphType: "null",
  axisXLable: "null",
  axisYLable: "null",
  graphColor: "",
  minGraphValue: "0",
  maxGraphValue: "0",
  showMultiColor: "N",
  showPointValue: "N",
};

export const editedRow = (
  row: ConfigurePage,
  { storedFile, ...draft }: Draft,
  details = detailsOf(row),
): EditedRow => ({
  projectGroupId: row.projectGroupId,
  id: row.id,
  ...draft,
  ...details,
  minGraphValue: details.minGraphValue || "0",
  maxGraphValue: details.maxGraphValue || "0",
  ...(!isChartRow(row) && ofPlainRow),
});
