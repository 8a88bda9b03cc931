import type { caseInbox } from "../../contract/case-inbox";
import type { RequestOf } from "../../contract/endpoint";
import { parseDay } from "../core/days";
import { decodedText } from "../core/text";
import { ALL } from "../requests/scope";
import type { Search } from "./search";

type SearchRequest = RequestOf<(typeof caseInbox)["restVoxtrelWorkListWsUrl"]["getWorklistSearch"]>;

const allText = String(ALL);

/** A row puts "," after the category and "..." after a shortened text, and people put "," after a last name. */
const withoutPunctuation = (word: string) => word.replace(/(?<=.)(,|\.\.\.)$/, "");

/** Of a copied text the longest words: the others are found nearly everywhere. */
function wordsOf(text = allText): string[] {
  const trimmed = text.trim();
  if (!trimmed || trimmed === allText) return [];
  const words = trimmed.split(/\s+/).map(withoutPunctuation);
  return words.toSorted((a, b) => b.length - a.length).slice(0, 6);
}

/** Pages send whatever was typed, and dates far away for "any". */
function dayOf(text = ""): string | undefined {
  const day = parseDay(text);
  return day && day >= "1901" && day < "2175" ? day : undefined;
}

const chosen = (id: number | null | undefined) => (id && id > 0 ? id : undefined);

/** Whichever of the two was typed into which field. */
function periodOf({ fromDate, toDate }: SearchRequest): Pick<Search, "firstDay" | "lastDay"> {
  const [firstDay, lastDay] = [dayOf(fromDate), dayOf(toDate)];
  return firstDay && lastDay && firstDay > lastDay
    ? { firstDay: lastDay, lastDay: firstDay }
    : { firstDay, lastDay };
}

/** The simple term arrives as it was typed, the two texts of the advanced search encoded. */
export const searchOf = (body: SearchRequest): Search => ({
  anywhere: wordsOf(body.simpleSearchTerm),
  inText: wordsOf(decodedText(body.voxtrelComment ?? allText)),
  inName: wordsOf(decodedText(body.reporterName ?? allText)),
  concernId: chosen(body.voxtrelId),
  categoryId: chosen(body.categoryId),
  locationId: chosen(body.incidentLocationId),
  ...periodOf(body),
});
