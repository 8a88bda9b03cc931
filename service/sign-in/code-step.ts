/*
 * Sends the one-time code of a sign-in and checks what was typed. The session carries a debt that
 * blocks other calls; sending requires that debt, and a right code clears it. Both handlers build
 * the same purpose from session and stored address, which is how the second finds the code that
 * the first one issued.
 */
import { codeOver, codeWrong } from "../../contract/code-step";
import type { signIn } from "../../contract/sign-in";
import { canSend } from "../core/outbox";
import { lostSession, Refusal } from "../core/refusal";
import { postMail } from "../credentials/shared";
import { issueCode, redeemCode } from "../identity/one-time-codes";
import { refuseSignIn } from "../identity/refusals";
import { setDebts } from "../identity/sessions";
import { assertSameLoginName, type Caller } from "../requests/caller";
import type { Handlers } from "../requests/endpoints";
import { codeContacts, owesProof } from "./login";
import { type Member, memberBy, proveAddress } from "./queries";

/** A code also proves the address on record, and is void once that changes. */
const purposeOf = ({ sessionId }: Caller, member?: Member) =>
  `sign-in ${sessionId} ${member?.account.emailId}`;

export const codeStepHandlers = {
  // The code goes to the stored address or number, never to the one in the request.
  sendOTPByType: async ({ db, caller, body, service }) => {
    assertSameLoginName(caller, body.loginName);
    // Only for a sign-in that waits for its code.
    if (!caller.debts.includes("code")) throw lostSession();
    const member = await memberBy(db, caller.userId);
    const channel = body.otpSendType === "email" ? "email" : "sms";
    const contacts = member && codeContacts(service.config, member.account);
    // Undefined when the member is gone or has no such contact, which ends in the refusal below.
    const to = channel === "email" ? contacts?.emailId : contacts?.notificationMobile;
    if (!to || !canSend(service.config, channel))
      throw new Refusal(503, "No message can be sent this way. Please choose the other one.", {
        messageKey: "refusal_noChannel",
      });
    const languageId = body.languageId ?? caller.languageId;
    // The owner is the account, so the limit on sending spans its sessions; the purpose is
    // narrower and binds the code to one of them.
    const wanted = { owner: `account ${caller.userId}`, purpose: purposeOf(caller, member), digits: 6 };
    // The message is written through the transaction that issueCode passes in, together with the
    // code.
    const isIssued = await issueCode(db, wanted, (tx, { code, expiresAt }) =>
      postMail(tx, "code", { from: null, to, channel, languageId, values: { code }, expiresAt }),
    );
    // Nothing is issued once the limit is reached.
    if (!isIssued) throw refuseSignIn("locked");
    return {};
  },
  multifactorAuthenticate: async ({ db, caller, body, service }) => {
    // The debt is not required here: a repeated try after a lost answer comes when it is already
    // cleared.
    assertSameLoginName(caller, body.loginName);
    const member = await memberBy(db, caller.userId);
    const purpose = purposeOf(caller, member);
    const result = await redeemCode(db, purpose, body.password);
    if (result === "wrong") throw new Refusal(codeWrong, "This one-time password is not right.");
    if (result === "over") throw new Refusal(codeOver, "This one-time password is no longer valid.");
    // Comes after both refusals, so a wrong or ended code leaves the debt in place.
    await setDebts(db, caller.sessionId, { owesCode: false });
    // Only then the code cannot have gone to a phone.
    if (member && owesProof(service.config, member.account)) await proveAddress(db, member.account);
    return { responseCode: 200, responseMessage: "Success" };
  },
} satisfies Partial<Handlers<typeof signIn>["restAdminWsUrl"]>;
