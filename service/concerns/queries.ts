/*
 * Reads what a reporter can choose from, settles which project applies, and makes the small
 * changes to a single concern. The conditions for offered categories and for open projects are
 * each written once, so the lists shown and the check of what was sent back agree. Functions that
 * change a concern for a reader take the loaded row instead of an id. Prepared queries get their
 * varying ids through placeholders at execution.
 */
import { and, asc, desc, eq, exists, gte, lte, or, type Placeholder, sql } from "drizzle-orm";
import type { PgUpdateSetSource } from "drizzle-orm/pg-core";
import { type Db, single } from "../core/database";
import { prepared } from "../core/prepared";
import { isMeantFor, shownLabel } from "../lookup-lists/shared";
import type { Caller } from "../requests/caller";
import { project } from "../tables/clients";
import {
  type Concern,
  type ConcernStatus,
  concern,
  concernMove,
  holidayNotice,
  now,
} from "../tables/concerns";
import { category, incidentLocation } from "../tables/lookup-lists";
import { accountProject, person } from "../tables/people";
import { escalated } from "./events";

/**
 * For a stakeholder only categories of type "Positive" remain; for others the last condition is
 * undefined, and `and` leaves it out.
 */
const isOfferedTo = ({ clientId, userTypeCode, isStakeholder }: Caller) =>
  and(
    eq(category.clientId, clientId),
    eq(category.active, true),
    isMeantFor(userTypeCode),
    isStakeholder ? eq(category.type, "Positive") : undefined,
  );

export const categories = (db: Db, caller: Caller, languageId: number) =>
  db
    .select({
      id: category.id,
      name: shownLabel("category", category, languageId),
      categoryType: category.type,
    })
    .from(category)
    .where(isOfferedTo(caller))
    .orderBy(asc(category.id));

/**
 * Depends on the client alone: unlike categories, locations are not narrowed by the type of user.
 */
export const locations = (db: Db, clientId: number, languageId: number) =>
  db
    .select({ id: incidentLocation.id, name: shownLabel("location", incidentLocation, languageId) })
    .from(incidentLocation)
    .where(and(eq(incidentLocation.clientId, clientId), eq(incidentLocation.active, true)))
    .orderBy(asc(incidentLocation.id));

export const personsOf = (db: Db, accountId: number) =>
  db
    .select({ poiId: person.id, firstName: person.firstName, lastName: person.lastName })
    .from(person)
    .where(eq(person.accountId, accountId));

/** The project that a page names, if it is open to this person; else the person's own. */
function wantedOrOwnProject(db: Db, caller: Caller, wanted: number | Placeholder) {
  // Refers to the `project` row of the query it is placed in, and has no meaning outside one.
  const isMember = exists(
    db
      .select({ id: accountProject.projectId })
      .from(accountProject)
      .where(and(eq(accountProject.accountId, caller.userId), eq(accountProject.projectId, project.id))),
  );
  // An administrator may open any project of their own client without being a member.
  const isOpen = caller.isAdmin ? eq(project.clientId, caller.clientId) : isMember;
  // At most two projects match: the wanted one, if open, and the caller's own. True sorts before
  // false in descending order, so with 7 wanted and 3 as the own project the result is 7 when it
  // is open, and 3 otherwise. The own project needs no check of membership.
  return db
    .select({ id: project.id, timeZone: project.timeZone })
    .from(project)
    .where(or(and(eq(project.id, wanted), isOpen), eq(project.id, caller.projectId)))
    .orderBy(desc(eq(project.id, wanted)))
    .limit(1);
}

export const chosenProject = async (db: Db, caller: Caller, wanted: number) =>
  single(await wantedOrOwnProject(db, caller, wanted));

/**
 * The caller's values become part of the query as it is built; the three ids are filled in at
 * execution.
 */
const choiceRows = prepared((db, caller: Caller) => {
  const chosen = wantedOrOwnProject(db, caller, sql.placeholder("projectId")).as("chosen");
  // Gives a row only if both entries are active and belong to the caller's client. The join on the
  // client is what rules out a location of another one.
  const offeredPair = db
    .select({ id: category.id })
    .from(category)
    .innerJoin(incidentLocation, eq(incidentLocation.clientId, category.clientId))
    .where(
      and(
        isOfferedTo(caller),
        eq(category.id, sql.placeholder("categoryId")),
        eq(incidentLocation.id, sql.placeholder("locationId")),
        eq(incidentLocation.active, true),
      ),
    );
  // A pair that is not offered still gives a row, with `isOffered` false, so the project is known
  // either way.
  return db.select({ projectId: chosen.id, isOffered: exists(offeredPair).mapWith(Boolean) }).from(chosen);
});

/**
 * The keys must match the placeholder names in `choiceRows`, because the object is passed to
 * `execute` as it is.
 */
type Choices = { projectId: number; categoryId: number; locationId: number };

/** What counts of a reporter's choices: the project, and whether both list entries are offered. */
export const checkChoices = async (db: Db, caller: Caller, choices: Choices) =>
  single(await choiceRows(db, caller).execute(choices));

const oneProject = prepared((db) =>
  db
    .select()
    .from(project)
    .where(eq(project.id, sql.placeholder("id"))),
);

export async function projectById(db: Db, id: number) {
  const [found] = await oneProject(db).execute({ id });
  // A plain error and not a refusal: the inbox and the detail page take the id from the caller or
  // a loaded concern, not from the request body, so a missing project means broken data.
  if (!found) throw new Error(`There is no project ${id}.`);
  return found;
}

/** Nobody else changes the concern until the transaction ends. */
export const lock = (tx: Db, concernId: number) =>
  tx.select({ id: concern.id }).from(concern).where(eq(concern.id, concernId)).for("update");

/** When the reporter last asked for a higher level while the concern had this status. */
export async function lastEscalation(db: Db, concernId: number, from: ConcernStatus) {
  // Moves with another reason or out of another status do not count; without a match the result is
  // undefined.
  const [found] = await db
    .select({ at: concernMove.at })
    .from(concernMove)
    .where(
      and(
        eq(concernMove.concernId, concernId),
        eq(concernMove.reason, escalated),
        eq(concernMove.from, from),
      ),
    )
    .orderBy(desc(concernMove.at))
    .limit(1);
  return found?.at;
}

/**
 * Both the first and the last day count. Where notices overlap, the one that started later wins,
 * then the higher id: with one from the 1st to the 10th and another from the 5th to the 6th, the
 * 5th shows the second and the 7th the first again.
 */
export async function noticeOfDay(db: Db, projectId: number, day: string) {
  const [found] = await db
    .select({ message: holidayNotice.message })
    .from(holidayNotice)
    .where(
      and(
        eq(holidayNotice.projectId, projectId),
        eq(holidayNotice.active, true),
        lte(holidayNotice.startDate, day),
        gte(holidayNotice.endDate, day),
      ),
    )
    .orderBy(desc(holidayNotice.startDate), desc(holidayNotice.id))
    .limit(1);
  return found?.message;
}

/**
 * The reporter's side also records the time, against which `forgetOldNews` later measures what is
 * new. The responders' side is one flag for all of them; how far each has read is kept by
 * `noteReading`.
 */
const readMark = prepared((db, byReporter: boolean) =>
  db
    .update(concern)
    .set(byReporter ? { readByReporter: true, reporterReadAt: now } : { readByResponder: true })
    .where(eq(concern.id, sql.placeholder("id"))),
);
export const markRead = (db: Db, { id }: Concern, byReporter: boolean) =>
  readMark(db, byReporter).execute({ id });

/**
 * False while something is unread: the reporter would never learn of it. What is still on its way to the page counts as
 * read already.
 */
export async function removeForReporter(db: Db, { id }: Concern, shownVersion?: number) {
  // The conditions stand in the update itself, so no entry can slip in between a check and the
  // change. If the page showed version 4 and the concern is at 5, no row matches. Without a shown
  // version, only the read mark decides.
  const removed = await db
    .update(concern)
    .set({ inReporterInbox: false })
    .where(
      and(
        eq(concern.id, id),
        eq(concern.readByReporter, true),
        shownVersion === undefined ? undefined : lte(concern.version, shownVersion),
      ),
    )
    .returning({ id: concern.id });
  // No row also means false for an id that no longer exists.
  return removed.length > 0;
}

/** Takes the concern itself, which `concernFor` gives to those who may see it. */
export const change = (db: Db, { id }: Concern, values: PgUpdateSetSource<typeof concern>) =>
  db.update(concern).set(values).where(eq(concern.id, id));
