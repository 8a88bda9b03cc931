import type { ECElementEvent, EChartsOption } from "echarts";
import type { ECharts } from "echarts/core";
import { useEffect, useEffectEvent, useRef } from "react";

export type ChartOption = EChartsOption;

let engine: typeof import("./engine") | undefined;

/** Call it beside the data request, so that the library is there when the data is. */
export const loadCharts = async () => {
  engine = await import("./engine");
};

let lastTurn: Promise<unknown> = Promise.resolve();
/** Charts are drawn one after the other, so that the first shows early and the page answers in between. */
function nextTurn() {
  const turn = lastTurn;
  lastTurn = turn.then(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done))));
  return turn;
}

interface Props {
  id?: string;
  /** Keep it stable between renders. The library escapes its own tooltips; a `formatter` must escape too. */
  option: ChartOption;
  height: number | string;
  /** What it shows, for screen readers. */
  label: string;
  onSelect?(event: ECElementEvent): void;
}

/** Every chart of the product. It is drawn when it comes into view or is printed, and follows the size of its place. */
export function Chart({ id, option, height, label, onSelect }: Props) {
  const place = useRef<HTMLDivElement>(null);
  const chart = useRef<ECharts>(undefined);
  const select = useEffectEvent((event: ECElementEvent) => onSelect?.(event));
  const draw = useEffectEvent(() => {
    const isStill = matchMedia("print, (prefers-reduced-motion: reduce)").matches;
    chart.current?.setOption(
      { aria: { enabled: true }, ...option, ...(isStill && { animation: false }) },
      true,
    );
  });

  useEffect(() => {
    const element = place.current as HTMLDivElement;
    const stop = new AbortController();
    const followSize = () => {
      const made = chart.current;
      if (made && (made.getWidth() !== element.clientWidth || made.getHeight() !== element.clientHeight))
        made.resize();
    };
    const resizes = new ResizeObserver(followSize);
    const create = () => {
      if (chart.current || !engine || stop.signal.aborted) return;
      chart.current = engine.createChart(element);
      chart.current.on("click", (event) => select(event as ECElementEvent));
      resizes.observe(element);
      draw();
    };
    const visibility = new IntersectionObserver(
      (entries) =>
        entries.some((entry) => entry.isIntersecting) && void loadCharts().then(nextTurn).then(create),
      { rootMargin: "200px" },
    );
    visibility.observe(element);
    // The browser prints at once, in the paper's width, without running an observer.
    const onPrint = () => {
      draw();
      create();
      followSize();
      chart.current?.getZr().flush();
    };
    matchMedia("print").addEventListener("change", onPrint, { signal: stop.signal });
    return () => {
      stop.abort();
      visibility.disconnect();
      resizes.disconnect();
      chart.current?.dispose();
      chart.current = undefined;
    };
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `draw` reads the option.
  useEffect(() => draw(), [option]);

  return (
    <figure id={id} aria-label={label} style={{ margin: 0 }}>
      <div ref={place} data-chart style={{ height, overflow: "hidden" }} />
    </figure>
  );
}
