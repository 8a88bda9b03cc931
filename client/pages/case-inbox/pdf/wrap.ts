import { LineBreaker } from "linebreak";

export type WidthOf = (text: string, size: number) => number;

const graphemes = new Intl.Segmenter(undefined, { granularity: "grapheme" });
export const charactersOf = (text: string) => [...graphemes.segment(text)].map(({ segment }) => segment);

/** The first characters of a word that fit; one at least. */
function fitting(word: string, room: number, widthOf: (text: string) => number): string {
  let start = "";
  for (const character of charactersOf(word)) {
    if (start && widthOf(start + character) > room) break;
    start += character;
  }
  return start;
}

/** The lines of a text in a column of this width. A word that is wider is cut where the line is full. */
export function wrap(text: string, size: number, width: number, widthOfText: WidthOf): string[] {
  const widthOf = (part: string) => widthOfText(part.trimEnd(), size);
  const lines: string[] = [];
  for (const paragraph of text.split(/\r\n|[\n\r\v\f\u2028\u2029]/)) {
    let line = "";
    for (const { substring } of new LineBreaker(paragraph)) {
      if (widthOf(line + substring) <= width) {
        line += substring;
        continue;
      }
      if (line) lines.push(line.trimEnd());
      line = substring;
      while (widthOf(line) > width) {
        const start = fitting(line, width, widthOf);
        lines.push(start);
        line = line.slice(start.length);
      }
    }
    lines.push(line.trimEnd());
  }
  return lines;
}
