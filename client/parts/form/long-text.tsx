import { Textarea, type TextareaProps } from "@mantine/core";
import { text } from "../../common/texts/labels";

type Props = TextareaProps & {
  /** The service refuses more. */
  maxLength: number;
  /** Where else a longer text can go. */
  otherwise?: string;
};

const shown = (count: number) => count.toLocaleString(document.documentElement.lang || "en");

/** The reason why a text cannot be sent, if it is too long. */
export const tooLong = (typed: string, maxLength: number) =>
  typed.length > maxLength &&
  text("text_tooLong", "This text is too long: up to {count} characters fit.", { count: shown(maxLength) });

/** Counts near the end. It never cuts: whoever has pasted too much sees all of it, and chooses what to leave out. */
export function LongText({ maxLength, otherwise, description, error, ...props }: Props) {
  const typed = String(props.value ?? "");
  const count = text("form_textCount", "{length} of {count} characters", {
    length: shown(typed.length),
    count: shown(maxLength),
  });
  const fault = tooLong(typed, maxLength);
  return (
    <Textarea
      inputWrapperOrder={["label", "input", "description", "error"]}
      description={
        typed.length > maxLength * 0.9 ? (
          <>
            {description} <span>{count}</span>
          </>
        ) : (
          description
        )
      }
      error={error || (fault && [fault, otherwise].filter(Boolean).join(" "))}
      {...props}
    />
  );
}
