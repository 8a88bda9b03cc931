import { Checkbox, Input, InputBase, Popover } from "@mantine/core";
import { IconSelector } from "@tabler/icons-react";
import { useId, useState } from "react";
import { text } from "../../common/labels";
import classes from "./multi-choice.module.css";

export interface Choice {
  value: string;
  label: string;
}

interface Props {
  id?: string;
  label: string;
  options: readonly Choice[];
  /** In the order in which they were ticked. */
  value: readonly string[];
  onChange(value: string[]): void;
  /** The text of a first entry that ticks all or none. Without it there is no such entry. */
  selectAll?: string;
  /** Shown while nothing is ticked. */
  placeholder?: string;
}

function summary({ options, value, selectAll }: Props) {
  if (selectAll && value.length === options.length) return text("default_all", "All");
  if (value.length === 1) return options.find((option) => option.value === value[0])?.label;
  return text("choice_count", "{count} selected", { count: value.length });
}

/** Several of a list, ticked in a drop-down. The field stays one line high, however many are chosen. */
export function MultiChoice(props: Props) {
  const ownId = useId();
  const {
    id = ownId,
    label,
    options,
    value,
    onChange,
    selectAll,
    placeholder = text("default_none", "None"),
  } = props;
  const [isOpen, setOpen] = useState(false);
  const isAll = value.length === options.length;
  const toggle = (one: string) =>
    onChange(value.includes(one) ? value.filter((v) => v !== one) : [...value, one]);
  return (
    // With its own roles the popover would replace the id of the field.
    <Popover
      opened={isOpen}
      onChange={setOpen}
      withRoles={false}
      position="bottom-start"
      shadow="md"
      withinPortal={false}
      floatingStrategy="fixed"
      trapFocus
      returnFocus
    >
      <Popover.Target>
        <InputBase
          id={id}
          component="button"
          type="button"
          label={label}
          aria-label={`${label}: ${value.length > 0 ? summary(props) : placeholder}`}
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
          pointer
          rightSection={<IconSelector size={16} />}
          rightSectionPointerEvents="none"
          classNames={{ input: classes.field }}
        >
          {value.length > 0 ? summary(props) : <Input.Placeholder>{placeholder}</Input.Placeholder>}
        </InputBase>
      </Popover.Target>
      {/* Escape closes the list, and not also the dialog that it may stand in. */}
      <Popover.Dropdown
        role="group"
        aria-label={label}
        className={classes.list}
        onKeyDown={(event) => event.key === "Escape" && event.preventDefault()}
      >
        {selectAll && (
          <Checkbox
            className={classes.all}
            label={selectAll}
            checked={isAll}
            indeterminate={!isAll && value.length > 0}
            onChange={() => onChange(isAll ? [] : options.map((option) => option.value))}
          />
        )}
        {options.map((option) => (
          <Checkbox
            key={option.value}
            label={option.label}
            checked={value.includes(option.value)}
            onChange={() => toggle(option.value)}
          />
        ))}
      </Popover.Dropdown>
    </Popover>
  );
}
