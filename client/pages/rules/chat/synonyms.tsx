import { TextInput } from "@mantine/core";
import { useState } from "react";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { confirm, confirmation, onShowMsgDialog } from "../../../common/screen/dialogs";
import { contextAsTexts } from "../../../common/signed-in/user";
import { DialogFrame } from "../../../parts/dialog-frame";
import { RecordForm } from "../../../parts/form/record-form";
import { DataGrid, rowActions } from "../../../parts/grid";
import { Note } from "../../../parts/note";
import { chatRoot, isActive, type RowOf, statusVerb } from "../common";
import classes from "../rules.module.css";
import {
  digitOf,
  gridTexts,
  type Kind,
  listContext,
  statusTexts,
  type Term,
  texts,
  useWordForm,
} from "./words";

type Synonym = RowOf<typeof chatRoot, "loadSynonyms", "synonyms">;
const blank = { synonymId: 0, synonymName: "" };

function setActiveSynonymDetail(synonym: Synonym) {
  const message = `Do you want to ${statusVerb(synonym)} Synonym ${synonym.synonymName}`;
  const body = { synonymId: String(synonym.synonymId), active: synonym.active };
  const options = { ask: confirmation(message, "inactivateSynonym"), texts: statusTexts, reload: false };
  return save(chatRoot, "inActivateSynonym", body, options);
}

function EntryLine({ synonym, onSave }: { synonym: typeof blank; onSave(values: typeof blank): unknown }) {
  const form = useWordForm(synonym, "txtSynonyms");
  return (
    <div className={classes.entryLine}>
      <RecordForm form={form} onSave={onSave}>
        <TextInput id="txtSynonyms" label="Synonym" {...form.getInputProps("synonymName")} />
      </RecordForm>
    </div>
  );
}

export function Synonyms({ term, kind, onClose }: { term: Term; kind: Kind; onClose(): void }) {
  const subjectActionId = String(term.subjectActionId);
  const list = useService(chatRoot, "loadSynonyms", { subjectActionId, ...listContext() }, { texts });
  const [edited, setEdited] = useState<typeof blank>();
  const [isOpen, setOpen] = useState(true);
  const insertSynonyms = async ({ synonymId, synonymName }: typeof blank) => {
    setOpen(false);
    const verb = synonymId ? "update the selected Synonyms" : "add new Synonyms to";
    if (!(await confirm(confirmation(`Do you want to ${verb} ${synonymName} ?`, "ConfirmSynonym"))))
      return onClose();
    const reopenAfter = async (refusal: string) => {
      await onShowMsgDialog(refusal);
      setEdited({ synonymId, synonymName });
      setOpen(true);
    };
    const body = {
      synonymId: String(synonymId),
      ...contextAsTexts(),
      synonymName,
      subjectActionId,
      parentSynonym: digitOf(kind),
    } as const;

    if (await save(chatRoot, "saveOrUpdateSynonyms", body, { texts, notify: reopenAfter, reload: false }))
      onClose();
  };
  return (
    <DialogFrame id="maximiseModal" title="Synonyms List" opened={isOpen} onClose={onClose}>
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
        add={{ label: "Add New Synonyms", onClick: () => setEdited({ ...blank }) }}
        columns={[
          { header: "Synonyms", value: (synonym) => synonym.synonymName },
          rowActions<Synonym>({
            name: (synonym) => synonym.synonymName,
            edit: (synonym) => setEdited({ ...synonym }),
            editLabel: "Edit Synonyms",
            toggle: {
              isActive,
              onClick: async (row) => (await setActiveSynonymDetail(row)) && list.reload(),
            },
          }),
        ]}
      />
      {edited && <EntryLine synonym={edited} onSave={insertSynonyms} />}
    </DialogFrame>
  );
}
