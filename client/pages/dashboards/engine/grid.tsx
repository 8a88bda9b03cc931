/*
 * Shows a panel's rows as a paged table. The first row decides the columns and their headings, and
 * textAt and sortedAt make one reader for each column, so what is shown and what is sorted by come
 * from the same cell.
 */
import { orEmpty } from "../../../../contract/panels";
import { textUnlessEnglish } from "../../../common/texts/labels";
import { Markup } from "../../../common/texts/markup";
import { type Column, DataGrid } from "../../../parts/grid";
import type { Rows } from "./binding";
import { chartDisplayTitle } from "./titles";

export type Row = Rows[number];

export const textAt = (i: number) => (row: Row) => orEmpty(row[i]?.columnData);
/**
 * Takes "$40", "7.25%" and "32,1 %", but neither a minus sign nor a thousands mark beside
 * decimals.
 */
const isNumber = (text: string) => /^\$?\d+([.,]\d+)?\s?%?$/.test(text);
/**
 * An order sent with the cell goes first. Otherwise "32,1 %" sorts as 32.1, and other text as
 * text.
 */
export const sortedAt = (i: number) => (row: Row) => {
  const order = row[i]?.order;
  if (order !== undefined) return order;
  const text = textAt(i)(row);
  return isNumber(text) ? Number(text.replace(",", ".").replace(/[$%\s]/g, "")) : text;
};

/** The graph type GRID: five rows a page. The heading "VALUEX" stands for the panel's own title. */
export function Grid({ rows, label, legendTitle }: { rows: Rows; label: string; legendTitle: string }) {
  const [first = []] = rows;
  const columns = first.map(({ columnName }, i): Column<Row> => {
    const key = columnName === "VALUEX" ? legendTitle : columnName;
    const heading = first.length < 2 ? "" : (chartDisplayTitle(key) ?? key);
    // One cell that is no number makes the whole column text.
    const isNumeric = i > 0 && rows.every((row) => isNumber(textAt(i)(row)));
    return {
      header: <Markup>{heading}</Markup>,
      value: sortedAt(i),
      cell: (row) => <Markup>{textAt(i)(row)}</Markup>,
      align: isNumeric ? "right" : "left",
      minWidth: isNumeric ? Math.min(130, 44 + heading.length * 7) : 130,
    };
  });
  return (
    <DataGrid
      id="atStudeWorkListChannels"
      label={label}
      rows={rows}
      columns={columns}
      pageSize={5}
      texts={{ empty: textUnlessEnglish("default_norecordsfount", "No Record(s) Found") }}
    />
  );
}
