import { withoutUnseen, withPlainSigns } from "./typed-text.ts";

/** Letters that no normalization takes apart. */
const letters: Record<string, string> = {
  Ø: "O",
  ø: "o",
  Ł: "L",
  ł: "l",
  Đ: "D",
  đ: "d",
  Ð: "D",
  ð: "d",
  Ħ: "H",
  ħ: "h",
  Ŧ: "T",
  ŧ: "t",
  ı: "i",
};

/** Japanese keyboards type these, and phones the usual ones. A "％" would become a sign of search patterns. */
const wide = /[０-９Ａ-Ｚａ-ｚ＃（）＋．／＠]/;

const plain = (letter: string) =>
  letters[letter] ??
  (letter
    .normalize(wide.test(letter) ? "NFKD" : "NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .normalize() ||
    letter);

/** Each character keeps its position. */
export const withoutAccents = (text: string) => withPlainSigns(text).replace(/[^\p{ASCII}]/gu, plain);

/** As `fold_words` in the database. */
export const foldWords = (text: string) =>
  withoutAccents(withoutUnseen(text.normalize()))
    // Some letters have no form of their own with two accents, as the "ẹ́" in "Ṣẹ́gun".
    .replace(/[\u0300-\u036f]/g, "")
    .toLowerCase();

/** The words of a name that somebody looks for: some write the family name first. */
export const wordsOf = (typed: string) =>
  foldWords(typed)
    .split(/[\s,]+/)
    .filter(Boolean);

/** East Asian names are typed as "山田太郎", and shown as "太郎 山田". */
const eastAsianName = /^([\u{3000}-\u{10ffff}]+) ([\u{3000}-\u{10ffff}]+)/u;

export function holdsWords(text: string, typed: string) {
  const folded = foldWords(text).replace(eastAsianName, "$& $1$2 $2$1");
  return wordsOf(typed).every((word) => folded.includes(word));
}
