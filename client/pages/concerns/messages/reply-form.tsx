/*
 * Lets a reporter answer a conversation with words, a picture or PDF, or both. The name from
 * `replyDraft` ties the parts together: the stored text, the stored file and the key of the
 * request are all found by it. Sending checks that there is something to send, posts it through
 * `attemptSave`, and after acceptance clears text and file before `onSent` is called. A refusal or
 * a missing answer leaves both in place.
 */
import { Button } from "@mantine/core";
import { useEffect, useRef } from "react";
import type { InboxRow } from "../../../../contract/concerns";
import { maxLength } from "../../../../contract/limits";
import { accepted, callRestWebService, reasonOf } from "../../../common/request";
import { attemptSave } from "../../../common/request/attempts";
import { contextWithLanguage, currentUser } from "../../../common/signed-in/user";
import { isApplication } from "../../../common/stores";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { forgetDraft } from "../../../common/typed/drafts";
import { useDraft } from "../../../common/typed/use-draft";
import { TranslatedTextarea } from "../../../parts/translated-textarea";
import { AttachmentField, longerAsDocument } from "../attachment/attachment-field";
import { sendingKey } from "../attachment/draft-file";
import { PhoneAttachment } from "../attachment/phone-attachment";
import type { Attachment } from "../attachment/use-attachment";
import { useAttachment } from "../attachment/use-attachment";
import { anonymousNote } from "../report/report-kinds";
import type { InboxKind } from "./inbox-kinds";
import { showResult } from "./result-dialog";

interface Props {
  row: InboxRow;
  kind: InboxKind;
  /** The responders' last entry, to which this is the answer. Undefined while it is being loaded. */
  answers?: string | number;
  onBack(): void;
  onSent(): Promise<void>;
  /** What stands against the answer may be new in the conversation. */
  onRefused(): void;
}

/**
 * Element ids for the translation dialog of the text box. They are handed over where the kind
 * translates, and without them the box gets no `dialogIds`.
 */
const translateDialog = {
  dialog: "dialog-form_additional",
  source: "lblSourceText1",
  result: "lblDestText1",
  notice: "autoDetectTranslate1",
  target: "translateTextSelect1",
};

/**
 * Waits for `attachment.encode` before it sends, so pressing Send right after choosing a file
 * holds the request back until the file is encoded. With no file chosen, both attachment fields
 * are empty strings.
 */
async function post(
  { row, kind, answers }: Pick<Props, "row" | "kind" | "answers">,
  reply: string,
  attachment: Attachment,
) {
  const { userTypeCode, regType } = currentUser();
  // The comment travels percent-encoded: "50% ok" becomes "50%25%20ok". `regType` is left out
  // entirely, not sent empty, for a kind that does not send the registration.
  const studentReplyRequest = {
    workListId: String(row.voxtrelId),
    ...contextWithLanguage(),
    status: row.wlStatus ?? "",
    replyAction: "TeacherRequest",
    replyComment: encodeURIComponent(reply),
    poiId: "101",
    ...(await attachment.encode()),
    userTypeCode,
    ...(kind.sendsRegistration && { regType }),
  };
  // For responder's entry 7 in concern 12 the key is "7 " followed by the sending key of the draft
  // "reply 12". A new question from the responder thus gives a new key, even for the same words.
  return callRestWebService("restVoxtrelWorkListWsUrl", "saveStudentReplyOnVoxtrel", studentReplyRequest, {
    // "Yes" to the next question is no retry of the "Yes" before it.
    once: `${answers} ${sendingKey(replyDraft(row))}`,
  });
}

/**
 * The conversation view uses this name as well, to find out whether an answer was begun. Both must
 * agree, or a begun answer would not be noticed there.
 */
export const replyDraft = ({ voxtrelId }: InboxRow) => `reply ${voxtrelId}`;

/** The reporter's answer to a responder's question. */
export function ReplyForm({ row, kind, answers, onBack, onSent, onRefused }: Props) {
  const draft = replyDraft(row);
  const [reply, setReply] = useDraft(draft, "");
  // Shares the draft name with the text. Reasons for not taking a file appear in the result
  // dialog.
  const attachment = useAttachment(draft, showResult);
  const box = useRef<HTMLTextAreaElement>(null);
  // Takes the focus once, when the form appears. It does not scroll, because the conversation view
  // itself brings the newest entry into sight.
  useEffect(() => box.current?.focus({ preventScroll: true }), []);

  async function saveTeacherReply() {
    // A file alone is enough. A reply of nothing but spaces counts as empty, and the box is
    // cleared so that its hint shows again.
    if (!reply.trim() && !attachment.chosen) {
      setReply("");
      return showResult(text("default_voxtrelvalidationmsg", "Select the image / pdf or enter comment text"));
    }
    // No answer at all ends here without a further message; the draft and the file are untouched.
    const answer = await attemptSave(() => post({ row, kind, answers }, reply, attachment));
    if (!answer) return;
    if (!accepted(answer)) {
      // Has the row loaded anew, since its status may have changed since it was shown.
      onRefused();
      const failed = text("reply_not_sent", "Your answer was not sent. It is still here.");
      // An empty reason is filtered out, so the message does not end in blank lines.
      return showResult([failed, reasonOf(answer)].filter(Boolean).join("\n\n"));
    }
    // Also when the conversation was left meanwhile: it would stand there as if it had not been sent.
    forgetDraft(draft);
    setReply("");
    // Also takes the file out of the store. The conversation view reads a stored file as an answer
    // still being written and would keep this form open for it.
    attachment.remove();
    await onSent();
  }

  // Send stays off while `answers` is undefined, because the request's key is built from it. The
  // value 0, for a conversation without a responder's entry, counts as known.
  return (
    <div id="studentEntryDivPermission" className="reply-form">
      <TranslatedTextarea
        ref={box}
        id="studentReplyText"
        aria-label={text("inbox_student_responsetext", "Type a response")}
        placeholder={text("inbox_student_responsetext", "Type a response")}
        size="md"
        maxLength={maxLength.writing}
        otherwise={longerAsDocument()}
        value={reply}
        onChange={setReply}
        dialogIds={kind.translates ? translateDialog : undefined}
        description={
          row.isAnonymous && (
            <>
              {anonymousNote()}
              <br />
              {text("reply_teamReadsThis", "The team reads what you write here.")}
            </>
          )
        }
        inputWrapperOrder={["description", "input", "error"]}
      />
      <AttachmentField
        attachment={attachment}
        note={kind.uploadNote()}
        enlarged={[250, 165]}
        onRemove={attachment.remove}
        removeName="messagePageDelete"
      >
        {kind.usesCamera && isApplication && <PhoneAttachment attachment={attachment} />}
      </AttachmentField>
      <div className="reply-buttons">
        {kind.hasBackButton && (
          <Button variant="default" size="md" onClick={onBack}>
            {textUnlessEnglish("default_back", "Back")}
          </Button>
        )}
        <Button
          id="btnSaveTeacherReply"
          size="md"
          disabled={answers === undefined}
          onClick={saveTeacherReply}
        >
          {text("default_submit", "Send")}
        </Button>
      </div>
    </div>
  );
}
