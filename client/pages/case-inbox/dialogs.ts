import { showDialog } from "../../common/dialogs";
import { text } from "../../common/labels";

/** Asks before a concern is moved or something is deleted. */
export async function askFirst(id: string, message: string, textId?: string): Promise<boolean> {
  const buttons = { no: text("inbox_no", "No"), yes: text("default_btnyes", "Yes") };
  const title = text("default_confirmmessage", "Confirm Message");
  return (await showDialog({ id, textId, title, message, buttons })) === "yes";
}

/** Says what is missing before something can be sent, and leads to its field. */
export async function remind(message: string, fieldId = "") {
  await showDialog({ id: "Confirm_Alert", textId: "Confirm_AlertMessage", message });
  document.getElementById(fieldId)?.focus();
}

export const tellSuccess = (message: string) => showDialog({ id: "message-div", message, mark: "done" });
