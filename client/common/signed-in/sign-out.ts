import { topPage } from "../navigation/top-page";
import { phone } from "../phone";
import { callRestWebService, pauseRequests } from "../request";
import { whileBusy } from "../screen/busy";
import { confirm, onShowMsgDialog, showLostSession } from "../screen/dialogs";
import { isApplication, local, session } from "../stores";
import { text } from "../texts/labels";
import { hasDrafts } from "../typed/drafts";
import { countOpenPages } from "./open-pages";
import {
  getKeycloakRealmDetailsByRealm,
  getKeyclockRealmDetails,
  phoneStatePrefix,
  realmAddress,
} from "./realms";
import { forgetSession, signedInUser, signedOut } from "./user";

/** Ends the identity server's session too; it returns to the entry page. */
function logoutKeyclock() {
  const realm = local.get("Realm");
  const idToken = local.get("kcIdToken");
  const profile = realm && getKeycloakRealmDetailsByRealm(realm);
  forgetSession();
  if (!profile || !idToken) return location.assign(topPage("index"));
  const returnTo = encodeURIComponent(profile.post_logout_redirect_uri);
  const address = `${realmAddress(profile, "logout")}?post_logout_redirect_uri=${returnTo}&client_id=${profile.clientId}&id_token_hint=${idToken}`;
  if (!isApplication) return location.assign(address);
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

/** Closes the server session, which the cookie would leave open for the next user. */
function closeSession() {
  const { sessionId = 0, userId = 0 } = signedInUser() ?? {};
  const sessionBean = { sessionId, logouttype: "1", userSessionInfo: { userId } };
  const options = { onLoss: "silent", timeout: 10_000, ignoresPause: true } as const;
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
  // It ends the person's other pages too, and each tab knows only what was typed in itself.
  const mayLoseTyped = hasDrafts() || (await countOpenPages()) > 1;
  const hint = mayLoseTyped
    ? text("logout_losesTyped", "What you have typed and not sent will be deleted.")
    : undefined;
  const question = { message: text("logout_confirm", "Are you sure you want to Logout?"), hint };
  if ((hint || !portal) && !(await confirm(question))) return;
  if (portal) return leaveForPortal(portal);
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
