import { and, eq, gt, isNull, or, type SQLWrapper, sql } from "drizzle-orm";
import { type Channel, outbox } from "../tables/outbox";
import { loginSession } from "../tables/sign-in";
import type { Config } from "./config";
import { type Db, single } from "./database";

export interface Message {
  channel: Channel;
  /** A mail address or phone number; for a push the account's id. */
  recipient: string;
  subject?: string;
  body: string;
  /** For a one-time code or link: it is sent before other messages, never after this time, and then erased. */
  expiresAt?: Date;
}

/** Call it in the transaction of the change that causes the message, so that both are stored or neither. */
export async function post(db: Db, message: Message): Promise<void> {
  await db.insert(outbox).values(message);
}

/** Posts a message for each row of a query that selects channel, recipient, subject and body, in this order. Returns how many. */
export async function postMany(db: Db, messages: SQLWrapper, html?: string): Promise<number> {
  const { rows } = (await db.execute(sql`
    with posted as (
      insert into ${outbox} (channel, recipient, subject, body, html)
      select *, ${html ?? null}::text from (${messages.getSQL()}) as message returning 1)
    select count(*)::int as count from posted`)) as { rows: { count: number }[] };
  return single(rows).count;
}

/** Whether a message on this channel would reach anybody. A local demo shows all of them on its outbox page. */
export const canSend = ({ smtpUrl, sms, voice, isLocalDemo }: Config, channel: Channel) =>
  isLocalDemo || Boolean({ email: smtpUrl, sms, voice, push: true }[channel]);

/** Returns the pushes that a session has not shown yet, oldest first. One that came before it waits only if nobody took it. */
export async function takePushes(db: Db, session: { userId: number; sessionId: number }): Promise<string[]> {
  const { userId, sessionId } = session;
  const openedAt = db
    .select({ at: loginSession.openedAt })
    .from(loginSession)
    .where(eq(loginSession.id, sessionId));
  const taken = await db
    .update(outbox)
    .set({
      sentAt: sql`coalesce(${outbox.sentAt}, now())`,
      takenBy: sql`array_append(${outbox.takenBy}, ${sessionId}::int)`,
    })
    .where(
      and(
        eq(outbox.channel, "push"),
        eq(outbox.recipient, String(userId)),
        or(isNull(outbox.sentAt), gt(outbox.sentAt, openedAt)),
        sql`${sessionId}::int <> all(${outbox.takenBy})`,
      ),
    )
    .returning({ id: outbox.id, body: outbox.body });
  return taken.sort((a, b) => a.id - b.id).map((push) => push.body);
}
