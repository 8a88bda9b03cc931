/*
 * Holds the colours of the built-in basemaps by name, from which the layers and their styles are
 * made. Entries spread `light` or `fromAbove` first, so that what follows can override it, as
 * "gray" does with its text. A town colour must keep six digits, because townShade appends two
 * more for its transparency.
 */
import type { BasemapName } from "../../../../contract/map-services";

export interface Palette {
  land: string;
  /** The shade of built-up places, as #rrggbb. */
  town: string;
  /**
   * Rivers take this colour, and so does the viewport's background, which is what shows as sea.
   */
  water: string;
  line: string;
  text: string;
  softText: string;
  /**
   * Outlines the names and fills the towns' dots. It may carry an opacity in two further digits.
   */
  halo: string;
  /** How strongly the earth's picture shows at the low levels. */
  earth?: number;
  /** Without borders and names. */
  isBare?: boolean;
}

const light = { text: "#3b3f45", halo: "#fffffff0" };
/**
 * With earth at 1 the picture lies beneath the ground layer, which then leaves out land and rivers
 * at low levels. A fraction such as the 0.16 of "topo" lies over the ground instead.
 */
const fromAbove = {
  land: "#4a5a35",
  town: "#85847a",
  water: "#0d2547",
  line: "#ffffffa0",
  text: "#ffffff",
  softText: "#e6e6d8",
  halo: "#000000b0",
  earth: 1,
};

export const palettes: Record<BasemapName, Palette> = {
  streets: {
    ...light,
    land: "#f4f1e8",
    town: "#e8dcc8",
    water: "#a9d0e6",
    line: "#a597b0",
    softText: "#77727e",
  },
  satellite: { ...fromAbove, isBare: true },
  hybrid: fromAbove,
  "national-geographic": {
    ...light,
    land: "#f0e6c8",
    town: "#ecc9a0",
    water: "#9cc7d4",
    line: "#b5763f",
    text: "#3d2f22",
    softText: "#87603a",
  },
  topo: {
    ...light,
    land: "#e6edd3",
    town: "#e2dccd",
    water: "#bfe0f2",
    line: "#8f877c",
    softText: "#6f6d62",
    earth: 0.16,
  },
  oceans: {
    ...light,
    land: "#e9e6dc",
    town: "#dedace",
    water: "#6fa5d6",
    line: "#b9b3a4",
    text: "#3f4f63",
    softText: "#6d7480",
  },
  "dark-gray": {
    land: "#3b3d40",
    town: "#4a4c50",
    water: "#1f2226",
    line: "#74777d",
    text: "#d8dade",
    softText: "#a6a9ae",
    halo: "#26282b",
  },
  gray: {
    ...light,
    land: "#f1f1f1",
    town: "#e4e4e4",
    water: "#cfd4d8",
    line: "#b0b0b4",
    text: "#55585c",
    softText: "#7b7d81",
  },
};
