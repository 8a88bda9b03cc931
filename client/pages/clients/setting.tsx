import { Group, NativeSelect, Radio, TextInput, type TextInputProps } from "@mantine/core";
import { useEffect, useState } from "react";
import { confirmation } from "../../common/screen/dialogs";
import { text } from "../../common/texts/labels";
import { none, type Option } from "../../parts/form/options";
import { saveOptions } from "./messages";

export const confirmed = (id: string, message: string, operation: string) => ({
  ask: { ...confirmation(message, id), persistent: true },
  ...saveOptions(operation),
});

interface Props<Value extends string> {
  id: string;
  label: string;
  stored: Value;
  /** Asks and saves. Where it gives nothing, the control goes back. */
  onSave(value: Value): Promise<unknown>;
}

/** A choice counts at once, until the list that tells what is stored has been loaded again after the save. */
function useChoice<Value extends string>({ stored, onSave }: Props<Value>) {
  const [chosen, setChosen] = useState<Value>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is stored from now on counts.
  useEffect(() => setChosen(undefined), [stored]);
  return {
    value: chosen ?? stored,
    async onChange(value: string) {
      setChosen(value as Value);
      if (!(await onSave(value as Value))) setChosen(chosen);
    },
  };
}

export function ListSetting({ choices, ...props }: Props<string> & { choices: Option[] }) {
  const { value, onChange } = useChoice(props);
  return (
    <NativeSelect
      id={props.id}
      label={props.label}
      data={choices}
      value={value}
      styles={{ input: { color: value === none ? "var(--ink-soft)" : undefined } }}
      onChange={(event) => onChange(event.currentTarget.value)}
    />
  );
}

export const FlagSetting = ({ disabled, ...props }: Props<"Y" | "N"> & { disabled?: boolean }) => (
  <Radio.Group id={props.id} name={props.id} label={props.label} disabled={disabled} {...useChoice(props)}>
    <Group h={36}>
      <Radio value="Y" label={text("client_enable", "Enable")} />
      <Radio value="N" label={text("client_disable", "Disable")} />
    </Group>
  </Radio.Group>
);

/** What can be read here, and copied, but not changed. */
export const ReadOnly = (props: TextInputProps) => <TextInput variant="filled" readOnly {...props} />;
