/*
 * Serves people who cannot sign in: it opens links from invitations and registrations, sets first
 * passwords, replaces forgotten ones by mail or by security answers, and mails login names. Apart
 * from the login name request, which is only answered by mail, everything rests on a proof that
 * this browser's user can read the mailbox on record. Handlers that set a password first find the
 * account and check the proof, then do the slow hashing outside any transaction. Inside one they
 * require the proof again, compare the account with what was read before, and only then write.
 * Failed tries are forgotten after the commit.
 */
import { and, eq, isNotNull } from "drizzle-orm";
import { firstPasswordDue, severalOrganisations } from "../../contract/code-step";
import { isMailbox, plainAddress } from "../../contract/contact-rules";
import { entryPageOf } from "../core/config";
import type { Db } from "../core/database";
import { type Limit, rateLimit } from "../core/rate-limit";
import { Refusal } from "../core/refusal";
import { countedName, flag, isSameName } from "../core/text";
import { arrive, isTheirs } from "../identity/arrivals";
import { invitedAccount, isInvitation } from "../identity/invitations";
import { accountsNamed, accountsWhere, type NamedAccount } from "../identity/named-accounts";
import { choiceOf, forgetTries } from "../identity/passwords";
import { refuseSignIn } from "../identity/refusals";
import { isUnused, lockRights, ownAccount, wholeName } from "../people/shared";
import type { PublicCall } from "../requests/endpoints";
import { changeOwn } from "../requests/scope";
import { client } from "../tables/clients";
import { account } from "../tables/people";
import { isInUse, knownLanguage } from "./accounts";
import { linkOver } from "./admission";
import type { AdminHandlers } from "./handlers";
import {
  hasMailboxProof,
  mailboxNotProved,
  proveMailbox,
  requireMailboxProof,
  takeAnswerTry,
} from "./mailbox";
import { assertCanMail, postMail } from "./mails";
import {
  assertOwnIdentityServer,
  hashNewPassword,
  mailExpiredPassword,
  makeExpiredPassword,
  setPassword,
} from "./passwords";
import { areAnswersRight, hashAnswers, questionList, storeAnswers, storedAnswers } from "./questions";
import { awaitsLink, formOfLink, openRegistration } from "./registration-by-mail";

/** Anybody who knows an address can ask for them. */
const nameMails: Limit = { name: "mails with the login name", max: 10, minutes: 24 * 60 };

const noSelfService = () =>
  new Refusal(1002, "You have no permission for this, Please contact to administrator.", {
    messageKey: "ldapForgotPassword",
  });
const unknownAccount = () => new Refusal(297, "Please enter valid username/email id");

/**
 * Accounts found with this have an address, so `String(emailId)` cannot turn into "null" for them.
 * It names columns of both tables, so the query has to join the client.
 */
const isOpen = and(eq(account.active, true), eq(client.active, true), isNotNull(account.emailId));

/**
 * `accountId` is the choice somebody made after being shown several organisations.
 */
type Named = PublicCall<{ loginName: string; accountId?: number }>;

/** The accounts of a name whose address on record this browser has proved. Without the proof, nothing is told about a name. */
async function provedAccounts({ db, body, request, service }: Named): Promise<NamedAccount[]> {
  // Comes before any search: with another identity server, the answer is the same for every name.
  assertOwnIdentityServer(service.config);
  const found = await accountsNamed(db, body.loginName, isOpen);
  const proved: NamedAccount[] = [];
  // Keeps the order of the search, on which `chosenAmong` relies when it falls back to the first.
  for (const one of found)
    if (await hasMailboxProof(db, request, String(one.account.emailId))) proved.push(one);
  if (proved.length > 0) return proved;
  // Without any proof, a known and an unknown name end here alike. Whoever has proved the typed
  // address itself may learn more: that a link is waiting, or that there is no open account.
  if (!(await hasMailboxProof(db, request, body.loginName))) throw mailboxNotProved();
  throw (await awaitsLink(db, body.loginName)) ? refuseSignIn("awaitsLink") : unknownAccount();
}

/** The one that was chosen among them, else the first. */
function chosenAmong(found: NamedAccount[], accountId?: number) {
  // The id is looked up only among the accounts passed in. One that is not proved finds nothing
  // here, and the first proved account is taken instead.
  const chosen = found.find((one) => one.account.id === accountId) ?? found[0];
  if (!chosen) throw unknownAccount();
  if (chosen.account.singleSignOn) throw noSelfService();
  return chosen;
}

/**
 * Stored answers count only while the client asks for them. Where it does not, the list is empty
 * and a forgotten password is mailed.
 */
const questionIds = async (db: Db, { account: { id }, client }: NamedAccount) =>
  client.asksSecurityQuestions ? (await storedAnswers(db, id)).map((question) => question.questionId) : [];

/** An account in use that has security questions is recovered by their answers alone. */
const asksAnswers = async (db: Db, found: NamedAccount) =>
  isInUse(found.account, String(found.account.emailId)) && (await questionIds(db, found)).length > 0;

/** Meanwhile the address or the name was corrected, or another password chosen. To be called after the hash, which takes long. */
async function assertUnchanged(tx: Db, { id, emailId, provedEmail, passwordHash }: NamedAccount["account"]) {
  // The row stays locked until the transaction ends, so nothing can change between this comparison
  // and the writes after it.
  const [now] = await tx.select().from(account).where(eq(account.id, id)).for("update");
  // If the row is gone, the first comparison is already false, and the other two are not reached.
  const isSame =
    now?.emailId === emailId && now.provedEmail === provedEmail && now.passwordHash === passwordHash;
  if (!isSame) throw mailboxNotProved();
}

/**
 * Shared by `openInvitation` and `forgotPassword`, so both lead to the same form. The `accountId`
 * given here comes back in `chooseFirstPassword`.
 */
const firstPasswordOf = ({ account, client, person }: NamedAccount) => ({
  accountId: account.id,
  clientId: client.id,
  clientName: client.name,
  loginName: account.loginName,
  emailId: String(account.emailId),
  userName: wholeName(person),
  isPassResetQue: flag(client.asksSecurityQuestions),
  mayStartAnew: !isTheirs(account, String(account.emailId)),
});

/** The account of whoever has registered, and has no password yet. Where the link is too old, there may be no account at all. */
async function registeredAccount(call: PublicCall<unknown>, token: string) {
  // Has three ends: an open account without use is returned, an open one already used gives
  // `undefined`, which the caller reports as an expired link, and anything else is refused with
  // the page to register again.
  const { db } = call;
  const found = await openRegistration(call, token);
  // A plain truth value that hides the query condition of the same name within this function.
  const isOpen = found?.account.active && found.client.active;
  if (isOpen) return isUnused(found.account) ? found : undefined;
  throw new Refusal(205, "If you have no password yet, please fill in the form again.", {
    messageKey: "credentials_formAgain",
    signUpPage: await formOfLink(db, token),
  });
}

export const recoveryHandlers = {
  openInvitation: async (call) => {
    const { db, request, reply, service } = call;
    const { invitation } = call.body;
    assertOwnIdentityServer(service.config);
    // The form of the token decides which kind of link it is and where its account is looked up.
    const found = await (isInvitation(invitation)
      ? invitedAccount(db, invitation)
      : registeredAccount(call, invitation));
    if (!found) throw linkOver();
    // Both kinds of links open an account only while the mailbox to which they went is on record there.
    await proveMailbox(db, service.config, request, reply, String(found.account.emailId));
    return firstPasswordOf(found);
  },
  chooseFirstPassword: async ({ db, body, request, service }) => {
    // The id comes from the request and proves nothing by itself; the proof of the mailbox below
    // ties the account to this browser.
    const [found] = await accountsWhere(db, and(eq(account.id, body.accountId), isOpen));
    if (!found) throw linkOver();
    const mailbox = String(found.account.emailId);
    if (!(await hasMailboxProof(db, request, mailbox))) throw mailboxNotProved();
    // The short code that proves a mailbox is not enough for an account in use: there, `forgotPassword` mails a password.
    const isFirst = isUnused(found.account) || !isInUse(found.account, mailbox);
    // An account already in use needs an invitation that leads to this same account. Without one
    // the person is sent to their own account, and with one for another account the link counts as
    // over.
    const invited = isFirst ? found : await invitedAccount(db, body.invitation ?? "");
    // Somebody has chosen one since, perhaps in another browser.
    if (invited?.account.id !== found.account.id) throw body.invitation ? linkOver() : ownAccount();
    // Hashed before the transaction, so that no lock is held meanwhile. Whatever changes during
    // that time is caught by `assertUnchanged`.
    const passwordHash = await hashNewPassword(service.config, body, [found.account.loginName, mailbox]);
    // Unsuitable answers are refused here, before anything is written.
    const answers = body.questionAnswerList && (await hashAnswers(body.questionAnswerList));
    const languageId = body.languageId ? await knownLanguage(db, body.languageId) : undefined;
    const { id, clientId } = found.account;
    // Everything below holds together or not at all: a refusal in any step also undoes those
    // before it.
    await db.transaction(async (tx) => {
      // Asked again, because the proof may have been used or have run out during the hash.
      await requireMailboxProof(tx, request, mailbox);
      await lockRights(tx, clientId);
      await assertUnchanged(tx, found.account);
      // The later steps must write to the id returned here, not to the `id` that was read before.
      const accountId = await arrive(tx, id, mailbox);
      await changeOwn(tx, account, { id: accountId, clientId }, { languageId });
      await setPassword(tx, accountId, passwordHash);
      // Where no answers were sent, those already stored stay as they are.
      if (answers) await storeAnswers(tx, accountId, answers);
    });
    // Only after the commit, so a failed attempt clears no counters. Both name and address are
    // cleared, since either may have been typed when signing in.
    await forgetTries(db, request, [found.account.loginName, mailbox]);
    return { loginName: found.account.loginName };
  },
  forgotPassword: async (call) => {
    const { db, body, request, service } = call;
    const found = await provedAccounts(call);
    const organisations = found.map(choiceOf);
    const isChosen = organisations.some(({ accountId }) => accountId === body.accountId);
    // What counts is different clients, not accounts. Two accounts of client 12 go on with the
    // first; one of client 12 and one of client 23 bring up the choice, unless `accountId` names
    // one of the two.
    if (!isChosen && new Set(organisations.map(({ clientId }) => clientId)).size > 1)
      return {
        responseCode: severalOrganisations,
        responseMessage: "Which organization do you mean?",
        organisations,
      };
    const chosen = chosenAmong(found, body.accountId);
    const mailbox = String(chosen.account.emailId);
    // The proof is not spent here, so the same browser can go on to `chooseFirstPassword` with it.
    if (!isInUse(chosen.account, mailbox))
      return {
        responseCode: firstPasswordDue,
        responseMessage: "Please choose a password.",
        ...firstPasswordOf(chosen),
      };
    // Nothing is changed or mailed yet; the proof is needed again for `validateForKBASecurity`.
    if (await asksAnswers(db, chosen))
      return { responseCode: 101, responseMessage: "Please answer your questions." };
    const made = await makeExpiredPassword(service.config);
    // Storing and mailing come last. If the proof is gone or the account has changed, the old
    // password stays and no mail goes out.
    await db.transaction(async (tx) => {
      await requireMailboxProof(tx, request, mailbox);
      await assertUnchanged(tx, chosen.account);
      await mailExpiredPassword(tx, service.config, made, chosen.account, body.languageId);
    });
    // The typed name can differ from both the stored name and the address, so all three are
    // cleared.
    await forgetTries(db, request, [body.loginName, chosen.account.loginName, mailbox]);
    return {};
  },
  getKBAQuestionListByUserName: async (call) => {
    const { db, body } = call;
    const found = chosenAmong(await provedAccounts(call), body.accountId);
    // The questions come in their stored order, and the list is empty where the client does not
    // ask any.
    return questionList(db, body.languageId, await questionIds(db, found));
  },
  validateForKBASecurity: async (call) => {
    const { db, body, request, service } = call;
    const found = chosenAmong(await provedAccounts(call), body.accountId);
    const { id, emailId } = found.account;
    const mailbox = String(emailId);
    // Counted before the check, so that parallel guesses all count.
    if (!(await takeAnswerTry(db, request, mailbox))) throw mailboxNotProved();
    const answers = {
      questionId1: body.selectedKBAQuestionId1,
      answer1: body.selectedKBAAnswer1,
      questionId2: body.selectedKBAQuestionId2,
      answer2: body.selectedKBAAnswer2,
    };
    // Accounts that are not recovered by answers get the same result as wrong answers. The proof
    // stays, so the person can try again while tries are left.
    if (!(await asksAnswers(db, found)) || !(await areAnswersRight(db, id, answers)))
      return { result: false };
    // The password itself goes back only in the answer, while `store` writes it inside the
    // transaction.
    const { password, store } = await makeExpiredPassword(service.config);
    await db.transaction(async (tx) => {
      await requireMailboxProof(tx, request, mailbox);
      await assertUnchanged(tx, found.account);
      await store(tx, id);
    });
    await forgetTries(db, request, [body.loginName, found.account.loginName, mailbox]);
    // Shown here instead of being mailed. It is already expired, so it serves to choose a new one.
    return { result: true, password };
  },
  forgotLoginName: async ({ db, body, service }) => {
    assertOwnIdentityServer(service.config);
    assertCanMail(service.config);
    if (!isMailbox(body.email))
      throw new Refusal(400, "Please enter valid email id", { messageKey: "forgotuname_failuarmessage" });
    // Counted for every address, and the answer is always the same: only the mailbox is told whether there is an account.
    await rateLimit(db, countedName(body.email), nameMails);
    // Accounts with single sign-on are left out quietly; a refusal would tell that the address is
    // known.
    const found = await accountsNamed(db, body.email, and(isOpen, eq(account.singleSignOn, false)));
    // The search also finds accounts by login name, so those with another address on record are
    // dropped. With more than one found, each name carries its client, as in "ian (North), ian.b
    // (South)".
    const names = found
      .filter(({ account: { emailId } }) => isSameName(String(emailId), body.email))
      .map(({ account: { loginName }, client: { name } }) =>
        found.length > 1 ? `${loginName} (${name})` : loginName,
      );
    if (names.length > 0)
      await postMail(db, "loginName", {
        from: null,
        to: plainAddress(body.email),
        languageId: body.languageId,
        values: { name: names.join(", "), link: entryPageOf(service.config) },
      });
    return {};
  },
} satisfies AdminHandlers;
