/*
 * Lists the subjects or actions of one category in a grid, with a form to add or rename them and a
 * dialog for their synonyms. Terms keeps two independent states: the term in the form and the term
 * whose synonyms are open. The row buttons set them, and the closing callbacks clear them. The
 * same code serves both kinds; the kind changes the labels, the query flag and the digit sent on
 * saving.
 */
import { TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { IconListDetails } from "@tabler/icons-react";
import { useState } from "react";
import { save } from "../../../common/request/save";
import { confirmation } from "../../../common/screen/dialogs";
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
} from "./words";

/**
 * The id 0 makes saveTerm treat the record as new, and gives the form for a new term its own key.
 */
const blank = { subjectActionId: 0, subjectActionName: "" };

/**
 * The id and name come from the form, the category and kind from the panel, so a saved term is
 * sent with the category on display. For a new action in category 12 the body holds
 * subjectActionId "0", categoryId "12" and isSubject "0". The name from before the edit goes along
 * under loaded.
 */
function saveTerm(
  { subjectActionId, subjectActionName }: typeof blank,
  before: typeof blank,
  { kind, category }: Props,
) {
  const message = subjectActionId
    ? `Do you want to update the selected action ${category.categoryName} ?`
    : `Do you want to add new action to ${category.categoryName} ?`;
  const body = {
    subjectActionId: String(subjectActionId),
    ...contextAsTexts(),
    subjectActionName,
    categoryId: String(category.id),
    isSubject: digitOf(kind),
    loaded: { subjectActionName: before.subjectActionName },
  } as const;
  const ask = confirmation(message, "ConfirmSubjectAction");
  return save(chatRoot, "saveOrUpdateSubjectAction", body, { ask, texts });
}

/**
 * Works on the grid row directly, without the form. The body carries the active value the row has
 * now, so activating an inactive term does not send "Y"; the question names the change to come.
 */
function statusChangeForSubjectAction(term: Term) {
  const message = `Do you want to ${statusVerb(term)} Subject Action ${term.subjectActionName}`;
  const body = { subjectActionId: String(term.subjectActionId), active: term.active };
  const ask = confirmation(message, "inactivateSubjectAction");
  return save(chatRoot, "inActivateSubjectAction", body, { ask, texts: statusTexts });
}

/**
 * Takes term and onClose out first, which leaves in props just the category and kind that saveTerm
 * needs. A save that does not succeed keeps the form open with its text; success and cancel both
 * close it through onClose.
 */
function TermForm({ term, onClose, ...props }: Props & { term: typeof blank; onClose(): void }) {
  const form = useForm({ initialValues: term });
  return (
    <Panel title={props.kind} actions={<Note>{props.category.categoryName}</Note>}>
      <RecordForm
        form={form}
        onSave={async (values, before) => (await saveTerm(values, before, props)) && onClose()}
        onCancel={onClose}
        saveLabel="Add"
      >
        <TextInput
          id="txtSubjectActionName"
          label="Type Name"
          required
          autoFocus
          {...form.getInputProps("subjectActionName")}
        />
      </RecordForm>
    </Panel>
  );
}

interface Props {
  category: Category;
  kind: Kind;
}

/** The subjects or the actions of a category, with their form and their synonyms. */
export function Terms({ category, kind }: Props) {
  // Holds a grid row when editing and the blank record when adding; undefined hides the form. Its
  // id is also the key of TermForm, so going from term 5 to a new one changes the key from 5 to 0
  // and mounts a form with fresh initial values.
  const [edited, setEdited] = useState<typeof blank>();
  // The full row is kept, since the dialog needs both its id, to load the synonyms, and its name,
  // to show above them.
  const [opened, setOpened] = useState<Term>();
  const actions = rowActions<Term>({
    name: (term) => term.subjectActionName,
    edit: setEdited,
    editLabel: `Edit ${kind}`,
    // Opening the synonyms leaves the edited term alone, so a half-filled form survives a visit to
    // the dialog.
    more: (term) => (
      <IconButton
        icon={IconListDetails}
        label="View and Add Synonyms"
        subject={term.subjectActionName}
        onClick={() => setOpened(term)}
      />
    ),
    toggle: { isActive, onClick: statusChangeForSubjectAction },
  });
  return (
    <>
      <Panel id="divSubjectActionGridData" title={kind} actions={<Note>{category.categoryName}</Note>}>
        <DataGrid
          label={`${kind}s`}
          query={useTerms(category.id, kind)}
          rows={(answer) => answer.subjectActions}
          rowKey={(term) => term.subjectActionId}
          current={edited?.subjectActionId}
          pageSize={6}
          texts={gridTexts}
          add={{ label: `Add New ${kind}`, onClick: () => setEdited(blank) }}
          columns={[{ header: `${kind}s`, value: (term) => term.subjectActionName }, actions]}
        />
        {opened && <Synonyms term={opened} kind={kind} onClose={() => setOpened(undefined)} />}
      </Panel>
      {edited && (
        <TermForm
          key={edited.subjectActionId}
          category={category}
          kind={kind}
          term={edited}
          onClose={() => setEdited(undefined)}
        />
      )}
    </>
  );
}
