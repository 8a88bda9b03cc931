import { Input, PinInput } from "@mantine/core";

const ids = ["otptextone", "otptexttwo", "otptextthree", "otptextfour", "otptextfive"];

interface Props {
  /** The digits in their order. */
  value: string;
  onChange(value: string): void;
  label: string;
  error?: string;
}

/** The five digits of a one-time password, one box each: typed, pasted, or filled in by the phone. */
export function CodeBoxes({ value, onChange, label, error }: Props) {
  return (
    <div>
      <PinInput
        length={ids.length}
        type="number"
        value={value}
        onChange={onChange}
        error={Boolean(error)}
        placeholder=""
        size="lg"
        gap="xs"
        autoFocus
        aria-label={label}
        getInputProps={(index) => ({ id: ids[index], "aria-label": `${label} ${index + 1}` })}
      />
      {error && (
        <Input.Error className="nootp-error" role="alert" mt={6}>
          {error}
        </Input.Error>
      )}
    </div>
  );
}
