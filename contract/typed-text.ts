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
export const withPlainSigns = (text: string) =>
  signs.reduce((plain, [kind, sign]) => plain.replace(kind, sign), text);

export const withoutUnseen = (text: string) => text.replace(unseen, "");

/** As a computer's keyboard types it. */
export const typedPlainly = (text: string) => withPlainSigns(withoutUnseen(text));
