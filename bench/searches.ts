import { openInbox, page } from "./inbox";
import { people } from "./inbox-data";
import { median, print } from "./tools";

const rounds = 9;
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toLocaleDateString("en-US");

const word = (simpleSearchTerm: string) => ({ simpleSearchTerm, voxtrelStatus: "Closed", ...page(1) });
const days = (from: number, to: number) => ({
  voxtrelStatus: "Closed",
  fromDate: daysAgo(from),
  toDate: daysAgo(to),
  ...page(1),
});
const searches: [name: string, asked: object][] = [
  ["a rare word", word("zeppelin")],
  ["a common word", word("forklift")],
  ["a word that nobody wrote", word("accordion")],
  ["a word of two signs", word("残業")],
  ["two letters", word("qz")],
  ["a single sign", word("%")],
  ["ten days, two years ago", days(740, 730)],
  ["the last week", days(7, 0)],
];

/** The searches of a manager of everything, at each of these numbers of concerns. */
export async function benchSearches(sizes: number[]) {
  const times: string[][] = searches.map(([name]) => [name]);
  for (const size of sizes) {
    const { signIn, stop } = await openInbox(size);
    const ask = await signIn(people["all 40"]);
    for (const [i, [, asked]] of searches.entries()) {
      const waits: number[] = [];
      for (let round = 0; round < rounds; round++) waits.push(await ask("getWorklistSearch", asked));
      times[i]?.push(`${median(waits).toFixed(0)} ms`);
    }
    await stop();
  }
  const head = ["search for", ...sizes.map((size) => `${size.toLocaleString("en-US")} concerns`)];
  print("Searches (aim: 300 ms for what is daily, 3 s for the others)", head, times);
}
