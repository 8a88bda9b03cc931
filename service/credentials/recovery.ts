import type { Db } from "../core/database";
import { type Limit, rateLimit } from "../core/rate-limit";
import { Refusal } from "../core/refusal";
import { refundSender } from "../core/sender";
import { rememberBrowser } from "../identity/known-browsers";
import { foldedName } from "../identity/named-accounts";
import { confirmAddress } from "../identity/proved-address";
import { mailInvitations } from "../people/shared";
import type { PublicCall } from "../requests/endpoints";
import { foldName, recoverableAccount, recoveryMailbox } from "./accounts";
import type { AdminHandlers } from "./handlers";
import { hasMailboxProof, mailboxNotProved, spendMailboxProof, takeAnswerTry } from "./mailbox";
import { assertCanMail, postMail } from "./mails";
import { mailExpiredPassword, setExpiredPassword } from "./passwords";
import { areAnswersRight, questionList, storedAnswers } from "./questions";

/** Anybody who knows an address can ask for them. */
const nameMails: Limit = { name: "mails with the login name", max: 10, minutes: 24 * 60 };

const noSelfService = () =>
  new Refusal(1002, "You have no permission for this, Please contact to administrator.");
const unknownAccount = () => new Refusal(297, "Please enter valid username/email id");

/**
 * For somebody who comes without the link that names the organisation. Refuses where one has added this address, or this
 * one: whoever comes by its invite code must not be led into a stranger's.
 */
export async function inviteAgain(
  { db, request, service }: PublicCall<unknown>,
  mailbox: string,
  clientId?: number,
) {
  const isMailed = await db.transaction(async (tx) => {
    const sent = await mailInvitations(tx, service.config, mailbox, clientId);
    return sent > 0 && (await spendMailboxProof(tx, request, mailbox));
  });
  if (isMailed)
    throw new Refusal(
      206,
      "Somebody has added this address to their organization, and nobody has signed in with it yet. " +
        "We have just mailed you the link: open it if you know the organization.",
      {
        messageKey: "credentials_invitedAgain",
      },
    );
}

/** The account whose password this browser may recover. Without the proof, nothing is told about a name. */
async function provedAccount(call: PublicCall<{ loginName: string; accountId?: number }>) {
  const { db, body, request, reply, service } = call;
  if (service.config.identityUrl) throw noSelfService();
  const found = await recoverableAccount(db, body.loginName, body.accountId);
  const mailbox = (found && recoveryMailbox(found.account)) ?? body.loginName;
  if (!(await hasMailboxProof(db, request, mailbox))) throw mailboxNotProved();
  if (!found) await inviteAgain(call, body.loginName);
  if (!found?.account.active || !found.client.active) throw unknownAccount();
  if (found.account.singleSignOn) throw noSelfService();
  await refundSender(service, request, "calls");
  const questions = found.client.asksSecurityQuestions ? await storedAnswers(db, found.account.id) : [];
  return {
    accountId: found.account.id,
    mailbox,
    questionIds: questions.map((question) => question.questionId),
    spendProof: async (tx: Db) => {
      if (!(await spendMailboxProof(tx, request, mailbox))) throw mailboxNotProved();
      await confirmAddress(tx, found.account.id, mailbox);
      // Wrong tries before must not keep the owner out now.
      await rememberBrowser(tx, service.config, request, reply, found.account.id);
    },
  };
}

export const recoveryHandlers = {
  forgotPassword: async (call) => {
    const { accountId, questionIds, spendProof } = await provedAccount(call);
    if (questionIds.length > 0)
      return { responseCode: 101, responseMessage: "Please answer your questions." };
    await call.db.transaction(async (tx) => {
      await spendProof(tx);
      await mailExpiredPassword(tx, call.service.config, accountId, call.body.languageId);
    });
    return {};
  },
  getKBAQuestionListByUserName: async (call) =>
    questionList(call.db, call.body.languageId, (await provedAccount(call)).questionIds),
  validateForKBASecurity: async (call) => {
    const { db, body, request, service } = call;
    const { accountId, mailbox, questionIds, spendProof } = await provedAccount(call);
    // Counted before the check, so that parallel guesses all count.
    if (!(await takeAnswerTry(db, request, mailbox))) throw mailboxNotProved();
    const answers = {
      questionId1: body.selectedKBAQuestionId1,
      answer1: body.selectedKBAAnswer1,
      questionId2: body.selectedKBAQuestionId2,
      answer2: body.selectedKBAAnswer2,
    };
    if (questionIds.length === 0 || !(await areAnswersRight(db, accountId, answers)))
      return { result: false };
    const password = await db.transaction(async (tx) => {
      await spendProof(tx);
      return setExpiredPassword(tx, service.config, accountId);
    });
    return { result: true, password };
  },
  forgotLoginName: async ({ db, body, service }) => {
    if (service.config.identityUrl) throw noSelfService();
    assertCanMail(service.config);
    // Counted for every address, and the answer is always the same: only the mailbox is told whether there is an account.
    await rateLimit(db, await foldedName(db, body.email), nameMails);
    const found = await recoverableAccount(db, body.email);
    const isOpen = found?.account.active && found.client.active && !found.account.singleSignOn;
    const to = isOpen ? recoveryMailbox(found.account) : undefined;
    if (found && to === foldName(body.email))
      await postMail(db, "loginName", {
        from: found.client.id,
        to,
        languageId: body.languageId,
        values: { name: found.account.loginName },
      });
    return {};
  },
} satisfies AdminHandlers;
