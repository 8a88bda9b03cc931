/*
 * A select whose options are searched by the service for the typed text, not filtered in the
 * browser. The parent owns the chosen id; the typed text and the last picked option are kept here,
 * because the id alone gives no name to show.
 */
import { Select } from "@mantine/core";
import { useState } from "react";
import type { Option } from "../../../parts/form/options";
import { none } from "../../../parts/form/options";
import { QueryError } from "../../../parts/not-loaded";
import { useUsers } from "./role-moves";

interface Props {
  clientId: string;
  value: string;
  onChange(userId: string): void;
}

/** One of a client's people. The service searches, since there may be a hundred thousand. */
export function UserPicker({ clientId, value, onChange }: Props) {
  const [typed, setTyped] = useState("");
  const [picked, setPicked] = useState<Option>();
  // A picked option counts only while the parent still holds its value. Once the parent sets
  // another one, the old name is no longer used.
  const chosen = picked?.value === value ? picked : undefined;
  // The field holds the name of whoever is chosen.
  const { query, options } = useUsers(clientId, { word: typed === chosen?.label ? "" : typed });
  // The options follow the search, so the chosen user may be missing from them. It is then put in
  // front, which gives the select a label for its value.
  const isListed = options.some((user) => user.value === chosen?.value);
  return (
    <div>
      <Select
        label="Select User"
        placeholder="Select User"
        required
        searchable
        allowDeselect={false}
        data={chosen && !isListed ? [chosen, ...options] : options}
        filter={({ options }) => options}
        nothingFoundMessage="No Records Found"
        value={value === none ? null : value}
        searchValue={typed}
        onSearchChange={setTyped}
        onChange={(userId, user) => {
          setPicked(user ?? undefined);
          onChange(userId ?? none);
        }}
      />
      <QueryError of={query} />
    </div>
  );
}
