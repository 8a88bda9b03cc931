import type { Envelope } from "../../../contract/endpoint";
import { trackOutcome } from "../../common/analytics";
import { showDialog } from "../../common/screen/dialogs";
import { type Kind, kinds, type Page } from "./kinds";

/** Stays until it is closed. */
export const showError = (message: string) => showDialog({ id: "Error_Alert", message, mark: "alert" });

export const showNotice = (id: string, message: string, closeAfter: number, isDone = false) =>
  showDialog({ id, message, closeAfter, mark: isDone ? "done" : "alert" });

const noticeTimes: Record<number, number> = { 100: 2000, 204: 2000, 297: 3000, 300: 2000 };

/** The usual answers close by themselves; a breakdown or an unexpected refusal waits to be read. */
export const notifyIn = (kind: Kind) => (message: string, answer?: Envelope) => {
  const closeAfter = answer && noticeTimes[answer.responseCode];
  return closeAfter
    ? showNotice(kinds[kind].alert, message, closeAfter, answer.responseCode === 100)
    : showError(message);
};

export const trackIn = (page: Page, kind: Kind, what: "Load" | "Add") => (answer?: Envelope) => {
  if (page.isMain) trackOutcome(`adminPage${what}${kinds[kind].event}`)(answer);
};
