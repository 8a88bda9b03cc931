export { knownLanguage, validMailbox } from "./accounts";
export { hasMailboxProof, mailboxNotProved, spendMailboxProof } from "./mailbox";
export { assertCanMail } from "./mails";
export { assertOwnIdentityServer, mailExpiredPassword, setPassword } from "./passwords";
