/*
 * Shows whether somebody is active, as a badge or as a grid column. Only "Y" counts as active:
 * anything else, a missing value included, reads as inactive.
 */
import { type Column, StatusBadge } from "../../parts/grid";
import { caption } from "./captions";

export const ActiveBadge = ({ active }: { active?: string }) => (
  <StatusBadge tone={active === "Y" ? "good" : "neutral"}>{caption(active === "Y" ? "Y" : "N")}</StatusBadge>
);

export const statusColumn = <Row,>(
  header: string,
  activeOf: (row: Row) => string | undefined,
): Column<Row> => ({
  header,
  narrow: true,
  minWidth: 95,
  value: (row) => caption(activeOf(row) === "Y" ? "Y" : "N"),
  cell: (row) => <ActiveBadge active={activeOf(row)} />,
});
