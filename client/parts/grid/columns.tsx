import { IconPencil, IconToggleLeft, IconToggleRightFilled } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { text } from "../../common/texts/labels";
import { IconButton } from "../icon-button";
import classes from "./grid.module.css";
import type { Column } from "./types";

interface Actions<Row> {
  header?: ReactNode;
  /** Names the row for screen readers. */
  name?(row: Row): string;
  edit?(row: Row): void;
  editLabel?: string;
  /** The analytics key of the edit button. */
  editEvent?: string;
  canEdit?(row: Row): boolean;
  /** The switch shows the present state. */
  toggle?: {
    isActive(row: Row): boolean;
    onClick(row: Row): void;
    labels?: [active: string, inactive: string];
  };
  /** More `IconButton`s, before the others, and how many they are. */
  more?(row: Row): ReactNode;
  moreCount?: number;
}

/** The last column of a list: edit, switch on or off, and whatever else a row can do. */
export function rowActions<Row>({
  header,
  name,
  edit,
  editLabel,
  editEvent,
  canEdit = () => true,
  toggle,
  more,
  moreCount = more ? 1 : 0,
}: Actions<Row>): Column<Row> {
  const [on, off] = toggle?.labels ?? [
    text("default_active", "Active"),
    text("default_inactive", "Inactive"),
  ];
  return {
    header: header ?? text("tableAction", "Action"),
    stays: true,
    narrow: true,
    align: "right",
    minWidth: 16 + 44 * (moreCount + Number(Boolean(edit)) + Number(Boolean(toggle))),
    cell: (row) => (
      <div className={classes.actions}>
        {more?.(row)}
        {edit && canEdit(row) && (
          <IconButton
            icon={IconPencil}
            label={editLabel ?? text("default_edit", "Edit")}
            subject={name?.(row)}
            data-button-name={editEvent}
            onClick={() => edit(row)}
          />
        )}
        {toggle && (
          <IconButton
            {...(toggle.isActive(row)
              ? { icon: IconToggleRightFilled, label: on, color: "var(--good)" }
              : { icon: IconToggleLeft, label: off, color: "var(--ink-soft)" })}
            subject={name?.(row)}
            onClick={() => toggle.onClick(row)}
          />
        )}
      </div>
    ),
  };
}

/** A state in a word, such as "Active" or "Failed". */
export const StatusBadge = ({
  tone,
  children,
}: {
  tone: "good" | "bad" | "neutral";
  children: ReactNode;
}) => (
  <span className={classes.badge} data-tone={tone}>
    {children}
  </span>
);

const roomOf = ({ minWidth = 130 }: { minWidth?: number }) => minWidth;
const detailButton = 44;

/** The columns that fit into a width, and the rest. */
export function foldColumns<Row>(columns: Column<Row>[], width: number) {
  const shown = [...columns];
  const needed = () =>
    shown.reduce((sum, column) => sum + roomOf(column), shown.length < columns.length ? detailButton : 0);
  for (let i = columns.length - 1; i >= 0 && needed() > width; i--)
    if (!(columns[i]?.stays ?? i === 0)) shown.splice(i, 1);
  return { shown, folded: columns.filter((column) => !shown.includes(column)) };
}
