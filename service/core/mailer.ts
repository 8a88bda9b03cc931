import { setTimeout } from "node:timers/promises";
import { and, asc, eq, gt, isNull, lte, or, sql } from "drizzle-orm";
import type { FastifyBaseLogger } from "fastify";
import { createTransport } from "nodemailer";
import { type Channel, outbox } from "../tables/outbox";
import { isThisMachine } from "./addresses";
import type { Config, Gateway } from "./config";
import { phoneNumber } from "./contact";
import type { Db } from "./database";
import { failureLog, nextTry, type SendError } from "./failed-messages";
import { forLog } from "./for-log";
import { isWaiting, isWithinDay } from "./outbox";

type Row = typeof outbox.$inferSelect;
type Send = (message: Row) => Promise<unknown>;

const batchSize = 10;
/** Longer than a sending can take. After it, another process takes over the rows of one that was killed. */
const leaseSeconds = 180;

const inSeconds = (seconds: number) => sql`now() + make_interval(secs => ${seconds})`;

/** The same on every attempt, so that a receiver can drop a message that was repeated after a kill. */
const idempotencyKey = ({ id, createdAt }: Row) => `outbox-${id}.${createdAt.getTime()}`;

function claim(db: Db, channel: Channel) {
  const next = db
    .select({ id: outbox.id })
    .from(outbox)
    .where(
      and(
        eq(outbox.channel, channel),
        isWaiting,
        lte(outbox.dueAt, sql`now()`),
        isWithinDay,
        or(isNull(outbox.expiresAt), gt(outbox.expiresAt, sql`now()`)),
      ),
    )
    // Nulls sort last, so codes come first.
    .orderBy(asc(outbox.isReachOut), asc(outbox.expiresAt), asc(outbox.dueAt), asc(outbox.id))
    .limit(batchSize)
    .for("update", { skipLocked: true });
  return (
    db
      .update(outbox)
      .set({ dueAt: inSeconds(leaseSeconds), attempts: sql`${outbox.attempts} + 1` })
      // With "in", the planner may run the subquery more than once and claim more than the batch.
      .where(sql`${outbox.id} = any(array${next})`)
      .returning()
  );
}

async function deliver(db: Db, message: Row, send: Send) {
  const { id, attempts, expiresAt } = message;
  const erased = expiresAt && { body: "" };
  const result = await send(message).then(
    () => ({ sentAt: new Date(), lastError: null, ...erased }),
    (error: SendError) => {
      const wait = nextTry(attempts, error);
      const lastError = error.message.replaceAll("\0", "");
      return wait ? { lastError, dueAt: inSeconds(wait) } : { lastError, dueAt: null, ...erased };
    },
  );
  await db.update(outbox).set(result).where(eq(outbox.id, id));
}

/** Sends what is due on a channel until nothing is left. Any number of processes may do so at once. */
export async function sendWaiting(db: Db, channel: Channel, send: Send, stopped?: AbortSignal) {
  while (!stopped?.aborted) {
    const batch = await claim(db, channel);
    if (batch.length === 0) return;
    await Promise.all(batch.map((message) => deliver(db, message, send)));
  }
}

/** Older numbers are stored as they were typed. */
const numberOf = (recipient: string) => (phoneNumber(recipient) ?? recipient).replace(/[^+\d]/g, "");

const gatewaySender =
  ({ url, token }: Gateway): Send =>
  async (message) => {
    const answer = await fetch(url, {
      method: "POST",
      headers: {
        "content-type": "application/json",
        "idempotency-key": idempotencyKey(message),
        ...(token && { authorization: `Bearer ${token}` }),
      },
      body: JSON.stringify({ to: numberOf(message.recipient), text: message.body }),
      signal: AbortSignal.timeout(15_000),
    });
    await answer.body?.cancel();
    if (!answer.ok)
      throw Object.assign(new Error(`The ${message.channel} gateway answered ${answer.status}.`), {
        responseCode: answer.status,
      });
  };

function openTransport(smtpUrl: string) {
  const url = new URL(smtpUrl);
  // The library's own timeouts are longer than the lease.
  const defaults = { pool: true, connectionTimeout: 15_000, greetingTimeout: 15_000, socketTimeout: 30_000 };
  const isLocal = isThisMachine(url.hostname);
  // The library's own choice is 587, where only servers for senders from elsewhere listen.
  if (isLocal && url.protocol === "smtp:") url.port ||= "25";
  // A mail server on this machine mostly has a certificate of its own making, and nobody stands in between.
  const onThisMachine = isLocal && { "tls.rejectUnauthorized": false };
  for (const [name, value] of Object.entries({ ...defaults, ...onThisMachine }))
    if (!url.searchParams.has(name)) url.searchParams.set(name, String(value));
  return createTransport(url.href);
}

/** Sends on the channels that are set, each by itself. The returned function stops after the batches under way. */
export function startMailer(config: Config, db: Db, log: FastifyBaseLogger): () => Promise<void> {
  const { smtpUrl, sms, voice, mailFrom: from, publicUrl } = config;
  const transport = smtpUrl ? openTransport(smtpUrl) : undefined;
  const senders: Partial<Record<Channel, Send>> = {
    ...(transport && {
      email: (message) =>
        transport.sendMail({
          from,
          to: message.recipient,
          subject: message.subject,
          text: message.body,
          html: message.html ?? undefined,
          replyTo: message.replyTo ?? undefined,
          // Holiday notices and other machines do not answer then.
          headers: { "Auto-Submitted": "auto-generated" },
          messageId: `<${idempotencyKey(message)}@${new URL(publicUrl).hostname}>`,
        }),
    }),
    ...(sms && { sms: gatewaySender(sms) }),
    ...(voice && { voice: gatewaySender(voice) }),
  };
  const stop = new AbortController();
  const { signal } = stop;
  const loops = Object.entries(senders).map(async ([channel, sendNow]) => {
    const failures = failureLog(log, channel);
    const send: Send = (message) =>
      sendNow(message).then(failures.sent, (error) => {
        failures.failed(error);
        throw error;
      });
    while (!signal.aborted) {
      await sendWaiting(db, channel as Channel, send, signal).catch((error) =>
        log.error({ channel, err: forLog(error) }, "The outbox could not be read"),
      );
      await setTimeout(1000, undefined, { signal }).catch(() => {});
    }
  });
  return async () => {
    stop.abort();
    await Promise.all(loops);
    transport?.close();
  };
}

/** Takes codes that expired unsent out of the queue and erases them. */
export async function dropExpiredMessages(db: Db) {
  await db
    .update(outbox)
    .set({ dueAt: null, body: "" })
    .where(and(isWaiting, lte(outbox.expiresAt, sql`now()`)));
}
