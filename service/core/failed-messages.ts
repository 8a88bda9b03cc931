import { and, asc, gt, isNull, ne, or, sql } from "drizzle-orm";
import type { FastifyBaseLogger } from "fastify";
import { outbox } from "../tables/outbox";
import { account } from "../tables/people";
import type { Db } from "./database";

/** What mail servers and gateways tell about a failure. */
export interface SendError extends Error {
  code?: string | number;
  /** The system's own code, where the mail library has put one of its own above it. */
  originalCode?: string;
  /** The SMTP or HTTP status. */
  responseCode?: number;
}

const isRefusedAddress = ({ code, responseCode = 0 }: SendError) =>
  code === "EENVELOPE" && responseCode >= 500;

/** Seconds until the next try; undefined when the message is given up. */
export function nextTry(attempts: number, error: SendError): number | undefined {
  // Mail servers block a sender who repeats refused addresses: nine tries within a day.
  if (isRefusedAddress(error)) return attempts < 9 ? 4 ** attempts : undefined;
  const quarterHour = 15 * 60;
  const inThreeDays = 3 * 24 * 4;
  return attempts < inThreeDays ? Math.min(4 ** attempts, quarterHour) : undefined;
}

const refusedAddress = "the server refuses the recipient or the sender";

const inWords: Record<string, string> = {
  DEPTH_ZERO_SELF_SIGNED_CERT: "the server's certificate is self-signed",
  SELF_SIGNED_CERT_IN_CHAIN: "the server's certificate is self-signed",
  UNABLE_TO_VERIFY_LEAF_SIGNATURE: "this machine does not know who issued the server's certificate",
  UNABLE_TO_GET_ISSUER_CERT_LOCALLY: "this machine does not know who issued the server's certificate",
  ERR_TLS_CERT_ALTNAME_INVALID: "the server's certificate is for another name",
  CERT_HAS_EXPIRED: "the server's certificate has expired",
  ECONNREFUSED: "nothing listens at the server's address",
  ETIMEDOUT: "the server does not answer",
  ENOTFOUND: "the server's name is unknown",
  EAI_AGAIN: "the server's name cannot be looked up",
  ETIMEOUT: "the server's name cannot be looked up",
  EAUTH: "the server refuses the name or password",
  EENVELOPE: refusedAddress,
};

/** Never the words of a mail server: they quote addresses. */
function reasonOf({ code, originalCode, responseCode, name, cause }: SendError) {
  const { code: inner } = (cause ?? {}) as SendError;
  const found = inner ?? originalCode ?? code ?? name;
  return `${inWords[found] ?? found}${responseCode ? ` (${responseCode})` : ""}`;
}

const hour = 3600_000;

/** Logs a channel's first failure and each change of its reason, not every message that waits for the same cause. */
export function failureLog(log: FastifyBaseLogger, channel: string) {
  let last = { reason: "", at: 0 };
  return {
    failed(error: SendError) {
      const reason = reasonOf(error);
      if (reason !== last.reason || Date.now() - last.at > hour)
        log.error({ channel, reason }, "A message could not be sent, and is tried again");
      last = { reason, at: Date.now() };
    },
    sent() {
      // A refused address says nothing about the others.
      if (!last.reason.startsWith(refusedAddress)) last = { reason: "", at: 0 };
    },
  };
}

const isGivenUp = and(isNull(outbox.sentAt), isNull(outbox.dueAt), gt(outbox.attempts, 0));

/** Codes, links and passwords are erased when they are given up. */
const canBeSentAgain = and(isGivenUp, ne(outbox.body, ""));

/** The last invitation of somebody who still waits for it: the link would be valid, and nobody has come in. */
const isLostInvitation = and(
  isGivenUp,
  gt(outbox.expiresAt, sql`now()`),
  sql`exists (select from ${account} where ${account.active} and ${account.firstSignInAt} is null
    and lower(${account.emailId}) = lower(${outbox.recipient}))`,
  sql`not exists (select from ${outbox} later where lower(later.recipient) = lower(${outbox.recipient})
    and later.id > ${outbox.id} and later.expires_at > now())`,
);

/** The command `npm run operator -- --unsent`. */
export async function listGivenUp(db: Db): Promise<string> {
  const messages = await db
    .select()
    .from(outbox)
    .where(or(canBeSentAgain, isLostInvitation))
    .orderBy(asc(outbox.id));
  if (messages.length === 0) return "No message was given up.";
  const lines = messages.map(({ channel, recipient, createdAt, lastError, body }) =>
    [
      createdAt.toISOString().slice(0, 16),
      channel,
      recipient,
      lastError?.replace(/\s+/g, " "),
      ...(body ? [] : ["invite this person again"]),
    ].join("  "),
  );
  const count = messages.filter(({ body }) => body).length;
  const others = count < messages.length ? "the others" : "them";
  if (count > 0) lines.push(`Send ${others} again: npm run operator -- --send-again`);
  return lines.join("\n");
}

/** The command `npm run operator -- --send-again`. */
export async function sendAgain(db: Db): Promise<string> {
  const again = await db
    .update(outbox)
    .set({ dueAt: sql`now()`, attempts: 0 })
    .where(canBeSentAgain)
    .returning({ id: outbox.id });
  return `Messages to send again: ${again.length}`;
}
