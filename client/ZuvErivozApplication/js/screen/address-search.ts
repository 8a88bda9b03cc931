/*
 * Turns an address into a place on the map by two separate routes. locate asks the world geocoder
 * and only moves the view, while searchAddress goes through findAddresses, takes the first result
 * and hands it to ZoomToPoint, which also draws a mark. Both routes share page.graphics: locate
 * empties it before its request, ZoomToPoint just before it draws, so an unsuccessful
 * searchAddress leaves the earlier mark standing.
 */
import Feature from "ol/Feature";
import Point from "ol/geom/Point";
import { fromLonLat } from "ol/proj";
import CircleStyle from "ol/style/Circle";
import Fill from "ol/style/Fill";
import Style from "ol/style/Style";
import {
  type AddressSearchAnswer,
  addressSearchPath,
  type GeocoderAnswer,
  worldGeocoderPath,
} from "../../../../contract/map-services";
import type { GeoPageContext } from "../page-context";
import { fetchJson, reportFailure } from "../requests";

/**
 * One style object serves every mark; its half-transparent red lets the map show through.
 */
const mark = new Style({
  image: new CircleStyle({ radius: 7.5, fill: new Fill({ color: [255, 0, 0, 0.5] }) }),
});

/**
 * Takes degrees and converts them to web-mercator metres for both the mark and the view. Clearing
 * first keeps a single mark on the map.
 */
export function ZoomToPoint(page: GeoPageContext, { lng, lat }: { lng: number; lat: number }, zoom: number) {
  const center = fromLonLat([Number(lng), Number(lat)]);
  const feature = new Feature(new Point(center));
  feature.setStyle(mark);
  page.graphics.clear();
  page.graphics.addFeature(feature);
  page.view.show({ center, zoom });
}

/** The world geocoder: the first candidate above 80 wins, and nothing is told where there is none. */
export async function locate(page: GeoPageContext, SingleLine: string, signal: AbortSignal) {
  page.graphics.clear();
  // 102100 is web mercator, so the candidate's x and y can be used as the centre below without
  // fromLonLat.
  const query = new URLSearchParams({ SingleLine, outFields: "Loc_name", outSR: "102100", f: "json" });
  const url = `${page.rootUrl}${worldGeocoderPath}?${query}`;
  // A failed or aborted request becomes undefined here, so the view then stays where it is.
  const answer = await fetchJson<GeocoderAnswer>(url, { signal }).catch(() => undefined);
  const found = answer?.candidates.find(({ score }) => score > 80);
  if (found) page.view.show({ center: [found.location.x, found.location.y], zoom: 12 });
}

export async function findAddresses({ rootUrl }: GeoPageContext, address: string, signal: AbortSignal) {
  const url = `${rootUrl}${addressSearchPath}?address=${encodeURIComponent(address)}`;
  // Failures are passed on to the caller; searchAddress catches them.
  return (await fetchJson<AddressSearchAnswer>(url, { method: "POST", signal })).results;
}

/** The address search: marks its first result. True where it has. */
export async function searchAddress(
  page: GeoPageContext,
  address: string,
  zoom: number,
  signal: AbortSignal,
) {
  try {
    // An empty result list, or a first result without a geometry, gives undefined and so a return
    // of false.
    const location = (await findAddresses(page, address, signal))[0]?.geometry?.location;
    if (location && address) ZoomToPoint(page, location, zoom);
    return Boolean(location && address);
  } catch (error) {
    // An aborted search is not reported as a failure, but it still answers false.
    if (!signal.aborted) reportFailure("address search", error);
    return false;
  }
}
