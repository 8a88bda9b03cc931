/*
 * Holds the state that the lookup list pages share: the query for the list in view, which dialog
 * is open, and which entry is being edited. The caller gets the rows, the action column and the
 * finished dialogs, and calls add to open the add dialog. Editing starts from a row action, which
 * fetches the entry's details and puts them in the state that opens the edit dialog. The add
 * dialog keeps its own choice between a single entry and a bulk upload.
 */
import { Group, Radio } from "@mantine/core";
import { useState } from "react";
import { text } from "../../common/texts/labels";
import { DialogFrame } from "../../parts/dialog-frame";
import { rowActions } from "../../parts/grid";
import { onDemand } from "../../parts/on-demand";
import { BulkPanel } from "./bulk-panel";
import type { FormProps } from "./entry-form";
import { type Entry, type Kind, kinds, type Page } from "./kinds";
import { type Details, loadDetails, switchEntry } from "./requests";
import { textsOf } from "./texts";
import { useEntries, useLanguages, useUserTypes } from "./use-lists";

/**
 * The form's module is imported on demand, not together with the list.
 */
const EntryForm = onDemand(async () => (await import("./entry-form")).EntryForm);

/** What every page does with the list in view: its rows, the column of row actions, and the add and edit dialogs. */
export function useListScreen(kind: Kind, page: Page) {
  const entries = useEntries(kind, page);
  // Both dialogs get this same object, so languages and user types are requested once, here, and
  // not in each form.
  const shared = { kind, page, languages: useLanguages(), userTypes: useUserTypes(kind) };
  const [isAdding, setAdding] = useState(false);
  // Undefined means that the edit dialog is closed. The details are partial because a department
  // is put here before they have arrived.
  const [editing, setEditing] = useState<Partial<Details> & { entry: Entry }>();
  const edit = async (entry: Entry) => {
    // A department has no fields that come with its labels, so its dialog need not wait for them.
    const opensAtOnce = kind === "department";
    if (opensAtOnce) setEditing({ entry });
    const details = await loadDetails(kind, entry.id);
    // The answer may come after the user has moved on. A department's details are merged only
    // while that same entry is still open: if its dialog was closed meanwhile, open is undefined,
    // differs from entry, and the dialog stays closed. For other kinds this call is what opens the
    // dialog, so without details nothing opens.
    if (details) setEditing((open) => (opensAtOnce && open?.entry !== entry ? open : { entry, ...details }));
  };
  const actions = rowActions<Entry>({
    header: text("tableAction", "Action"),
    name: (row) => row.aliasName,
    edit,
    // Only active entries can be edited; an inactive one has to be activated through the toggle
    // first.
    canEdit: (row) => row.active === "Y",
    editEvent: page.isMain ? `adminPageEdit${kinds[kind].event}` : undefined,
    toggle: {
      isActive: (row) => row.active === "Y",
      onClick: (row) => switchEntry(kind, page, row),
      labels: [text("default_Deactivate", "Deactivate"), text("default_Activate", "Activate")],
    },
  });
  const closeEdit = () => setEditing(undefined);
  const dialogs = (
    <>
      <AddDialog {...shared} opened={isAdding} onClose={() => setAdding(false)} />
      <DialogFrame
        id={`edit-${kinds[kind].dialog}`}
        title={textsOf(kind, page).editTitle}
        size={page.isMain ? "sm" : "md"}
        opened={Boolean(editing)}
        onClose={closeEdit}
        persistent
      >
        <EntryForm {...shared} {...editing} onClose={closeEdit} />
      </DialogFrame>
    </>
  );
  return { entries, userTypes: shared.userTypes, actions, dialogs, add: () => setAdding(true) };
}

function AddDialog({ opened, ...props }: FormProps & { opened: boolean }) {
  const { kind, page } = props;
  // Kept here, above the form, so that the type last reported through onType can be handed back to
  // the form as lastType.
  const [lastType, setLastType] = useState<FormProps["lastType"]>();
  // The choice is stored by kind, so choosing bulk for one list leaves the others on single, which
  // is what a missing key means.
  const [inBulk, setInBulk] = useState<Partial<Record<Kind, boolean>>>({});
  const template = page.templates?.[kind];
  const [single, bulk] = [`singleRecord${kinds[kind].choice}`, `bulkRecord${kinds[kind].choice}`];
  // The frame, the form and the bulk panel all close through this. On the main page it also
  // forgets the bulk choice; elsewhere the choice outlasts closing.
  const onClose = () => {
    if (page.isMain) setInBulk({});
    props.onClose();
  };
  return (
    <DialogFrame
      id={`new-${kinds[kind].dialog}`}
      title={textsOf(kind, page).addTitle}
      size={page.isMain ? "sm" : "md"}
      opened={opened}
      onClose={onClose}
      persistent
    >
      {template && (
        <Radio.Group
          mb="md"
          aria-label="How to add"
          hidden={page.isMain}
          value={inBulk[kind] ? bulk : single}
          onChange={(choice) => setInBulk({ ...inBulk, [kind]: choice === bulk })}
        >
          <Group>
            <Radio value={single} label={text("lists_single", "Single Upload")} />
            <Radio value={bulk} label={text("menu_user_import", "Bulk Upload")} />
          </Group>
        </Radio.Group>
      )}
      <div hidden={inBulk[kind]}>
        <EntryForm {...props} lastType={lastType} onClose={onClose} onType={setLastType} />
      </div>
      {template && inBulk[kind] && (
        <BulkPanel kind={kind} page={page} template={template} onClose={onClose} />
      )}
    </DialogFrame>
  );
}
