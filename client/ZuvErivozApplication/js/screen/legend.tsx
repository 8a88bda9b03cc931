/*
 * Sums the layers' row counts into a status line and joins their legend entries into one list that
 * can be folded away. Everything is derived from the page state at each render.
 */
import { Fragment } from "react";
import type { GeoPageContext } from "../page-context";
import classes from "./map.module.css";
import { usePageState } from "./use-page-state";

/** How many rows the map shows, and what its colours mean. */
export function Legend({ page }: { page: GeoPageContext }) {
  const { layers, hint } = usePageState(page);
  // Layers without a count drop out, but a count of 0 stays, so an empty array means that no count
  // is known yet.
  const counts = layers.flatMap(({ count }) => count ?? []);
  const total = counts.reduce((sum, count) => sum + count, 0);
  const entries = layers.flatMap(({ legend = [] }) => legend);
  // A total of 1234 reads "1,234 on the map". A total of 0 is mentioned only when there are no
  // legend entries either.
  const status =
    total > 0 ? `${total.toLocaleString("en")} on the map` : entries.length === 0 && "Nothing to show";
  // A subject is printed where it differs from the entry before, so entries of one subject must
  // stand next to each other.
  return (
    <div className={classes.notes}>
      <div role="status">
        {counts.length > 0 && status && <p id="mapCount">{status}</p>}
        {hint && <p>{hint}</p>}
      </div>
      {entries.length > 0 && (
        <details open={innerWidth > 640}>
          <summary>Legend</summary>
          <ul>
            {entries.map(({ subject, label, color, shape }, i) => (
              <Fragment key={label}>
                {subject && subject !== entries[i - 1]?.subject && <li>{subject}:</li>}
                <li>
                  <span data-shape={shape} style={{ background: color }} />
                  {label}
                </li>
              </Fragment>
            ))}
          </ul>
        </details>
      )}
    </div>
  );
}
