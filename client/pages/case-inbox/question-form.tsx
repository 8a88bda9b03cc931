/*
 * Takes one question in a translatable text box and hands it to onSend, trimmed, when the form is
 * submitted. A blank one brings a reminder instead.
 */
import { Button } from "@mantine/core";
import { useState } from "react";
import { text } from "../../common/labels";
import { CaseForm } from "./case-form";
import { remind } from "./questions";
import { TranslatedTextarea } from "./translated-textarea";

interface Props {
  id: string;
  onSend(question: string): void;
  onCancel(): void;
}

export function QuestionForm({ id, onSend, onCancel }: Props) {
  // Nothing here clears it after sending or cancelling; it goes when the caller unmounts the form.
  const [question, setQuestion] = useState("");
  const submit = () => {
    // Spaces and line breaks alone count as nothing: " Where? " goes out as "Where?", while three
    // spaces become "" and are not sent.
    const asked = question.trim();
    if (asked) onSend(asked);
    else void remind(text("inbox_teacher_lblmoreinfovalidation", "Please enter request."));
  };
  return (
    <CaseForm onSubmit={submit}>
      <TranslatedTextarea
        id={id}
        aria-label={text("inbox_teacher_btnmoreinfo", "Request more info")}
        value={question}
        onChange={setQuestion}
        autoFocus
      />
      <div className="case-buttons">
        <Button variant="default" onClick={onCancel}>
          {text("default_cancel", "Cancel")}
        </Button>
        <Button type="submit">{text("default_submit", "Send")}</Button>
      </div>
    </CaseForm>
  );
}
