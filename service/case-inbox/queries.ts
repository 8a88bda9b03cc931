/*
 * Holds the queries behind a responder's work on concerns: questions and responses, pushes to
 * reporters, the junk history, and the choices offered for answering and searching. No function
 * opens a transaction, so writes that belong together must share the caller's `tx`. For a push,
 * `reporterLanguages` tells which languages need a text, and `pushes` then builds one select per
 * language without storing anything. `withdrawPush` works the other way and deletes a push from
 * the outbox while it is unsent. Responses are removed by setting `deletedAt`, which the count and
 * the list respect but the lookup by id does not.
 */
import {
  and,
  asc,
  count,
  desc,
  eq,
  exists,
  inArray,
  isNull,
  not,
  or,
  type SQLWrapper,
  sql,
} from "drizzle-orm";
import { alias, type PgUpdateSetSource } from "drizzle-orm/pg-core";
import { escalated, reportingResponders } from "../concerns/shared";
import { type Db, isOneOf } from "../core/database";
import { distinctName } from "../identity/shown-names";
import { shownLabel } from "../lookup-lists/shared";
import { project } from "../tables/clients";
import { type Concern, concern, concernEntry, concernMove, concernResponse, now } from "../tables/concerns";
import { category, incidentLocation, reportAction } from "../tables/lookup-lists";
import { outbox } from "../tables/outbox";
import { account, accountProject } from "../tables/people";

/**
 * Both writes have to commit together, or the reporter could see a question without being allowed
 * to answer it.
 */
export async function addQuestion(
  tx: Db,
  question: Pick<typeof concernEntry.$inferInsert, "concernId" | "authorId" | "text">,
) {
  // `side` comes after the spread, so it wins over anything the given object carries.
  await tx.insert(concernEntry).values({ ...question, side: "responder" });
  await tx.update(concern).set({ reporterMayAnswer: true }).where(eq(concern.id, question.concernId));
}

/**
 * Reporters who share a language give one row: three concerns with languages 5, 5 and 7 yield two
 * ids, in no fixed order.
 */
export async function reporterLanguages(db: Db, ids: number[]) {
  const languages = await db
    .selectDistinct({ id: account.languageId })
    .from(account)
    .innerJoin(concern, eq(concern.reporterId, account.id))
    .where(isOneOf(concern.id, ids));
  return languages.map(({ id }) => id);
}

/** One for each concern whose reporter has this language. */
export const pushes = (db: Db, ids: number[], languageId: number, body: string) =>
  db
    .select({
      channel: sql`'push'`.as("channel"),
      recipient: sql`${concern.reporterId}::text`.as("recipient"),
      subject: sql`''`.as("subject"),
      body: sql`${body}::text`.as("body"),
    })
    .from(concern)
    .innerJoin(account, eq(account.id, concern.reporterId))
    .where(and(isOneOf(concern.id, ids), eq(account.languageId, languageId)));

/** Unread at the top of the reporter's inbox, also when the reporter had removed the concern there. */
export const showAsNews = (tx: Db, ids: number[]) =>
  tx
    .update(concern)
    .set({ readByReporter: false, inReporterInbox: true, lastEntryAt: now })
    .where(isOneOf(concern.id, ids));

/**
 * Takes back the push about what a reporter was told at that moment, and tells whether it still waited. Pushes are taken all at
 * once: it is the latest that waits. One that a page is taking right now is let go: the two could wait for each other.
 */
async function withdrawPush(tx: Db, { reporterId }: Concern, toldAt: SQLWrapper) {
  // The innermost select settles on the latest push before any lock is tried. If 40 and 42 wait
  // and 42 is locked, nothing is deleted; with `skip locked` in the innermost select, 40 would go
  // instead. The middle select repeats `sent_at is null` because the row may have been sent before
  // its lock was obtained.
  const withdrawn = await tx
    .delete(outbox)
    .where(
      sql`${outbox.id} = (
        select id from ${outbox} where sent_at is null and id = (
          select id from ${outbox}
          where recipient = ${String(reporterId)} and channel = 'push' and sent_at is null and created_at <= ${toldAt}
          order by id desc limit 1)
        for update skip locked)`,
    )
    .returning({ id: outbox.id });
  // False means either that no push waited or that its row was locked; `isKnownAsSettled` takes
  // both as news that has gone out.
  return withdrawn.length > 0;
}

/** That it was closed or set aside. */
export const withdrawStatusPush = (tx: Db, found: Concern) =>
  withdrawPush(
    tx,
    found,
    tx.select({ at: concern.statusChangedAt }).from(concern).where(eq(concern.id, found.id)),
  );

/**
 * An edited response counts from its edit: created at 10:00 and changed at 10:30, it lets the
 * latest waiting push up to 10:30 be withdrawn.
 */
export const withdrawResponsePush = (tx: Db, found: Concern, responseId: number) =>
  withdrawPush(
    tx,
    found,
    tx
      .select({ at: sql`coalesce(${concernResponse.updatedAt}, ${concernResponse.createdAt})` })
      .from(concernResponse)
      .where(eq(concernResponse.id, responseId)),
  );

/** Whether somebody has marked a concern as junk whose reporter then asked for a higher level. */
export async function hasJunkedBefore(db: Db, concernId: number, accountId: number) {
  const moves = await db.select().from(concernMove).where(eq(concernMove.concernId, concernId));
  // Two different moves must be found. If account 7 set the concern to Junk and an escalation then
  // took it out, this is true for 7 and false for 8, so `assertMayJunk` can still let 8 judge it.
  return (
    moves.some(({ from, reason }) => from === "Junk" && reason === escalated) &&
    moves.some(({ to, byId, reason }) => to === "Junk" && byId === accountId && reason !== escalated)
  );
}

/**
 * Shared by the count and the list, so that both leave out the same removed responses.
 */
const ofConcern = (concernId: number) =>
  and(eq(concernResponse.concernId, concernId), isNull(concernResponse.deletedAt));

export async function responseCount(db: Db, concernId: number): Promise<number> {
  const [row] = await db.select({ count: count() }).from(concernResponse).where(ofConcern(concernId));
  // A count over no rows still returns one row holding 0; the fallback is there for the type.
  return row?.count ?? 0;
}

/**
 * Returns a query builder, which runs only when awaited.
 */
export const addResponse = (tx: Db, response: typeof concernResponse.$inferInsert) =>
  tx.insert(concernResponse).values(response);

/**
 * Removed responses are found too, so a caller has to look at `deletedAt`; an unknown id gives
 * undefined.
 */
export async function responseById(db: Db, id: number) {
  const [found] = await db.select().from(concernResponse).where(eq(concernResponse.id, id));
  return found;
}

export const changeResponse = (tx: Db, id: number, values: PgUpdateSetSource<typeof concernResponse>) =>
  tx.update(concernResponse).set(values).where(eq(concernResponse.id, id));

/**
 * `account` is joined twice in `responsesOf`, for the author and for the last editor, and the
 * second join needs its own name.
 */
const editor = alias(account, "editor");

/**
 * The editor is a left join because a response that was never changed has none; `updatedByName` is
 * then null. Responses created at the same moment are ordered by id, which keeps the list stable.
 */
export const responsesOf = (db: Db, concernId: number, languageId: number) =>
  db
    .select({
      response: concernResponse,
      actionName: reportAction.name,
      actionText: shownLabel("action", reportAction, languageId),
      byName: account.userName,
      updatedByName: editor.userName,
      timeZone: project.timeZone,
    })
    .from(concernResponse)
    .innerJoin(concern, eq(concern.id, concernResponse.concernId))
    .innerJoin(project, eq(project.id, concern.projectId))
    .innerJoin(reportAction, eq(reportAction.id, concernResponse.actionId))
    .innerJoin(account, eq(account.id, concernResponse.byId))
    .leftJoin(editor, eq(editor.id, concernResponse.updatedById))
    .where(ofConcern(concernId))
    .orderBy(asc(concernResponse.createdAt), asc(concernResponse.id));

const ofClient = (clientId: number) => eq(reportAction.clientId, clientId);

/**
 * Actions without a sequence come last, by id: sequences 2, null and 1 are listed as 1, 2, null.
 */
export const responseActions = (db: Db, clientId: number, languageId: number) =>
  db
    .select({
      name: reportAction.name,
      aliaseName: shownLabel("action", reportAction, languageId),
      closes: reportAction.closes,
    })
    .from(reportAction)
    .where(and(ofClient(clientId), eq(reportAction.active, true)))
    .orderBy(sql`${reportAction.sequence} asc nulls last`, asc(reportAction.id));

export async function actionByName(db: Db, clientId: number, name: string) {
  // Inactive actions are found as well, unlike in `responseActions`. True sorts above false, so an
  // active action wins over an inactive one of the same name.
  const [found] = await db
    .select()
    .from(reportAction)
    .where(and(ofClient(clientId), eq(reportAction.name, name)))
    .orderBy(desc(reportAction.active))
    .limit(1);
  return found;
}

/** The responders who report to a manager and work on a chosen project, or on none of the manager's own. */
export function reportToList(db: Db, managerId: number, { chosen, own }: Record<"chosen" | "own", number[]>) {
  // `exists` refers to the account of the outer query, so a responder on several of the projects
  // still appears once.
  const worksOn = (projects: number[]) =>
    exists(
      db
        .select({ id: accountProject.projectId })
        .from(accountProject)
        .where(and(eq(accountProject.accountId, account.id), inArray(accountProject.projectId, projects))),
    );
  // With own projects 1 and 2 and 1 chosen, a responder on 1 is listed and one on 2 alone is not;
  // one on 9 alone, or on no project, is listed too.
  return db
    .select({ reportToId: account.id, reportToName: distinctName })
    .from(account)
    .where(
      and(inArray(account.id, reportingResponders(db, managerId)), or(worksOn(chosen), not(worksOn(own)))),
    )
    .orderBy(asc(account.userName), asc(account.id));
}

/** Every entry, also those that can no longer be chosen for a new concern: older concerns have them. */
const searchEntries = (
  db: Db,
  kind: "category" | "location",
  table: typeof category | typeof incidentLocation,
  clientId: number,
  languageId: number,
) => {
  // The same label is selected and sorted by, so the order follows the language of the reader.
  const name = shownLabel(kind, table, languageId);
  // The cast only settles the union for the type checker; the rows come from the table passed in.
  return db
    .select({ id: table.id, name })
    .from(table as typeof category)
    .where(eq(table.clientId, clientId))
    .orderBy(asc(name), asc(table.id));
};
export const searchCategories = (db: Db, clientId: number, languageId: number) =>
  searchEntries(db, "category", category, clientId, languageId);
export const searchLocations = (db: Db, clientId: number, languageId: number) =>
  searchEntries(db, "location", incidentLocation, clientId, languageId);
