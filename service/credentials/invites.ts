/*
 * Registers people by invite code, and answers the questions a form asks beforehand: is the code
 * valid, is the name or address free. The four registering handlers share `register`, which uses
 * up the code, makes the member and runs the handler's own `finish` in one transaction. They
 * differ in that last step: whether a password is chosen or mailed, and whether answers are
 * stored. Checks before the transaction refuse early; those that others could overtake are
 * repeated inside it.
 */
import { Value } from "@sinclair/typebox/value";
import { and, eq, lt, sql } from "drizzle-orm";
import { isMailbox } from "../../contract/contact-rules";
import { type credentials, questionAnswerList } from "../../contract/credentials";
import type { RequestOf } from "../../contract/endpoint";
import { adoptEarlierMembers, superiorsIn } from "../clients/shared";
import { validMailbox } from "../core/contact";
import type { Db } from "../core/database";
import { todayIn } from "../core/days";
import { canSend, type Sending } from "../core/outbox";
import { Refusal } from "../core/refusal";
import { refundSender } from "../core/sender";
import { flag, oneLine, plainName } from "../core/text";
import { isEntered } from "../identity/named-accounts";
import { addressTaken, createMember, hasAdministrator, isNameConflict } from "../people/shared";
import type { PublicCall } from "../requests/endpoints";
import { noteRegistration, registeredBefore } from "../requests/idempotency";
import { client, inviteCode, project } from "../tables/clients";
import { userType } from "../tables/people";
import { foldName, knownLanguage } from "./accounts";
import type { AdminHandlers } from "./handlers";
import { hasMailboxProof, spendMailboxProof } from "./mailbox";
import { hasAccountIn } from "./mailed-registration";
import { postMail } from "./mails";
import { assertOwnIdentityServer, mailExpiredPassword, setPassword } from "./passwords";
import { type Answers, storeAnswers } from "./questions";
import { inviteAgain } from "./recovery";

/**
 * The validating handlers send these numbers to the pages, once as text and once as a number.
 */
const [valid, expired, usedUp, invalid] = [0, 1, 2, -1] as const;
type Status = typeof valid | typeof expired | typeof usedUp | typeof invalid;

/**
 * Only outer blanks and case are forgiven: " ab12 " finds "AB12".
 */
async function findInvite(db: Db, typed: string) {
  const [found] = await db
    .select({ code: inviteCode, project, client, userType })
    .from(inviteCode)
    .innerJoin(project, eq(project.id, inviteCode.projectId))
    .innerJoin(client, eq(client.id, project.clientId))
    .innerJoin(userType, eq(userType.code, inviteCode.userTypeCode))
    .where(eq(inviteCode.code, typed.trim().toUpperCase()));
  return found;
}
type Invite = NonNullable<Awaited<ReturnType<typeof findInvite>>>;

/**
 * The order decides what is told: a code that is switched off counts as invalid even if it has
 * also expired or been used up.
 */
function statusOf(invite: Invite | undefined): Status {
  if (!invite?.code.active || !invite.project.active || !invite.client.active) return invalid;
  if (invite.code.expiresOn < todayIn(invite.project.timeZone)) return expired;
  return invite.code.uses < invite.code.maxUses ? valid : usedUp;
}

/** Pages know the refusal of a code by this message. */
const codeRefused = (status: Status) => new Refusal(status, "InviteCode");

async function validInvite(db: Db, typed: string): Promise<Invite> {
  const invite = await findInvite(db, typed);
  // A code that was not found has the status `invalid`, so it is refused in the same way.
  const status = statusOf(invite);
  if (!invite || status !== valid) throw codeRefused(status);
  return invite;
}

/** The update decides: of those who register at once, only as many pass as there are uses left. */
async function takeUse(tx: Db, typed: string): Promise<Invite> {
  const invite = await validInvite(tx, typed);
  // The database adds to the current count, not to the one read above, so two at once cannot both
  // write the same number.
  const taken = await tx
    .update(inviteCode)
    .set({ uses: sql`${inviteCode.uses} + 1` })
    .where(and(eq(inviteCode.id, invite.code.id), lt(inviteCode.uses, inviteCode.maxUses)))
    .returning({ id: inviteCode.id });
  if (taken.length === 0) throw codeRefused(usedUp);
  return invite;
}

/**
 * Wants at least one character and none that cannot be seen, such as control or zero-width ones.
 * Otherwise two names could look alike and still differ.
 */
const isLoginName = (name: string) =>
  /^[^\p{Cc}\p{Cf}\p{Default_Ignorable_Code_Point}]+$/u.test(plainName(name));

/**
 * Serves both a name that is somebody else's address and one that is already taken.
 */
const nameUnavailable = () =>
  new Refusal(204, "User name is not available.", { messageKey: "userNameUnavailable" });

type Invitee = RequestOf<typeof credentials.restAdminWsUrl.onBoardUserNew>;

/** Takes a use of the code and makes the member, with whatever `finish` adds, or does none of it. */
async function register(
  call: PublicCall<Invitee>,
  finish: (tx: Db, accountId: number, sending: Sending) => Promise<void>,
  { choosesPassword = true } = {},
) {
  const { db, body, request, service } = call;
  assertOwnIdentityServer(service.config);
  const loginName = plainName(body.loginName);
  if (!isLoginName(loginName))
    throw new Refusal(400, "Please enter username.", { messageKey: "chngpass_enterusername" });
  const emailId = validMailbox(body.email);
  // A request sent twice gets the same empty success again, without a second use of the code.
  if (await registeredBefore(db, request, emailId)) return {};
  // A login name that is an address can only be the own one.
  if (loginName.includes("@") && foldName(loginName) !== foldName(emailId)) throw nameUnavailable();
  const languageId = await knownLanguage(db, body.languageId);
  // Read ahead of the transaction only to learn the client and to refuse a bad code early.
  // `takeUse` checks it again.
  const clientId = (await validInvite(db, body.inviteCode)).client.id;
  const isAdded = await isEntered(db, emailId, { within: clientId });
  // Only a browser that has proved the mailbox gets this far with an address already entered in
  // this organisation.
  if (isAdded && (await hasMailboxProof(db, request, emailId))) await inviteAgain(call, emailId, clientId);
  // With both names blank and the login name "ada", the first name becomes "ada"; with the last
  // name "Quinn" it stays empty.
  const lastName = oneLine(body.lastName ?? "");
  // The forms let blank names pass, and lists need something to show.
  const firstName = oneLine(body.firstName) || (lastName ? "" : loginName);
  try {
    await db.transaction(async (tx) => {
      // Comes first because the updated row makes others with the same code wait until this
      // registration ends. If anything below throws, the use is given back.
      const invite = await takeUse(tx, body.inviteCode);
      // The same request may have finished since the check above. Throwing undoes this second use,
      // and the `catch` then finds the registration and answers with success.
      if (await registeredBefore(tx, request, emailId)) throw addressTaken();
      const isProved = await spendMailboxProof(tx, request, emailId);
      // Asked again, since the address may have been entered after the first look.
      if (await isEntered(tx, emailId, { within: clientId })) throw addressTaken();
      if (isProved && (await hasAccountIn(tx, clientId, emailId))) throw addressTaken();
      // Only a code for the type "HM" can make an administrator, and only while the client has
      // none.
      const isManager = invite.code.userTypeCode === "HM";
      // No screen could name a client's first administrator: it is its first manager.
      const isAdmin = isManager && !(await hasAdministrator(tx, clientId));
      // Project and user type come from the code, never from the form. The people above the
      // project become those whom the new member reports to.
      const { accountId } = await createMember(tx, {
        clientId,
        projectIds: [invite.project.id],
        userTypeCode: invite.code.userTypeCode,
        account: {
          loginName,
          emailId,
          // Whoever chooses the password could have typed anybody's address. A mailed one proves it later.
          confirmedEmail: isProved ? emailId : choosesPassword ? "" : null,
          isSelfRegistered: true,
          hasChosenName: true,
          languageId,
          isAdmin,
        },
        person: { firstName, middleName: oneLine(body.middleName ?? ""), lastName, gender: body.gender },
        reportsTo: (await superiorsIn(tx, invite.project)).map(({ id }) => id),
      });
      if (isManager) await adoptEarlierMembers(tx, invite.project, accountId);
      // Noted in the same transaction, so a repeated request is taken for done only if the member
      // really exists.
      await noteRegistration(tx, request, accountId);
      // Runs last, when the account exists. Whatever it throws undoes the member and the use of
      // the code as well.
      await finish(tx, accountId, { from: clientId, isFromStranger: !isProved });
    });
  } catch (error) {
    // The first try was still under way when this one came.
    if (await registeredBefore(db, request, emailId)) return {};
    // A name taken by somebody else meanwhile shows only as a conflict when the member is stored;
    // it becomes the usual refusal. Other errors pass through unchanged.
    throw isNameConflict(error) ? nameUnavailable() : error;
  }
  // The code's own limit bounds how many register.
  await refundSender(service, request, "signUps");
  return {};
}

/**
 * Here the answers arrive as JSON text inside the request. Text that is no JSON and JSON of the
 * wrong shape both end in the same 400.
 */
function parsedAnswers(json: string): Answers {
  try {
    return Value.Parse(questionAnswerList, JSON.parse(json));
  } catch {
    throw new Refusal(400, "The request does not fit: questionAnswerList cannot be read.");
  }
}

/**
 * The outcome is told by the code in the body: 0 for free, -1 for taken.
 */
const availability = (isFree: boolean) =>
  isFree
    ? { responseCode: 0, responseMessage: "Available" }
    : { responseCode: -1, responseMessage: "In use" };

export const inviteHandlers = {
  // A code that does not work is no error here: the page gets its status and nothing about the
  // organisation.
  validateInviteCodeNew: async ({ db, body, request, service }) => {
    const invite = await findInvite(db, body.inviteCode);
    const status = statusOf(invite);
    if (!invite || status !== valid) return { expStatus: String(status) };
    // Only a valid code gives the call back to the sender, so trying out wrong ones keeps
    // counting.
    await refundSender(service, request, "calls");
    return {
      expStatus: String(status),
      isPassResetQue: flag(invite.client.asksSecurityQuestions),
      languageId: invite.client.languageId ?? 1,
      userTypeCode: invite.userType.code,
      userTypeName: invite.userType.name,
    };
  },
  validateInviteCode: async ({ db, body, request, service }) => {
    const status = statusOf(await findInvite(db, body.inviteCode));
    if (status === valid) await refundSender(service, request, "calls");
    return { responseCode: status, responseMessage: "InviteCode" };
  },
  // Unlike the two validations above, this one throws for a bad code. Both lists offer the same
  // single choice, the user type the code stands for.
  getGradesByInviteCode: async ({ db, body }) => {
    const { userType } = await validInvite(db, body.inviteCode);
    const offered = [{ key: String(userType.id), value: userType.name }];
    return { dept: offered, grade: offered };
  },
  // A name that could not be registered is reported as in use, too.
  validateLoginName: async ({ db, body: { loginName } }) =>
    availability(isLoginName(loginName) && !(await isEntered(db, loginName))),
  validateEmail: async ({ db, body: { email } }) =>
    isMailbox(email.trim())
      ? availability(!(await isEntered(db, email)))
      : { responseCode: 400, responseMessage: "This is not one mailbox." },
  // Makes a new member, unlike the handler of a signed-in person's password change. The answers
  // are required here and stored with the password.
  changePassword: (call) =>
    register(call, async (tx, accountId) => {
      await setPassword(tx, call.service.config, accountId, call.body);
      await storeAnswers(tx, accountId, call.body.questionAnswerList);
    }),
  // Where the organisation asks for questions all the same, the first sign-in does.
  changePasswordExcludeQuestion: (call) =>
    register(call, (tx, accountId) => setPassword(tx, call.service.config, accountId, call.body)),
  onBoardUser: (call) =>
    register(call, async (tx, accountId, sending) => {
      const { body, service } = call;
      await setPassword(tx, service.config, accountId, body);
      // Unreadable answers throw inside the transaction, so nobody is registered without them.
      if (body.questionAnswerList) await storeAnswers(tx, accountId, parsedAnswers(body.questionAnswerList));
      // This form says that a mail is on its way.
      const mail = {
        ...sending,
        to: body.email.trim(),
        languageId: body.languageId,
        values: { name: body.loginName.trim() },
      };
      // Posted through the transaction, and only where mail can be sent at all; without it the
      // registration still succeeds.
      if (canSend(service.config, "email")) await postMail(tx, "loginName", mail);
    }),
  // No password is chosen here: one that must be changed is mailed instead. `choosesPassword:
  // false` leaves the address open until then, unless the browser has already proved it.
  onBoardUserNew: (call) =>
    register(call, (tx, accountId) => mailExpiredPassword(tx, call.service.config, accountId), {
      choosesPassword: false,
    }),
} satisfies AdminHandlers;
