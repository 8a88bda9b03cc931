/*
 * Draws the form on which somebody writes a report, with the ReportKind deciding which parts
 * appear and in what order the buttons stand. State and actions come from a single useReport call
 * and are handed to the parts as props. A press on a button runs send or reset from there, and
 * what these change comes back with the next render. Removing the attachment takes a detour
 * through a question first.
 */
import { Button } from "@mantine/core";
import type { ReactNode } from "react";
import { confirmation, showDialog } from "../../../common/screen/dialogs";
import { currentUser } from "../../../common/signed-in/user";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { AttachmentField } from "../attachment/attachment-field";
import { MessageBadge } from "./message-badge";
import "./report.css";
import { AnonymityChoice, Details, Lists, TypeChoice } from "./report-fields";
import type { ReportKind } from "./report-kinds";
import { useReport } from "./use-report";

/**
 * An empty heading draws no h2: the feedback kind's listsHeading gives "", so its lists stand
 * without a title.
 */
const Section = ({ heading, children }: { heading: string; children: ReactNode }) => (
  <section>
    {heading && <h2>{heading}</h2>}
    {children}
  </section>
);

/**
 * Runs `remove` after an explicit yes. The labels are looked up by choice, so removalChoices alone
 * sets the order of the button entries: ["no", "yes"] puts "no" first.
 */
async function askBeforeRemoval({ removalChoices }: ReportKind, remove: () => void) {
  const labels = {
    no: text("default_btnno", "No"),
    yes: text("default_btnyes", "Yes"),
  };
  const answer = await showDialog({
    ...confirmation(text("confirmUploadMsgPM", "Are you sure to delete this image?"), "Confirm_msgEdit"),
    buttons: Object.fromEntries(removalChoices.map((choice) => [choice, labels[choice]])),
  });
  // Whatever else the dialog answers, the attachment stays.
  if (answer === "yes") remove();
}

/** Where somebody says what happened. */
export function ReportScreen({ kind }: { kind: ReportKind }) {
  const report = useReport(kind);
  const { attachment, send, reset, undo, type } = report;
  // Both buttons are built here with their keys, and kind.buttons picks their order below:
  // ["send", "reset"] for feedback.
  const buttons = {
    reset: (
      <Button key="reset" variant="default" size="md" data-button-name="incidentPageReset" onClick={reset}>
        {textUnlessEnglish("default_reset", "RESET")}
      </Button>
    ),
    send: (
      <Button key="send" id="saveDetails" size="md" data-button-name="incidentPageSend" onClick={send}>
        {text("default_submit", "Send")}
      </Button>
    ),
  };
  // An empty string sets data-positive and undefined leaves it off. The check of hasTypes is
  // needed because a kind without types falls back to "Positive" and would be marked as well.
  return (
    <div className="report" data-positive={kind.hasTypes && type === "Positive" ? "" : undefined}>
      <header>
        <div>
          <h1>{kind.heading()}</h1>
          <p className="organisation">{currentUser().clientName}</p>
        </div>
        <MessageBadge title={kind.badgeTitle?.()} followsPushes={kind.badgeFollowsPushes} />
      </header>
      {kind.emergencyMessage() && <p className="emergency">{kind.emergencyMessage()}</p>}
      {kind.hasTypes && <TypeChoice {...report} />}
      {kind.mayBeAnonymous && <AnonymityChoice {...report} />}
      <Section heading={kind.listsHeading()}>
        <Lists report={report} />
      </Section>
      <Section heading={textUnlessEnglish("inbox_description", "Describe")}>
        <Details kind={kind} report={report} />
      </Section>
      <Section heading={textUnlessEnglish("default_uploadimage", "Upload Image")}>
        <AttachmentField
          attachment={attachment}
          note={kind.uploadNote()}
          enlarged={kind.enlarged}
          uploadName="incidentPageUploadImage"
          onRemove={() => askBeforeRemoval(kind, attachment.remove)}
        />
      </Section>
      <div className="report-buttons">{kind.buttons.map((name) => buttons[name])}</div>
      <p className="report-undo" role="status">
        {undo && (
          <Button variant="light" size="md" onClick={undo.run}>
            {text("inbox_undo", "Undo")}
          </Button>
        )}
      </p>
    </div>
  );
}
