/**
 * By their codes: letters, digits, comma, full stop, quotes, and the keys that move, delete or go with others.
 */
const allowed: (number | [from: number, to: number])[] = [
  0,
  [8, 9],
  13,
  [16, 18],
  20,
  32,
  [35, 40],
  44,
  [46, 57],
  [65, 93],
  [96, 122],
  188,
  190,
  222,
  [224, 225],
];
const isArrow = (code: number) => code >= 37 && code <= 40;

export interface Key {
  code: number;
  /** What it typed, or its name. */
  key: string;
  /** While Japanese is composed, for example, the key's name is not what it types. */
  isComposing?: boolean;
}

const isAllowed = ({ code, key, isComposing }: Key) =>
  isComposing ||
  allowed.some((entry) => (Array.isArray(entry) ? entry[0] <= code && code <= entry[1] : entry === code)) ||
  // A named key types nothing. The Escape that closes a dialog is released in the box.
  key.length > 1 ||
  // Many keyboards have letters where others have signs.
  /^[\p{L}\p{M}\p{N}'-]$/u.test(key);

export interface SearchStep {
  /** What the box holds from now on. */
  text: string;
  /** What the list is asked for; without it the list stays. */
  words?: string;
  /** Say that some characters are not searched for. */
  isRefused?: boolean;
}

const before = (text: string, sign: string) => text.slice(0, text.indexOf(sign));

export function withoutLastCharacter(box: string): SearchStep {
  const text = box.trim();
  if (!text) return { text: box, words: "-1" };
  const rest = text.includes("\\") ? before(text, "\\") : text.slice(0, -1);
  return { text: rest, words: rest };
}

/** A report's own text may hold them, and its words are found without. */
export const withoutRefused = (pasted: string) => pasted.replace(/["\\/]/g, " ");

/** What follows when a key is released in the search box on a desk. */
export function afterKey(box: string, key: Key): SearchStep {
  if (!isAllowed(key)) return { ...withoutLastCharacter(box), isRefused: true };
  const text = box.trim();
  if (isArrow(key.code) || (key.code === 13 && !text)) return { text: box };
  const sign = key.code === 13 ? undefined : ["\\", '"'].find((refused) => text.includes(refused));
  if (!sign) return { text: box, words: text };
  const rest = before(text, sign);
  return { text: rest, words: rest, isRefused: sign === '"' };
}

/** The same on a phone, whose keyboard names no keys. */
export function afterTyping(box: string): SearchStep {
  const sign = ["\\", "/"].find((refused) => box.includes(refused));
  if (!sign) return { text: box, words: box };
  const rest = before(box, sign);
  return { text: rest, words: rest, isRefused: true };
}
