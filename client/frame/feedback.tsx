/*
 * Shows the feedback dialog and sends what was typed in it. The message lives in a draft, so it is
 * there again after the dialog was closed or the page reloaded. Sending goes through save, whose
 * problems appear at the text field; after a success the form is emptied, the thanks are shown and
 * the dialog closes. The translation dialog works on the same message and puts its result in place
 * of it.
 */
import { Button, Group } from "@mantine/core";
import { useState } from "react";
import { maxLength } from "../../contract/limits";
import { save } from "../common/request/save";
import { showDialog } from "../common/screen/dialogs";
import { requestContext } from "../common/signed-in/user";
import { text } from "../common/texts/labels";
import { translationLanguages } from "../common/texts/translation";
import { useDraft } from "../common/typed/use-draft";
import { DialogFrame } from "../parts/dialog-frame";
import { LongText } from "../parts/form/long-text";
import { PlainButton } from "../parts/plain-button";
import { TranslateDialog } from "../parts/translate-dialog";
import type { DialogProps } from "./open-dialog";

/**
 * Resolves to a falsy value when the message was not saved, on which the caller stops. Problems go
 * to `notify` in place of a page reload or a separate message.
 */
function saveFeedbackMessage(message: string, notify: (problem: string) => void) {
  const { projectId, userId, clientId } = requestContext();
  // The text travels percent-encoded inside the request: "a b" becomes "a%20b".
  const feedbackMessage = encodeURIComponent(message);
  return save(
    "restVoxtrelWorkListWsUrl",
    "saveFeedbackMessage",
    { projectId, userId, clientId, feedbackMessage },
    { reload: false, notify },
  );
}

/**
 * Its promise is returned so that the form can wait for it before closing.
 */
const thank = () =>
  showDialog({
    id: "feedback-alert",
    title: text("footer_feedbackthankyou", "Thank you for your feedback!"),
    message: text(
      "footer_feedbackthankyoumessage",
      "A confirmation email is on its way to the address of your account.",
    ),
    persistent: true,
  });

const welcome =
  "Tell us about a problem, share an idea for a new feature, or send us any other comment about the app.";

/**
 * The state is held here, inside the frame, and not in Feedback itself.
 */
function FeedbackForm({ onClose }: Pick<DialogProps, "onClose">) {
  const [message, setMessage] = useDraft("feedback", "");
  // One place for both kinds of problem: an empty message and a failed save.
  const [error, setError] = useState("");
  const [isTranslating, setTranslating] = useState(false);
  const send = async () => {
    // This also clears the problem left by an earlier attempt, before the new request starts.
    setError(message ? "" : text("footer_validationmessage", "Please enter feedback message."));
    // On failure the text stays, so it can be sent again.
    if (!message || !(await saveFeedbackMessage(message, setError))) return;
    // An empty text equals the draft's start, so useDraft forgets the stored copy. It comes before
    // the thanks, so the sent text does not linger in the form meanwhile.
    setMessage("");
    await thank();
    onClose();
  };
  const cancel = () => {
    setMessage("");
    onClose();
  };
  return (
    <>
      <LongText
        id="txtFeedback"
        label={text("footer_feedbackwelcomemsg", welcome)}
        rows={10}
        maxLength={maxLength.message}
        value={message}
        onChange={(event) => setMessage(event.currentTarget.value)}
        error={error && <span className="feedbackMessage-error">{error}</span>}
        data-autofocus
      />
      <Group mt="lg" gap="xs" justify="flex-end">
        <PlainButton mr="auto" onClick={() => setTranslating(true)}>
          {text("msg_translate", "Translate")}
        </PlainButton>
        <Button variant="default" onClick={cancel}>
          {text("default_cancel", "Cancel")}
        </Button>
        <Button onClick={send}>{text("footer_feedbacksend", "Send")}</Button>
      </Group>
      <TranslateDialog
        opened={isTranslating}
        onClose={() => setTranslating(false)}
        text={message}
        onSave={setMessage}
        languages={translationLanguages(["en", "nl", "es"])}
        ids={{
          dialog: "dialog-form-footer",
          source: "lblSourceTextFooter",
          result: "lblDestTextFooter",
          notice: "autoDetectTranslateFooter",
          target: "translateTextSelectFooter",
        }}
      />
    </>
  );
}

/** What somebody types here is not lost by a click beside it. */
export default function Feedback({ opened, onClose }: DialogProps) {
  return (
    <DialogFrame
      id="feedback"
      title={text("feedback_title", "Feedback")}
      opened={opened}
      onClose={onClose}
      persistent
    >
      <FeedbackForm onClose={onClose} />
    </DialogFrame>
  );
}
