import type { Coordinate } from "ol/coordinate";
import type { Extent } from "ol/extent";
import type Feature from "ol/Feature";
import VectorLayer from "ol/layer/Vector";
import type OlMap from "ol/Map";
import VectorSource from "ol/source/Vector";
import { servicesPath } from "../../../contract/roots";
import { deployment } from "../../common/deployment";
import { session } from "../../common/stores";
import type { Option } from "../../parts/form/options";
import { createStore, type LayerStatus, type PageState, type TimeSlider } from "./page-state";
import { hasSize, MapView } from "./view";

/** From the bottom. Names stand above area fills and below pins. */
export const zIndex = { ground: 0, areas: 1, names: 2, points: 3, pins: 4, graphics: 5 };

export interface DataLayer {
  readonly id: string;
  readonly drawing: VectorLayer;
  /** Aborted when the layer leaves the map, so that a late answer does nothing. */
  readonly requests: AbortController;
  /** Whether a click on one of its features opens anything. */
  opens(feature: Feature): boolean;
  /** The features are those under the pointer, the topmost first. */
  onClick(features: Feature[], at?: Coordinate): void;
  onViewChange?(): void;
  onTimeChange?(): void;
  /** Around each of its rows, in metres; none for a backdrop. */
  rowExtents(): Extent[];
  clearSingles?(): void;
}

/** The dashboard's choice of project does not change the session's: it stands on the frame. */
const chosenProject = () =>
  window.frameElement?.getAttribute("data-project-id") || session.get("sessionProjectId") || "";

/** Where the engine and an edition meet: the map, its layers, and the values of the page. */
export class GeoPageContext {
  ProjectId = chosenProject();
  readonly rootUrl = session.get("rootUrl") ?? deployment.rootUrl;
  readonly webserviceUrl = session.get("restWsUrl") ?? this.rootUrl + servicesPath;
  country_name = "United Kingdom";
  /** The categories that a cluster's chart shows. */
  readonly fieldsList: string[] = [];
  readonly layers = new Map<string, DataLayer>();
  /** The marks of the address search and of measurements. */
  readonly graphics = new VectorSource();
  readonly state;
  readonly view;
  private choices = new AbortController();
  private hasNewLayer = false;

  constructor(
    readonly map: OlMap,
    start: Pick<PageState, "basemap" | "popupSize">,
  ) {
    const history = { hasPrevious: false, hasNext: false };
    this.state = createStore<PageState>({
      ...start,
      history,
      waits: 0,
      layers: [],
      lists: {},
      chosen: {},
      disabled: [],
      tree: [],
    });
    this.view = new MapView(map, (history) => this.state.set({ history }));
    // Even an empty layer has a canvas, which is cleared and painted with every frame.
    const marks = new VectorLayer({ source: this.graphics, zIndex: zIndex.graphics, visible: false });
    this.graphics.on("change", () => marks.setVisible(!this.graphics.isEmpty()));
    map.addLayer(marks);
    map.on(["moveend", "change:size"], () => {
      for (const layer of this.layers.values()) layer.onViewChange?.();
      this.seekRows();
    });
  }

  /** Once for each new layer, when the map has settled: a count must not stand over an empty map. */
  private seekRows() {
    const { waits, layers } = this.state.get();
    if (!this.hasNewLayer || waits > 0 || layers.some(({ isLoading }) => isLoading) || !hasSize(this.map))
      return;
    this.hasNewLayer = false;
    this.view.seek([...this.layers.values()].flatMap((layer) => layer.rowExtents()));
  }

  /** Aborted by the next choice of the user: what was waiting to follow it is then left undone. */
  get choice() {
    return this.choices.signal;
  }

  newChoice() {
    this.choices.abort();
    this.choices = new AbortController();
    this.view.cancelMeanwhile();
    this.state.set({ hint: undefined });
  }

  /** Shows the map as busy during steps that have no layer yet. */
  async whileWaiting(work: unknown) {
    this.state.set({ waits: this.state.get().waits + 1 });
    try {
      await work;
    } finally {
      this.state.set({ waits: this.state.get().waits - 1 });
      this.seekRows();
    }
  }

  /** Replaces the layer of the same id. */
  addLayer(layer: DataLayer, status?: Partial<LayerStatus>) {
    this.removeLayers([layer.id]);
    this.layers.set(layer.id, layer);
    this.hasNewLayer = true;
    this.map.addLayer(layer.drawing);
    this.state.set({ layers: [...this.state.get().layers, { id: layer.id, isLoading: true, ...status }] });
  }

  setStatus(layer: DataLayer, change: Partial<LayerStatus>) {
    if (this.layers.get(layer.id) !== layer) return;
    const layers = this.state
      .get()
      .layers.map((status) => (status.id === layer.id ? { ...status, ...change } : status));
    this.state.set({ layers });
    this.seekRows();
  }

  removeLayers(ids: readonly string[]) {
    for (const layer of ids.flatMap((id) => this.layers.get(id) ?? [])) {
      this.closePopup();
      layer.requests.abort();
      this.map.removeLayer(layer.drawing);
      this.layers.delete(layer.id);
      this.state.set({ layers: this.state.get().layers.filter(({ id }) => id !== layer.id) });
    }
  }

  /** Makes room for what the user has just chosen. */
  sweep(ids: readonly string[] = [...this.layers.keys()]) {
    this.newChoice();
    this.removeLayers(ids);
  }

  closePopup() {
    for (const layer of this.layers.values()) layer.clearSingles?.();
    this.state.set({ popup: undefined });
  }

  setTimeSlider(timeSlider: TimeSlider | undefined) {
    this.state.set({ timeSlider });
    for (const layer of this.layers.values()) layer.onTimeChange?.();
  }

  fillList(id: string, options: Option[], chosen: string[] = []) {
    this.state.set({ lists: { ...this.state.get().lists, [id]: options } });
    this.choose(id, chosen);
  }

  choose(id: string, values: string[]) {
    this.state.set({ chosen: { ...this.state.get().chosen, [id]: values } });
  }

  chosen = (id: string) => this.state.get().chosen[id] ?? [];
  /** Of a control that holds one value; empty where it holds none. */
  value = (id: string) => this.chosen(id).join("");
}
