export { MailboxCode } from "./mailbox-code";
export { useMailboxStep } from "./mailbox-step";
export { offerOwnAccount } from "./own-account";
export { openEntryPage, send, sessionLanguage } from "./requests";

export { asTyped, BackToLogin, fieldMessage, HaveAccount, Step, StepButtons } from "./step";
export { ifKeptHere, openFirstStep, openLaterStep } from "./visitor-page";
