import { Checkbox } from "@mantine/core";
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
import classes from "./grid.module.css";
import type { Column } from "./types";

const cellOf = <Row,>({ cell, value }: Column<Row>, row: Row) => (cell ? cell(row) : value?.(row));
const layoutOf = <Row,>({ narrow, align }: Column<Row>) => ({
  "data-narrow": narrow || undefined,
  style: { textAlign: align },
});

interface HeadProps<Row> {
  column: Column<Row>;
  order?: "ascending" | "descending";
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
  number?: number;
  tick?: { checked: boolean; onChange(): void };
  isCurrent?: boolean;
  span: number;
}

const Narrow = ({ children }: { children: ReactNode }) => <td data-narrow>{children}</td>;

export function BodyRow<Row>({ row, shown, folded, number, tick, isCurrent, span }: RowProps<Row>) {
  const [isOpen, setOpen] = useState(false);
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
