/*
 * Lets the reporter write an answer to a concern, translate it, attach a file and send it. Text
 * and attachment are both kept under the draft key of the row, and the same key goes into the
 * `once` value of the request. `saveTeacherReply` runs the sending: it checks that there is
 * something to send, posts it, and empties the form only after the service has accepted it. With a
 * refusal or no answer, text and attachment stay for another try.
 */
import { ActionIcon, Button, Textarea } from "@mantine/core";
import { IconLanguage } from "@tabler/icons-react";
import { useEffect, useRef, useState } from "react";
import type { InboxRow } from "../../../contract/concerns";
import { phone } from "../../common/phone";
import { callRestWebService, reasonOf } from "../../common/request";
import { attempt } from "../../common/request/attempts";
import { whileBusy } from "../../common/screen/busy";
import { currentUser, requestContext } from "../../common/signed-in/user";
import { text, textUnlessEnglish } from "../../common/texts/labels";
import { translationLanguages } from "../../common/texts/translation";
import { forgetDraft } from "../../common/typed/drafts";
import { useDraft } from "../../common/typed/use-draft";
import { TranslateDialog } from "../../parts/translate-dialog";
import { AttachmentField } from "./attachment-field";
import { sendingKey } from "./draft-file";
import type { InboxKind } from "./inbox-kinds";
import { PhoneAttachment } from "./phone-attachment";
import { showResult } from "./result-dialog";
import type { Attachment } from "./use-attachment";
import { useAttachment } from "./use-attachment";

interface Props {
  row: InboxRow;
  kind: InboxKind;
  /** The responders' last entry, to which this is the answer. Undefined while it is being loaded. */
  answers?: string | number;
  onBack(): void;
  /**
   * Awaited after the form has been emptied.
   */
  onSent(): Promise<void>;
  /** What stands against the answer may be new in the conversation. */
  onRefused(): void;
}

/**
 * Gives the shared dialog its ids, texts and languages. It holds no state: the reply comes in as
 * the source text, and the result leaves through `onSave`.
 */
const ReplyTranslation = ({
  reply,
  isOpen,
  onClose,
  onSave,
}: {
  reply: string;
  isOpen: boolean;
  onClose(): void;
  onSave(text: string): void;
}) => (
  <TranslateDialog
    opened={isOpen}
    onClose={onClose}
    text={reply}
    onSave={onSave}
    languages={translationLanguages()}
    ids={{
      dialog: "dialog-form_additional",
      source: "lblSourceText1",
      result: "lblDestText1",
      notice: "autoDetectTranslate1",
      target: "translateTextSelect1",
    }}
    texts={{
      title: text("changeLanguage", "Change Language"),
      placeholder: text("placeHolder_enterText", "Enter Text"),
      buttons: {
        translate: text("translateText", "Translate"),
        reset: text("default_reset", "Reset"),
        save: text("default_save", "Save"),
      },
    }}
  />
);

/**
 * Typing and the saved translation both go through `setReply`, so a translation replaces the whole
 * reply and becomes the draft like typed text. Dialog and button appear only for a kind that
 * translates.
 */
function ReplyBox({
  kind,
  reply,
  setReply,
}: {
  kind: InboxKind;
  reply: string;
  setReply(reply: string): void;
}) {
  const [isTranslating, setTranslating] = useState(false);
  const box = useRef<HTMLTextAreaElement>(null);
  // Runs once after mounting; `preventScroll` keeps the page from jumping to the box.
  useEffect(() => box.current?.focus({ preventScroll: true }), []);
  return (
    <>
      {kind.translates && (
        <ReplyTranslation
          reply={reply}
          isOpen={isTranslating}
          onClose={() => setTranslating(false)}
          onSave={setReply}
        />
      )}
      <Textarea
        ref={box}
        id="studentReplyText"
        aria-label={text("inbox_student_responsetext", "Type a response")}
        placeholder={text("inbox_student_responsetext", "Type a response")}
        autosize
        minRows={3}
        maxRows={12}
        size="md"
        rightSection={
          kind.translates && (
            <ActionIcon
              variant="subtle"
              aria-label={text("changeLanguage", "Change Language")}
              title={text("changeLanguage", "Change Language")}
              onClick={() => setTranslating(true)}
            >
              <IconLanguage size={22} stroke={1.6} />
            </ActionIcon>
          )
        }
        value={reply}
        onChange={(event) => setReply(event.currentTarget.value)}
      />
    </>
  );
}

/**
 * Encodes the attachment first and then sends it in the same request as the text. A failure to
 * encode therefore rejects before anything is posted.
 */
async function post(
  { row, kind, answers }: Pick<Props, "row" | "kind" | "answers">,
  reply: string,
  attachment: Attachment,
) {
  const { userTypeCode, regType } = currentUser();
  const { projectId, userId, clientId, languageId } = requestContext();
  const file = await attachment.encode();
  // The ids go as strings, and the comment is percent-encoded: "yes & no" leaves as
  // "yes%20%26%20no". The fields of the file are spread in the middle, so the user type and
  // registration after them win over equal names. Where the kind sends no registration, spreading
  // false adds nothing.
  const studentReplyRequest = {
    workListId: String(row.voxtrelId),
    projectId,
    userId: String(userId),
    clientId: String(clientId),
    languageId,
    status: row.wlStatus ?? "",
    replyAction: "TeacherRequest",
    replyComment: encodeURIComponent(reply),
    poiId: "101",
    ...file,
    userTypeCode,
    ...(kind.sendsRegistration && { regType }),
  };
  // `answers` is the entry being replied to. The same draft sent for entry 7 and later for entry 9
  // thus has two different keys, while a repeated try for entry 7 with an unchanged sending key
  // has the same one.
  return callRestWebService("restVoxtrelWorkListWsUrl", "saveStudentReplyOnVoxtrel", studentReplyRequest, {
    // "Yes" to the next question is no retry of the "Yes" before it.
    once: `${answers} ${sendingKey(replyDraft(row))}`,
  });
}

/**
 * One key for each concern, such as "reply 12". The text, the attachment and the sending key all
 * derive from it, so they must keep using the same value.
 */
export const replyDraft = ({ voxtrelId }: InboxRow) => `reply ${voxtrelId}`;

/** The reporter's answer to a responder's question. */
export function ReplyForm({ row, kind, answers, onBack, onSent, onRefused }: Props) {
  const draft = replyDraft(row);
  const [reply, setReply] = useDraft(draft, "");
  /** With the reason, where the service gives one. */
  const [refusal, setRefusal] = useState<string>();
  const attachment = useAttachment(draft, showResult);

  async function saveTeacherReply() {
    // Blank text is enough when a file is chosen. Without one, a reply of spaces is wiped from the
    // box and nothing is sent.
    if (!reply.trim() && !attachment.chosen) {
      setReply("");
      return showResult(text("default_voxtrelvalidationmsg", "Select the image / pdf or enter comment text"));
    }
    // Takes the old refusal off the screen before the next try, so that it cannot be read as the
    // result of this one.
    setRefusal(undefined);
    // The busy state covers the encoding of the file as well as the request.
    const answer = await attempt(() => whileBusy(() => post({ row, kind, answers }, reply, attachment)));
    if (!answer) return;
    // The conversion accepts the code as the number 100 or the string "100".
    const isSaved = Number(answer.responseCode) === 100;
    if (!isSaved) {
      // The draft is not touched here, which keeps the promise of the message that the answer is
      // still there.
      setRefusal(reasonOf(answer));
      return onRefused();
    }
    // Also when the conversation was left meanwhile: it would stand there as if it had not been sent.
    forgetDraft(draft);
    // Text and attachment go before `onSent` is awaited, so the sent answer does not linger in the
    // form during that wait.
    setReply("");
    attachment.remove();
    await onSent();
  }

  return (
    <div id="studentEntryDivPermission" className="reply-form">
      <ReplyBox kind={kind} reply={reply} setReply={setReply} />
      <AttachmentField
        attachment={attachment}
        note={kind.uploadNote()}
        enlarged={[250, 165]}
        onRemove={attachment.remove}
        removeName="messagePageDelete"
      >
        {kind.usesCamera && phone().platform !== "web" && <PhoneAttachment attachment={attachment} />}
      </AttachmentField>
      {refusal !== undefined && (
        <p role="alert" className="reply-refused">
          {text("reply_not_sent", "Your answer was not sent. It is still here.")} {refusal}
        </p>
      )}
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
