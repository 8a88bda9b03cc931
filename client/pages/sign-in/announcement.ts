/*
 * Shows a persistent dialog that holds a notice and a countdown, and swaps the countdown for the
 * dialog's button once it reaches zero.
 */
import { showDialog } from "../../common/screen/dialogs";
import { element } from "../../common/screen/element";
import { text } from "../../common/texts/labels";

const readingSeconds = 10;

/** Shows a notice whose button appears after a countdown. No page opens it while there is nothing to announce. */
export function showAnnouncement(notice: string | Node) {
  let left = readingSeconds;
  const timer = element("p", { id: "timer", role: "timer", textContent: String(left) });
  const closed = showDialog({
    id: "announcementModal",
    title: text("entry_announcement", "IMPORTANT TRANSITION NOTICE"),
    message: element("div", {}, notice, timer),
    persistent: true,
  });
  // Looked up only after showDialog has run, since the button belongs to the dialog.
  const button = document.querySelector<HTMLElement>("#announcementModal button");
  if (button) Object.assign(button, { id: "okbtn", hidden: true });
  const countdown = setInterval(() => {
    timer.textContent = String(--left);
    // The first tick turns 10 into 9; the tenth gives 0, which passes this line and stops the
    // interval.
    if (left > 0) return;
    clearInterval(countdown);
    timer.hidden = true;
    if (button) button.hidden = false;
    button?.focus();
  }, 1000);
  return closed;
}
