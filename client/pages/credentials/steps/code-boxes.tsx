import { Input, PinInput } from "@mantine/core";
import type { FormEvent, KeyboardEvent, SyntheticEvent } from "react";

const ids = ["otptextone", "otptexttwo", "otptextthree", "otptextfour", "otptextfive"];

interface Props {
  /** Gets the digits in their order, without the empty boxes. */
  onChange(value: string): void;
  label: string;
  error?: string;
}

/** After Backspace the right digit is typed into the same box. Only from an empty one it leads to the box before. */
function keepFocus(event: KeyboardEvent) {
  if (event.key === "Backspace" && (event.target as HTMLInputElement).value) event.stopPropagation();
}

const select = ({ currentTarget }: SyntheticEvent<HTMLInputElement>) => currentTarget.select();

/** Leaves the digits of a pasted code. React would not notice a change of `value`. */
function keepDigits({ target }: FormEvent) {
  const box = target as HTMLInputElement;
  const digits = box.value.replace(/[^0-9０-９]/g, "");
  if (digits !== box.value) box.setRangeText(digits, 0, box.value.length, "end");
}

/**
 * The five digits of a one-time password, one box each: typed, pasted, or filled in by the phone. The boxes hold their
 * own digits, because a text of them cannot tell which box is empty: give it another `key` to empty them.
 */
export function CodeBoxes({ onChange, label, error }: Props) {
  return (
    <div>
      <PinInput
        length={ids.length}
        // Japanese keyboards type digits of another width.
        type={/^[0-9０-９]+$/}
        inputType="tel"
        onChange={(digits) => onChange(digits.normalize("NFKC"))}
        error={Boolean(error)}
        placeholder=""
        size="lg"
        gap="xs"
        autoFocus
        aria-label={label}
        onKeyDownCapture={keepFocus}
        onInputCapture={keepDigits}
        getInputProps={(index) => ({
          id: ids[index],
          inputMode: "numeric",
          "aria-label": `${label} ${index + 1}`,
          // In place of its own handler, which refuses a code with any other sign.
          onPaste: select,
          // A tap puts the caret beside the digit, and what is typed then would not replace it.
          onClick: select,
        })}
      />
      {error && (
        <Input.Error className="nootp-error" role="alert" mt={6}>
          {error}
        </Input.Error>
      )}
    </div>
  );
}
