/*
 * Checks what the settings screen sends for a row and turns it into values to store. The fields
 * arrive as text, so small helpers each turn one kind into a number, a known choice, a colour list
 * or null, and throw a refusal that names the row when they cannot. editedValues joins them for
 * the columns of the row, while uploadOf handles a chosen file apart. Neither writes anything, so
 * a refusal leaves no half-made result.
 */
import { isUtf8 } from "node:buffer";
import type { EditedRow } from "../../contract/dashboards";
import { isColorText } from "../../contract/graph-colors";
import { chartTypes, datasetNames, graphTypes, orEmpty } from "../../contract/panels";
import { Refusal } from "../core/refusal";
import type { pageRow } from "../tables/dashboards";
import { defaultRows } from "./default-rows";

type Row = typeof pageRow.$inferSelect;

export const refuseRow = (row: Row, reason: string) =>
  new Refusal(400, `${row.titleDisplay || row.titleCode}: ${reason}`);

const textOf = (sent: string) => orEmpty(sent.trim()) || null;

/**
 * Takes digits alone, so "-1" and "1.5" are refused, and both limits are allowed values: a width
 * of 100 passes, 101 does not. An empty field gives null unless it is required.
 */
function wholeNumber(
  row: Row,
  sent: string,
  name: string,
  [least, most]: [number, number],
  isRequired = false,
) {
  const text = textOf(sent);
  if (text === null && !isRequired) return null;
  if (/^\d+$/.test(text ?? "") && Number(text) >= least && Number(text) <= most) return Number(text);
  throw refuseRow(row, `${name} must be a whole number from ${least} to ${most}.`);
}

/** Only a chart panel needs a size. */
export const sizeOf = (row: Row, width: string, height: string) => ({
  showPercent: wholeNumber(row, width, "Width", [1, 100], row.chartFlag === "Y"),
  showHeight: wholeNumber(row, height, "Height", [50, 999], row.chartFlag === "Y"),
});

export function choiceOf(row: Row, sent: string, choices: object, name: string) {
  const text = textOf(sent);
  if (text === null || text === "-1") return null;
  // hasOwn keeps inherited names such as "toString" from counting as a choice.
  if (!Object.hasOwn(choices, text)) throw refuseRow(row, `There is no ${name} "${text}".`);
  return text;
}

/** One that nothing answers to would show everybody an empty panel, and so would none where the panel draws figures. */
function datasetOf(row: Row, { procedureName, chartType }: EditedRow) {
  const name = textOf(procedureName);
  const needsNone = row.chartFlag !== "Y" || chartType === "IMAGE" || chartType === "HTML";
  // An unchanged name passes without a look at the lists, so a row can still be saved with a name
  // they do not hold.
  if (name === row.procedureName || (name === null && needsNone)) return name;
  // The names the page starts with, which are the four click datasets for ReachOut.
  // CustomerProfile has none, so a new name is refused there.
  const usual = (defaultRows[row.pageName] ?? []).flatMap(({ procedureName }) => procedureName ?? []);
  const known = row.pageName === "Thrumwell" ? datasetNames : usual;
  if (!known.some((one) => one === name))
    throw refuseRow(row, `There is no Procedure Name "${name ?? ""}". Choose one of: ${known.join(", ")}.`);
  return name;
}

/** The screen sends an empty bound as "0", and a maximum of 0 would flatten the chart. */
function bound(row: Row, sent: string, name: string) {
  // "12.5" becomes "12.500000", while an empty field, "0" and "-0" become null.
  const text = textOf(sent) ?? "0";
  if (!/^-?\d{1,11}(\.\d+)?$/.test(text)) throw refuseRow(row, `${name} must be a number.`);
  // As the column gives it back, or a colleague would seem to have changed it.
  return Number(text) === 0 ? null : Number(text).toFixed(6);
}

function colorsOf(row: Row, sent: string) {
  const text = textOf(sent);
  if (text && text !== row.graphColor && !isColorText(text))
    throw refuseRow(row, "The colours could not be read. Write them like this: #5aaec1,#0f6478");
  return text;
}

/** What is stored of an edited row, or the refusal that names its first fault. */
export function editedValues(row: Row, sent: EditedRow): Partial<Row> {
  const minGraphValue = bound(row, sent.minGraphValue, "Minimum Value");
  const maxGraphValue = bound(row, sent.maxGraphValue, "Maximum Value");
  // The bounds are texts here and are compared as numbers, since "9.000000" sorts after
  // "10.000000". With one bound null there is nothing to compare.
  if (minGraphValue && maxGraphValue && Number(minGraphValue) >= Number(maxGraphValue))
    throw refuseRow(row, "Minimum Value must be less than Maximum Value.");
  return {
    ...sizeOf(row, sent.showPercent, sent.showHeight),
    titleDisplay: textOf(sent.titleDisplay) ?? "",
    titleValue: textOf(sent.titleValue),
    alternateTitleName: textOf(sent.alternateTitleName),
    shown: sent.showGraph === "Y",
    chartType: choiceOf(row, sent.chartType, chartTypes, "chart kind"),
    defaultGraphType: choiceOf(row, sent.defaultGraphType, graphTypes, "graph type"),
    axisXLable: textOf(sent.axisXLable),
    axisYLable: textOf(sent.axisYLable),
    divSequence: wholeNumber(row, sent.divSequence, "The place", [0, 9999]) ?? row.divSequence,
    procedureName: datasetOf(row, sent),
    procedureImode: wholeNumber(row, sent.procedureImode, "Procedure Mode", [0, 9999]),
    graphColor: colorsOf(row, sent.graphColor),
    showMultiColor: sent.showMultiColor === "Y",
    minGraphValue,
    maxGraphValue,
    showPointValue: sent.showPointValue === "D" || sent.showPointValue === "R" ? sent.showPointValue : "N",
    showGroupValue: sent.showGroupValue === "Y",
    animation: sent.animation === "Y",
  };
}

const maxFileSize = 5 * 1024 * 1024;
/**
 * Each start is the file's first bytes in hex, three for JPEG and four for the others. uploadOf
 * reads four bytes, so a longer start would not match.
 */
const pictures = [
  { ending: /\.jpe?g$/i, contentType: "image/jpeg", start: "ffd8ff" },
  { ending: /\.png$/i, contentType: "image/png", start: "89504e47" },
  { ending: /\.gif$/i, contentType: "image/gif", start: "47494638" },
];

/** A newly chosen file, if there is one. A picture is recognised by its first bytes; its name is only ever a key. */
export function uploadOf(row: Row, { imageFileName, titleFile }: EditedRow) {
  // With neither name nor content sent there is no new file; a name alone goes on and is refused
  // as empty.
  if (!imageFileName && !titleFile) return undefined;
  // Drops the folders: "../../my notes.html" becomes "my notes.html".
  const name = imageFileName.replace(/^.*[\\/]/, "");
  const bytes = Buffer.from(titleFile, "base64");
  if (bytes.length === 0) throw refuseRow(row, "The file is empty.");
  if (bytes.length > maxFileSize) throw refuseRow(row, "The file is larger than 5 MB.");
  const picture = pictures.find(({ start }) => bytes.toString("hex", 0, 4).startsWith(start));
  // The name must end like a picture, but the bytes decide the type: PNG data named photo.jpg is
  // stored as image/png.
  const pictureType = pictures.some(({ ending }) => ending.test(name)) ? picture?.contentType : undefined;
  // A page in another encoding says so itself.
  const pageType = isUtf8(bytes) ? "text/html; charset=utf-8" : "text/html";
  const contentType = /\.html$/i.test(name) ? pageType : pictureType;
  if (!contentType) throw refuseRow(row, "Only IMAGE or HTML files are allowed.");
  return { name, contentType, base64: bytes.toString("base64") };
}
