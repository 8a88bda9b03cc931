/*
 * Turns the attributes of a map feature into chart data and then into the options of a pie or bar
 * chart. chartValues picks the usable numbers and their colours, and chartOption lays them out.
 * Colours go by position before anything is dropped: with A 3, B null and C 5, C still gets the
 * third palette colour unless colors names one for it.
 */
import type { Attributes } from "../../../../contract/map-services";
import type { ChartOption } from "../../../parts/chart/chart";
import { palette } from "../../../parts/chart/palette";
import type { PopupChart } from "../page-state";

/**
 * Each value is a finite number. Null is left out and not turned into 0, while a real 0 stays.
 */
export type ChartValues = { name: string; value: number; itemStyle: { color: string | undefined } }[];

/** Names without a value are left out, and count for the colours: a name has the same one in every cluster. */
export const chartValues = ({ values, colors }: PopupChart, attributes: Attributes): ChartValues =>
  values(attributes).flatMap(([name, value], i) =>
    Number.isFinite(Number(value ?? Number.NaN))
      ? { name, value: Number(value), itemStyle: { color: colors?.[name] ?? palette[i % palette.length] } }
      : [],
  );

export function chartOption(type: PopupChart["type"], values: ChartValues): ChartOption {
  const textStyle = { fontSize: 11 };
  // The pie is centred at 64 with a radius of 56, so it spans 8 to 120 and leaves 8 pixels above
  // the legend at 128.
  if (type === "pie")
    return {
      animationDuration: 300,
      tooltip: { formatter: "{b}:{c}" },
      legend: {
        top: 128,
        itemGap: 5,
        padding: 0,
        textStyle,
        data: values.map(({ name }) => name),
      },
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
  // Type "bar" lies on its side; the other remaining types stand upright. Both are drawn as a bar
  // series, with the axes swapped.
  const isLying = type === "bar";
  // Inverting the axis puts the first name at the top of lying bars. Interval 0 keeps every name,
  // and upright bars tilt them to make room.
  const names = {
    type: "category" as const,
    data: values.map(({ name }) => name),
    inverse: isLying,
    axisLabel: { ...textStyle, interval: 0, rotate: isLying ? 0 : 35 },
  };
  // Whole steps only, so small counts get no fractional ticks.
  const counts = { type: "value" as const, minInterval: 1, splitNumber: 3, axisLabel: textStyle };
  return {
    animationDuration: 300,
    tooltip: {},
    grid: { top: 10, right: 12, bottom: 0, left: 0 },
    xAxis: isLying ? counts : names,
    yAxis: isLying ? names : counts,
    series: [{ type: "bar", barMaxWidth: 28, data: values }],
  };
}
