import type { Static } from "@sinclair/typebox";
import type { FastifyReply, FastifyRequest } from "fastify";
import { isCodeDue } from "../../contract/code-step";
import { phoneHeader } from "../../contract/roots";
import type { signedInUser } from "../../contract/sign-in";
import { logoOf } from "../clients/shared";
import type { Config } from "../core/config";
import { setCookie } from "../core/cookies";
import type { Db } from "../core/database";
import { canSend } from "../core/outbox";
import { lostSession, Refusal } from "../core/refusal";
import { hashSecret, randomSecret } from "../core/secrets";
import { flag } from "../core/text";
import { hasJustProved } from "../credentials/shared";
import { isRenewable } from "../identity/external-sessions";
import { refuseSignIn } from "../identity/refusals";
import { type Caller, idleEnd, sessionCookie } from "../requests/caller";
import { dueSurvey } from "../survey/shared";
import type { loginSession } from "../tables/sign-in";
import {
  lastSession,
  type Member,
  memberBy,
  noteSignIn,
  openSession,
  renewSession,
  sessionOfToken,
} from "./queries";

const sessionHours = 12;

type SignedInUser = Static<typeof signedInUser>;

/** As of a session that owes nothing. */
async function userRecord(
  { dataDir }: Config,
  { account, userType, client, project, personId }: Member,
): Promise<SignedInUser> {
  return {
    userId: account.id,
    clientId: client.id,
    clientName: client.name,
    clientCode: client.code,
    clientLogo: await logoOf(dataDir, client),
    userName: account.userName,
    loginName: account.loginName,
    emailId: account.emailId,
    notificationMobile: account.notificationMobile,
    adminFlag: flag(account.isAdmin),
    userTypeCode: userType.code,
    userTypeName: userType.name,
    userTypeId: userType.id,
    projectId: project.id,
    timeZone: project.timeZone,
    poiId: personId,
    poiimagepath: account.picture,
    sessionId: 0,
    regType: client.regType,
    isSupervisor: flag(account.isSupervisor),
    languageId: account.languageId,
    active: flag(account.active),
    stackHolderuser: account.isStakeholder,
    isPassResetQue: flag(client.asksSecurityQuestions),
    isPassResetQueSubmitted: flag(account.hasSecurityQuestions),
    enableSurvey: flag(project.hasSurvey),
    singleSignOn: flag(account.singleSignOn),
    isSurvey: "N",
    isOtp: "N",
    otpAuthFlag: "N",
    changePwd: "N",
  };
}

/** The checks that every way of signing in shares. */
function assertMaySignIn(member: Member | undefined): asserts member is Member {
  if (!member) throw refuseSignIn("wrong");
  if (member.account.directoryRefusal) throw new Refusal(1003, member.account.directoryRefusal);
  if (!member.account.active || !member.client.active) throw refuseSignIn("inactive");
}

interface Proof {
  /** The same token leads back to the same session. */
  tokenId?: string;
  /** What pages send with each request from now on. */
  bearer?: { tokenHash: string; tokenEndsAt: Date };
  /** When a password of ours was checked. Such a sign-in must not outlive a new password. */
  provedAt?: Date;
}

const hasEnded = ({ closedAt, expiresAt, idleUntil }: typeof loginSession.$inferSelect) =>
  closedAt !== null || expiresAt < new Date() || (idleUntil !== null && idleUntil < new Date());

/** A phone locks itself, is not shared, and stops the pages that nobody sees. Browsers of tablets do not say "Mobile". */
const isPhone = ({ headers }: FastifyRequest) =>
  headers[phoneHeader] !== undefined || /Mobile/.test(headers["user-agent"] ?? "");

/** Without a refresh token, another identity server vouches for somebody only as long as the access token lives. */
async function endOf(db: Db, { identityUrl }: Config, bearer: Proof["bearer"]) {
  if (identityUrl && bearer && !(await isRenewable(db, bearer.tokenHash))) return bearer.tokenEndsAt;
  return new Date(Date.now() + sessionHours * 3600_000);
}

/** Whoever has proved no address yet does so with the code of the next sign-in. */
export const owesProof = (config: Config, { emailId, provedEmail }: Member["account"]) =>
  provedEmail === null && emailId !== null && !config.identityUrl && canSend(config, "email");

/** Where a one-time code can go. */
export const codeContacts = (config: Config, account: Member["account"]) => ({
  emailId: account.emailId,
  notificationMobile: owesProof(config, account) ? null : account.notificationMobile,
});

/** Opens the session, sets its cookie and returns the login answer. */
export async function logIn(
  db: Db,
  config: Config,
  reply: FastifyReply,
  member: Member | undefined,
  { tokenId, bearer, provedAt }: Proof = {},
) {
  assertMaySignIn(member);
  const { account } = member;
  // No password change is demanded of somebody who has no password, or comes from the HR portal or another identity server.
  const isFromElsewhere = tokenId && (config.identityUrl || !bearer);
  const canChange = account.passwordHash !== null && !isFromElsewhere;
  const isExpired = canChange && account.passwordExpiresAt !== null && account.passwordExpiresAt < new Date();
  const asksCode =
    (member.project.asksOneTimeCode && !(await hasJustProved(db, reply.request, account.emailId ?? ""))) ||
    (provedAt !== undefined && owesProof(config, account));
  const user: SignedInUser = {
    ...(await userRecord(config, member)),
    isSurvey: flag(await owesSurvey(db, member)),
    isOtp: flag(asksCode),
    otpAuthFlag: flag(asksCode),
    changePwd: flag(canChange && account.mustChangePassword),
  };
  const known = tokenId ? await sessionOfToken(db, tokenId) : undefined;
  // A token that was signed out or left behind opens nothing any more.
  if (known && hasEnded(known)) throw lostSession();
  const before = await lastSession(db, account.id, known?.id);
  const secret = randomSecret();
  const session = {
    cookieHash: hashSecret(secret),
    idleUntil: isPhone(reply.request) ? null : idleEnd(),
    owesCode: isCodeDue(user),
    owesPassword: isExpired,
    owesQuestions: member.client.asksSecurityQuestions && !account.hasSecurityQuestions,
  };
  if (known) await renewSession(db, known.id, session);
  const opened = { accountId: account.id, tokenId, ...bearer, expiresAt: await endOf(db, config, bearer) };
  const sessionId = known?.id ?? (await openSession(db, { ...opened, ...session }, provedAt));
  if (!sessionId) throw lostSession();
  await noteSignIn(db, account.id);
  // An iPhone forgets session cookies whenever it ends the application or the browser.
  const seconds = isPhone(reply.request) ? sessionHours * 3600 : undefined;
  setCookie(reply, config, sessionCookie, secret, seconds);
  return {
    ...(isExpired && { responseCode: 295, responseMessage: "Password has been expired" }),
    user: { ...user, ...(session.owesCode && codeContacts(config, account)), sessionId },
    session: { loginTime: before ? before.toISOString() : null },
  };
}

/** The login answer of a session that is open already and owes nothing. */
export async function answerAgain(db: Db, config: Config, { userId, sessionId }: Caller) {
  const member = await memberBy(db, userId);
  assertMaySignIn(member);
  const before = await lastSession(db, userId, sessionId);
  return {
    user: { ...(await userRecord(config, member)), sessionId },
    session: { loginTime: before?.toISOString() ?? null },
  };
}

async function owesSurvey(db: Db, { account, project, userType }: Member): Promise<boolean> {
  if (!project.hasSurvey) return false;
  const person = { userId: account.id, projectId: project.id, userTypeCode: userType.code };
  return (await dueSurvey(db, person)) !== undefined;
}
