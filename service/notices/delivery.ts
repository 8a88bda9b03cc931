/*
 * Sends one content by one contact method to the people whom the caller's condition selects.
 * deliver does all its work inside one changeOnce transaction: the callback supplies the Delivery,
 * links in the text are replaced, postMany writes the messages that messagesTo selects, the daily
 * limit is charged, and the people are counted for the answer. messagesTo and countPeople must
 * look at the same people and addresses, so both use addressFor, isActive and the same join.
 */
import { and, eq, type SQL, sql } from "drizzle-orm";
import type { ContactMethod } from "../../contract/notices/constants";
import { type Db, single } from "../core/database";
import { canSend, daysToWait, postMany } from "../core/outbox";
import { tryConsume } from "../core/rate-limit";
import { Refusal } from "../core/refusal";
import type { Call } from "../requests/endpoints";
import { changeOnce } from "../requests/idempotency";
import type { TemplateText } from "../tables/notices";
import { account, person } from "../tables/people";
import { required } from "./input";
import { trackLinks } from "./links";
import { plainText } from "./templates";

interface Delivery {
  /** Its links are counted for this project. */
  projectId: number;
  method: ContactMethod;
  content: TemplateText | { subject: string; text: string };
  /** A condition on `person` and its `account`, if it has one. */
  to: SQL | undefined;
}

/**
 * The account's address wins over the person's own, which serves where the account's is null. That
 * includes people without an account, whom the left joins below keep.
 */
const email = sql`trim(coalesce(${account.emailId}, ${person.email}))`;
const phone = sql`trim(coalesce(${account.notificationMobile}, ${person.cellPhone}))`;

/** The address as written, and normalised for finding duplicates. */
const addressFor = ({ channel }: ContactMethod) =>
  channel === "email"
    ? { address: email, normalised: sql`lower(${email})` }
    : { address: phone, normalised: sql`regexp_replace(${phone}, '[^0-9]', '', 'g')` };

/** A condition on `person` and its `account`: deactivating a user only switches the account off. */
export const isActive = sql`${person.active} and ${account.active} is not false`;

/** One row for each distinct address of the active people. */
function messagesTo(tx: Db, { method, content, to }: Delivery, body: string) {
  // The normalised form only compares, while the message goes to the address as written.
  // "555-0100" and "555 0100" both become "5550100" and lead to one message.
  const { address, normalised } = addressFor(method);
  // This is a query that postMany receives, so the aliases name the columns of its rows. Without
  // an ordering, Postgres is free to choose which spelling of a shared address is kept.
  return tx
    .selectDistinctOn([normalised], {
      channel: sql`${method.channel}::text`.as("channel"),
      recipient: sql`${address}`.as("recipient"),
      subject: sql`${content.subject}::text`.as("subject"),
      body: sql`${body}::text`.as("body"),
    })
    .from(person)
    .leftJoin(account, eq(account.id, person.accountId))
    .where(and(to, isActive, sql`${normalised} <> ''`));
}

/** People, not messages: two who share an address get one. */
async function countPeople(tx: Db, { method, to }: Delivery) {
  const { normalised } = addressFor(method);
  // count skips nulls, and nullif turns a blank address into one. For five people, one without an
  // address and two sharing one, this gives 4 sent and 1 without address, while only 3 messages
  // are written.
  const found = await tx
    .select({
      sent: sql`count(nullif(${normalised}, ''))`.mapWith(Number),
      withoutAddress: sql`count(*) - count(nullif(${normalised}, ''))`.mapWith(Number),
    })
    .from(person)
    .leftJoin(account, eq(account.id, person.accountId))
    .where(and(to, isActive));
  return single(found);
}

/** Writes a send and its messages in one transaction, once. Refused, it leaves nothing behind. */
export const deliver = (call: Call<unknown>, prepare: (tx: Db) => Promise<Delivery>) =>
  changeOnce(call, async (tx) => {
    const { config } = call.service;
    const { clientId } = call.caller;
    const delivery = await prepare(tx);
    const { projectId, content } = delivery;
    const { channel, methodCode } = delivery.method;
    // The channel is known only once `prepare` has run, so this cannot be checked sooner. It still
    // comes before links are tracked or messages written.
    if (!canSend(config, channel))
      throw new Refusal(503, `Sending by ${methodCode} is not set up on this service.`);

    const withLinks = async (text: string) =>
      channel === "voice" ? text : trackLinks(tx, config.publicUrl, projectId, text);
    const html = "markup" in content ? await withLinks(content.markup) : undefined;
    // For a template the plain text is derived from the markup whose links are already replaced,
    // so trackLinks runs once for each send and not once for each version.
    const written = "markup" in content ? plainText(html ?? "") : await withLinks(content.text);
    const text = required(written, `There is no text to send by ${methodCode}.`);
    const sending = { from: clientId, html, isReachOut: true };
    const messages = await postMany(tx, messagesTo(tx, delivery, text), sending);
    // Thrown rather than returned, although no message was written: the exception also undoes what
    // `prepare` and the link tracking have stored in this transaction.
    if (messages === 0) throw new Refusal(201, `None of the recipients can be reached by ${methodCode}.`);

    // The channel is part of the name, so e-mails and texts of an organisation are counted apart,
    // each over 1440 minutes.
    const limit = { name: `reach-out by ${channel}`, max: config.dailyMessages, minutes: 24 * 60 };
    // The number of messages is known only after postMany has removed duplicates, so the limit is
    // charged afterwards. If it is exceeded, the exception takes back the messages just written.
    if (!(await tryConsume(tx, clientId, limit, messages)))
      throw new Refusal(
        429,
        `Nothing was sent: this would exceed the ${limit.max.toLocaleString("en")} messages by ${methodCode} that an organisation can send a day. The operator of this service can raise that limit.`,
      );
    return { ...(await countPeople(tx, delivery)), daysToWait: await daysToWait(tx, clientId) };
  });
