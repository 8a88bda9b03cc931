/*
 * Measures whether a reporter's own requests slow down as the concerns of others grow. Two
 * services get the demo organisation, 1,001 further accounts and 3,000 or 300,000 concerns, of
 * which twenty belong to the first of these accounts in both. Signed in as that reporter, the
 * benchmark compares the list, a search in it and the unread count.
 */
import { eq, sql } from "drizzle-orm";
import type { Db } from "../service/core/database";
import { addDemo } from "../service/demo/start";
import { account } from "../service/tables/people";
import { giveRole } from "./inbox-data";
import { compare, comparedCells, openApp, print, signInTo } from "./tools";

const ownConcerns = 20;
/**
 * `as const` keeps each entry a pair of endpoint and body, so that the loop below can take it
 * apart with exact types.
 */
const tasks = {
  "the list": ["loadStudentVoxtrelWorklist", { searchText: "-1" }],
  "the list, searched": ["loadStudentVoxtrelWorklist", { searchText: "door" }],
  "the unread count": ["loadStudentInboxUnreadCount", {}],
} as const;

/** Somebody with twenty concerns, spread among those of many others, each with an answer. */
async function addConcerns(db: Db, concerns: number) {
  // The new accounts copy the client, project and user type of this demo account, which also
  // writes all the answers.
  const [known] = await db.select().from(account).where(eq(account.loginName, "greta"));
  if (!known) throw new Error("The demo organisation has changed.");
  const { clientId, projectId, userTypeId } = known;
  const members = Array.from({ length: 1001 }, (_, i) => `bench.${i}`);
  const people = await db
    .insert(account)
    .values(members.map((loginName) => ({ clientId, projectId, userTypeId, loginName, userName: loginName })))
    .returning({ id: account.id });
  await giveRole(db, clientId);
  // The first account is the reporter and the other 1,000 share the rest. The insert below reckons
  // their ids as the first plus `n % 1000`, so the ids must be consecutive.
  const [reporter = 0, ...others] = people.map((person) => person.id);
  // Each 150th of 3,000 concerns, or each 15,000th of 300,000, is the reporter's. Both steps
  // divide by 3, so `n % 3 > 0` is false for all twenty and they count as unread at either size.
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
  // Accounts from the reporter's id on are those added above, so each of their concerns gets one
  // answer.
  await db.execute(sql`
    insert into concern_entry (concern_id, side, author_id, text)
    select id, 'responder', ${known.id}, 'Since when?' from concern where reporter_id >= ${reporter}`);
  await db.execute(sql`vacuum analyze`);
}

/** A service with so many concerns, asked by the reporter. */
async function openReporter(concerns: number) {
  const service = await openApp(`reporter_bench_${concerns}`);
  // Must come before `addConcerns`, which looks up an account of the demo.
  await addDemo(service.db, "nobody signs in here");
  await addConcerns(service.db, concerns);
  // `bench.0` is the first of the members, the one with the twenty concerns.
  return { ask: await signInTo(service, "bench.0"), stop: service.stop };
}

/** Whether reporters wait longer for their own twenty concerns when others have raised many. */
export async function benchReporter() {
  const services = [await openReporter(3000), await openReporter(300_000)];
  const rows: string[][] = [];
  for (const [name, [endpoint, asked]] of Object.entries(tasks)) {
    const times = await compare(
      services.map(
        ({ ask }) =>
          () =>
            ask(endpoint, asked),
      ),
      100,
    );
    rows.push([name, ...comparedCells(times)]);
  }
  for (const { stop } of services) await stop();
  const head = ["of a reporter with 20 concerns", "among 3,000", "among 300,000", "times"];
  print("The messages of a reporter, whole requests", head, rows);
}
