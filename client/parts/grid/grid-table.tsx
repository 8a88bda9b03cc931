/*
 * Draws the table of a grid for the rows of one page. It first takes the room for ticks and
 * numbers from the width, then lets `foldColumns` decide which columns stay and which move into an
 * expandable detail row. Each row gets a key, which serves React, the selection and the mark of
 * the current row alike. Selection and sort order belong to the caller: a click reports the new
 * value through a callback, and the table changes when the props do. Only whether a row's details
 * are open is kept here.
 */
import { Checkbox, VisuallyHidden } from "@mantine/core";
import {
  IconArrowDown,
  IconArrowUp,
  IconChevronDown,
  IconChevronRight,
  IconSelector,
} from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import { text } from "../../common/texts/labels";
import { IconButton } from "../icon-button";
import { foldColumns } from "./columns";
import classes from "./grid.module.css";
import type { Column, GridOptions, GridTexts, Sort } from "./types";
import { useWholeWords } from "./use-width";

/** Where its column is too narrow, a mail address goes on below from its "@". */
function breakable(shown: string | number | null | undefined) {
  const [name, host, ...rest] = String(shown ?? "").split("@");
  if (!name || !host || rest.length > 0) return shown;
  return (
    <>
      {name}
      <wbr />@{host}
    </>
  );
}
/**
 * Only plain values get the break; what a column's own `cell` draws is left as it is.
 */
const cellOf = <Row,>({ cell, value }: Column<Row>, row: Row) => (cell ? cell(row) : breakable(value?.(row)));
/**
 * `undefined` omits the attribute; `false` would be written out as "false" and still count as
 * present in a selector.
 */
const layoutOf = <Row,>({ narrow, align }: Column<Row>) => ({
  "data-narrow": narrow || undefined,
  style: { textAlign: align },
});

interface HeadProps<Row> {
  column: Column<Row>;
  order?: "ascending" | "descending";
  /**
   * Given only for columns that can be sorted; otherwise the header is plain text.
   */
  onSort?(): void;
}

export function HeadCell<Row>({ column, order, onSort }: HeadProps<Row>) {
  const Arrow = order === "ascending" ? IconArrowUp : order ? IconArrowDown : IconSelector;
  return (
    <th id={column.headerId} scope="col" aria-sort={order} {...layoutOf(column)}>
      {onSort ? (
        <button type="button" className={classes.sort} onClick={onSort}>
          {column.header}
          <Arrow size={15} aria-hidden />
        </button>
      ) : (
        column.header
      )}
    </th>
  );
}

interface RowProps<Row> {
  row: Row;
  shown: Column<Row>[];
  folded: Column<Row>[];
  /**
   * Counts on across pages and starts from 1; without it the row has no number cell.
   */
  number?: number;
  tick?: { checked: boolean; onChange(): void };
  isCurrent?: boolean;
  /**
   * Must cover the full row, or the details would end short of its right edge.
   */
  span: number;
}

const Narrow = ({ children }: { children: ReactNode }) => <td data-narrow>{children}</td>;

function BodyRow<Row>({ row, shown, folded, number, tick, isCurrent, span }: RowProps<Row>) {
  // Belongs to the row's key: a row that keeps its key stays open when the list is sorted anew,
  // and one that leaves the page is closed on its return.
  const [isOpen, setOpen] = useState(false);
  // The first shown column with a `value` names the row for screen readers; with none the name is
  // empty.
  const name = String(shown.find((column) => column.value)?.value?.(row) ?? "");
  return (
    <>
      <tr data-row data-current={isCurrent || tick?.checked || undefined}>
        {folded.length > 0 && (
          <td className={classes.opener}>
            <IconButton
              icon={isOpen ? IconChevronDown : IconChevronRight}
              label={text("grid_details", "Details")}
              subject={name}
              aria-expanded={isOpen}
              onClick={() => setOpen(!isOpen)}
            />
          </td>
        )}
        {tick && (
          <Narrow>
            <Checkbox aria-label={`${text("default_selectcombo", "Select")}: ${name}`} {...tick} />
          </Narrow>
        )}
        {number !== undefined && <Narrow>{number}</Narrow>}
        {shown.map((column, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a column is its position.
          <td key={i} {...layoutOf(column)}>
            {cellOf(column, row)}
          </td>
        ))}
      </tr>
      {isOpen && folded.length > 0 && (
        <tr className={classes.detail}>
          <td colSpan={span}>
            <dl>
              {folded.map((column, i) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: a column is its position.
                <div key={i}>
                  <dt>{column.header}</dt>
                  <dd>{cellOf(column, row)}</dd>
                </div>
              ))}
            </dl>
          </td>
        </tr>
      )}
    </>
  );
}

interface TableProps<Row, Key> extends GridOptions<Row, Key> {
  rows: Row[];
  texts: GridTexts;
  /** How many rows stand on earlier pages. */
  first: number;
  /**
   * In pixels, for the whole table, tick and number cells included.
   */
  width: number;
  sort?: Sort;
  onSort(sort: Sort): void;
  isLoading?: boolean;
}

export function GridTable<Row, Key extends string | number>(props: TableProps<Row, Key>) {
  // With `serverPaging`, sorting is off unless asked for, because only one page is at hand and
  // sorting here would order just that page.
  const { columns, rows, first, selection, numbered, sort, sortable = !props.serverPaging } = props;
  // Each of these cells takes 40 pixels from the columns: a width of 400 with both ticks and
  // numbers leaves 320.
  const extras = Number(Boolean(selection)) + Number(Boolean(numbered));
  const { shown, folded } = foldColumns(columns, props.width - 40 * extras);
  // Without a `rowKey` the place in the whole list is the key, such as 22 for the third row after
  // 20 earlier ones. Such a key stays with the place and not with the record, so a selection that
  // should survive sorting or searching needs a `rowKey`.
  const keys = rows.map((row, i) => props.rowKey?.(row) ?? ((first + i) as Key));
  const isTicked = (key: Key) => selection?.keys.includes(key) ?? false;
  // Serves both the box in the head, with all keys of the page, and the box of a row, with its one
  // key.
  const tick = (some: Key[]) => {
    // `every` is true for an empty list, so without the length check the head's box would be
    // ticked over no rows.
    const checked = some.length > 0 && some.every(isTicked);
    // Keeps what is selected elsewhere and prevents duplicates. With 1, 2 and 7 selected on a page
    // of 1, 2 and 3, the head's box gives 7, 1, 2, 3; pressed again it leaves 7.
    const others = selection?.keys.filter((key) => !some.includes(key)) ?? [];
    return { checked, onChange: () => selection?.onChange(checked ? others : [...others, ...some]) };
  };
  return (
    <div ref={useWholeWords()} className={classes.scroller}>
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
              // The position among all columns, not among the shown ones, so that the sort order
              // still means the same column after others fold.
              const i = columns.indexOf(column);
              const order = sort?.column === i ? (sort.desc ? "descending" : "ascending") : undefined;
              // The first click on a column sorts ascending, the next descending, and then they
              // alternate; no click returns to the unsorted list.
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
