/*
 * Changes passwords and stores security answers, for people with a session and for those who can
 * only prove themselves by name and old password. Both kinds of password change end in
 * `changePassword`, which has the old password checked first and then writes password, answers and
 * session debts in one transaction. A session owes a new password or answers until its debts are
 * lifted, and that happens only for a session of the account that was changed.
 */
import { and, eq } from "drizzle-orm";
import { isAddress } from "../../contract/contact-rules";
import { single } from "../core/database";
import { Refusal } from "../core/refusal";
import { accountsNamed } from "../identity/named-accounts";
import { checkPassword } from "../identity/passwords";
import { refuseSignIn } from "../identity/refusals";
import { isClosedSince, setDebts } from "../identity/sessions";
import { assertSameLoginName, assertSamePerson, findSession } from "../requests/caller";
import type { PublicCall } from "../requests/endpoints";
import { account } from "../tables/people";
import type { AdminHandlers } from "./handlers";
import {
  assertOwnIdentityServer,
  hashNewPassword,
  type NewPassword,
  randomPassword,
  setPassword,
} from "./passwords";
import { type Answers, hashAnswers, questionList, storeAnswers } from "./questions";

type Login = { loginName: string; oldPassword: string };

/** The account that name and password prove. A wrong try counts towards the lock of the sign-in. */
async function provedByPassword({ db, body, request, service }: PublicCall<Login>, unknownNameCode = 297) {
  assertOwnIdentityServer(service.config);
  // These endpoints are public, so there may be no session at all.
  const session = await findSession(service, request);
  const wanted = { accountId: session?.userId };
  const checked = await checkPassword(db, request, body.loginName, body.oldPassword, wanted);
  if (checked.outcome === "right") return { ...checked, session };
  // Where name and password fit several accounts, the first of the choices is taken.
  if (checked.outcome === "several") {
    const [{ accountId } = { accountId: 0 }] = checked.choices;
    return { accountId, checkedAt: checked.checkedAt, session };
  }
  if (checked.outcome !== "wrong") throw refuseSignIn(checked.outcome);
  // Only of a plain login name: of an address, only its owner is told.
  const validUser = isAddress(body.loginName) || (await accountsNamed(db, body.loginName)).length > 0;
  // With the default, an unknown plain name gets 297 and `validUser: false`; `changePassword`
  // passes 200 for that case. A known name with a wrong password gives 297 in both.
  throw new Refusal(validUser ? 297 : unknownNameCode, "Invalid Username or Password.", {
    validUser,
    validPassword: false,
  });
}

async function changePassword(
  call: PublicCall<Login & NewPassword & { questionAnswerList?: Answers | null }>,
) {
  const { db, body, service } = call;
  const { accountId, checkedAt, session } = await provedByPassword(call, 200);
  // Compared only after the old password has been proved, so a wrong one is answered as such
  // first.
  if (body.newPassword === body.oldPassword)
    throw new Refusal(400, "New password should not be same as current password.", {
      messageKey: "chngpass_validateoldnewequalerror",
    });
  // Undefined where the session is somebody else's: then no session is spared and no debt is
  // lifted.
  const ownSessionId = session?.userId === accountId ? session.sessionId : undefined;
  // Name and address go along to the hashing, which refuses a password built on them.
  const { loginName, emailId } = single(await db.select().from(account).where(eq(account.id, accountId)));
  const passwordHash = await hashNewPassword(service.config, body, [loginName, emailId]);
  // Hashed before the transaction, like the password, so no row is held meanwhile. Missing or null
  // answers stay unset and are not stored.
  const answers = body.questionAnswerList && (await hashAnswers(body.questionAnswerList));
  await db.transaction(async (tx) => {
    // A recovery of the account meanwhile wins.
    if (await isClosedSince(tx, accountId, checkedAt, "update")) throw refuseSignIn("wrong");
    await setPassword(tx, accountId, passwordHash, { exceptSessionId: ownSessionId });
    if (answers) await storeAnswers(tx, accountId, answers);
    // Without answers the spread adds nothing, and a debt of questions stays as it was.
    if (ownSessionId)
      await setDebts(tx, ownSessionId, { owesPassword: false, ...(answers && { owesQuestions: false }) });
  });
  return {};
}

export const changeHandlers = {
  // Can answer with fixed values, because a wrong password throws before.
  checkUsernameAndOldPasswordMatch: async (call) => {
    await provedByPassword(call);
    return { validUser: true, validPassword: true };
  },
  // Only proposes a password; nothing is stored until it comes back in a change.
  generatePassword: async (call) => {
    await provedByPassword(call);
    return { newPassword: randomPassword() };
  },
  changePasswordOld: changePassword,
  changeAcPwd: ({ caller, ...call }) => {
    const { oldPassword, newPassword, confirmPassword } = call.body;
    // Empty while the page's profile is still on its way.
    if (call.body.loginName.trim()) assertSameLoginName(caller, call.body.loginName);
    // Built anew with the session's login name, so the name in the request never decides whose
    // password changes.
    const body = { loginName: caller.loginName, oldPassword, newPassword, confirmPassword };
    return changePassword({ ...call, body });
  },
  getKBAQuestionList: ({ db, body }) => questionList(db, body.languageId),
  saveUserQueAnswers: async ({ db, caller, body }) => {
    assertSamePerson(caller, body.userId);
    const answers = await hashAnswers(body.questionAnswerList);
    await db.transaction(async (tx) => {
      // Sets the flag only where it is still unset. Of two requests at once, one gets the row back
      // and the other gets none and is refused.
      const first = await tx
        .update(account)
        .set({ hasSecurityQuestions: true })
        .where(and(eq(account.id, caller.userId), eq(account.hasSecurityQuestions, false)))
        .returning({ id: account.id });
      if (first.length === 0)
        throw new Refusal(204, "Your questions are already set. Please sign in again.", {
          messageKey: "credentials_questionsSet",
        });
      await storeAnswers(tx, caller.userId, answers);
      // In the same transaction as the answers, so the debt goes only if they are stored.
      await setDebts(tx, caller.sessionId, { owesQuestions: false });
    });
    return {};
  },
} satisfies AdminHandlers;
