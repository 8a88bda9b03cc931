import { useEffect, useEffectEvent } from "react";

/** Ignores the height, which a phone changes whenever it scrolls or opens its keyboard. */
export function useWidthChange(onChange: () => void) {
  const changed = useEffectEvent(onChange);
  useEffect(() => {
    let width = window.innerWidth;
    const onResize = () => {
      if (window.innerWidth !== width) changed();
      width = window.innerWidth;
    };
    window.addEventListener("resize", onResize);
    return () => window.removeEventListener("resize", onResize);
  }, []);
}
