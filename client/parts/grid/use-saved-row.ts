import { useEffect, useEffectEvent, useRef } from "react";
import { saved } from "../../common/request/save";

interface Loaded<Row> {
  data: unknown;
  all: readonly Row[];
  /** In the order of the list. */
  shown: readonly Row[];
}

/**
 * Gives the place of the one entry that a save has added or changed, as soon as it is loaded: it may stand on another
 * page, and some lists confirm a save by nothing else.
 */
export function useSavedRow<Row>({ data, all, shown }: Loaded<Row>, turnTo: (place: number) => void) {
  const before = useRef<Set<Row>>(undefined);
  const remember = useEffectEvent(() => {
    before.current = new Set(all);
  });
  const find = useEffectEvent(() => {
    // What is as it was stays the same object when a list is loaded again.
    const [changed, ...others] = before.current ? all.filter((row) => !before.current?.has(row)) : [];
    before.current = undefined;
    if (changed && others.length === 0 && shown.includes(changed)) turnTo(shown.indexOf(changed));
  });
  useEffect(() => saved.subscribe(remember), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each answer is looked through once.
  useEffect(() => find(), [data]);
}
