/*
 * Draws a filter dialog from a list of controls and runs its Go and Reset buttons. Field reads the
 * options and chosen values from the page and writes each choice straight back to it, so the form
 * keeps no copy of the values. FilterForm works out the date errors at each render and lets them
 * hold back a button that reads the dates. A button's action closes the dialog unless it returns
 * false.
 */
import { Button, Checkbox, Group, NativeSelect, Radio, TextInput } from "@mantine/core";
import { type SyntheticEvent, useState } from "react";
import { DialogFrame } from "../../../parts/dialog-frame";
import type { Control, DialogButton, FilterDialog } from "../editions/edition";
import type { GeoPageContext } from "../page-context";
import classes from "./filter-dialog.module.css";
import { usePageState } from "./use-page-state";

interface FieldProps {
  page: GeoPageContext;
  control: Control;
  error?: string;
}

function Field({ page, control: { id, label, kind, onChange, follows }, error }: FieldProps) {
  const state = usePageState(page);
  // A list that is not there yet counts as empty, which leads to the empty text further down.
  const [options, chosen] = [state.lists[id] ?? [], page.chosen(id)];
  // The choice is stored before onChange runs, so the callback finds the new value on the page.
  const choose = (values: string[]) => {
    page.choose(id, values);
    onChange?.(page);
  };
  const common = {
    id,
    label,
    onChange: ({ target }: { target: { value: string } }) => choose([target.value]),
  };
  if (kind === "date")
    return (
      <TextInput {...common} type="date" required max="9999-12-31" value={page.value(id)} error={error} />
    );
  // With nothing chosen the first option is displayed, but that alone does not store it as a
  // choice.
  if (kind === "dropdown")
    return (
      <NativeSelect
        {...common}
        data={options}
        value={chosen[0] ?? options[0]?.value ?? ""}
        disabled={state.disabled.includes(id)}
      />
    );

  // Choices stand in the list's order, and "All" stands alone.
  const toggle = (toggled: string) => {
    // With ["All"] chosen, toggling "A" drops "All" and gives ["A"]; with ["A", "B"] chosen,
    // toggling "All" gives ["All"]. Toggling a chosen value takes it out.
    const isChosen = (value: string) =>
      value === toggled
        ? !chosen.includes(value)
        : chosen.includes(value) && ![value, toggled].includes("All");
    // A radio button replaces the choice. Checkboxes filter the options, which keeps list order
    // and drops chosen values that are no longer offered.
    choose(kind === "one" ? [toggled] : options.map(({ value }) => value).filter(isChosen));
  };
  const emptyText = follows && !page.value(follows.id) ? `Choose a ${follows.label} first` : "No entries";
  const Choice = kind === "one" ? Radio : Checkbox;
  return (
    <fieldset id={id} className={classes.list}>
      <legend>{label}</legend>
      <div>
        {options.map(({ value, label }) => (
          <Choice
            key={value}
            name={id}
            value={value}
            label={label}
            checked={chosen.includes(value)}
            onChange={() => toggle(value)}
          />
        ))}
        {options.length === 0 && <p>{emptyText}</p>}
      </div>
    </fieldset>
  );
}

/** By the id of the box. A browser gives a day that does not exist as an empty text. */
function dateErrors(page: GeoPageContext, controls: Control[]): Record<string, string> {
  const boxes = controls.filter(({ kind }) => kind === "date");
  // The year must have four digits and not start with 0, which catches a half-typed year such as
  // 0202. The fixed shape also lets the comparison below work on plain text.
  const wrong = boxes.filter(({ id }) => !/^[1-9]\d{3}-\d\d-\d\d$/.test(page.value(id)));
  if (wrong.length > 0)
    return Object.fromEntries(wrong.map(({ id, label }) => [id, `Please enter a valid ${label}.`]));
  // The first two date boxes are taken as start and end, so their order among the controls
  // matters. The same day in both passes; 2024-05-01 to 2024-04-30 puts the error on the second
  // box.
  const [from, to] = boxes;
  return from && to && page.value(from.id) > page.value(to.id)
    ? { [to.id]: `${to.label} must not be before ${from.label}.` }
    : {};
}

interface Props {
  page: GeoPageContext;
  dialog: FilterDialog;
  opened: boolean;
  onClose(): void;
}

function FilterForm({
  page,
  dialog: { controls, go, reset, resetReadsDates },
  onClose,
}: Omit<Props, "opened">) {
  const [showsErrors, setShowsErrors] = useState(false);
  // The result is not used: the call is here so that a change of page state renders the form again
  // and errors follows the current dates.
  usePageState(page);
  const errors = dateErrors(page, controls);
  // Makes the handler for one button. preventDefault keeps the browser from submitting the form
  // and loading a new page.
  const press = (button: DialogButton | undefined, readsDates?: boolean) => (event: SyntheticEvent) => {
    event.preventDefault();
    // Only the first wrong box is needed, as the one to receive the focus.
    const [wrongBox] = Object.keys(errors);
    if (readsDates && wrongBox) {
      // Messages stay hidden until a press has been held back; from then on they follow the dates
      // as they are corrected.
      setShowsErrors(true);
      document.getElementById(wrongBox)?.focus();
    } else if (button && button.run(page) !== false) onClose();
  };
  // noValidate turns off the browser's own checks, so that a submit reaches press and the messages
  // of dateErrors are shown.
  return (
    <form className={classes.form} noValidate onSubmit={press(go, true)}>
      {controls.map((control) => (
        <Field
          key={control.id}
          page={page}
          control={control}
          error={showsErrors ? errors[control.id] : undefined}
        />
      ))}
      {(go || reset) && (
        <Group justify="flex-end" gap="xs" className={classes.buttons}>
          {reset && (
            <Button id={reset.id} variant="default" onClick={press(reset, resetReadsDates)}>
              Reset
            </Button>
          )}
          {go && (
            <Button id={go.id} type="submit" miw={80}>
              Go
            </Button>
          )}
        </Group>
      )}
    </form>
  );
}

export const FilterDialogView = ({ opened, ...props }: Props) => (
  <DialogFrame
    id={props.dialog.id}
    title={props.dialog.title}
    closeId={props.dialog.closeId}
    opened={opened}
    onClose={props.onClose}
  >
    <FilterForm {...props} />
  </DialogFrame>
);
