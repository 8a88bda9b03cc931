import { maxResponses } from "../../contract/response-limit";
import {
  forgetOldNews,
  higherLevel,
  lockForResponder,
  markClosing,
  newEntry,
  setStatus,
} from "../concerns/shared";
import type { Db } from "../core/database";
import { post } from "../core/outbox";
import { notFound, Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import type { Caller } from "../requests/caller";
import type { Call } from "../requests/endpoints";
import { wasDone } from "../requests/idempotency";
import { type ConcernStatus, type concern, now } from "../tables/concerns";
import * as queries from "./queries";

type Concern = typeof concern.$inferSelect;

/** What an action on a concern needs of its request. */
type Act = Pick<Call<unknown>, "db" | "caller" | "request">;

const beingWorkedOn: ConcernStatus[] = ["New", "Pending"];

/** A colleague may have changed the status since the page was loaded. */
function assertStatus(concerns: Concern[], allowed: ConcernStatus[]) {
  if (concerns.some(({ status }) => !allowed.includes(status)))
    throw new Refusal(409, "Somebody else has moved this concern in the meantime. Please refresh the list.", {
      messageKey: "refusal_moved",
    });
}

/** The version that a page showed of each concern, in the order of their ids. Not all pages say. */
export type Shown = number[] | undefined;

interface Decision {
  ids: number[];
  shown: Shown;
  /** The statuses in which it can be taken. */
  from: ConcernStatus[];
}

/**
 * Everything that responders do to concerns. They are locked, and no decision is taken twice or over something that its
 * page did not show.
 */
const decide = (
  act: Act,
  decisionOf: (tx: Db) => Promise<Decision> | Decision,
  carryOut: (tx: Db, concerns: Concern[]) => Promise<void>,
) =>
  act.db.transaction(async (tx) => {
    if (await wasDone(tx, act)) return;
    const { ids, shown, from } = await decisionOf(tx);
    const concerns = await lockForResponder(tx, act.caller, ids);
    assertStatus(concerns, from);
    if (shown && concerns.some(({ id, version }) => version > (shown[ids.indexOf(id)] ?? 0)))
      throw newEntry();
    await carryOut(tx, concerns);
  });

interface Move {
  to: ConcernStatus;
  reason: string;
  comment?: string;
}

/** The one place where responders change the status. Concerns already there stay as they are. */
async function move(tx: Db, caller: Caller, concerns: Concern[], { to, reason, comment = "" }: Move) {
  const moves = concerns
    .filter(({ status }) => status !== to)
    .map(({ id, status }) => ({ concernId: id, from: status, to, reason, comment, byId: caller.userId }));
  if (moves.length > 0) await setStatus(tx, moves, to);
  return moves.map(({ concernId }) => concernId);
}

/** Whoever a report is about must not make it vanish: an escalated one is answered, or judged by those who were asked. */
async function assertMayJunk(tx: Db, caller: Caller, concerns: Concern[]) {
  for (const concern of concerns) {
    if (!concern.escalatedAt || concern.status === "Junk") continue;
    const asked = await higherLevel(tx, concern);
    const isAsked = asked.some(({ id }) => id === caller.userId);
    if (isAsked && !(await queries.hasJunkedBefore(tx, concern.id, caller.userId))) continue;
    throw new Refusal(
      409,
      "The person who reported this asked for a higher level, so you cannot mark it as Junk. Please answer it.",
      {
        messageKey: "refusal_escalatedJunk",
      },
    );
  }
}

export const junk = (act: Act, ids: number[], comment: string, shown: Shown) =>
  decide(
    act,
    () => ({ ids, shown, from: [...beingWorkedOn, "Junk"] }),
    async (tx, concerns) => {
      await assertMayJunk(tx, act.caller, concerns);
      const moved = await move(tx, act.caller, concerns, { to: "Junk", reason: "junk", comment });
      await queries.showAsNews(tx, moved);
    },
  );

export const takeBack = (act: Act, ids: number[], to: "New" | "Pending", shown: Shown) =>
  decide(
    act,
    () => ({ ids, shown, from: [to === "Pending" ? "Closed" : "Junk", to] }),
    async (tx, concerns) => {
      const isReopening = to === "Pending";
      await move(tx, act.caller, concerns, { to, reason: isReopening ? "reopened" : "no junk" });
      if (isReopening) await markClosing(tx, ids);
      await forgetOldNews(tx, ids);
    },
  );

/** The push holds no detail, because others may see the phone. */
async function tellReporter(tx: Db, { id, reporterId, languageId }: Concern) {
  await queries.showAsNews(tx, [id]);
  const body = await screenText(tx, languageId, "push_new_message", "You have a new message.");
  await post(tx, { channel: "push", recipient: String(reporterId), body }, { from: null });
}

export const ask = (act: Act, concernId: number, question: string, shown: Shown) =>
  decide(
    act,
    () => ({ ids: [concernId], shown, from: beingWorkedOn }),
    async (tx, concerns) => {
      const text = question.trim();
      if (!text)
        throw new Refusal(204, "Please enter request.", {
          messageKey: "inbox_teacher_lblmoreinfovalidation",
        });
      await queries.addQuestion(tx, { concernId, authorId: act.caller.userId, text });
      for (const concern of concerns) await tellReporter(tx, concern);
    },
  );

interface Response {
  action: string;
  comment: string;
  /** What becomes of the concern. */
  status: "Pending" | "Closed";
  shown: Shown;
}

async function actionFor(tx: Db, caller: Caller, name: string, present?: number) {
  const action = await queries.actionByName(tx, caller.clientId, name);
  if (action && (action.active || action.id === present)) return action;
  if (action)
    throw new Refusal(204, "This action is no longer offered. Please choose another.", {
      messageKey: "refusal_actionGone",
    });
  throw new Refusal(204, "Please select action type", {
    messageKey: "inbox_teacherresponseactionselectionvalidation",
  });
}

export const respond = (act: Act, concernId: number, { action: name, comment, status, shown }: Response) =>
  decide(
    act,
    () => ({ ids: [concernId], shown, from: beingWorkedOn }),
    async (tx, concerns) => {
      const { caller } = act;
      if ((await queries.responseCount(tx, concernId)) >= maxResponses)
        throw new Refusal(409, "Only {count} responses are allowed.", {
          messageKey: "inbox_teacherresponseaddlimitvalition",
          messageValues: { count: maxResponses },
        });
      const action = await actionFor(tx, caller, name);
      const response = { concernId, actionId: action.id, comment, byId: caller.userId };
      await queries.addResponse(tx, { ...response, closedConcern: status === "Closed" });
      await move(tx, caller, concerns, { to: status, reason: name, comment });
      for (const concern of concerns) await tellReporter(tx, concern);
    },
  );

type Recorded = NonNullable<Awaited<ReturnType<typeof queries.responseById>>>;

/**
 * Once a concern is escalated, only the higher level changes what it has answered itself and what its reporter has
 * escalated: whoever is accused must not take back the own words before they are read.
 */
async function assertMayChange(
  tx: Db,
  caller: Caller,
  concern: Concern,
  { byId, updatedById, createdAt }: Recorded,
) {
  if (!concern.escalatedAt) return;
  const asked = await higherLevel(tx, concern);
  const isOfThem = (accountId: number) => asked.some(({ id }) => id === accountId);
  const stands = createdAt < concern.escalatedAt || isOfThem(updatedById ?? byId);
  if (stands && !isOfThem(caller.userId))
    throw new Refusal(403, "Only those who were asked for a higher level can change this response.", {
      messageKey: "refusal_higherLevel",
    });
}

/** A response can be changed while its concern is being worked on: also in New, where Junk that is taken back goes. */
const changeRecorded = (
  act: Act,
  id: number,
  shown: Shown,
  change: (tx: Db, response: Recorded, concern: Concern) => Promise<void>,
) =>
  decide(
    act,
    async (tx) => {
      const response = await queries.responseById(tx, id);
      if (!response) throw notFound();
      return { ids: [response.concernId], shown, from: beingWorkedOn };
    },
    async (tx, [concern]) => {
      // Read again, now that nobody else can change it.
      const response = await queries.responseById(tx, id);
      if (!concern || !response || response.deletedAt) throw notFound();
      await assertMayChange(tx, act.caller, concern, response);
      await change(tx, response, concern);
    },
  );

export const editResponse = (act: Act, id: number, { action: name, comment, status, shown }: Response) =>
  changeRecorded(act, id, shown, async (tx, response, concern) => {
    const { caller } = act;
    const action = await actionFor(tx, caller, name, response.actionId);
    const isChanged = action.id !== response.actionId || comment !== response.comment;
    const edit = isChanged ? { updatedById: caller.userId, updatedAt: now } : {};
    await queries.changeResponse(tx, id, { actionId: action.id, comment, commentShared: true, ...edit });
    await move(tx, caller, [concern], { to: status, reason: name, comment });
    if (status === "Closed") await markClosing(tx, [concern.id], id);
    if (isChanged || status === "Closed" || !response.commentShared) await tellReporter(tx, concern);
  });

export const deleteResponse = (act: Act, id: number, shown: Shown) =>
  changeRecorded(act, id, shown, async (tx, _response, concern) => {
    await queries.changeResponse(tx, id, { deletedAt: now, updatedById: act.caller.userId });
    await forgetOldNews(tx, [concern.id]);
  });
