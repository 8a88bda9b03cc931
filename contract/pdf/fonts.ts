import { create, type Font } from "fontkit";
import { charactersOf } from "./wrap";

/** A font comes in slices by character, so that a text loads only those that it needs. */
export interface Slice {
  address: string;
  mayHold(codePoint: number): boolean;
}

function holds(ranges: string) {
  const bounds = ranges.split(",").map((range) => {
    const [first = "", last = first] = range.replace("U+", "").split("-");
    return [Number.parseInt(first, 16), Number.parseInt(last, 16)] as const;
  });
  return (codePoint: number) => bounds.some(([first, last]) => first <= codePoint && codePoint <= last);
}

/**
 * From the package's list of characters by slice, "latin" or "[17]". The common ones stand last there and are asked
 * first here: the others repeat some of their characters. A slice without an address is left out.
 */
export const slicesOf = (
  ranges: Record<string, string>,
  addressOf: (slice: string) => string | undefined,
): Slice[] =>
  Object.entries(ranges)
    .reverse()
    .flatMap(([name, characters]) => {
      const address = addressOf(name.replace(/[[\]]/g, ""));
      return address ? [{ address, mayHold: holds(characters) }] : [];
    });

export function openFont(bytes: Uint8Array): Font {
  const font = create(bytes as Buffer) as Font;
  return font.variationAxes.wght ? font.getVariation({ wght: 400 }) : font;
}

export const codePointsOf = (text: string) => [...text].map((one) => one.codePointAt(0) ?? 0);

/** A piece of a text in one font, or in none. */
export interface Run {
  text: string;
  font?: Font;
}

export function runsByFont(text: string, fontOf: (character: string) => Font | undefined): Run[] {
  const runs: Run[] = [];
  for (const character of charactersOf(text)) {
    const font = fontOf(character);
    const last = runs.at(-1);
    if (last && last.font === font) last.text += character;
    else runs.push({ text: character, font });
  }
  return runs;
}
