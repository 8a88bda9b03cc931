import { Group, NativeSelect, Radio, TextInput, type TextInputProps } from "@mantine/core";
import { useState } from "react";
import { confirmation } from "../../common/screen/dialogs";
import { none, type Option } from "../../parts/form/options";
import { saveOptions } from "./result";

/**
 * The stored values with this page's choices laid over them. A save carries the other settings too, and must not
 * put back one whose list has not been reloaded yet.
 */
export function useSettings<Values extends object>(stored: Values) {
  const [chosen, setChosen] = useState<Partial<Values>>({});
  const values = { ...stored, ...chosen };
  /** `store` asks and saves; where it gives nothing, the control goes back. */
  const bind = (field: keyof Values, store: (values: Values) => Promise<unknown>) => ({
    value: String(values[field]),
    async onChange(value: string) {
      setChosen({ ...chosen, [field]: value });
      if (!(await store({ ...values, [field]: value }))) setChosen(chosen);
    },
  });
  return bind;
}

export const confirmed = (id: string, message: string, operation: string) => ({
  ask: { ...confirmation(message, id), persistent: true },
  ...saveOptions(operation),
});

interface Props {
  id: string;
  label: string;
  value: string;
  onChange(value: string): void;
}

export const ListSetting = ({ onChange, choices, ...props }: Props & { choices: Option[] }) => (
  <NativeSelect
    {...props}
    data={choices}
    styles={{ input: { color: props.value === none ? "var(--ink-soft)" : undefined } }}
    onChange={(event) => onChange(event.currentTarget.value)}
  />
);

/** What can be read here, and copied, but not changed. */
export const ReadOnly = (props: TextInputProps) => <TextInput variant="filled" readOnly {...props} />;

export const FlagSetting = (props: Props & { disabled?: boolean }) => (
  <Radio.Group name={props.id} {...props}>
    <Group h={36}>
      <Radio value="Y" label="Enable" />
      <Radio value="N" label="Disable" />
    </Group>
  </Radio.Group>
);
