/*
 * Compares the waits of managers for the case inbox among 3,000 and 300,000 concerns. openInbox
 * gives an app with a filled database and a way to sign in, which other benchmarks use too;
 * benchInbox runs every task for every manager on both sizes through compare.
 */
import { setTimeout as pause } from "node:timers/promises";
import { addOrganisation, people } from "./inbox-data";
import { type Ask, compare, comparedCells, openApp, print, signInTo } from "./tools";

/**
 * Both ends are included, ten rows to a page: page(1) asks for 1 to 10 and page(4991) for 4991 to
 * 5000, the 500th page.
 */
export const page = (from: number) => ({ fromPageNumber: from, toPageNumber: from + 9 });
const search = (simpleSearchTerm: string) => ({ simpleSearchTerm, voxtrelStatus: "Closed", ...page(1) });
/**
 * The shares in the names come from the percentages of `words` in bench/inbox-data.ts and have to
 * follow them.
 */
const tasks: [name: string, endpoint: string, body: object][] = [
  ["first page with its counts", "loadTeacherWorkList", { status: "Closed", ...page(1) }],
  ["page 500", "loadTeacherWorkList", { status: "Closed", ...page(4991) }],
  ["search, 1 of 10,000 match", "getWorklistSearch", search("zeppelin")],
  ["search, 3 of 1000 match", "getWorklistSearch", search("gearbox")],
  ["search, 3 of 100 match", "getWorklistSearch", search("turnstile")],
  ["search, 30 of 100 match", "getWorklistSearch", search("forklift")],
];

/** The service among so many concerns. */
export async function openInbox(concerns: number) {
  const service = await openApp(`inbox_bench_${concerns}`, { MESSAGES_PER_DAY: "1000000" });
  await addOrganisation(service.db, concerns);
  return { ...service, signIn: (loginName: string) => signInTo(service, loginName) };
}

/** How long an inbox takes, from the moment at which it is due, so that waiting for a busy process counts. */
export async function inboxWaits(ask: Ask, isOver: (count: number) => boolean) {
  const waits: number[] = [];
  while (!isOver(waits.length)) {
    // The request is due in 20 ms. If the process is blocked for 100 ms, the pause ends some 80 ms
    // late, and these count as waiting along with the request itself.
    const due = performance.now() + 20;
    await pause(20);
    await ask("loadTeacherWorkList", { status: "Closed", ...page(1) });
    waits.push(performance.now() - due);
  }
  return waits;
}

/** How much longer managers wait among a hundred times as many concerns. */
export async function benchInbox() {
  const [few, many] = [await openInbox(3000), await openInbox(300_000)];
  const rows: string[][] = [];
  for (const [who, loginName] of Object.entries(people)) {
    const [askFew, askMany] = [await few.signIn(loginName), await many.signIn(loginName)];
    for (const [name, endpoint, asked] of tasks) {
      // Both sizes are handed over together, the smaller first, as the columns expect.
      const times = await compare([() => askFew(endpoint, asked), () => askMany(endpoint, asked)]);
      rows.push([who, name, ...comparedCells(times)]);
    }
  }
  await few.stop();
  await many.stop();
  const where = process.env.BENCH_DATABASE_URL ? "a PostgreSQL server" : "the embedded database";
  const head = ["manager of", "task", "3,000 concerns", "300,000 concerns", "times"];
  print(`The case inbox, whole requests on ${where}`, head, rows);
}
