import { type SQL, sql } from "drizzle-orm";
import { type Db, single } from "../core/database";
import { postMany } from "../core/outbox";
import { notice, noticeRecipient } from "../tables/concerns";
import { account } from "../tables/people";

/** Puts a notice into the Messages of these accounts, and pushes its title. Returns how many there are. */
export async function sendNotice(tx: Db, values: typeof notice.$inferInsert, audience: SQL | undefined) {
  const { id } = single(await tx.insert(notice).values(values).returning({ id: notice.id }));
  await tx.execute(sql`
    insert into ${noticeRecipient} (notice_id, account_id)
    select ${id}::int, ${account.id} from ${account} where ${audience}`);
  const pushes = sql`select 'push', account_id::text, '', ${values.title}::text from ${noticeRecipient}
    where notice_id = ${id}`;
  return postMany(tx, pushes, { from: null });
}
