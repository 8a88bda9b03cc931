/*
 * A single table row for an empty list; `columns` must match the table's column count.
 */
import { text } from "../../../common/texts/labels";
import classes from "./tables.module.css";

export const EmptyRow = ({ columns }: { columns: number }) => (
  <tr className={classes.empty}>
    <td colSpan={columns}>{text("default_norecordsfount", "No Records Found")}</td>
  </tr>
);
