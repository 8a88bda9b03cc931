import { and, eq, gt, isNull, or, type SQL, type SQLWrapper, sql } from "drizzle-orm";
import { type Channel, outbox } from "../tables/outbox";
import { account } from "../tables/people";
import { loginSession } from "../tables/sign-in";
import type { Config } from "./config";
import { isReleased, takeForStrangers } from "./daily-messages";
import { type Db, single } from "./database";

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
  /** Counted wherever it goes: a stranger has typed the recipient, and must not see who has confirmed an address there. */
  isFromStranger?: boolean;
}

/** No phone number is ever confirmed. */
const hasConfirmed = (clientId: number) => sql`channel = 'push' or (channel = 'email' and exists (
  select from ${account} where ${account.clientId} = ${clientId}
    and lower(${account.confirmedEmail}) = lower(trim(recipient))))`;

/** Adds `is_free`: whether each message goes out without being counted. */
const judged = (messages: SQLWrapper, isFree: SQL) => sql`(select *, ${isFree} as is_free
  from (${messages.getSQL()}) as message (channel, recipient, subject, body)) as judged`;

const countOf = async (db: Db, rows: SQL) =>
  single(((await db.execute(rows)) as unknown as { rows: { count: number }[] }).rows).count;

const countStrangers = (db: Db, messages: SQLWrapper, isFree: SQL) =>
  countOf(db, sql`select count(*)::int as count from ${judged(messages, isFree)} where not is_free`);

/** How many of these messages `postMany` would send as a reach-out. */
export async function countReached(db: Db, clientId: number, messages: SQLWrapper): Promise<number> {
  const isFree = (await isReleased(db, clientId)) ? sql`true` : hasConfirmed(clientId);
  return countOf(db, sql`select count(*)::int as count from ${judged(messages, isFree)} where is_free`);
}

/** Whether an organisation may mail these at any time, however many messages it has sent. */
export async function mayAlwaysMail(db: Db, clientId: number, addresses: string[]): Promise<boolean> {
  if (addresses.length === 0 || (await isReleased(db, clientId))) return true;
  const mails = sql`select 'email', address, '', '' from jsonb_array_elements_text(${JSON.stringify(addresses)}::text::jsonb) address`;
  return (await countStrangers(db, mails, hasConfirmed(clientId))) === 0;
}

/**
 * The only way out for messages of any kind. Takes a query that selects channel, recipient, subject and body, in this
 * order. Call it in the transaction of the change that causes them, so that all is stored or nothing, and never tell as
 * sent what is held back.
 *
 * Anybody can found an organisation and write strangers' addresses into it. So until the operator has released it, only
 * those who have confirmed their address there get everything. The others get no reach-out, and few messages a day.
 */
export async function postMany(
  db: Db,
  messages: SQLWrapper,
  { from, html = "", expiresAt, replyTo = "", isReachOut = false, isFromStranger = false }: Sending,
): Promise<{ sent: number; heldBack: number }> {
  const isRestricted = from !== null && !(await isReleased(db, from));
  const isFree = isRestricted ? (isFromStranger ? sql`false` : hasConfirmed(from)) : sql`true`;
  const strangers = isRestricted ? await countStrangers(db, messages, isFree) : 0;
  const allowed = isRestricted && !isReachOut ? await takeForStrangers(db, from, strangers) : 0;
  const sent = await countOf(
    db,
    sql`with posted as (
      insert into ${outbox} (channel, recipient, subject, body, html, expires_at, reply_to, is_reach_out)
      select channel, recipient, subject, body, nullif(${html}::text, ''),
        ${expiresAt?.toISOString() ?? null}::timestamptz, nullif(${replyTo}::text, ''), ${isReachOut}::boolean
      from (select *, row_number() over (partition by is_free) as place from ${judged(messages, isFree)}) as ranked
      where is_free or place <= ${allowed}::int
      returning 1)
    select count(*)::int as count from posted`,
  );
  return { sent, heldBack: strangers - allowed };
}

/** As `postMany`; false where the message is held back. */
export async function post(db: Db, message: Message, sending: Sending): Promise<boolean> {
  const { channel, recipient, subject = "", body } = message;
  const one = sql`select ${channel}::text, ${recipient}::text, ${subject}::text, ${body}::text`;
  return (await postMany(db, one, sending)).sent > 0;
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
