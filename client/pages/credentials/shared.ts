export { callOtpService, MailboxCode } from "./mailbox-code";
export { openEntryPage, send, sessionLanguage } from "./requests";

export { asTyped, BackToLogin, fieldMessage, HaveAccount, Step, StepButtons } from "./step";
export { ifKeptHere, openFirstStep, openLaterStep } from "./visitor-page";
