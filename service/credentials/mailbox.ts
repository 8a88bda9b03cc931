import { randomUUID } from "node:crypto";
import { and, eq, gt, inArray, lt, sql } from "drizzle-orm";
import type { FastifyReply, FastifyRequest } from "fastify";
import { mailboxUnproved } from "../../contract/code-step";
import { isMailbox } from "../../contract/contact-rules";
import type { credentials } from "../../contract/credentials";
import type { RequestOf } from "../../contract/endpoint";
import type { Config } from "../core/config";
import { readCookie, setCookie } from "../core/cookies";
import type { Db } from "../core/database";
import { daysAgo } from "../core/days";
import { Refusal } from "../core/refusal";
import { hashSecret, randomSecret } from "../core/secrets";
import { limitSender } from "../core/sender";
import { countedName, foldName } from "../core/text";
import { issueCode, redeemCode } from "../identity/one-time-codes";
import type { Handlers, PublicCall } from "../requests/endpoints";
import { mailboxChallenge, mailboxProof } from "../tables/credentials";
import { mailboxOf } from "./accounts";
import { assertCanMail, postMail } from "./mails";

/** Holds the newest proofs: a new address may need that of the old one too. On a shared computer it names no mailbox. */
const cookie = "voxtrel_mailbox";
const secretsOf = (request: FastifyRequest) => readCookie(request, cookie)?.split(".").slice(0, 3) ?? [];
/** Long enough for a whole registration. */
const proofSeconds = 30 * 60;
const notSent = { otpDetails: { flag: false } };

type CodeCall = PublicCall<RequestOf<typeof credentials.registrationWsUrl.sendotpservice>>;

async function mailCode({ db, body, request, service }: CodeCall) {
  assertCanMail(service.config, notSent);
  const name = foldName(body.emailId);
  if (!name)
    throw new Refusal(400, "Please enter username/email id.", {
      messageKey: "forgotpass_validationpleseenteruname",
      ...notSent,
    });
  const typed = isMailbox(name) ? name : undefined;
  const mailbox = body.isAddress ? typed : await mailboxOf(db, body.emailId);
  if (mailbox && (await hasMailboxProof(db, request, mailbox)))
    return { otpDetails: { flag: true, isProved: true } };
  const transactionId = randomUUID();
  // By what was typed, so that known and unknown names get the same answers.
  const owner = `name ${countedName(body.emailId)}`;
  const wanted = { owner, purpose: `mailbox ${transactionId}`, digits: 5 };
  const isIssued = await issueCode(db, wanted, async (tx, { code, expiresAt }) => {
    await tx.insert(mailboxChallenge).values({ transactionId, mailbox: mailbox ?? "" });
    const mail = { from: null, languageId: body.languageId, values: { code }, expiresAt };
    if (mailbox) await postMail(tx, "code", { ...mail, to: mailbox });
  });
  if (!isIssued)
    throw new Refusal(296, "Too many codes were asked for. Please try again later.", {
      messageKey: "credentials_tooManyCodes",
      ...notSent,
    });
  return { otpDetails: { flag: true, transactionId } };
}

export const mailboxHandlers: Handlers<typeof credentials>["registrationWsUrl"] = {
  sendotpservice: mailCode,
  resendOtpService: mailCode,
  validateotpservice: async ({ db, body, request, reply, service }) => {
    const isThis = eq(mailboxChallenge.transactionId, body.transactionId);
    const [challenge] = await db.select().from(mailboxChallenge).where(isThis);
    const check = () => redeemCode(db, `mailbox ${body.transactionId}`, body.otp);
    const isWrong = (result: string) => result !== "right";
    const result = challenge && (await limitSender(service, request, "wrongCodes", check, isWrong));
    if (result === "wrong") return { otpDetails: { flag: false } };
    if (!challenge || result !== "right")
      return {
        responseMessage: "This one-time password is no longer valid. Please ask for a new one.",
        messageKey: "credentials_codeOver",
        otpDetails: { flag: false },
      };
    await proveMailbox(db, service.config, request, reply, challenge.mailbox);
    return { otpDetails: { flag: true } };
  },
};

/** Lets this browser act for the owner of a mailbox for a while. */
export async function proveMailbox(
  db: Db,
  config: Config,
  request: FastifyRequest,
  reply: FastifyReply,
  address: string,
) {
  const secret = randomSecret();
  await db.insert(mailboxProof).values({
    secretHash: hashSecret(secret),
    mailbox: foldName(address),
    expiresAt: new Date(Date.now() + proofSeconds * 1000),
  });
  setCookie(reply, config, cookie, [secret, ...secretsOf(request)].join("."), proofSeconds);
}

const anyProofOf = (request: FastifyRequest, address: string) =>
  and(
    inArray(mailboxProof.secretHash, secretsOf(request).map(hashSecret)),
    eq(mailboxProof.mailbox, foldName(address)),
    gt(mailboxProof.expiresAt, new Date()),
  );
const proofOf = (request: FastifyRequest, address: string) =>
  and(anyProofOf(request, address), eq(mailboxProof.isSpent, false));

/** Whether this browser has proved the mailbox in the last minutes, and not yet spent the proof. */
export const hasMailboxProof = async (db: Db, request: FastifyRequest, address: string) =>
  (await db.select().from(mailboxProof).where(proofOf(request, address))).length > 0;

/** True once for a proof. Call it in the transaction that the proof allows: a refusal there gives it back. */
export const spendMailboxProof = async (tx: Db, request: FastifyRequest, address: string) =>
  (await tx.update(mailboxProof).set({ isSpent: true }).where(proofOf(request, address)).returning()).length >
  0;

/**
 * Whether a sign-in from this browser needs no code of its own: it has just chosen the password by a mailed one. A mailed code
 * alone is shorter than the one that it would replace. True once for a proof.
 */
export const hasJustProved = async (db: Db, request: FastifyRequest, address: string) =>
  (
    await db
      .delete(mailboxProof)
      .where(and(anyProofOf(request, address), eq(mailboxProof.isSpent, true)))
      .returning()
  ).length > 0;

/** Refuses whoever has none to spend. */
export async function requireMailboxProof(tx: Db, request: FastifyRequest, address: string) {
  if (!(await spendMailboxProof(tx, request, address))) throw mailboxNotProved();
}

export const mailboxNotProved = () =>
  new Refusal(mailboxUnproved, "Please confirm your email address again with a new one-time password.", {
    messageKey: "credentials_proveAgain",
  });

/** Takes one of the proof's tries at the security questions, if there is one left. */
export async function takeAnswerTry(db: Db, request: FastifyRequest, address: string): Promise<boolean> {
  const taken = await db
    .update(mailboxProof)
    .set({ answerTriesLeft: sql`${mailboxProof.answerTriesLeft} - 1` })
    .where(and(proofOf(request, address), gt(mailboxProof.answerTriesLeft, 0)))
    .returning();
  return taken.length > 0;
}

export async function deleteExpiredProofs(db: Db) {
  await db.delete(mailboxProof).where(lt(mailboxProof.expiresAt, new Date()));
  await db.delete(mailboxChallenge).where(lt(mailboxChallenge.createdAt, daysAgo(1)));
}
