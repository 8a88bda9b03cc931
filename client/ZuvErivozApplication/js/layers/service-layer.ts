import type { Coordinate } from "ol/coordinate";
import { createEmpty, type Extent, extend } from "ol/extent";
import Feature from "ol/Feature";
import MultiPolygon from "ol/geom/MultiPolygon";
import Point from "ol/geom/Point";
import VectorLayer from "ol/layer/Vector";
import VectorSource from "ol/source/Vector";
import type { Geometry, MapFeature } from "../../../../contract/map-services";
import { type DataLayer, type GeoPageContext, zIndex } from "../page-context";
import type { PopupTemplate } from "../page-state";
import { queryLayer } from "../requests";
import type { Renderer } from "./symbols";

export interface Sublayer {
  path: string;
  where: string;
  outFields?: string[];
  renderer: Renderer;
  template?: PopupTemplate;
}

export interface ServiceLayerOptions {
  id: string;
  sublayers: Sublayer[];
  opacity?: number;
  /** It shows only the time slider's interval. */
  followsTime?: boolean;
  locksMap?: boolean;
  /** Its rows are a backdrop, and not counted among what the map shows. */
  isBackdrop?: boolean;
  maxZoom?: number;
}

/** In the map's metres; nothing for a row without a valid shape. */
function toShape(geometry: Geometry | null): Point | MultiPolygon | undefined {
  try {
    if (!geometry) return undefined;
    const shape =
      geometry.type === "Point"
        ? new Point(geometry.coordinates)
        : new MultiPolygon(geometry.type === "Polygon" ? [geometry.coordinates] : geometry.coordinates);
    shape.transform("EPSG:4326", "EPSG:3857");
    return shape.getExtent().every(Number.isFinite) ? shape : undefined;
  } catch {
    return undefined;
  }
}

export const extentOf = (rows: MapFeature[]): Extent =>
  rows.reduce((all, { geometry }) => extend(all, toShape(geometry)?.getExtent() ?? all), createEmpty());

function toFeatures(rows: MapFeature[], { renderer, template }: Sublayer): Feature[] {
  return rows.flatMap(({ id, geometry, properties: attributes }) => {
    const feature = new Feature({ geometry: toShape(geometry), attributes, template });
    feature.setId(id);
    const style = feature.getGeometry() && renderer.style(attributes, feature);
    feature.setStyle(style);
    return style ? feature : [];
  });
}

/** Layers of a map service, drawn in the browser from its answers. */
class ServiceLayer implements DataLayer {
  readonly id;
  readonly requests = new AbortController();
  readonly drawing;
  private readonly source = new VectorSource();
  private loads = 0;
  private shownLoad = 0;

  constructor(
    private readonly page: GeoPageContext,
    private readonly options: ServiceLayerOptions,
  ) {
    const { id, sublayers, opacity = 0.9, maxZoom } = options;
    const isPoints = sublayers.some(({ renderer }) => renderer.isPoints);
    this.id = id;
    this.drawing = new VectorLayer({
      className: "features",
      source: this.source,
      opacity,
      maxZoom,
      zIndex: isPoints ? zIndex.points : zIndex.areas,
    });
  }

  /** Gives the rows of the first sublayer. */
  async load() {
    const { page, options } = this;
    const load = ++this.loads;
    const slider = options.followsTime ? page.state.get().timeSlider : undefined;
    const time = slider?.thumbs.map((stop) => slider.stops[stop] ?? 0);
    const { signal } = this.requests;
    const answers = await Promise.all(
      options.sublayers.map(({ path, where, outFields }) =>
        queryLayer(page, path, { where, outFields, time, signal }),
      ),
    );
    // Not only the last one asked for: where answers take longer than a step, playing would show none of them.
    if (load < this.shownLoad || signal.aborted) return undefined;
    this.shownLoad = load;
    const features = options.sublayers.flatMap((sublayer, i) => toFeatures(answers[i] ?? [], sublayer));
    this.source.clear(true);
    this.source.addFeatures(features);
    const isCounted = !options.isBackdrop && answers.every(Boolean);
    const used = new Set(features.map((feature) => feature.getStyle()));
    const entries = options.sublayers
      .flatMap(({ renderer }) => renderer.legend)
      .filter(({ style }) => (style ? used.has(style) : used.size > 0));
    const legend = [...new Map(entries.map((entry) => [entry.label, entry])).values()];
    page.setStatus(this, {
      isLoading: false,
      count: isCounted ? features.filter(this.opens).length : undefined,
      legend,
    });
    return answers[0];
  }

  onTimeChange() {
    if (!this.options.followsTime) return;
    this.page.closePopup();
    void this.load();
  }

  opens = (feature: Feature) => Boolean(feature.get("template"));

  rowExtents = () =>
    this.options.isBackdrop
      ? []
      : this.source.getFeatures().map((feature) => feature.getGeometry()?.getExtent() ?? createEmpty());

  onClick(features: Feature[], at?: Coordinate) {
    const shape = features[0]?.getGeometry() as Point | MultiPolygon;
    const anchor =
      shape instanceof Point
        ? shape.getCoordinates()
        : (at ?? shape.getInteriorPoints().getFirstCoordinate());
    const page = (index: number) => ({
      attributes: features[index]?.get("attributes"),
      template: features[index]?.get("template"),
    });
    this.page.closePopup();
    this.page.state.set({ popup: { at: anchor, count: features.length, page } });
  }
}

export function addServiceLayer(page: GeoPageContext, options: ServiceLayerOptions) {
  const layer = new ServiceLayer(page, options);
  page.addLayer(layer, { locksMap: options.locksMap });
  return layer.load();
}
