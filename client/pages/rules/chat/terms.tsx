import { TextInput } from "@mantine/core";
import { IconListDetails } from "@tabler/icons-react";
import { useState } from "react";
import { save } from "../../../common/request/save";
import { confirmation, onShowMsgDialog } from "../../../common/screen/dialogs";
import { contextAsTexts } from "../../../common/signed-in/user";
import { RecordForm } from "../../../parts/form/record-form";
import { DataGrid, rowActions } from "../../../parts/grid";
import { IconButton } from "../../../parts/icon-button";
import { Panel } from "../../../parts/list-page";
import { Note } from "../../../parts/note";
import { chatRoot, isActive, statusVerb } from "../common";
import { Synonyms } from "./synonyms";
import {
  type Category,
  digitOf,
  gridTexts,
  type Kind,
  statusTexts,
  type Term,
  texts,
  useTerms,
  useWordForm,
} from "./words";

const blank = { subjectActionId: 0, subjectActionName: "" };

function saveTerm({ subjectActionId, subjectActionName }: typeof blank, kind: Kind, category: Category) {
  const message = subjectActionId
    ? `Do you want to update the selected action ${category.categoryName} ?`
    : `Do you want to add new action to ${category.categoryName} ?`;
  const body = {
    subjectActionId: String(subjectActionId),
    ...contextAsTexts(),
    subjectActionName,
    categoryId: String(category.id),
    isSubject: digitOf(kind),
  } as const;
  const ask = confirmation(message, "ConfirmSubjectAction");
  return save(chatRoot, "saveOrUpdateSubjectAction", body, { ask, texts, reload: false });
}

function statusChangeForSubjectAction(term: Term) {
  const message = `Do you want to ${statusVerb(term)} Subject Action ${term.subjectActionName}`;
  const body = { subjectActionId: String(term.subjectActionId), active: term.active };
  const ask = confirmation(message, "inactivateSubjectAction");
  return save(chatRoot, "inActivateSubjectAction", body, { ask, texts: statusTexts, reload: false });
}

interface FormProps {
  term: typeof blank;
  kind: Kind;
  /** The category that is in the category form, which is where the term is saved. */
  current: Category | undefined;
  onSaved(category: Category): void;
  onCancel(): void;
}

function TermForm({ term, kind, current, onSaved, onCancel }: FormProps) {
  const form = useWordForm(term, "txtSubjectActionName");
  const onAddToCategory = async (values: typeof blank) => {
    if (!current) await onShowMsgDialog("Please choose a category first.");
    else if (await saveTerm(values, kind, current)) onSaved(current);
  };
  return (
    <Panel title={kind} actions={<Note>{current?.categoryName}</Note>}>
      <RecordForm form={form} onSave={onAddToCategory} onCancel={onCancel} saveLabel="Add">
        <TextInput
          id="txtSubjectActionName"
          label="Type Name"
          required
          {...form.getInputProps("subjectActionName")}
        />
      </RecordForm>
    </Panel>
  );
}

interface Props extends Pick<FormProps, "kind" | "current" | "onSaved"> {
  /** Whose terms are listed. */
  category: Category;
  /** Makes that category the current one. */
  onChoose(): void;
}

/** The subjects or the actions of a category, with their form and their synonyms. */
export function Terms({ category, kind, current, onChoose, onSaved }: Props) {
  const list = useTerms(category.id, kind);
  const [edited, setEdited] = useState<typeof blank>();
  const [opened, setOpened] = useState<Term>();
  const choosing = (set: (term: Term) => void) => (term: Term) => {
    onChoose();
    set({ ...term });
  };
  const reload = () => {
    setEdited(undefined);
    list.reload();
  };
  const actions = rowActions<Term>({
    name: (term) => term.subjectActionName,
    edit: choosing(setEdited),
    editLabel: `Edit ${kind}`,
    more: (term) => (
      <IconButton
        icon={IconListDetails}
        label="View and Add Synonyms"
        subject={term.subjectActionName}
        onClick={() => choosing(setOpened)(term)}
      />
    ),
    toggle: { isActive, onClick: async (term) => (await statusChangeForSubjectAction(term)) && reload() },
  });
  return (
    <>
      <Panel id="divSubjectActionGridData" title={kind} actions={<Note>{category.categoryName}</Note>}>
        <DataGrid
          label={`${kind}s`}
          query={list}
          rows={(answer) => answer.subjectActions}
          rowKey={(term) => term.subjectActionId}
          current={edited?.subjectActionId}
          pageSize={6}
          texts={gridTexts}
          add={{ label: `Add New ${kind}`, onClick: () => setEdited({ ...blank }) }}
          columns={[{ header: `${kind}s`, value: (term) => term.subjectActionName }, actions]}
        />
        {opened && <Synonyms term={opened} kind={kind} onClose={() => setOpened(undefined)} />}
      </Panel>
      {edited && (
        <TermForm
          {...{ kind, current }}
          term={edited}
          onSaved={(savedIn) => (savedIn.id === category.id ? reload() : onSaved(savedIn))}
          onCancel={() => setEdited(undefined)}
        />
      )}
    </>
  );
}
