/*
 * Form for asking the reporter's side for more information. The text lives in a named draft, and
 * this form never clears it: the caller does so through `onSend` and `onCancel`, so a question
 * that could not be sent is still in the field.
 */
import { Button } from "@mantine/core";
import { text } from "../../../common/texts/labels";
import { useDraft } from "../../../common/typed/use-draft";
import { remind } from "../dialogs";
import { CaseForm } from "./case-form";
import { CaseTextarea } from "./case-textarea";

interface Props {
  id: string;
  /** The name of the draft. */
  draft: string;
  onSend(question: string): void;
  onCancel(): void;
}

export function QuestionForm({ id, draft, onSend, onCancel }: Props) {
  const [question, setQuestion] = useDraft(draft, "");
  const submit = () => {
    // Trimming is only for the check: "   " brings the reminder, while " Where? " is sent with its
    // spaces.
    if (question.trim()) onSend(question);
    else void remind(text("inbox_teacher_lblmoreinfovalidation", "Please enter request."), id);
  };
  return (
    <CaseForm id="requestDetailsContainerEntry" onSubmit={submit}>
      <CaseTextarea
        id={id}
        aria-label={text("inbox_teacher_btnmoreinfo", "Request more info")}
        value={question}
        onChange={setQuestion}
        autoFocus
      />
      <div className="case-buttons">
        <Button id="btnResponseCancel" variant="default" onClick={onCancel}>
          {text("default_cancel", "Cancel")}
        </Button>
        <Button id="btnResponseSave" type="submit">
          {text("default_submit", "Send")}
        </Button>
      </div>
    </CaseForm>
  );
}
