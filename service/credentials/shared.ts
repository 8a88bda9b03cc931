export { accountAt, awaits, knownLanguage, openAdded } from "./accounts";
export { hasJustProved, hasMailboxProof, requireMailboxProof, spendMailboxProof } from "./mailbox";
export { assertCanMail, postMail } from "./mails";
export { assertOwnIdentityServer, hashNewPassword, setExpiredPassword } from "./passwords";
export { registerByMail } from "./registration-by-mail";
