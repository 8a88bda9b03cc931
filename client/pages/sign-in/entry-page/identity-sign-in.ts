import { track } from "../../../common/analytics";
import { deployment } from "../../../common/deployment";
import { textParameter } from "../../../common/navigation/address";
import { isMobileDevice, phone } from "../../../common/phone";
import { callRestWebService, makeAPICall } from "../../../common/request";
import { leaveFor, whileBusy } from "../../../common/screen/busy";
import { showError } from "../../../common/screen/dialogs";
import { serviceAddress } from "../../../common/settings";
import { getKeycloakRealmDetailsByRealm, getKeyclockRealmDetails } from "../../../common/signed-in/realms";
import { isApplication, local, session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { initLandingProcess } from "../landing/landing-process";
import { routeLoginAnswer, showFailedExchange } from "../login-answer";
import { decodeJwtToken, forgetTokens, storeTokens, type Tokens } from "../tokens";
import { chosenLanguage } from "../visitor-frame/languages";
import { type Attempt, authorizationAddress, portalAuthorizationAddress, takeAttempt } from "./authorization";

/** Whose realm a name belongs to. A name without a domain, and any doubt, mean the consumer realm. */
async function isNorvaleDomain(name: string): Promise<boolean> {
  const domainName = name.normalize("NFKC").split("@")[1]?.toLowerCase();
  if (!domainName) return false;
  const answer = await makeAPICall<unknown>(serviceAddress("restAdminWsUrl", "is-norvale-domain"), {
    domainName,
  }).catch(() => false);
  return answer === true || answer === 1 || answer === "1";
}

/**
 * Leaves for the identity server. On a phone it opens over this page, which waits for the return. A company's own one may
 * know the person still, and is asked that first.
 */
export async function signInAs(name: string, mayBeSilent = deployment.managesElsewhere) {
  // The page for a forgotten password starts with it.
  session.set("typedName", name);
  const profile = getKeyclockRealmDetails(await whileBusy(() => isNorvaleDomain(name)));
  const isPhone = isMobileDevice() && isApplication;
  const address = authorizationAddress(profile, name, { isPhone, isSilent: mayBeSilent && !isPhone });
  if (!isPhone) return leaveFor(address);
  const window = phone().openBrowser(address, (url) => {
    if (!url.startsWith(profile.ApplicationUrl)) return;
    // Not before: on another page nobody would close it.
    void window.close().then(() => finishSignIn(url.slice(url.indexOf("?"))));
  });
}

/** A start by the HR portal: on to the sign-in page at once. True when the page is being left. */
export function startFromPortal(): boolean {
  const profile = getKeyclockRealmDetails(true);
  local.set("hcmUrl", profile.Hcm_post_logout_redirect_uri_apac);
  if (textParameter("realm") !== "norvale") return false;
  location.assign(portalAuthorizationAddress(profile, textParameter("region") ?? ""));
  return true;
}

async function exchangeCode(state: string, code: string, attempt: Attempt): Promise<string> {
  const { realm, loginName, isSilent } = attempt;
  const { ApplicationUrl: applicationRedirectUrl } = getKeycloakRealmDetailsByRealm(realm);
  const request = { state, code, realm, applicationRedirectUrl, ...(isSilent && { loginName }) };
  const tokens = await makeAPICall<Tokens>(serviceAddress("restAdminWsUrl", "get-kc-token"), request);
  const name = decodeJwtToken(tokens.access_token)?.preferred_username;
  if (typeof name !== "string") throw new Error("The access token names nobody.");
  storeTokens(tokens, attempt);
  return name;
}

/**
 * The return from the identity server: trades the code for tokens and asks who this is. Where that fails, it gives the name
 * that was typed.
 */
export async function finishSignIn(query: string) {
  const session = textParameter("session_state", query);
  const code = textParameter("code", query);
  if (!textParameter("error", query) && !(session && code)) return;
  const attempt = takeAttempt(textParameter("state", query));
  // A reload would send the used code again.
  history.replaceState(null, "", location.pathname);
  return whileBusy(async () => {
    const isExpected = attempt?.isExpected;
    const name =
      isExpected && session && code && (await exchangeCode(session, code, attempt).catch(() => undefined));
    if (name) {
      await authenticateByUsername(name);
      return attempt?.loginName;
    }
    // The identity server knows nobody any more, or somebody else.
    if (isExpected && attempt.isSilent) return signInAs(attempt.loginName ?? "", false);
    void showError(text("entry_signInFailed", "The sign-in could not be completed. Please try again."));
    return attempt?.loginName;
  });
}

/** Goes on in another tab of a browser where somebody is signed in. */
export async function continueSession() {
  const asked = callRestWebService("restAdminWsUrl", "continueSession", {}, { onLoss: "silent" });
  const answer = await asked.catch(() => undefined);
  if (!answer?.user) return;
  await routeLoginAnswer(answer, { land: () => initLandingProcess({ goesOn: true }) });
}

async function authenticateByUsername(loginName: string) {
  const answer = await callRestWebService("restAdminWsUrl", "authenticateByUsername", {
    loginName,
    languageId: chosenLanguage(),
  }).catch((error) => {
    track("loginFailedAPI");
    showFailedExchange(error);
  });
  // Somebody who is signed in here in another tab goes on, and can sign out.
  if (!answer?.user) forgetTokens();
  if (!answer) return;
  await routeLoginAnswer(answer, { isTracked: true, land: initLandingProcess });
}
