import { asArray, asString } from "ol/color";
import type Feature from "ol/Feature";
import MultiPoint from "ol/geom/MultiPoint";
import CircleStyle from "ol/style/Circle";
import Fill from "ol/style/Fill";
import Stroke from "ol/style/Stroke";
import Style from "ol/style/Style";
import type { Attributes } from "../../../../contract/map-services";
import { palette } from "../../../parts/chart/palette";
import type { LegendEntry } from "../page-state";

/** How a layer's features are drawn. One that gets no style is not drawn, and cannot be clicked. */
export interface Renderer {
  style(attributes: Attributes, feature: Feature): Style | Style[] | undefined;
  legend: (LegendEntry & { style?: Style })[];
  /** Drawn above the names of the basemap. */
  isPoints?: boolean;
}

const translucent = (color: string, opacity: number) => asString([...asArray(color).slice(0, 3), opacity]);

const hairline = new Stroke({ color: "rgb(40 50 55 / 35%)", width: 0.6 });
const areaStyle = (color: string, stroke = hairline, zIndex = 0) =>
  new Style({ fill: new Fill({ color }), stroke, zIndex });
const whiteRing = new Stroke({ color: "#fff", width: 1.5 });
const dotStyle = (color: string, radius: number) =>
  new Style({
    image: new CircleStyle({ radius, fill: new Fill({ color }), stroke: radius > 2 ? whiteRing : undefined }),
    zIndex: 2,
  });

type Class = [label: string, color: string, holds: (value: unknown) => boolean];

/** The first class that holds for a feature's value gives its colour. */
function classified(
  field: string,
  classes: Class[],
  shape: LegendEntry["shape"],
  toStyle: (color: string) => Style,
): Renderer {
  const styles = classes.map(([, color]) => toStyle(color));
  return {
    style: (attributes) => styles[classes.findIndex(([, , holds]) => holds(attributes[field]))],
    legend: classes.flatMap(([label, color], i) => (label ? { label, color, shape, style: styles[i] } : [])),
    isPoints: shape === "dot",
  };
}

const valueClasses = (colors: Record<string, string>): Class[] =>
  Object.entries(colors).map(([value, color]) => [value, color, (found) => String(found ?? "") === value]);

export const markers = (label: string, color: string): Renderer =>
  classified("", [[label, color, () => true]], "dot", () => dotStyle(color, 6.5));

export const markersByValue = (
  field: string,
  colors: Record<string, string>,
  label: (value: string) => string,
  radius: number,
) =>
  classified(
    field,
    valueClasses(colors).map(([value, ...rest]) => [label(value), ...rest]),
    "dot",
    (color) => dotStyle(color, radius),
  );

/** They say nothing that a legend could tell. */
export function outlines(color: string, opacity = 0.06): Renderer {
  const stroke = new Stroke({ color: translucent(color, 0.6), width: 1 });
  const style = areaStyle(translucent(color, opacity), stroke);
  return { style: () => style, legend: [] };
}

export const fillsByValue = (field: string, colors: Record<string, string>, zIndex = 0) =>
  classified(field, valueClasses(colors), "area", (color) => areaStyle(color, hairline, zIndex));

/** Classes between neighbouring bounds, and one above the last. A value on a bound belongs to the lower class. */
export function fillsByBreaks(field: string, bounds: number[], colors: string[], opacity: number): Renderer {
  const classes = bounds.map((from, i): Class => {
    const to = bounds[i + 1] ?? Infinity;
    const label =
      to < Infinity
        ? `${from.toLocaleString("en")} – ${to.toLocaleString("en")}`
        : `over ${from.toLocaleString("en")}`;
    return [
      label,
      translucent(colors[i] ?? "#000", opacity),
      (value) => typeof value === "number" && value >= from && value <= to,
    ];
  });
  return classified(field, classes, "area", (color) => areaStyle(color));
}

export const titled = (subject: string, renderer: Renderer): Renderer => ({
  ...renderer,
  legend: renderer.legend.map((entry) => ({ ...entry, subject })),
});

/** Evenly spread, and the same at each drawing. */
function scatter(feature: Feature, count: number, start: number): number[][] {
  const area = feature.getGeometry();
  const [west = 0, south = 0, east = 0, north = 0] = area?.getExtent() ?? [];
  const dots: number[][] = [];
  for (let i = start; dots.length < count && i < start + count * 30; i++) {
    const dot = [
      west + ((i * 0.7548776662) % 1) * (east - west),
      south + ((i * 0.569840291) % 1) * (north - south),
    ];
    if (area?.intersectsCoordinate(dot)) dots.push(dot);
  }
  return dots;
}

const maxDots = 300;

/** One dot in an area for so many of each of its counts. */
export function dotDensity(names: string[], perDot: number): Renderer {
  const ground = areaStyle("rgb(255 255 255 / 45%)");
  const colorOf = (i: number) => palette[i % palette.length] ?? "#000";
  return {
    style: (attributes, feature) => [
      ground,
      ...names.map((name, i) => {
        const style = dotStyle(colorOf(i), 1.8);
        const count = Math.min(maxDots, Math.round(Number(attributes[name]) / perDot));
        style.setGeometry(new MultiPoint(scatter(feature, count, 1 + i * 1013 + Number(feature.getId()))));
        return style;
      }),
    ],
    legend: names.map((name, i) => ({ label: `${perDot} ${name}`, color: colorOf(i), shape: "dot" })),
  };
}
