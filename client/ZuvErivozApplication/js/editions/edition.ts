import type { BasemapName } from "../../../../contract/map-services";
import { isoToday } from "../../../common/texts/days";
import type { GeoPageContext } from "../page-context";
import type { Size } from "../page-state";
import type { ViewSpec } from "../view";

export interface Control {
  id: string;
  label: string;
  kind: "one" | "several" | "dropdown" | "date";
  onChange?(page: GeoPageContext): unknown;
  /** The control whose choice fills this list. */
  follows?: Control;
}

export interface DialogButton {
  id: string;
  /** The dialog closes, unless this gives false. */
  run(page: GeoPageContext): unknown;
}

export interface FilterDialog {
  /** Its entry in the filter menu. */
  entry?: { id: string; text: string; isHidden?: boolean };
  id: string;
  title: string;
  closeId: string;
  controls: Control[];
  go?: DialogButton;
  reset?: DialogButton;
  /** Reset, like Go, needs sound dates. */
  resetReadsDates?: boolean;
}

/** What sets one map page apart from the others. */
export interface Edition {
  basemap: BasemapName;
  view: ViewSpec;
  /** Of the client's logo, in pixels. Without it there is none. */
  logoHeight?: number;
  popupSize?: Size;
  wheelZoom?: boolean;
  /** Two fingers zoom the map only, and never the page around it. */
  locksPageZoom?: boolean;
  /** It does not follow the device back to its upright position. */
  ignoresUpright?: boolean;
  /** With it the address box suggests places and marks the found one at this level; without, it asks the world geocoder. */
  zoomToPoint?: number;
  /** The title of the menu with the data-layer tree. */
  treeMenu?: string;
  dialogs?(page: GeoPageContext): FilterDialog[];
  /** The older bar: utilities, six basemaps, and other titles. */
  isLegacy?: boolean;
  /** Fills the lists and shows the first layer. */
  start?(page: GeoPageContext): unknown;
}

export const control = (
  kind: Control["kind"],
  id: string,
  label: string,
  onChange?: Control["onChange"],
): Control => ({ kind, id, label, onChange });

/** A list, and a second one that each choice in it fills anew. */
export const listPair = (first: Control, id: string, label: string): Control[] => [
  first,
  { ...control("several", id, label), follows: first },
];

/** The first dialog of most pages has these ids. */
export const mainDialog = (
  text: string,
  title: string,
  controls: Control[],
  go: DialogButton["run"],
  reset?: DialogButton["run"],
): FilterDialog => ({
  entry: { id: "search-topic", text },
  id: "search-topic-container",
  title,
  closeId: "close-search-topic",
  controls,
  go: { id: "topic-search-go", run: go },
  reset: reset && { id: "topic-search-reset", run: reset },
});

export const dateBoxes = [control("date", "startDate", "From Date"), control("date", "endDate", "To Date")];

/** Up to today; from the first of this month by default. */
export function setDates(page: GeoPageContext, from?: string) {
  const today = isoToday();
  page.choose("startDate", [from ?? `${today.slice(0, 8)}01`]);
  page.choose("endDate", [today]);
}

/** The first load waits for a list, and is dropped if that fails or the user has chosen something meanwhile. */
export async function firstLoad(page: GeoPageContext, list: Promise<unknown>, load: () => unknown) {
  const { choice } = page;
  if ((await list) && !choice.aborted) await load();
}
