/*
 * Takes rows from a query or from a plain array and carries them through search, sorting and
 * paging to the table, with a toolbar above and a foot below. Phrase, sort order, chosen page and
 * page size are held here; the rest is derived anew at each render. The order matters: matching
 * sets the total, the total limits the page, and the page cuts its slice from the sorted rows.
 * With `serverPaging` the total and the page come from the caller instead, and the rows given are
 * taken as one page.
 */
import { useState } from "react";
import type { Query } from "../../common/request/use-service";
import { AddButton } from "../add-button";
import { NotLoaded } from "../not-loaded";
import { EmptyState, Spinner } from "../note";
import classes from "./grid.module.css";
import { defaultTexts, GridFoot, SearchBox } from "./grid-bars";
import { GridTable } from "./grid-table";
import type { GridOptions } from "./types";
import { matching, sorted } from "./use-rows";
import { useSavedRow } from "./use-saved-row";
import { useWidth } from "./use-width";

/**
 * Either a query with a function that picks the rows from its data, or the rows themselves;
 * `query` tells the two apart.
 */
type Source<Row, Data> =
  | { query: Query<Data>; rows(data: Data): readonly Row[] | undefined }
  | { query?: undefined; rows: readonly Row[] };

/** Every list of the product: loading, failed, empty, search, sort, paging, selection and columns that fold. */
export function DataGrid<Row, Data = never, Key extends string | number = number>(
  props: Source<Row, Data> & GridOptions<Row, Key>,
) {
  const { query, columns, serverPaging: server, toolbar, add } = props;
  const texts = { ...defaultTexts(), ...props.texts };
  const search = props.search === true ? {} : props.search || undefined;
  const [phrase, setPhrase] = useState("");
  // A search box that has gone must not go on hiding rows.
  if (!search && phrase) setPhrase("");
  const [sort, setSort] = useState(props.initialSort);
  const [chosenPage, setPage] = useState(1);
  // `false` means one endless page: the slice then holds all rows, and the page works out as 1.
  const [pageSize, setPageSize] = useState(
    props.pageSize === false ? Number.MAX_SAFE_INTEGER : (props.pageSize ?? 10),
  );
  const { ref, width } = useWidth();

  // Until the query has data, or where `rows` finds none in it, the list is empty and not
  // undefined.
  const all = props.query
    ? (props.query.data !== undefined && props.rows(props.query.data)) || []
    : props.rows;
  // Without `search.by`, the columns that have a `value` are searched; the others add nothing.
  const found = matching(all, search?.by ? [search.by] : columns.flatMap(({ value }) => value ?? []), phrase);
  const total = server?.total ?? found.length;
  // Keeps the page in range when a search shortens the list: 23 rows at 10 a page turn a chosen
  // page 5 into 3, and no rows at all still give page 1.
  const page = server?.page ?? Math.max(1, Math.min(chosenPage, Math.ceil(total / pageSize)));
  const start = server ? 0 : (page - 1) * pageSize;
  const inOrder = sorted(found, columns, sort);
  const rows = inOrder.slice(start, start + pageSize);
  // A place in the sorted list becomes its page: place 23 at 10 a page is page 3.
  useSavedRow({ data: query?.data, all, shown: inOrder, columns }, (place) =>
    setPage(Math.floor(place / pageSize) + 1),
  );
  // Wraps a setter so that a new phrase, order or page size also goes back to page 1, as the old
  // page would show other rows.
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
          {add && <AddButton {...add} isPale />}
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
      {query?.error && <NotLoaded message={query.error} />}
      {rows.length === 0 &&
        !query?.error &&
        (query?.isLoading ? (
          <Spinner />
        ) : (
          <EmptyState>{all.length > 0 ? texts.noMatch : texts.empty}</EmptyState>
        ))}
      {total > 0 && props.pageSize !== false && !query?.error && (
        <GridFoot
          page={page}
          pageSize={pageSize}
          total={total}
          texts={texts}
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
