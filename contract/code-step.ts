import type { Static } from "@sinclair/typebox";
import type { signedInUser } from "./sign-in";

type Flags = Pick<
  Static<typeof signedInUser>,
  "emailId" | "notificationMobile" | "isOtp" | "isSurvey" | "enableSurvey"
>;

/** The answer to a session that still owes its one-time code. */
export const codeDue = 428;
/** The answers to a wrong code, and to one that has expired or has no attempts left. */
export const codeWrong = 412;
export const codeOver = 410;

/** Mails take their time, and so do people who fill in a form meanwhile. */
export const codeMinutes = 30;

/** The answer to whoever must prove a mailbox, perhaps again. */
export const mailboxUnproved = 403;
/** The answer to a password or mailbox that fits accounts in several organisations. */
export const severalOrganisations = 102;
/** The answer to a proved mailbox whose account has no password of its owner yet. */
export const firstPasswordDue = 103;
/** The answer to whoever comes by an address or name that was changed here: going on leaves the earlier reports behind. */
export const startsAnew = 104;

export const isSurveyDue = (user: Flags) => user.isSurvey === "Y" && user.enableSurvey === "Y";

/**
 * Shared by the pages and the service: if they differed, somebody would be locked out or skip the code.
 * A due survey is shown first and the code asked for afterwards.
 */
export const isCodeDue = (user: Flags) =>
  user.isOtp !== "N" && Boolean(user.emailId || user.notificationMobile);
