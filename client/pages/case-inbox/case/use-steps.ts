import { useState } from "react";
import { useNewest } from "../../../common/request/attempts";
import { totalOf } from "../list/use-worklist";
import { besideRow, loadWorklist } from "../list/worklist";
import type { InboxState, OpenCase } from "../use-inbox";

/** Steps to the case before or after the open one, without the way over the list. */
export function useSteps(
  { list, takeCounts, open }: InboxState,
  { row, position }: OpenCase,
  /** Then the cases behind it have moved up. */
  hasLeftList: boolean,
) {
  /** How far the manager is going while the case there is on its way: several quick steps are one long one. */
  const [way, setWay] = useState(0);
  const [isStepping, setStepping] = useState(false);
  const newest = useNewest();

  const go = async (way: number) => {
    setWay(way);
    setStepping(true);
    const answer = await newest(() => loadWorklist(list.query, besideRow(row, way)));
    setWay(0);
    setStepping(false);
    if (!answer) return;
    takeCounts(list.query, answer);
    const [next] = answer.rows;
    if (next) open({ row: next, position: answer.from });
  };
  const at = position + way;
  return {
    at,
    isStepping,
    onPrevious: at > 1 ? () => void go(way - 1) : undefined,
    onNext: at < totalOf(list) + Number(hasLeftList) ? () => void go(way + 1) : undefined,
  };
}
