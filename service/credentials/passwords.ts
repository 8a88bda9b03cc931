import { eq } from "drizzle-orm";
import { guessable, isPassword } from "../../contract/password-rule";
import type { Config } from "../core/config";
import { type Db, single } from "../core/database";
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

/** For an account that does not exist yet. The same rules hold as in `setPassword`. */
export async function hashNewPassword(config: Config, newPassword: string, names: string[]) {
  assertOwnIdentityServer(config);
  return hashPassword(await acceptedPassword({ newPassword, confirmPassword: newPassword }, names));
}

interface PasswordOptions {
  exceptSessionId?: number;
  isExpired?: boolean;
}

/** The one way to change a password. It ends every session but the one named. */
export async function setPassword(
  tx: Db,
  config: Config,
  accountId: number,
  password: NewPassword,
  { exceptSessionId, isExpired }: PasswordOptions = {},
) {
  assertOwnIdentityServer(config);
  const isThis = eq(account.id, accountId);
  const { loginName, emailId } = single(await tx.select().from(account).where(isThis));
  const newPassword = await acceptedPassword(password, [loginName, emailId]);
  await tx
    .update(account)
    .set({
      passwordHash: await hashPassword(newPassword),
      passwordExpiresAt: isExpired ? new Date(0) : null,
      hasLinkPassword: false,
      mustChangePassword: false,
    })
    .where(isThis);
  await closeSessions(tx, [accountId], exceptSessionId);
}

export const randomPassword = () => randomCode(12);

/** Stores a fresh password that opens nothing but the page on which it is replaced. */
export async function setExpiredPassword(tx: Db, config: Config, accountId: number): Promise<string> {
  const newPassword = randomPassword();
  const passwords = { newPassword, confirmPassword: newPassword };
  await setPassword(tx, config, accountId, passwords, { isExpired: true });
  return newPassword;
}

/** Mails a fresh, expired password with the login name to whoever has proved the address on record. */
export async function mailExpiredPassword(
  tx: Db,
  config: Config,
  owner: typeof account.$inferSelect,
  languageId = owner.languageId,
) {
  assertCanMail(config);
  await postMail(tx, "password", {
    from: null,
    to: String(owner.emailId),
    languageId,
    values: {
      name: owner.loginName,
      password: await setExpiredPassword(tx, config, owner.id),
      link: `${config.publicUrl}CVoxtrelApp/index`,
    },
    expiresAt: new Date(Date.now() + 24 * 3600_000),
  });
}
