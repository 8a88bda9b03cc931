import { useEffect, useState } from "react";
import { track } from "../../../common/analytics";
import type { List } from "./use-worklist";

/** The ticked rows of the list in view. Another page or list starts without any. */
export function useSelection({ rows, query, from }: List) {
  const [chosen, setChosen] = useState<number[]>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: they say that the list is another one
  useEffect(() => setChosen([]), [query, from]);
  // What leaves the list may come back, and must not be ticked then.
  useEffect(
    () => setChosen((before) => before.filter((id) => rows.some((row) => row.voxtrelId === id))),
    [rows],
  );
  const all = rows.map((row) => row.voxtrelId);
  const ids = all.filter((id) => chosen.includes(id));
  const isAll = rows.length > 0 && ids.length === rows.length;
  return {
    ids,
    isAll,
    toggle: (id: number) => setChosen(ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id]),
    toggleAll() {
      track(isAll ? "inboxPageSelectAllUnChecked" : "inboxPageSelectAll");
      setChosen(isAll ? [] : all);
    },
    selectAll: () => setChosen(all),
    clear: () => setChosen([]),
  };
}

export type Selection = ReturnType<typeof useSelection>;
