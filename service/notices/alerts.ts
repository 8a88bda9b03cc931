import { and, desc, eq, gte, inArray, lte, ne } from "drizzle-orm";
import type { RequestOf } from "../../contract/endpoint";
import type { alerts } from "../../contract/notices";
import type { Db } from "../core/database";
import { parseDay, sentDay } from "../core/days";
import { activeFilter, changedFields, lockRow } from "../core/records";
import { notFound, Refusal } from "../core/refusal";
import { flag } from "../core/text";
import type { Caller } from "../requests/caller";
import type { HandlersOf } from "../requests/endpoints";
import { clientScope, projectFor, projectScope } from "../requests/scope";
import { project } from "../tables/clients";
import { holidayNotice } from "../tables/concerns";
import { badInput, required } from "./input";

type Alert = typeof holidayNotice.$inferSelect;

async function ownAlert(tx: Db, caller: Caller, id: number): Promise<Alert> {
  const isOwn = inArray(holidayNotice.projectId, await projectScope(tx, caller));
  const [found] = await tx
    .select()
    .from(holidayNotice)
    .where(and(eq(holidayNotice.id, id), isOwn))
    .for("update");
  if (!found) throw notFound();
  return found;
}

async function refuseOverlap(tx: Db, { id, projectId, startDate, endDate }: Alert) {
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

function readDays(start: string, end: string) {
  const [startDate, endDate] = [parseDay(start), parseDay(end)];
  if (!startDate || !endDate) throw badInput("Please enter two dates that exist, as MM/DD/YYYY.");
  if (startDate > endDate) throw badInput("End Date must be greater than start date");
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
    call.db.transaction(async (tx) => {
      const { caller, body } = call;
      clientScope(caller, body.clientId);
      const { holidayId: id, projectId } = body.holidayMessage;
      const sent = {
        ...valuesOf(body.holidayMessage),
        projectId: (await projectFor(tx, caller, projectId)).id,
      };
      const stored = id === 0 ? undefined : await ownAlert(tx, caller, id);
      const values = { ...sent, ...stored, ...changedFields(sent, body.loaded && valuesOf(body.loaded)) };
      if (values.startDate > values.endDate) throw badInput("End Date must be greater than start date");
      if (values.active) await refuseOverlap(tx, { id, ...values });
      if (id === 0) await tx.insert(holidayNotice).values(values);
      else await tx.update(holidayNotice).set(values).where(eq(holidayNotice.id, id));
      return {};
    }),

  changeStatus: ({ db, caller, body }) =>
    db.transaction(async (tx) => {
      clientScope(caller, body.clientId);
      const alert = await ownAlert(tx, caller, body.holidayMessage.holidayId);
      const active = body.holidayMessage.active === "Y";
      if (active) await refuseOverlap(tx, alert);
      await tx.update(holidayNotice).set({ active }).where(eq(holidayNotice.id, alert.id));
      return {};
    }),
};
