import { eq } from "drizzle-orm";
import { isPassword } from "../../contract/password-rule";
import type { Config } from "../core/config";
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

/** Gives the password as it is stored. */
function acceptable({ newPassword, confirmPassword }: NewPassword): string {
  const password = newPassword.trim();
  if (/\s/.test(password))
    throw refuse("chngpass_validatenewblackpassword", "Invalid Password cannot have space");
  if (!isPassword(password))
    throw refuse("credentials_passwordRule", "A password has 8 to 128 characters, and no spaces.");
  if (password !== confirmPassword.trim())
    throw refuse("chngpass_validatenewconfirmequalerror", "The password and its confirmation differ.");
  return password;
}

/** For an account that does not exist yet. The same rules hold as in `setPassword`. */
export function hashNewPassword(config: Config, newPassword: string): Promise<string> {
  assertOwnIdentityServer(config);
  return hashPassword(acceptable({ newPassword, confirmPassword: newPassword }));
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
  const newPassword = acceptable(password);
  await tx
    .update(account)
    .set({
      passwordHash: await hashPassword(newPassword),
      passwordExpiresAt: isExpired ? new Date(0) : null,
      hasLinkPassword: false,
      mustChangePassword: false,
    })
    .where(eq(account.id, accountId));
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
