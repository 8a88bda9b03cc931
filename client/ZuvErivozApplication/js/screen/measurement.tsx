/*
 * Measures a line that the user draws on the map and shows its length in kilometres and miles. The
 * tool state drives it: start creates a Draw interaction, an effect adds it to the map, and
 * dropping the tool removes it again. The length is updated while the line changes, and line and
 * result vanish a while after drawing ends. The line is drawn into the page's shared graphics
 * source, which is cleared on starting and on leaving.
 */
import { Button, Group } from "@mantine/core";
import type LineString from "ol/geom/LineString";
import MultiPoint from "ol/geom/MultiPoint";
import Draw from "ol/interaction/Draw";
import { getLength } from "ol/sphere";
import CircleStyle from "ol/style/Circle";
import Fill from "ol/style/Fill";
import Stroke from "ol/style/Stroke";
import Style from "ol/style/Style";
import { useEffect, useState } from "react";
import type { GeoPageContext } from "../page-context";

/**
 * In milliseconds, counted from the moment the tool is dropped.
 */
const resultStays = 5000;
const metresInAMile = 1609.344;

const color = "#c4553f";

/** Cased in white, so that it stands out on every basemap, with a dot at each corner. */
const lineStyle = [
  new Style({ stroke: new Stroke({ color: "#fff", width: 6 }) }),
  new Style({ stroke: new Stroke({ color, width: 3 }) }),
  new Style({
    // Worked out from the line whenever it is drawn, so the dots follow its corners as points are
    // added.
    geometry: (line) => new MultiPoint((line.getGeometry() as LineString).getCoordinates()),
    image: new CircleStyle({
      radius: 4.5,
      fill: new Fill({ color: "#fff" }),
      stroke: new Stroke({ color, width: 2 }),
    }),
  }),
];

/**
 * Two decimals at most below 100 and none from there on: 12.344 gives "12.34", and 1234.6 gives
 * "1,235".
 */
const shown = (value: number) => value.toLocaleString("en", { maximumFractionDigits: value < 100 ? 2 : 0 });

/** Along the earth's surface, not the map's. */
export function Measurement({ page: { map, graphics } }: { page: GeoPageContext }) {
  const [tool, setTool] = useState<Draw>();
  const [metres, setMetres] = useState<number>();

  function start() {
    // The finished line is added to graphics. stopClick keeps the clicks that draw it from also
    // acting as clicks on the map.
    const draw = new Draw({ source: graphics, type: "LineString", stopClick: true });
    draw.on("drawstart", ({ feature }) => {
      const line = feature.getGeometry() as LineString;
      // Set on the feature itself, so the line keeps its look once it has moved from the sketch
      // into graphics.
      feature.setStyle(lineStyle);
      line.on("change", () => setMetres(getLength(line)));
    });
    draw.on("drawend", () => setTool(undefined));
    graphics.clear();
    // Zero counts as no result yet, so the prompt to click on the map is shown until the line has
    // a length.
    setMetres(0);
    setTool(draw);
  }

  // With a tool, this adds it to the map; without one, it starts the timer that clears the result.
  // Starting again within the five seconds cancels that timer, which would otherwise wipe the new
  // line.
  useEffect(() => {
    const clear = () => {
      graphics.clear();
      setMetres(undefined);
    };
    const timer = tool ? undefined : setTimeout(clear, resultStays);
    if (tool) map.addInteraction(tool);
    return () => {
      clearTimeout(timer);
      if (tool) map.removeInteraction(tool);
    };
  }, [map, graphics, tool]);

  // Leaving the component cancels the timer above, so the line has to be cleared here.
  useEffect(() => () => graphics.clear(), [graphics]);

  const finish = () => {
    // Ends the line as drawn so far. Where no line was begun there is no drawend, so the tool is
    // dropped explicitly as well.
    tool?.finishDrawing();
    setTool(undefined);
  };

  return (
    <Group id="measurementDiv" justify="space-between" wrap="nowrap">
      <span role="status">
        {metres ? (
          <strong>
            {shown(metres / 1000)} km ({shown(metres / metresInAMile)} miles)
          </strong>
        ) : tool ? (
          "Click the points on the map."
        ) : (
          "Measure a line on the map."
        )}
      </span>
      <Button size="xs" flex="none" variant={tool ? "filled" : "light"} onClick={tool ? finish : start}>
        {tool ? "Finish" : "Distance"}
      </Button>
    </Group>
  );
}
