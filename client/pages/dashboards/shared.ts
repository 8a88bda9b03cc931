export { type ChartData, reshape } from "./engine/binding";
export { PanelChart } from "./engine/panel-chart";
