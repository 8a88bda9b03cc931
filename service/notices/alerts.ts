/*
 * Lists, saves and switches the alerts that a project shows on a range of days. Both ways of
 * changing a stored alert run through changeAlert, which locks the row, applies the changes and
 * then checks the days; a new alert is inserted and checked the same way. Because the check
 * follows the write, it has to run in the transaction of that write, where a refusal undoes it.
 * Project ids from the body are resolved against what the caller reaches before they are used.
 */
import { and, desc, eq, gte, inArray, lte, ne } from "drizzle-orm";
import type { RequestOf } from "../../contract/endpoint";
import type { alerts } from "../../contract/notices";
import { type Db, single } from "../core/database";
import { parseDay, sentDay } from "../core/days";
import { assertRoom } from "../core/list-limit";
import { activeFilter, lockRow } from "../core/records";
import { badInput, notFound, Refusal } from "../core/refusal";
import { flag } from "../core/text";
import type { Caller } from "../requests/caller";
import type { HandlersOf } from "../requests/endpoints";
import { changedBy, enteredBy } from "../requests/forms";
import { changeOnce } from "../requests/idempotency";
import { clientScope, projectFor, projectScope } from "../requests/scope";
import { project } from "../tables/clients";
import { holidayNotice } from "../tables/concerns";
import { checkFilled } from "./input";

type Alert = typeof holidayNotice.$inferSelect;

/** Of a project's active alerts no two share a day. Call it for what is stored: a refusal takes that back. */
async function checkDays(tx: Db, { id, projectId, startDate, endDate, active }: Alert) {
  // An alert for a single day, with equal dates, is allowed.
  if (startDate > endDate) throw badInput("End Date must be greater than start date");
  // Inactive alerts may overlap others, until somebody activates them.
  if (!active) return;
  // Makes writers of one project wait for each other. Without it two overlapping alerts saved at
  // once would each be counted before the other is visible, and both would pass.
  await lockRow(tx, project, projectId);
  // Both ends count as taken: with 3 to 5 March stored, 5 to 7 March is refused, as 3 <= 7 and 5
  // >= 5. The alert's own row is left out, or it would clash with itself.
  const overlaps = and(
    eq(holidayNotice.projectId, projectId),
    eq(holidayNotice.active, true),
    ne(holidayNotice.id, id),
    lte(holidayNotice.startDate, endDate),
    gte(holidayNotice.endDate, startDate),
  );
  if ((await tx.$count(holidayNotice, overlaps)) > 0)
    throw new Refusal(204, "Selected date range already exists.");
}

/** Changes an alert of a project that the caller reaches. */
async function changeAlert(
  tx: Db,
  caller: Caller,
  id: number,
  changesIn: (stored: Alert) => Partial<Alert> | Promise<Partial<Alert>>,
) {
  // Locked before it is read, so that the changes are merged into the current row and not into one
  // that another transaction is replacing.
  await lockRow(tx, holidayNotice, id);
  // An alert of a project beyond the caller's reach is answered like one that does not exist.
  const isOwn = and(
    eq(holidayNotice.id, id),
    inArray(holidayNotice.projectId, await projectScope(tx, caller)),
  );
  const [stored] = await tx.select().from(holidayNotice).where(isOwn);
  if (!stored) throw notFound();
  // Fields that the change does not mention keep their stored value, and the day check sees the
  // complete alert.
  const changed = { ...stored, ...(await changesIn(stored)) };
  await tx.update(holidayNotice).set(changed).where(isOwn);
  await checkDays(tx, changed);
}

function readDays(start: string, end: string) {
  const [startDate, endDate] = [parseDay(start), parseDay(end)];
  if (!startDate || !endDate) throw badInput("Please enter two dates that exist, as MM/DD/YYYY.");
  return { startDate, endDate };
}

const alertForm = {
  valuesOf: ({ holidayMessage: sent }: Pick<RequestOf<typeof alerts.saveOrUpdate>, "holidayMessage">) => ({
    projectId: sent.projectId,
    ...readDays(sent.holidayStartDate, sent.holidayEndDate),
    message: sent.message.trim(),
    active: sent.active === "Y",
  }),
  check: ({ message }: { message?: string }) => checkFilled(message, "Please enter the message."),
};

export const alertHandlers: HandlersOf<typeof alerts> = {
  getHolidayMessageDetailList: async ({ db, caller, body }) => {
    // The resolved project is used from here on, not the id that was sent. The name hides the
    // imported table within this handler.
    const project = await projectFor(db, caller, body.projectId);
    const found = await db
      .select()
      .from(holidayNotice)
      .where(and(eq(holidayNotice.projectId, project.id), activeFilter(holidayNotice, body.active)))
      .orderBy(desc(holidayNotice.startDate), desc(holidayNotice.id));
    return {
      holidayMessageLists: found.map(({ id, startDate, endDate, message, active }) => ({
        holidayId: id,
        holidayStartDate: sentDay(startDate),
        holidayEndDate: sentDay(endDate),
        message,
        projectId: project.id,
        projectName: project.name,
        // An alert is shown to readers of every language; the form sends this one.
        languageId: 1,
        languageName: "English",
        active: flag(active),
      })),
    };
  },

  saveOrUpdate: (call) =>
    changeOnce(call, async (tx) => {
      const { caller, body } = call;
      // Called for its refusal alone; the result is not needed.
      clientScope(caller, body.clientId);
      // Replaces a sent project id by the one the caller is found to reach, so an alert cannot be
      // moved to a foreign project. Changes without a project pass through.
      const reached = async <Values extends Partial<Alert>>(values: Values) =>
        values.projectId === undefined
          ? values
          : { ...values, projectId: (await projectFor(tx, caller, values.projectId)).id };
      const { holidayId: id } = body.holidayMessage;
      // An id of 0 means a new alert.
      if (id !== 0)
        await changeAlert(tx, caller, id, (stored) => reached(changedBy(stored, body, alertForm)));
      else {
        const values = await reached(enteredBy(body, alertForm));
        await assertRoom(tx, holidayNotice.projectId, values.projectId);
        // Inserted first, because the check needs the new id to leave this row out of its count.
        await checkDays(tx, single(await tx.insert(holidayNotice).values(values).returning()));
      }
      return {};
    }),

  changeStatus: ({ db, caller, body }) =>
    db.transaction(async (tx) => {
      clientScope(caller, body.clientId);
      const { holidayId, active } = body.holidayMessage;
      // Here the sent state is the one to set. Activating can be refused, if another active alert
      // has taken one of the days meanwhile.
      await changeAlert(tx, caller, holidayId, () => ({ active: active === "Y" }));
      return {};
    }),
};
