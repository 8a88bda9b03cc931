import { and, asc, eq, isNull, lt } from "drizzle-orm";
import type { FastifyBaseLogger } from "fastify";
import { createTransport } from "nodemailer";
import { outbox } from "../tables/files";
import type { Config } from "./config";
import type { Db } from "./database";

export interface Message {
  channel: "email" | "sms" | "push";
  recipient: string;
  subject?: string;
  body: string;
}

/** Part of the change that causes it: both are kept, or neither. */
export async function post(db: Db, message: Message): Promise<void> {
  await db.insert(outbox).values(message);
}

const mostAttempts = 8;

/** Sends waiting mails every few seconds where an SMTP server is set; without one they wait. */
export function startMailer(config: Config, db: Db, log: FastifyBaseLogger): () => void {
  if (!config.smtpUrl) return () => {};
  const transport = createTransport(config.smtpUrl);
  let stopped = false;
  let timer: NodeJS.Timeout;
  const round = async () => {
    try {
      await sendWaiting(db, (mail) => transport.sendMail({ from: config.mailFrom, ...mail }));
    } catch (error) {
      log.error({ error }, "The outbox could not be read.");
    }
    if (!stopped) timer = setTimeout(round, 5000);
  };
  timer = setTimeout(round, 1000);
  return () => {
    stopped = true;
    clearTimeout(timer);
    transport.close();
  };
}

export async function sendWaiting(
  db: Db,
  send: (mail: { to: string; subject: string; text: string }) => Promise<unknown>,
) {
  const waiting = await db
    .select()
    .from(outbox)
    .where(and(eq(outbox.channel, "email"), isNull(outbox.sentAt), lt(outbox.attempts, mostAttempts)))
    .orderBy(asc(outbox.id))
    .limit(20);
  for (const mail of waiting) {
    const result = await send({ to: mail.recipient, subject: mail.subject, text: mail.body }).then(
      () => ({ sentAt: new Date(), lastError: null }),
      (error: Error) => ({ lastError: error.message }),
    );
    await db
      .update(outbox)
      .set({ ...result, attempts: mail.attempts + 1 })
      .where(eq(outbox.id, mail.id));
  }
}
