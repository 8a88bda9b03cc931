import { showDialog } from "../../common/dialogs";
import { asOperation } from "../../common/request/answer-texts";

export const root = "restAdminWsUrl";

export const dialogBoxDisplay = (message: string, code = 0, id = "account-modal") =>
  showDialog({ id, textId: "lblMsgSend", message, mark: code === 100 ? "done" : "alert" });

/** How the saves of these screens tell what became of them. */
export const telling = (operation: string, dialogId?: string) => ({
  ...asOperation(operation),
  tell: (message: string) => dialogBoxDisplay(message, 0, dialogId),
});
