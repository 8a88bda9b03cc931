/*
 * Splits a text into runs, each with a font that holds its characters, for writing PDFs. Slices
 * are listed once at loading, but a font file is read only when a character may need it, and then
 * kept in `opened`.
 */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import type { Font } from "fontkit";
import { codePointsOf, openFont, type Run, runsByFont, slicesOf } from "../../../contract/pdf/fonts";
import { charactersOf } from "../../../contract/pdf/wrap";

const families = [
  ["@fontsource/tinos", (slice: string) => `tinos-${slice}-400-normal.woff`],
  ["@fontsource-variable/noto-serif-jp", (slice: string) => `noto-serif-jp-${slice}-wght-normal.woff2`],
] as const;

const slices = families.flatMap(([family, fileOf]) => {
  const list = createRequire(import.meta.url).resolve(`${family}/unicode.json`);
  const ranges = JSON.parse(readFileSync(list, "utf8"));
  return slicesOf(ranges, (slice) => join(dirname(list), "files", fileOf(slice)));
});

const opened = new Map<string, Font>();

/**
 * Slices are tried in the order of `families`, so the first family wins where both hold a
 * character. The listed ranges only rule slices out; the font itself has the last word, and it
 * must hold all code points of the character.
 */
function fontOf(character: string): Font | undefined {
  const codePoints = codePointsOf(character);
  for (const { address, mayHold } of slices) {
    if (!codePoints.every(mayHold)) continue;
    const font = opened.get(address) ?? openFont(readFileSync(address));
    opened.set(address, font);
    if (codePoints.every((one) => font.hasGlyphForCodePoint(one))) return font;
  }
}

const isBuiltIn = (text: string) => /^[ -~\u00a0-ÿ–—‘’“”…€]*$/.test(text);

/** A text in pieces by font. What every reader's built-in font holds needs none; what no font holds becomes "?". */
export function runsOf(text: string): Run[] {
  if (isBuiltIn(text)) return [{ text }];
  return runsByFont(text, fontOf).map(({ text, font }) =>
    font ? { text, font } : { text: "?".repeat(charactersOf(text).length) },
  );
}
