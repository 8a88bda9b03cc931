/*
 * Shows a result in a dialog with a fixed id, by which closeResult finds it again; without one,
 * nothing happens.
 */
import { showDialog } from "../../common/screen/dialogs";

const id = "message-div";

/** How something on the messages pages went. */
export const showResult = (message: string, mark: "done" | "alert" = "alert") =>
  showDialog({ id, textId: "lblMsgSend", message, mark });

export function closeResult() {
  const dialog = document.getElementById(id);
  if (dialog instanceof HTMLDialogElement) dialog.close();
}
