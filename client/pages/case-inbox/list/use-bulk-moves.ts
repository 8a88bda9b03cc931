import { useState } from "react";
import { accepted } from "../../../common/request";
import { attemptSave } from "../../../common/request/attempts";
import { type LabelKey, text } from "../../../common/texts/labels";
import { askFirst, askToRestore } from "../dialogs";
import { useKind } from "../inbox-kind";
import { changeStatus, movedNote, sendToJunk } from "../moves";
import type { InboxState, OpenCase } from "../use-inbox";
import type { Selection } from "./use-selection";

const idsOf = (cases: OpenCase[]) => cases.map(({ row }) => row.voxtrelId);

/** What became of the last move. */
interface Result {
  /** Gone to Junk: what is ticked or asked afterwards does not change what Undo undoes. */
  junked: OpenCase[];
  /** Those that stay have to be looked at. */
  staying: { opened: OpenCase; reason: string }[];
  back?: string;
}
const nothing: Result = { junked: [], staying: [] };

/** Moves the ticked concerns to Junk and back, and takes the last such move back. */
export function useBulkMoves(inbox: InboxState, selection: Selection) {
  const { confirmsAll, junkReply, writerFor } = useKind();
  const { status, userId } = inbox.list.query;
  const actingUserId = writerFor(status, userId)?.userId ?? userId;
  const [result, setResult] = useState(nothing);

  const chosen = inbox.list.rows
    .map((row, i) => ({ row, position: inbox.list.from + i }))
    .filter(({ row }) => selection.ids.includes(row.voxtrelId));

  /** Each is judged by itself: gives those that have moved, and those that stay. */
  async function move(cases: OpenCase[], send: (ids: number[]) => ReturnType<typeof changeStatus>) {
    const answer = await attemptSave(() => send(idsOf(cases)));
    if (!answer) return undefined;
    inbox.notify("");
    // The tick of one that stays would keep new reports out of the list.
    selection.clear();
    const judged = cases.map((opened) => {
      const stay = answer.stays?.find(({ voxtrelId }) => voxtrelId === opened.row.voxtrelId);
      if (stay) return { opened, reason: text(stay.messageKey as LabelKey, stay.reason) };
      return { opened, reason: accepted(answer) || answer.stays ? "" : answer.responseMessage };
    });
    return {
      moved: judged.filter(({ reason }) => !reason).map(({ opened }) => opened),
      staying: judged.filter(({ reason }) => reason),
    };
  }

  async function restore(dialog: string, cases: OpenCase[]) {
    if (confirmsAll && !(await askToRestore(dialog))) return;
    const done = await move(cases, (ids) => changeStatus(ids, "New", { userId: actingUserId }));
    if (!done) return;
    const { moved, staying } = done;
    inbox.countMoved(moved.length, "Junk", "New");
    const back = moved.length > 0 ? movedNote(idsOf(moved), "New") : "";
    if (staying.length === 0) return inbox.reopen(status, back);
    setResult({ junked: [], staying, back });
    await inbox.reload();
  }

  async function junk() {
    const question = "Do you want to move this incident from New to Junk?";
    const dialog = "Confirm_msgBulkJunkMessages";
    if (confirmsAll && !(await askFirst(dialog, text("confirmationMsgBulkNewtoJunk", question)))) return;
    const done = await move(chosen, (ids) => sendToJunk(ids, junkReply(true)));
    if (!done) return;
    const { moved, staying } = done;
    inbox.countMoved(moved.length, status, "Junk");
    setResult({ junked: moved.length > 0 ? moved : result.junked, staying });
    await inbox.reload();
  }

  return {
    ...result,
    forget: () => setResult(nothing),
    undo: () => restore("Confirm_msgBulkJunkToNewMessages", result.junked),
    move: () => (status === "Junk" ? restore("Confirm_msgBulkNewToJunkMessages", chosen) : junk()),
  };
}

export type BulkMoves = ReturnType<typeof useBulkMoves>;
