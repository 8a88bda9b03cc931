import { confirm, confirmation, showDialog } from "../../common/screen/dialogs";
import { text } from "../../common/texts/labels";

/** Asks before a concern is moved or something is deleted. */
export const askFirst = (id: string, message: string, textId?: string) =>
  confirm({
    ...confirmation(message, id),
    textId,
    titleId: "lblConfirm_msg_TitleEdit",
    buttonIds: { yes: "btnYes", no: "btnNo" },
  });

export const askToRestore = (id: string) => {
  const question = "Do you want to move this incident from Junk to New?";
  return askFirst(id, text("confirmationMsgBulkNewtoJunkRevert", question));
};

/** Says what is missing before something can be sent, and leads to its field. */
export async function remind(message: string, fieldId = "") {
  await showDialog({ id: "Confirm_Alert", textId: "Confirm_AlertMessage", message });
  document.getElementById(fieldId)?.focus();
}

export const showSuccess = (message: string) => showDialog({ id: "message-div", message, mark: "done" });
