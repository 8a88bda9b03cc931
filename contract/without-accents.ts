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

/** Phones type other apostrophes, quotes, dashes and blanks than computers do. */
const signs: [RegExp, string][] = [
  [/[\u2018-\u201b\u2032\u02b9\u02bb-\u02bd\u00b4\u055a\uff07]/g, "'"],
  [/[\u201c-\u201f\u00ab\u00bb]/g, '"'],
  [/[\u2010-\u2015\u2212\ufe58\ufe63\uff0d]/g, "-"],
  [/[\u00a0\u2000-\u200a\u202f\u205f\u3000]/g, " "],
];

/** Marks that nobody sees and few keyboards have, such as a joiner within a Persian name. */
const unseen = /[\u00ad\u200b-\u200f\u202a-\u202e\u2060\u2066-\u2069\ufeff]/g;

/** Each character keeps its position. */
const withPlainSigns = (text: string) =>
  signs.reduce((plain, [kind, sign]) => plain.replace(kind, sign), text);

const withoutUnseen = (text: string) => text.replace(unseen, "");

/** As a computer's keyboard types it. */
export const typedPlainly = (text: string) => withPlainSigns(withoutUnseen(text));

const plain = (letter: string) =>
  letters[letter] ??
  (letter
    .normalize("NFD")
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

export function holdsWords(text: string, typed: string) {
  const folded = foldWords(text);
  return wordsOf(typed).every((word) => folded.includes(word));
}

const nameWords = (name: string) => wordsOf(name.replace(/\p{Pd}/gu, " ")).join(" ");

const titles = ["dr", "prof", "mr", "mrs", "ms"];
const particles = "van van't 't von der den ter de da das do dos di del della du la le el al bin ibn".split(
  " ",
);

const twoLetters: Record<string, string> = { ä: "ae", ö: "oe", ü: "ue", ø: "oe", æ: "ae", å: "aa", ß: "ss" };
const inTwoLetters = (name: string) =>
  name
    .normalize()
    .toLowerCase()
    .replace(/[äöüøæåß]/g, (letter) => twoLetters[letter] ?? letter);

/**
 * Those by which people differ: not "Dr.", an initial, or the "van" between two names. "Jörg" is "jorg" and "joerg", but
 * "Joerg" is never "jorg": Yue and Yu are two people.
 */
function tellingWords(name: string) {
  const [words = [], spelledOut = []] = [name, inTwoLetters(name)].map((spelled) =>
    nameWords(spelled).replaceAll(".", "").split(" "),
  );
  const isBetween = (i: number) => i > 0 && i < words.length - 1;
  return words.flatMap((word, i) =>
    /^\p{Script=Latin}?$/u.test(word) || titles.includes(word) || (isBetween(i) && particles.includes(word))
      ? []
      : [word, spelledOut[i]],
  );
}

/** Also of initials alone, the same full name is the same one. */
export const hasWordOf = (name: string, other: string) =>
  isSameFullName(name, other) || tellingWords(name).some((word) => tellingWords(other).includes(word));

const isLatin = (name: string) => /\p{Script=Latin}/u.test(name);

/** Whether two full names have no word in common. Of a name in other letters nobody can tell that. */
export const isQuiteOther = (name: string, other: string) =>
  isLatin(name) === isLatin(other) && !hasWordOf(name, other);

/** Whether two middle names may be one person's: where both are given, they are the same, or one is the other's initial. */
export function fitsMiddleName(one: string, other: string) {
  const [short = "", long = ""] = [one, other]
    .map((name) => nameWords(name).replaceAll(".", ""))
    .sort((a, b) => a.length - b.length);
  return short === long || (short.length < 2 && long.startsWith(short));
}

/** Whether two full names have the same words, in the same order. Hyphens do not count. */
export const isSameFullName = (one: string, other: string) =>
  nameWords(one) !== "" && nameWords(one) === nameWords(other);
