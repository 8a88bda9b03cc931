import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { tryConfirmAddress } from "../identity/proved-address";
import type { TokenClaims } from "../identity/tokens";
import { loginNameOfAddress, type Member, memberBy } from "./queries";

/** The operator's company may sign in at a realm of its own, chosen by the mail domain. The domain grants no right. */
export const isRealmDomain = ({ realmDomains }: Config, address: string) =>
  realmDomains.includes(address.split("@").at(-1)?.toLowerCase() ?? "");

/** In the consumer realm anybody may have registered any name, so the account's address has to agree. */
function mayOpen(
  config: Config,
  realm: string | undefined,
  { verifiedEmail }: TokenClaims,
  { account }: Member,
) {
  const { norvale, consumer } = config.deployment.realms;
  if (realm !== consumer.realm) return true;
  const address = account.confirmedEmail || account.emailId;
  const hasOwnRealm = account.isOperator || isRealmDomain(config, account.emailId ?? "");
  if (hasOwnRealm && norvale.realm !== consumer.realm) return false;
  return address ? address.trim().toLowerCase() === verifiedEmail : !account.isOperator;
}

/** The first sign-in takes over what the identity server has verified: no code of ours goes to these people. */
async function confirmed(db: Db, { verifiedEmail }: TokenClaims, member: Member) {
  const { id, emailId, confirmedEmail } = member.account;
  if (confirmedEmail === null && verifiedEmail && emailId?.trim().toLowerCase() === verifiedEmail)
    await tryConfirmAddress(db, id, verifiedEmail);
  return member;
}

/** Whom another identity server has signed in: the account of that name, or of the address that it has verified. */
export async function memberOfToken(db: Db, config: Config, realm: string | undefined, claims: TokenClaims) {
  const isTheirs = (member?: Member): member is Member =>
    member !== undefined && mayOpen(config, realm, claims, member);
  const named = await memberBy(db, { loginName: claims.loginName });
  if (isTheirs(named)) return confirmed(db, claims, named);
  const loginName =
    claims.verifiedEmail && (await loginNameOfAddress(db, claims.verifiedEmail, { orInvited: true }));
  const addressed = loginName ? await memberBy(db, { loginName }) : undefined;
  if (isTheirs(addressed)) return confirmed(db, claims, addressed);
  // The same words for an unknown name, or strangers could find out who has an account.
  throw new Refusal(
    403,
    "We found no account for you. Please ask your administrator: your account here needs the same e-mail address as your organization's sign-in, and it must be verified there.",
    { messageKey: "entry_noAccount" },
  );
}
