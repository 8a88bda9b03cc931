import { useEffect, useEffectEvent, useRef } from "react";
import { saved } from "../../common/request/save";
import type { Column } from "./types";

interface Loaded<Row> {
  data: unknown;
  all: readonly Row[];
  /** In the order of the list. */
  shown: readonly Row[];
  columns: Column<Row>[];
}

/**
 * Gives the place of the one entry that a save has added or changed, as soon as it is loaded: it may stand on another
 * page, and some lists confirm a save by nothing else.
 */
export function useSavedRow<Row>(
  { data, all, shown, columns }: Loaded<Row>,
  turnTo: (place: number) => void,
) {
  const before = useRef<Set<string>>(undefined);
  const textOf = (row: Row) => JSON.stringify(columns.map(({ value }) => value?.(row)));
  const remember = useEffectEvent(() => {
    before.current = new Set(all.map(textOf));
  });
  const find = useEffectEvent(() => {
    const [changed, ...others] = before.current ? all.filter((row) => !before.current?.has(textOf(row))) : [];
    before.current = undefined;
    if (changed && others.length === 0 && shown.includes(changed)) turnTo(shown.indexOf(changed));
  });
  useEffect(() => saved.subscribe(remember), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each answer is looked through once.
  useEffect(() => find(), [data]);
}
