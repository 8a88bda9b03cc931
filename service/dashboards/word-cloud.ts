/*
 * Counts in how many recent concerns of a selection a word occurs. commonWords fetches the texts,
 * wordsOf turns each into a set of words worth showing, and the counts are then filtered, sorted
 * and cut to 80.
 */
import { setImmediate } from "node:timers/promises";
import { and, eq, inArray, sql } from "drizzle-orm";
import { pageOf } from "../case-inbox/shared";
import type { Db } from "../core/database";
import { concern } from "../tables/concerns";
import { isSelected, type Selection } from "./selection";

/** Stop words of four letters and more, in the languages of the product and in links. */
const stopWords = new Set(
  `http https about after again also although always another around because been before being between both cannot could does doing don't down
  during each even ever every from have having here into it's just like made make many more most much must never next
  once only other over please same several should since some somebody someone something still such than that their them then
  there these they this those through three under until very want were what when where which while will with without
  would your aber alle auch dass denn diese dieser doch eine einem einen einer haben habe immer kann keine mehr mein
  meine mich nach nicht noch oder schon sehr sich sind über unser weil wenn werden wird wurde alleen altijd daar deze
  door geen heeft hebben maar meer mijn naar niet omdat onze voor want werd wordt worden zijn avec cette dans depuis
  elle être fait leur mais même nous parce plus pour quand sans sont tous tout très vous como cuando desde donde esta
  está este esto hace nada para pero porque sobre también tiene todo alla bara detta eller från hade inte också
  till vara varit denne dette efter etter hadde havde ikke også skal være været noget`.split(/\s+/),
);

const segmenter = new Intl.Segmenter(undefined, { granularity: "word" });

/**
 * Returns a set, so a word repeated ten times in one text counts once, and the threshold in
 * commonWords counts concerns, not mentions. Curly apostrophes become straight ones because the
 * stop words are written that way, as in "don't".
 */
function wordsOf(text: string): Set<string> {
  const plain = text.toLowerCase().replaceAll("’", "'");
  // Only scripts without blanks need the segmenter, which is slow.
  const words = /[\p{sc=Han}\p{sc=Katakana}]/u.test(plain)
    ? Array.from(segmenter.segment(plain), ({ segment }) => segment)
    : (plain.match(/\p{L}[\p{L}\p{M}']*/gu) ?? []);
  // Two or more Han or Katakana characters pass, or 4 to 24 characters that start with a letter
  // other than Hiragana: "pay" is dropped, "payroll" stays. This also removes the blanks and
  // punctuation that the segmenter returns as segments.
  const says = (word: string) =>
    /^([\p{sc=Han}\p{sc=Katakana}ー]{2,}|(?!\p{sc=Hiragana})\p{L}.{3,23})$/u.test(word);
  return new Set(words.filter((word) => says(word) && !stopWords.has(word)));
}

/** The commonest words of the newest 500 concerns. One that fewer than three hold could point at somebody. */
export async function commonWords(db: Db, selection: Selection) {
  const newest = pageOf(db, selection, selection.statuses, { from: 1, to: 500 }, isSelected(selection));
  // Words beyond the first 2000 characters of a concern are not counted.
  const rows = await db
    .select({ text: sql<string>`left(${concern.text}, 2000)` })
    .from(concern)
    .where(and(eq(concern.clientId, selection.clientId), inArray(concern.id, newest)));
  const counts = new Map<string, number>();
  for (const { text } of rows) {
    // Taking Japanese apart is slow, and others want their answers.
    await setImmediate();
    for (const word of wordsOf(text)) counts.set(word, (counts.get(word) ?? 0) + 1);
  }
  // With counts of 7, 3 and 2 the last is dropped. Equal counts go by alphabet, so the cut at 80
  // does not depend on the order of the rows.
  return [...counts]
    .filter(([, count]) => count >= 3)
    .map(([word, count]) => ({ word, count }))
    .sort((a, b) => b.count - a.count || a.word.localeCompare(b.word))
    .slice(0, 80);
}
