/*
 * Supplies the editable columns of a grid of charts and the starting values for their inputs. The
 * columns keep no state: each input reads its value through `valuesOf` and reports an edit through
 * `change` as a partial `Own`. The caller has to merge such edits and give them back on the next
 * render, or the inputs would fall back to their former values.
 */
import { Checkbox, NativeSelect, Text, TextInput } from "@mantine/core";
import type { ConfigurePage } from "../../../../contract/dashboards";
import { graphTypes, isGraphType, orEmpty } from "../../../../contract/panels";
import { listedOptions } from "../../../parts/form/options";
import type { Column } from "../../../parts/grid";
import { chartDisplayTitle } from "../engine/titles";

/**
 * Any `showGraph` other than "N" counts as shown, even a missing one. A type that is no graph type
 * becomes "-1", the value of the "-- Select --" entry.
 */
export const ownValuesOf = (row: ConfigurePage) => ({
  isShown: row.showGraph !== "N",
  width: orEmpty(row.showPercent),
  height: orEmpty(row.showHeight),
  type: isGraphType(row.defaultGraphType) ? (row.defaultGraphType as string) : "-1",
});
export type Own = ReturnType<typeof ownValuesOf>;

/** Where the dashboard shows another title for it, that stands below. */
function ChartName({ titleDisplay }: { titleDisplay: string }) {
  // Without a label the title falls back to itself, so no second line appears.
  const shown = chartDisplayTitle(titleDisplay) ?? titleDisplay;
  return (
    <>
      {titleDisplay}
      {shown !== titleDisplay && (
        <Text size="xs" c="dimmed">
          {shown}
        </Text>
      )}
    </>
  );
}

export function columnsOf(
  valuesOf: (row: ConfigurePage) => Own,
  change: (row: ConfigurePage, values: Partial<Own>) => void,
) {
  // Width and height differ only in the key, which picks the value to read and the one field to
  // report. The entry stays a string of at most three characters.
  const size = (header: string, key: "width" | "height", unit: string): Column<ConfigurePage> => ({
    header,
    minWidth: 110,
    cell: (row) => (
      <TextInput
        aria-label={`${header}: ${row.titleDisplay}`}
        w={88}
        maxLength={3}
        inputMode="numeric"
        rightSection={unit}
        value={valuesOf(row)[key]}
        onChange={({ target }) => change(row, { [key]: target.value })}
      />
    ),
  });
  return [
    { header: "Chart", cell: ({ titleDisplay }) => <ChartName titleDisplay={titleDisplay} />, minWidth: 200 },
    {
      header: "View",
      minWidth: 60,
      cell: (row) => (
        <Checkbox
          aria-label={`View: ${row.titleDisplay}`}
          checked={valuesOf(row).isShown}
          onChange={({ target }) => change(row, { isShown: target.checked })}
        />
      ),
    },
    size("Width", "width", "%"),
    size("Height", "height", "px"),
    {
      header: "Chart Type",
      minWidth: 230,
      // The empty entry depends on the type in the row, not on the edited one. It therefore stays
      // available after a type is picked for a row that had none, while a row that came with a
      // type cannot be set back to none.
      cell: (row) => (
        <NativeSelect
          aria-label={`Chart Type: ${row.titleDisplay}`}
          data={listedOptions({
            ...(!isGraphType(row.defaultGraphType) && { "-1": "-- Select --" }),
            ...graphTypes,
          })}
          value={valuesOf(row).type}
          onChange={({ target }) => change(row, { type: target.value })}
        />
      ),
    },
  ] satisfies Column<ConfigurePage>[];
}
