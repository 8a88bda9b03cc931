import { textParameter } from "../navigation/address";
import { topPage } from "../navigation/top-page";
import { isMobileDevice, phone } from "../phone";
import { callRestWebService, pauseRequests } from "../request";
import { whileBusy } from "../screen/busy";
import { confirm, onShowMsgDialog, showLostSession } from "../screen/dialogs";
import type { RealmProfile, RealmProfiles } from "../settings";
import { local, session } from "../stores";
import { text } from "../texts/labels";
import { attemptKey, forgetDrafts } from "../typed/drafts";
import { forgetSession, signedInUser, signedOut } from "./user";

const profiles = () => local.read<RealmProfiles>("keyclockServerDetails");

export function getKeyclockRealmDetails(isNorvaleRealm: boolean): RealmProfile {
  const known = profiles();
  if (!known) throw new Error("The settings have not run in this browser.");
  return isNorvaleRealm ? known.norvale : known.consumer;
}

export const getKeycloakRealmDetailsByRealm = (realm: string | null) =>
  getKeyclockRealmDetails(profiles()?.norvale.realm === realm);

/** The claims of a token. The service verifies it; here it is only read. */
export function decodeJwtToken(token: string | null | undefined): Record<string, unknown> | null {
  if (!token) return null;
  try {
    const payload = token.split(".")[1] ?? "";
    const bytes = Uint8Array.from(atob(payload.replaceAll("-", "+").replaceAll("_", "/")), (sign) =>
      sign.charCodeAt(0),
    );
    return JSON.parse(new TextDecoder().decode(bytes));
  } catch (error) {
    console.log("Error decoding JWT token:", error);
    return null;
  }
}

/** True also for a token that is missing, unreadable or without an expiry. */
export function isTokenExpired(): boolean {
  const exp = decodeJwtToken(local.get("jwtToken"))?.exp;
  return typeof exp !== "number" || exp < Math.floor(Date.now() / 1000);
}

export interface Tokens {
  access_token?: string;
  id_token?: string;
}

/** After a sign-in. The realm is needed to sign out again, and the region to return to the HR portal. */
export function keepTokens({ access_token, id_token }: Tokens, { realm, region }: Attempt) {
  forgetTokens();
  local.set("jwtToken", access_token);
  local.set("kcIdToken", id_token);
  local.set("Realm", realm);
  if (region === undefined) return;
  local.set("isHcmLogin", "true");
  local.set("hcmRegion", region);
}

/** A sign-in without the identity server must not go on with an earlier person's token, nor end at the HR portal. */
export const forgetTokens = () => local.remove("jwtToken", "kcIdToken", "Realm", "isHcmLogin", "hcmRegion");

const realmAddress = ({ issuer, realm }: RealmProfile, name: string) =>
  `${issuer}realms/${realm}/protocol/openid-connect/${name}`;

/** Prefix of `state` in the window over the phone application, which redeems the code itself. */
const phoneStatePrefix = "phone-";

/**
 * In that window the entry page only says that the identity server is done. The application does not learn the address
 * of the first page that has loaded there, so this one then loads once more. True when this is that window.
 */
export function returnToApplication(): boolean {
  if (!textParameter("state")?.startsWith(phoneStatePrefix)) return false;
  const loadAgain = () => setTimeout(() => location.replace(`${location.href}&again=1`), 100);
  if (!textParameter("again")) window.addEventListener("load", loadAgain);
  return true;
}

/** Belongs to its tab: others may be at a sign-in, too, and a sign-out there does not end it. */
export interface Attempt {
  realm: string;
  /** What was typed on the entry page. */
  loginName?: string;
  /** The identity server was only asked whether it still knows somebody. */
  isSilent?: boolean;
  /** Of the HR portal that has started it. */
  region?: string;
}
type Started = Attempt & { state: string };

/** Gives the OAuth `state`. Without it, a forged return could sign somebody into an attacker's account. */
function startAttempt(attempt: Attempt, isPhone = false): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  const state =
    (isPhone ? phoneStatePrefix : "") +
    Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
  session.write(attemptKey, { ...attempt, state } satisfies Started);
  return state;
}

/** The sign-in of this tab that ends now. Its code may be used only where the `state` has come back with it. */
export function takeAttempt(state: string | undefined, isPhone: boolean) {
  const attempt = session.read<Started>(attemptKey);
  session.remove(attemptKey);
  const isExpected = state === attempt?.state && state?.startsWith(phoneStatePrefix) === isPhone;
  return attempt && { ...attempt, isExpected };
}

/** The address of a realm's sign-in page. A silent attempt returns at once, also where nobody is signed in there. */
export function authorizationAddress(
  profile: RealmProfile,
  loginName: string,
  { isPhone = false, isSilent = false },
): string {
  const query = Object.entries({
    client_id: profile.clientId,
    redirect_uri: profile.ApplicationUrl,
    response_type: "code",
    response_mode: "query",
    scope: "openid",
    login_hint: loginName,
    // The device may be shared: an open session there must not answer for whoever typed another name.
    prompt: isSilent ? "none" : "login",
    state: startAttempt({ realm: profile.realm, loginName, isSilent }, isPhone),
    // The window over the phone application knows no choice of a language.
    ui_locales: text("lang_meta", "en"),
  });
  return `${realmAddress(profile, "auth")}?${query.map(([key, value]) => `${key}=${encodeURIComponent(value)}`).join("&")}`;
}

/** The authorization URL of a sign-in that the HR portal starts. */
export const portalAuthorizationAddress = (profile: RealmProfile, region: string) =>
  `${realmAddress(profile, "auth")}?response_type=code&client_id=${profile.clientId}&scope=openid&redirect_uri=${profile.ApplicationUrl}&state=${startAttempt({ realm: profile.realm, region })}`;

/** Ends the identity server's session too; it returns to the entry page. */
function logoutKeyclock() {
  const realm = local.get("Realm");
  const idToken = local.get("kcIdToken");
  const profile = profiles() && getKeycloakRealmDetailsByRealm(realm);
  forgetSession();
  if (!profile || !realm || !idToken) return location.assign(topPage("index"));
  const returnTo = encodeURIComponent(profile.post_logout_redirect_uri);
  const address = `${realmAddress(profile, "logout")}?post_logout_redirect_uri=${returnTo}&client_id=${profile.clientId}&id_token_hint=${idToken}`;
  if (!isMobileDevice() || phone().platform === "web") return location.assign(address);
  const openEntryPage = () => location.assign(topPage("index"));
  const onLoaded = (url: string) => {
    if (!url.startsWith(profile.ApplicationUrl)) return;
    // Not before: on another page nobody would close it.
    void window.close().then(openEntryPage);
  };
  const window = phone().openBrowser(
    `${address}&state=${phoneStatePrefix}signed-out`,
    onLoaded,
    openEntryPage,
  );
}

function hrPortalAddress(): string {
  const { Hcm_post_logout_redirect_uri_apac: apac = "", ...portal } = getKeyclockRealmDetails(true);
  const region = local.get("hcmRegion") ?? "";
  if (/^americas?$/.test(region)) return portal.Hcm_post_logout_redirect_uri_america ?? apac;
  if (region === "emea") return portal.Hcm_post_logout_redirect_uri_emea ?? apac;
  return apac;
}

/** Where a sign-out leads somebody who came from the HR portal, by its link or by its start page. */
export function portalToReturnTo(): string | undefined {
  const portal = session.read<string>("hcmBackUrl");
  if (portal) return portal + encodeURIComponent(session.get("hcmToken") ?? "");
  return local.get("isHcmLogin") === "true" ? hrPortalAddress() : undefined;
}

/** Signs out and returns to the HR portal. */
async function leaveForPortal(address: string) {
  pauseRequests();
  await closeSession().catch(console.log);
  closePage();
  forgetSession();
  location.assign(address);
}

/** Closes the server session, which the cookie would keep open for the next user. */
function closeSession() {
  const { sessionId = 0, userId = 0 } = signedInUser() ?? {};
  const sessionBean = { sessionId, logouttype: "1", userSessionInfo: { userId } };
  const options = { onLoss: "silent", signal: AbortSignal.timeout(10_000), ignoresPause: true } as const;
  return whileBusy(() => callRestWebService("restAdminWsUrl", "updateSession", { sessionBean }, options));
}

/** The page lives on until the next one has loaded, so its screen is taken down before the user is forgotten. */
function closePage() {
  signedOut.emit();
  session.clear();
}

/** Signs out from any inner page. */
export async function logout() {
  session.set("toolTipShowFlag", "false");
  session.set("toolTipShowFlagOnAdminView", "false");
  const portal = portalToReturnTo();
  if (portal) return leaveForPortal(portal);
  if (!(await confirm(text("logout_confirm", "Are you sure you want to Logout?")))) return;
  forgetDrafts();
  // Requests still under way would meet the closed session and report it as timed out.
  const resumeRequests = pauseRequests();
  const answer = await closeSession().catch(() => undefined);
  // An already expired session is cleared too.
  if (answer && ![100, 401].includes(Number(answer.responseCode))) {
    resumeRequests();
    return void onShowMsgDialog(answer.responseMessage);
  }
  // Nobody stays to see whether the service could be told, so this browser forgets the person in any case.
  if (!answer) void showLostSession("leave");
  closePage();
  return answer ? logoutKeyclock() : forgetSession();
}
