/*
 * Signs people up with an invite code and answers what the sign-up forms ask beforehand about
 * codes, login names and mailboxes. Three handlers lead into register, which takes a password and
 * makes the account in one transaction. onBoardUserNew takes none and hands its form to
 * registerByMail, so there the account waits for a mailed link. Both ways build the form with
 * formOf, whose organisation comes from the checked code and not from the request.
 */
import { Value } from "@sinclair/typebox/value";
import { isAddress, isMailbox, plainAddress } from "../../contract/contact-rules";
import { type credentials, questionAnswerList } from "../../contract/credentials";
import type { RequestOf } from "../../contract/endpoint";
import { entryPageOf } from "../core/config";
import { validMailbox } from "../core/contact";
import type { Db } from "../core/database";
import { canSend } from "../core/outbox";
import { Refusal } from "../core/refusal";
import { flag, isSameName, oneLine, plainName } from "../core/text";
import { accountsNamed } from "../identity/named-accounts";
import { accountFor, isNameConflict, matchPerson, userTypeCodeOf } from "../people/shared";
import type { PublicCall } from "../requests/endpoints";
import { ownRow } from "../requests/scope";
import { account } from "../tables/people";
import type { Registration } from "../tables/sign-up";
import { knownLanguage } from "./accounts";
import { admit } from "./admission";
import type { AdminHandlers } from "./handlers";
import { findInvite, statusOf, valid, validInvite, validInviteOf } from "./invite-codes";
import { hasMailboxProof, mailboxNotProved, requireMailboxProof } from "./mailbox";
import { assertCanMail, postMail } from "./mails";
import {
  acceptedPassword,
  assertOwnIdentityServer,
  hashNewPassword,
  type NewPassword,
  setPassword,
} from "./passwords";
import { type Answers, hashAnswers, storeAnswers } from "./questions";
import { registerByMail } from "./registration-by-mail";

/**
 * The pattern runs on the plainName form, and its + makes an empty result fail too. One control,
 * format or ignorable character left in it rejects the whole name.
 */
const isLoginName = (name: string) =>
  /^[^\p{Cc}\p{Cf}\p{Default_Ignorable_Code_Point}]+$/u.test(plainName(name));

/**
 * An address passes without a lookup, so for an address true says nothing about whether it has an
 * account.
 */
const isFree = async (db: Db, loginName: string) =>
  isAddress(loginName) || (await accountsNamed(db, loginName)).length === 0;

const nameUnavailable = () =>
  new Refusal(204, "User name is not available.", { messageKey: "userNameUnavailable" });

type Invitee = RequestOf<typeof credentials.restAdminWsUrl.onBoardUserNew>;

/**
 * The name is checked before the mailbox, so a blank one gives 400 whatever the mailbox is. A name
 * with an @ that differs from the request's own mailbox gives 204, the same answer as a taken
 * name.
 */
function chosenNames(body: Invitee) {
  const loginName = plainName(body.loginName);
  if (!isLoginName(loginName))
    throw new Refusal(400, "Please enter username.", { messageKey: "chngpass_enterusername" });
  const emailId = validMailbox(body.email);
  // A login name that is an address can only be the own one.
  if (loginName.includes("@") && !isSameName(loginName, emailId)) throw nameUnavailable();
  return { loginName, emailId };
}

/**
 * The caller must take clientId from a checked invite. With first and last name blank, the login
 * name "ada7" becomes the first name; with "Quinn" as last name, a blank first name stays empty.
 */
async function formOf(db: Db, body: Invitee, clientId: number): Promise<Registration> {
  const names = chosenNames(body);
  const lastName = oneLine(body.lastName ?? "");
  return {
    clientId,
    inviteCode: body.inviteCode,
    account: { ...names, languageId: await knownLanguage(db, body.languageId) },
    person: {
      // The forms let blank names pass, and lists need something to show.
      firstName: oneLine(body.firstName) || (lastName ? "" : names.loginName),
      middleName: oneLine(body.middleName ?? ""),
      lastName,
      gender: body.gender,
    },
  };
}

/**
 * Makes the member of an invite code, or opens the account that the organisation has added meanwhile, with its password and
 * answers; or does none of it.
 */
async function register(
  { db, body, request, service: { config } }: PublicCall<Invitee & NewPassword>,
  answers?: Answers,
) {
  assertOwnIdentityServer(config);
  const isProved = canSend(config, "email");
  const form = await formOf(db, body, (await validInvite(db, body.inviteCode)).client.id);
  const { loginName, emailId } = form.account;
  // Before the form asks for a mailed code.
  await acceptedPassword(body, [loginName, emailId]);
  // An early check, so that a missing proof ends the call before the hashing. The one inside the
  // transaction still decides.
  if (isProved && !(await hasMailboxProof(db, request, emailId))) throw mailboxNotProved();
  // Both hashes are made before the transaction opens, so that it is not held open for this work.
  const passwordHash = await hashNewPassword(config, body, [loginName, emailId]);
  const hashedAnswers = answers && (await hashAnswers(answers));
  await db
    .transaction(async (tx) => {
      // A failure here or in a later step rolls the whole transaction back, including what admit
      // has written.
      if (isProved) await requireMailboxProof(tx, request, emailId);
      const accountId = await admit(tx, form, { isProved });
      await setPassword(tx, accountId, passwordHash);
      if (hashedAnswers) await storeAnswers(tx, accountId, hashedAnswers);
      // Where no mail can be sent, the account is made without a proof and the welcome mail is
      // left out.
      if (!isProved) return;
      const mail = { from: null, to: emailId, values: { name: loginName, link: entryPageOf(config) } };
      // Somebody may have been entered as more than the code gives.
      const { userTypeId } = await ownRow(tx, account, accountId, form.clientId);
      const { languageId } = form.account;
      await postMail(tx, "loginName", { ...mail, welcomes: userTypeCodeOf(userTypeId), languageId });
    })
    .catch((error) => {
      // This function does not ask isFree first, so a name conflict raised in the transaction
      // becomes the 204 here. Other errors pass on unchanged.
      throw isNameConflict(error) ? nameUnavailable() : error;
    });
  return {};
}

/**
 * Text that is not JSON and JSON that does not fit the schema end in the same 400.
 */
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

export const registrationHandlers = {
  validateInviteCodeNew: async ({ db, body }) => {
    const invite = await findInvite(db, body.inviteCode);
    const status = statusOf(invite);
    // A code that is not valid gets its status alone, without details of the organisation.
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
    // The code gives one user type, so the same single entry fills both lists.
    return { dept: offered, grade: offered };
  },
  // Only of a plain name, which is unique. Who has an address is told to its owner alone.
  validateLoginName: async ({ db, body: { loginName } }) =>
    availability(isLoginName(loginName) && (await isFree(db, loginName))),
  validateEmail: async ({ db, body, request }) => {
    const { email, inviteCode = "", firstName = "", middleName, lastName = "" } = body;
    if (!isMailbox(email)) return { responseCode: 400, responseMessage: "This is not one mailbox." };
    // Without a proof or a valid code the answer is "Available" whatever the address, so it does
    // not reveal that somebody has it.
    const invite = (await hasMailboxProof(db, request, email)) && (await validInviteOf(db, inviteCode));
    if (!invite) return availability(true);
    const match = await matchPerson(db, invite.client.id, {
      address: plainAddress(email),
      firstName,
      middleName,
      lastName,
    });
    const found = accountFor("registering", match, invite.code);
    // The order of the spreads counts: the refusal's details go over the -1 answer, and its
    // message replaces "In use".
    return found instanceof Refusal
      ? { ...availability(false), ...found.more, responseMessage: found.message }
      : availability(true);
  },
  changePassword: (call) => register(call, call.body.questionAnswerList),
  // Where the organisation asks for questions all the same, the first sign-in does.
  changePasswordExcludeQuestion: (call) => register(call),
  // Here the answers arrive as JSON text. An empty or absent text registers without answers.
  onBoardUser: async (call) => {
    const { questionAnswerList } = call.body;
    return register(call, questionAnswerList ? parsedAnswers(questionAnswerList) : undefined);
  },
  // No mailbox proof is asked for, since the account is made only once the mailed link is opened.
  onBoardUserNew: async ({ db, body, service: { config } }) => {
    assertOwnIdentityServer(config);
    assertCanMail(config);
    const { client, code } = await validInvite(db, body.inviteCode);
    const form = await formOf(db, body, client.id);
    // Before the address is looked at, or the answer would tell whether that has an account.
    if (!(await isFree(db, form.account.loginName))) throw nameUnavailable();
    await registerByMail(db, config, form, { organisation: client.name, userTypeCode: code.userTypeCode });
    return {};
  },
} satisfies AdminHandlers;
