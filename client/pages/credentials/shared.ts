export { callOtpService, MailboxCode } from "./mailbox-code";
export { validateEmail } from "./rules";
export { asTyped, BackToLogin, fieldMessage, HaveAccount, Step, StepButtons } from "./step";
export { openFirstStep, openLaterStep } from "./visitor-page";
