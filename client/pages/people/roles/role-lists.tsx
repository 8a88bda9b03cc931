/*
 * Shows two boxes of users side by side, with a column of move buttons between them. The users,
 * search word and total of each box come from its side of the `RoleMoves` object, while the
 * highlighted values are kept here, apart for each side. A button passes its move to that object,
 * and the changed lists come back with the next render. All the buttons are disabled while either
 * side waits for its users.
 */
import { Button, TextInput } from "@mantine/core";
import { useId, useState } from "react";
import { QueryError } from "../../../parts/not-loaded";
import classes from "../people.module.css";
import type { RoleMoves, Side } from "./role-moves";

export const noRole = "Please select role first.";

interface BoxProps {
  label: string;
  hasRole: boolean;
  of: RoleMoves["sides"][Side];
  selected: string[];
  onSelect(values: string[]): void;
}

function ListBox({ label, hasRole, of, selected, onSelect }: BoxProps) {
  const id = useId();
  const { users, total, word, search, query } = of;
  return (
    <div className={classes.listBox}>
      <label htmlFor={id}>{label}</label>
      <TextInput
        aria-label={`Search: ${label}`}
        placeholder="Search"
        value={word}
        onChange={({ currentTarget }) => search(currentTarget.value)}
      />
      <select
        id={id}
        multiple
        size={10}
        value={selected}
        onChange={({ currentTarget }) =>
          onSelect([...currentTarget.selectedOptions].map(({ value }) => value))
        }
      >
        {!hasRole && users.length === 0 && <option disabled>{noRole}</option>}
        {users.map((user) => (
          <option key={user.value} value={user.value}>
            {user.label}
          </option>
        ))}
      </select>
      {total > users.length && <small>{`${users.length} of ${total}. Search to find the others.`}</small>}
      <QueryError of={query} />
    </div>
  );
}

/** Who has a role and who does not, with buttons that move people from one list to the other. */
export function TwoLists({ of: moved, hasRole }: { of: RoleMoves; hasRole: boolean }) {
  // Values are not taken out after a move, so a selection can still name users who have left that
  // list.
  const [selected, setSelected] = useState<Record<Side, string[]>>({ current: [], assigned: [] });
  const moveFirst = (to: Side) => {
    const from = to === "assigned" ? "current" : "assigned";
    // One click moves one user: the first selected one in list order, whatever the order of
    // clicking. Only drawn users are looked through, so values left over from an earlier move are
    // passed over. With 5 and 8 selected, the first click moves 5 and the next one 8.
    const first = moved.sides[from].users.find(({ value }) => selected[from].includes(value));
    if (first) moved.move(first, to);
  };
  const box = (side: Side) => ({
    hasRole,
    of: moved.sides[side],
    selected: selected[side],
    onSelect: (values: string[]) => setSelected({ ...selected, [side]: values }),
  });
  // The sign serves as both the key and the face of the button. The single moves do nothing when
  // no selected user is in the list, and `<<` does nothing without a role.
  const buttons: [string, string, () => unknown][] = [
    [">", "Assign the selected user", () => moveFirst("assigned")],
    [">>", "Assign all users", () => moved.moveAll("assigned")],
    ["<<", "Remove all users", () => hasRole && moved.moveAll("current")],
    ["<", "Remove the selected user", () => moveFirst("current")],
  ];
  return (
    <div className={classes.twoLists}>
      <ListBox label="Current Users List" {...box("current")} />
      <div className={classes.moves}>
        {buttons.map(([sign, title, onClick]) => (
          <Button
            key={sign}
            variant="default"
            title={title}
            aria-label={title}
            disabled={moved.isWaiting}
            onClick={onClick}
          >
            {sign}
          </Button>
        ))}
      </div>
      <ListBox label="Assigned Users List" {...box("assigned")} />
    </div>
  );
}
