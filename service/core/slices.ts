import { setImmediate } from "node:timers/promises";

/** As `map`, for long lists: other requests get a turn after every few hundred items. */
export async function mapInSlices<Item, Result>(
  items: Item[],
  change: (item: Item, index: number) => Result,
) {
  const results: Result[] = [];
  for (const [index, item] of items.entries()) {
    if (index > 0 && index % 200 === 0) await setImmediate();
    results.push(change(item, index));
  }
  return results;
}
