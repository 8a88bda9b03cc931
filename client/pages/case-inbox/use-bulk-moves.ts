import { useState } from "react";
import { text } from "../../common/labels";
import { randomKey } from "../../common/random-key";
import { askFirst } from "./dialogs";
import { useKind } from "./inbox-kind";
import { changeStatus, movedNote, saveChange, sendToJunk } from "./moves";
import type { InboxState } from "./use-inbox";
import type { Selection } from "./use-selection";

/** Moves the ticked concerns to Junk and back, and takes the last such move back. */
export function useBulkMoves(inbox: InboxState, selection: Selection) {
  const { confirmsAll, junkReply, writerFor } = useKind();
  const { reopen, notify } = inbox;
  const { status, userId } = inbox.list.query;
  const actingUserId = writerFor(status, userId)?.userId ?? userId;
  /** Of the last move that succeeded: what is ticked or asked afterwards does not change what Undo undoes. */
  const [junked, setJunked] = useState<{ ids: number[]; undoKey?: string }>({ ids: [] });

  const versionsOf = (ids: number[]) =>
    inbox.list.rows.filter((row) => ids.includes(row.voxtrelId)).map((row) => row.version);

  async function restore(dialog: string, ids: number[], shown: { versions?: number[]; intent?: string }) {
    const question = "Do you want to move this incident from Junk to New?";
    if (confirmsAll && !(await askFirst(dialog, text("confirmationMsgBulkNewtoJunkRevert", question))))
      return;
    const send = () => changeStatus(ids, "New", { userId: actingUserId, ...shown });
    const isBack = await saveChange(send, notify);
    if (isBack) reopen(status, movedNote(ids, "New"));
    else if (isBack === false) await inbox.reload();
  }

  async function junk(ids: number[]) {
    const question = "Do you want to move this incident from New to Junk?";
    if (
      confirmsAll &&
      !(await askFirst("Confirm_msgBulkJunkMessages", text("confirmationMsgBulkNewtoJunk", question)))
    )
      return;
    const versions = versionsOf(ids);
    const isJunk = await saveChange(() => sendToJunk(ids, { ...junkReply(true), versions }), notify);
    if (isJunk === false) return inbox.reload();
    if (!isJunk) return;
    inbox.countMoved(ids.length, status, "Junk");
    // Undo sends the same words after each move of the same concerns, and stands for that move alone.
    setJunked({ ids, undoKey: randomKey() });
    selection.clear();
    await inbox.reload();
  }

  return {
    junked: junked.ids,
    forget: () => setJunked({ ids: [] }),
    undo: () => restore("Confirm_msgBulkJunkToNewMessages", junked.ids, { intent: junked.undoKey }),
    move: () =>
      status === "Junk"
        ? restore("Confirm_msgBulkNewToJunkMessages", selection.ids, { versions: versionsOf(selection.ids) })
        : junk(selection.ids),
  };
}

export type BulkMoves = ReturnType<typeof useBulkMoves>;
