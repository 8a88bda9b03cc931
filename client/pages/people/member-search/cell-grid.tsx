/*
 * Draws the outcome of a cell search: nothing before a search, an empty state for no rows,
 * otherwise a grid whose columns come from the rows themselves. The search object is owned by the
 * calling page, which starts and resets it; this component only reads its body and query.
 */
import type { ReactNode } from "react";
import type { CellRow } from "../../../../contract/people";
import { type Column, DataGrid } from "../../../parts/grid";
import { Panel } from "../../../parts/list-page";
import { Loaded } from "../../../parts/loaded";
import { EmptyState, Note } from "../../../parts/note";
import classes from "../people.module.css";
import { cellColumns, type useCellSearch } from "./cell-search";

interface Props {
  search: ReturnType<typeof useCellSearch>;
  /** Without it all columns are shown. */
  only?: string[];
  /**
   * Appended after the data columns, so it is the last one whatever the service sends.
   */
  actions?: Column<CellRow>;
  pageSize: number;
  pageSizes?: boolean;
  /**
   * Reaches the user only together with the grid, so it is not drawn when the search found no
   * rows.
   */
  toolbar?: ReactNode;
}

/**
 * The remaining props go to DataGrid unchanged. An answer without a row list counts as empty, and
 * hasMore adds a note that the list was cut off.
 */
export const CellGrid = ({ search, only, actions, ...grid }: Props) =>
  search.body && (
    <Panel>
      <Loaded query={search.query}>
        {({ row = [], hasMore }) =>
          row.length === 0 ? (
            <EmptyState />
          ) : (
            <div className={classes.stack}>
              {hasMore && <Note>These are the first {row.length} records. Please narrow the search.</Note>}
              <DataGrid
                label="Search results"
                rows={row}
                search
                columns={[...cellColumns(row, only), ...(actions ? [actions] : [])]}
                {...grid}
              />
            </div>
          )
        }
      </Loaded>
    </Panel>
  );
