/*
 * Lists the rule groups and adds or edits one in a form on the same page. `RuleGroups` holds the
 * list, the form and the unsure id; row actions fill the form through `onEditById`, and `onSave`
 * trims the name, sends it and then decides what the form shows next. Id 0 marks a group still to
 * be added, and both the request and its texts depend on it. Switching the status goes directly
 * from the row to the service.
 */
import { Checkbox, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { useState } from "react";
import { asOperation, operationFailed } from "../../common/request/answer-texts";
import { save } from "../../common/request/save";
import { type Query, useService } from "../../common/request/use-service";
import { contextAsNumbers, contextAsTexts } from "../../common/signed-in/user";
import { openInnerPage } from "../../frame/inner-page";
import { namedByMenu } from "../../frame/side-menu-entries";
import { focusField, openRecord, RecordForm } from "../../parts/form/record-form";
import { DataGrid, rowActions, useInactiveFilter } from "../../parts/grid";
import { ListPage, Panel } from "../../parts/list-page";
import { isActive, noRecords, type RowOf, root, statusVerb } from "./common";

type Group = RowOf<typeof root, "loadRuleGroup", "ruleGroups">;
const blank = { ruleGroupId: 0, ruleGroupName: "", isActive: false };

/** The edited group's own name counts as taken too, as long as it is sure: its status icon is the way to switch it. */
function nameFault(typed: string, groups: Group[] = []) {
  // Case and outer spaces do not make a typed name different: " Finance " is looked up as
  // "finance" and clashes with a listed "Finance". While the list is not loaded, only an empty
  // name is refused.
  const name = typed.trim().toLowerCase();
  if (!name) return "Please insert Rule Name";
  return groups.some((group) => group.ruleGroupName.toLowerCase() === name)
    ? "Rule Name already exists "
    : null;
}

/**
 * Turns the tick into "Y" or "N" and the id into text. The new values and the earlier ones both
 * pass through it, which keeps the record and `loaded` comparable.
 */
function requestOf({ ruleGroupId, ruleGroupName, isActive }: typeof blank) {
  const active = isActive ? ("Y" as const) : ("N" as const);
  return { ruleGroup: { ...contextAsTexts(), ruleGroupId: String(ruleGroupId), ruleGroupName, active } };
}

function wsSaveOrUpdateRuleGroup(values: typeof blank, before: typeof blank) {
  const { ruleGroupId, ruleGroupName: name } = values;
  const loaded = ruleGroupId ? requestOf(before) : undefined;
  // With id 5 and the name Risk the question says "update the selected Role Group 'Risk'"; with id
  // 0 it says "add new Role Group 'Risk'".
  const [verb, done] = ruleGroupId
    ? ["update the selected", `Role Group '${name}' is updated successfully.`]
    : ["add new", `New Role Group '${name}' is added successfully.`];
  const ask = { title: "Message", message: `Do you want to ${verb} Role Group '${name}'` };
  return save(
    root,
    "saveRuleGroup",
    { ...requestOf(values), loaded },
    { ask, texts: { failure: operationFailed(), 100: done } },
  );
}

/**
 * `status` carries the group's present value, not the one it is to get.
 */
function wsActiveInactiveRuleGroup(group: Group) {
  const ask = { title: "Message", message: `Do you want to ${statusVerb(group)} "${group.ruleGroupName}" ` };
  const body = { ruleGroupId: String(group.ruleGroupId), status: group.active };
  return save(root, "activateInactivateRuleGroup", body, { ask, ...asOperation() });
}

interface ListProps {
  list: Query<{ ruleGroups: Group[] }>;
  current: number;
  onEdit(group: Group): void;
}

function GroupList({ list, current, onEdit }: ListProps) {
  // Hides rows in the grid only. The name check works on the loaded list, so the name of a hidden
  // inactive group still counts as taken.
  const inactive = useInactiveFilter({ label: "Show Inactive Rule Group", startsTicked: true });
  return (
    <DataGrid
      label="Rule Group"
      query={list}
      rows={(answer) => answer.ruleGroups.filter(inactive.isShown)}
      rowKey={(group) => group.ruleGroupId}
      current={current}
      pageSize={5}
      texts={{ empty: noRecords }}
      toolbar={inactive.checkbox}
      columns={[
        { header: "Rule Group", value: (group) => group.ruleGroupName },
        rowActions<Group>({
          name: (group) => group.ruleGroupName,
          edit: onEdit,
          editLabel: "Edit Rule Group",
          toggle: { isActive, onClick: wsActiveInactiveRuleGroup },
        }),
      ]}
    />
  );
}

function RuleGroups() {
  const list = useService(root, "loadRuleGroup", { ...contextAsNumbers(), activeStatus: -1 }, asOperation());
  /** Of a group whose save got no answer nobody knows the name. */
  const [unsureId, setUnsureId] = useState<number>();
  // Leaves out the group whose last save got no answer, so that sending the same name again is not
  // refused just because the list already has it under that id.
  const named = list.data?.ruleGroups.filter(({ ruleGroupId }) => ruleGroupId !== unsureId);
  const form = useForm({
    initialValues: blank,
    validate: { ruleGroupName: (typed) => nameFault(typed, named) },
  });
  const onEditById = (group: Group) => {
    const { ruleGroupId, ruleGroupName, active } = group;
    openRecord(form, { ruleGroupId, ruleGroupName, isActive: active === "Y" });
    focusField("ruleGroupName");
  };
  // A new group starts ticked because of the "Y" here, whereas `blank`, used after adding and on
  // cancel, is unticked.
  const onAddNewRecord = () => onEditById({ ruleGroupId: 0, ruleGroupName: "", active: "Y" });
  const onSave = async (values: typeof blank, before: typeof blank) => {
    const ruleGroupName = values.ruleGroupName.trim();
    // `setValues` merges, so the other fields stay. It does not change `values`, so the trimmed
    // name is also passed on explicitly below.
    form.setValues({ ruleGroupName });
    const stored = await wsSaveOrUpdateRuleGroup({ ...values, ruleGroupName }, before);
    // A save with an answer clears the mark, and the group's own name then counts as taken again.
    setUnsureId(stored ? undefined : values.ruleGroupId);
    // What is corrected after adding would be added as another group.
    if (stored && !values.ruleGroupId) openRecord(form, blank);
    return stored;
  };
  return (
    <ListPage {...namedByMenu("Rule Groups")} add={{ label: "Add New Group", onClick: onAddNewRecord }} split>
      <Panel>
        <GroupList list={list} current={form.values.ruleGroupId} onEdit={onEditById} />
      </Panel>
      <Panel title="Rule Group Details">
        <RecordForm form={form} onSave={onSave} onCancel={() => openRecord(form, blank)} faultInDialog>
          <TextInput
            id="ruleGroupName"
            label="Rule Group"
            required
            maxLength={200}
            {...form.getInputProps("ruleGroupName")}
          />
          <Checkbox label="Is Active" {...form.getInputProps("isActive", { type: "checkbox" })} />
        </RecordForm>
      </Panel>
    </ListPage>
  );
}

openInnerPage(<RuleGroups />, "Orvix - Rule Group");
