/*
 * Runs the help desk search and turns its answer into grid columns. `ask` stores a body, the query
 * follows it, and `cellColumns` derives the columns from the first row, reading values by column
 * name through `cellOf`. No rows therefore means no columns.
 */
import { useState } from "react";
import type { CellRow } from "../../../contract/people";
import type { Request } from "../../../contract/subjects";
import { asOperation } from "../../common/request/answer-texts";
import { useService } from "../../common/request/use-service";
import type { Column } from "../../parts/grid";
import { statusColumn } from "./active-badge";
import { administration } from "./messages";

type Asked = Request<typeof administration, "getHelpDeskSearchResult">;

export const noDetails = { firstname: "", lastname: "", email: "", loginname: "" };

/** A search whose columns the service chooses. `ask()` without a body drops the result. */
export function useCellSearch() {
  const [asked, setAsked] = useState<Asked>();
  const query = useService(administration, "getHelpDeskSearchResult", asked, asOperation("Search Details"));
  // Asking the same thing twice has to reload explicitly, as the stored body would not change. The
  // comparison is by JSON text, so the same fields in another order count as a new search.
  const ask = (body?: Asked) =>
    body && JSON.stringify(body) === JSON.stringify(asked) ? query.reload() : setAsked(body);
  return { asked, query, ask };
}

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
            keep: header === "LAST NAME",
            value: (row) => cellOf(row, header),
          },
    );
