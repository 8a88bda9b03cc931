import { and, eq, inArray, isNull, ne, type SQLWrapper, sql } from "drizzle-orm";
import { type Db, single } from "../core/database";
import { account } from "../tables/people";
import { loginSession } from "../tables/sign-in";

/** Ends the open sessions of these people, after a new password or a deactivation. */
export async function closeSessions(db: Db, accountIds: number[] | SQLWrapper, exceptSessionId?: number) {
  // Not `now()`, which is when the transaction began: a password that was right since then must not open a session.
  await db
    .update(account)
    .set({ sessionsClosedAt: sql`clock_timestamp()` })
    .where(inArray(account.id, accountIds));
  await db
    .update(loginSession)
    .set({ closedAt: new Date() })
    .where(
      and(
        inArray(loginSession.accountId, accountIds),
        isNull(loginSession.closedAt),
        exceptSessionId ? ne(loginSession.id, exceptSessionId) : undefined,
      ),
    );
}

/**
 * Whether a recovery, a new password or a deactivation came after this moment: what a password was right for before is
 * void. With "update", nobody else changes the account until the transaction ends. A change that lies in the future was made
 * before the clock was set back: it counts as past, or nobody could sign in until then.
 */
export async function isClosedSince(
  tx: Db,
  accountId: number,
  moment: Date | undefined,
  lock: "share" | "update",
) {
  const found = await tx
    .select({
      closedAt: account.sessionsClosedAt,
      isAhead: sql<boolean>`${account.sessionsClosedAt} > clock_timestamp()`,
    })
    .from(account)
    .where(eq(account.id, accountId))
    .for(lock);
  const { closedAt, isAhead } = single(found);
  return closedAt !== null && !isAhead && moment !== undefined && moment < closedAt;
}

type Debts = Pick<typeof loginSession.$inferInsert, "owesCode" | "owesPassword" | "owesQuestions">;

export async function setDebts(db: Db, sessionId: number, debts: Debts) {
  await db.update(loginSession).set(debts).where(eq(loginSession.id, sessionId));
}
