import { and, eq, isNotNull, isNull, or, type SQL, sql } from "drizzle-orm";
import type { Config } from "../core/config";
import { heldBack } from "../core/daily-messages";
import type { Db } from "../core/database";
import { canSend, postMany } from "../core/outbox";
import { Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { nameKey } from "../core/text";
import { isInvited } from "../identity/named-accounts";
import { client } from "../tables/clients";
import { account } from "../tables/people";

export function assertMailIsSet(config: Config) {
  if (!canSend(config, "email")) throw new Refusal(400, "This service has no mail server to send with.");
}

/** Where another identity server keeps the passwords, people sign in with what they have there. */
const letter = ({ identityUrl }: Config) =>
  identityUrl
    ? { key: "people_welcomeElsewhere", english: "Sign in here:\n{link}", page: "index" }
    : {
        key: "people_welcomeMail",
        english: "Your login name: {login}\n{link}",
        page: "pages/forgot_password",
      };

/**
 * Names the account: the address may open one elsewhere, and only this link leads into an organisation that the operator
 * has not released, since anybody can found one and add strangers' addresses to it.
 */
const linkTo = (address: string) =>
  address.endsWith("forgot_password")
    ? sql`${address} || case when ${or(isInvited, isNull(account.passwordHash))} then '?account=' || ${account.id} else '' end`
    : sql`${address}::text`;

/**
 * Tells the active ones among these accounts how to sign in. Nothing is reset, and no
 * administrator ever sees a password.
 */
export async function postCredentials(tx: Db, config: Config, from: number | null, which: SQL | undefined) {
  const isWanted = and(which, eq(account.active, true), isNotNull(account.emailId));
  const { key, english, page } = letter(config);
  const link = linkTo(`${config.publicUrl}CVoxtrelApp/${page}`);
  const login = sql`case when ${isInvited} then ${account.emailId} else ${account.loginName} end`;
  const values = { link, login, client: client.name, name: account.userName };
  const filled = (text: string) =>
    Object.entries(values).reduce(
      (rest, [key, value]) => sql`replace(${rest}, ${`{${key}}`}, ${value})`,
      sql`${text}`,
    );
  const total = { sent: 0, heldBack: 0 };
  for (const { id } of await tx.selectDistinct({ id: account.languageId }).from(account).where(isWanted)) {
    const subject = filled(await screenText(tx, id, "people_welcome", "Your account at {client}"));
    const body = filled(await screenText(tx, id, key, english));
    const mails = tx
      .select({ channel: sql`'email'`, recipient: account.emailId, subject, body })
      .from(account)
      .innerJoin(client, eq(client.id, account.clientId))
      .where(and(isWanted, eq(account.languageId, id)));
    const posted = await postMany(tx, mails, { from });
    total.sent += posted.sent;
    total.heldBack += posted.heldBack;
  }
  return total;
}

/** As `postCredentials`, but refuses unless all can be sent. Gives their number. */
export const mailCredentials = (db: Db, config: Config, clientId: number, which: SQL | undefined) =>
  db.transaction(async (tx) => {
    const posted = await postCredentials(tx, config, clientId, which);
    if (posted.heldBack > 0) throw heldBack();
    return posted.sent;
  });

/** Mails somebody who has proved this address how to get into the organisations that have added it, if there are any. */
export const mailInvitations = async (tx: Db, config: Config, mailbox: string, clientId?: number) => {
  const isWanted = clientId ? eq(account.clientId, clientId) : undefined;
  const isTheirs = and(isInvited, isWanted, sql`lower(${account.emailId}) = ${nameKey(mailbox)}`);
  return (await postCredentials(tx, config, null, isTheirs)).sent;
};
