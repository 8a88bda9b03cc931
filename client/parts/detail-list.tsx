import type { ReactNode } from "react";
import classes from "./detail-list.module.css";

export type Detail = [label: string, value: ReactNode, id?: string];

/** The fields of a record that is only read: each label beside its value. */
export const DetailList = ({ details }: { details: Detail[] }) => (
  <dl className={classes.details}>
    {details.map(([label, value, valueId], i) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: labels may repeat, and the order never changes.
      <div key={i}>
        <dt>{label}</dt>
        <dd id={valueId}>{value}</dd>
      </div>
    ))}
  </dl>
);
