/*
 * Shows a centered dialog for as long as `sent` is defined, with the notice below the thanks
 * unless it is empty. The state belongs to the parent, which has to clear `sent` to close it.
 */
import { Button, Modal } from "@mantine/core";
import { IconCircleCheck } from "@tabler/icons-react";
import { Markup } from "../../common/markup";

interface Props {
  /** The notice of the day, once something was sent. */
  sent: { notice: string } | undefined;
  /**
   * Chooses between a line break and a space after "Note:".
   */
  noticeOnOwnLine: boolean;
  onClose(): void;
  /**
   * Called when the dialog is left by its own means, such as the Escape key, and not by the
   * button.
   */
  onDismiss(): void;
}

/** Says that the report has arrived. Its button starts the screen afresh. */
export function ReportSent({ sent, noticeOnOwnLine, onClose, onDismiss }: Props) {
  return (
    <Modal
      id="account-modal-error-success"
      opened={sent !== undefined}
      onClose={onDismiss}
      withCloseButton={false}
      centered
      aria-labelledby="lblMsgSendErrorSuccess"
    >
      <div className="report-sent">
        <IconCircleCheck size={64} stroke={1.4} aria-hidden="true" />
        <div id="lblMsgSendErrorSuccess">
          Thank you for sharing your feedback.
          {sent?.notice && (
            <p>
              <b>Note:</b>
              {noticeOnOwnLine ? <br /> : " "}
              <Markup>{sent.notice}</Markup>
            </p>
          )}
        </div>
        <Button size="md" fullWidth data-autofocus onClick={onClose}>
          OK
        </Button>
      </div>
    </Modal>
  );
}
