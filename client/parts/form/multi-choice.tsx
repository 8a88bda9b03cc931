import { Checkbox, Input, InputBase, type InputBaseProps, Popover, TextInput } from "@mantine/core";
import { IconSelector } from "@tabler/icons-react";
import { useId, useState } from "react";
import { holdsWords } from "../../../contract/fold-words";
import { text } from "../../common/texts/labels";
import classes from "./multi-choice.module.css";
import type { Option } from "./options";

interface Props extends Pick<InputBaseProps, "error" | "errorProps" | "required"> {
  id?: string;
  label: string;
  /** The first entry, which ticks all, leaves out those that are `isOnlyPicked`. */
  options: readonly (Option & { isOnlyPicked?: boolean })[];
  /** In the order in which they were ticked. */
  value: readonly string[];
  onChange(value: string[]): void;
  /** The text of a first entry that ticks all or none. Without it there is no such entry. */
  selectAll?: string;
  /** Shown while nothing is ticked. */
  placeholder?: string;
  /** The options may still be on their way. */
  isLoading?: boolean;
  /** A box above the entries filters them. */
  searchable?: boolean;
  /** Its path in a form, by which a fault finds the field. */
  "data-path"?: string;
}

/** Of a searchable list no more are drawn: it may hold everybody in an organisation. */
const maxDrawn = 200;

/** What stands in place of options that have not arrived yet. */
const awaited = ({ options, isLoading }: Props) =>
  isLoading && options.length === 0 ? text("sLoadingRecords", "Loading...") : undefined;

function Entries(props: Props) {
  const { options, value, onChange, selectAll, searchable } = props;
  const [phrase, setPhrase] = useState("");
  const found = options.filter((option) => holdsWords(option.label, phrase));
  const drawn = searchable ? found.slice(0, maxDrawn) : found;
  const isTicked = (option: Option) => value.includes(option.value);
  const all = found.filter((option) => !option.isOnlyPicked);
  const isAll = all.length > 0 && all.every(isTicked);
  const tick = (some: Option[], isOn: boolean) =>
    onChange(
      isOn
        ? [...value, ...some.filter((option) => !isTicked(option)).map((option) => option.value)]
        : value.filter((one) => !some.some((option) => option.value === one)),
    );
  const search = text("default_search", "Search");
  return (
    <>
      {searchable && (
        <TextInput
          aria-label={search}
          placeholder={search}
          value={phrase}
          onChange={(event) => setPhrase(event.currentTarget.value)}
          onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
        />
      )}
      {selectAll && all.length > 0 && (
        <Checkbox
          className={classes.all}
          label={selectAll}
          checked={isAll}
          indeterminate={!isAll && all.some(isTicked)}
          onChange={() => tick(all, !isAll)}
        />
      )}
      {drawn.map((option) => (
        <Checkbox
          key={option.value}
          label={option.label}
          checked={isTicked(option)}
          onChange={() => tick([option], !isTicked(option))}
        />
      ))}
      {found.length === 0 && (
        <div className={classes.note}>
          {awaited(props) ?? text("default_norecordsfount", "No Records Found")}
        </div>
      )}
      {found.length > drawn.length && (
        <div
          className={classes.note}
        >{`${drawn.length} ${text("selectInput_of", "of")} ${found.length}`}</div>
      )}
    </>
  );
}

function summary({ options, value, selectAll }: Props) {
  if (selectAll && value.length === options.length) return text("default_all", "All");
  if (value.length === 1) return options.find((option) => option.value === value[0])?.label;
  return text("choice_count", "{count} selected", { count: value.length });
}

/** Several of a list, ticked in a drop-down. The field stays one line high, however many are chosen. */
export function MultiChoice(props: Props) {
  const ownId = useId();
  const { id = ownId, label, value } = props;
  const placeholder = awaited(props) ?? props.placeholder ?? text("default_none", "None");
  const [isOpen, setOpen] = useState(false);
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
          error={props.error}
          errorProps={props.errorProps}
          required={props.required}
          data-path={props["data-path"]}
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
        <Entries {...props} />
      </Popover.Dropdown>
    </Popover>
  );
}
