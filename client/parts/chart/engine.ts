/*
 * Sets up ECharts once, when the module is first imported: parts and theme are registered before
 * any caller can reach `createChart`.
 */
import { BarChart, GaugeChart, LineChart, PieChart, ScatterChart } from "echarts/charts";
import { AriaComponent, GridComponent, LegendComponent, TooltipComponent } from "echarts/components";
import { init, use as register, registerTheme } from "echarts/core";
import { SVGRenderer } from "echarts/renderers";
import { palette } from "./palette";

// An option that uses a series or component not listed here would not draw it.
register([
  BarChart,
  GaugeChart,
  LineChart,
  PieChart,
  ScatterChart,
  AriaComponent,
  GridComponent,
  LegendComponent,
  TooltipComponent,
  SVGRenderer,
]);

const soft = "#52646a";
const axis = {
  axisLine: { lineStyle: { color: "#d3dee1" } },
  axisTick: { show: false },
  axisLabel: { color: soft },
  nameTextStyle: { color: soft },
  splitLine: { lineStyle: { color: "#e7eef0" } },
};
registerTheme("product", {
  color: palette,
  textStyle: { fontFamily: "system-ui, sans-serif" },
  categoryAxis: axis,
  valueAxis: axis,
  legend: { textStyle: { color: soft }, icon: "roundRect", itemWidth: 12, itemHeight: 12 },
  tooltip: { confine: true },
});

/**
 * The theme name must match the one registered above. Printing copies the `svg` element, so a
 * canvas renderer would leave it without a picture.
 */
export const createChart = (element: HTMLElement) => init(element, "product", { renderer: "svg" });
