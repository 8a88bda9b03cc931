/*
 * Builds the OpenLayers map of one page from its edition and ties it to the page context. Control
 * runs both ways: the page state sets the basemap, the zoom tools and the lock on the usual
 * interactions, while clicks go through a hit test to the click handler of the layer that was hit.
 * The keyboard walk calls that same handler with one feature at a time. In createPage the
 * edition's view is shown before the state and pointer listeners are attached.
 */
import Attribution from "ol/control/Attribution";
import ScaleLine from "ol/control/ScaleLine";
import Zoom from "ol/control/Zoom";
import { always } from "ol/events/condition";
import { intersects } from "ol/extent";
import type Feature from "ol/Feature";
import DragZoom from "ol/interaction/DragZoom";
import { defaults } from "ol/interaction/defaults";
import OlMap from "ol/Map";
import type { Pixel } from "ol/pixel";
import View from "ol/View";
import { isFirefox, paperWidth } from "../../parts/paper";
import { setBasemap } from "./basemap/basemap";
import type { Edition } from "./editions/edition";
import { type DataLayer, GeoPageContext } from "./page-context";

/**
 * Measured once, when the module loads: 12 pixels around a finger, 4 around a mouse.
 */
const hitTolerance = matchMedia("(pointer: coarse)").matches ? 12 : 4;

/** The topmost layer that answers at a pixel, with its features there. */
function hitAt({ map, layers }: GeoPageContext, pixel: Pixel) {
  // OpenLayers names the drawing a feature came from, so this index leads from a drawing back to
  // its data layer.
  const byDrawing = new Map<unknown, DataLayer>([...layers.values()].map((layer) => [layer.drawing, layer]));
  const hits: { layer: DataLayer; feature: Feature }[] = [];
  // A truthy return would end OpenLayers' search. This returns nothing, so the features of lower
  // layers and neighbours are gathered too, topmost first.
  const collect = (found: unknown, drawing: unknown) => {
    const [layer, feature] = [byDrawing.get(drawing), found as Feature];
    if (layer?.opens(feature)) hits.push({ layer, feature });
  };
  map.forEachFeatureAtPixel(pixel, collect, {
    hitTolerance,
    layerFilter: (drawing) => byDrawing.has(drawing),
  });
  // Hits A1, A2, B1 give layer A with A1 and A2. Without a hit the result is undefined.
  const layer = hits[0]?.layer;
  return layer && { layer, features: hits.filter((hit) => hit.layer === layer).map((hit) => hit.feature) };
}

function answerPointer(page: GeoPageContext) {
  const { map, state } = page;
  map.on("singleclick", ({ pixel, coordinate }) => {
    const { tool } = state.get();
    if (tool === "zoomin" || tool === "zoomout")
      return page.view.show({
        center: coordinate,
        zoom: (map.getView().getZoom() ?? 0) + (tool === "zoomin" ? 1 : -1),
      });
    // Reached only when neither zoom tool is chosen; with one, a click zooms by a single level
    // around the clicked point and opens nothing.
    const hit = hitAt(page, pixel);
    if (hit) hit.layer.onClick(hit.features, coordinate);
    else page.closePopup();
  });
  map.on("pointermove", ({ pixel, dragging }) => {
    // The hit test is skipped during a drag, so the attribute keeps its last value until the
    // pointer moves freely again.
    if (!dragging) map.getViewport()?.toggleAttribute("data-hit", Boolean(hitAt(page, pixel)));
  });
}

/** For the keyboard: each call opens the next pin or area in view. */
export function featureWalk({ map, layers }: GeoPageContext) {
  // Kept between calls, and -1 so that the first call lands on index 0.
  let position = -1;
  return () => {
    const extent = map.getView().calculateExtent();
    // The list is rebuilt on each call in a fixed order, higher layers first and then by numeric
    // id, so the position keeps its meaning while the map stands still. A feature without geometry
    // gets an empty extent, which intersects nothing.
    const inView = [...layers.values()]
      .sort((a, b) => (b.drawing.getZIndex() ?? 0) - (a.drawing.getZIndex() ?? 0))
      .flatMap((layer) =>
        (layer.drawing.getSource()?.getFeatures() ?? [])
          .filter((feature) => feature.getId() !== undefined && layer.opens(feature))
          .filter((feature) => intersects(extent, feature.getGeometry()?.getExtent() ?? []))
          .sort((a, b) => Number(a.getId()) - Number(b.getId()))
          .map((feature) => ({ layer, feature })),
      );
    // With three features the positions run 0, 1, 2, 0. The floor of 1 avoids a remainder by zero,
    // whose NaN would stay in position for good.
    position = (position + 1) % Math.max(1, inView.length);
    const next = inView[position];
    next?.layer.onClick([next.feature]);
  };
}

/** Basemap, zoom tools and the lock of a loading layer follow the state. */
function followState({ map, state }: GeoPageContext) {
  const tools = {
    zoomin: new DragZoom({ condition: always }),
    zoomout: new DragZoom({ condition: always, out: true }),
  };
  // Copied before the tools are added, because the tools follow a stricter rule: unlocked and also
  // chosen.
  const usual = [...map.getInteractions().getArray()];
  for (const tool of Object.values(tools)) map.addInteraction(tool);
  let basemap = "";
  // The first layer usually moves the map at once: drawing the start view before it would only hold it up.
  let awaitsFirstLayer = true;
  map.getLayerGroup().setVisible(false);
  const follow = () => {
    const now = state.get();
    const isLocked = now.layers.some(({ locksMap, isLoading }) => locksMap && isLoading);
    for (const interaction of usual) interaction.setActive(!isLocked);
    for (const [name, tool] of Object.entries(tools)) tool.setActive(!isLocked && now.tool === name);
    // The lock and the tools are already set at this point, so they stay current even while the
    // basemap is held back.
    if (basemap === now.basemap || (awaitsFirstLayer && now.waits > 0)) return;
    setBasemap(map, now.basemap);
    map.getLayerGroup().setVisible(true);
    map.once("rendercomplete", () => performance.mark("map drawn"));
    basemap = now.basemap;
  };
  // A first layer slower than a second no longer holds the basemap back. follow is called here
  // directly, since no state change need come at that moment.
  setTimeout(() => {
    awaitsFirstLayer = false;
    follow();
  }, 1000);
  state.subscribe(follow);
}

/** The browser prints at once, before the map would notice the paper's size by itself. */
function followPaper(map: OlMap) {
  matchMedia("print").addEventListener("change", ({ matches }) => {
    // The size is measured first because the Firefox branch keeps its height and replaces only the
    // width. renderSync then draws without waiting for the next animation frame.
    map.updateSize();
    if (matches && isFirefox()) map.setSize([paperWidth, map.getSize()?.[1] ?? 0]);
    map.renderSync();
  });
}

export function createPage({
  basemap,
  view,
  popupSize = [270, 300],
  wheelZoom = true,
}: Edition): GeoPageContext {
  const map = new OlMap({
    view: new View({
      center: [0, 0],
      zoom: 2,
      maxZoom: 18,
      constrainResolution: true,
      multiWorld: true,
      enableRotation: false,
    }),
    controls: [new Zoom(), new ScaleLine(), new Attribution({ tipLabel: "Map credits" })],
    interactions: defaults({ mouseWheelZoom: wheelZoom }),
  });
  const page = new GeoPageContext(map, { basemap, popupSize });
  page.view.show(view);
  followState(page);
  answerPointer(page);
  followPaper(map);
  return page;
}
