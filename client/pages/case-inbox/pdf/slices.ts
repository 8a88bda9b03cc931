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
 * From the package's list of characters by slice, "latin" or "[17]", and the addresses of its files.
 * The common ones stand last there and are asked first here: the others repeat some of their characters.
 */
export function slicesOf(ranges: Record<string, string>, files: Record<string, string>): Slice[] {
  return Object.entries(ranges)
    .reverse()
    .flatMap(([name, characters]) => {
      const part = new RegExp(`-${name.replace(/[[\]]/g, "")}-\\w+-normal\\.`);
      const file = Object.entries(files).find(([path]) => part.test(path));
      return file ? [{ address: file[1], mayHold: holds(characters) }] : [];
    });
}
