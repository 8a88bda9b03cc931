/*
 * Times two operations on categories through requests to a running service: renaming one, among
 * 3,000 and among 300,000 concerns, and importing a workbook of 5,000, twice in a row. For the
 * rename, each service hands a closure to `compare`. The import keeps opening an inbox until it
 * has finished, so one run yields both its duration and the waits of somebody else's work
 * meanwhile. Both benchmarks stop their services before they print.
 */
import { eq } from "drizzle-orm";
import { single } from "../service/core/database";
import { importsFinished } from "../service/files/imports";
import { writeWorkbook } from "../service/files/spreadsheets";
import { category } from "../service/tables/lookup-lists";
import { account } from "../service/tables/people";
import { inboxWaits, openInbox } from "./inbox";
import { people } from "./inbox-data";
import { compare, comparedCells, median, print } from "./tools";

/** `rename` gives the milliseconds of renaming a category that an eighth of the concerns have. */
async function openLists(concerns: number) {
  const { db, signIn, stop } = await openInbox(concerns);
  const ask = await signIn(people["all 40"]);
  const { id: categoryId } = single(await db.select().from(category).limit(1));
  const rename = (name: string) => {
    // One entry for each of four language ids, all with the same name: "Name 3" becomes `0~1~Name
    // 3|0~7~Name 3|0~11~Name 3|0~14~Name 3`.
    const clientLabel = [1, 7, 11, 14].map((languageId) => `0~${languageId}~${name}`).join("|");
    const body = { categoryId, categoryText: "", clientLabel, gradeIds: "1,2,3", categoryType: "Positive" };
    return ask("saveOrUpdateCategory", body, "restVoxtrelWsUrl");
  };
  return { rename, stop };
}

/** 5,000 categories with a German name, into an empty list and then into the filled one. */
async function benchImport() {
  const { db, signIn, stop } = await openInbox(30_000);
  await db.update(account).set({ isAdmin: true }).where(eq(account.loginName, people["all 40"]));
  const ask = await signIn(people["all 40"]);
  const idle = await inboxWaits(ask, (count) => count === 40);
  const upload = async (part: string) => {
    const rows = Array.from({ length: 5000 }, (_, i) => [`Category ${part}${i}`, `Kategorie ${part}${i}`]);
    const file = await writeWorkbook({ Data: [["Name", "German"], ...rows] });
    const body = { importFileData: file.toString("base64"), fileName: "list.xlsx", emailList: "" };
    const start = performance.now();
    await ask("categoryBulkUpload", body, "restVoxtrelWsUrl");
    let time = 0;
    // Not awaited, so that the inbox requests below run while the import is still going on. `time`
    // stays 0 until the import ends and is thereby also the signal that stops them.
    void importsFinished().then(() => {
      time = performance.now() - start;
    });
    // The order matters: `time` is read after the await, when it is above 0. Written first, it
    // would be read as 0.
    return { waits: await inboxWaits(ask, () => time > 0), time };
  };
  // The second upload starts when the first has ended. The letters keep the names apart, so B adds
  // 5,000 new categories instead of repeating those of A.
  const [first, second] = [await upload("A"), await upload("B")];
  await stop();
  const seconds = (time: number) => `${(time / 1000).toFixed(1)} s`;
  const times = [seconds(first.time), seconds(second.time), (second.time / first.time).toFixed(1)];
  print("Importing 5,000 categories (aims: 20 s and 1.5 times)", ["first", "second", "times"], [times]);
  const row = (name: string, of: (waits: number[]) => number) => [
    name,
    ...[idle, first.waits, second.waits].map((waits) => `${of(waits).toFixed(0)} ms`),
  ];
  print(
    "An inbox meanwhile",
    ["", "idle", "first", "second"],
    [row("median", median), row("longest", (waits) => Math.max(...waits))],
  );
}

/** A rename must not grow with the concerns that carry the name. */
async function benchRename() {
  const [few, many] = [await openLists(3000), await openLists(300_000)];
  const times = await compare(
    [few, many].map(
      ({ rename }) =>
        (round: number) =>
          rename(`Name ${round}`),
    ),
    40,
  );
  await few.stop();
  await many.stop();
  print("Renaming a category", ["3,000 concerns", "300,000 concerns", "times"], [comparedCells(times)]);
}

export async function benchLookupLists() {
  await benchRename();
  await benchImport();
}
