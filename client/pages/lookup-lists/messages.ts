/*
 * Shows the outcome of requests in dialogs, and reports loads and adds to analytics. notifyIn and
 * trackIn take the list first and return a handler for the answer, so callers can hand them on as
 * callbacks.
 */
import type { Envelope } from "../../../contract/endpoint";
import { trackOutcome } from "../../common/analytics";
import { showDialog } from "../../common/screen/dialogs";
import { type Kind, kinds, type Page } from "./kinds";

/** Stays until it is closed. */
export const showError = (message: string) => showDialog({ id: "Error_Alert", message, mark: "alert" });

/** Closes by itself. */
export const showSuccess = (id: string, message: string, closeAfter: number) =>
  showDialog({ id, message, closeAfter, mark: "done" });

/** Waits to be read, in the message dialog of the list. */
export const showRefusal = (kind: Kind, message: string) =>
  showDialog({ id: kinds[kind].alert, message, mark: "alert" });

export const notifyIn = (kind: Kind) => (message: string, answer?: Envelope) => {
  // Without an answer this is NaN, which matches no code and ends in showError.
  const code = Number(answer?.responseCode);
  if (code === 100) return showSuccess(kinds[kind].alert, message, 2000);
  return [204, 297, 300].includes(code) ? showRefusal(kind, message) : showError(message);
};

/**
 * The handler can be passed from any page, since it does nothing outside the main one.
 */
export const trackIn = (page: Page, kind: Kind, what: "Load" | "Add") => (answer?: Envelope) => {
  if (page.isMain) trackOutcome(`adminPage${what}${kinds[kind].event}`)(answer);
};
