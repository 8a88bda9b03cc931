import { single } from "../service/core/database";
import { category } from "../service/tables/lookup-lists";
import { openInbox } from "./inbox";
import { people } from "./inbox-data";
import { isMain, median, print } from "./tools";

/** `rename` gives the milliseconds of renaming a category that an eighth of the concerns have. */
async function openLists(concerns: number) {
  const { db, signIn, stop } = await openInbox(concerns);
  const ask = await signIn(people["all 40"]);
  const { id: categoryId } = single(await db.select().from(category).limit(1));
  const rename = (name: string) => {
    const clientLabel = [1, 7, 11, 14].map((languageId) => `0~${languageId}~${name}`).join("|");
    const body = { categoryId, categoryText: "", clientLabel, gradeIds: "1,2,3", categoryType: "Positive" };
    return ask("saveOrUpdateCategory", body, "restVoxtrelWsUrl");
  };
  return { rename, stop };
}

/** A rename must not grow with the concerns that carry the name. */
export async function benchLookupLists() {
  const [few, many] = [await openLists(3000), await openLists(300_000)];
  const [short, long]: [number[], number[]] = [[], []];
  for (let i = 0; i < 45; i++) {
    short.push(await few.rename(`Name ${i}`));
    long.push(await many.rename(`Name ${i}`));
  }
  await few.stop();
  await many.stop();
  const [less, more] = [median(short.slice(5)), median(long.slice(5))];
  const row = [`${less.toFixed(1)} ms`, `${more.toFixed(1)} ms`, (more / less).toFixed(2)];
  print("Renaming a category", ["3,000 concerns", "300,000 concerns", "times"], [row]);
}

if (isMain(import.meta.url)) await benchLookupLists();
