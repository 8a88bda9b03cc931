import { and, eq, isNull, sql } from "drizzle-orm";
import { type Db, single } from "../core/database";
import { post } from "../core/outbox";
import { Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { account } from "../tables/people";

/** A condition on `account`: its address is the one that the owner confirmed, or there is none yet. */
export const hasTrustedAddress = sql`(${account.confirmedEmail} is null or lower(${account.confirmedEmail}) = lower(${account.emailId}))`;

/**
 * The first sign-in confirms the address that the account has then. Where it has none, the empty one is noted, or an
 * administrator could add their own later and recover the password of somebody who has reported anonymously.
 */
export async function confirmFirstAddress(db: Db, accountId: number) {
  await db
    .update(account)
    .set({ confirmedEmail: sql`coalesce(${account.emailId}, '')` })
    .where(and(eq(account.id, accountId), isNull(account.confirmedEmail)));
}

/**
 * Gives an account another address, and tells the old one and the confirmed one. Only the owner confirms an address,
 * also an unchanged one. Call it in a transaction; see `isNameConflict`.
 */
export async function changeAddress(
  tx: Db,
  accountId: number,
  address: string,
  by: "owner" | "administrator",
) {
  const emailId = address.trim();
  const before = single(await tx.select().from(account).where(eq(account.id, accountId)).for("update"));
  // Whoever has a password may have used the account before sign-ins confirmed addresses.
  const confirmed = before.confirmedEmail ?? (before.passwordHash ? (before.emailId ?? "") : null);
  await tx
    .update(account)
    .set({ emailId, confirmedEmail: by === "owner" ? emailId : confirmed })
    .where(eq(account.id, accountId));
  if (before.emailId?.toLowerCase() === emailId.toLowerCase()) return;
  await tx
    .update(account)
    .set({ hasUnprovedAddress: by === "owner" })
    .where(eq(account.id, accountId));
  const text = (key: string, english: string) =>
    screenText(tx, before.languageId, key, english, { login: before.loginName, address: emailId });
  const subject = await text("people_addressChanged", "Your e-mail address was changed");
  const body = await text(
    "people_addressChangedMail",
    "The address of your account {login} is now {address}.",
  );
  const recipients = new Set([before.emailId, confirmed].flatMap((known) => known?.toLowerCase() || []));
  for (const recipient of recipients) await post(tx, { channel: "email", recipient, subject, body });
}

/** Call it when the password passes to whoever reads this mailbox. An address that has changed since stays unproved. */
export async function noteProvedAddress(tx: Db, accountId: number, mailbox: string) {
  await tx
    .update(account)
    .set({ hasUnprovedAddress: false })
    .where(and(eq(account.id, accountId), sql`lower(${account.emailId}) = lower(${mailbox})`));
}

export const addressTaken = () =>
  new Refusal(200, "Email Id already exists.", { messageKey: "editaccount_validationemailid" });
