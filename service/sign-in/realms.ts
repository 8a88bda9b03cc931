import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { countsFor } from "../identity/named-accounts";
import { confirmAddress } from "../identity/proved-address";
import type { TokenClaims } from "../identity/tokens";
import type { Member } from "./queries";
import * as queries from "./queries";

/** The operator's company may sign in at a realm of its own, chosen by the mail domain. The domain grants no right. */
export const isRealmDomain = ({ realmDomains }: Config, address: string) =>
  realmDomains.includes(address.split("@").at(-1)?.toLowerCase() ?? "");

/** With two realms, the operator and her company come by their own. */
function isRightRealm(config: Config, realm: string | undefined, { account }: Member) {
  const { norvale, consumer } = config.deployment.realms;
  const hasOwnRealm = account.isOperator || isRealmDomain(config, account.emailId ?? "");
  return realm !== consumer.realm || norvale.realm === consumer.realm || !hasOwnRealm;
}

/** In the consumer realm anybody may have registered any name, so the account's address has to agree. */
function mayOpen(config: Config, realm: string | undefined, { verifiedEmail }: TokenClaims, member: Member) {
  const { confirmedEmail, emailId, isOperator } = member.account;
  if (!isRightRealm(config, realm, member)) return false;
  if (realm !== config.deployment.realms.consumer.realm) return true;
  // Somebody has been in without proving an address: whatever stands there may be a manager's or a passer-by's.
  if (confirmedEmail === "") return false;
  const address = confirmedEmail ?? emailId;
  return address ? address.trim().toLowerCase() === verifiedEmail : !isOperator;
}

/** The first sign-in takes over what the identity server has verified: no code of ours goes to these people. */
async function confirmed(db: Db, { verifiedEmail }: TokenClaims, member: Member) {
  const { id, emailId, confirmedEmail } = member.account;
  if (confirmedEmail === null && verifiedEmail && emailId?.trim().toLowerCase() === verifiedEmail)
    await db.transaction((tx) => confirmAddress(tx, id, verifiedEmail));
  return member;
}

/**
 * Whom another identity server has signed in: the account that this person has opened before, else that of the same name
 * or of the address that it has verified.
 */
export async function memberOfToken(db: Db, config: Config, realm: string | undefined, claims: TokenClaims) {
  const isTheirs = (member?: Member): member is Member =>
    member !== undefined && mayOpen(config, realm, claims, member);
  const subject = `${realm}:${claims.subject}`;
  const known = await queries.memberOfIdentity(db, subject);
  if (known?.account.active && known.client.active && isRightRealm(config, realm, known)) return known;
  const open = async (member: Member) => {
    await queries.rememberIdentity(db, subject, member.account.id);
    return confirmed(db, claims, member);
  };
  const named = await queries.memberNamed(db, claims.loginName, countsFor.directory);
  if (isTheirs(named)) return open(named);
  const addressed = claims.verifiedEmail
    ? await queries.memberNamed(db, claims.verifiedEmail, countsFor.verified)
    : undefined;
  if (isTheirs(addressed)) return open(addressed);
  // The same words for an unknown name, or strangers could find out who has an account.
  throw new Refusal(
    403,
    "We found no account for you. Please ask your administrator: your account here needs the same e-mail address as your organization's sign-in, and it must be verified there.",
    { messageKey: "entry_noAccount" },
  );
}
