export { knownLanguage } from "./accounts";
export { admit, companyToJoin } from "./admission";
export { hasJustProved, hasMailboxProof, requireMailboxProof, spendMailboxProof } from "./mailbox";
export { assertCanMail, postMail } from "./mails";
export {
  acceptedPassword,
  assertOwnIdentityServer,
  hashNewPassword,
  makeExpiredPassword,
  setPassword,
} from "./passwords";
export { formOfLink, openRegistration, registerByMail } from "./registration-by-mail";
