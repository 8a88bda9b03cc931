import type { ECharts } from "echarts/core";
import { isFirefox, paperWidth } from "../paper";
import "./print.css";

/** Safari tells the paper's width too late. */
const printsScreen = () => isFirefox() || CSS.supports("hanging-punctuation", "first");

/** Puts a picture beside the drawing: it is scaled to the paper, where Firefox would misplace parts of a drawing. */
function addPicture(place: HTMLElement, chart: ECharts) {
  const [width, height] = [Math.min(place.clientWidth, paperWidth), place.clientHeight];
  chart.resize({ width, height });
  chart.getZr().flush();
  const drawing = place.querySelector("svg")?.cloneNode(true) as SVGElement | undefined;
  if (!drawing) return;
  drawing.setAttribute("viewBox", `0 0 ${width} ${height}`);
  const picture = new Image();
  picture.src = `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(drawing))}`;
  place.append(picture);
}

interface Printed {
  place: HTMLElement;
  /** Draws the chart at its present size, without any movement; nothing where the library is not there yet. */
  draw(): ECharts | undefined;
  signal: AbortSignal;
}

/** The browser prints at once, without running an observer. */
export function followPrint({ place, draw, signal }: Printed) {
  if (!printsScreen()) {
    matchMedia("print").addEventListener("change", () => draw()?.getZr().flush(), { signal });
    return;
  }
  const onBefore = () => {
    const chart = draw();
    if (chart) addPicture(place, chart);
  };
  const onAfter = () => {
    place.querySelector("img")?.remove();
    // Firefox tells it before the page has its width on the screen again.
    requestAnimationFrame(draw);
  };
  addEventListener("beforeprint", onBefore, { signal });
  addEventListener("afterprint", onAfter, { signal });
}
