/*
 * Adds or edits a role of a client together with its menus. Saving is a chain of requests: first
 * the role's details, then the menus ticked for its module, then the assignment of these menus by
 * role. A failing step stops the chain and leaves the form open, with the id of the stored role
 * kept for the next try. Before an active role is switched off, its holders are counted and the
 * user is asked.
 */
import { Checkbox, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { useEffect } from "react";
import type { RoleRow } from "../../../../contract/people/roles";
import { loadNow } from "../../../common/request/load-now";
import { save, saved } from "../../../common/request/save";
import { confirmation } from "../../../common/screen/dialogs";
import { requestContext } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import { none } from "../../../parts/form/options";
import { focusField, RecordForm } from "../../../parts/form/record-form";
import { Panel } from "../../../parts/list-page";
import { QueryError } from "../../../parts/not-loaded";
import { administration, menusChangeLater, saveOptions, showNotice } from "../messages";
import { Picker, useMenusOfModule, useModules } from "../pickers";
import { assignedMenus, idsOfList, MenuTree } from "./menu-tree";

interface Props {
  /** Missing for a new role, which goes to the chosen client. */
  row: RoleRow | undefined;
  /**
   * Sent with the role's details as they are, so the role belongs to this client whichever one the
   * session has.
   */
  client: { clientId: number; clientName: string };
  onClose(): void;
}

/**
 * Shared by the three saving steps. Reloading is off, because submitDetails calls saved.emit
 * itself after the chain.
 */
const step = {
  ...saveOptions("Save Or Update Role "),
  reload: false,
  // An answer without a result counts as a failure, too.
  isSuccess: (answer: { result?: boolean }) => answer.result === true,
};

/** Counted anew, since the list may be older than a colleague's assignments. Nothing after a failure, which is told. */
async function holdersOf({ role: { clientId, roleId } }: RoleRow) {
  const answer = await loadNow(administration, "manageRole", { clientId }, saveOptions("Get Manage Role"));
  // Undefined means that the count failed, and 0 that nobody has the role or that it is no longer
  // listed. The caller tells the two apart.
  return answer && (answer.manageRole.find(({ role }) => role.roleId === roleId)?.holders ?? 0);
}

const switchOffQuestion = ({ role }: RoleRow, holders: number) =>
  confirmation(
    text(
      "people_roleOff",
      "Switch off the role “{role}”? People who have it: {count}. Whoever has no other role cannot open any page until you switch it on again.",
      { role: role.roleName, count: holders },
    ),
  );

/** A new role starts so. */
const staysOff = () =>
  text(
    "people_roleStaysOff",
    "This role is switched off, so it does nothing for the people who get it. To switch it on, edit it and tick “isActive”.",
  );

function useRoleForm({ row, client, onClose }: Props) {
  const { userId, clientId } = requestContext();
  // For a new role the id is 0, nothing is ticked and the role is switched off.
  const form = useForm({
    initialValues: {
      roleId: row?.role.roleId ?? 0,
      roleName: row?.role.roleName ?? "",
      managerId: String(row?.module?.managerId ?? none),
      ticked: idsOfList(row?.menuList),
      isActive: row?.role.active === "Y",
    },
  });
  const { managerId } = form.values;
  // The module of an existing role is fixed and its menus come with the row, so neither list is
  // requested when editing.
  const modules = useModules(row ? undefined : { clientId: String(clientId), userId }, "Get Manage ");
  const offered = useMenusOfModule(row ? none : managerId);
  const offer = { menus: row?.menu ?? offered.data?.menuRoles ?? [], holderRoles: row?.holderRoles };

  const sentRole = ({ roleId, roleName, isActive }: typeof form.values) => {
    // Requests say "on" or "N", whereas an active row is read as "Y"; the two notations must not
    // be mixed up.
    const active = isActive ? "on" : "N";
    return { ...client, roleId, roleName, active };
  };

  // `before` holds the values from which the editing started. For an existing role they go along
  // as `loaded` in the first two requests; a new role has nothing to compare with.
  const submitDetails = async (values: typeof form.values, before: typeof form.values) => {
    const { ticked, isActive } = values;
    const loadedRole = row && { role: sentRole(before) };
    const request = { userId, role: sentRole(values), loaded: loadedRole };
    // Counts just when an active role is being switched off; otherwise 0 stands for "no question".
    const holders = row?.role.active === "Y" && !isActive ? await holdersOf(row) : 0;
    // Without a count the question could not be asked truthfully, so nothing is saved.
    if (holders === undefined) return;
    const ask = row && holders > 0 ? switchOffQuestion(row, holders) : undefined;
    const onSettled = (answer?: { result?: boolean }) => {
      // What is in the way may be a colleague's change, which the list does not show yet.
      if (answer && !answer.result) saved.emit();
    };
    const options = { ...step, ask, onSettled };
    // Where save returns nothing, the empty object leaves roleId undefined, and the chain ends
    // before any menus are granted.
    const { roleId } = (await save(administration, "saveOrUpdateRole", request, options)) ?? {};
    if (!roleId) return;
    // Should a later step fail, the next try must not add the role again, and goes on from what is stored.
    form.setFieldValue("roleId", roleId);
    // The new details now count as stored, but the menus are not granted yet. Their old ticks
    // therefore stay in the snapshot, so that a change of ticks still shows as unsaved if the next
    // step fails.
    form.resetDirty({ ...values, roleId, ticked: before.ticked });
    const loaded = row && { assignedMenus: assignedMenus(offer, before.ticked) };
    const grant = { userId, assignedMenus: assignedMenus(offer, ticked), loaded, roleId, managerId };
    // A role without a module has no menus to grant, so this step counts as done. The assignment
    // by role follows a successful grant and never a failed one.
    const hasMenus = managerId === none || (await save(administration, "assignMenuPermissions", grant, step));
    const isDone = hasMenus && (await save(administration, "assignMenuByRole", { roleId }, step));
    // Comes before the check, since the details are stored by now and the list must show them even
    // if a later step failed.
    saved.emit();
    if (!isDone) return;
    onClose();
    // An edited active role gets the hint about menus, a new active one none. A role left switched
    // off gets the reminder, unless the question was already answered for it.
    void showNotice(
      "Information Updated Successfully",
      isActive ? row && menusChangeLater() : ask ? undefined : staysOff(),
    );
  };
  return { form, modules, offered, offer, submitDetails };
}

export function RoleForm({ row, client, onClose }: Props) {
  const { form, modules, offered, offer, submitDetails } = useRoleForm({ row, client, onClose });
  const { managerId } = form.values;
  useEffect(() => focusField("roleName"), []);
  // Spread after the list of modules, so it replaces the placeholder and the options by the role's
  // own module. For a new role it is undefined, and spreading that changes nothing.
  const ownModule = row && {
    placeholder: undefined,
    options: row.module ? [{ value: managerId, label: row.module.managerName }] : [],
  };

  // Choosing another module empties the ticks in the same step, because the ids belong to the
  // menus of the former one.
  return (
    <Panel title={row ? "Edit Role" : "New Role"}>
      <RecordForm
        form={form}
        saveLabel="SaveOrUpdate"
        cancelLabel="Cancel"
        onSave={submitDetails}
        onCancel={onClose}
      >
        <TextInput label="Client" required disabled value={client.clientName} />
        <TextInput
          id="roleName"
          label="Role Name"
          required
          maxLength={100}
          {...form.getInputProps("roleName")}
        />
        <Picker
          {...modules}
          {...ownModule}
          disabled={Boolean(row)}
          value={managerId}
          onChange={(value) => form.setValues({ managerId: value, ticked: [] })}
        />
        <QueryError of={offered} />
        <MenuTree
          {...offer}
          ticked={form.values.ticked}
          onChange={(ticked) => form.setFieldValue("ticked", ticked)}
        />
        <Checkbox label="isActive" {...form.getInputProps("isActive", { type: "checkbox" })} />
      </RecordForm>
    </Panel>
  );
}
