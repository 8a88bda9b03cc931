import { textParameter } from "../../../common/navigation/address";
import { whileBusy } from "../../../common/screen/busy";
import { showDialog } from "../../../common/screen/dialogs";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { askService, type LoginAnswer, routeLoginAnswer, showLoginResult, type WayIn } from "../login-answer";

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

/** Signs in whom the HR portal has sent with a token in the address; the token is the credential. */
export async function signInFromPortal(land?: WayIn["land"]) {
  const hcmToken = textParameter("Auth");
  if (!hcmToken) return;

  const refused = ({ responseCode, responseMessage, hcmBackUrl }: LoginAnswer) => {
    const code = Number(responseCode);
    if (code === 297 && hcmBackUrl) void returnToPortal(hcmBackUrl, hcmToken);
    // An unreadable token gets the directory's error messages.
    else if (code === 200) void showLoginResult({ responseCode: 1003, responseMessage });
    else return false;
    return true;
  };
  await whileBusy(async () => {
    const answer = await askService("authenticateWithHcm", { hcmToken });
    if (!answer) return;
    session.set("hcmToken", hcmToken);
    // The token does not belong into the browser's history.
    history.replaceState(null, "", location.pathname);
    await routeLoginAnswer(answer, {
      land,
      forcesPasswordChange: true,
      opensSurvey: true,
      refused,
    });
  });
}
