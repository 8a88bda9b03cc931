/*
 * Turns records of 24 hourly loads into chart lines and draws them. hourlyLine reads a record
 * through loadAt in the order of hours, optionOf builds the chart option from such lines, and
 * LoadChart keeps that option until its content differs.
 */
import { useMemo } from "react";
import type { LoadKey } from "../../../../contract/customers/energy";
import { Chart, type ChartOption } from "../../../parts/chart/chart";

export type HourlyLoads = Record<LoadKey, number>;

export const hours = Array.from({ length: 24 }, (_, i) => String(i + 1));
export const loadAt = (record: HourlyLoads, hour: string) => record[`load${hour}` as LoadKey];

const seasonColours = ["#FF6EC3", "#4C8576", "#FFA500", "#363A74", "#363A74"];
/**
 * Seasons count from 1, so 2 gives "#4C8576". Undefined becomes NaN and yields undefined, as does
 * a number outside 1 to 5.
 */
export const colourOfSeason = (season: number | undefined) => seasonColours[Number(season) - 1];

export interface Line {
  name: string;
  color?: string;
  data: number[];
}

export const hourlyLine = (record: HourlyLoads, name = "Load", color?: string): Line => ({
  name,
  color,
  data: hours.map((hour) => loadAt(record, hour)),
});

interface Props {
  label: string;
  lines: Line[];
  categories?: string[];
  hasLegend?: boolean;
  /** The vertical axis reaches at least this value. */
  leastTop?: number;
}

function optionOf({ lines, categories = hours, hasLegend, leastTop = 0 }: Omit<Props, "label">): ChartOption {
  // With leastTop 5, loads of 2 and 4 fix the top at 5; a single load of 5 or more leaves the top
  // to the chart.
  const isLow = lines.every(({ data }) => data.every((load) => load < leastTop));
  return {
    grid: { left: 4, right: 12, top: hasLegend ? 36 : 12, bottom: 4 },
    legend: { show: Boolean(hasLegend), top: 0 },
    tooltip: { trigger: "axis" },
    xAxis: { type: "category", data: categories, boundaryGap: false },
    yAxis: { type: "value", max: isLow ? leastTop : undefined },
    series: lines.map((line) => ({ ...line, type: "line", showSymbol: false })),
  };
}

export function LoadChart({ label, ...content }: Props) {
  // Callers build their lines anew at each render: only other values may draw the chart again.
  const values = JSON.stringify(content);
  // Keys that were undefined are missing from the parsed text, so the defaults of optionOf still
  // apply.
  const option = useMemo(() => optionOf(JSON.parse(values)), [values]);
  return <Chart label={label} option={option} height={250} />;
}
