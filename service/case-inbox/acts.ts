import { lockForResponder, markClosing, setStatus } from "../concerns/shared";
import type { Db } from "../core/database";
import { post } from "../core/outbox";
import { notFound, Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import type { Caller } from "../requests/caller";
import type { Call } from "../requests/endpoints";
import { wasDone } from "../requests/idempotency";
import type { ConcernStatus, concern } from "../tables/concerns";
import * as queries from "./queries";

type Concern = typeof concern.$inferSelect;

/** What an action on a concern needs of its request. */
type Act = Pick<Call<unknown>, "db" | "caller" | "request">;

const maxResponses = 20;
const beingWorkedOn: ConcernStatus[] = ["New", "Pending"];

/** A colleague may have changed the status since the page was loaded. */
function assertStatus(concerns: Concern[], allowed: ConcernStatus[]) {
  if (concerns.some(({ status }) => !allowed.includes(status)))
    throw new Refusal(409, "Somebody else has moved this concern in the meantime. Please refresh the list.", {
      messageKey: "refusal_moved",
    });
}

/** How many entries by others a page showed of each concern, in the order of their ids. Not all pages say. */
type Shown = number[] | undefined;

/** Refuses what was decided before the newest entry could be read. */
async function assertNewestShown(tx: Db, { userId }: Caller, ids: number[], shown: Shown) {
  if (!shown) return;
  const counts = await queries.entryCounts(tx, ids, userId);
  if (ids.some((id, i) => (counts.get(id) ?? 0) > (shown[i] ?? 0)))
    throw new Refusal(409, "Something new was written in the meantime. Please read it before you go on.", {
      messageKey: "refusal_newEntry",
    });
}

interface Move {
  from: ConcernStatus[];
  to: ConcernStatus;
  reason: string;
  comment?: string;
}

/** The one place where concerns change their status: all of them or none. Those already there stay as they are. */
async function move(tx: Db, caller: Caller, concerns: Concern[], { from, to, reason, comment = "" }: Move) {
  const moving = concerns.filter((concern) => concern.status !== to);
  assertStatus(moving, from);
  if (moving.length === 0) return;
  const moves = moving.map(({ id, status }) => ({
    concernId: id,
    from: status,
    to,
    reason,
    comment,
    byId: caller.userId,
  }));
  await setStatus(tx, moves, to);
}

export const junk = ({ db, caller }: Act, ids: number[], comment: string, shown: Shown) =>
  db.transaction(async (tx) => {
    const concerns = await lockForResponder(tx, caller, ids);
    await assertNewestShown(tx, caller, ids, shown);
    await move(tx, caller, concerns, { from: beingWorkedOn, to: "Junk", reason: "junk", comment });
  });

export const takeBack = ({ db, caller }: Act, ids: number[], to: "New" | "Pending") =>
  db.transaction(async (tx) => {
    const concerns = await lockForResponder(tx, caller, ids);
    const isReopening = to === "Pending";
    const from: ConcernStatus[] = [isReopening ? "Closed" : "Junk"];
    await move(tx, caller, concerns, { from, to, reason: isReopening ? "reopened" : "no junk" });
    if (isReopening) await markClosing(tx, ids);
  });

/** The push holds no detail, because others may see the phone. */
async function tellReporter(tx: Db, { id, reporterId, languageId }: Concern) {
  await queries.showAsNews(tx, id);
  const body = await screenText(tx, languageId, "push_new_message", "You have a new message.");
  await post(tx, { channel: "push", recipient: String(reporterId), body });
}

export const ask = (act: Act, concernId: number, question: string) =>
  act.db.transaction(async (tx) => {
    const { caller } = act;
    if (await wasDone(tx, act)) return;
    const concerns = await lockForResponder(tx, caller, [concernId]);
    assertStatus(concerns, beingWorkedOn);
    const text = question.trim();
    if (!text)
      throw new Refusal(204, "Please enter request.", { messageKey: "inbox_teacher_lblmoreinfovalidation" });
    await queries.addQuestion(tx, { concernId, authorId: caller.userId, text });
    for (const concern of concerns) await tellReporter(tx, concern);
  });

interface Response {
  action: string;
  comment: string;
  /** What becomes of the concern. */
  status: "Pending" | "Closed";
  shown: Shown;
}

async function actionFor(tx: Db, caller: Caller, name: string, present?: number) {
  const action = await queries.actionByName(tx, caller.clientId, name);
  if (!action || !(action.active || action.id === present))
    throw new Refusal(204, "Please select action type", {
      messageKey: "inbox_teacherresponseactionselectionvalidation",
    });
  return action;
}

export const respond = (act: Act, concernId: number, { action: name, comment, status, shown }: Response) =>
  act.db.transaction(async (tx) => {
    const { caller } = act;
    if (await wasDone(tx, act)) return;
    const concerns = await lockForResponder(tx, caller, [concernId]);
    assertStatus(concerns, beingWorkedOn);
    await assertNewestShown(tx, caller, [concernId], shown);
    if ((await queries.responseCount(tx, concernId)) >= maxResponses)
      throw new Refusal(409, "Only 20 responses are allowed.", {
        messageKey: "inbox_teacherresponseaddlimitvalition",
      });
    const action = await actionFor(tx, caller, name);
    await move(tx, caller, concerns, { from: beingWorkedOn, to: status, reason: name, comment });
    const response = { concernId, actionId: action.id, comment, byId: caller.userId };
    await queries.addResponse(tx, { ...response, closedConcern: status === "Closed" });
    for (const concern of concerns) await tellReporter(tx, concern);
  });

/** A response of a concern that is Pending: only there can it still be changed. */
async function lockResponse(tx: Db, caller: Caller, id: number) {
  const response = await queries.responseById(tx, id);
  if (!response) throw notFound();
  const concerns = await lockForResponder(tx, caller, [response.concernId]);
  assertStatus(concerns, ["Pending"]);
  return { concerns, response };
}

export const editResponse = (
  { db, caller }: Act,
  id: number,
  { action: name, comment, status, shown }: Response,
) =>
  db.transaction(async (tx) => {
    const { concerns, response } = await lockResponse(tx, caller, id);
    await assertNewestShown(tx, caller, [response.concernId], shown);
    const action = await actionFor(tx, caller, name, response.actionId);
    const isChanged = action.id !== response.actionId || comment !== response.comment;
    const values = { actionId: action.id, comment, commentShared: true };
    const edit = isChanged ? { updatedById: caller.userId, updatedAt: new Date() } : {};
    // Deleted by somebody else since it was looked up.
    if (!(await queries.changeResponse(tx, id, { ...values, ...edit }))) throw notFound();
    await move(tx, caller, concerns, { from: ["Pending"], to: status, reason: name, comment });
    if (status === "Closed") await markClosing(tx, [response.concernId], id);
    if (isChanged || status === "Closed" || !response.commentShared)
      for (const concern of concerns) await tellReporter(tx, concern);
  });

export const deleteResponse = ({ db, caller }: Act, id: number) =>
  db.transaction(async (tx) => {
    await lockResponse(tx, caller, id);
    await queries.changeResponse(tx, id, { deletedAt: new Date(), updatedById: caller.userId });
  });
