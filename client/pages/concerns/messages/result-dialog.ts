import { showDialog } from "../../../common/screen/dialogs";

/** How something on the messages pages went. */
export const showResult = (message: string, mark: "done" | "alert" = "alert", closeAfter?: number) =>
  showDialog({ id: "message-div", textId: "lblMsgSend", message, mark, closeAfter });
