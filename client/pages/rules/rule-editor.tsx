/*
 * Edits one rule: its own fields, its criteria rows and a view of its result. The values live in a
 * single form created by `RuleEditor`, and the two chosen sources decide which fields the rows can
 * offer. `isValidate` checks the values, and `saveRule` turns them into the stored shape and
 * writes the answered id back into the form. `initial` is read only when the editor is first
 * mounted, so the parent must have the loaded rule ready by then.
 */
import { Button, Checkbox, NativeSelect, TextInput } from "@mantine/core";
import { type UseFormReturnType, useForm } from "@mantine/form";
import { useState } from "react";
import { asOperation, operationFailed } from "../../common/request/answer-texts";
import { save } from "../../common/request/save";
import { useService } from "../../common/request/use-service";
import { onShowMsgDialog } from "../../common/screen/dialogs";
import { contextAsNumbers, contextAsTexts } from "../../common/signed-in/user";
import { MultiChoice } from "../../parts/form/multi-choice";
import type { Option } from "../../parts/form/options";
import { FullRow, RecordForm } from "../../parts/form/record-form";
import { QueryError } from "../../parts/not-loaded";
import { Note } from "../../parts/note";
import { pleaseSelect, root } from "./common";
import { CriteriaRows, type Field, fieldOptions } from "./criteria-rows";
import { handedOver, handOver } from "./hand-over";
import { ResultDialog, type ViewedRule } from "./result-dialog";
import { isValidate, type RuleValues, ruleEngineOf } from "./rule-record";
import classes from "./rules.module.css";

type Form = UseFormReturnType<RuleValues>;
export type Choices = Record<"groups" | "sources" | "targets", Option[]>;

/**
 * An undefined source gives an empty list at once. With a source, `data` stays undefined until the
 * answer is there, so no fields can be told from fields not loaded yet.
 */
function useFields(dataSource: string | undefined) {
  const body = dataSource ? { ...contextAsTexts(), dataSource } : undefined;
  const query = useService(root, "loadFields", body, asOperation());
  return { ...query, data: dataSource ? query.data?.loadFieldDetails : [] };
}

async function saveRule(form: Form) {
  const { projectId, userId, clientId } = contextAsNumbers();
  const ruleEngine = ruleEngineOf(form.values, clientId);
  // The initial values take the same route as the current ones, so the two records are comparable.
  // A new rule, with id 0, has nothing stored yet and sends `loaded` as undefined.
  const before = { ruleEngine: ruleEngineOf(form.getInitialValues(), clientId) };
  const loaded = form.values.ruleId ? before : undefined;
  const texts = { failure: operationFailed(), 100: "Rule save successfully." };
  const answer = await save(
    root,
    "saveRuleType",
    { projectId, userId, clientId, ruleEngine, loaded },
    { texts, reload: false },
  );
  if (!answer) return undefined;
  // Without this, a second save of a new rule would carry id 0 again and count as new.
  // `ruleEngine` was built earlier and still has the old id as text, which is why the id is set
  // once more in what is handed over.
  form.setFieldValue("ruleId", answer.ruleId);
  // Otherwise a reload would bring back the earlier group and weight, and the next save would store them.
  if (handedOver()) handOver({ ...ruleEngine, ruleId: answer.ruleId });
  return answer;
}

function RuleFields({ form, choices }: { form: Form; choices: Choices }) {
  /** Another source has other fields, so the rows lose theirs. */
  const source = (name: "dataSource" | "targetDataSource", field: "fieldId" | "targetFieldId") => ({
    ...form.getInputProps(name),
    // Stands after the spread, so it replaces the form's own handler. Only the one field id falls
    // back to "-1"; the operator, value and connector of each row are kept.
    onChange(event: { currentTarget: HTMLSelectElement }) {
      form.setFieldValue(name, event.currentTarget.value);
      form.setFieldValue("rows", (rows) => rows.map((row) => ({ ...row, [field]: "-1" })));
    },
  });
  return (
    <div className={classes.ruleFields}>
      <TextInput label="Rule Name" required maxLength={200} {...form.getInputProps("ruleName")} />
      <NativeSelect
        label="Rule group"
        required
        data={[pleaseSelect, ...choices.groups]}
        {...form.getInputProps("ruleGroupId")}
      />
      <NativeSelect
        label="Data Source"
        required
        data={[pleaseSelect, ...choices.sources]}
        {...source("dataSource", "fieldId")}
      />
      <TextInput label="Weight" maxLength={30} {...form.getInputProps("score")} />
      <NativeSelect
        label="Target Source"
        data={[pleaseSelect, ...choices.targets]}
        {...source("targetDataSource", "targetFieldId")}
      />
      <Checkbox
        className={classes.besideField}
        label="Exclude Rule"
        {...form.getInputProps("isExcluding", { type: "checkbox" })}
      />
    </div>
  );
}

function OutputColumns({ fields = [] }: { fields: Field[] | undefined }) {
  // Stays undefined until the user changes a tick, and until then all options count as ticked,
  // even those that arrive later. The `key` given by `RuleEditor` remounts this part for another
  // data source and so drops the old ticks.
  const [ticked, setTicked] = useState<string[]>();
  const options = fieldOptions(fields);
  return (
    <div className={classes.ruleFields}>
      <div>
        <MultiChoice
          label="Report Output Columns"
          selectAll={options.length > 0 ? "All" : undefined}
          options={options}
          value={ticked ?? options.map(({ value }) => value)}
          onChange={setTicked}
        />
        <Note>The result and its export always hold all columns.</Note>
      </div>
    </div>
  );
}

export function RuleEditor({ initial, choices }: { initial: RuleValues; choices: Choices }) {
  const form = useForm({ initialValues: initial, validate: isValidate });
  const [viewed, setViewed] = useState<ViewedRule>();
  const { ruleId, dataSource, targetDataSource } = form.values;
  const fields = useFields(dataSource);
  // The target source is optional. Its "-1" becomes undefined so that `useFields` returns the
  // empty list for it.
  const targetFields = useFields(targetDataSource === "-1" ? undefined : targetDataSource);

  // A rule with id 0 has not been saved, so there is no id to ask a result for.
  // `hasUnsavedChanges` makes the dialog say that the edits are not in what it shows.
  const getViewResultData = () => {
    if (ruleId === 0) return onShowMsgDialog("Please save the rule first.");
    setViewed({
      ruleId,
      dataSource: form.getInitialValues().dataSource,
      targetDataSource,
      resultOutputFields: handedOver()?.resultOutputFields ?? "",
      hasUnsavedChanges: form.isDirty(),
    });
  };
  // `Object.entries` keeps the written order, so the buttons appear as listed. Each label is also
  // the React key and must be unique.
  const buttons = Object.entries({
    Back: () => location.assign("rule"),
    Cancel: form.reset,
    "View Result": getViewResultData,
    New: () => location.reload(),
  }).map(([label, onClick]) => (
    <Button key={label} variant="default" onClick={onClick}>
      {label}
    </Button>
  ));
  return (
    <>
      <RecordForm form={form} onSave={() => saveRule(form)} buttons={buttons} faultInDialog>
        <RuleFields form={form} choices={choices} />
        <QueryError of={[fields, targetFields]} />
        <FullRow>
          <CriteriaRows form={form} fields={fields.data} targetFields={targetFields.data} />
        </FullRow>
        <OutputColumns key={dataSource} fields={fields.data} />
      </RecordForm>
      <ResultDialog rule={viewed} onClose={() => setViewed(undefined)} />
    </>
  );
}
