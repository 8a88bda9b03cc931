export { knownLanguage } from "./accounts";
export { mailboxNotProved, spendMailboxProof } from "./mailbox";
export { hasAccountIn, registerByMail } from "./mailed-registration";
export { assertCanMail, postMail } from "./mails";
export {
  assertOwnIdentityServer,
  hashNewPassword,
  mailExpiredPassword,
  setExpiredPassword,
} from "./passwords";
