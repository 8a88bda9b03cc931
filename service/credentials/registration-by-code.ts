import { Value } from "@sinclair/typebox/value";
import { isMailbox } from "../../contract/contact-rules";
import { type credentials, questionAnswerList } from "../../contract/credentials";
import type { RequestOf } from "../../contract/endpoint";
import { holdsWords } from "../../contract/without-accents";
import { adoptEarlierMembers, superiorsIn } from "../clients/shared";
import { validMailbox } from "../core/contact";
import type { Db } from "../core/database";
import { canSend } from "../core/outbox";
import { Refusal } from "../core/refusal";
import { flag, isSameName, oneLine, plainName } from "../core/text";
import { accountsNamed } from "../identity/named-accounts";
import {
  createMember,
  hasAdministrator,
  isNameConflict,
  raiseUserType,
  type UserTypeCode,
  userTypeIds,
} from "../people/shared";
import type { PublicCall } from "../requests/endpoints";
import { changeOwn, type Own } from "../requests/scope";
import { account } from "../tables/people";
import { accountAt, awaits, hasName, knownLanguage, openAdded, type Registrant } from "./accounts";
import type { AdminHandlers } from "./handlers";
import { findInvite, statusOf, takeUse, valid, validInvite, validInviteOf } from "./invite-codes";
import { hasMailboxProof, requireMailboxProof } from "./mailbox";
import { assertCanMail, postMail } from "./mails";
import { assertOwnIdentityServer, type NewPassword, setPassword } from "./passwords";
import { type Answers, storeAnswers } from "./questions";
import { registerByMail } from "./registration-by-mail";

const isLoginName = (name: string) =>
  /^[^\p{Cc}\p{Cf}\p{Default_Ignorable_Code_Point}]+$/u.test(plainName(name));

const isFree = async (db: Db, loginName: string) =>
  loginName.includes("@") || (await accountsNamed(db, loginName)).length === 0;

const nameUnavailable = () =>
  new Refusal(204, "User name is not available.", { messageKey: "userNameUnavailable" });

type Invitee = RequestOf<typeof credentials.restAdminWsUrl.onBoardUserNew>;

async function join(
  tx: Db,
  body: Invitee,
  names: { loginName: string; emailId: string; provedEmail?: string },
) {
  const invite = await takeUse(tx, body.inviteCode);
  const clientId = invite.client.id;
  const isManager = invite.code.userTypeCode === "HM";
  const lastName = oneLine(body.lastName ?? "");
  const { accountId } = await createMember(tx, {
    clientId,
    projectIds: [invite.project.id],
    userTypeCode: invite.code.userTypeCode,
    account: {
      ...names,
      languageId: await knownLanguage(tx, body.languageId),
      // No screen could name a client's first administrator: it is its first manager.
      isAdmin: isManager && !(await hasAdministrator(tx, clientId)),
    },
    person: {
      // The forms let blank names pass, and lists need something to show.
      firstName: oneLine(body.firstName) || (lastName ? "" : names.loginName),
      middleName: oneLine(body.middleName ?? ""),
      lastName,
      gender: body.gender,
    },
    reportsTo: (await superiorsIn(tx, invite.project)).map(({ id }) => id),
  });
  if (isManager) await adoptEarlierMembers(tx, invite.project, accountId);
  return accountId;
}

/** Of somebody who was added as less than the code says, the higher user type counts. */
async function raise(tx: Db, added: Own, { code, project }: Awaited<ReturnType<typeof validInvite>>) {
  await takeUse(tx, code.code);
  await raiseUserType(tx, added, code.userTypeCode);
  if (code.userTypeCode === "HM") await adoptEarlierMembers(tx, project, added.id);
}

function chosenNames(body: Invitee) {
  const loginName = plainName(body.loginName);
  if (!isLoginName(loginName))
    throw new Refusal(400, "Please enter username.", { messageKey: "chngpass_enterusername" });
  const emailId = validMailbox(body.email);
  // A login name that is an address can only be the own one.
  if (loginName.includes("@") && !isSameName(loginName, emailId)) throw nameUnavailable();
  return { loginName, emailId };
}

const unlessNameTaken = <T>(saved: Promise<T>) =>
  saved.catch((error) => {
    throw isNameConflict(error) ? nameUnavailable() : error;
  });

/**
 * Makes the member of an invite code, or opens the account that the organisation has added meanwhile, with its password and
 * whatever `finish` adds; or does none of it.
 */
async function register(
  { db, body, request, service: { config } }: PublicCall<Invitee & NewPassword>,
  finish?: (tx: Db, accountId: number) => Promise<unknown>,
) {
  assertOwnIdentityServer(config);
  const { loginName, emailId } = chosenNames(body);
  const needsProof = canSend(config, "email");
  await unlessNameTaken(
    db.transaction(async (tx) => {
      const invite = await validInvite(tx, body.inviteCode);
      if (needsProof) await requireMailboxProof(tx, request, emailId);
      const added = await openAdded(tx, invite.client.id, { ...body, emailId }, needsProof);
      if (added) await changeOwn(tx, account, added, { loginName });
      if (added && userTypeIds[invite.code.userTypeCode] > added.userTypeId) await raise(tx, added, invite);
      const proved = needsProof && { provedEmail: emailId };
      const accountId = added?.id ?? (await join(tx, body, { loginName, emailId, ...proved }));
      await setPassword(tx, config, accountId, body);
      await finish?.(tx, accountId);
    }),
  );
  return {};
}

function parsedAnswers(json: string): Answers {
  try {
    return Value.Parse(questionAnswerList, JSON.parse(json));
  } catch {
    throw new Refusal(400, "The request does not fit: questionAnswerList cannot be read.");
  }
}

const availability = (isAvailable: boolean) =>
  isAvailable
    ? { responseCode: 0, responseMessage: "Available" }
    : { responseCode: -1, responseMessage: "In use" };

/** What to tell somebody whose address has an account, where signing in alone does not help. */
function wayOn(
  found: typeof account.$inferSelect,
  { firstName, lastName = "" }: Registrant,
  type: UserTypeCode,
) {
  const name = found.userName;
  if (!hasName(found, firstName) || !holdsWords(name, lastName))
    return {
      responseMessage:
        "This address belongs to the account of {name}. If that is you, sign in. If {name} has left, ask an administrator to set that account to inactive first. Otherwise, register with another address.",
      messageKey: "credentials_othersAccount",
      messageValues: { name },
    };
  if (found.isStakeholder && found.userTypeId === userTypeIds.ST)
    return {
      responseMessage:
        "You have an account as a stakeholder with this address. An administrator can add you as an employee. You then keep the same account.",
      messageKey: "credentials_stakeholderAccount",
    };
  if (userTypeIds[type] > found.userTypeId)
    return {
      responseMessage:
        "You have an account with this address. Sign in with it, and ask an administrator to change its user type to that of your invite code.",
      messageKey: "credentials_lowerAccount",
    };
}

export const registrationHandlers = {
  validateInviteCodeNew: async ({ db, body }) => {
    const invite = await findInvite(db, body.inviteCode);
    const status = statusOf(invite);
    if (!invite || status !== valid) return { expStatus: String(status) };
    return {
      expStatus: String(status),
      isPassResetQue: flag(invite.client.asksSecurityQuestions),
      languageId: invite.client.languageId ?? 1,
      userTypeCode: invite.userType.code,
      userTypeName: invite.userType.name,
    };
  },
  validateInviteCode: async ({ db, body }) => ({
    responseCode: statusOf(await findInvite(db, body.inviteCode)),
    responseMessage: "InviteCode",
  }),
  getGradesByInviteCode: async ({ db, body }) => {
    const { userType } = await validInvite(db, body.inviteCode);
    const offered = [{ key: String(userType.id), value: userType.name }];
    return { dept: offered, grade: offered };
  },
  // Only of a plain name, which is unique. Who has an address is told to its owner alone.
  validateLoginName: async ({ db, body: { loginName } }) =>
    availability(isLoginName(loginName) && (await isFree(db, loginName))),
  validateEmail: async ({ db, body: { email, inviteCode = "", firstName = "", lastName }, request }) => {
    if (!isMailbox(email.trim())) return { responseCode: 400, responseMessage: "This is not one mailbox." };
    const registrant = { emailId: email.trim(), firstName, lastName };
    const invite = (await hasMailboxProof(db, request, email)) && (await validInviteOf(db, inviteCode));
    const found = invite ? await accountAt(db, invite.client.id, email) : undefined;
    if (!invite || !found || awaits(found, registrant)) return availability(true);
    return { ...availability(false), ...wayOn(found, registrant, invite.code.userTypeCode) };
  },
  changePassword: (call) =>
    register(call, (tx, accountId) => storeAnswers(tx, accountId, call.body.questionAnswerList)),
  // Where the organisation asks for questions all the same, the first sign-in does.
  changePasswordExcludeQuestion: (call) => register(call),
  onBoardUser: (call) =>
    register(call, async (tx, accountId) => {
      const { body, service } = call;
      if (body.questionAnswerList) await storeAnswers(tx, accountId, parsedAnswers(body.questionAnswerList));
      // This form says that a mail is on its way.
      const mail = { from: null, to: body.email.trim(), values: { name: body.loginName.trim() } };
      if (canSend(service.config, "email"))
        await postMail(tx, "loginName", { ...mail, languageId: body.languageId });
    }),
  onBoardUserNew: async ({ db, body, service: { config } }) => {
    assertOwnIdentityServer(config);
    assertCanMail(config);
    const names = chosenNames(body);
    const { client } = await validInvite(db, body.inviteCode);
    // Before the address is looked at, or the answer would tell whether that has an account.
    if (!(await isFree(db, names.loginName))) throw nameUnavailable();
    const create = async (tx: Db) => ({ accountId: await join(tx, body, names) });
    await unlessNameTaken(registerByMail(db, config, client.id, names.emailId, create));
    return {};
  },
} satisfies AdminHandlers;
