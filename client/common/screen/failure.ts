import { RequestFailed } from "../request";
import { text, textUnlessEnglish } from "../texts/labels";
import { confirm, onShowMsgDialog } from "./dialogs";

/** Firefox breaks off a page's loads as soon as it is being left. */
let leftAt = Number.NEGATIVE_INFINITY;
globalThis.window?.addEventListener("beforeunload", ({ timeStamp }) => {
  leftAt = timeStamp;
});

/** A part of the page may be gone after an upgrade, and the phone application has no button to load a page again. */
async function offerReload(title: string) {
  const message = text("failure_page", "Something went wrong on this page. Please load it again.");
  const [yes, no] = [text("default_refresh", "Refresh"), text("default_cancel", "Cancel")];
  const ids = { id: "responseModel", textId: "responseMsgDisplay", titleId: "responseHeaderMsg" };
  if (await confirm({ ...ids, title, message, yes, no })) location.reload();
}

/** Shows an error that no screen has handled. */
export function showFailure(error: unknown) {
  if (error instanceof DOMException && error.name === "AbortError") return;
  if (performance.now() - leftAt < 1000) return;
  console.error(error);
  const failure = textUnlessEnglish("default_error", "Error");
  if (!(error instanceof RequestFailed)) {
    // Browsers refuse to read a file that was edited after it was chosen.
    if (!(error instanceof DOMException && error.name === "NotReadableError"))
      return void offerReload(failure);
    const message = text("failure_file", "The file has changed or cannot be read. Please choose it again.");
    return void onShowMsgDialog(message, "", failure);
  }
  const lines = [
    `${text("failure_address", "Access Url")} ${error.url}`,
    `${failure} ${error.reason}`,
    error.reference && `${text("failure_reference", "Reference")} ${error.reference}`,
  ];
  void onShowMsgDialog(lines.filter(Boolean).join("\n"), "", failure);
}
