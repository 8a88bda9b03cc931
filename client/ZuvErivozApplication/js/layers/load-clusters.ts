import { fromLonLat } from "ol/proj";
import type { Attributes } from "../../../../contract/map-services";
import type { GeoPageContext } from "../page-context";
import type { ViewSpec } from "../view";
import { ClusterLayer, type ClusterOptions } from "./cluster-layer";
import type { ClusterPoint } from "./grouping";

export interface ClusterLoad extends ClusterOptions {
  /** Nothing after a failure. */
  items(signal: AbortSignal): Promise<Attributes[] | undefined>;
  /** The item key of each attribute; without it the items are the attributes. */
  attributes?: Record<string, string>;
  /** Where the map goes when the points are there. */
  view: ViewSpec | (() => Promise<ViewSpec | undefined>);
}

const degreesOf = (value: unknown) => (value === "" ? Number.NaN : Number(value ?? Number.NaN));

/** Items without a valid position are left out. */
function toPoints(items: Attributes[], keys?: Record<string, string>): ClusterPoint[] {
  const pairs = keys && Object.entries(keys);
  return items.flatMap((item) => {
    const [lon, lat] = [degreesOf(item.lon ?? item.LON), degreesOf(item.lat ?? item.LAT)];
    if (!(Math.abs(lon) <= 180 && Math.abs(lat) <= 90)) return [];
    const [x = 0, y = 0] = fromLonLat([lon, lat]);
    const attributes = pairs ? Object.fromEntries(pairs.map(([name, key]) => [name, item[key]])) : item;
    return { x, y, attributes, clusterId: 0 };
  });
}

/** Adds a cluster layer, fills it and moves the map. */
export async function loadClusters(
  page: GeoPageContext,
  load: ClusterLoad,
): Promise<"shown" | "failed" | "overtaken"> {
  page.setTimeSlider(undefined);
  const layer = new ClusterLayer(page, load);
  const { signal } = layer.requests;
  page.addLayer(layer);
  const [items, view] = await Promise.all([
    load.items(signal),
    typeof load.view === "function" ? load.view() : load.view,
  ]);
  if (signal.aborted) return "overtaken";
  const points = items && toPoints(items, load.attributes);
  if (points) {
    page.view.show(view);
    layer.setPoints(points);
  }
  page.setStatus(layer, { isLoading: false, count: points?.length });
  return points ? "shown" : "failed";
}
