import type { Entry } from "./kinds";
import classes from "./lookup-lists.module.css";

/** The name that people read, greyed while its entry is inactive. Below it the fixed one, where that is another. */
export const EntryName = ({ entry, fixedName }: { entry: Entry; fixedName?: string }) => (
  <span className={classes.name} data-inactive={entry.active !== "Y" || undefined}>
    {entry.aliasName}
    {fixedName && fixedName !== entry.aliasName && <small>{fixedName}</small>}
  </span>
);
