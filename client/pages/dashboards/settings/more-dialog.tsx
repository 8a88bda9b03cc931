/*
 * Shows the further properties of one row in a form of its own. MoreProperties copies the given
 * details into the form on mounting, ColorList edits the colour text inside that same form, and
 * onConfirm gets the whole set of values, not just the changed ones. Until then nothing leaves the
 * form, so closing the dialog drops what was typed.
 */
import { Autocomplete, Button, Checkbox, Group, Radio, Textarea, TextInput } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { useForm } from "@mantine/form";
import { useState } from "react";
import type { ConfigurePage } from "../../../../contract/dashboards";
import { paletteOf } from "../../../../contract/graph-colors";
import { datasetNames } from "../../../../contract/panels";
import { RecordForm } from "../../../parts/form/record-form";
import type { Details } from "./drafts";

export type Label = (key: string) => string;

interface Props {
  row: ConfigurePage;
  details: Details;
  label: Label;
  onConfirm(details: Details): void;
}

/** A palette of its own form cannot take one more colour: there, a new list begins. */
function withColor(colors: string, color: string) {
  const list = paletteOf(colors) ? "" : colors.trim();
  // Each colour ends with a comma, and one is put in between where the typed text lacks it:
  // "#ff0000" and "#ff0000," both become "#ff0000,#00ff00," when #00ff00 is added. An empty list
  // gives "#00ff00,".
  return `${list}${list && !list.endsWith(",") ? "," : ""}${color},`;
}

/**
 * The picked colour is local and reaches the form only through "set". Clearing resets both the
 * picker and the list.
 */
function ColorList({ form, label }: { form: UseFormReturnType<Details>; label: Label }) {
  const [color, setColor] = useState("#ffffff");
  const clearColorValues = () => {
    setColor("#ffffff");
    form.setFieldValue("graphColor", "");
  };
  return (
    <div>
      <Group align="end" gap={8} mb={8}>
        <TextInput
          type="color"
          label={label("color")}
          w={80}
          value={color}
          onChange={({ target }) => setColor(target.value)}
        />
        <Button
          variant="default"
          onClick={() => form.setFieldValue("graphColor", (colors) => withColor(colors, color))}
        >
          {label("set")}
        </Button>
        <Button variant="default" onClick={clearColorValues}>
          {label("clear")}
        </Button>
      </Group>
      <Textarea aria-label={`${label("color")}: List`} rows={3} {...form.getInputProps("graphColor")} />
    </div>
  );
}

/** The content of a row's dialog. What is typed counts only once it is confirmed. */
export function MoreProperties({ row, details, label, onConfirm }: Props) {
  // The initial values are read on the first render only; other details need a new mount.
  const form = useForm({ initialValues: details });

  // These flags are kept as "Y" or "N". Any other stored value shows as not ticked and stays as it
  // is until the box is clicked.
  const tick = (key: "showMultiColor" | "animation" | "showGroupValue") => (
    <Checkbox
      label={label(key)}
      checked={form.values[key] === "Y"}
      onChange={({ target }) => form.setFieldValue(key, target.checked ? "Y" : "N")}
    />
  );

  // The filter gives back its options unchanged, so the whole list stays on offer whatever has
  // been typed. On pages without a list the field takes free text alone.
  return (
    <RecordForm form={form} onSave={onConfirm} saveLabel={label("setValues")}>
      <Autocomplete
        label={label("procedureName")}
        data={row.pageName === "Thrumwell" ? datasetNames : []}
        filter={({ options }) => options}
        {...form.getInputProps("procedureName")}
      />
      <TextInput
        label={label("procedureImode")}
        inputMode="numeric"
        {...form.getInputProps("procedureImode")}
      />
      {tick("showMultiColor")}
      <ColorList form={form} label={label} />
      <Group grow>
        <TextInput
          label={label("minimumValue")}
          inputMode="decimal"
          {...form.getInputProps("minGraphValue")}
        />
        <TextInput
          label={label("maximizeValue")}
          inputMode="decimal"
          {...form.getInputProps("maxGraphValue")}
        />
      </Group>
      <div>
        <Radio.Group label={label("showPointValue")} {...form.getInputProps("showPointValue")}>
          <Group mt={6}>
            <Radio value="D" label={label("decimal")} />
            <Radio value="R" label={label("roundOff")} />
            <Radio value="N" label={label("none")} />
          </Group>
        </Radio.Group>
      </div>
      {tick("animation")}
      {tick("showGroupValue")}
    </RecordForm>
  );
}
