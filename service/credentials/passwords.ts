import { eq } from "drizzle-orm";
import { guessable, isPassword } from "../../contract/password-rule";
import { type Config, entryPageOf } from "../core/config";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { randomCode } from "../core/secrets";
import { hashPassword } from "../identity/passwords";
import { closeSessions } from "../identity/sessions";
import { account } from "../tables/people";
import { assertCanMail, postMail } from "./mails";

export interface NewPassword {
  newPassword: string;
  confirmPassword: string;
}

/** An account made or changed here could not sign in at another identity server, or would fall to its namesake there. */
export function assertOwnIdentityServer({ identityUrl }: Config) {
  if (identityUrl)
    throw new Refusal(
      1002,
      "Your organization manages accounts and passwords. Please ask your administrator.",
      {
        messageKey: "credentials_managedElsewhere",
      },
    );
}

const refuse = (messageKey: string, message: string) => new Refusal(400, message, { messageKey });

/** Gives the password as it is stored, or refuses it. `names` are the person's login name and address. */
export async function acceptedPassword(
  { newPassword, confirmPassword }: NewPassword,
  names: (string | null)[],
): Promise<string> {
  const password = newPassword.trim();
  if (/\s/.test(password))
    throw refuse("chngpass_validatenewblackpassword", "Invalid Password cannot have space");
  if (!isPassword(password))
    throw refuse("credentials_passwordRule", "A password has 8 to 128 characters, and no spaces.");
  if (password !== confirmPassword.trim())
    throw refuse("chngpass_validatenewconfirmequalerror", "The password and its confirmation differ.");
  const { strengthOf } = await import("../../contract/password-strength");
  if (strengthOf(password, names.map(String)).isGuessable)
    throw refuse(
      guessable,
      "This password is easy to guess. Please choose a longer one, such as three words and a number joined by hyphens.",
    );
  return password;
}

/** What `setPassword` stores. Call it before the transaction: hashing takes long, and others wait for an open one. */
export async function hashNewPassword(config: Config, password: NewPassword, names: (string | null)[]) {
  assertOwnIdentityServer(config);
  return hashPassword(await acceptedPassword(password, names));
}

interface PasswordOptions {
  exceptSessionId?: number;
  isExpired?: boolean;
}

/** The one way to change a password. It ends every session but the one named. */
export async function setPassword(
  tx: Db,
  accountId: number,
  passwordHash: string,
  { exceptSessionId, isExpired }: PasswordOptions = {},
) {
  const isThis = eq(account.id, accountId);
  await tx
    .update(account)
    .set({
      passwordHash,
      passwordExpiresAt: isExpired ? new Date(0) : null,
      hasLinkPassword: false,
      mustChangePassword: false,
    })
    .where(isThis);
  await closeSessions(tx, [accountId], exceptSessionId);
}

export const randomPassword = () => randomCode(12);

/**
 * Makes a password that opens nothing but the page on which it is replaced. Call it before the transaction that stores it, since
 * hashing takes long.
 */
export async function makeExpiredPassword(config: Config) {
  assertOwnIdentityServer(config);
  const password = randomPassword();
  const passwordHash = await hashPassword(password);
  const store = (tx: Db, accountId: number) => setPassword(tx, accountId, passwordHash, { isExpired: true });
  return { password, store };
}

/** Mails a fresh, expired password with the login name to whoever has proved the address on record. */
export async function mailExpiredPassword(
  tx: Db,
  config: Config,
  { password, store }: Awaited<ReturnType<typeof makeExpiredPassword>>,
  owner: typeof account.$inferSelect,
  languageId = owner.languageId,
) {
  assertCanMail(config);
  await store(tx, owner.id);
  await postMail(tx, "password", {
    from: null,
    to: String(owner.emailId),
    languageId,
    values: {
      name: owner.loginName,
      password,
      link: entryPageOf(config),
    },
    expiresAt: new Date(Date.now() + 24 * 3600_000),
  });
}
