import { type ReactNode, useEffect } from "react";
import type { Answer, Name, Root } from "../../../contract/subjects";
import { saved } from "../../common/request/save";
import type { Query } from "../../common/request/use-service";
import {
  type Column,
  DataGrid,
  type SearchedColumn,
  useColumnSearch,
  useInactiveFilter,
} from "../../parts/grid";

export const root = "restMatrelWsUrl";
export const chatRoot = "restOstrelWsUrl";
export const noRecords = "No Record(s) Found";
export const pleaseSelect = { value: "-1", label: "-- Please Select--" };
export const select = { value: "-1", label: "--Select--" };

/** One entry of a list in an answer. */
export type RowOf<R extends Root, N extends Name<R>, K extends keyof Answer<R, N>> =
  NonNullable<Answer<R, N>[K]> extends (infer Row)[] ? Row : never;

export const isActive = ({ active }: { active: string }) => active === "Y";
export const statusVerb = (row: { active: string }) => (isActive(row) ? "deactivate" : "activate");

export const chosen = (message: string) => (value: string) => (value === "-1" ? message : null);

interface Props<Row, Data> {
  query: Query<Data>;
  rows(data: Data): Row[];
  rowKey(row: Row): number;
  current?: number;
  labels: { grid: string; showInactive: string; search: string };
  searched: SearchedColumn<Row>[];
  /** Whether every filled search box must match, or some. */
  mode: "every" | "some";
  /** The columns after the searched ones. The last takes the button that opens the search as its header. */
  moreColumns(header: ReactNode): Column<Row>[];
}

/** The grid of rules, models and assignments: a search by column, and inactive rows on request. */
export function SearchableList<Row extends { active: string }, Data>(props: Props<Row, Data>) {
  const { labels, searched } = props;

  const search = useColumnSearch(searched, props.mode, labels.search);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it sets a state, and is the same in every render.
  useEffect(() => saved.subscribe(search.clear), []);
  const inactive = useInactiveFilter({ label: labels.showInactive, onChange: search.clear });
  return (
    <DataGrid<Row, Data>
      label={labels.grid}
      query={props.query}
      rows={(data) => search.filter(props.rows(data).filter(inactive.isShown))}
      rowKey={props.rowKey}
      current={props.current}
      pageSize={6}
      texts={{ empty: noRecords }}
      toolbar={
        <>
          {search.bar}
          {inactive.checkbox}
        </>
      }
      columns={[...searched, ...props.moreColumns(search.icon)]}
    />
  );
}
