/*
 * Edits the configuration rows of one dashboard page and sends them back together in one save.
 * useDrafts holds the sections and, by row id, just the fields that were changed; Sections draws
 * them, and on Save Editor lays the drafts and the details confirmed in the dialogs over the
 * loaded rows. That state is set up once, on mounting, so other rows need a new mount, which the
 * caller brings about with a new key. A save does not load the rows again: Editor itself notes
 * what is stored from then on.
 */
import { Accordion, Button } from "@mantine/core";
import { useState } from "react";
import type { ConfigurePage } from "../../../../contract/dashboards";
import { maxPageUpload } from "../../../../contract/panels";
import { operationFailed } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { onShowMsgDialog } from "../../../common/screen/dialogs";
import { requestContext } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import { DialogFrame } from "../../../parts/dialog-frame";
import { FormButtons } from "../../../parts/form/record-form";
import { StatusBadge } from "../../../parts/grid/columns";
import { type Details, type Draft, dealRows, detailsOf, draftOf, editedRow, withoutUpload } from "./drafts";
import { type Label, MoreProperties } from "./more-dialog";
import { RowForm } from "./row-form";
import classes from "./settings.module.css";
import { SortableRows } from "./sortable-rows";

interface Props {
  pageName: string;
  /** As they were loaded. */
  rows: ConfigurePage[];
  label: Label;
  /** What was confirmed in the rows' dialogs and is not saved yet. It outlives a new load. */
  moreDetailsMap: Record<number, Details>;
  /**
   * Called when a row's dialog is confirmed, before anything is sent. The caller keeps the map and
   * hands it back as moreDetailsMap.
   */
  onDetails(id: number, details: Details): void;
  onSaved(): void;
  onCancel(): void;
}

const notUpdated = "Page Configuration not updated successfully.";
const texts = {
  100: "Page Configuration updated successfully.",
  400: ({ responseMessage }: { responseMessage: string }) => `${notUpdated}\n${responseMessage}`,
  refused: notUpdated,
  failure: operationFailed("submitDetails"),
};

/** The rows in their sections, with what was changed in each. */
function useDrafts(rows: ConfigurePage[]) {
  const [sections, setSections] = useState(() => dealRows(rows));
  // Holds changed fields alone, by row id. A row that was never touched has no entry, and draft()
  // then gives plain draftOf(row).
  const [changes, setChanges] = useState<Record<number, Partial<Draft>>>({});
  const draft = (row: ConfigurePage) => ({ ...draftOf(row), ...changes[row.id] });
  // Merges into the newest state, not the rendered one, so several calls in a row add up.
  // getSequenceValues counts on that, and so does a file that is read to its end after further
  // typing.
  const change = (id: number, values: Partial<Draft>) =>
    setChanges((all) => ({ ...all, [id]: { ...all[id], ...values } }));

  /** After a drag every shown row is numbered by its place from the top. */
  function getSequenceValues(key: string, sorted: ConfigurePage[]) {
    const next = sections.map((section) => (section.key === key ? { key, rows: sorted } : section));
    setSections(next);
    // The count runs on through the sections: with 3 rows in the first and 2 in the second, the
    // second starts at 4. A drag in one section therefore sets divSequence in the others too, even
    // in those never opened.
    for (const [i, { id }] of next.flatMap((section) => section.rows).entries())
      change(id, { divSequence: String(i + 1) });
  }
  // Goes through the changed rows one by one instead of emptying `changes`, which would put the
  // other fields back to their loaded values on the screen.
  const forgetUploads = () =>
    setChanges((all) =>
      Object.fromEntries(Object.entries(all).map(([id, values]) => [id, withoutUpload(values)])),
    );
  return { sections, draft, change, getSequenceValues, forgetUploads };
}

interface SectionsProps {
  drafts: ReturnType<typeof useDrafts>;
  label: Label;
  onMore(row: ConfigurePage): void;
}

function Sections({ drafts: { sections, draft, change, getSequenceValues }, label, onMore }: SectionsProps) {
  // A section is drawn from its first opening on: each holds a whole form.
  const [opened, setOpened] = useState(new Set<string | null>());
  // A key stays in `opened` once it is there, so a section that is closed and opened again still
  // has its rows. Closing reports null, which matches no section.
  return (
    <Accordion
      variant="contained"
      order={2}
      transitionDuration={300}
      onChange={(key) => setOpened(new Set(opened).add(key))}
    >
      {sections.map(({ key, rows: own }) => (
        <Accordion.Item key={key} value={key}>
          <Accordion.Control>
            {label(key)} <StatusBadge tone="neutral">{own.length}</StatusBadge>
          </Accordion.Control>
          <Accordion.Panel>
            {opened.has(key) && (
              <SortableRows
                rows={own}
                headingOf={(row) => [label(row.titleCode), draft(row).titleDisplay]}
                onSort={(sorted) => getSequenceValues(key, sorted)}
              >
                {(row) => (
                  <RowForm
                    row={row}
                    label={label}
                    draft={draft(row)}
                    onChange={(values) => change(row.id, values)}
                    onMore={() => onMore(row)}
                  />
                )}
              </SortableRows>
            )}
          </Accordion.Panel>
        </Accordion.Item>
      ))}
    </Accordion>
  );
}

/** The loaded rows in their sections, with Save and Cancel. */
export function Editor({ pageName, rows, label, moreDetailsMap, onDetails, onCancel, onSaved }: Props) {
  const drafts = useDrafts(rows);
  const [inDialog, setInDialog] = useState<ConfigurePage>();
  // What the service is taken to hold, sent as `loaded` beside the edited rows. It is made from
  // untouched drafts by the same editedRow, so both lists have the same shape.
  const [stored, setStored] = useState(() => rows.map((row) => editedRow(row, draftOf(row))));
  // Details this editor has already saved. `rows` still has the values from before, and the caller
  // empties its map in onSaved, so without this copy the next save would no longer know them.
  const [savedDetails, setSavedDetails] = useState<Props["moreDetailsMap"]>({});
  // The order matters: what was confirmed since the last save wins over what was saved.
  const details = { ...savedDetails, ...moreDetailsMap };

  async function submitDetails() {
    const { userId, clientId, projectId } = requestContext();
    // Goes by `rows`, so the list keeps its loaded order; a drag shows in divSequence alone.
    const edited = rows.map((row) => editedRow(row, drafts.draft(row), details[row.id]));
    // Counts the characters of the texts to be sent, not the bytes of the chosen files. A sum
    // equal to maxPageUpload still passes; above it nothing is sent and the drafts stay.
    const upload = edited.reduce((sum, { titleFile }) => sum + titleFile.length, 0);
    if (upload > maxPageUpload)
      return void onShowMsgDialog(
        text(
          "panel_uploadTooLarge",
          "The chosen files are too large to be saved together. Remove some, save, and add them afterwards.",
        ),
      );
    const place = { userId, clientId, projectId: Number(projectId), pageName };
    const loaded = { pageTitleConfigurationList: stored };
    const body = { ...place, pageTitleConfigurationList: edited, loaded };
    const isStored = await save("restConfigureTitleWsUrl", "updateConfigPageTitlesList", body, {
      texts,
      reload: false,
    });
    // After a failure the drafts, the details and `stored` are as before, so Save can be pressed
    // again.
    if (!isStored) return;
    // Serves as `loaded` in the next save. The file fields are blanked because an upload counts
    // for one save only; forgetUploads does the same to the drafts.
    setStored(edited.map((row) => ({ ...row, imageFileName: "", titleFile: "" })));
    drafts.forgetUploads();
    setSavedDetails(details);
    onSaved();
  }

  // The dialog's content is mounted only while inDialog is set, so each opening starts from the
  // newest details: confirmed ones, else saved ones, else those of the loaded row.
  return (
    <>
      <div id="divGridData" className={classes.sections}>
        {rows.length === 0 ? (
          <p className={classes.none}>No Records Found</p>
        ) : (
          <Sections drafts={drafts} label={label} onMore={setInDialog} />
        )}
      </div>
      <FormButtons>
        <Button id="btnCancel" variant="default" onClick={onCancel}>
          {label("Cancel")}
        </Button>
        <Button id="btnSave" onClick={submitDetails}>
          {label("Save")}
        </Button>
      </FormButtons>
      <DialogFrame
        id="moreProperties"
        title={inDialog && `${label("moreProperties")} : ${label(inDialog.titleCode)}`}
        opened={Boolean(inDialog)}
        onClose={() => setInDialog(undefined)}
      >
        {inDialog && (
          <MoreProperties
            row={inDialog}
            label={label}
            details={details[inDialog.id] ?? detailsOf(inDialog)}
            onConfirm={(details) => {
              onDetails(inDialog.id, details);
              setInDialog(undefined);
            }}
          />
        )}
      </DialogFrame>
    </>
  );
}
