import { textParameter } from "../../common/address";
import { track } from "../../common/analytics";
import { leaveFor, whileBusy } from "../../common/busy";
import { showLostNetwork } from "../../common/dialogs";
import {
  authorizationAddress,
  decodeJwtToken,
  forgetTokens,
  getKeycloakRealmDetailsByRealm,
  getKeyclockRealmDetails,
  isExpectedReturn,
  portalAuthorizationAddress,
} from "../../common/identity";
import { text } from "../../common/labels";
import { checkConnectionCommon, getMessageNetwokErrorCommon } from "../../common/network";
import { isMobileDevice, phone } from "../../common/phone";
import { callRestWebService, makeAPICall } from "../../common/request";
import { serviceAddress } from "../../common/settings";
import { local, session } from "../../common/stores";
import { initLandingProcess } from "./landing";
import { routeLoginAnswer, showSignInError } from "./login-answer";

/** Whose realm a name belongs to. A name without a domain, and any doubt, mean the consumer realm. */
async function isNorvaleDomain(name: string): Promise<boolean> {
  const domainName = name.split("@")[1]?.toLowerCase();
  if (!domainName) return false;
  const answer = await makeAPICall<unknown>(serviceAddress("restAdminWsUrl", "is-norvale-domain"), {
    domainName,
  }).catch(() => false);
  return answer === true || answer === 1 || answer === "1";
}

/** Leaves for the identity server. On a phone it opens over this page, which waits for the return. */
export async function signInAs(name: string, languageId: () => string) {
  // The page for a forgotten password starts with it.
  session.set("typedName", name);
  // Clear what an earlier sign-in from the HR portal left behind.
  local.remove("isHcmLogin", "hcmRegion");
  const profile = getKeyclockRealmDetails(await whileBusy(() => isNorvaleDomain(name)));
  const isPhone = isMobileDevice() && phone().platform !== "web";
  const address = authorizationAddress(profile, name, isPhone);
  if (!isPhone) return leaveFor(address);
  const window = phone().openBrowser(address, (url) => {
    if (!url.startsWith(profile.ApplicationUrl)) return;
    // Not before: on another page nobody would close it.
    void window.close().then(() => finishSignIn(url.slice(url.indexOf("?")), languageId(), true));
  });
}

/** A start by the HR portal: on to the sign-in page at once. True when the page is being left. */
export function startFromPortal(): boolean {
  const profile = getKeyclockRealmDetails(true);
  local.set("hcmUrl", profile.Hcm_post_logout_redirect_uri_apac);
  if (textParameter("realm") !== "norvale") return false;
  local.set("isHcmLogin", "true");
  local.set("hcmRegion", textParameter("region"));
  local.set("Realm", profile.realm);
  location.assign(portalAuthorizationAddress(profile));
  return true;
}

interface Tokens {
  access_token?: string;
  id_token?: string;
}

async function exchangeCode(state: string, code: string): Promise<string> {
  const realm = String(local.get("Realm"));
  const request = {
    state,
    code,
    realm,
    applicationRedirectUrl: getKeycloakRealmDetailsByRealm(realm).ApplicationUrl,
  };
  const tokens = await makeAPICall<Tokens>(serviceAddress("restAdminWsUrl", "get-kc-token"), request);
  const name = decodeJwtToken(tokens.access_token)?.preferred_username;
  if (typeof name !== "string") throw new Error("The access token names nobody.");
  local.set("jwtToken", tokens.access_token);
  local.set("kcIdToken", tokens.id_token);
  return name;
}

/** The return from the identity server: trades the code for tokens and asks who this is. */
export async function finishSignIn(query: string, languageId: string, isPhone = false): Promise<void> {
  const state = textParameter("session_state", query);
  const code = textParameter("code", query);
  if (!state || !code || !isExpectedReturn(textParameter("state", query), isPhone)) return;
  await whileBusy(async () => {
    const name = await exchangeCode(state, code).catch(() => undefined);
    // Remove the used code, or a reload would send it again.
    history.replaceState(null, "", location.pathname);
    if (name) await authenticateByUsername(name, languageId);
    else
      void showSignInError(
        text("entry_signInFailed", "The sign-in could not be completed. Please try again."),
      );
  });
}

async function authenticateByUsername(loginName: string, languageId: string) {
  if (!checkConnectionCommon()) return showLostNetwork("leave");
  const answer = await callRestWebService("restAdminWsUrl", "authenticateByUsername", {
    loginName,
    languageId,
  }).catch(() => undefined);
  // Somebody who is signed in here in another tab goes on, and can sign out.
  if (!answer?.user) forgetTokens();
  if (!answer) {
    track("loginFailedAPI");
    return void showSignInError(getMessageNetwokErrorCommon());
  }
  await routeLoginAnswer(answer, {
    // The identity server may know this person by another name.
    loginName: answer.user?.loginName ?? loginName,
    languageId,
    isTracked: true,
    open: leaveFor,
    land: initLandingProcess,
  });
}
