/*
 * Sends the requests of these pages and opens their dialogs. `send` makes one call, inside
 * `whileBusy` unless it is to run in the background, and turns a failed request into a dialog and
 * `undefined`. Callers can therefore stop at `undefined` without a message of their own. The
 * dialog openers come from one builder and differ only in their element ids.
 */
import type { Answer, Name, Request, Root } from "../../../../contract/subjects";
import { topPage } from "../../../common/navigation/top-page";
import { callRestWebService, RequestFailed } from "../../../common/request";
import { leaveFor, whileBusy } from "../../../common/screen/busy";
import { confirmation, showDialog, showLostNetwork } from "../../../common/screen/dialogs";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";

export const sessionLanguage = () => session.get("sessionLanguageId") ?? "1";

interface Options {
  /** Leaves the page usable, for what is asked while the person goes on typing. */
  inBackground?: boolean;
}

/** Asks the service without token headers. Gives nothing when the exchange broke down, after showing why: the form stays. */
export async function send<R extends Root, N extends Name<R>>(
  root: R,
  name: N,
  body: Request<R, N>,
  { inBackground }: Options = {},
): Promise<Answer<R, N> | undefined> {
  const exchange = () =>
    callRestWebService(root, name, body, { anonymous: true, once: !inBackground, onLoss: "stay" });
  try {
    // Without this `await`, a rejection would go straight to the caller and the `catch` below
    // would not see it.
    return await (inBackground ? exchange() : whileBusy(exchange));
  } catch (error) {
    // Other errors are thrown on, so that a programming mistake is not shown as a lost network.
    if (!(error instanceof RequestFailed)) throw error;
    showLostNetwork("stay", error);
  }
}

type Mark = "done" | "alert";

/**
 * Takes the element ids first and the message later; a message counts as an "alert" unless the
 * caller passes "done".
 */
const dialog =
  (id: string, textId: string) =>
  (message: string, mark: Mark = "alert", hint?: string) =>
    showDialog({ id, textId, message, mark, hint });

export const showMessage = dialog("msgDialog", "lblMsgSend");
export const showResult = dialog("account-modal", "lblMsgSend");
export const showAlert = dialog("Error_Alert", "errorAlertMessage");
export const showNotice = dialog("Confirm_Alert", "Confirm_AlertMessage");

export const registrationQuestion = () => ({
  ...confirmation(text("registerConfirm", "Do you want to register this user?"), "Confirm_msg_Register"),
  titleId: "lblConfirm_msg_Title_Register",
  textId: "confirmMsg_Register",
  buttonIds: { yes: "lblModelConfirm_AlertYes_Register", no: "lblModelConfirm_AlertNo_Register" },
});

export const openEntryPage = () => leaveFor(topPage("index"));

/** Leaves a message on the screen for so long. */
export const openEntryPageAfter = (milliseconds: number) => void setTimeout(openEntryPage, milliseconds);
