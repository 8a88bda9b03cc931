import type { ECElementEvent, EChartsOption } from "echarts";
import type { ECharts } from "echarts/core";
import { useEffect, useEffectEvent, useRef, useState } from "react";

export type ChartOption = EChartsOption;

/** Call it beside the data request, so that the library is there when the data is. */
export const loadCharts = () => import("./engine");

interface Props {
  id?: string;
  /** Keep it stable between renders. The library escapes its own tooltips; a `formatter` must escape too. */
  option: ChartOption;
  height: number | string;
  /** What it shows, for screen readers. */
  label: string;
  onSelect?(event: ECElementEvent): void;
}

/** Every chart of the product. It is drawn when it comes into view, and follows the size of its place. */
export function Chart({ id, option, height, label, onSelect }: Props) {
  const place = useRef<HTMLDivElement>(null);
  const [chart, setChart] = useState<ECharts>();
  const select = useEffectEvent((event: ECElementEvent) => onSelect?.(event));

  useEffect(() => {
    const element = place.current as HTMLDivElement;
    let made: ECharts | undefined;
    let isMounted = true;
    const resizes = new ResizeObserver(() => {
      if (made && (made.getWidth() !== element.clientWidth || made.getHeight() !== element.clientHeight))
        made.resize();
    });
    const visibility = new IntersectionObserver(
      async (entries) => {
        if (!entries.some((entry) => entry.isIntersecting)) return;
        visibility.disconnect();
        const { createChart } = await loadCharts();
        if (!isMounted) return;
        made = createChart(element);
        made.on("click", (event) => select(event as ECElementEvent));
        resizes.observe(element);
        setChart(made);
      },
      { rootMargin: "200px" },
    );
    visibility.observe(element);
    return () => {
      isMounted = false;
      visibility.disconnect();
      resizes.disconnect();
      made?.dispose();
    };
  }, []);

  useEffect(() => {
    const isCalm = matchMedia("(prefers-reduced-motion: reduce)").matches;
    if (chart && !chart.isDisposed())
      chart.setOption({ aria: { enabled: true }, ...option, ...(isCalm && { animation: false }) }, true);
  }, [chart, option]);

  return (
    <figure id={id} aria-label={label} style={{ margin: 0 }}>
      <div ref={place} data-chart style={{ height, overflow: "hidden" }} />
    </figure>
  );
}
