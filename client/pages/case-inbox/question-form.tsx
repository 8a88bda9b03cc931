import { Button, Textarea } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { text } from "../../common/labels";
import { remind } from "./questions";

interface Props {
  id?: string;
  onSend(question: string): void;
  onCancel(): void;
}

export function QuestionForm({ id, onSend, onCancel }: Props) {
  const [question, setQuestion] = useState("");
  const submit = (event: FormEvent) => {
    event.preventDefault();
    const asked = question.trim();
    if (asked) onSend(asked);
    else void remind(text("inbox_teacher_lblmoreinfovalidation", "Please enter request."));
  };
  return (
    <form className="case-form" onSubmit={submit}>
      <Textarea
        id={id}
        aria-label={text("inbox_teacher_btnmoreinfo", "Request more info")}
        value={question}
        onChange={(event) => setQuestion(event.currentTarget.value)}
        autosize
        minRows={3}
        maxRows={12}
        data-autofocus
        autoFocus
      />
      <div className="case-buttons">
        <Button variant="default" onClick={onCancel}>
          {text("default_cancel", "Cancel")}
        </Button>
        <Button type="submit">{text("default_submit", "Send")}</Button>
      </div>
    </form>
  );
}
