/*
 * Shows the options of one event as an editable table, with buttons to add, delete and save them.
 * The rows and the requests live in useIvrOptions. OptionRow only displays one row and passes each
 * edit back as a partial row, which is merged in at the row's position. The table itself holds
 * just one piece of state, the position picked by radio button, and hands it over when Delete is
 * pressed.
 */
import { Button, Fieldset, NativeSelect, Radio, TextInput, VisuallyHidden } from "@mantine/core";
import { useState } from "react";
import { option } from "../../../parts/form/options";
import { FormButtons } from "../../../parts/form/record-form";
import { Loaded } from "../../../parts/loaded";
import { QueryError } from "../../../parts/not-loaded";
import { Note } from "../../../parts/note";
import classes from "../notices.module.css";
import type { IvrRow } from "./ivr-rows";
import { useIvrOptions } from "./use-ivr-options";

/**
 * Serves both drop-downs: "0" is the followUp of a row without a choice, and a parentId of 0 shows
 * as the same entry.
 */
const select = { value: "0", label: "Select" };
const no = { value: "N", label: "No" };

interface RowProps {
  row: IvrRow;
  at: number;
  /**
   * These come from their own query and not from the rows on screen, so a newly typed option can
   * be picked as a parent only after it is stored and the candidates are reloaded.
   */
  parents: Pick<IvrRow, "resolutionId" | "resolutionName">[];
  isChosen: boolean;
  onChoose(): void;
  onChange(values: Partial<IvrRow>): void;
}

/**
 * The row at position 0 offers only "No", because the first option must be top-level. Switching
 * Follow Up away from "Y" disables the Parent list but keeps parentId, so switching back shows the
 * earlier parent again. Meanwhile parentOf counts that leftover id as 0, both for saving and for
 * the circle check.
 */
const OptionRow = ({ row, at, parents, isChosen, onChoose, onChange }: RowProps) => (
  <tr>
    <td>
      <TextInput
        id={`resOptions${at}`}
        aria-label={`Resolution Option ${at + 1}`}
        maxLength={200}
        value={row.resolutionName}
        onChange={(event) => onChange({ resolutionName: event.currentTarget.value })}
      />
    </td>
    <td>
      <NativeSelect
        id={`followUp${at}`}
        aria-label={`Follow Up ${at + 1}`}
        data={at === 0 ? [no] : [select, { value: "Y", label: "Yes" }, no]}
        value={row.followUp}
        onChange={(event) => onChange({ followUp: event.currentTarget.value })}
      />
    </td>
    <td>
      <NativeSelect
        id={`parent${at}`}
        aria-label={`Parent ${at + 1}`}
        disabled={row.followUp !== "Y"}
        data={[select, ...parents.map((parent) => option(parent.resolutionId, parent.resolutionName))]}
        value={row.parentId}
        onChange={(event) => onChange({ parentId: Number(event.currentTarget.value) })}
      />
    </td>
    <td>
      <Radio
        id={String(at)}
        name="chk"
        ml={8}
        aria-label={`Select row ${at + 1}`}
        checked={isChosen}
        onChange={onChoose}
      />
    </td>
  </tr>
);

export function IvrOptions({ eventId, onClose }: { eventId: number; onClose(): void }) {
  const { stored, candidates, rows, isSaved, change, add, onUpdateIVR, deleteIVR } = useIvrOptions(eventId);
  // A position, not an id, since unsaved rows all share the id 0. It has to be cleared after a
  // deletion, or the radio button would mark whichever row moved into that place. deleteIVR
  // resolves to true only when a row is gone, so a cancelled or refused deletion keeps the choice.
  const [chosen, setChosen] = useState<number>();
  return (
    <Loaded query={stored}>
      {() => (
        // Locked during a reload, whose answer replaces the rows.
        <Fieldset variant="unstyled" disabled={stored.isLoading}>
          <table id="questionTable" className={`${classes.rows} ${classes.stacked}`}>
            <thead>
              <tr>
                <th>Resolution Option</th>
                <th>Follow Up</th>
                <th>Parent</th>
                <th>
                  <VisuallyHidden>Select</VisuallyHidden>
                </th>
              </tr>
            </thead>
            <tbody id="tbyQuestion">
              {rows.map((row, at) => (
                <OptionRow
                  // biome-ignore lint/suspicious/noArrayIndexKey: a row is its position, and its fields are controlled.
                  key={at}
                  row={row}
                  at={at}
                  parents={candidates.data?.ivrOptionList ?? []}
                  isChosen={chosen === at}
                  onChoose={() => setChosen(at)}
                  onChange={(values) => change(at, values)}
                />
              ))}
            </tbody>
          </table>
          <QueryError of={candidates} />
          <Note role="status">{isSaved && "All options are saved."}</Note>
          <FormButtons>
            <Button variant="light" onClick={add}>
              Add
            </Button>
            <Button variant="light" onClick={async () => (await deleteIVR(chosen)) && setChosen(undefined)}>
              Delete
            </Button>
            <Button variant="default" onClick={onClose}>
              Cancel
            </Button>
            <Button onClick={onUpdateIVR}>Save</Button>
          </FormButtons>
        </Fieldset>
      )}
    </Loaded>
  );
}
