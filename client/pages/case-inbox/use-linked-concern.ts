import { useEffect, useRef } from "react";
import { forgetAsked } from "./address-tab";
import type { List } from "./list/use-worklist";
import { allStatuses, type Status, type WorklistRow } from "./statuses";

interface Steps {
  open(row: WorklistRow): void;
  turnTo(status: Status): void;
  /** The concern is not there, or not open to this person. */
  giveUp(): void;
}

/** Opens the concern that a link names. The first list looks for it; its counts tell the tab. */
export function useLinkedConcern(id: number | undefined, list: List, { open, turnTo, giveUp }: Steps) {
  const isDone = useRef(!id);
  useEffect(() => {
    if (isDone.current || list.state !== "shown") return;
    const [row] = list.rows;
    const tab = allStatuses.find((status) => list.counts?.[status]);
    if (!row && tab) return turnTo(tab);
    isDone.current = true;
    forgetAsked("concern");
    if (row) open(row);
    else giveUp();
  });
}
