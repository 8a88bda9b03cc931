import { codeOver, codeWrong, severalOrganisations } from "../../contract/code-step";
import type { signIn } from "../../contract/sign-in";
import type { Config } from "../core/config";
import { type Db, databaseTime } from "../core/database";
import { forLog } from "../core/for-log";
import { canSend, type Message } from "../core/outbox";
import { lostSession, Refusal } from "../core/refusal";
import { assertOwnIdentityServer, postMail } from "../credentials/shared";
import { accountsNamed, hasProved } from "../identity/named-accounts";
import { issueCode, redeemCode } from "../identity/one-time-codes";
import { checkPassword } from "../identity/passwords";
import { refuseSignIn } from "../identity/refusals";
import { setDebts } from "../identity/sessions";
import { assertSameLoginName, type Caller } from "../requests/caller";
import type { Handlers } from "../requests/endpoints";
import { memberOfIdentity } from "./identities";
import { codeContacts, logIn } from "./login";
import { readPortalToken, socialAddress } from "./proofs";
import { memberBy, proveAddress, sessionOfToken } from "./queries";

/** The return URL of a region's HR portal; the page appends the token. */
function portalAddress({ deployment: { hrPortal } }: Config, region: string): string {
  const address =
    region === "emea" ? hrPortal.emea : /^americas?$/.test(region) ? hrPortal.america : hrPortal.apac;
  return `${address}?token=`;
}

/** With the address on record, which it proves. */
async function codeFor(db: Db, { sessionId, userId }: Caller) {
  const member = await memberBy(db, userId);
  return `sign-in ${sessionId} ${member?.account.emailId}`;
}

type Destination = { to: string; channel: Message["channel"]; languageId?: number };

async function sendCode(db: Db, caller: Caller, destination: Destination) {
  const request = { owner: `account ${caller.userId}`, purpose: await codeFor(db, caller), digits: 6 };
  const isSent = await db.transaction(async (tx) => {
    const issued = await issueCode(tx, request);
    if (!issued) return false;
    const { code, expiresAt } = issued;
    await postMail(tx, "code", { from: null, ...destination, values: { code }, expiresAt });
    return true;
  });
  if (!isSent) throw refuseSignIn("locked");
}

/** Sign-ins that bypass the identity server, and the one-time code step. */
export const directHandlers = {
  authenticate: async ({ db, body, request, reply, service }) => {
    const { loginName, password, clientId } = body;
    // A password from before the other identity server would outlive what is decided there.
    assertOwnIdentityServer(service.config);
    const checked = await checkPassword(db, request, loginName, password, { clientId });
    if (checked.outcome === "several")
      return {
        responseCode: severalOrganisations,
        responseMessage: "Which organization do you mean?",
        organisations: checked.choices,
      };
    if (checked.outcome !== "right") throw refuseSignIn(checked.outcome);
    const member = await memberBy(db, checked.accountId);
    return logIn(db, service.config, reply, member, { provedAt: checked.checkedAt });
  },
  authenticateWithHcm: async ({ db, body, reply, service }) => {
    const token = await readPortalToken(service.config, body.hcmToken);
    // Pages use the message as a key into the directory's error texts.
    if (!token) throw new Refusal(200, "other");
    // The token stays in the browser's history, so it may be reused only for a minute, to retry a lost answer.
    const before = await sessionOfToken(db, token.tokenId);
    if (before && (await databaseTime(db)).getTime() - before.openedAt.getTime() > 60_000)
      throw lostSession();
    const hcmBackUrl = portalAddress(service.config, token.region);
    const member = await memberOfIdentity(db, `hr-portal:${token.loginName.toLowerCase()}`, [
      token.loginName,
    ]);
    if (!member) throw new Refusal(297, "There is no such user.", { hcmBackUrl });
    return { ...(await logIn(db, service.config, reply, member, { tokenId: token.tokenId })), hcmBackUrl };
  },
  findUserBySocialMediaId: async ({ db, body, log, reply, service }) => {
    const address = await socialAddress(service.config, body.accessToken).catch((error) => {
      log.error({ err: forLog(error) }, "The social network did not answer");
      throw new Refusal(503, "This way of signing in is not available right now.", {
        messageKey: "refusal_signInDown",
      });
    });
    // Not left to the database, which may take "İ" for "i".
    const claimed = body.socialMediaId.trim().toLowerCase();
    if (address?.toLowerCase() !== claimed) throw refuseSignIn("wrong");
    const [found] = await accountsNamed(db, claimed, hasProved(claimed));
    return logIn(db, service.config, reply, found && (await memberBy(db, found.account.id)));
  },
  // The code goes to the stored address or number, never to the one in the request.
  sendOTPByType: async ({ db, caller, body, service }) => {
    assertSameLoginName(caller, body.loginName);
    // Only for a sign-in that waits for its code.
    if (!caller.debts.includes("code")) throw lostSession();
    const member = await memberBy(db, caller.userId);
    const channel = body.otpSendType === "email" ? "email" : "sms";
    const contacts = member && codeContacts(service.config, member.account);
    const to = channel === "email" ? contacts?.emailId : contacts?.notificationMobile;
    if (!to || !canSend(service.config, channel))
      throw new Refusal(503, "No message can be sent this way. Please choose the other one.", {
        messageKey: "refusal_noChannel",
      });
    await sendCode(db, caller, { to, channel, languageId: body.languageId ?? caller.languageId });
    return {};
  },
  multifactorAuthenticate: async ({ db, caller, body }) => {
    assertSameLoginName(caller, body.loginName);
    const result = await redeemCode(db, await codeFor(db, caller), body.password);
    if (result === "wrong") throw new Refusal(codeWrong, "This one-time password is not right.");
    if (result === "over") throw new Refusal(codeOver, "This one-time password is no longer valid.");
    await setDebts(db, caller.sessionId, { owesCode: false });
    await proveAddress(db, caller.userId);
    return { responseCode: 200, responseMessage: "Success" };
  },
} satisfies Partial<Handlers<typeof signIn>["restAdminWsUrl"]>;
