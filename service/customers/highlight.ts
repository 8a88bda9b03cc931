import { withoutAccents } from "../../contract/fold-words";
import { escapeMarkup } from "../core/text";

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
