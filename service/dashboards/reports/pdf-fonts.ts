import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import { create, type Font } from "fontkit";

/** Each family comes in slices by character. */
const families = [
  ["@fontsource/tinos", (slice: string) => `tinos-${slice}-400-normal.woff`],
  ["@fontsource-variable/noto-serif-jp", (slice: string) => `noto-serif-jp-${slice}-wght-normal.woff2`],
] as const;

const slices = families.flatMap(([family, fileOf]) => {
  const list = createRequire(import.meta.url).resolve(`${family}/unicode.json`);
  // The common slices stand last there.
  return Object.entries<string>(JSON.parse(readFileSync(list, "utf8")))
    .reverse()
    .map(([name, ranges]) => ({
      path: join(dirname(list), "files", fileOf(name.replace(/[[\]]/g, ""))),
      ranges: ranges.split(",").map((range) =>
        range
          .replace("U+", "")
          .split("-")
          .map((hex) => Number.parseInt(hex, 16)),
      ),
      font: undefined as Font | undefined,
    }));
});

function open(path: string): Font {
  const font = create(readFileSync(path)) as Font;
  return font.variationAxes.wght ? font.getVariation({ wght: 400 }) : font;
}

function fontOf(codePoint: number): Font | undefined {
  for (const slice of slices) {
    if (!slice.ranges.some(([first = 0, last = first]) => first <= codePoint && codePoint <= last)) continue;
    slice.font ??= open(slice.path);
    if (slice.font.hasGlyphForCodePoint(codePoint)) return slice.font;
  }
}

const isBuiltIn = (text: string) => /^[ -~\u00a0-ÿ–—‘’“”…€]*$/.test(text);

/** A text in pieces by font. What every reader's built-in font holds needs none; what no font holds becomes "?". */
export function runsOf(text: string): { text: string; font?: Font }[] {
  if (isBuiltIn(text)) return [{ text }];
  const runs: { text: string; font?: Font }[] = [];
  for (const character of text) {
    const font = fontOf(character.codePointAt(0) ?? 0);
    const last = runs.at(-1);
    if (last && last.font === font) last.text += font ? character : "?";
    else runs.push({ text: font ? character : "?", font });
  }
  return runs;
}
