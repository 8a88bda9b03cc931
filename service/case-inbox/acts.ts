/*
 * Carries out what a responder does to a concern in the inbox: asking its reporter a question,
 * responding, and correcting or deleting a recorded response. Each act gives `decide` two
 * functions: one names the concern, the page's `shown` and the statuses it may start from, the
 * other does the writing in the transaction it is handed. In the second, the refusals thrown here
 * come before the first write, and where reporters are told, that comes last.
 */
import { maxResponses } from "../../contract/response-limit";
import { addNews, forgetOldNews, markClosing } from "../concerns/shared";
import type { Db } from "../core/database";
import { postMany } from "../core/outbox";
import { notFound, Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { withoutMargins } from "../core/text";
import type { Caller } from "../requests/caller";
import { type Concern, now } from "../tables/concerns";
import { type Act, beingWorkedOn, decide, move, type Shown } from "./deciding";
import * as queries from "./queries";
import { mayChange, type Recorded } from "./responses";

/** The pushes hold no detail, because others may see the phone. */
export async function tellReporters(tx: Db, concerns: Concern[]) {
  const ids = concerns.map(({ id }) => id);
  await queries.showAsNews(tx, ids);
  // Each reporter language gets its own text, so the pushes are queued in one batch per language.
  for (const languageId of await queries.reporterLanguages(tx, ids)) {
    const body = await screenText(tx, languageId, "push_new_message", "You have a new message.");
    await postMany(tx, queries.pushes(tx, ids, languageId, body), { from: null });
  }
}

export const ask = (act: Act, concernId: number, question: string, shown: Shown) =>
  decide(
    act,
    () => ({ ids: [concernId], shown, from: beingWorkedOn }),
    async (tx, concerns) => {
      const text = withoutMargins(question);
      if (!text)
        throw new Refusal(204, "Please enter request.", {
          messageKey: "inbox_teacher_lblmoreinfovalidation",
        });
      await queries.addQuestion(tx, { concernId, authorId: act.caller.userId, text });
      await addNews(tx, concernId, act.caller.userId);
      await tellReporters(tx, concerns);
    },
  );

interface Response {
  action: string;
  comment: string;
  /** What becomes of the concern. */
  status: "Pending" | "Closed";
  shown: Shown;
}

/**
 * `present` is the action that the response already has. An inactive action passes only where it
 * is that one, so a comment can be corrected after its action was withdrawn. `respond` passes none
 * and so takes active actions only.
 */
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
      // Checked before anything is written: with `maxResponses` recorded, the next one is refused,
      // also where it would close the concern.
      if ((await queries.responseCount(tx, concernId)) >= maxResponses)
        throw new Refusal(409, "Only {count} responses are allowed.", {
          messageKey: "inbox_teacherresponseaddlimitvalition",
          messageValues: { count: maxResponses },
        });
      const action = await actionFor(tx, caller, name);
      const response = { concernId, actionId: action.id, comment, byId: caller.userId };
      await queries.addResponse(tx, { ...response, closedConcern: status === "Closed" });
      await addNews(tx, concernId, caller.userId);
      await move(tx, caller, concerns, { to: status, reason: name, comment });
      await tellReporters(tx, concerns);
    },
  );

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
      // The caller knows only the response, so its concern has to be looked up before `decide` can
      // be told which one is meant.
      const response = await queries.responseById(tx, id);
      if (!response) throw notFound();
      return { ids: [response.concernId], shown, from: beingWorkedOn };
    },
    async (tx, [concern]) => {
      // Read again, now that nobody else can change it.
      const response = await queries.responseById(tx, id);
      // Deletion only sets `deletedAt`, so the row can still be found and has to be turned away
      // here.
      if (!concern || !response || response.deletedAt) throw notFound();
      if (!(await mayChange(tx, act.caller, concern))(response))
        throw new Refusal(
          403,
          "This report was escalated. Only the people it went to can change this response.",
          {
            messageKey: "refusal_higherLevel",
          },
        );
      await change(tx, response, concern);
    },
  );

/** Without a `comment`, the recorded one stays. */
export const editResponse = (act: Act, id: number, edit: Omit<Response, "comment"> & { comment?: string }) =>
  changeRecorded(act, id, edit.shown, async (tx, response, concern) => {
    const { caller } = act;
    const { action: name, status, comment = response.comment } = edit;
    const action = await actionFor(tx, caller, name, response.actionId);
    const isChanged = action.id !== response.actionId || comment !== response.comment;
    const editor = isChanged ? { updatedById: caller.userId, updatedAt: now } : {};
    // Closing is news even with the same action and comment, and so is a comment that was not
    // shared before. Saving unchanged values as Pending on a shared comment is not: no push is
    // withdrawn or sent.
    const isNews = isChanged || status === "Closed" || !response.commentShared;
    // Goes before `tellReporters`, so that the new push replaces the old one instead of joining
    // it.
    if (isNews) await queries.withdrawResponsePush(tx, concern, id);
    await queries.changeResponse(tx, id, { actionId: action.id, comment, commentShared: true, ...editor });
    if (isChanged) await addNews(tx, concern.id, caller.userId);
    await move(tx, caller, [concern], { to: status, reason: name, comment });
    // `respond` records the closing with the new response; here an older one closes the concern,
    // so its id is passed along.
    if (status === "Closed") await markClosing(tx, [concern.id], id);
    if (isNews) await tellReporters(tx, [concern]);
  });

export const deleteResponse = (act: Act, id: number, shown: Shown) =>
  changeRecorded(act, id, shown, async (tx, _response, concern) => {
    await queries.withdrawResponsePush(tx, concern, id);
    await queries.changeResponse(tx, id, { deletedAt: now, updatedById: act.caller.userId });
    await addNews(tx, concern.id, act.caller.userId);
    await forgetOldNews(tx, [concern.id]);
  });
