import { layerPath, type MapFeature } from "../../../../contract/map-services";
import type { GeoPageContext } from "../page-context";
import { queryLayer } from "../requests";
import { ofProject } from "../where";
import { monthlyStops, stopsSince } from "./months";
import { addServiceLayer } from "./service-layer";
import { type SocialLayer, socialLayers, zoomToLocation } from "./social-layers";
import { markers } from "./symbols";

export interface TreeVariant {
  /** By `LAYERNAME`. */
  layers: Record<string, SocialLayer>;
  /** It shows all its entries without asking the map server, and ticks none by itself. */
  isFixed?: boolean;
  sliderStart: string;
  thumbs: [number, number];
}

const {
  socialmedia_twitter,
  socialmedia_youtube,
  socialmedia_facebook,
  socialmedia_social,
  socialmedia_voxtrel,
  palliskLocation,
} = socialLayers;
const media = { socialmedia_twitter, socialmedia_youtube, socialmedia_facebook };

export const mapLayerConfig: TreeVariant = {
  layers: {
    ...media,
    socialmedia_twitter: { ...socialmedia_twitter, service: "twitterSample" },
    socialmedia_social,
    socialmedia_voxtrel,
  },
  sliderStart: "2013-12-07",
  thumbs: [0, 25],
};
export const mapLayerBqConfig: TreeVariant = {
  layers: media,
  isFixed: true,
  sliderStart: "2013-12-07",
  thumbs: [1, 13],
};
export const mapLayerFmConfig: TreeVariant = { layers: media, sliderStart: "2013-12-07", thumbs: [0, 27] };
export const mapLayerPalliskConfig: TreeVariant = {
  layers: { ...media, palliskLocation },
  sliderStart: "2013-01-01",
  thumbs: [0, 25],
};

/** A tick, and the removal of one, take every layer off the map but the boundaries beneath them. */
export const dataLayerIds = (page: GeoPageContext) =>
  [...page.layers.keys()].filter((id) => id !== "worldBoundary");

/** The layer shows all its rows already, so it need not load again. */
function showAllMonths(page: GeoPageContext, allStops: number[], rows: MapFeature[]) {
  const stops = stopsSince(
    allStops,
    rows.map(({ properties }) => Date.parse(`${properties.CREATEDON}Z`)),
  );
  page.state.set({ timeSlider: { stops, thumbs: [0, stops.length - 1] } });
}

async function updateLayerVisibility(
  page: GeoPageContext,
  variant: TreeVariant,
  layer: SocialLayer,
  topic?: string,
) {
  const { layerId: id, service, slider, view, whenEmpty } = layer;
  const where = ofProject(page.ProjectId, layer.hasTopics ? topic : undefined);
  const { choice } = page;
  page.removeLayers(dataLayerIds(page));
  const stops = monthlyStops(variant.sliderStart);
  page.setTimeSlider(slider === "interval" ? { stops, thumbs: variant.thumbs } : undefined);
  const sublayers = layer.sublayers.map(({ label, color, fields }, i) => ({
    path: layerPath(service, i),
    where,
    renderer: markers(label, color),
    template: { fields },
  }));
  const loaded = addServiceLayer(page, { id, sublayers, followsTime: Boolean(slider) });
  if (slider === "all") void loaded.then((rows) => rows && showAllMonths(page, stops, rows));
  if (whenEmpty) void loaded.then((rows) => rows?.length === 0 && page.state.set({ hint: whenEmpty() }));
  const zoomsToPosts = variant.isFixed || topic !== undefined;
  const target = await (view === "matches"
    ? zoomsToPosts && zoomToLocation(page, service, where)
    : view?.(page));
  if (target && !choice.aborted) page.view.show(target);
}

async function enabledLayers(page: GeoPageContext, { layers, isFixed }: TreeVariant): Promise<SocialLayer[]> {
  if (isFixed) return Object.values(layers);
  const rows =
    (await queryLayer(page, layerPath("layerConfiguration", 1), { where: ofProject(page.ProjectId) })) ?? [];
  const names = rows.flatMap(({ properties: { LAYERNAME, ISONOFF } }) =>
    ISONOFF === "N" ? [] : String(LAYERNAME),
  );
  return [...new Set(names)].flatMap((name) => (Object.hasOwn(layers, name) && layers[name]) || []);
}

/** Builds the tree, whose layers all show this topic from now on, and ticks one entry. */
export async function layerConfiguration_(
  page: GeoPageContext,
  variant: TreeVariant,
  treeid: number,
  topic?: string,
  enabled = enabledLayers(page, variant),
) {
  const { choice } = page;
  const layers = await enabled;
  const isOvertaken = choice.aborted;
  if (layers.length === 0 || (isOvertaken && page.state.get().tree.length > 0)) return;
  const tick = (layer: SocialLayer) => {
    page.state.set({ ticked: layer.layerId });
    return page.whileWaiting(updateLayerVisibility(page, variant, layer, topic));
  };
  const tree = layers.map((layer) => ({
    ...layer,
    toggle(isTicked: boolean) {
      page.sweep(dataLayerIds(page));
      if (isTicked) void tick(layer);
    },
  }));
  page.state.set({ tree, ticked: undefined });
  const first = layers.find(({ id }) => id === treeid);
  if (first && !variant.isFixed && !isOvertaken) await tick(first);
}

/** Reads the project's country and then builds the tree. A project without a country has no tree. */
export async function startTree(page: GeoPageContext, variant: TreeVariant, treeid: number) {
  const { choice } = page;
  const enabled = enabledLayers(page, variant);
  const [row] =
    (await queryLayer(page, layerPath("projectCountry"), { where: ofProject(page.ProjectId) })) ?? [];
  if (!row) return;
  page.country_name = String(row.properties.COUNTRY);
  await layerConfiguration_(page, variant, choice.aborted ? 0 : treeid, undefined, enabled);
}
