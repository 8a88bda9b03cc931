import { randomBytes, randomUUID } from "node:crypto";
import { and, eq, gt, inArray, lt, sql } from "drizzle-orm";
import type { FastifyRequest } from "fastify";
import { isMailbox } from "../../contract/contact-rules";
import type { credentials } from "../../contract/credentials";
import type { RequestOf } from "../../contract/endpoint";
import { readCookie, setCookie } from "../core/cookies";
import type { Db } from "../core/database";
import { daysAgo } from "../core/days";
import { hashSecret } from "../core/hash";
import { Refusal } from "../core/refusal";
import { refundSender } from "../core/sender";
import { foldedName, isEntered } from "../identity/named-accounts";
import { issueCode, redeemCode } from "../identity/one-time-codes";
import type { Handlers, PublicCall } from "../requests/endpoints";
import { mailboxChallenge, mailboxProof } from "../tables/credentials";
import { foldName, recoverableAccount, recoveryMailbox } from "./accounts";
import { assertCanMail, postMail } from "./mails";

/** Holds the newest proofs: a new address may need that of the old one too. On a shared computer it names no mailbox. */
const cookie = "voxtrel_mailbox";
const secretsOf = (request: FastifyRequest) => readCookie(request, cookie)?.split(".").slice(0, 3) ?? [];
const proofSeconds = 15 * 60;
/** For a typed name, and for a mailbox by names other than its address, or strangers could use up what its owner needs. */
const [maxCodesPerName, maxCodesByNames] = [10, 20];
const notSent = { otpDetails: { flag: false } };

type CodeRequest = RequestOf<typeof credentials.registrationWsUrl.sendotpservice>;

/** An account's code goes to its proved address; any other address gets its own. */
async function mailboxOf(db: Db, { emailId: name, isAddress }: CodeRequest) {
  const found = isAddress ? undefined : await recoverableAccount(db, name);
  if (found) return { to: recoveryMailbox(found.account), languageId: found.account.languageId };
  return { to: isMailbox(foldName(name)) ? foldName(name) : undefined };
}

async function sendCode({ db, body, request, service }: PublicCall<CodeRequest>) {
  assertCanMail(service.config, notSent);
  const askedAs = await foldedName(db, body.emailId);
  if (!askedAs)
    throw new Refusal(400, "Please enter username/email id.", {
      messageKey: "forgotpass_validationpleseenteruname",
      ...notSent,
    });
  const { to, languageId } = await mailboxOf(db, body);
  // An unknown name takes the same steps, so that neither answer nor timing reveals who exists.
  const mailbox = to ?? `nobody ${hashSecret(askedAs)}`;
  const transactionId = randomUUID();
  await db.transaction(async (tx) => {
    // A refusal goes by what was typed, or it would tell whose address belongs to a login name.
    const limited = { owner: `name ${askedAs}`, purpose: `mailbox ${transactionId}`, digits: 5 };
    const issued = await issueCode(tx, limited);
    const isRecent = and(eq(mailboxChallenge.mailbox, mailbox), gt(mailboxChallenge.createdAt, daysAgo(1)));
    const earlier = await tx.select().from(mailboxChallenge).where(isRecent);
    if (!issued || earlier.filter((one) => one.askedAs === askedAs).length >= maxCodesPerName)
      throw new Refusal(296, "Too many codes were asked for. Please try again later.", {
        messageKey: "credentials_tooManyCodes",
        ...notSent,
      });
    const isFull =
      askedAs !== mailbox && earlier.filter((one) => one.askedAs !== mailbox).length >= maxCodesByNames;
    if (!isFull) await tx.update(mailboxChallenge).set({ isReplaced: true }).where(isRecent);
    await tx.insert(mailboxChallenge).values({ transactionId, askedAs, mailbox, isReplaced: isFull });
    const { code, expiresAt } = issued;
    if (to && !isFull)
      await postMail(tx, "code", {
        from: null,
        to,
        languageId: body.languageId ?? languageId,
        values: { code },
        expiresAt,
      });
  });
  // The sender's limit is there for addresses that a stranger makes up. An account that an organisation entered has its own.
  if (await isEntered(db, askedAs)) await refundSender(service, request, "codes");
  return { otpDetails: { flag: true, transactionId } };
}

export const mailboxHandlers: Handlers<typeof credentials>["registrationWsUrl"] = {
  sendotpservice: sendCode,
  resendOtpService: sendCode,
  validateotpservice: async ({ db, body, request, reply, service }) => {
    const [challenge] = await db
      .select()
      .from(mailboxChallenge)
      .where(
        and(
          eq(mailboxChallenge.transactionId, body.transactionId),
          eq(mailboxChallenge.askedAs, await foldedName(db, body.emailOrPhoneNumber)),
        ),
      );
    const result = challenge && (await redeemCode(db, `mailbox ${challenge.transactionId}`, body.otp));
    if (result === "wrong") return { otpDetails: { flag: false } };
    // Only after the code: somebody may have asked for the newer one by another name.
    if (!challenge || challenge.isReplaced || result !== "right")
      return {
        responseMessage: "This one-time password is no longer valid. Please ask for a new one.",
        messageKey: "credentials_codeOver",
        otpDetails: { flag: false },
      };
    const secret = randomBytes(32).toString("base64url");
    await db.insert(mailboxProof).values({
      secretHash: hashSecret(secret),
      mailbox: challenge.mailbox,
      expiresAt: new Date(Date.now() + proofSeconds * 1000),
    });
    setCookie(reply, service.config, cookie, [secret, ...secretsOf(request)].join("."), proofSeconds);
    await refundSender(service, request, "calls");
    if (!(await isEntered(db, challenge.askedAs))) await refundSender(service, request, "codes");
    return { otpDetails: { flag: true } };
  },
};

const proofOf = (request: FastifyRequest, address: string) =>
  and(
    inArray(mailboxProof.secretHash, secretsOf(request).map(hashSecret)),
    eq(mailboxProof.mailbox, foldName(address)),
    gt(mailboxProof.expiresAt, new Date()),
  );

/** Whether this browser has proved the mailbox in the last minutes, and not yet spent the proof. */
export const hasMailboxProof = async (db: Db, request: FastifyRequest, address: string) =>
  (await db.select().from(mailboxProof).where(proofOf(request, address))).length > 0;

/** True once for a proof. Call it in the transaction that the proof allows: a refusal there gives it back. */
export const spendMailboxProof = async (tx: Db, request: FastifyRequest, address: string) =>
  (await tx.delete(mailboxProof).where(proofOf(request, address)).returning()).length > 0;

export const mailboxNotProved = () =>
  new Refusal(403, "Please confirm your email address again with a new one-time password.", {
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
