import { wordsOf } from "./fold-words";

const nameWords = (name: string) => wordsOf(name.replace(/\p{Pd}/gu, " ")).join(" ");

/** Whether two full names have the same words, in the same order. Hyphens do not count. */
export const isSameFullName = (one: string, other: string) =>
  nameWords(one) !== "" && nameWords(one) === nameWords(other);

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
