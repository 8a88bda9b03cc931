/*
 * Draws the head cell of a column and the body row of a record with the toolkit's table parts.
 * Both get their columns from the caller, already divided into shown and folded ones. A body row
 * puts the folded ones into a second table row beneath it, which opens on demand. Whether it is
 * open is the row's own state; ticks and sort order come from outside.
 */
import { Checkbox, Table } from "@mantine/core";
import {
  IconArrowDown,
  IconArrowUp,
  IconChevronDown,
  IconChevronRight,
  IconSelector,
} from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import { text } from "../../common/labels";
import { IconButton } from "../icon-button";
import classes from "./grid.module.css";
import type { Column } from "./types";

/**
 * A column's own `cell` wins; the plain `value` is the fallback, and a column with neither leaves
 * the cell empty.
 */
const cellOf = <Row,>({ cell, value }: Column<Row>, row: Row) => (cell ? cell(row) : value?.(row));
/**
 * `undefined` leaves the attribute out, whereas `false` would be written as "false" and still
 * match a selector for its presence.
 */
const layoutOf = <Row,>({ narrow, align }: Column<Row>) => ({
  "data-narrow": narrow || undefined,
  ta: align,
});

interface HeadProps<Row> {
  column: Column<Row>;
  /**
   * Absent while the list is not sorted by this column; the arrow then points both ways.
   */
  order?: "ascending" | "descending";
  /**
   * Without it the header is plain text and no button.
   */
  onSort?(): void;
}

export function HeadCell<Row>({ column, order, onSort }: HeadProps<Row>) {
  const Arrow = order === "ascending" ? IconArrowUp : order ? IconArrowDown : IconSelector;
  return (
    <Table.Th scope="col" aria-sort={order} {...layoutOf(column)}>
      {onSort ? (
        <button type="button" className={classes.sort} onClick={onSort}>
          {column.header}
          <Arrow size={15} aria-hidden />
        </button>
      ) : (
        column.header
      )}
    </Table.Th>
  );
}

interface RowProps<Row> {
  row: Row;
  shown: Column<Row>[];
  folded: Column<Row>[];
  number?: number;
  tick?: { checked: boolean; onChange(): void };
  isCurrent?: boolean;
  /**
   * How many table columns the detail row must stretch across, the opener and any tick or number
   * cell included.
   */
  span: number;
}

const Narrow = ({ children }: { children: ReactNode }) => <Table.Td data-narrow>{children}</Table.Td>;

export function BodyRow<Row>({ row, shown, folded, number, tick, isCurrent, span }: RowProps<Row>) {
  // Outlasts a change of width: with nothing folded the details vanish, and they return once
  // columns fold again.
  const [isOpen, setOpen] = useState(false);
  // Taken from the first shown column with a `value`, so that the labels of the opener and the
  // checkbox tell the rows apart.
  const name = String(shown.find((column) => column.value)?.value?.(row) ?? "");
  return (
    <>
      <Table.Tr data-row data-current={isCurrent || tick?.checked || undefined}>
        {folded.length > 0 && (
          <Table.Td className={classes.opener}>
            <IconButton
              icon={isOpen ? IconChevronDown : IconChevronRight}
              label={text("grid_details", "Details")}
              subject={name}
              aria-expanded={isOpen}
              onClick={() => setOpen(!isOpen)}
            />
          </Table.Td>
        )}
        {tick && (
          <Narrow>
            <Checkbox aria-label={`${text("default_selectcombo", "Select")}: ${name}`} {...tick} />
          </Narrow>
        )}
        {number !== undefined && <Narrow>{number}</Narrow>}
        {shown.map((column, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a column is its position.
          <Table.Td key={i} {...layoutOf(column)}>
            {cellOf(column, row)}
          </Table.Td>
        ))}
      </Table.Tr>
      {isOpen && folded.length > 0 && (
        <Table.Tr className={classes.detail}>
          <Table.Td colSpan={span}>
            <dl>
              {folded.map((column, i) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: a column is its position.
                <div key={i}>
                  <dt>{column.header}</dt>
                  <dd>{cellOf(column, row)}</dd>
                </div>
              ))}
            </dl>
          </Table.Td>
        </Table.Tr>
      )}
    </>
  );
}
