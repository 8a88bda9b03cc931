import { type Bound, numberFormat } from "./binding";
import type { Kind } from "./kinds";
import type { SeriesSettings } from "./settings";

export interface Drawing {
  kind: Kind;
  bound: Bound;
  settings: SeriesSettings;
  /** Of the chart's place, in pixels. */
  width: number;
}

export const fontSize = ({ kind }: Drawing) => (kind.interactive ? 10 : 12);
export const formatOf = ({ kind, bound, settings }: Drawing) =>
  kind.formats ? numberFormat(bound.unit, settings.decimals) : undefined;

/** The labels and names of the axes stay inside the chart, however long they are. */
export const grid = {
  left: 4,
  right: 12,
  top: 12,
  bottom: 4,
  outerBoundsMode: "same",
  outerBoundsContain: "all",
} as const;
export const axisName = (name: string) => ({ name, nameLocation: "middle" as const, nameGap: 12 });

export const colorAt = ({ colors }: SeriesSettings, i: number) => colors[i % colors.length] as string;
