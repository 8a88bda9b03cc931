import { isQuiteOther } from "../../contract/same-person";
import type { Db } from "../core/database";
import { closeSessions } from "../identity/sessions";
import { changeOwn, ownRow } from "../requests/scope";
import { account } from "../tables/people";
import type { Member } from "./load-members";

/** The name before stays known, unless it was put in by mistake and the right one comes back: see `formerName`. */
export async function rename(tx: Db, member: Pick<Member, "id" | "clientId" | "userName">, userName: string) {
  if (userName === member.userName) return;
  const { formerName, passwordExpiresAt } = await ownRow(tx, account, member.id, member.clientId);
  const isOther = isQuiteOther(userName, member.userName);
  await changeOwn(tx, account, member, {
    userName,
    formerName: formerName === userName ? null : member.userName,
    // A mailbox proves somebody under one name: by now, a successor may read it, and a mailed password that waits there.
    ...(isOther && { provedEmail: null, ...(passwordExpiresAt && { passwordHash: null }) }),
  });
  if (isOther) await closeSessions(tx, [member.id]);
}
