/*
 * Finds an invite by its typed code, judges whether it can still be used, and counts its uses.
 * `validInviteOf` and `validInvite` differ only in how they turn a code down: with undefined or
 * with a refusal. Call `takeUse` in the transaction that makes the member, so that a failure gives
 * the use back.
 */
import { and, eq, lt, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { todayIn } from "../core/days";
import { Refusal } from "../core/refusal";
import { client, inviteCode, project } from "../tables/clients";
import { userType } from "../tables/people";

export const valid = 0;
/**
 * These numbers leave the service as the code of the refusal.
 */
const [expired, usedUp, invalid] = [1, 2, -1] as const;
type Status = typeof valid | typeof expired | typeof usedUp | typeof invalid;

/**
 * Forgives how a code is typed: "ab-12 cd" is looked up as "AB12CD". Stored codes must therefore
 * consist of capitals and digits only.
 */
export async function findInvite(db: Db, typed: string) {
  const [found] = await db
    .select({ code: inviteCode, project, client, userType })
    .from(inviteCode)
    .innerJoin(project, eq(project.id, inviteCode.projectId))
    .innerJoin(client, eq(client.id, project.clientId))
    .innerJoin(userType, eq(userType.code, inviteCode.userTypeCode))
    .where(
      eq(
        inviteCode.code,
        typed
          .normalize("NFKC")
          .toUpperCase()
          .replace(/[^A-Z\d]/g, ""),
      ),
    );
  return found;
}
type Invite = NonNullable<Awaited<ReturnType<typeof findInvite>>>;

export function statusOf(invite: Invite | undefined): Status {
  if (!invite?.code.active || !invite.project.active || !invite.client.active) return invalid;
  // The last day still counts, by the calendar of the project's time zone.
  if (invite.code.expiresOn < todayIn(invite.project.timeZone)) return expired;
  // With `maxUses` 3, a code used twice is valid and one used three times is used up.
  return invite.code.uses < invite.code.maxUses ? valid : usedUp;
}

/** Pages know the refusal of a code by this message. */
const codeRefused = (status: Status) => new Refusal(status, "InviteCode");

export async function validInviteOf(db: Db, typed: string) {
  const invite = await findInvite(db, typed);
  return statusOf(invite) === valid ? invite : undefined;
}

export async function validInvite(db: Db, typed: string): Promise<Invite> {
  const invite = await findInvite(db, typed);
  const status = statusOf(invite);
  if (!invite || status !== valid) throw codeRefused(status);
  return invite;
}

/** The update decides: of those who register at once, only as many pass as there are uses left. */
export async function takeUse(tx: Db, typed: string): Promise<Invite> {
  const invite = await validInvite(tx, typed);
  const taken = await tx
    .update(inviteCode)
    .set({ uses: sql`${inviteCode.uses} + 1` })
    .where(and(eq(inviteCode.id, invite.code.id), lt(inviteCode.uses, inviteCode.maxUses)))
    .returning({ id: inviteCode.id });
  // Somebody else took the last use after the check above.
  if (taken.length === 0) throw codeRefused(usedUp);
  return invite;
}
