import type { GraphType } from "../../../../contract/panels";

/** How the graph types with axes or slices differ. */
export interface Kind {
  draws: "bar" | "line" | "area" | "pie" | "bubble";
  horizontal?: boolean;
  stacked?: boolean;
  /** Of a pie: the hole's share of the radius. */
  hole?: number;
  lastAsLine?: boolean;
  twoAxes?: boolean;
  /** Draws nothing where the rows carry the no-data marker. */
  stops?: boolean;
  /** Numbers are written with the panel's unit and decimals. */
  formats?: boolean;
  /** The value axis takes the panel's bounds. */
  ranged?: boolean;
  /** Has a picker for its series; it is not animated, and takes no clicks. */
  interactive?: boolean;
}

const usual = { stops: true, formats: true };
const interactive = { ...usual, interactive: true };

export const kinds: Partial<Record<GraphType, Kind>> = {
  BAR: { draws: "bar", ...usual, ranged: true },
  STACKBAR: { draws: "bar", ...usual, ranged: true, stacked: true },
  HORIZONTALBAR: { draws: "bar", ...usual, horizontal: true },
  HORIZONTALSTACKBAR: { draws: "bar", ...usual, horizontal: true, stacked: true },
  LINE: { draws: "line", formats: true, ranged: true },
  AREA: { draws: "area", formats: true, ranged: true },
  DONUT: { draws: "pie", stops: true, hole: 0.4 },
  PIE: { draws: "pie", stops: true },
  BUBBLE: { draws: "bubble", ranged: true },
  COMBO: { draws: "bar", lastAsLine: true },
  DUALAXISBAR: { draws: "bar", twoAxes: true },
  FLINE: { draws: "line", ...interactive, ranged: true },
  FBAR: { draws: "bar", ...interactive, ranged: true },
  FHORIZONTALBAR: { draws: "bar", ...interactive, horizontal: true },
  FAREA: { draws: "area", ...interactive },
  FCOMBO: { draws: "bar", ...interactive },
  FDONUT: { draws: "pie", ...interactive, hole: 0.4 },
  FPIE: { draws: "pie", ...interactive },
};
