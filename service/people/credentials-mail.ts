import { and, eq, isNotNull, type SQL } from "drizzle-orm";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { canSend } from "../core/outbox";
import { Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { client } from "../tables/clients";
import { outbox } from "../tables/outbox";
import { account } from "../tables/people";
import { fill } from "./address";

export function assertMailIsSet(config: Config) {
  if (!canSend(config, "email")) throw new Refusal(400, "This service has no mail server to send with.");
}

/**
 * Tells the active ones among these accounts their login name and where to get a password, and gives their number.
 * Nothing is reset, and no administrator ever sees a password.
 */
export async function mailCredentials(tx: Db, config: Config, which: SQL | undefined): Promise<number> {
  const people = await tx
    .select({
      name: account.userName,
      login: account.loginName,
      to: account.emailId,
      languageId: account.languageId,
      client: client.name,
    })
    .from(account)
    .innerJoin(client, eq(client.id, account.clientId))
    .where(and(which, eq(account.active, true), isNotNull(account.emailId)));
  const link = `${config.publicUrl}CVoxtrelApp/pages/forgot_password`;
  for (const language of new Set(people.map(({ languageId }) => languageId))) {
    const subject = await screenText(tx, language, "people_welcome", "Your account at {client}");
    const body = await screenText(tx, language, "people_welcomeMail", "Your login name: {login}\n{link}");
    const mails = people
      .filter(({ languageId }) => languageId === language)
      .map(({ to, name, login, client }) => ({
        channel: "email" as const,
        recipient: to ?? "",
        subject: fill(subject, { client }),
        body: fill(body, { name, login, client, link }),
      }));
    for (let from = 0; from < mails.length; from += 500)
      await tx.insert(outbox).values(mails.slice(from, from + 500));
  }
  return people.length;
}
