/*
 * Lists, saves and switches the events of a project, and offers its active surveys for choice. A
 * save runs in one changeOnce transaction: eventForm maps the request to columns and checks it,
 * checkReferences makes sure that the ids belong to the caller's organisation or project, and then
 * the row is added or changed. A new event also takes over the reply options that its author
 * entered in advance. The ids of related records are kept in arrays on the event and travel as
 * comma-separated lists.
 */
import { and, asc, desc, eq, isNull, type SQLWrapper, sql } from "drizzle-orm";
import type { AnyPgColumn, PgTable } from "drizzle-orm/pg-core";
import type { RequestOf } from "../../contract/endpoint";
import type { events, ListedEvent, surveys } from "../../contract/notices/events";
import { type Db, single } from "../core/database";
import { assertRoom } from "../core/list-limit";
import { activeFilter, lockRow, parseIds } from "../core/records";
import { badInput, notFound } from "../core/refusal";
import { decodedText, flag } from "../core/text";
import type { HandlersOf } from "../requests/endpoints";
import { changedBy, enteredBy } from "../requests/forms";
import { changeOnce } from "../requests/idempotency";
import { changeOwn, ownRow, switchOwn } from "../requests/scope";
import { customerSegment } from "../tables/customers";
import { resolutionOption, riskType } from "../tables/lookup-lists";
import { escalationMethod, notificationEvent as event, eventOption } from "../tables/notices";
import { rule } from "../tables/rules";
import { survey, surveyText } from "../tables/survey";
import { checkFilled, checkIds, type Place, placeOf } from "./input";
import { templateFor } from "./templates";

type Saved = RequestOf<typeof events.saveEventNotification>;

/**
 * Builds a subquery for each event that joins the names of the rows whose ids are in an array
 * column, ordered by id. An empty array gives an empty string and not null. `which` narrows the
 * rows further, as for the rules that are switched off.
 */
const namesOf = (table: PgTable & Record<"id" | "name", AnyPgColumn>, ids: SQLWrapper, which = sql`true`) =>
  sql<string>`(select coalesce(string_agg(${table.name}, ', ' order by ${table.id}), '')
    from ${table} where ${table.id} = any(${ids}) and ${which})`;

/** The latest saved is the last, which is the one that the editor opens. */
async function listEvents(db: Db, projectId: number, active?: string): Promise<ListedEvent[]> {
  // Each event has a risk type, so an inner join loses none, whereas the escalation method may be
  // null and needs a left join. The inactive rules are drawn from both rule arrays together, and a
  // rule that is in both is named once.
  const found = await db
    .select({
      row: event,
      riskName: riskType.name,
      escHeaderName: escalationMethod.name,
      customerGroup: namesOf(customerSegment, event.segmentIds),
      resolutionNames: namesOf(resolutionOption, event.resolutionIds),
      inactiveRules: namesOf(rule, sql`${event.ruleIds} || ${event.excludeRuleIds}`, sql`not ${rule.active}`),
    })
    .from(event)
    .innerJoin(riskType, eq(riskType.id, event.riskTypeId))
    .leftJoin(escalationMethod, eq(escalationMethod.id, event.escalationMethodId))
    .where(and(eq(event.projectId, projectId), activeFilter(event, active)))
    .orderBy(asc(event.savedAt), asc(event.id));
  // The lists are written the way parseIds reads them in valuesOf. An event without rules answers
  // null for `ruleIds`, while the other lists are then empty strings.
  return found.map(({ row, ...names }) => ({
    ...names,
    eventId: row.id,
    eventNotificationId: row.id,
    eventMappingId: String(row.id),
    eventName: row.name,
    riskId: row.riskTypeId,
    escalationHeaderId: row.escalationMethodId,
    emailTemplateId: row.mailTemplateId,
    message: row.smsText,
    message2: row.emailText,
    message3: row.voiceText,
    customerGroupId: row.segmentIds.join(","),
    ruleIds: row.ruleIds.join(",") || null,
    excludeRuleIds: row.excludeRuleIds.join(","),
    resolutions: row.resolutionIds.join(","),
    surveyListId: row.surveyIds.join(","),
    reachoutPercentage: row.percentage,
    active: flag(row.active),
    isClamoro: flag(row.isClamoro),
    alertTypeId: row.alertTypeId,
    criteriaOperator: row.criteriaOperator,
    criteriaValue: row.criteriaValue,
  }));
}

const eventForm = {
  // Without `extras` their three keys are missing from the result and not set to null, so a save
  // that does not send them leaves the stored values as they are. An escalation method or template
  // id of 0 means none and becomes null. Anything but "N" counts as active, also an empty value.
  valuesOf: ({ eventNotification: sent, extras }: Pick<Saved, "eventNotification" | "extras">) => ({
    name: sent.eventName.trim(),
    riskTypeId: sent.riskId,
    escalationMethodId: sent.escalationHeaderId || null,
    smsText: decodedText(sent.message),
    emailText: decodedText(sent.message2),
    voiceText: decodedText(sent.message3),
    segmentIds: parseIds(sent.eventGroup),
    ruleIds: parseIds(sent.ruleIds),
    resolutionIds: parseIds(sent.resolutions),
    surveyIds: parseIds(sent.surveyListId),
    percentage: sent.reachoutPercentage,
    alertTypeId: sent.alertTypeId,
    criteriaOperator: sent.criteriaOperator,
    criteriaValue: sent.criteriaValue,
    active: sent.active !== "N",
    ...(extras && {
      excludeRuleIds: parseIds(extras.excludeRuleIds),
      mailTemplateId: extras.emailTemplateId || null,
      isClamoro: extras.isClamoro === "Y",
    }),
  }),
  check({ name, percentage = 0 }: { name?: string; percentage?: number }) {
    checkFilled(name, "Please enter Event");
    // Written as a negated range so that NaN is refused as well, for which both comparisons are
    // false.
    if (!(percentage >= 0 && percentage <= 100))
      throw badInput("Please enter valid reachout percentage (0 to 100).");
  },
};

/** Only what was changed is looked up, and whether it is active does not matter: an event keeps what was switched off. */
async function checkReferences(
  tx: Db,
  { clientId, projectId }: Place,
  changed: Partial<ReturnType<typeof eventForm.valuesOf>>,
) {
  // These lists belong to the whole organisation, while rules and surveys belong to one project.
  // The two groups are kept apart because a different column has to match.
  const ofClient = [
    [riskType, changed.riskTypeId],
    [escalationMethod, changed.escalationMethodId],
    [customerSegment, changed.segmentIds],
    [resolutionOption, changed.resolutionIds],
  ] as const;
  const ofProject = [
    [rule, changed.ruleIds],
    [rule, changed.excludeRuleIds],
    [survey, changed.surveyIds],
  ] as const;
  // Brings a single id, a list and a missing value into one shape: 7 becomes [7], while null and
  // undefined become an empty list.
  for (const [table, ids] of ofClient)
    await checkIds(tx, table, [ids ?? []].flat(), eq(table.clientId, clientId));
  for (const [table, ids] of ofProject) await checkIds(tx, table, ids ?? [], eq(table.projectId, projectId));
  // Looked up only for the refusal of a template that the organisation may not use. Null, which
  // removes the template from the event, needs no lookup.
  if (changed.mailTemplateId) await templateFor(tx, clientId, changed.mailTemplateId);
}

export async function eventOf(db: Db, { clientId, projectId }: Place, eventId: number) {
  const found = await ownRow(db, event, eventId, clientId);
  // An organisation can have several projects, so owning the event is not enough. The answer is
  // the same as for an event that does not exist.
  if (found.projectId !== projectId) throw notFound();
  return found;
}

/** The options that its author has entered before belong to it. */
async function addEvent(tx: Db, place: Place, authorId: number, body: Saved) {
  await assertRoom(tx, event.clientId, place.clientId);
  const values = enteredBy(body, eventForm);
  // Everything entered counts as changed for a new event, so each of its ids is looked up before
  // the insert.
  await checkReferences(tx, place, values);
  const added = await tx
    .insert(event)
    .values({ ...place, ...values })
    .returning({ id: event.id });
  // Options without an event are drafts. The author is part of the condition, so a colleague who
  // is preparing another event in the same project keeps theirs.
  const isDraft = and(
    eq(eventOption.projectId, place.projectId),
    eq(eventOption.authorId, authorId),
    isNull(eventOption.eventId),
  );
  const { id } = single(added);
  // Runs in the transaction of the insert, so an event is not stored without its options.
  // Afterwards the author starts with an empty set of drafts.
  await tx.update(eventOption).set({ eventId: id }).where(isDraft);
  return id;
}

export const eventHandlers: HandlersOf<typeof events> = {
  getEventNotificationList: async ({ db, caller, body }) => ({
    eventNotifications: await listEvents(db, (await placeOf(db, caller, body)).projectId, body.active),
  }),

  saveEventNotification: (call) =>
    changeOnce(call, async (tx) => {
      const { caller, body } = call;
      const place = await placeOf(tx, caller, body);
      const { eventId } = body.eventNotification;
      // An id of 0 asks for a new event, and the id it was given goes back to the caller.
      if (eventId === 0)
        return { modifyStatus: true, eventId: await addEvent(tx, place, caller.userId, body) };
      // The lock comes before the row is read. Otherwise two saves at the same time could both
      // compare with the same old row, and the later one would work from outdated values.
      await lockRow(tx, event, eventId);
      const own = await eventOf(tx, place, eventId);
      const changed = changedBy(own, body, eventForm);
      await checkReferences(tx, place, changed);
      // Moves the event to the end of the list, even if nothing else has changed. Switching an
      // event on or off does not set this time here.
      await changeOwn(tx, event, own, { ...changed, savedAt: sql`now()` });
      return { modifyStatus: true, eventId };
    }),

  statusUpdateEventNotification: async ({ db, caller, body }) => {
    const own = await eventOf(db, await placeOf(db, caller, body), body.eventId);
    // `active` is the state that the caller sees: the test sends "Y" and the event is then
    // switched off.
    await switchOwn(db, event, own, body.active);
    return { modifyStatus: true };
  },
};

export const surveyHandlers: HandlersOf<typeof surveys> = {
  // The name is the header of the survey's text in language 1. The left join keeps surveys without
  // such a text, and one with id 7 is then called "Survey 7". The highest id comes first.
  createQuestionList: async ({ db, caller, body }) => ({
    createQuestionList: await db
      .select({
        id: survey.id,
        name: sql<string>`coalesce(${surveyText.texts} ->> 'SurveyHeader', 'Survey ' || ${survey.id})`,
      })
      .from(survey)
      .leftJoin(surveyText, and(eq(surveyText.surveyId, survey.id), eq(surveyText.languageId, 1)))
      .where(and(eq(survey.projectId, (await placeOf(db, caller, body)).projectId), eq(survey.active, true)))
      .orderBy(desc(survey.id)),
  }),
};
