import { and, eq, isNull } from "drizzle-orm";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { single } from "../core/database";
import { post } from "../core/outbox";
import { Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { confirmAddress } from "../identity/proved-address";
import { client } from "../tables/clients";
import { account } from "../tables/people";
import { loginSession } from "../tables/sign-in";

type Account = typeof account.$inferSelect;

/**
 * A sign-in that proves no mailbox ends the time in which the first password goes to the address on record: an
 * administrator could put in their own, and read what the person has reported anonymously.
 */
export async function noteSignIn(db: Db, accountId: number) {
  await db
    .update(account)
    .set({ confirmedEmail: "" })
    .where(and(eq(account.id, accountId), isNull(account.confirmedEmail)));
}

/** Tells every address that the account had, also the one that its login name is. */
async function tellOldAddresses(tx: Db, { publicUrl }: Config, before: Account, address: string) {
  const [owner] = await tx.select({ name: client.name }).from(client).where(eq(client.id, before.clientId));
  const link = `${publicUrl}CVoxtrelApp/index`;
  const values = { login: before.loginName, address, client: owner?.name ?? "", link };
  const text = (key: string, english: string) => screenText(tx, before.languageId, key, english, values);
  const subject = await text("people_addressChanged", "Your e-mail address was changed");
  const body = await text(
    "people_addressChangedMail",
    "The address of your account {login} is now {address}.",
  );
  const login = before.loginName.includes("@") ? before.loginName : null;
  const known = [before.emailId, before.confirmedEmail, before.earlierEmail, login].flatMap(
    (one) => one?.toLowerCase() || [],
  );
  const recipients = new Set(known.filter((one) => one !== address.toLowerCase()));
  let areTold = true;
  for (const recipient of recipients) {
    const mail = { channel: "email", recipient, subject, body } as const;
    areTold = (await post(tx, mail, { from: before.clientId })) && areTold;
  }
  return areTold;
}

/** Whoever has never been past the code may wait for somebody to correct a mistyped address. */
const hasBeenIn = async (tx: Db, accountId: number) =>
  (await tx.$count(
    loginSession,
    and(eq(loginSession.accountId, accountId), eq(loginSession.owesCode, false)),
  )) > 0;

const isSame = (before: string | null, address: string) => before?.toLowerCase() === address.toLowerCase();

/**
 * Gives an account another address. It confirms nothing: passwords go on to the one that the owner has proved. Call
 * it in a transaction. False where an old address was not told.
 */
export async function changeAddress(
  tx: Db,
  config: Config,
  accountId: number,
  typed: string,
  { isOwner = false } = {},
) {
  const emailId = typed.trim();
  const before = single(await tx.select().from(account).where(eq(account.id, accountId)).for("update"));
  const hasChanged = !isSame(before.emailId, emailId);
  const earlierEmail = before.earlierEmail ?? ((await hasBeenIn(tx, accountId)) ? before.emailId : null);
  await tx
    .update(account)
    .set({
      emailId,
      // The login name is the address that the organisation has entered: it stays known when the owner returns to it.
      ...(hasChanged && { earlierEmail, hasOwnEmail: isOwner && !isSame(before.loginName, emailId) }),
      // Now the organisation has entered it, and strangers are told so.
      ...(hasChanged && !isOwner && { isSelfRegistered: false }),
    })
    .where(eq(account.id, accountId));
  return !hasChanged || (await tellOldAddresses(tx, config, before, emailId));
}

/** As `changeAddress`, for an owner who has read the code that was mailed to the new one. */
export async function changeProvedAddress(tx: Db, config: Config, accountId: number, address: string) {
  await changeAddress(tx, config, accountId, address, { isOwner: true });
  await confirmAddress(tx, accountId, address.trim());
}

export const addressTaken = () =>
  new Refusal(200, "Email Id already exists.", { messageKey: "editaccount_validationemailid" });
