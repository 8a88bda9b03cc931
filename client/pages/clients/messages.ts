import { asOperation } from "../../common/request/answer-texts";
import { showDialog } from "../../common/screen/dialogs";

export const root = "restAdminWsUrl";

export const dialogBoxDisplay = (message: string, code = 0, id = "account-modal") =>
  showDialog({ id, textId: "lblMsgSend", message, mark: code === 100 ? "done" : "alert" });

/** Shows the outcome of a save in the dialog of these screens. */
export const saveOptions = (operation: string, dialogId?: string) => ({
  ...asOperation(operation),
  notify: (message: string) => dialogBoxDisplay(message, 0, dialogId),
});
