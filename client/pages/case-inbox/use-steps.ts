import { useState } from "react";
import { useNewest } from "../../common/request/attempts";
import type { InboxState, OpenCase } from "./use-inbox";
import { totalOf } from "./use-worklist";
import { loadWorklist } from "./worklist";

/** Steps to the case before or after the open one, without the way over the list. */
export function useSteps({ list, takeCounts, open }: InboxState, { position, hasLeftList }: OpenCase) {
  /** Where the manager is going while the case there is on its way: several quick steps are one long one. */
  const [target, setTarget] = useState<number>();
  const newest = useNewest();
  const at = target ?? position;
  const next = hasLeftList && target === undefined ? at : at + 1;

  const step = async (to: number) => {
    setTarget(to);
    const answer = await newest(() => loadWorklist(list.query, to, to));
    setTarget(undefined);
    if (!answer) return;
    takeCounts(list.query, answer);
    const [row] = answer.rows;
    if (row) open({ row, position: to });
  };
  return {
    at,
    isStepping: target !== undefined,
    onPrevious: at > 1 ? () => void step(at - 1) : undefined,
    onNext: at < totalOf(list) ? () => void step(next) : undefined,
  };
}
