import { type CSSProperties, useCallback, useMemo, useState } from "react";
import { text } from "../../../common/texts/labels";
import { Chart } from "../../../parts/chart/chart";
import { MultiChoice } from "../../../parts/form/multi-choice";
import { canNameAboveBars } from "./axes";
import { type Bound, numberFormat } from "./binding";
import { colorAt } from "./drawing";
import classes from "./engine.module.css";
import type { Kind } from "./kinds";
import { Legend } from "./legend";
import { chartOption, gaugeOption } from "./options";
import type { SeriesSettings } from "./settings";

interface Props {
  /** Of the element that it is drawn into. */
  placeId: string;
  label: string;
  kind: Kind;
  bound: Bound;
  settings: SeriesSettings;
  onSelect?(category: string): void;
}

/** The chosen series in the order of choosing, each in its own colour; all of them where none is chosen. */
export function setChartView(kind: Kind, bound: Bound, settings: SeriesSettings, chosen: number[]) {
  if (chosen.length === 0) return { bound, settings };
  const colors = chosen.map((i) => colorAt(settings, i));
  return {
    bound: { ...bound, series: chosen.flatMap((i) => bound.series[i] ?? []) },
    settings: kind.draws === "pie" ? settings : { ...settings, colors },
  };
}

/** What the slices add up to. Shares and sums of money have no room or no meaning there. */
const Whole = ({ bound: { series, unit } }: { bound: Bound }) =>
  !unit && <b className={classes.whole}>{Math.round(series[0]?.values.reduce((a, b) => a + b, 0) ?? 0)}</b>;

const none: string[] = [];

/** The picked series by their places, which mean other series once new data has come. */
function usePicked(bound: Bound) {
  const [picked, setPicked] = useState({ bound, places: none });
  return [
    picked.bound === bound ? picked.places : none,
    (places: string[]) => setPicked({ bound, places }),
  ] as const;
}

/** A chart with axes or slices, its legend, and the picker of an interactive one. */
export function SeriesChart({ placeId, label, kind, bound: whole, settings: given, onSelect }: Props) {
  const [chosen, setChosen] = usePicked(whole);
  const { bound, settings } = useMemo(
    () => setChartView(kind, whole, given, chosen.map(Number)),
    [kind, whole, given, chosen],
  );
  const option = useCallback(
    (width: number) => chartOption({ kind, bound, settings, width }),
    [kind, bound, settings],
  );
  const isPie = kind.draws === "pie";
  const namedBars = canNameAboveBars({ kind, bound }) ? bound.categories.length : undefined;
  return (
    <div className={classes.chart}>
      {kind.interactive && (
        <div id={`PickerDivId_${placeId}`} className={classes.picker}>
          <MultiChoice
            label={text("dashboard_pickertitle", "Legend")}
            placeholder={text("default_selectcombo", "Choose a value")}
            options={whole.series.map(({ name }, i) => ({ value: String(i), label: name }))}
            value={chosen}
            onChange={setChosen}
          />
        </div>
      )}
      {bound.hasLegend && !settings.barColors && !isPie && kind.draws !== "bubble" && (
        <Legend names={bound.series.map(({ name }) => name)} colors={settings.colors} />
      )}
      <div id={`chartDiv_${placeId}`} className={isPie ? classes.pie : classes.drawing}>
        <div
          className={classes.canvas}
          data-named-bars={namedBars}
          style={{ "--bars": namedBars } as CSSProperties}
        >
          {kind.hole && <Whole bound={bound} />}
          <Chart
            option={option}
            height="100%"
            label={label}
            onSelect={kind.interactive ? undefined : ({ name }) => onSelect?.(name)}
          />
        </div>
        {isPie && (
          <Legend
            names={bound.categories}
            colors={settings.colors}
            values={bound.series[0]?.values.map(
              bound.unit ? numberFormat(bound.unit, settings.decimals) : String,
            )}
          />
        )}
      </div>
    </div>
  );
}

function Dial({ name, value, unit }: { name: string; value: number; unit: Bound["unit"] }) {
  const option = useMemo(
    () => gaugeOption(name, value, numberFormat(unit, 0, 2)(value)),
    [name, value, unit],
  );
  return (
    <li>
      <Chart option={option} height={104} label={name} />
      {name}
    </li>
  );
}

/** A dial for each row, and for each series where there are several. */
export const Gauges = ({ bound: { categories, series, unit } }: { bound: Bound }) => (
  <ul className={classes.gauges}>
    {categories.flatMap((category, row) =>
      series.map(({ name, values }) => (
        <Dial
          key={`${category} ${name}`}
          name={series.length > 1 ? `${category}, ${name}` : category}
          value={values[row] ?? 0}
          unit={unit}
        />
      )),
    )}
  </ul>
);
