/*
 * Measures two things at an audience of 50,000: how long sending a notice takes beside a bare
 * insert of similar rows, and how long a mailed code takes to arrive while a bulk mailing fills
 * the outbox. The accounts are added first, then notices and bare inserts alternate, and the codes
 * come last with a mailer and an SMTP server of their own. Both results are printed as ratios to
 * their baselines.
 */
import { setTimeout } from "node:timers/promises";
import { sql } from "drizzle-orm";
import { readConfig } from "../service/core/config";
import type { Db } from "../service/core/database";
import { startMailer } from "../service/core/mailer";
import { post, postMany } from "../service/core/outbox";
import { startSmtpServer } from "../service/testing/smtp";
import { openInbox } from "./inbox";
import { people } from "./inbox-data";
import { median, print } from "./tools";

const size = 50_000;
const projectId = 939;

/**
 * Drops the result of `work` and passes its failure on, so a failed run yields no time.
 */
async function timed(work: () => Promise<unknown>) {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/**
 * Gives the project accounts 100001 to 150000, each with its membership from the same statement,
 * and grants the sending login the menu entry for notices.
 */
async function addAudience(db: Db) {
  await db.execute(sql`
    with added as (
      insert into account (id, client_id, project_id, user_type_id, login_name, user_name)
      select 100000 + n, client_id, id, 1, 'reader.' || n, 'Reader' from project, generate_series(1, ${size}::int) n
      where id = ${projectId} returning id)
    insert into account_project (account_id, project_id) select id, ${projectId} from added`);
  await db.execute(sql`
    insert into account_menu (account_id, menu_id, granted)
    select account.id, menu_entry.id, true from account, menu_entry
    where login_name = ${people["all 40"]} and page_name = 'pushnotification'`);
  // Fresh statistics after the bulk insert, without which the planner would still reckon with the
  // small tables.
  await db.execute(sql`vacuum analyze`);
}

/** The same rows as a notice writes, without any check or filter. */
const bareInsert = (db: Db) =>
  db.execute(sql`
    with made as (insert into notice (client_id, title, text) select client_id, 'T', 'T' from project where id = ${projectId} returning id),
    inboxes as (
      insert into notice_recipient (notice_id, account_id)
      select made.id, account_id from made, account_project where project_id = ${projectId})
    insert into outbox (channel, recipient, body)
    select 'push', account_id::text, 'T' from account_project where project_id = ${projectId}`);

/** The median milliseconds until a code has arrived: with an empty outbox, and behind many mails. */
async function codeWaits(db: Db): Promise<[idle: number, busy: number]> {
  const smtp = await startSmtpServer();
  const stop = startMailer(readConfig({ SMTP_URL: smtp.url }), db, console as never);
  const waits = async (round: string) => {
    const times: number[] = [];
    for (let i = 0; i < 9; i++) {
      // Spread over the mailer's pause of a second.
      await setTimeout(110 * i);
      const recipient = `${round}${i}@a.example`;
      const expiresAt = new Date(Date.now() + 60_000);
      await post(db, { channel: "email", recipient, body: "1" }, { from: null, expiresAt });
      // The clock starts once the code is in the outbox, so writing it is not counted.
      times.push(
        await timed(async () => {
          // Looks every 5 ms, which is also about how exact the times are.
          while (!smtp.mails.some(({ to }) => to.includes(recipient))) await setTimeout(5);
        }),
      );
    }
    return median(times);
  };
  const idle = await waits("idle");
  // Queued only after the idle waits are taken, since these need an empty outbox.
  await postMany(
    db,
    sql`select 'email', n || '@a.example', 'S', 'B' from generate_series(1, ${size}::int) n`,
    { from: null, isReachOut: true },
  );
  const busy = await waits("busy");
  // The mailer ends before the server that it delivers to.
  await stop();
  smtp.close();
  return [idle, busy];
}

export async function benchNotices() {
  const { db, signIn, stop } = await openInbox(0);
  await addAudience(db);
  const ask = await signIn(people["all 40"]);
  const notice = {
    pushmessage: "T",
    pushmessagesubject: "T",
    projectIDS: projectId,
    gender: "-1",
    classIds: "-1",
    gradeIds: "-1",
  };
  const [bare, sent]: [number[], number[]] = [[], []];
  for (let i = 0; i < 3; i++) {
    // Bare insert and notice take turns, so both meet tables that grow at the same pace.
    bare.push(await timed(() => bareInsert(db)));
    sent.push(await ask("savePushMessagelog", notice, "restConfigurationWsUrl"));
  }
  const waits = await codeWaits(db);
  await stop();
  // The last cell is the ratio: a base of 200 ms and a measured 300 ms give "1.50".
  const row = (name: string, base: number, ours: number) => [
    name,
    `${base.toFixed(0)} ms`,
    `${ours.toFixed(0)} ms`,
    (ours / base).toFixed(2),
  ];
  print(
    "Sending to 50,000",
    ["", "baseline", "measured", "times"],
    [
      row("a notice, against the bare insert", median(bare), median(sent)),
      row("a code behind the mails, against an empty outbox", ...waits),
    ],
  );
}
