export { knownLanguage } from "./accounts";
export { mailboxNotProved, spendMailboxProof } from "./mailbox";
export { assertCanMail, postMail } from "./mails";
export {
  assertOwnIdentityServer,
  hashNewPassword,
  mailExpiredPassword,
  setExpiredPassword,
} from "./passwords";
