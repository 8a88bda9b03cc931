import type { Coordinate } from "ol/coordinate";
import type { Attributes, BasemapName } from "../../../contract/map-services";
import { createSignal } from "../../common/signal";
import type { Option } from "../../parts/form/options";

export interface PopupField {
  name: string;
  label?: string;
  /** Decimal places of a number. */
  places?: number;
  kind?: "date" | "link";
}

export interface PopupChart {
  type: "pie" | "column" | "bar";
  title?: string;
  /** By the values' names, where the legend has them too. */
  colors?: Record<string, string>;
  values(attributes: Attributes): [name: string, value: unknown][];
}

export interface PopupSection {
  fields?: PopupField[];
  chart?: PopupChart;
}

export interface PopupTemplate extends PopupSection {
  title?(attributes: Attributes): string;
  tabs?: (PopupSection & { title: string })[];
  /** In place of the page's. */
  size?: Size;
}

export type Size = [width: number, height: number];

export interface Popup {
  at: Coordinate;
  /** Pages are made when they are shown: a cluster may have thousands. */
  count: number;
  page(index: number): { attributes: Attributes; template: PopupTemplate };
}

export interface LegendEntry {
  /** What the labels below each other are about, where they do not say it. */
  subject?: string;
  label: string;
  color: string;
  shape: "area" | "dot";
}

export interface LayerStatus {
  id: string;
  /** Of its rows; none until they have arrived. */
  count?: number;
  isLoading: boolean;
  /** The map cannot be moved while it loads. */
  locksMap?: boolean;
  legend?: LegendEntry[];
}

export interface TreeEntry {
  id: number;
  text: string;
  layerId: string;
  toggle(isTicked: boolean): void;
}

export interface TimeSlider {
  /** In milliseconds. */
  stops: number[];
  thumbs: [number, number];
}

/** What the engine tells the screen. */
export interface PageState {
  basemap: BasemapName;
  layers: LayerStatus[];
  /** How many steps, such as the start, wait for answers on the way to a layer. */
  waits: number;
  popup?: Popup;
  popupSize: Size;
  /** The filters' entries and choices, by the id of their control. */
  lists: Record<string, Option[]>;
  chosen: Record<string, string[]>;
  disabled: string[];
  tree: TreeEntry[];
  /** The layer of the entry that was ticked last. The tick shows while that layer is on the map. */
  ticked?: string;
  timeSlider?: TimeSlider;
  /** What to do next, where a choice shows nothing by itself. */
  hint?: string;
  tool?: "zoomin" | "zoomout" | "pan";
  history: { hasPrevious: boolean; hasNext: boolean };
}

export function createStore<State extends object>(initial: State) {
  let state = initial;
  const { emit, subscribe } = createSignal();
  return {
    get: () => state,
    set(change: Partial<State>) {
      state = { ...state, ...change };
      emit();
    },
    subscribe,
  };
}
