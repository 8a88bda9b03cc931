import { randomBytes } from "node:crypto";
import { and, eq, ne, sql } from "drizzle-orm";
import { brokenUniqueConstraint, type Db, single } from "../core/database";
import { nameKey } from "../core/text";
import { account } from "../tables/people";

/** For somebody whose address another account has as its login name without proof. */
export const spareLoginName = (address: string) => `${address}#${randomBytes(3).toString("hex")}`;

/** Whoever has proved an address takes it from the login names of those who have not. */
async function freeLoginName(tx: Db, accountId: number, address: string) {
  await tx
    .update(account)
    .set({ loginName: spareLoginName(address) })
    .where(
      and(
        sql`lower(${account.loginName}) = ${nameKey(address)}`,
        ne(account.id, accountId),
        sql`coalesce(${account.confirmedEmail}, '') = ''`,
      ),
    );
}

/**
 * Records that the owner of an account has read a code, link or password that was mailed to this address. It fails
 * where somebody else has proved it: see `isNameConflict`. Call it in a transaction.
 */
export async function confirmAddress(tx: Db, accountId: number, address: string) {
  const before = single(await tx.select().from(account).where(eq(account.id, accountId)).for("update"));
  await freeLoginName(tx, accountId, address);
  // A first address may have been mistyped, or put in by somebody else: the login name that goes with it is void.
  const isFirst = before.confirmedEmail === null && before.loginName.includes("@");
  await tx
    .update(account)
    .set({
      confirmedEmail: address,
      hasUnprovedAddress: false,
      ...(isFirst && { loginName: address }),
    })
    .where(eq(account.id, accountId));
}

/** As `confirmAddress`, but false where the address is another account's. */
export async function tryConfirmAddress(db: Db, accountId: number, address: string): Promise<boolean> {
  try {
    await db.transaction((tx) => confirmAddress(tx, accountId, address));
    return true;
  } catch (error) {
    if (brokenUniqueConstraint(error)) return false;
    throw error;
  }
}
