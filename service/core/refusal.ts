import { codeDue } from "../../contract/code-step";

interface More {
  /** The label that says the message in other languages. */
  messageKey?: string;
  [field: string]: unknown;
}

/** An ordinary "no". Pages read the code and show the message; nothing is logged as a fault. */
export class Refusal extends Error {
  constructor(
    readonly code: number,
    message: string,
    readonly more: More = {},
  ) {
    super(message);
  }
}

export const lostSession = () =>
  new Refusal(401, "Your session has timed out", { messageKey: "session_over" });
/** Pages know it by this code and open the code step, wherever the person stands. */
export const codeIsDue = () => new Refusal(codeDue, "Please enter your one-time password first.");
/** Also the answer for what exists and belongs to others: a stranger learns nothing from it. */
export const notFound = () =>
  new Refusal(404, "This entry does not exist or is not open to you.", { messageKey: "refusal_notFound" });
export const notAllowed = () =>
  new Refusal(403, "You have no permission to do this.", { messageKey: "refusal_notAllowed" });

export const notTranslated = () =>
  new Refusal(502, "This text could not be translated.", { messageKey: "refusal_untranslated" });
