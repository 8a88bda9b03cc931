import type { Static } from "@sinclair/typebox";
import type { signedInUser } from "./sign-in";

type Flags = Pick<
  Static<typeof signedInUser>,
  "emailId" | "notificationMobile" | "isOtp" | "isSurvey" | "enableSurvey"
>;

/** The answer to a session that still owes its one-time code. */
export const codeDue = 428;
/** What is told of a code that was typed in: it is another one, or it can no longer be used. */
export const codeWrong = 412;
export const codeOver = 410;

export const isSurveyDue = (user: Flags) => user.isSurvey === "Y" && user.enableSurvey === "Y";

/**
 * Pages send people to the code step by this rule, and by the same one the service shows them nothing before
 * it: where the two differ, somebody is locked out or walks past it.
 */
export const isCodeDue = (user: Flags) =>
  user.isOtp !== "N" && Boolean(user.emailId || user.notificationMobile) && !isSurveyDue(user);
