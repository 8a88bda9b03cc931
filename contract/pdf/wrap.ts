import { LineBreaker } from "linebreak";

export type WidthOf = (text: string, size: number) => number;

/**
 * What a reader takes for one character: a letter with its marks, a flag, an emoji put together from several.
 * Intl.Segmenter does the same, but keeps a copy of the whole text with each of them.
 */
const character =
  /\p{RI}{2}|.[\p{M}\p{Emoji_Modifier}\u{e0020}-\u{e007f}]*(?:\u200d.[\p{M}\p{Emoji_Modifier}]*)*/gsu;
export const charactersOf = (text: string): string[] => text.match(character) ?? [];

/** Lines as they fill. They are measured piece by piece: a long text holds the same ones again and again. */
class Lines {
  readonly done: string[] = [];
  private line = "";
  private filled = 0;

  constructor(
    private readonly width: number,
    private readonly widthOf: (text: string) => number,
  ) {}

  add(piece: string) {
    if (this.line && this.filled + this.widthOf(piece.trimEnd()) > this.width) this.end();
    this.line += piece;
    this.filled += this.widthOf(piece);
  }

  end() {
    this.done.push(this.line.trimEnd());
    this.line = "";
    this.filled = 0;
  }
}

export const paragraphsOf = (text: string) => text.split(/\r\n|[\n\r\v\f\u2028\u2029]/);

/**
 * The lines of a text in a column of this width. A word that is wider is cut where the line is full. Beyond `maxLines`, only one
 * more is made, which tells that there are more.
 */
export function wrap(
  text: string,
  size: number,
  width: number,
  widthOfText: WidthOf,
  maxLines = Number.POSITIVE_INFINITY,
): string[] {
  const widthOf = (part: string) => widthOfText(part, size);
  const lines = new Lines(width, widthOf);
  for (const paragraph of paragraphsOf(text)) {
    for (const { substring } of new LineBreaker(paragraph)) {
      const fits = substring.length <= width && widthOf(substring.trimEnd()) <= width;
      for (const piece of fits ? [substring] : charactersOf(substring)) {
        if (lines.done.length > maxLines) return lines.done;
        lines.add(piece);
      }
    }
    lines.end();
  }
  return lines.done;
}
