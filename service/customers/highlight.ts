import { escapeMarkup } from "../core/text";

/** As `folded` in the database, but for the case; each character keeps its position. */
const withoutAccents = (text: string) =>
  text.replace(/[À-ÿ]/g, (sign) => (/ø/i.test(sign) ? "o" : sign.normalize("NFD").charAt(0)));

/** Markup of a text with each match in a `mark`. Matches are found before escaping, so that none cuts an entity. */
export function highlighted(text: string, searched: string): string {
  const pattern = new RegExp(withoutAccents(searched.trim()).replace(/[\\^$.*+?()[\]{}|]/g, "\\$&"), "giu");
  let markup = "";
  let end = 0;
  for (const { index, 0: match } of withoutAccents(text).matchAll(pattern)) {
    markup += `${escapeMarkup(text.slice(end, index))}<mark>${escapeMarkup(text.slice(index, index + match.length))}</mark>`;
    end = index + match.length;
  }
  return markup + escapeMarkup(text.slice(end));
}
