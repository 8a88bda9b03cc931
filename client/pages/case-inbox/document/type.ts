import type { Font } from "fontkit";
import { codePointsOf, openFont, type Run, runsByFont, type Slice } from "../../../../contract/pdf/fonts";

/** Measures what the browser draws. */
type BrowserWidth = (text: string, size: number) => number;

// Tab, other control characters, soft hyphens and the mark of a text's start: a font would print a box for them.
const clean = (text: string) =>
  text
    .normalize("NFC")
    .replaceAll("\t", "    ")
    // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what it looks for.
    .replace(/[\u0000-\u001f\u007f-\u009f\u00ad\ufeff]/g, "");

const isNeutral = ({ text }: Run) => /^[\s\p{P}\p{N}]*$/u.test(text);

/** Blanks, points and digits between two foreign words belong to them: from right to left, their order hangs on it. */
function joinForeign(runs: Run[]): Run[] {
  const joined: Run[] = [];
  for (const run of runs) {
    const before = run.font ? -1 : joined.findLastIndex(({ font }) => !font);
    if (before >= 0 && joined.slice(before + 1).every(isNeutral)) {
      const parts = [...joined.splice(before), run];
      joined.push({ text: parts.map((part) => part.text).join("") });
    } else joined.push(run);
  }
  return joined;
}

/** Whether the first letter is one of Arabic, Hebrew or their relatives: it decides for the whole paragraph. */
export const startsFromRight = (paragraph: string) =>
  /^\P{L}*(?=\p{L})[\u0590-\u08ff\ufb1d-\ufefc]/u.test(paragraph);

const isolate = "\u2067";
/** Marks a line for the browser, which sets all of it from right to left, Latin words and numbers included. */
export const fromRight = (line: string) => `${isolate}${line}\u2069`;

/** The fonts of a document. */
export class Type {
  private readonly widths = new Map<string, number>();
  private readonly found = new Map<string, Font | undefined>();

  constructor(
    private readonly fonts: Font[],
    private readonly browserWidth: BrowserWidth,
  ) {}

  private fontOf = (character: string) => {
    if (!this.found.has(character)) {
      const codePoints = codePointsOf(character);
      const holdsAll = (font: Font) => codePoints.every((one) => font.hasGlyphForCodePoint(one));
      this.found.set(character, this.fonts.find(holdsAll));
    }
    return this.found.get(character);
  };

  /** The browser draws those without a font with its own. */
  runs = (text: string): Run[] =>
    text.startsWith(isolate) ? [{ text: clean(text) }] : joinForeign(runsByFont(clean(text), this.fontOf));

  widthOfRun = ({ text, font }: Run, size: number) =>
    font ? (font.layout(text).advanceWidth / font.unitsPerEm) * size : this.browserWidth(text, size);

  widthOf = (text: string, size: number): number => {
    const key = `${size} ${text}`;
    const known = this.widths.get(key);
    if (known !== undefined) return known;
    const width = this.runs(text).reduce((sum, run) => sum + this.widthOfRun(run, size), 0);
    this.widths.set(key, width);
    return width;
  };
}

type ReadFont = (address: string) => Promise<Uint8Array>;

const families: (() => Promise<{ slices: Slice[] }>)[] = [
  () => import("./latin-slices"),
  () => import("./japanese-slices"),
];

/** Loads what the characters of a text need, and no more. */
export async function loadFonts(text: string, read: ReadFont): Promise<Font[]> {
  const wanted = new Set(codePointsOf(clean(text)));
  const fonts: Font[] = [];
  for (const load of families) {
    if (wanted.size === 0) break;
    const { slices } = await load();
    const needed = slices.filter((slice) => [...wanted].some(slice.mayHold));
    for (const font of await Promise.all(needed.map(async ({ address }) => openFont(await read(address))))) {
      fonts.push(font);
      for (const one of wanted) if (font.hasGlyphForCodePoint(one)) wanted.delete(one);
    }
  }
  return fonts;
}
