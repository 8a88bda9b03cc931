import { Button, Checkbox, VisuallyHidden } from "@mantine/core";
import { IconPlus } from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import type { Query } from "../../common/request/use-service";
import { text } from "../../common/texts/labels";
import { NotLoaded } from "../not-loaded";
import { EmptyState, Spinner } from "../note";
import { foldColumns } from "./columns";
import classes from "./grid.module.css";
import { defaultTexts, GridFoot, SearchBox } from "./grid-bars";
import { BodyRow, HeadCell } from "./grid-rows";
import type { Column, GridTexts, Selection, ServerPaging } from "./types";
import { matching, type Sort, sorted } from "./use-rows";
import { useWidth } from "./use-width";

type Source<Row, Data> =
  | { query: Query<Data>; rows(data: Data): readonly Row[] | undefined }
  | { query?: undefined; rows: readonly Row[] };

interface Options<Row, Key> {
  id?: string;
  /** The table's name for screen readers. */
  label: string;
  columns: Column<NoInfer<Row>>[];
  /** Needed for `selection` and `current`; otherwise a row is its position. */
  rowKey?(row: NoInfer<Row>): Key;
  /** 10 by default; `false` shows all rows. */
  pageSize?: number | false;
  /** Offers a choice of page sizes. */
  pageSizes?: boolean;
  serverPaging?: ServerPaging;
  /** A search box above the rows. It looks into every column's value, or into `by`. */
  search?: boolean | { id?: string; hasButton?: boolean; by?(row: NoInfer<Row>): string };
  sortable?: boolean;
  initialSort?: Sort;
  /** A first column that counts the rows as they are shown. */
  numbered?: boolean;
  selection?: Selection<Key>;
  /** The row to highlight, such as the one in the form. */
  current?: Key;
  /** Beside the search box. */
  toolbar?: ReactNode;
  /** The button that begins a new row. */
  add?: { label: string; onClick(): void };
  texts?: Partial<GridTexts>;
}

/** Every list of the product: loading, failed, empty, search, sort, paging, selection and columns that fold. */
export function DataGrid<Row, Data = never, Key extends string | number = number>(
  props: Source<Row, Data> & Options<Row, Key>,
) {
  const { query, columns, serverPaging: server, toolbar, add } = props;
  const texts = { ...defaultTexts(), ...props.texts };
  const search = props.search === true ? {} : props.search || undefined;
  const [phrase, setPhrase] = useState("");
  // A search box that has gone must not go on hiding rows.
  if (!search && phrase) setPhrase("");
  const [sort, setSort] = useState(props.initialSort);
  const [chosenPage, setPage] = useState(1);
  const [pageSize, setPageSize] = useState(
    props.pageSize === false ? Number.MAX_SAFE_INTEGER : (props.pageSize ?? 10),
  );
  const { ref, width } = useWidth();

  const all = props.query
    ? (props.query.data !== undefined && props.rows(props.query.data)) || []
    : props.rows;
  const found = matching(all, search?.by ? [search.by] : columns.flatMap(({ value }) => value ?? []), phrase);
  const total = server?.total ?? found.length;
  const page = server?.page ?? Math.max(1, Math.min(chosenPage, Math.ceil(total / pageSize)));
  const start = server ? 0 : (page - 1) * pageSize;
  const rows = sorted(found, columns, sort).slice(start, start + pageSize);
  const fromFirstPage =
    <T,>(set: (value: T) => void) =>
    (value: T) => {
      set(value);
      setPage(1);
    };

  return (
    <div ref={ref} className={classes.grid}>
      {(search || toolbar || add) && (
        <div className={classes.toolbar}>
          {search && (
            <SearchBox
              id={search.id}
              hasButton={search.hasButton}
              label={texts.search}
              onSearch={fromFirstPage(setPhrase)}
            />
          )}
          {toolbar}
          {add && (
            <Button
              variant="light"
              className={classes.add}
              leftSection={<IconPlus size={18} />}
              onClick={add.onClick}
            >
              {add.label}
            </Button>
          )}
        </div>
      )}
      <GridTable
        {...props}
        rows={rows}
        texts={texts}
        first={(page - 1) * pageSize}
        width={width || innerWidth}
        sort={sort}
        onSort={fromFirstPage(setSort)}
        isLoading={query?.isLoading}
      />
      {query?.error && <NotLoaded message={query.error} onRetry={query.reload} />}
      {rows.length === 0 &&
        !query?.error &&
        (query?.isLoading ? (
          <Spinner />
        ) : (
          <EmptyState>{all.length > 0 ? texts.noMatch : texts.empty}</EmptyState>
        ))}
      {total > 0 && props.pageSize !== false && !query?.error && (
        <GridFoot
          {...{ page, pageSize, total, texts }}
          unfiltered={server ? total : all.length}
          hasPageSizes={props.pageSizes}
          isNarrow={width < 440}
          onPage={server?.onChange ?? setPage}
          onPageSize={fromFirstPage(setPageSize)}
        />
      )}
    </div>
  );
}

interface TableProps<Row, Key> extends Options<Row, Key> {
  rows: Row[];
  texts: GridTexts;
  /** How many rows stand on earlier pages. */
  first: number;
  width: number;
  sort?: Sort;
  onSort(sort: Sort): void;
  isLoading?: boolean;
}

function GridTable<Row, Key extends string | number>(props: TableProps<Row, Key>) {
  const { columns, rows, first, selection, numbered, sort, sortable = !props.serverPaging } = props;
  const extras = Number(Boolean(selection)) + Number(Boolean(numbered));
  const { shown, folded } = foldColumns(columns, props.width - 40 * extras);
  const keys = rows.map((row, i) => props.rowKey?.(row) ?? ((first + i) as Key));
  const isTicked = (key: Key) => selection?.keys.includes(key) ?? false;
  const tick = (some: Key[]) => {
    const checked = some.length > 0 && some.every(isTicked);
    const others = selection?.keys.filter((key) => !some.includes(key)) ?? [];
    return { checked, onChange: () => selection?.onChange(checked ? others : [...others, ...some]) };
  };
  return (
    <div className={classes.scroller}>
      <table id={props.id} aria-label={props.label} aria-busy={props.isLoading} className={classes.table}>
        <thead>
          <tr>
            {folded.length > 0 && (
              <th className={classes.opener}>
                <VisuallyHidden>{text("grid_details", "Details")}</VisuallyHidden>
              </th>
            )}
            {selection && (
              <th data-narrow>
                <Checkbox
                  id={selection.allId}
                  data-button-name={selection.allEvent}
                  aria-label={text("grid_selectAll", "Select all")}
                  {...tick(keys)}
                />
              </th>
            )}
            {numbered && (
              <th data-narrow aria-label={props.texts.number}>
                {props.width < 440 ? "#" : props.texts.number}
              </th>
            )}
            {shown.map((column) => {
              const i = columns.indexOf(column);
              const order = sort?.column === i ? (sort.desc ? "descending" : "ascending") : undefined;
              const onSort = () => props.onSort({ column: i, desc: order === "ascending" });
              return (
                <HeadCell
                  key={i}
                  column={column}
                  order={order}
                  onSort={column.value && (column.sortable ?? sortable) ? onSort : undefined}
                />
              );
            })}
          </tr>
        </thead>
        <tbody>
          {keys.map((key, i) => (
            <BodyRow
              key={key}
              row={rows[i] as Row}
              shown={shown}
              folded={folded}
              span={shown.length + extras + 1}
              number={numbered ? first + i + 1 : undefined}
              tick={selection && tick([key])}
              isCurrent={key === props.current}
            />
          ))}
        </tbody>
      </table>
    </div>
  );
}
