import { eq } from "drizzle-orm";
import { type Config, entryPageOf } from "../core/config";
import type { Db } from "../core/database";
import { deleteWaiting, post } from "../core/outbox";
import { Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { isSameName } from "../core/text";
import { isTaken } from "../identity/named-accounts";
import { changeOwn, type Own, ownRow } from "../requests/scope";
import { client } from "../tables/clients";
import { account } from "../tables/people";
import { isUnused } from "./matching";

const isSame = (before: string | null, after: string | null) => isSameName(before ?? "", after ?? "");

interface Contacts {
  emailId?: string;
  /** Where the owner has shown to read the new address. */
  provedEmail?: string;
  notificationMobile?: string | null;
}

/**
 * Changes where somebody's codes and mails go, and tells the owner. Call it in a transaction. True where the first mail has to
 * go out anew, since nobody has come in yet.
 */
export async function changeContacts(tx: Db, config: Config, own: Own, changed: Contacts) {
  const before = await ownRow(tx, account, own.id, own.clientId);
  const { emailId = before.emailId, notificationMobile = before.notificationMobile } = changed;
  const hasNewAddress = !isSame(before.emailId, emailId);
  const isInvited = before.firstSignInAt === null;
  if (hasNewAddress) await deleteWaiting(tx, [own.id]);
  await changeOwn(tx, account, own, {
    ...(hasNewAddress && { formerEmail: before.emailId }),
    // A mistyped address has served nobody yet.
    ...(hasNewAddress && isInvited && { passwordHash: null, provedEmail: null }),
    ...(hasNewAddress && isInvited && before.loginName.includes("@") && { loginName: String(emailId) }),
    ...changed,
  });
  const isConfirmed = isSame(changed.provedEmail ?? before.provedEmail, emailId);
  const isToConfirm = !isConfirmed && before.passwordHash !== null && !config.identityUrl;
  const hasNewNumber = !isSame(before.notificationMobile, notificationMobile);
  // As long as nobody has a password, the address on record may be mistyped, and a stranger's.
  if (hasNewAddress && !isUnused(before))
    await tellOwner(tx, config, before, isToConfirm ? "addressToConfirm" : "address", String(emailId));
  else if (hasNewNumber && !isInvited)
    await tellOwner(tx, config, before, "number", notificationMobile ?? "-");
  return hasNewAddress && isInvited;
}

const texts = {
  address: ["people_addressChanged", "people_addressChangedMail"],
  addressToConfirm: ["people_addressChanged", "people_addressChangedMail", "people_confirmNewAddress"],
  number: ["people_numberChanged", "people_numberChangedMail"],
} as const;

async function tellOwner(
  tx: Db,
  config: Config,
  { id, provedEmail, emailId, clientId, languageId, loginName }: typeof account.$inferSelect,
  what: keyof typeof texts,
  contact: string,
) {
  const recipient = what === "number" ? emailId : provedEmail;
  // Whoever has the address by now is told nothing about an earlier owner.
  if (!recipient || (await isTaken(tx, recipient, clientId, id))) return;
  const [owner] = await tx.select({ name: client.name }).from(client).where(eq(client.id, clientId));
  const link = entryPageOf(config);
  // Without a proof, the address on record may be mistyped, and a stranger's.
  const address = isSame(provedEmail, recipient) ? contact : contact.replace(/.(?=..)/g, "*");
  const values = { login: loginName, address, client: owner?.name ?? "", link };
  const [subject, ...body] = await Promise.all(
    texts[what].map((key) => screenText(tx, languageId, key, "{login}: {address}", values)),
  );
  await post(tx, { channel: "email", recipient, subject, body: body.join("\n\n") }, { from: clientId });
}

export const addressTaken = () =>
  new Refusal(200, "Email Id already exists.", { messageKey: "editaccount_validationemailid" });

/**
 * Where somebody is entered at the address of a colleague. The name may be that of the same person. It does not quote the
 * address, since an import mails it.
 */
export const addressOfOther = () =>
  new Refusal(
    203,
    "An active user with another name has this email address. If that is the same person, correct the name there. If not, set that user to inactive first, or enter another address here.",
    { messageKey: "people_addressOfOther" },
  );

/** Where an entry is activated whose address has passed on. */
export const addressPassedOn = (address: string) =>
  new Refusal(
    203,
    "Another active user has the address {address}. Set that one to inactive first, or enter another address here.",
    { messageKey: "people_addressPassedOn", messageValues: { address } },
  );
