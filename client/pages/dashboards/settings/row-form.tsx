/*
 * Draws the form of one row and keeps no state: values come from `draft`, and each change goes out
 * through onChange as a partial draft for the caller to merge. The loaded `row` decides what is
 * locked and which extra entries the lists offer, so neither shifts while the user is editing. A
 * chosen file passes through readFile, which checks it and turns it into text before it enters the
 * draft.
 */
import { Button, Checkbox, FileInput, NativeSelect, TextInput } from "@mantine/core";
import { IconUpload } from "@tabler/icons-react";
import type { ConfigurePage } from "../../../../contract/dashboards";
import { chartTypes, graphTypes, orEmpty } from "../../../../contract/panels";
import { onShowMsgDialog } from "../../../common/screen/dialogs";
import { asBase64 } from "../../../parts/encode-attachment";
import { listedOptions } from "../../../parts/form/options";
import { type Draft, isChartRow } from "./drafts";
import type { Label } from "./more-dialog";
import classes from "./settings.module.css";

const { PIVOT, DUALAXISBAR, FDONUT, FHORIZONTALBAR, FAREA, ...firstTypes } = graphTypes;
/**
 * Spreading keeps the order of the keys, so the four named types move to the end. PIVOT is left
 * out here and comes back only for a row that has it stored.
 */
const offeredTypes = { ...firstTypes, DUALAXISBAR, FDONUT, FHORIZONTALBAR, FAREA };

interface Props {
  row: ConfigurePage;
  draft: Draft;
  label: Label;
  onChange(values: Partial<Draft>): void;
  onMore(): void;
}

async function readFile(file: File | null): Promise<Partial<Draft>> {
  // The ending is checked first, whatever its case: "Plan.JPEG" passes, "plan.svg" does not. A
  // file of exactly 5 MB, 5242880 bytes, is still taken.
  const refusal = !file
    ? undefined
    : !/\.(html|jpe?g|png|gif)$/i.test(file.name)
      ? "Only IMAGE or HTML files are allowed."
      : file.size > 5 * 1024 * 1024 && "The file is larger than 5 MB.";
  if (refusal) void onShowMsgDialog(refusal);
  // A refused file empties both fields just as clearing does, so a file chosen earlier is dropped
  // with it. The name and the content change together.
  return file && !refusal
    ? { imageFileName: file.name, titleFile: await asBase64(file) }
    : { imageFileName: "", titleFile: "" };
}

/** The fields that only a chart has are locked in other rows. */
export function RowForm({ row, draft, label, onChange, onMore }: Props) {
  // Ties an input to one key of the draft; a change reports that key alone.
  const field = (key: keyof Draft, labelKey: string) => ({
    label: label(labelKey),
    value: draft[key],
    onChange: ({ target }: { target: { value: string } }) => onChange({ [key]: target.value }),
  });
  const disabled = !isChartRow(row);
  // A stored value that is not offered stays to be chosen, or opening the form would change it.
  const kinds = { ...(!orEmpty(row.chartType) && { "": "" }), ...chartTypes };
  // The empty entry and PIVOT go by the stored value, not by the draft, so the user can return to
  // them after choosing something else. Spreading `false` adds nothing.
  const types = {
    ...(!orEmpty(row.defaultGraphType) && { "": "" }),
    ...offeredTypes,
    ...(row.defaultGraphType === "PIVOT" && { PIVOT }),
  };
  // The file input gets an empty File that only carries the name to show; the content is in the
  // draft's titleFile. "Show" is ticked for anything but "N", so a missing value counts as shown.
  return (
    <div className={classes.form}>
      <TextInput {...field("titleDisplay", "title")} />
      <TextInput {...field("titleValue", "figureGraph")} />
      <TextInput {...field("alternateTitleName", "alternateTitle")} />
      <FileInput
        label={label("uploadGraph")}
        accept=".html,.jpg,.jpeg,.png,.gif"
        placeholder={draft.storedFile}
        leftSection={<IconUpload size={16} />}
        leftSectionPointerEvents="none"
        clearable
        clearButtonProps={{ "aria-label": label("clear") }}
        value={draft.imageFileName ? new File([], draft.imageFileName) : null}
        onChange={async (file) => onChange(await readFile(file))}
      />
      <Checkbox
        className={classes.whole}
        label={label("show")}
        checked={draft.showGraph !== "N"}
        onChange={({ target }) => onChange({ showGraph: target.checked ? "Y" : "N" })}
      />
      <TextInput {...field("showPercent", "width")} inputMode="numeric" rightSection="%" />
      <TextInput {...field("showHeight", "height")} inputMode="numeric" rightSection="px" />
      <NativeSelect {...field("chartType", "graphType")} data={listedOptions(kinds)} disabled={disabled} />
      <NativeSelect
        {...field("defaultGraphType", "defaultGraphType")}
        data={listedOptions(types)}
        disabled={disabled}
      />
      <TextInput {...field("axisXLable", "xAxis")} disabled={disabled} />
      <TextInput {...field("axisYLable", "yAxis")} disabled={disabled} />
      <div className={classes.more}>
        <Button variant="light" onClick={onMore}>
          {label("more")}
        </Button>
      </div>
    </div>
  );
}
