import { eq } from "drizzle-orm";
import type { Db } from "../core/database";
import { isSameSecret, randomSecret, signatureOf } from "../core/secrets";
import { account } from "../tables/people";
import { accountsWhere } from "./named-accounts";
import { storedSecret } from "./stored-secrets";

/** What a link in a credentials mail stands for. It ends with its time, a new password and a new address. */
type Invited = Pick<typeof account.$inferSelect, "id" | "emailId" | "passwordHash">;

/** Gives the function that makes the secret part of such links. */
export async function invitationsUntil(db: Db, expiresAt: Date) {
  const key = await storedSecret(db, "invitation-key", randomSecret);
  const seconds = Math.floor(expiresAt.getTime() / 1000);
  return ({ id, emailId, passwordHash }: Invited) => {
    const signed = [id, seconds, emailId?.toLowerCase(), passwordHash].join("\n");
    return `${id}-${seconds}-${signatureOf(key, signed)}`;
  };
}

/** Whether a link comes from the organisation. Those of people who register have a token of another form. */
export const isInvitation = (link: string) => /^\d+-\d{10}-/.test(link);

/** The account of a link, if the link is still good. */
export async function invitedAccount(db: Db, invitation: string) {
  const [id, seconds] = invitation.split("-").map(Number);
  if (!Number.isSafeInteger(id) || !Number.isSafeInteger(seconds) || Number(id) >= 2 ** 31) return undefined;
  const expiresAt = new Date(Number(seconds) * 1000);
  const [found] = await accountsWhere(db, eq(account.id, Number(id)));
  if (!found?.account.active || !found.client.active || expiresAt < new Date()) return undefined;
  const right = (await invitationsUntil(db, expiresAt))(found.account);
  return isSameSecret(invitation, right) ? found : undefined;
}
