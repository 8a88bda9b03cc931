import type { Entry } from "./kinds";
import classes from "./lookup-lists.module.css";

/** A name, greyed while its entry is inactive. */
export const EntryName = ({ entry, name }: { entry: Entry; name: string }) => (
  <span className={classes.name} data-inactive={entry.active !== "Y" || undefined}>
    {name}
    {/* A base name may be a mere key, or older than a rename: it alone would not tell which entry this is. */}
    {name !== entry.aliasName && <small>{entry.aliasName}</small>}
  </span>
);
