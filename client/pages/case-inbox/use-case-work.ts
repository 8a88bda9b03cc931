/*
 * Supplies the actions a manager can take on one open case and keeps track of the form being
 * written. An action asks for confirmation or checks the limit first, then runs its request
 * through saved. Unless that succeeds, form and draft stay as they were. Success ends in one of
 * two ways: backToReading closes the form and loads the same case again, while reopen is given the
 * tab and a note on the move.
 */
import { useState } from "react";
import { forgetDraft } from "../../common/drafts";
import { text } from "../../common/labels";
import {
  askReporter,
  deleteResponse,
  maxResponses,
  type Response,
  type ResponseDraft,
  updateResponse,
  writerFor,
} from "./case-requests";
import { changeStatus, movedNote, saved, sendReply, sendToJunk, type Tell } from "./moves";
import { remind, sure, tellSuccess } from "./questions";
import type { Reopen } from "./reopen";
import { type Status, statuses } from "./statuses";

interface Case {
  id: number;
  status: Status;
  /** Whose inbox is shown. */
  userId: string;
  responses?: Response[];
  reload(): void;
  reopen: Reopen;
  tell: Tell;
}

/** What the manager is about to write: a question, a new response, or a recorded one again. */
export type Writing = { kind: "question" } | { kind: "response"; recorded?: Response };

/** Under which it is kept until it is sent or given up. */
const draftName = (id: number, writing: Writing) =>
  `${writing.kind} ${id} ${(writing.kind === "response" && writing.recorded?.voxtrelHirachyId) || ""}`;

/** Everything that can be done to the open concern, and where the manager stands afterwards. */
export function useCaseWork({ id, status, userId, responses, reload, reopen, tell }: Case) {
  const [writing, write] = useState<Writing>();
  const draft = writing ? draftName(id, writing) : "";
  const stopWriting = () => {
    forgetDraft(draft);
    write(undefined);
  };

  const moveTo = async (to: "New" | "Pending", question: string) => {
    if (!(await sure("Confirm_msgEdit", question))) return;
    // The tab handed to reopen is the one the case leaves: for a Closed case going back to Pending
    // it gets Closed, while movedNote gets Pending.
    if (await saved(() => changeStatus([id], to), tell)) reopen(status, movedNote([id], to));
  };
  const isFull = () => {
    // The limit holds for Pending alone. Responses that have not arrived count as 0 and do not
    // block; a count equal to maxResponses does, one fewer does not.
    if (status !== "Pending" || (responses?.length ?? 0) < maxResponses) return false;
    void remind(text("inbox_teacherresponseaddlimitvalition", "Only 20 responses are allowed."));
    return true;
  };
  const backToReading = () => {
    stopWriting();
    reload();
  };

  return {
    writing,
    write,
    draft,
    stopWriting,
    async ask(question: string) {
      if (!isFull() && (await saved(() => askReporter(id, status, question, userId), tell))) backToReading();
    },
    async save(response: ResponseDraft, recorded?: Response) {
      // Rewriting a recorded response adds none to the count, so it passes even when the case is
      // full.
      if (!recorded && isFull()) return;
      const { action, comment, status: to } = response;
      const writer = writerFor(status, userId);
      const send = () =>
        recorded
          ? updateResponse(recorded.voxtrelHirachyId, response)
          : sendReply({ ids: [id], status: to, action, comment, writer });
      if (!(await saved(send, tell))) return;
      // Needs both conditions: a new response goes on to reopen even if it leaves a Pending case
      // Pending, and so does a rewritten one that changes the status.
      if (recorded && to === status) return backToReading();
      forgetDraft(draft);
      reopen(status, movedNote([id], to));
    },
    async remove({ voxtrelHirachyId }: Response) {
      const question = text("deleteActionConfirmation", "Do you want delete this action?");
      if (!(await sure("Confirm_msgDelete", question))) return;
      if (!(await saved(() => deleteResponse(voxtrelHirachyId), tell))) return;
      // This also ends any writing in progress and forgets its draft, since backToReading calls
      // stopWriting before it reloads.
      backToReading();
      void tellSuccess(text("deleteActionSuccessMsg", "Action deleted successfully."));
    },
    async junk() {
      const { junk } = statuses[status].can;
      // Here junk holds the arguments for the question's text. Where a status has none, nobody is
      // asked and nothing is sent.
      if (!junk || !(await sure("Confirm_msgEdit", text(...junk)))) return;
      // Kept in a variable because the outcome is not just yes or no: only a strict false counts
      // as a refusal below, and any other falsy result leaves the case open as it is.
      const isJunk = await saved(() => sendToJunk([id]), tell);
      if (isJunk) reopen(status, movedNote([id], "Junk"));
      // Refused, most likely because somebody else has moved it: the list shows how things are.
      else if (isJunk === false && status === "Pending") reopen(status);
    },
    reopenCase: () => moveTo("Pending", text("inbox_revertbackmsg", "Do you want to revert closed case?")),
    restore: () => {
      const question = "Do you want to move this incident from Junk to New?";
      return moveTo("New", text("confirmationMsgBulkNewtoJunkRevert", question));
    },
  };
}

export type CaseWork = ReturnType<typeof useCaseWork>;
