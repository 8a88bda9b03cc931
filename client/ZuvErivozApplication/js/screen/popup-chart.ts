import type { ChartOption } from "../../../parts/chart/chart";
import type { PopupChart } from "../page-state";

export type ChartValues = { name: string; value: number | undefined }[];

export const chartValues = (values: ReturnType<PopupChart["values"]>): ChartValues =>
  values.map(([name, value]) => ({
    name,
    value: Number.isFinite(Number(value ?? Number.NaN)) ? Number(value) : undefined,
  }));

export function chartOption(type: PopupChart["type"], values: ChartValues): ChartOption {
  const textStyle = { fontSize: 11 };
  if (type === "pie")
    return {
      animationDuration: 300,
      tooltip: { formatter: "{b}:{c}" },
      legend: {
        top: 128,
        itemGap: 5,
        padding: 0,
        textStyle,
        data: values.flatMap(({ name, value }) => (value === undefined ? [] : name)),
      },
      // Names without a value stay in the data, so that a name has the same colour in every cluster.
      series: [
        {
          type,
          radius: 56,
          center: ["50%", 64],
          label: { show: false },
          data: values,
          stillShowZeroSum: false,
          itemStyle: { borderColor: "#fff", borderWidth: 1 },
        },
      ],
    };
  const isLying = type === "bar";
  const names = {
    type: "category" as const,
    data: values.map(({ name }) => name),
    inverse: isLying,
    axisLabel: { ...textStyle, interval: 0, rotate: isLying ? 0 : 35 },
  };
  const counts = { type: "value" as const, minInterval: 1, splitNumber: 3, axisLabel: textStyle };
  return {
    animationDuration: 300,
    tooltip: {},
    grid: { top: 10, right: 12, bottom: 0, left: 0 },
    xAxis: isLying ? counts : names,
    yAxis: isLying ? names : counts,
    series: [
      { type: "bar", colorBy: "data", barMaxWidth: 28, data: values.map(({ value }) => value ?? "-") },
    ],
  };
}
