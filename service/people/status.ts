import { inArray } from "drizzle-orm";
import type { Db } from "../core/database";
import { deleteWaiting } from "../core/outbox";
import { isTaken } from "../identity/named-accounts";
import { closeSessions } from "../identity/sessions";
import { changeOwn } from "../requests/scope";
import { account } from "../tables/people";
import { pushDevice } from "../tables/sign-in";
import type { Member } from "./load-members";

/** Who is invited again on becoming active, since the mail that waited was deleted. */
export const isInvitedAgain = ({ active, provedEmail }: Member) => !active && !provedEmail;

/**
 * The sessions of inactive people are closed for good, or they would revive with the account. Concerns stay. Gives those who
 * stay inactive, since their address belongs to somebody else by now.
 */
export async function setActive(tx: Db, members: Member[], active: boolean) {
  const kept: Member[] = [];
  const accountIds = members.map(({ id }) => id);
  if (!active) await deleteWaiting(tx, accountIds);
  for (const member of members) {
    const { id, clientId, emailId } = member;
    if (active && !member.active && emailId && (await isTaken(tx, emailId, clientId, id))) kept.push(member);
    else await changeOwn(tx, account, member, { active });
  }
  if (active) return kept;
  await closeSessions(tx, accountIds);
  await tx.delete(pushDevice).where(inArray(pushDevice.accountId, accountIds));
  return kept;
}
