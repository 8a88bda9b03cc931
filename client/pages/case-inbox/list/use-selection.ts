import { useEffect, useState } from "react";
import { track } from "../../../common/analytics";
import type { List } from "./use-worklist";

/** The ticked rows of the list in view. Another page or list starts without any. */
export function useSelection({ rows, query, from }: List) {
  const [chosen, setChosen] = useState<ReadonlySet<number>>(new Set());
  // biome-ignore lint/correctness/useExhaustiveDependencies: they say that the list is another one
  useEffect(() => setChosen(new Set()), [query, from]);
  const ids = rows.map((row) => row.voxtrelId).filter((id) => chosen.has(id));
  const isAll = rows.length > 0 && ids.length === rows.length;
  const selectAll = () => setChosen(new Set(rows.map((row) => row.voxtrelId)));
  const clear = () => setChosen(new Set());
  return {
    ids,
    isAll,
    toggle(id: number) {
      const others = ids.filter((other) => other !== id);
      setChosen(new Set(others.length < ids.length ? others : [...ids, id]));
    },
    toggleAll() {
      track(isAll ? "inboxPageSelectAllUnChecked" : "inboxPageSelectAll");
      if (isAll) clear();
      else selectAll();
    },
    selectAll,
    clear,
  };
}

export type Selection = ReturnType<typeof useSelection>;
