import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import type { TokenClaims } from "../identity/tokens";
import { memberOfIdentity } from "./identities";
import type { Member } from "./queries";

/** The operator's company may sign in at a realm of its own, chosen by the mail domain. The domain grants no right. */
export const isRealmDomain = ({ realmDomains }: Config, address: string) =>
  realmDomains.includes(address.split("@").at(-1)?.toLowerCase() ?? "");

/** With two realms, the operator and her company come by their own. */
function isRightRealm(config: Config, realm: string | undefined, { account }: Member) {
  const { norvale, consumer } = config.deployment.realms;
  const hasOwnRealm = account.isOperator || isRealmDomain(config, account.emailId ?? "");
  return realm !== consumer.realm || norvale.realm === consumer.realm || !hasOwnRealm;
}

/**
 * Whom another identity server has signed in. In the consumer realm anybody may have registered any name, so only an address
 * that it has verified counts.
 */
export async function memberOfToken(db: Db, config: Config, realm: string | undefined, claims: TokenClaims) {
  const { subject, verifiedEmail, loginName } = claims;
  const names = [
    verifiedEmail ?? [],
    realm === config.deployment.realms.consumer.realm ? [] : loginName,
  ].flat();
  const mayOpen = (member: Member) => isRightRealm(config, realm, member);
  const found = await memberOfIdentity(db, `${realm}:${subject}`, names, { mayOpen });
  if (found) return found;
  // The same words for an unknown name, or strangers could find out who has an account.
  throw new Refusal(
    403,
    "We found no account for you. Please ask your administrator: your organization's sign-in must have the same e-mail address as your account here, and it must be verified there.",
    { messageKey: "entry_noAccount" },
  );
}
