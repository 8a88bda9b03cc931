/*
 * Shows the stored messages on a page and on the console, and lets a demo user end the codes and
 * links sent to a recipient. codesOf and linksOf hold the conditions for what is still valid: the
 * page uses them to decide whether to offer the expiry link, and the expiry route to choose the
 * rows to end.
 */
import { and, asc, desc, eq, getTableColumns, gt, type SQLWrapper, sql } from "drizzle-orm";
import type { FastifyInstance } from "fastify";
import type { Db } from "../../core/database";
import { escapeMarkup } from "../../core/text";
import { mailboxChallenge } from "../../tables/credentials";
import { outbox } from "../../tables/outbox";
import { account } from "../../tables/people";
import { oneTimeCode } from "../../tables/sign-in";
import { pendingSignUp } from "../../tables/sign-up";
import { sendPage } from "./page";

/**
 * Escaping comes first, so the pattern works on escaped text: "a=1&#38;b=2" stays within one link,
 * while any other entity ends it.
 */
const withLinks = (body: string) =>
  escapeMarkup(body).replace(/https?:\/\/[^\s&]+(?:&#38;[^\s&]+)*/g, (url) => `<a href="${url}">${url}</a>`);

/**
 * The recipient is a column for the page and a bound value for the expiry route. A code is found
 * either by its purpose, through a mailbox challenge, or by its owner, an account whose address or
 * mobile number is the recipient.
 */
const codesOf = (recipient: SQLWrapper) => sql`${oneTimeCode.expiresAt} > now() and (
  ${oneTimeCode.purpose} in (
    select 'mailbox ' || ${mailboxChallenge.transactionId} from ${mailboxChallenge}
    where ${mailboxChallenge.mailbox} = lower(${recipient}))
  or ${oneTimeCode.owner} in (
    select 'account ' || ${account.id} from ${account}
    where ${account.emailId} = ${recipient} or ${account.notificationMobile} = ${recipient}))`;
const linksOf = (recipient: SQLWrapper) =>
  sql`${pendingSignUp.expiresAt} > now() and ${pendingSignUp.mailbox} = lower(${recipient})`;

/** What the service has written to people, the newest first. */
export function addOutboxPage(app: FastifyInstance, db: Db) {
  app.get("/outbox", async (_request, reply) => {
    // Never true for a message without an expiry time, as the comparison with null gives null;
    // such a message gets no link.
    const canExpire = sql<boolean>`${outbox.expiresAt} > now() and (
      exists (select from ${oneTimeCode} where ${codesOf(outbox.recipient)})
      or exists (select from ${pendingSignUp} where ${linksOf(outbox.recipient)}))`;
    const messages = await db
      .select({ ...getTableColumns(outbox), canExpire })
      .from(outbox)
      .orderBy(desc(outbox.id))
      .limit(50);
    const list = messages.map(({ channel, recipient, subject, body, createdAt, canExpire }) => {
      const expiry = `<a href="/outbox/expire?to=${encodeURIComponent(recipient)}">Let it expire</a>`;
      return `<article data-recipient="${escapeMarkup(recipient)}"><h2>${escapeMarkup(subject)}</h2>
<small>${channel} to ${escapeMarkup(recipient)}, ${createdAt.toLocaleTimeString("en-GB")}</small>
<p>${withLinks(body)}</p>${canExpire ? expiry : ""}</article>`;
    });
    const about = "Mails and text messages of the demo organisation. Load the page again for newer ones.";
    return sendPage(reply, "Outbox", about, list.join("") || "<p>Nothing has been sent yet.</p>");
  });
  addExpiry(app, db);
}

/** Ends somebody's codes and links at once: nobody who tries the product wants to wait for it. */
function addExpiry(app: FastifyInstance, db: Db) {
  app.get<{ Querystring: { to?: string } }>("/outbox/expire", async ({ query: { to = "" } }, reply) => {
    const recipient = sql`${to}::text`;
    const now = new Date();
    await db.update(oneTimeCode).set({ expiresAt: now }).where(codesOf(recipient));
    await db.update(pendingSignUp).set({ expiresAt: now }).where(linksOf(recipient));
    // The messages are ended too, so that older ones stay without a link even when the same
    // recipient is sent a new code later.
    await db.update(outbox).set({ expiresAt: now }).where(eq(outbox.recipient, to));
    return reply.redirect("/outbox");
  });
}

/** Prints each message to where the service was started, so that nobody has to search for a code. */
export function printOutbox(db: Db): () => void {
  let last = 0;
  // Fixed once at the start, so messages from an earlier run are not printed again.
  const isNew = gt(outbox.createdAt, new Date());
  const newer = () =>
    db
      .select()
      .from(outbox)
      .where(and(isNew, gt(outbox.id, last)))
      .orderBy(asc(outbox.id))
      .limit(20);
  const timer = setInterval(async () => {
    // A failed read counts as no messages; "last" stays put, so the next second tries again.
    const messages = await newer().catch(() => []);
    for (const { id, channel, recipient, body } of messages) {
      // The timer does not wait for a slow query, so two runs can fetch the same rows; the later
      // one skips what is already printed.
      if (id <= last) continue;
      last = id;
      console.log(`[${channel} to ${recipient}] ${body}`);
    }
  }, 1000);
  return () => clearInterval(timer);
}
