import MVT from "ol/format/MVT";
import type BaseLayer from "ol/layer/Base";
import TileLayer from "ol/layer/Tile";
import VectorTileLayer from "ol/layer/VectorTile";
import type OlMap from "ol/Map";
import VectorTileSource from "ol/source/VectorTile";
import XYZ from "ol/source/XYZ";
import { type BasemapName, basemapPath } from "../../../../contract/map-services";
import { deployment } from "../../../common/deployment";
import { zIndex } from "../page-context";
import { palettes } from "./palettes";
import { groundStyle, lastEarthLevel, nameStyle } from "./styles";

const address = `${deployment.rootUrl}${basemapPath}`;

const tiles = new VectorTileSource({
  format: new MVT(),
  url: `${address}{z}/{x}/{y}`,
  maxZoom: 7,
  tileSize: 512,
  attributions:
    '© <a href="https://www.openstreetmap.org/copyright" target="_blank" rel="noreferrer">OpenStreetMap</a> contributors (ODbL), GeoNames (CC BY), Natural Earth, NASA',
});
const earth = new XYZ({ url: `${address}earth.webp`, tileSize: 4096, maxZoom: 0, transition: 0 });

function builtIn(name: BasemapName): BaseLayer[] {
  const palette = palettes[name];
  // A canvas of its own: the towns' shades are painted only where land is.
  const ground = new VectorTileLayer({
    className: "ground",
    source: tiles,
    renderBuffer: 400,
    style: groundStyle(palette),
  });
  const names = new VectorTileLayer({
    source: tiles,
    declutter: true,
    renderMode: "vector",
    zIndex: zIndex.names,
    style: nameStyle(palette),
    // Beyond the earth's picture a bare map would be one flat colour.
    minZoom: palette.isBare ? lastEarthLevel + 0.5 : undefined,
  });
  const picture = new TileLayer({ source: earth, opacity: palette.earth, maxZoom: lastEarthLevel + 0.5 });
  const below = palette.earth === 1 ? [picture, ground] : palette.earth ? [ground, picture] : [ground];
  return [...below, names];
}

/** The credit is a setting in plain text, and the control takes markup. */
const asMarkup = (text: string) =>
  Object.assign(document.createElement("span"), { textContent: text }).innerHTML;

const shown = new WeakMap<OlMap, BaseLayer[]>();

function replaceLayers(map: OlMap, layers: BaseLayer[]) {
  for (const layer of shown.get(map) ?? []) map.removeLayer(layer);
  for (const layer of layers) map.addLayer(layer);
  shown.set(map, layers);
}

/** The tile server that is set for this name; without one, or when it fails, the built-in map. */
export function setBasemap(map: OlMap, name: BasemapName) {
  map.getViewport()?.style.setProperty("background", palettes[name].water);
  const server = deployment.map?.tiles[name];
  if (!server) return replaceLayers(map, builtIn(name));
  const source = new XYZ({
    url: server.url,
    attributions: asMarkup(server.credit),
    referrerPolicy: "origin",
  });
  const layers = [new TileLayer({ source })];
  source.on("tileloaderror", () => shown.get(map) === layers && replaceLayers(map, builtIn(name)));
  replaceLayers(map, layers);
}
