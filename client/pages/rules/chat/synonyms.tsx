/*
 * A dialog that lists the synonyms of one subject or action and lets the user add, rename,
 * activate or deactivate them. Synonyms loads the list and keeps the entry being edited; EntryLine
 * shows a small form for it under the grid. A successful save calls the caller's onClose, so it
 * closes the whole dialog and not just the entry line. A status change leaves the dialog open.
 */
import { TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { useState } from "react";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { confirmation } from "../../../common/screen/dialogs";
import { contextAsTexts } from "../../../common/signed-in/user";
import { DialogFrame } from "../../../parts/dialog-frame";
import { RecordForm } from "../../../parts/form/record-form";
import { DataGrid, rowActions } from "../../../parts/grid";
import { Note } from "../../../parts/note";
import { chatRoot, isActive, type RowOf, statusVerb } from "../common";
import classes from "../rules.module.css";
import { digitOf, gridTexts, type Kind, listContext, statusTexts, type Term, texts } from "./words";

type Synonym = RowOf<typeof chatRoot, "loadSynonyms", "synonyms">;
/**
 * An id of 0 stands for a synonym that does not exist yet; the add button opens the entry line
 * with this record.
 */
const blank = { synonymId: 0, synonymName: "" };

/**
 * Sends the row's present active value, not the wanted one: deactivating an active synonym sends
 * "Y". The question is worded from the same value through statusVerb, so "Y" asks whether to
 * deactivate.
 */
function setActiveSynonymDetail(synonym: Synonym) {
  const message = `Do you want to ${statusVerb(synonym)} Synonym ${synonym.synonymName}`;
  const body = { synonymId: String(synonym.synonymId), active: synonym.active };
  const ask = confirmation(message, "inactivateSynonym");
  return save(chatRoot, "inActivateSynonym", body, { ask, texts: statusTexts });
}

/**
 * Creates or renames, depending on the id: 0 asks to "add new Synonyms to", another id to "update
 * the selected Synonyms". Only the id and name are taken from the form values, because an edited
 * grid row brings further properties with it. The term and kind tie the synonym to its parent.
 */
function insertSynonyms(
  { synonymId, synonymName }: typeof blank,
  before: typeof blank,
  { term, kind }: Props,
) {
  const verb = synonymId ? "update the selected Synonyms" : "add new Synonyms to";
  const body = {
    synonymId: String(synonymId),
    ...contextAsTexts(),
    synonymName,
    subjectActionId: String(term.subjectActionId),
    parentSynonym: digitOf(kind),
    loaded: { synonymName: before.synonymName },
  } as const;
  const ask = confirmation(`Do you want to ${verb} ${synonymName} ?`, "ConfirmSynonym");
  return save(chatRoot, "saveOrUpdateSynonyms", body, { ask, texts });
}

/**
 * The form reads its initial values when it mounts. Synonyms therefore keys this component by
 * synonymId: moving from row 4 to row 9 mounts a new form, where the same key would keep the text
 * of row 4.
 */
function EntryLine({ synonym, ...props }: Props & { synonym: typeof blank }) {
  const form = useForm({ initialValues: synonym });
  return (
    <div className={classes.entryLine}>
      <RecordForm
        form={form}
        onSave={async (values, before) => (await insertSynonyms(values, before, props)) && props.onClose()}
      >
        <TextInput id="txtSynonyms" label="Synonym" autoFocus {...form.getInputProps("synonymName")} />
      </RecordForm>
    </div>
  );
}

interface Props {
  term: Term;
  kind: Kind;
  onClose(): void;
}

export function Synonyms(props: Props) {
  const { term, onClose } = props;
  const subjectActionId = String(term.subjectActionId);
  const list = useService(chatRoot, "loadSynonyms", { subjectActionId, ...listContext() }, { texts });
  // Undefined means no entry line at all, while the blank record means an empty one. The grid
  // marks the row whose id matches, and the state is lost when the dialog unmounts.
  const [edited, setEdited] = useState<typeof blank>();
  return (
    <DialogFrame id="maximiseModal" title="Synonyms List" opened onClose={onClose}>
      <Note>{term.subjectActionName}</Note>
      <DataGrid
        id="dvPopupRegion"
        label="Synonyms"
        query={list}
        rows={(answer) => answer.synonyms}
        rowKey={(synonym) => synonym.synonymId}
        current={edited?.synonymId}
        pageSize={6}
        texts={gridTexts}
        add={{ label: "Add New Synonyms", onClick: () => setEdited(blank) }}
        columns={[
          { header: "Synonyms", value: (synonym) => synonym.synonymName },
          rowActions<Synonym>({
            name: (synonym) => synonym.synonymName,
            edit: setEdited,
            editLabel: "Edit Synonyms",
            toggle: { isActive, onClick: setActiveSynonymDetail },
          }),
        ]}
      />
      {edited && <EntryLine key={edited.synonymId} {...props} synonym={edited} />}
    </DialogFrame>
  );
}
