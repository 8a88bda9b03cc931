/*
 * Lets an administrator give a role to users and take it away, by moving them between two lists.
 * Choosing a role loads its holders, `splitBy` divides the client's users by them, and each move
 * puts a complete new split into `moved`, which from then on replaces the loaded one. Nothing is
 * stored until "Assign" sends both lists through `saveSplit`. A successful save, a new choice of
 * role and "Cancel" all discard the moves through `chooseRole`.
 */
import { Button } from "@mantine/core";
import { useId, useState } from "react";
import type { Envelope } from "../../../contract/endpoint";
import { confirmation } from "../../common/dialogs";
import { asOperation } from "../../common/request/answer-texts";
import { save } from "../../common/request/save";
import { useService } from "../../common/request/use-service";
import { requestContext } from "../../common/user";
import type { Option } from "../../parts/form/options";
import { none, toOptions } from "../../parts/form/options";
import { Fields, FormButtons } from "../../parts/form/record-form";
import { QueryError } from "../../parts/not-loaded";
import { administration, saveOptions, showError } from "./messages";
import classes from "./people.module.css";
import { Picker } from "./pickers";

/**
 * "current" holds the users without the role and "assigned" those with it, whatever the labels
 * suggest.
 */
type Side = "current" | "assigned";
type Split = Record<Side, Option[]>;

interface BoxProps {
  label: string;
  users: Option[];
  selected: string[];
  onSelect(values: string[]): void;
}

function ListBox({ label, users, selected, onSelect }: BoxProps) {
  const id = useId();
  return (
    <div className={classes.listBox}>
      <label htmlFor={id}>{label}</label>
      <select
        id={id}
        multiple
        size={10}
        value={selected}
        onChange={({ currentTarget }) =>
          onSelect([...currentTarget.selectedOptions].map(({ value }) => value))
        }
      >
        {users.map((user) => (
          <option key={user.value} value={user.value}>
            {user.label}
          </option>
        ))}
      </select>
    </div>
  );
}

interface TwoListsProps {
  users: Option[];
  split: Split;
  hasRole: boolean;
  disabled: boolean;
  onChange(split: Split): void;
}

function TwoLists({ users, split, hasRole, disabled, onChange }: TwoListsProps) {
  // The marks are kept apart from the split and are not cleared by a move. Marks of users who have
  // left a list do no harm, since `move` looks only among those still in it.
  const [selected, setSelected] = useState<Record<Side, string[]>>({ current: [], assigned: [] });
  // "first" moves a single user, the topmost marked one. With 7, 9 and 12 listed and 9 and 12
  // marked, one click moves 9 and the next moves 12, because the mark on 12 is still there.
  const move = (to: Side, which: "first" | "all") => {
    const from = to === "assigned" ? "current" : "assigned";
    const there = new Set(split[to].map(({ value }) => value));
    const first = split[from].find(({ value }) => selected[from].includes(value));
    // "all" draws on `users` and not on the other list, leaving out whoever is there already so
    // that nobody appears twice. Before a role is chosen both lists are empty, and ">>" still
    // fills the assigned one.
    const moving = which === "all" ? users.filter(({ value }) => !there.has(value)) : first ? [first] : [];
    // Compares by identity, which works because the splits pass the same option objects along.
    // With nobody marked `first` is undefined, so nobody is removed and nobody is added.
    const left = which === "all" ? [] : split[from].filter((user) => user !== first);
    // Both sides are always written, as `to` and `from` are opposites. The cast is needed because
    // TypeScript widens computed keys to plain strings.
    onChange({ [to]: [...split[to], ...moving], [from]: left } as Split);
  };
  const box = (side: Side) => ({
    users: split[side],
    selected: selected[side],
    onSelect: (values: string[]) => setSelected({ ...selected, [side]: values }),
  });
  // Without a role "<<" does nothing, while the other three buttons stay usable.
  const buttons: [string, string, () => unknown][] = [
    [">", "Assign the selected user", () => move("assigned", "first")],
    [">>", "Assign all users", () => move("assigned", "all")],
    ["<<", "Remove all users", () => hasRole && move("current", "all")],
    ["<", "Remove the selected user", () => move("current", "first")],
  ];
  return (
    <div className={classes.twoLists}>
      <ListBox label="Current Users List" {...box("current")} />
      <div className={classes.moves}>
        {buttons.map(([sign, title, onClick]) => (
          <Button key={sign} variant="default" title={title} aria-label={title} {...{ disabled, onClick }}>
            {sign}
          </Button>
        ))}
      </div>
      <ListBox label="Assigned Users List" {...box("assigned")} />
    </div>
  );
}

/**
 * Missing holders give two empty lists, unlike an empty array, which puts everybody under
 * "current". The ids are numbers in the answer and strings in the options, so they are converted
 * before comparing. A holder who is not among `users` appears on neither side.
 */
function splitBy(users: Option[], holders: { userId: number }[] | undefined): Split {
  if (!holders) return { current: [], assigned: [] };
  const held = new Set(holders.map(({ userId }) => String(userId)));
  return {
    current: users.filter(({ value }) => !held.has(value)),
    assigned: users.filter(({ value }) => held.has(value)),
  };
}

/** Moving all includes people whom only somebody else may change, such as oneself. */
const changedText = (answer: Envelope & { keptUsers?: number }) =>
  `Roles Updated Successfully${answer.keptUsers ? ", except for your own record and the operator's" : ""}`;

function saveSplit(roleId: string, split: Split, holders: { userId: number }[], onDone: () => void) {
  const joined = (side: Side) => split[side].map(({ value }) => value).join("~");
  const kept = new Set(split.assigned.map(({ value }) => value));
  // Counts who held the role before and is not on the assigned side now. With holders 4, 7 and 9
  // and the assigned users 7 and 12 that makes 2, and the question reads "Take this role from 2
  // users?". Merely adding people asks nothing.
  const losing = holders.filter(({ userId }) => !kept.has(String(userId))).length;
  const body = {
    assignedUsers: joined("assigned"),
    currentUsers: joined("current"),
    roleId: Number(roleId),
    userId: requestContext().userId,
  };
  return save(administration, "assignRolestoCurrentUsers", body, {
    ...saveOptions("getClients", { 100: changedText, 203: "You con't move all user" }),
    ask:
      losing > 0
        ? confirmation(`Take this role from ${losing} ${losing === 1 ? "user" : "users"}?`)
        : undefined,
    // Codes 100 and 203 both end the editing. After another code, or without an answer, the moves
    // stay on the screen and can be sent again.
    onSettled: (answer) => [100, 203].includes(answer?.responseCode ?? 0) && onDone(),
  });
}

export function ByRole({ clientId, users }: { clientId: string; users: Option[] }) {
  const { userId } = requestContext();
  const roles = useService(
    administration,
    "getRoles",
    clientId === none ? undefined : { clientId, userId },
    asOperation("Get Roles"),
  );
  const [roleId, setRoleId] = useState(none);
  const holders = useService(
    administration,
    "getAssignedUsersByRole",
    roleId === none ? undefined : { roleId },
    asOperation("get Assigned Users By Role"),
  );
  // Undefined until the first move, so that the lists follow the loaded holders.
  const [moved, setMoved] = useState<Split>();
  const split = moved ?? splitBy(users, holders.data?.users);
  // A move made before both lists are there would replace them with empty ones.
  const isWaiting = roleId !== none && (!holders.data || users.length === 0);
  // The moves have to go with the role, or those made for the former role would be shown and saved
  // under the new one.
  const chooseRole = (value: string) => {
    setRoleId(value);
    setMoved(undefined);
  };
  const onSubmitByRole = () =>
    roleId === none
      ? showError("Please select role first.")
      : saveSplit(roleId, split, holders.data?.users ?? [], () => chooseRole(none));
  // The `key` on `TwoLists` makes it start afresh for each role, which drops the marks set under
  // the one before.
  return (
    <div className={classes.stack}>
      <Fields columns>
        <Picker
          label="Select Role"
          placeholder="Select Role"
          query={roles}
          options={toOptions(roles.data?.menuRoles, (role) => [role.roleId, role.roleName])}
          value={roleId}
          onChange={chooseRole}
        />
      </Fields>
      <QueryError of={holders} />
      <TwoLists
        key={roleId}
        users={users}
        split={split}
        hasRole={roleId !== none}
        disabled={isWaiting}
        onChange={setMoved}
      />
      <FormButtons>
        <Button variant="default" onClick={() => chooseRole(none)}>
          Cancel
        </Button>
        <Button disabled={isWaiting} onClick={onSubmitByRole}>
          Assign
        </Button>
      </FormButtons>
    </div>
  );
}
