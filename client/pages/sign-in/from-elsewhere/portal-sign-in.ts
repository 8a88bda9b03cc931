import { startsAnew } from "../../../../contract/code-step";
import type { Request } from "../../../../contract/subjects";
import { textParameter } from "../../../common/navigation/address";
import { topPage } from "../../../common/navigation/top-page";
import { leaveFor, whileBusy } from "../../../common/screen/busy";
import { showDialog } from "../../../common/screen/dialogs";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { askService, type LoginAnswer, routeLoginAnswer, showLoginResult, type WayIn } from "../login-answer";
import { chosenLanguage, languageChosenHere, speakLanguageOf } from "../visitor-frame/languages";

/** For a user of the HR portal who has no account here. */
async function returnToPortal(portal: string, token: string) {
  await showDialog({
    id: "invalidHCMUser",
    textId: "hcmMessage",
    title: text("portal_information", "Information!"),
    message: text("portal_unknownUser", "User does not exist in Quorvane, Kindly Contact HCM Admin."),
    buttons: { close: text("default_close", "Close") },
    persistent: true,
  });
  location.assign(portal + encodeURIComponent(token));
}

/** Asks whose name or address was changed here. True for going on without the earlier reports. */
async function leavesReports() {
  const choice = await showDialog({
    id: "earlier-reports",
    message: text(
      "portal_earlierReports",
      "Your name or address was changed here. To keep your earlier reports, log in with your password. If you go on without them, they can no longer be opened.",
    ),
    hint: text(
      "portal_confirmAddress",
      "After logging in, confirm your address under “{page}”. If you have no password, ask your administrator first.",
      { page: text("default_accountheader", "My Profile") },
    ),
    buttons: {
      anew: text("portal_startAnew", "Go on without them"),
      login: text("login_loginbutton", "Login"),
    },
    persistent: true,
  });
  return choice === "anew";
}

/**
 * People pass the list of languages here. They read what the portal names, else what somebody chose by hand in this browser,
 * else what their account has.
 */
async function speakTo(user: LoginAnswer["user"], named: string | undefined) {
  const languageId = named || languageChosenHere() || user?.languageId;
  if (languageId && String(languageId) !== chosenLanguage()) await speakLanguageOf(languageId);
}

interface Visit {
  land?: WayIn["land"];
  /** Named by the portal's link. */
  languageId?: string;
}

async function signIn(request: Request<"restAdminWsUrl", "authenticateWithHcm">, visit: Visit) {
  const { hcmToken } = request;
  const refused = ({ responseCode, responseMessage, hcmBackUrl }: LoginAnswer) => {
    const code = Number(responseCode);
    if (code === startsAnew) void askFirst();
    else if (code === 297 && hcmBackUrl) void returnToPortal(hcmBackUrl, hcmToken);
    // An unreadable token gets the directory's error messages.
    else if (code === 200) void showLoginResult({ responseCode: 1003, responseMessage });
    else return false;
    return true;
  };
  const askFirst = async () => {
    if (await leavesReports()) return signIn({ hcmToken, mayStartAnew: true }, visit);
    // The token still opens an account, so no step back leads here.
    leaveFor(topPage("index"), "replace");
  };
  await whileBusy(async () => {
    const answer = await askService("authenticateWithHcm", request);
    if (!answer) return;
    if (answer.user) session.set("hcmToken", hcmToken);
    // The token does not belong into the browser's history.
    history.replaceState(null, "", location.pathname);
    // After any other refusal the page stays, and so does its language.
    if (answer.user || [startsAnew, 297].includes(Number(answer.responseCode)))
      await speakTo(answer.user, visit.languageId).catch(() => {});
    await routeLoginAnswer(answer, {
      land: visit.land,
      forcesPasswordChange: true,
      opensSurvey: true,
      refused,
    });
  });
}

/** Signs in whom the HR portal has sent with a token in the address; the token is the credential. */
export async function signInFromPortal(land?: WayIn["land"]) {
  const hcmToken = textParameter("Auth");
  const languageId = /^\d+$/.exec(textParameter("language") ?? "")?.[0];
  if (hcmToken) await signIn({ hcmToken }, { land, languageId });
}
