/*
 * Pairs the character ranges of the Japanese font with the addresses of its files; the glob brings
 * in addresses only, not the fonts.
 */
import ranges from "@fontsource-variable/noto-serif-jp/unicode.json";
import { slicesOf } from "../../../../contract/pdf/fonts";
import { fileIn } from "./slices";

const files = import.meta.glob<string>(
  "../../../../node_modules/@fontsource-variable/noto-serif-jp/files/*-normal.woff2",
  { eager: true, query: "?url&no-inline", import: "default" },
);
export const slices = slicesOf(ranges, fileIn(files));
