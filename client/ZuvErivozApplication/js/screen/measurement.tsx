import { Button, Group } from "@mantine/core";
import type Geometry from "ol/geom/Geometry";
import Draw from "ol/interaction/Draw";
import { getLength } from "ol/sphere";
import { useEffect, useState } from "react";
import type { GeoPageContext } from "../page-context";

const resultStays = 5000;
const metresInAMile = 1609.344;

const shown = (value: number) => value.toLocaleString("en", { maximumFractionDigits: value < 100 ? 2 : 0 });

/** Along the earth's surface, not the map's. */
export function Measurement({ page: { map, graphics } }: { page: GeoPageContext }) {
  const [tool, setTool] = useState<Draw>();
  const [metres, setMetres] = useState<number>();

  function start() {
    const draw = new Draw({ source: graphics, type: "LineString", stopClick: true });
    draw.on("drawstart", ({ feature }) => {
      const line = feature.getGeometry() as Geometry;
      line.on("change", () => setMetres(getLength(line)));
    });
    draw.on("drawend", () => setTool(undefined));
    graphics.clear();
    setMetres(0);
    setTool(draw);
  }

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

  useEffect(() => () => graphics.clear(), [graphics]);

  const finish = () => {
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
