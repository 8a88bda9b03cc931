/*
 * Holds the search whose answer is a list of named cells, and turns those cells into grid columns.
 * Headers are taken from the first row, but each value is looked up by name, so rows may order
 * their cells differently.
 */
import type { CellRow } from "../../../../contract/people";
import { asOperation } from "../../../common/request/answer-texts";
import { useSearch } from "../../../common/request/use-search";
import type { Column } from "../../../parts/grid";
import { statusColumn } from "../active-badge";
import { administration } from "../messages";

export const noDetails = { firstname: "", lastname: "", email: "", loginname: "" };

/** A search whose columns the service chooses. */
export const useCellSearch = () =>
  useSearch(administration, "getHelpDeskSearchResult", asOperation("Search Details"));

/**
 * The name must match exactly, including spaces and capitals. A missing row or cell gives
 * undefined, which callers replace with their own default.
 */
export const cellOf = (row: CellRow | undefined, name: string) =>
  row?.cell.find(({ columnName }) => columnName === name)?.columnData;

/** The columns of the first row, in its order. */
export const cellColumns = (rows: CellRow[] = [], only?: string[]): Column<CellRow>[] =>
  (rows[0]?.cell ?? [])
    .filter(({ columnName }) => only?.includes(columnName) ?? true)
    .map(({ columnName: header }) =>
      header === "ACTIVE"
        ? statusColumn(header, (row) => cellOf(row, header))
        : {
            header,
            minWidth: /EMAIL|SUPPORT/.test(header) ? 230 : 110,
            stays: header === "LAST NAME" || undefined,
            // Looks the cell up again in each row; the filter above has only seen the first row,
            // and without rows there are no columns.
            value: (row) => cellOf(row, header),
          },
    );
