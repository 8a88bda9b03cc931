import { codeDue } from "../../contract/code-step";
import { withValues } from "./text";

interface More {
  /** The label key of the translated message. */
  messageKey?: string;
  /** For the "{name}"s in the message. */
  messageValues?: Record<string, string | number>;
  [field: string]: unknown;
}

/** An expected refusal. Pages show its message; it is not logged as an error. */
export class Refusal extends Error {
  constructor(
    readonly code: number,
    message: string,
    readonly more: More = {},
    /** With a `cause`, in words, our side is at fault, and that is logged. */
    options?: ErrorOptions,
  ) {
    super(withValues(message, more.messageValues), options);
  }
}

/** For what somebody has typed or chosen. The reason is shown as it is. */
export const badInput = (reason: string) => new Refusal(400, reason);

export const lostSession = () =>
  new Refusal(401, "Your session has timed out", { messageKey: "session_over" });
/** Any page that gets this code opens the one-time code step. */
export const codeIsDue = () => new Refusal(codeDue, "Please enter your one-time password first.");
/** Also used for other people's records, so that their existence is not revealed. */
export const notFound = () =>
  new Refusal(404, "This entry does not exist or is not open to you.", { messageKey: "refusal_notFound" });
export const notAllowed = () =>
  new Refusal(403, "You have no permission to do this.", { messageKey: "refusal_notAllowed" });

export const notTranslated = () =>
  new Refusal(502, "This text could not be translated.", { messageKey: "refusal_untranslated" });
