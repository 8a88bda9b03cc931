import { and, desc, eq, gte, inArray, lte, ne } from "drizzle-orm";
import type { RequestOf } from "../../contract/endpoint";
import type { alerts } from "../../contract/notices";
import { type Db, single } from "../core/database";
import { parseDay, sentDay } from "../core/days";
import { activeFilter, changedFields, lockRow } from "../core/records";
import { badInput, notFound, Refusal } from "../core/refusal";
import { flag } from "../core/text";
import type { Caller } from "../requests/caller";
import type { HandlersOf } from "../requests/endpoints";
import { changeOnce } from "../requests/idempotency";
import { clientScope, projectFor, projectScope } from "../requests/scope";
import { project } from "../tables/clients";
import { holidayNotice } from "../tables/concerns";
import { required } from "./input";

type Alert = typeof holidayNotice.$inferSelect;

/** Of a project's active alerts no two share a day. Call it for what is stored: a refusal takes that back. */
async function checkDays(tx: Db, { id, projectId, startDate, endDate, active }: Alert) {
  if (startDate > endDate) throw badInput("End Date must be greater than start date");
  if (!active) return;
  await lockRow(tx, project, projectId);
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
async function changeAlert(tx: Db, caller: Caller, id: number, values: Partial<Alert>) {
  const isOwn = inArray(holidayNotice.projectId, await projectScope(tx, caller));
  const [changed] = await tx
    .update(holidayNotice)
    // The id is among them, since a form may have changed nothing.
    .set({ ...values, id })
    .where(and(eq(holidayNotice.id, id), isOwn))
    .returning();
  if (!changed) throw notFound();
  await checkDays(tx, changed);
}

function readDays(start: string, end: string) {
  const [startDate, endDate] = [parseDay(start), parseDay(end)];
  if (!startDate || !endDate) throw badInput("Please enter two dates that exist, as MM/DD/YYYY.");
  return { startDate, endDate };
}

type Sent = RequestOf<typeof alerts.saveOrUpdate>["holidayMessage"];

const valuesOf = ({ projectId, holidayStartDate, holidayEndDate, message, active }: Sent) => ({
  projectId,
  ...readDays(holidayStartDate, holidayEndDate),
  message: required(message, "Please enter the message."),
  active: active === "Y",
});

export const alertHandlers: HandlersOf<typeof alerts> = {
  getHolidayMessageDetailList: async ({ db, caller, body }) => {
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
      clientScope(caller, body.clientId);
      const { holidayId: id, projectId } = body.holidayMessage;
      const sent = {
        ...valuesOf(body.holidayMessage),
        projectId: (await projectFor(tx, caller, projectId)).id,
      };
      if (id === 0) await checkDays(tx, single(await tx.insert(holidayNotice).values(sent).returning()));
      else await changeAlert(tx, caller, id, changedFields(sent, body.loaded && valuesOf(body.loaded)));
      return {};
    }),

  changeStatus: ({ db, caller, body }) =>
    db.transaction(async (tx) => {
      clientScope(caller, body.clientId);
      const { holidayId, active } = body.holidayMessage;
      await changeAlert(tx, caller, holidayId, { active: active === "Y" });
      return {};
    }),
};
