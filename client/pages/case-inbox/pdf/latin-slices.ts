/*
 * Pairs the character ranges of Tinos with the addresses of its upright regular-weight files,
 * through slicesOf.
 */
import ranges from "@fontsource/tinos/unicode.json";
import { slicesOf } from "./slices";

/**
 * Eager, so that the addresses are there at once; the fonts themselves are not loaded by this.
 */
const files = import.meta.glob<string>(
  "../../../../node_modules/@fontsource/tinos/files/tinos-*-400-normal.woff",
  { eager: true, query: "?url&no-inline", import: "default" },
);
export const slices = slicesOf(ranges, files);
