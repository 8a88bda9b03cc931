export { offerOwnAccount } from "./steps/existing-account";
export { MailboxCode } from "./steps/mailbox-code";
export { useMailboxStep } from "./steps/mailbox-step";
export { openEntryPage, send, sessionLanguage } from "./steps/requests";
export {
  asTyped,
  BackToLogin,
  CodeOfOther,
  fieldMessage,
  HaveAccount,
  Step,
  StepButtons,
} from "./steps/step";
export { openLaterStep } from "./steps/visitor-page";
