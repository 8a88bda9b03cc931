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

/** Of a table's scroller. Words break only where the table would be wider than its place with whole ones. */
export function useWholeWords() {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const scroller = ref.current;
    scroller?.removeAttribute("data-tight");
    if (scroller && scroller.scrollWidth > scroller.clientWidth) scroller.setAttribute("data-tight", "");
  });
  return ref;
}
