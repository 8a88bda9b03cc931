import { and, asc, eq, gt, inArray, isNull, lt, lte, or, sql } from "drizzle-orm";
import type { FastifyBaseLogger } from "fastify";
import { createTransport } from "nodemailer";
import { outbox } from "../tables/outbox";
import type { Config } from "./config";
import type { Db } from "./database";
import { forLog } from "./for-log";

export interface Message {
  channel: "email" | "sms" | "push";
  /** A mail address or number; for a push the account's id, whatever devices the person has. */
  recipient: string;
  subject?: string;
  body: string;
  /** For a code or a link that is worth nothing later. */
  expiresAt?: Date;
}

/** Part of the change that causes it: both are kept, or neither. */
export async function post(db: Db, message: Message): Promise<void> {
  await db.insert(outbox).values(message);
}

/** Whether anybody would ever get it. In a local demo people read it on the outbox page. */
export const canSend = ({ smtpUrl, sms, isLocalDemo }: Config, channel: "email" | "sms") =>
  isLocalDemo || Boolean(channel === "email" ? smtpUrl : sms);

/** The pushes that wait for somebody, oldest first. Whoever takes them shows them: they come once. */
export async function takePushes(db: Db, accountId: number): Promise<string[]> {
  const taken = await db
    .update(outbox)
    .set({ sentAt: new Date() })
    .where(and(eq(outbox.channel, "push"), eq(outbox.recipient, String(accountId)), isNull(outbox.sentAt)))
    .returning({ id: outbox.id, body: outbox.body });
  return taken.sort((a, b) => a.id - b.id).map((push) => push.body);
}

type Waiting = Pick<typeof outbox.$inferSelect, "recipient" | "subject" | "body">;
type Senders = Partial<Record<Message["channel"], (message: Waiting) => Promise<unknown>>>;

async function sendText({ url, token }: NonNullable<Config["sms"]>, { recipient, body }: Waiting) {
  const answer = await fetch(url, {
    method: "POST",
    headers: { "content-type": "application/json", ...(token && { authorization: `Bearer ${token}` }) },
    body: JSON.stringify({ to: recipient.replace(/[^+\d]/g, ""), text: body }),
    signal: AbortSignal.timeout(15_000),
  });
  if (!answer.ok) throw new Error(`The gateway for text messages answered ${answer.status}.`);
}

const mostAttempts = 8;
/** Each failure waits four times as long: the last try comes hours later, after a long outage too. */
const nextAttempt = sql`${outbox.createdAt} + (power(4, ${outbox.attempts}) - 1) * interval '1 second'`;

/** Sends what waits every few seconds, by the channels that are set; the rest stays in the outbox. */
export function startMailer(config: Config, db: Db, log: FastifyBaseLogger): () => void {
  const { smtpUrl, sms, mailFrom: from } = config;
  const transport = smtpUrl ? createTransport(smtpUrl) : undefined;
  const senders: Senders = {
    ...(transport && {
      email: ({ recipient, subject, body }) =>
        transport.sendMail({ from, to: recipient, subject, text: body }),
    }),
    ...(sms && { sms: (message) => sendText(sms, message) }),
  };
  if (Object.keys(senders).length === 0) return () => {};
  let stopped = false;
  let timer: NodeJS.Timeout;
  const round = async () => {
    try {
      await sendWaiting(db, senders);
    } catch (error) {
      log.error({ err: forLog(error) }, "The outbox could not be read.");
    }
    if (!stopped) timer = setTimeout(round, 2000);
  };
  timer = setTimeout(round, 1000);
  return () => {
    stopped = true;
    clearTimeout(timer);
    transport?.close();
  };
}

export async function sendWaiting(db: Db, senders: Senders) {
  const waiting = await db
    .select()
    .from(outbox)
    .where(
      and(
        inArray(outbox.channel, Object.keys(senders) as Message["channel"][]),
        isNull(outbox.sentAt),
        lt(outbox.attempts, mostAttempts),
        lte(nextAttempt, sql`now()`),
        or(isNull(outbox.expiresAt), gt(outbox.expiresAt, new Date())),
      ),
    )
    .orderBy(asc(outbox.id))
    .limit(20);
  for (const message of waiting) {
    const result = await senders[message.channel]?.(message).then(
      () => ({ sentAt: new Date(), lastError: null, ...(message.expiresAt && { body: "" }) }),
      (error: Error) => ({ lastError: error.message }),
    );
    await db
      .update(outbox)
      .set({ ...result, attempts: message.attempts + 1 })
      .where(eq(outbox.id, message.id));
  }
}
