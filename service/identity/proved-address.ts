import { eq } from "drizzle-orm";
import { type Db, single } from "../core/database";
import { account } from "../tables/people";

/** Of an account in use: what somebody else has put in since is not the owner's. */
export const ownersAddress = ({
  confirmedEmail,
  earlierEmail,
  emailId,
}: Pick<typeof account.$inferSelect, "confirmedEmail" | "earlierEmail" | "emailId">) =>
  confirmedEmail || earlierEmail || emailId;

/**
 * Records that the owner of an account has read a code, link or password that was mailed to this address. Call it in a
 * transaction.
 */
export async function confirmAddress(tx: Db, accountId: number, address: string) {
  const before = single(await tx.select().from(account).where(eq(account.id, accountId)).for("update"));
  // A first address may have been mistyped, or put in by somebody else: the login name that goes with it is void.
  const isFirst = before.confirmedEmail === null || (before.isSelfRegistered && !before.confirmedEmail);
  await tx
    .update(account)
    .set({
      confirmedEmail: address,
      earlierEmail: null,
      ...(isFirst && before.loginName.includes("@") && { loginName: address }),
    })
    .where(eq(account.id, accountId));
}
