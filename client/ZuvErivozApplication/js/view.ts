import type { Coordinate } from "ol/coordinate";
import { buffer, createEmpty, type Extent, extend, getCenter, intersects } from "ol/extent";
import type OlMap from "ol/Map";
import { fromLonLat, transformExtent } from "ol/proj";
import type { PageState } from "./page-state";

/** In web-mercator metres. An extent gets the nearest level, unless it must be seen `whole`. */
export type ViewSpec = { extent: Extent; whole?: boolean } | { center: Coordinate; zoom: number };

export const metres = (...extent: Extent): ViewSpec => ({ extent });
export const degrees = (...box: Extent): ViewSpec => ({
  extent: transformExtent(box, "EPSG:4326", "EPSG:3857"),
});
export const centred = (lon: number, lat: number, zoom: number): ViewSpec => ({
  center: fromLonLat([lon, lat]),
  zoom,
});

export const fullExtent = degrees(-180, -60, 180, 75);

export const hasSize = (map: OlMap) => map.getSize()?.every((pixels) => pixels > 0) ?? false;

const worldWidth = 40075016.686;

/** The map repeats to the east and west: this is a point's copy nearest to the view. */
export function inShownWorld(map: OlMap, [x = 0, y = 0]: Coordinate): [number, number] {
  const [centre = 0] = map.getView().getCenter() ?? [];
  return [x + Math.round((centre - x) / worldWidth) * worldWidth, y];
}

/** An answer that comes sooner moves the map once and not twice. */
const noticeableWait = 400;

/** Moves the map, and remembers where it has been. */
export class MapView {
  private history: { center: Coordinate; zoom: number }[] = [];
  private position = -1;
  private moves = 0;
  private waiting?: ViewSpec;

  constructor(
    private readonly map: OlMap,
    private readonly onHistory: (history: PageState["history"]) => void,
  ) {
    map.on("moveend", () => this.record());
    // A folded map box has no size to fit an extent into.
    map.on("change:size", () => this.waiting && this.show(this.waiting));
  }

  show(spec: ViewSpec | undefined) {
    this.moves++;
    this.waiting = hasSize(this.map) ? undefined : spec;
    if (!spec || this.waiting) return;
    const view = this.map.getView();
    view.cancelAnimations();
    if ("extent" in spec) {
      const padding = spec.whole ? [40, 20, 20, 20] : undefined;
      view.fit(spec.extent, { size: this.map.getSize(), nearest: !spec.whole, padding });
    } else {
      view.setZoom(spec.zoom);
      view.setCenter(spec.center);
    }
  }

  /** Goes to these places, unless one of them is in view. */
  seek(places: Extent[]) {
    const shown = this.map.getView().calculateExtent();
    const isShown = ([west = 0, south = 0, east = 0, north = 0]: Extent) => {
      const [x = 0] = getCenter([west, south, east, north]);
      const shift = inShownWorld(this.map, [x, 0])[0] - x;
      return intersects(shown, [west + shift, south, east + shift, north]);
    };
    if (places.length === 0 || places.some(isShown)) return;
    const all = places.reduce((sum, place) => extend(sum, place), createEmpty());
    this.show({ extent: buffer(all, 50_000), whole: true });
  }

  /** The view while an answer is awaited. */
  meanwhile(spec: ViewSpec | Promise<ViewSpec | undefined>) {
    const move = ++this.moves;
    setTimeout(async () => {
      const found = await spec;
      if (move === this.moves) this.show(found);
    }, noticeableWait);
  }

  /** A newer choice has been made. */
  cancelMeanwhile() {
    this.moves++;
  }

  step(by: -1 | 1) {
    const to = this.history[this.position + by];
    if (!to) return;
    this.position += by;
    this.show(to);
    this.notify();
  }

  private record() {
    const view = this.map.getView();
    const [center = [0, 0], zoom = 0, pixel = 1] = [view.getCenter(), view.getZoom(), view.getResolution()];
    const last = this.history[this.position];
    const isSame =
      last?.zoom === zoom && last.center.every((value, i) => Math.abs(value - (center[i] ?? 0)) < pixel);
    if (isSame || this.waiting) return;
    this.history = [...this.history.slice(0, ++this.position), { center, zoom }];
    this.notify();
  }

  private notify() {
    this.onHistory({ hasPrevious: this.position > 0, hasNext: this.position < this.history.length - 1 });
  }
}
