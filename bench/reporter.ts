import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { eq, sql } from "drizzle-orm";
import { serviceRoots, servicesPath } from "../contract/roots";
import { buildApp } from "../service/app";
import { readConfig } from "../service/core/config";
import { type Db, openDatabase } from "../service/core/database";
import { hashSecret } from "../service/core/hash";
import { addDemo } from "../service/demo/start";
import { sessionCookie } from "../service/requests/caller";
import { account } from "../service/tables/people";
import { loginSession } from "../service/tables/sign-in";
import { giveRole } from "./inbox-data";
import { isMain, median, print } from "./tools";

const rounds = 110;
const ownConcerns = 20;
const tasks = {
  "the list": { endpoint: "loadStudentVoxtrelWorklist", more: { languageId: 1, searchText: "-1" } },
  "the list, searched": {
    endpoint: "loadStudentVoxtrelWorklist",
    more: { languageId: 1, searchText: "door" },
  },
  "the unread count": { endpoint: "loadStudentInboxUnreadCount", more: {} },
};

/** Somebody with twenty concerns, spread among those of many others, each with an answer. */
async function addConcerns(db: Db, concerns: number): Promise<number> {
  const [known] = await db.select().from(account).where(eq(account.loginName, "greta"));
  if (!known) throw new Error("The demo organisation has changed.");
  const { clientId, projectId, userTypeId } = known;
  const members = Array.from({ length: 1001 }, (_, i) => `bench.${i}`);
  const people = await db
    .insert(account)
    .values(members.map((loginName) => ({ clientId, projectId, userTypeId, loginName, userName: loginName })))
    .returning({ id: account.id });
  await giveRole(db, clientId);
  const [reporter = 0, ...others] = people.map((person) => person.id);
  const every = Math.floor(concerns / ownConcerns);
  // In portions: a single statement would need the memory for all of them at once.
  for (let from = 0; from < concerns; from += 20_000)
    await db.execute(sql`
      insert into concern (client_id, project_id, reporter_id, anonymous, category_id, location_id, text, language_id,
        read_by_reporter, created_at, last_entry_at)
      select ${clientId}, ${projectId},
        case when n % ${every} = 0 then ${reporter} else ${others[0] ?? 0} + n % ${others.length} end,
        true, category.id, location.id, 'The door is locked ' || n, 1, n % 3 > 0, at, at
      from (select n, now() - n * interval '1 minute' as at
          from generate_series(${from}::int, ${Math.min(concerns, from + 20_000) - 1}::int) n) numbered,
        (select min(id) as id from category where client_id = ${clientId}) category,
        (select min(id) as id from incident_location where client_id = ${clientId}) location`);
  await db.execute(sql`
    insert into concern_entry (concern_id, side, author_id, text)
    select id, 'responder', ${known.id}, 'Since when?' from concern where reporter_id >= ${reporter}`);
  await db.execute(sql`vacuum analyze`);
  return reporter;
}

/** A service with so many concerns, asked by the reporter. */
async function prepare(concerns: number) {
  const dataDir = mkdtempSync(join(tmpdir(), "bench-reporter-"));
  const { db, close } = await openDatabase({});
  const app = await buildApp(readConfig({ DATA_DIR: dataDir }), db);
  await addDemo(db, "nobody signs in here");
  const accountId = await addConcerns(db, concerns);
  const expiresAt = new Date(Date.now() + 3600_000);
  await db.insert(loginSession).values({ accountId, cookieHash: hashSecret("reporter"), expiresAt });
  return {
    /** Gives the milliseconds that the whole request took. */
    async time({ endpoint, more }: (typeof tasks)[keyof typeof tasks]) {
      const start = performance.now();
      const answer = await app.inject({
        method: "POST",
        url: `/${servicesPath}${serviceRoots.restVoxtrelWorkListWsUrl}${endpoint}`,
        headers: { cookie: `${sessionCookie}=reporter` },
        payload: { projectId: 21, userId: accountId, clientId: 11, ...more },
      });
      const time = performance.now() - start;
      const { responseCode, studentVoxtrelWorklist: rows } = answer.json();
      if (responseCode !== 100 || (rows && rows.length !== ownConcerns)) throw new Error(answer.body);
      return time;
    },
    async close() {
      await app.close();
      await close();
      rmSync(dataDir, { recursive: true, force: true });
    },
  };
}

/** Whether reporters wait longer for their own twenty concerns when others have raised many. */
export async function benchReporter() {
  const [few, many] = [await prepare(3000), await prepare(300_000)];
  const rows: string[][] = [];
  for (const [name, task] of Object.entries(tasks)) {
    const [short, long]: [number[], number[]] = [[], []];
    // In turns, so that whatever else this machine does meets both.
    for (let i = 0; i < rounds; i++) {
      short.push(await few.time(task));
      long.push(await many.time(task));
    }
    const [of3000, of300000] = [median(short.slice(10)), median(long.slice(10))];
    const times = (of300000 / of3000).toFixed(2);
    rows.push([name, `${of3000.toFixed(1)} ms`, `${of300000.toFixed(1)} ms`, times]);
  }
  await few.close();
  await many.close();
  const head = ["of a reporter with 20 concerns", "among 3,000", "among 300,000", "times"];
  print("The messages of a reporter, whole requests on the embedded database", head, rows);
}

if (isMain(import.meta.url)) await benchReporter();
