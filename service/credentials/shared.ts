export { knownLanguage } from "./accounts";
export { mailboxNotProved, spendMailboxProof } from "./mailbox";
export { assertCanMail, postMail } from "./mails";
export { hashNewPassword, mailExpiredPassword, setExpiredPassword } from "./passwords";
