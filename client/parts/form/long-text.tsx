import { Textarea, type TextareaProps } from "@mantine/core";
import { text } from "../../common/texts/labels";

/** Says when it is full: the browser leaves out the rest of a pasted text without a word. */
export function LongText({ maxLength, description, ...props }: TextareaProps & { maxLength: number }) {
  const isFull = String(props.value ?? "").length >= maxLength;
  const count = maxLength.toLocaleString(document.documentElement.lang || "en");
  const full = text("form_textFull", "No more than {count} characters fit here. Please check the end.", {
    count,
  });
  return (
    <Textarea
      maxLength={maxLength}
      inputWrapperOrder={["label", "input", "description", "error"]}
      description={
        isFull ? (
          <>
            {description} <span role="status">{full}</span>
          </>
        ) : (
          description
        )
      }
      {...props}
    />
  );
}
