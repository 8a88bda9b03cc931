import "./dialogs.css";
import { topPage } from "../navigation/top-page";
import { type Breakdown, getMessageNetwokErrorCommon } from "../phone/network";
import { isSignedInAgain, outdatePages } from "../signed-in/across-tabs";
import { signedInUser } from "../signed-in/user";
import { text } from "../texts/labels";
import { shownDrafts } from "../typed/drafts";
import { element } from "./element";

interface Dialog {
  /** Pages and tests find the dialog and its text by these. */
  id: string;
  textId?: string;
  titleId?: string;
  /** By the answer that the button gives. */
  buttonIds?: Record<string, string>;
  title?: string;
  message: string | Node;
  /** A line below the message that says what to do next. */
  hint?: string;
  /** The icon before the message. */
  mark?: "done" | "alert";
  /** Label of each button by the answer that it gives. The last one is the main one. */
  buttons?: Record<string, string>;
  /** Only its own buttons close it: neither Escape nor a click beside it. */
  persistent?: boolean;
  /** It closes by itself after so many milliseconds. */
  closeAfter?: number;
}

/** After a click Chromium returns the focus to a field without its caret: what is typed next would be lost. */
function restoreCaret() {
  const field = document.activeElement;
  if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return;
  field.blur();
  field.focus({ preventScroll: true });
}

/**
 * Shows a message and returns the pressed button, or "" when dismissed. Uses the native dialog, so it works
 * without React.
 */
export function showDialog({
  id,
  textId,
  titleId = `${id}-title`,
  buttonIds,
  title,
  message,
  hint,
  mark,
  buttons,
  persistent,
  closeAfter,
}: Dialog): Promise<string> {
  document.getElementById(id)?.remove();
  const dialog = element("dialog", { id, className: "message-dialog" });
  const form = element("form", { method: "dialog" });
  if (title) {
    form.append(element("h2", { textContent: title, id: titleId }));
  }
  if (mark) form.append(element("span", { className: `dialog-mark ${mark}-mark`, ariaHidden: "true" }));
  const content = element(typeof message === "string" ? "p" : "div", { id: textId ?? `${id}-text` });
  content.append(message);
  form.append(content);
  if (hint) form.append(element("p", { id: `${id}-hint`, className: "dialog-hint", textContent: hint }));
  dialog.setAttribute("aria-labelledby", title ? titleId : content.id);
  dialog.setAttribute("aria-describedby", `${content.id} ${id}-hint`);
  const row = element("div", { className: "message-dialog-buttons" });
  const choices = Object.entries(buttons ?? { ok: text("default_ok", "OK") });
  for (const [i, [value, label]] of choices.entries()) {
    const button = element("button", { value, textContent: label, autofocus: i === choices.length - 1 });
    if (buttonIds?.[value]) button.id = buttonIds[value];
    row.append(button);
  }
  form.append(row);
  dialog.append(form);
  document.body.append(dialog);
  if (persistent) dialog.addEventListener("cancel", (event) => event.preventDefault());
  // A message stays until it was read: impatient taps on "Send" would close it.
  else if (buttons)
    dialog.addEventListener("click", (event) => {
      if (event.target === dialog) dialog.close("");
    });
  return new Promise((resolve) => {
    dialog.addEventListener("close", () => {
      dialog.remove();
      restoreCaret();
      resolve(dialog.returnValue);
    });
    dialog.showModal();
    // Browsers scroll to the focused button, which lies below a long message. Safari does so a moment later.
    requestAnimationFrame(() => dialog.scrollTo(0, 0));
    if (closeAfter) setTimeout(() => dialog.close(""), closeAfter);
  });
}

/** The common message dialog: a result or a refusal, as plain text. The result code stays hidden. */
export function onShowMsgDialog(message: string, code: string | number = "", header?: string) {
  const title = header ?? text("default_message", "Message");
  const closed = showDialog({
    id: "responseModel",
    textId: "responseMsgDisplay",
    titleId: "responseHeaderMsg",
    title,
    message,
    persistent: true,
  });
  const hiddenCode = element("input", { id: "responseCodeValue", type: "hidden", value: String(code) });
  document.getElementById("responseModel")?.append(hiddenCode);
  return closed;
}

/** Says what is wrong, or what has failed, and leaves the person where they are. */
export const showError = (message: string, hint?: string) =>
  showDialog({ id: "account-modal-error", textId: "lblMsgSendError", mark: "alert", message, hint });

export interface Question
  extends Partial<Pick<Dialog, "id" | "textId" | "titleId" | "buttonIds" | "title" | "hint" | "persistent">> {
  message: string;
  yes?: string;
  no?: string;
}

/** Asks a yes-or-no question. Dismissing it counts as no. */
export async function confirm(question: string | Question): Promise<boolean> {
  const {
    id = "confirmModel",
    yes = text("default_yes", "Yes"),
    no = text("default_no", "No"),
    ...dialog
  }: Question = typeof question === "string" ? { message: question } : question;
  return (await showDialog({ ...dialog, id, buttons: { no, yes } })) === "yes";
}

/** A question under the usual title. */
export const confirmation = (message: string, id = "confirmModel") => ({
  id,
  title: text("default_confirmmessage", "Confirm Message"),
  message,
});

const seconds = (count: number) => new Promise((resolve) => setTimeout(resolve, count * 1000));

/** Opens the entry page. While offline it waits for the network, then reloads this page. */
export async function leave() {
  const entryPage = topPage("index");
  const isReachable = () =>
    fetch(entryPage, { method: "HEAD" }).then(
      // A proxy answers also while the service stands still.
      ({ status }) => status < 500,
      () => false,
    );
  if (await isReachable()) return location.assign(entryPage);
  while (!(await isReachable())) await seconds(3);
  location.reload();
}

const loss = { id: "account-modal-error-common", textId: "lblMsgSendErrorCommon" };

/**
 * The dialog of a lost connection or session. "leave" opens the entry page 2000 ms later, whatever happens
 * to the dialog; "stay" leaves the person where they are, with what they typed.
 */
export function dialogBoxErrorDisplayLoginCommon(message: string, then: "leave" | "stay") {
  const hint = then === "stay" ? text("network_tryAgain", "Nothing is lost. Please try again.") : undefined;
  void showDialog({ ...loss, message, hint });
  if (then === "leave") void seconds(2).then(leave);
}

export const showLostNetwork = (then: "leave" | "stay", breakdown?: Breakdown) =>
  dialogBoxErrorDisplayLoginCommon(getMessageNetwokErrorCommon(breakdown), then);

let lossReport: Element | null = null;

/**
 * Reports an expired session, or why a page has to open anew, and opens the entry page; with "stay", only after the dialog is
 * closed, and not where the person has signed in again in another window. Until then nobody reads the page.
 */
export async function showLostSession(then: "leave" | "stay", reason = "") {
  // Several requests meet it, and a press on a button that is replaced would do nothing.
  if (then === "stay" && lossReport?.isConnected) return;
  outdatePages(signedInUser()?.userId);
  const over = text("session_over", "Your session has timed out");
  const message = reason || over;
  const isKept = then === "stay" && message === over && shownDrafts().some(Boolean);
  const hint = text("session_kept", "What you have written is kept. Please sign in again.");
  const closed = showDialog({ ...loss, message, hint: isKept ? hint : undefined });
  lossReport = document.getElementById(loss.id);
  lossReport?.classList.add("hides-page");
  if (then === "leave") void seconds(2).then(leave);
  await closed;
  if (then === "stay" && isSignedInAgain()) return;
  // Offline, an empty page would stay until the network is back.
  if (navigator.onLine) document.documentElement.classList.add("left");
  if (then === "stay") location.assign(topPage("index"));
}
