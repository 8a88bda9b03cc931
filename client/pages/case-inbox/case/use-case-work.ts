import { useRef, useState } from "react";
import { maxResponses } from "../../../../contract/response-limit";
import { text } from "../../../common/texts/labels";
import { draftKey, forgetDraft, readDraft } from "../../../common/typed/drafts";
import { askFirst, askToRestore, remind, showSuccess } from "../dialogs";
import { type InboxKind, useKind } from "../inbox-kind";
import { changeStatus, movedNote, saveChange, sendReply, sendToJunk } from "../moves";
import type { InboxState } from "../use-inbox";
import { deleteResponse, type Response, type ResponseDraft, updateResponse } from "./case-requests";
import type { LoadedCase } from "./use-case";

interface Case {
  id: number;
  inbox: InboxState;
  loaded: LoadedCase;
}
type Save = (send: Parameters<typeof saveChange>[0]) => ReturnType<typeof saveChange>;

/** What the manager is about to write: a question, a new response, or a recorded one again. */
export type Writing = { kind: "question" } | { kind: "response"; recorded?: Response };

const draftName = (id: number, writing: Writing) =>
  `${writing.kind} ${id} ${(writing.kind === "response" && writing.recorded?.voxtrelHirachyId) || ""}`;

/** What was begun before the manager left the case, or the session ended. */
const begun = (id: number): Writing | undefined =>
  (["question", "response"] as const)
    .map((kind) => ({ kind }))
    .find((writing) => readDraft(draftName(id, writing)) !== undefined);

/** The actions that move the concern to another tab without a response. */
function statusActions({ id, inbox, loaded }: Case, kind: InboxKind, saveOwn: Save) {
  const { reopen, list } = inbox;
  const { status } = list.query;
  const moveTo = async (to: "New" | "Pending") => {
    const versions = [loaded.shownVersion];
    const isMoved = await saveOwn(() => changeStatus([id], to, { versions }));
    if (isMoved) reopen(status, movedNote([id], to));
    else if (isMoved === false) loaded.refresh();
  };
  return {
    async junk() {
      const question = kind.tabs[status].can.junk?.question;
      if (question && !(await askFirst("Confirm_msgEdit", text(...question), "confirmMsgEdit"))) return;
      const versions = [loaded.shownVersion];
      const send = () => sendToJunk([id], { ...kind.junkReply(false), versions });
      const isJunk = await saveOwn(send);
      if (isJunk) reopen(status, movedNote([id], "Junk"));
      else if (isJunk === false) loaded.refresh();
    },
    async reopenCase() {
      const { id: dialog, textId } = kind.reopenDialog;
      const question = text("inbox_revertbackmsg", "Do you want to revert closed case?");
      if (await askFirst(dialog, question, textId)) await moveTo("Pending");
    },
    async restore() {
      if (!kind.confirmsAll || (await askToRestore("Confirm_msgEdit"))) await moveTo("New");
    },
  };
}

/** Everything that can be done to the open concern, and where the manager stands afterwards. */
export function useCaseWork({ id, inbox, loaded }: Case) {
  const kind = useKind();
  const { responses, status, reload, refresh } = loaded;
  const { reopen, notify } = inbox;
  const { status: tab, userId } = inbox.list.query;
  const writer = kind.writerFor(status, userId);
  const [opened, write] = useState(() => begun(id));
  // Nothing is sent about a case that is not in view yet.
  const writing = loaded.shownVersion ? opened : undefined;
  const draft = writing ? draftName(id, writing) : "";
  /** A save without an answer may have arrived all the same: the next news are then one's own. */
  const mayBeOwnNews = useRef(false);
  const saveOwn: Save = async (send) => {
    const isSaved = await saveChange(send, notify);
    mayBeOwnNews.current = isSaved === undefined;
    return isSaved;
  };
  const stopWriting = () => {
    forgetDraft(draft);
    write(undefined);
  };

  const isFull = () => {
    if (status !== "Pending" || (responses?.length ?? 0) < maxResponses) return false;
    void remind(
      text("inbox_teacherresponseaddlimitvalition", "Only {count} responses are allowed.", {
        count: maxResponses,
      }),
    );
    return true;
  };
  const backToReading = (happened = "") => {
    notify(happened);
    stopWriting();
    reload();
  };

  return {
    writing,
    write,
    draft,
    stopWriting,
    ...statusActions({ id, inbox, loaded }, kind, saveOwn),
    takeNews() {
      if (!mayBeOwnNews.current) notify(text("push_new_message", "You have a new message."));
      mayBeOwnNews.current = false;
      refresh();
    },
    async ask(question: string) {
      if (isFull()) return;
      const versions = [loaded.shownVersion];
      const once = draftKey(draft);
      const send = () =>
        sendReply({ ids: [id], status, action: "TeacherRequest", comment: question, versions, writer, once });
      const isSent = await saveOwn(send);
      if (isSent) backToReading(text("default_savelogpushnotification", "Send successfully"));
      else if (isSent === false) refresh();
    },
    async save(response: ResponseDraft, recorded?: Response, isReplacing = false) {
      if (!recorded && isFull()) return;
      const { action, comment, status: to } = response;
      const versions = [loaded.shownVersion];
      // An edit of what a colleague deletes meanwhile is saved as a new response. Over a colleague's correction, the same words are
      // sent anew, although they may have been stored before it.
      const once = isReplacing ? `${draftKey(draft)} ${loaded.shownVersion}` : draftKey(draft);
      const send = () =>
        recorded
          ? updateResponse(recorded, response, loaded.shownVersion, once)
          : sendReply({ ids: [id], status: to, action, comment, versions, writer, once });
      const isSaved = await saveOwn(send);
      // Somebody has written or decided something meanwhile, or changed the actions. The form keeps what was typed.
      if (isSaved === false) {
        refresh();
        void inbox.actions.load();
      }
      if (!isSaved) return;
      if (recorded && to === status)
        return backToReading(text("editaccount_sucessmessage", "Changes saved successfully!"));
      if (recorded && !kind.leavesClosedCase) return backToReading(movedNote([id], to));
      forgetDraft(draft);
      reopen(tab, movedNote([id], to));
    },
    async remove({ voxtrelHirachyId }: Response) {
      const question = text("deleteActionConfirmation", "Do you want to delete this action?");
      if (kind.confirmsAll && !(await askFirst("Confirm_msgDelete", question))) return;
      const send = () => deleteResponse(voxtrelHirachyId, loaded.shownVersion);
      const isDeleted = await saveOwn(send);
      if (isDeleted === false) refresh();
      if (!isDeleted) return;
      backToReading();
      if (kind.confirmsAll) void showSuccess(text("deleteActionSuccessMsg", "Action deleted successfully."));
    },
  };
}

export type Work = ReturnType<typeof useCaseWork>;
