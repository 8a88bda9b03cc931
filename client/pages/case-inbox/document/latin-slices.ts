import ranges from "@fontsource/tinos/unicode.json";
import { slicesOf } from "../../../../contract/pdf/fonts";
import { fileIn } from "./slices";

// Without Hebrew: what runs from right to left is set by the browser.
const files = import.meta.glob<string>(
  ["../../../../node_modules/@fontsource/tinos/files/tinos-*-400-normal.woff", "!**/tinos-hebrew-*"],
  { eager: true, query: "?url&no-inline", import: "default" },
);
export const slices = slicesOf(ranges, fileIn(files));
