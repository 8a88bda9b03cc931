import { useState } from "react";
import { text } from "../../common/labels";
import { changeStatus, movedNote, saved, sendToJunk, type Tell } from "./moves";
import { sure } from "./questions";
import type { Reopen } from "./reopen";
import type { InboxState } from "./use-inbox";
import type { Selection } from "./use-selection";

/** Moves the ticked concerns to Junk and back, and takes the last such move back. */
export function useBulkMoves(inbox: InboxState, selection: Selection, reopen: Reopen, tell: Tell) {
  const { status, userId } = inbox.list.question;
  /** Of the last move that succeeded: what is ticked or asked afterwards does not change what Undo undoes. */
  const [junked, setJunked] = useState<number[]>([]);

  async function restore(dialog: string, ids: number[]) {
    const question = "Do you want to move this incident from Junk to New?";
    if (!(await sure(dialog, text("confirmationMsgBulkNewtoJunkRevert", question)))) return;
    if (await saved(() => changeStatus(ids, "New", userId), tell)) reopen(status, movedNote(ids, "New"));
  }

  async function junk(ids: number[]) {
    const question = "Do you want to move this incident from New to Junk?";
    if (!(await sure("Confirm_msgBulkJunkMessages", text("confirmationMsgBulkNewtoJunk", question)))) return;
    if (!(await saved(() => sendToJunk(ids), tell))) return;
    setJunked(ids);
    selection.clear();
    await inbox.reload();
  }

  return {
    junked,
    forget: () => setJunked([]),
    undo: () => restore("Confirm_msgBulkJunkToNewMessages", junked),
    move: () =>
      status === "Junk" ? restore("Confirm_msgBulkNewToJunkMessages", selection.ids) : junk(selection.ids),
  };
}
