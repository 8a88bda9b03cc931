/*
 * Draws a page with a searchable grid of entries and, beside it, a form for one of them. The
 * calling page supplies the texts, the query and the requests; useEntryForm owns the form's state
 * and the steps that change it. Entries hands a row to edit, which fills the form, or to toggle,
 * which switches the row's state. Both store and toggle pass a question along with the request,
 * and wait for a success before they empty the form.
 */
import { NativeSelect, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import type { Query } from "../../common/request/use-service";
import type { Question } from "../../common/screen/dialogs";
import { confirmation } from "../../common/screen/dialogs";
import { text } from "../../common/texts/labels";
import { toOptions } from "../../parts/form/options";
import { focusField, RecordForm } from "../../parts/form/record-form";
import { type Column, DataGrid, rowActions, useInactiveFilter } from "../../parts/grid";
import { ListPage, Panel } from "../../parts/list-page";
import { QueryError } from "../../parts/not-loaded";
import { SharedListNote } from "./shared-list-note";

export interface Values {
  /** 0 for a new entry. */
  id: number;
  name: string;
  /** Missing until one is chosen: the first of the catalogue then counts. */
  actionId?: number;
  /** As the form got it. */
  loaded?: Row;
}

/**
 * A row has all that the form needs, so it can be spread into edit and also serve as loaded.
 */
interface Row extends Values {
  active: "Y" | "N";
  actionName?: string;
}

type TextName = "title" | "showInactive" | "add" | "form" | "name" | "nameMissing";
type Questions = Record<"insert" | "update" | "activate" | "deactivate", string>;

interface Props<Data> {
  ids: { name: string; showInactive: string };
  /** The breadcrumb is the title unless the screen has another, and the list's own heading may be missing. */
  texts: Record<TextName, string> & { crumb?: string; list?: string };
  /** What is asked before a change of the entry with this name. */
  questions(name: string): Questions;
  query: Query<Data>;
  /**
   * It runs more than once on the same answer, for the grid and for the check on emptiness, so it
   * must leave the data as it is.
   */
  rows(data: Data): Row[];
  /** With a catalogue, every entry has one of its actions. */
  catalogue?: Query<{ resolutionAction: { actionId: number; actionName: string }[] }>;
  /** These two give the answer of a success. */
  onSave(values: Values, ask: Question): Promise<unknown>;
  /**
   * The row comes with the state it has before the change.
   */
  onToggle(row: Row, ask: Question): Promise<unknown>;
}

const searchId = "txtSearch";

function useEntryForm<Data>(props: Props<Data>) {
  const { ids, texts, catalogue } = props;
  const actions = catalogue?.data?.resolutionAction ?? [];
  // With actions 3 and 5 in the catalogue, no id gives 3, id 5 gives 5 and id 9 gives undefined.
  // Until the catalogue is there, every id gives undefined.
  const actionOf = (id?: number) =>
    actions.find(({ actionId }) => id === undefined || actionId === id)?.actionId;
  const form = useForm<Values>({
    initialValues: { id: 0, name: "" },
    validate: {
      // The word "null" counts as no name, too.
      name: (name) => (name === "" || name === "null" ? texts.nameMissing : null),
      // A list without a catalogue passes. With one, an entry is valid only if its action is in
      // the loaded catalogue, or if none was chosen and there is a first one to take.
      actionId: (id) =>
        catalogue && actionOf(id) === undefined
          ? text("resolution_actionMissing", "Please select resolution action.")
          : null,
    },
  });
  const question = (change: keyof Questions, name: string) => confirmation(props.questions(name)[change]);
  // Mantine merges these values into the present ones. So the chosen action stays for the next
  // entry, and loaded has to be named: otherwise a new entry would be sent with the earlier values
  // of another.
  const clear = () => form.setValues({ id: 0, name: "", loaded: undefined });
  // Rows without an action, and the add button, keep the action that the form has now. The add
  // button gives no loaded either, which removes that of the entry edited before.
  const edit = ({ id, name, actionId = form.values.actionId, loaded }: Values) => {
    form.setValues({ id, name, actionId, loaded });
    focusField(ids.name);
  };
  const store = async ({ id, name, actionId, loaded }: Values) => {
    // A save makes its entry active.
    const change = loaded?.active === "N" ? "activate" : "update";
    // Id 0 asks "insert". Id 7 asks "update" if its row was active, and "activate" if it was not.
    const ask = question(id ? change : "insert", name);
    // If nothing was chosen, actionOf fills in the first action, which is the one the select
    // shows. After a refusal or a "No" the form keeps what was typed.
    if (await props.onSave({ id, name, actionId: actionOf(actionId), loaded }, ask)) clear();
  };
  // The form's id is read with getValues after the wait, because another entry may have been
  // opened meanwhile; form.values would still be those of the render that made this function.
  const toggle = async (row: Row) => {
    const ask = question(row.active === "Y" ? "deactivate" : "activate", row.name);
    // A save makes its entry active, and would undo this.
    if ((await props.onToggle(row, ask)) && row.id === form.getValues().id) clear();
  };
  // While this is undefined, the select gets an empty option, so that it does not seem to have a
  // choice.
  const chosenAction = actionOf(form.values.actionId);
  return { form, actions, chosenAction, clear, edit, store, toggle };
}

/** A list whose entries have one name in one language, with its form beside it. */
export function SingleNameList<Data>(props: Props<Data>) {
  const { ids, texts, catalogue } = props;
  const { form, actions, chosenAction, clear, edit, store, toggle } = useEntryForm(props);
  return (
    <ListPage
      title={texts.title}
      breadcrumb={["Orvix", texts.crumb ?? texts.title]}
      add={{ label: texts.add, onClick: () => edit({ id: 0, name: "" }) }}
      split
    >
      <Entries {...props} current={form.values.id} edit={edit} toggle={toggle} />
      <Panel title={texts.form}>
        <RecordForm form={form} onSave={store} onCancel={clear} faultInDialog>
          <TextInput id={ids.name} label={texts.name} required {...form.getInputProps("name")} />
          {catalogue && (
            <NativeSelect
              id="resolutionAction"
              label={text("default_action", "Action")}
              required
              {...form.getInputProps("actionId")}
              data={[
                ...(chosenAction === undefined ? [""] : []),
                ...toOptions(actions, ({ actionId, actionName }) => [actionId, actionName]),
              ]}
              value={chosenAction ?? ""}
              onChange={(event) => form.setFieldValue("actionId", Number(event.currentTarget.value))}
            />
          )}
          <QueryError of={catalogue} />
        </RecordForm>
      </Panel>
    </ListPage>
  );
}

interface EntriesProps<Data> extends Props<Data> {
  current: number;
  edit(values: Values): void;
  toggle(row: Row): void;
}

function Entries<Data>({ ids, texts, query, rows, catalogue, current, edit, toggle }: EntriesProps<Data>) {
  const inactive = useInactiveFilter({ id: ids.showInactive, label: texts.showInactive });
  const columns: Column<Row>[] = [
    { header: text("default_name", "Name"), value: (row) => row.name },
    ...(catalogue
      ? [{ header: text("resolution_action", "Action Name"), value: (row: Row) => row.actionName }]
      : []),
    rowActions<Row>({
      name: (row) => row.name,
      // The untouched row goes along as loaded: store reads its former state from it, and onSave
      // can send its former values.
      edit: (row) => edit({ ...row, loaded: row }),
      toggle: { isActive: (row) => row.active === "Y", onClick: toggle },
    }),
  ];
  // This counts the rows before the filter. If entries exist but are all hidden, the grid's empty
  // text is blank, as a claim that there are none would be wrong.
  const hasEntries = query.data !== undefined && rows(query.data).length > 0;
  return (
    <Panel title={texts.list}>
      <SharedListNote />
      <DataGrid
        label={texts.list ?? texts.title}
        query={query}
        rows={(data) => rows(data).filter(inactive.isShown)}
        toolbar={inactive.checkbox}
        rowKey={(row) => row.id}
        columns={columns}
        current={current}
        pageSize={5}
        search={{ id: searchId, hasButton: true, by: (row) => row.name }}
        texts={hasEntries ? { empty: "" } : undefined}
      />
    </Panel>
  );
}
