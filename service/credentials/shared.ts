export { knownLanguage, validMailbox } from "./accounts";
export { hasMailboxProof, mailboxNotProved, spendMailboxProof } from "./mailbox";
export { assertCanMail, postMail } from "./mails";
export {
  assertOwnIdentityServer,
  hashNewPassword,
  mailExpiredPassword,
  setExpiredPassword,
  setPassword,
} from "./passwords";
