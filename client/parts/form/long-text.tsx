import { Textarea, type TextareaProps } from "@mantine/core";
import { text } from "../../common/texts/labels";

/** Says when it is full: the browser leaves out the rest of a pasted text without a word. */
export function LongText({ maxLength, description, ...props }: TextareaProps & { maxLength: number }) {
  const isFull = String(props.value ?? "").length >= maxLength;
  const most = maxLength.toLocaleString(document.documentElement.lang || "en");
  const full = text("form_textFull", "No more than {count} characters fit here. Please check the end.");
  return (
    <Textarea
      maxLength={maxLength}
      inputWrapperOrder={["label", "input", "description", "error"]}
      description={isFull ? <span role="status">{full.replace("{count}", most)}</span> : description}
      {...props}
    />
  );
}
