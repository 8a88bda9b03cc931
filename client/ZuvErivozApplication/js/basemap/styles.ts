/*
 * Turns a palette into two style functions for the vector tiles, one for the ground and one for
 * the names. Strokes, fills and dots that features share are built once per palette; the returned
 * functions then run for each feature and choose by its layer and the zoom level. Where they
 * return undefined, the feature is not drawn.
 */
import type { FeatureLike } from "ol/Feature";
import CircleStyle from "ol/style/Circle";
import Fill from "ol/style/Fill";
import Stroke from "ol/style/Stroke";
import Style, { type StyleFunction } from "ol/style/Style";
import Text from "ol/style/Text";
import type { Palette } from "./palettes";

/**
 * The constant is the resolution of level 0 in metres per pixel, and each level halves it: 611.5
 * gives log2(256), so level 8.
 */
const levelOf = (resolution: number) => Math.round(Math.log2(156543.034 / resolution));

/** The last level at which the earth's picture is sharp enough. */
export const lastEarthLevel = 5;

/** A soft spot as large as the town roughly is, on land only. */
function townShade(population: number, resolution: number, color: string): Style | undefined {
  // The square root makes the spot's area grow in step with the population. A million people give
  // 22000 / 611.5, about 36 pixels, at level 8; ten thousand give 3.6, just above the limit.
  const pixels = (Math.sqrt(population) * 22) / resolution;
  if (pixels < 3) return undefined;
  return new Style({
    renderer(centre, { context, pixelRatio }) {
      const [x, y] = centre as [number, number];
      // A custom renderer draws in device pixels, so the radius has to be scaled for dense
      // screens.
      const radius = pixels * pixelRatio;
      const shade = context.createRadialGradient(x, y, radius * 0.35, x, y, radius);
      shade.addColorStop(0, color);
      shade.addColorStop(1, `${color}00`);
      context.save();
      // Paints only where this canvas already has something, so land must come first: hence its
      // zIndex of -1, and a canvas that the layer shares with no other.
      context.globalCompositeOperation = "source-atop";
      context.fillStyle = shade;
      context.fillRect(x - radius, y - radius, 2 * radius, 2 * radius);
      context.restore();
    },
  });
}

export function groundStyle(palette: Palette): StyleFunction {
  const line = (color: string, width: number, lineDash?: number[]) =>
    new Style({ stroke: new Stroke({ color, width, lineDash }), zIndex: 1 });
  const land = new Style({ fill: new Fill({ color: palette.land }), zIndex: -1 });
  const river = line(palette.water, 1);
  // A bare palette leaves all three undefined, and the cases below then draw no borders.
  const [border, state, county] = palette.isBare
    ? []
    : [line(palette.line, 1.3), line(palette.line, 0.9, [5, 2]), line(palette.line, 0.6, [2, 3])];
  return (feature, resolution) => {
    const level = levelOf(resolution);
    // Filled land would hide the picture beneath it, so both land and rivers wait until the level
    // after the last sharp one.
    const isPicture = palette.earth === 1 && level <= lastEarthLevel;
    switch (feature.get("layer")) {
      case "land":
        return isPicture ? undefined : land;
      case "river":
        return isPicture ? undefined : river;
      case "border":
        return border;
      case "state":
        return state;
      case "county":
        return level >= 8 ? county : undefined;
      case "place":
        return level >= 7 && level <= 12
          ? townShade(feature.get("population"), resolution, palette.town)
          : undefined;
    }
  };
}

/** Where names collide, the one with the higher `zIndex` stays. */
export function nameStyle(palette: Palette): StyleFunction {
  const halo = new Stroke({ color: palette.halo, width: 3 });
  const dot = new CircleStyle({
    radius: 2.4,
    fill: new Fill({ color: palette.halo }),
    stroke: new Stroke({ color: palette.text, width: 1 }),
  });
  // A name with a dot moves up by 10 pixels so that it does not cover the dot.
  const label = (text: string, font: string, color: string, zIndex: number, hasDot = false) =>
    new Style({
      zIndex,
      image: hasDot ? dot : undefined,
      text: new Text({
        text,
        font: `${font} system-ui, sans-serif`,
        fill: new Fill({ color }),
        stroke: halo,
        padding: [4, 6, 4, 6],
        offsetY: hasDot ? -10 : 0,
      }),
    });
  const town = (feature: FeatureLike, level: number) => {
    const { name, population, level: firstLevel } = feature.getProperties();
    // The tile data says from which level on a town may be named.
    if (firstLevel > level) return undefined;
    const font = population > 5e5 ? "600 14px" : population > 5e4 || level > 12 ? "600 12.5px" : "11.5px";
    // Larger towns win collisions: a million people give 10 + 18 = 28, a thousand give 19. That
    // sets big towns above the 20 of smaller regions, but below the 40 of countries. The added 1
    // keeps a population of 0 from giving -Infinity. Dots end at level 10.
    return label(name, font, palette.text, 10 + Math.round(Math.log10(population + 1) * 3), level < 10);
  };
  const region = (feature: FeatureLike, resolution: number) => {
    const { name, kind, km2 } = feature.getProperties();
    // The side of a square of the same area, in pixels: 90,000 km2 make 300,000 m, about 123
    // pixels at a resolution of 2446. Regions that look too small for a name, or too large for
    // one, go without.
    const pixels = (Math.sqrt(km2) * 1000) / resolution;
    if (pixels < 30 || pixels > 900) return undefined;
    if (kind === "country") return label(name.toUpperCase(), "600 11px", palette.softText, 40);
    return levelOf(resolution) >= 4 ? label(name.toUpperCase(), "10px", palette.softText, 20) : undefined;
  };
  return (feature, resolution) => {
    const level = levelOf(resolution);
    switch (feature.get("layer")) {
      case "place":
        return town(feature, level);
      case "name":
        return region(feature, resolution);
      case "countyName":
        return level >= 9
          ? label(feature.get("name").toUpperCase(), "10.5px", palette.softText, 1)
          : undefined;
      case "zip":
        return level >= 12 ? label(feature.get("zip"), "10.5px", palette.softText, 2) : undefined;
    }
  };
}
