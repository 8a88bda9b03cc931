/*
 * Signs people in by password, by a token from the HR portal or by a social network's access
 * token. Each handler first settles which account is meant, then hands the member to logIn
 * together with the reply, and logIn's result makes up the answer. Failures leave as thrown
 * refusals, except that a password fitting several organisations is answered normally, with the
 * choices.
 */
import { severalOrganisations } from "../../contract/code-step";
import { plainAddress } from "../../contract/contact-rules";
import type { signIn } from "../../contract/sign-in";
import { databaseTime } from "../core/database";
import { forLog } from "../core/for-log";
import { lostSession, Refusal } from "../core/refusal";
import { assertOwnIdentityServer } from "../credentials/shared";
import { accountsNamed, hasProved } from "../identity/named-accounts";
import { checkPassword } from "../identity/passwords";
import { refuseSignIn } from "../identity/refusals";
import type { Handlers } from "../requests/endpoints";
import { memberOfIdentity } from "./identities";
import { logIn } from "./login";
import { portalAddress, readPortalToken, socialAddress } from "./portal-and-social";
import { memberBy, sessionOfToken } from "./queries";

/** Sign-ins that bypass the identity server. */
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
    // From here on the outcome is "right", so accountId and checkedAt may be read.
    if (checked.outcome !== "right") throw refuseSignIn(checked.outcome);
    const member = await memberBy(db, checked.accountId);
    return logIn(db, service.config, reply, member, { provedAt: checked.checkedAt });
  },
  authenticateWithHcm: async ({ db, body, reply, service }) => {
    const token = await readPortalToken(service.config, body.hcmToken);
    // Pages use the message as a key into the directory's error texts.
    if (!token) throw new Refusal(200, "other");
    // This has to precede any use of the token's fields, since an expired token arrives as a bare
    // string.
    if (token === "expired") throw lostSession();
    // The token stays in the browser's history, so it may be reused only for a minute, to retry a lost answer.
    const before = await sessionOfToken(db, token.tokenId);
    // A first use finds no session and passes. A session opened 59 seconds ago passes too, one
    // opened 61 seconds ago does not. The present time comes from the database, so servers with
    // differing clocks agree on it.
    if (before && (await databaseTime(db)).getTime() - before.openedAt.getTime() > 60_000)
      throw lostSession();
    const hcmBackUrl = portalAddress(service.config, token.region);
    const { loginName } = token;
    // Lower case in the subject makes "Kim" and "kim" one identity. Unless the page sends exactly
    // true, false is passed on, because memberOfIdentity would otherwise allow a new start by
    // default.
    const member = await memberOfIdentity(db, `hr-portal:${loginName.toLowerCase()}`, [loginName], {
      mayStartAnew: body.mayStartAnew === true,
    });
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
    const claimed = plainAddress(body.socialMediaId).toLowerCase();
    // An absent address is undefined and never equals the claimed text, so it is refused here as
    // well.
    if (address?.toLowerCase() !== claimed) throw refuseSignIn("wrong");
    const [found] = await accountsNamed(db, claimed, hasProved(claimed));
    return logIn(db, service.config, reply, found && (await memberBy(db, found.account.id)));
  },
} satisfies Partial<Handlers<typeof signIn>["restAdminWsUrl"]>;
