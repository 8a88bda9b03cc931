import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { eq } from "drizzle-orm";
import { type ServiceRoot, serviceRoots, servicesPath } from "../contract/roots";
import { buildApp } from "../service/app";
import { readConfig } from "../service/core/config";
import { openDatabase } from "../service/core/database";
import { hashSecret } from "../service/core/hash";
import { sessionCookie } from "../service/requests/caller";
import { account } from "../service/tables/people";
import { loginSession } from "../service/tables/sign-in";
import { addOrganisation, people } from "./inbox-data";
import { isMain, median, newServerDatabase, print } from "./tools";

const rounds = 20;

export const page = (from: number) => ({ fromPageNumber: from, toPageNumber: from + 9 });
const search = (simpleSearchTerm: string) => ({ simpleSearchTerm, voxtrelStatus: "Closed", ...page(1) });
const tasks: [name: string, endpoint: string, body: object][] = [
  ["first page with its counts", "loadTeacherWorkList", { status: "Closed", ...page(1) }],
  ["page 500", "loadTeacherWorkList", { status: "Closed", ...page(4991) }],
  ["search, 1 of 10,000 match", "getWorklistSearch", search("zeppelin")],
  ["search, 3 of 1000 match", "getWorklistSearch", search("gearbox")],
  ["search, 3 of 100 match", "getWorklistSearch", search("turnstile")],
  ["search, 30 of 100 match", "getWorklistSearch", search("forklift")],
];

/** The service among so many concerns; `ask` gives the milliseconds of one request. */
export async function openInbox(concerns: number) {
  const dataDir = mkdtempSync(join(tmpdir(), "bench-inbox-"));
  const { db, close } = await openDatabase({ url: await newServerDatabase(`inbox_bench_${concerns}`) });
  const app = await buildApp(readConfig({ DATA_DIR: dataDir, MESSAGES_PER_DAY: "1000000" }), db);
  await addOrganisation(db, concerns);
  const signIn = async (loginName: string) => {
    const [person] = await db.select().from(account).where(eq(account.loginName, loginName));
    const [accountId, clientId] = [person?.id ?? 0, person?.clientId ?? 0];
    const expiresAt = new Date(Date.now() + 3600_000);
    await db.insert(loginSession).values({ accountId, cookieHash: hashSecret(loginName), expiresAt });
    return async (endpoint: string, asked: object, root: ServiceRoot = "restVoxtrelWorkListWsUrl") => {
      const start = performance.now();
      const answer = await app.inject({
        method: "POST",
        url: `/${servicesPath}${serviceRoots[root]}${endpoint}`,
        headers: { cookie: `${sessionCookie}=${loginName}` },
        payload: { projectId: -1, userId: accountId, clientId, languageId: 1, ...asked },
      });
      if (answer.json().responseCode !== 100) throw new Error(`${endpoint}: ${answer.body}`);
      return performance.now() - start;
    };
  };
  const stop = async () => {
    await app.close();
    await close();
    rmSync(dataDir, { recursive: true });
  };
  return { db, signIn, stop };
}

type Ask = Awaited<ReturnType<Awaited<ReturnType<typeof openInbox>>["signIn"]>>;

/** How long an inbox takes, from the moment at which it is due, so that waiting for a busy process counts. */
export async function inboxWaits(ask: Ask, isOver: (count: number) => boolean) {
  const waits: number[] = [];
  while (!isOver(waits.length)) {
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
      const [short, long]: [number[], number[]] = [[], []];
      // In turns, so that whatever else the machine does slows both.
      for (let i = 0; i < rounds + 5; i++) {
        short.push(await askFew(endpoint, asked));
        long.push(await askMany(endpoint, asked));
      }
      const [less, more] = [median(short.slice(5)), median(long.slice(5))];
      rows.push([who, name, `${less.toFixed(1)} ms`, `${more.toFixed(1)} ms`, (more / less).toFixed(1)]);
    }
  }
  await few.stop();
  await many.stop();
  const where = process.env.BENCH_DATABASE_URL ? "a PostgreSQL server" : "the embedded database";
  const head = ["manager of", "task", "3,000 concerns", "300,000 concerns", "times"];
  print(`The case inbox, whole requests on ${where}`, head, rows);
}

if (isMain(import.meta.url)) await benchInbox();
