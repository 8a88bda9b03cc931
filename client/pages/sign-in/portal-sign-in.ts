import { textParameter } from "../../common/address";
import { leaveFor, whileBusy } from "../../common/busy";
import { showDialog } from "../../common/dialogs";
import { text } from "../../common/labels";
import { session } from "../../common/stores";
import { askService, type LoginAnswer, routeLoginAnswer, showLoginResult, type WayIn } from "./login-answer";

/** Whom the HR portal knows and this service does not: the only way on is back. */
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
export async function signInFromPortal(way: Pick<WayIn, "languageId" | "land" | "isOlder">) {
  const hcmToken = textParameter("Auth");
  if (!hcmToken) return;
  session.set("hcmToken", hcmToken);

  const refused = ({ responseCode, responseMessage, hcmBackUrl }: LoginAnswer) => {
    const code = Number(responseCode);
    if (code === 297 && hcmBackUrl) void returnToPortal(hcmBackUrl, hcmToken);
    // A token that cannot be read is told in the words of the directory.
    else if (code === 200) void showLoginResult({ responseCode: 1003, responseMessage });
    else return false;
    return true;
  };
  await whileBusy(async () => {
    const answer = await askService("authenticateWithHcm", { hcmToken });
    if (!answer) return;
    // The token has done its work: it shall not stay in the address for whoever sits here next.
    history.replaceState(null, "", location.pathname);
    await routeLoginAnswer(answer, {
      ...way,
      loginName: answer.user?.loginName ?? "",
      open: leaveFor,
      forcesPasswordChange: true,
      opensSurvey: true,
      refused,
    });
  });
}
