import { showDialog } from "../../../common/screen/dialogs";
import { text } from "../../../common/texts/labels";

/** A notice may carry markup. The sanitizer is loaded for it alone. */
export async function readNotice(message: string): Promise<Node | undefined> {
  if (!message) return undefined;
  const notice = document.createElement("span");
  notice.className = "notice-of-the-day";
  notice.textContent = message;
  if (/[<&]/.test(message)) {
    const { sanitized } = await import("../../../common/texts/markup");
    notice.innerHTML = sanitized(message);
  }
  return notice;
}

/** Says that the report has arrived. Its button starts the screen afresh; closed otherwise, the screen stays. */
export async function showSent(
  noticeOfTheDay: Promise<Node | undefined> | undefined,
  noticeOnOwnLine: boolean,
) {
  const message = document.createElement("div");
  message.append(text("report_thanks", "Thank you for sharing your feedback."));
  // On a slow line the notice may come after the thanks, which do not wait for it.
  void noticeOfTheDay?.then((notice) => {
    if (!notice) return;
    const note = document.createElement("p");
    const title = document.createElement("b");
    title.append(text("report_note", "Note:"));
    note.append(title, noticeOnOwnLine ? document.createElement("br") : " ", notice.cloneNode(true));
    message.append(note);
  });
  const id = "account-modal-error-success";
  if (!(await showDialog({ id, textId: "lblMsgSendErrorSuccess", message, mark: "done" }))) return;
  // A reload would restore the scroll position.
  scrollTo(0, 0);
  location.reload();
}
