import type { ECElementEvent, EChartsOption } from "echarts";
import type { ECharts } from "echarts/core";
import { useEffect, useEffectEvent, useRef } from "react";
import { followPrint } from "./print";

export type ChartOption = EChartsOption;

let engine: typeof import("./engine") | undefined;

/** Call it beside the data request, so that the library is there when the data is. */
export const loadCharts = async () => {
  engine ??= await import("./engine");
};

let lastTurn: Promise<unknown> = Promise.resolve();
/** Charts are drawn one after the other, so that the first shows early and the page answers in between. */
function nextTurn() {
  const turn = lastTurn;
  lastTurn = turn.then(() => new Promise((done) => setTimeout(done)));
  return turn;
}

const onVisible = new WeakMap<Element, () => void>();
let visibility: IntersectionObserver | undefined;

/** One observer for all: it reports in the page's order, where separate ones would report in any. */
function whenVisible(element: Element, create: () => void, signal: AbortSignal) {
  visibility ??= new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries)
        if (isIntersecting) void loadCharts().then(nextTurn).then(onVisible.get(target));
    },
    { rootMargin: "200px" },
  );
  onVisible.set(element, create);
  visibility.observe(element);
  signal.addEventListener("abort", () => visibility?.unobserve(element));
}

/** In steps, so that a dragged window does not build the options anew for every pixel. */
const steppedWidth = (chart: ECharts) => Math.floor(chart.getWidth() / 20) * 20;

interface Props {
  /**
   * Keep it stable between renders. A function is asked again when the width changes.
   * The library escapes its own tooltips; a `formatter` must escape too.
   */
  option: ChartOption | ((width: number) => ChartOption);
  height: number | string;
  /** What it shows, for screen readers. */
  label: string;
  onSelect?(event: ECElementEvent): void;
}

/** Every chart of the product. It is drawn when it comes into view or is printed, and follows the size of its place. */
export function Chart({ option, height, label, onSelect }: Props) {
  const place = useRef<HTMLDivElement>(null);
  const chart = useRef<ECharts>(undefined);
  const select = useEffectEvent((event: ECElementEvent) => onSelect?.(event));
  const draw = useEffectEvent((isPrinted = false) => {
    if (!chart.current) return;
    const isStill = isPrinted || matchMedia("(prefers-reduced-motion: reduce)").matches;
    const wanted = typeof option === "function" ? option(steppedWidth(chart.current)) : option;
    chart.current.setOption(
      { aria: { enabled: true }, ...wanted, ...(isStill && { animation: false }) },
      true,
    );
  });
  const followSize = useEffectEvent(() => {
    const made = chart.current;
    const { clientWidth = 0, clientHeight } = place.current ?? {};
    // A place that collapses for a moment keeps its chart as it is.
    if (!made || clientWidth === 0) return;
    const before = steppedWidth(made);
    if (made.getWidth() !== clientWidth || made.getHeight() !== clientHeight)
      made.resize({ width: "auto", height: "auto" });
    if (typeof option === "function" && steppedWidth(made) !== before) draw();
  });

  useEffect(() => {
    const element = place.current as HTMLDivElement;
    const stop = new AbortController();
    const resizes = new ResizeObserver(() => followSize());
    const create = (isPrinted = false) => {
      if (chart.current || !engine || stop.signal.aborted) return;
      chart.current = engine.createChart(element);
      chart.current.on("click", (event) => select(event as ECElementEvent));
      resizes.observe(element);
      draw(isPrinted);
    };
    whenVisible(element, () => create(), stop.signal);
    const drawStill = () => {
      create(true);
      followSize();
      draw(true);
      return chart.current;
    };
    followPrint({ place: element, draw: drawStill, signal: stop.signal });
    return () => {
      stop.abort();
      resizes.disconnect();
      chart.current?.dispose();
      chart.current = undefined;
    };
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `draw` reads the option.
  useEffect(() => draw(), [option]);

  return (
    <figure aria-label={label} style={{ margin: 0 }}>
      <div ref={place} data-chart style={{ height, overflow: "hidden" }} />
    </figure>
  );
}
