import { useLayoutEffect } from "react";

const isField = (element: Element | null) => Boolean(element?.matches("input, select, textarea"));

/** What arrives above a field does not move it while somebody types in it. Browsers hold on to what stands above. */
export function useSteadyField(entries: number) {
  const field = document.activeElement;
  const top = isField(field) ? field?.getBoundingClientRect().top : undefined;
  // biome-ignore lint/correctness/useExhaustiveDependencies: only entries that come or go
  useLayoutEffect(() => {
    if (field?.isConnected && top !== undefined) scrollBy(0, field.getBoundingClientRect().top - top);
  }, [entries]);
}
