import { and, eq, gt, isNotNull, isNull, or, type SQLWrapper, sql } from "drizzle-orm";
import { client } from "../tables/clients";
import { type Channel, outbox } from "../tables/outbox";
import { account } from "../tables/people";
import { loginSession } from "../tables/sign-in";
import type { Config } from "./config";
import { type Db, isOneOf, single } from "./database";

export interface Message {
  channel: Channel;
  /** A mail address or phone number; for a push the account's id. */
  recipient: string;
  subject?: string;
  body: string;
}

export interface Sending {
  /**
   * The organisation in whose name it goes out, or whose people cause it. Null for the service's own words that somebody
   * asks for: then that somebody is limited.
   */
  from: number | null;
  /** The same mail as HTML. */
  html?: string;
  /** For a one-time code or link: it is sent before other messages, never after this time, and then erased. */
  expiresAt?: Date;
  replyTo?: string;
  /** Written by somebody to many people: everything else is sent first. */
  isReachOut?: boolean;
  /** Caused by a public form, which anybody can send many times. */
  isOfForm?: boolean;
}

/**
 * How many mails, texts and calls an organisation sends within 24 hours until the operator has released it: anybody can
 * found one, and write strangers' addresses into it. All others wait, and then go out by themselves. Its own members who
 * have come in hear from it at once. As many mails again are sent for its public forms, so that no stranger holds up its
 * invitations.
 */
const dailyMessages = 50;

/** A condition on `outbox`: today's number of its organisation is not used up. */
export const isWithinDay = sql`(${outbox.limitedClientId} is null
  or (${outbox.limitedClientId}, ${outbox.isOfForm}) not in (
    select sent.limited_client_id, sent.is_of_form from ${outbox} sent
    where sent.limited_client_id is not null and sent.sent_at > now() - interval '1 day'
    group by 1, 2 having count(*) >= ${dailyMessages}))`;

/** A condition on `outbox`: not sent yet, and not given up. */
export const isWaiting = and(isNull(outbox.sentAt), isNotNull(outbox.dueAt));

/**
 * Deletes what waits for its day at the addresses of these accounts. Call it before they are changed: an inactive one's address
 * may be a successor's by now. Mails of public forms stay.
 */
export async function deleteWaiting(db: Db, accountIds: number[]) {
  const left = db
    .select({ clientId: account.clientId, address: sql`lower(${account.emailId})` })
    .from(account)
    .where(and(isOneOf(account.id, accountIds), eq(account.active, true)));
  const isLeft = sql`(${outbox.limitedClientId}, lower(${outbox.recipient})) in ${left}`;
  await db.delete(outbox).where(and(isWaiting, eq(outbox.isOfForm, false), isLeft));
}

/** In how many days the last waiting message of an organisation goes out, after `more` further ones. 0: today. */
export async function daysToWait(db: Db, clientId: number, more = 0): Promise<number> {
  const [limited] = await db
    .select({ id: client.id })
    .from(client)
    .where(and(eq(client.id, clientId), eq(client.isReleased, false)));
  if (!limited) return 0;
  const isToday = gt(outbox.sentAt, sql`now() - interval '1 day'`);
  const isOwn = and(eq(outbox.limitedClientId, clientId), eq(outbox.isOfForm, false));
  const queued = await db.$count(outbox, and(isOwn, or(isToday, isWaiting)));
  return Math.floor(Math.max(queued + more - 1, 0) / dailyMessages);
}

/** Lets an organisation write to everybody. What waits goes out now. */
export async function release(db: Db, clientId: number) {
  await db.update(client).set({ isReleased: true }).where(eq(client.id, clientId));
  await db
    .update(outbox)
    .set({ limitedClientId: null })
    .where(and(eq(outbox.limitedClientId, clientId), isNull(outbox.sentAt)));
}

/**
 * The only way out for messages of any kind. Takes a query that selects channel, recipient, subject and body, in this
 * order, and gives their number. Call it in the transaction of the change that causes them, so that all is stored or
 * nothing.
 */
export async function postMany(
  db: Db,
  messages: SQLWrapper,
  { from, html = "", expiresAt, replyTo = "", isReachOut = false, isOfForm = false }: Sending,
): Promise<number> {
  const posted = (await db.execute(sql`
    with posted as (
      insert into ${outbox}
        (channel, recipient, subject, body, html, expires_at, reply_to, is_reach_out, is_of_form, limited_client_id)
      select channel, recipient, subject, body, nullif(${html}::text, ''),
        ${expiresAt?.toISOString() ?? null}::timestamptz, nullif(${replyTo}::text, ''), ${isReachOut}::boolean, ${isOfForm}::boolean,
        (select id from ${client} where id = ${from}::int and not is_released and channel <> 'push'
          and not exists (select from ${account}
            where client_id = ${from}::int and lower(proved_email) = lower(recipient)))
      from (${messages.getSQL()}) as message (channel, recipient, subject, body)
      returning 1)
    select count(*)::int as count from posted`)) as unknown as { rows: { count: number }[] };
  return single(posted.rows).count;
}

/** As `postMany`, for one message. */
export async function post(db: Db, message: Message, sending: Sending): Promise<void> {
  const { channel, recipient, subject = "", body } = message;
  const one = sql`select ${channel}::text, ${recipient}::text, ${subject}::text, ${body}::text`;
  await postMany(db, one, sending);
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
