import { and, eq, isNotNull, type SQL, sql } from "drizzle-orm";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { canSend, daysToWait, isWaiting, postMany } from "../core/outbox";
import { Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { withValues } from "../core/text";
import { invitationsUntil } from "../identity/invitations";
import { accountsWhere, type NamedAccount } from "../identity/named-accounts";
import { outbox } from "../tables/outbox";
import { account } from "../tables/people";
import { type UserTypeCode, wholeName } from "./members";
import { userTypeCodeOf } from "./position";

export function assertMailIsSet(config: Config) {
  if (!canSend(config, "email")) throw new Refusal(400, "This service has no mail server to send with.");
}

const daysValid = 14;

/** Where another identity server has the passwords, people sign in with what they have there. */
const letter = ({ identityUrl }: Config) =>
  identityUrl
    ? { key: "people_welcomeElsewhere", english: "Sign in here:\n{link}" }
    : { key: "people_welcomeMail", english: "Your login name: {login}\nChoose a password: {link}" };

/** No mail tells of a new report or answer, so the first one ends by saying where they are. */
export const whereToLook = (tx: Db, languageId: number, userTypeCode: UserTypeCode) =>
  screenText(
    tx,
    languageId,
    userTypeCode === "ST" ? "people_welcomeReporter" : "people_welcomeResponder",
    "",
  );

async function letterTexts(tx: Db, config: Config, languageId: number, userTypeCode: UserTypeCode) {
  const { key, english } = letter(config);
  const paragraphs = [
    await screenText(tx, languageId, key, english),
    await whereToLook(tx, languageId, userTypeCode),
  ];
  return {
    subject: await screenText(tx, languageId, "people_welcome", "Your account at {client}"),
    body: paragraphs.join("\n\n"),
  };
}

/** Those whose first mail still waits for its day: its link is as good as a new one, which would only wait behind it. */
async function awaitedBy(tx: Db, clientId: number, people: NamedAccount[]) {
  const invited = sql<string>`substring(${outbox.body} from 'invitation=([0-9]+)-') || ' ' || ${outbox.recipient}`;
  const addresses = JSON.stringify(people.map(({ account: { emailId } }) => emailId));
  const isTheirs = sql`${outbox.recipient} in (select jsonb_array_elements_text(${addresses}::text::jsonb))`;
  const waiting = await tx
    .select({ invited })
    .from(outbox)
    .where(and(eq(outbox.limitedClientId, clientId), isWaiting, isTheirs));
  const known = new Set(waiting.map((mail) => mail.invited));
  return people.filter(
    ({ account: { id, emailId, passwordHash } }) => !passwordHash && known.has(`${id} ${emailId}`),
  );
}

/**
 * Mails the active ones among these accounts their login name, and a link by which they choose a password. Nothing is
 * reset, and no administrator ever sees a password. Gives how many get one, and in how many days the last one goes out.
 */
export async function mailCredentials(tx: Db, config: Config, clientId: number, which: SQL | undefined) {
  const isWanted = and(
    which,
    eq(account.clientId, clientId),
    eq(account.active, true),
    isNotNull(account.emailId),
  );
  const wanted = await accountsWhere(tx, isWanted);
  const awaited = new Set(await awaitedBy(tx, clientId, wanted));
  const people = wanted.filter((one) => !awaited.has(one));
  const days = await daysToWait(tx, clientId, people.length);
  const expiresAt = new Date(Date.now() + (days + daysValid) * 24 * 3600_000);
  const invitationOf = await invitationsUntil(tx, expiresAt);
  const pages = `${config.publicUrl}CVoxtrelApp/`;
  const texts = new Map<string, Awaited<ReturnType<typeof letterTexts>>>();
  const messages = [];
  for (const { account: owner, client, person } of people) {
    const { languageId } = owner;
    const userTypeCode = userTypeCodeOf(owner.userTypeId);
    const readers = `${languageId} ${userTypeCode}`;
    const { subject, body } = texts.get(readers) ?? (await letterTexts(tx, config, languageId, userTypeCode));
    texts.set(readers, { subject, body });
    const page = `pages/createPassword?invitation=${invitationOf(owner)}&language=${languageId}`;
    const link = `${pages}${config.identityUrl ? "index" : page}`;
    const values = { link, login: owner.loginName, client: client.name, name: wholeName(person) };
    messages.push({
      recipient: owner.emailId,
      subject: withValues(subject, values),
      body: withValues(body, values),
    });
  }
  const mails = sql`select 'email', recipient, subject, body
    from jsonb_to_recordset(${JSON.stringify(messages)}::text::jsonb) as mail (recipient text, subject text, body text)`;
  // Whole lists of people wait behind what somebody is waiting for.
  const sent = await postMany(tx, mails, {
    from: clientId,
    isReachOut: people.length > 1,
    ...(!config.identityUrl && { expiresAt }),
  });
  const reached = sent + awaited.size;
  return { sent: reached, days: reached > 0 ? days : 0 };
}
