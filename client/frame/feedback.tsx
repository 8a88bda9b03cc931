import { Button, Group, Modal, Textarea } from "@mantine/core";
import { useState } from "react";
import { showDialog } from "../common/dialogs";
import { text } from "../common/labels";
import { accepted, callRestWebService, RequestFailed } from "../common/request";
import { requestContext } from "../common/user";
import type { DialogProps } from "./open-dialog";

/** Sends the text and gives what went wrong with it, if anything did. */
async function saveFeedbackMessage(message: string): Promise<string> {
  if (!message) return text("footer_validationmessage", "Please enter feedback message.");
  const { projectId, userId, clientId } = requestContext();
  const feedbackMessage = encodeURIComponent(message);
  const answer = await callRestWebService(
    "restVoxtrelWorkListWsUrl",
    "saveFeedbackMessage",
    { projectId, userId, clientId, feedbackMessage },
    { onLoss: "stay" },
  );
  return accepted(answer) ? "" : answer.responseMessage;
}

function FeedbackForm({ onClose }: Pick<DialogProps, "onClose">) {
  const [message, setMessage] = useState("");
  const [error, setError] = useState("");
  const [isSending, setSending] = useState(false);
  const send = async () => {
    setSending(true);
    try {
      const problem = await saveFeedbackMessage(message);
      setError(problem);
      if (problem) return;
      setMessage("");
      await showDialog({
        id: "feedback-alert",
        title: text("footer_feedbackthankyou", "Thank you for your feedback!"),
        message: text(
          "footer_feedbackthankyoumessage",
          "A confirmation email is on its way to the address of your account.",
        ),
        insists: true,
      });
      onClose();
    } catch (problem) {
      if (!(problem instanceof RequestFailed)) throw problem;
      setError(`Your feedback could not be sent. ${problem.reason}`);
    } finally {
      setSending(false);
    }
  };
  return (
    <>
      <Textarea
        id="txtFeedback"
        label={text(
          "footer_feedbackwelcomemsg",
          "Tell us about a problem, share an idea for a new feature, or send us any other comment about the app.",
        )}
        rows={10}
        value={message}
        onChange={(event) => setMessage(event.currentTarget.value)}
        error={error && <span className="feedbackMessage-error">{error}</span>}
        disabled={isSending}
        data-autofocus
      />
      <Group justify="flex-end" mt="lg">
        <Button variant="default" onClick={onClose}>
          {text("default_cancel", "Cancel")}
        </Button>
        <Button onClick={send} loading={isSending}>
          {text("footer_feedbacksend", "Send")}
        </Button>
      </Group>
    </>
  );
}

/** What somebody types here is not lost by a click beside it. */
export default function Feedback({ opened, onClose }: DialogProps) {
  return (
    <Modal
      id="feedback"
      title="Feedback"
      opened={opened}
      onClose={onClose}
      closeOnClickOutside={false}
      closeOnEscape={false}
      size="lg"
      centered
    >
      <FeedbackForm onClose={onClose} />
    </Modal>
  );
}
