/*
 * Turns the rows of a cluster answer into chart boxes, one line for each row. The number of rows
 * decides the names: two or three have fixed ones, and four would become "Load 1" to "Load 4".
 */
import { colourOfSeason, type HourlyLoads, hourlyLine } from "./load-chart";

type Row = HourlyLoads & { cluster: string; percentage: number; season: number };

const lineNames: Record<number, string[]> = {
  2: ["Residential", "C&I"],
  3: ["Actual", "Backcast", "Forecast"],
};
const lineColours = ["#FF0000", "#006400", "#0000FF"];

/** One box for each cluster, in the order in which the names first appear. */
export const clusterBoxes = (rows: Row[]) =>
  [...new Set(rows.map(({ cluster }) => cluster))].map((name) => {
    const own = rows.filter(({ cluster }) => cluster === name);
    // The position of a row within its cluster picks its name and colour, so the order of the rows
    // matters. A lone row takes the season colour of the first row of the whole answer.
    const lines = own.map((row, i) =>
      own.length === 1
        ? hourlyLine(row, "Load", colourOfSeason(rows[0]?.season))
        : hourlyLine(row, lineNames[own.length]?.[i] ?? `Load ${i + 1}`, lineColours[i]),
    );
    return { name, percentage: own[0]?.percentage, lines };
  });
