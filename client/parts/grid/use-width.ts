import { useCallback, useLayoutEffect, useRef, useState } from "react";

/** An element's width, 0 until it is measured. The toolkit's hook would draw all rows again for each new height. */
export function useWidth() {
  const [width, setWidth] = useState(0);
  const ref = useCallback((element: HTMLDivElement) => {
    const observer = new ResizeObserver(([entry]) => setWidth(entry?.contentRect.width ?? 0));
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return { ref, width };
}

/** Of a table's scroller. A table that is too wide gets closer cells, and breaks words only where that is not enough. */
export function useWholeWords() {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const scroller = ref.current;
    if (!scroller) return;
    for (const fit of ["", "close", "broken"]) {
      scroller.dataset.fit = fit;
      if (scroller.scrollWidth <= scroller.clientWidth) return;
    }
  });
  return ref;
}
