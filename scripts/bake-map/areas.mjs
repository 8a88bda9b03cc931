/*
 * Works out the shapes that can be shown as areas on the map and writes them to two zipped JSON
 * files, one with the American states and the postal areas of three regions, one with the
 * countries. A postal area is the Voronoi cell of its centre, cut by the land or, for Texas, by
 * the outline of the state. The sources are read when the modules load, so bakeAreas needs no
 * arguments; it builds the states first because the Texan postal areas need the outline of Texas.
 */
import { clipRing, isInBox, largestPart, polygonsOf, rounded, unwrapped } from "./geometry.mjs";
import { land } from "./places.mjs";
import { feature, library, postalCodes, readJson, usa, world, writeZipped } from "./sources.mjs";

const { Delaunay } = await library("d3-delaunay");
const { intersection } = await library("polyclip-ts");

const multiPolygon = (polygons, places) => ({ type: "MultiPolygon", coordinates: rounded(polygons, places) });
/**
 * Only outer rings are kept, so lakes inside a shape are filled. A ring left with fewer than three
 * points encloses nothing and is dropped.
 */
const clipped = (polygons, box) =>
  polygons.map(([outer]) => [clipRing(outer, box)]).filter(([ring]) => ring.length > 2);

function boxAround(ring) {
  const [xs, ys] = [ring.map(([x]) => x), ring.map(([, y]) => y)];
  // The margin of 0.01 degrees keeps the cut edges of the shape outside the cell, so they never
  // become part of the result's outline.
  return [Math.min(...xs) - 0.01, Math.min(...ys) - 0.01, Math.max(...xs) + 0.01, Math.max(...ys) + 0.01];
}

/** The cell around each postal centre, cut to the shape. Shapes are clipped first, or a continent takes minutes. */
function postalAreas(box, shape, isWanted) {
  const inBox = postalCodes.filter(({ at }) => isInBox(at, box));
  // Several codes can share one point, but a cell belongs to one site. The map keeps the last code
  // set for a point, so the list is reversed first to let the first code win.
  const sites = [...new Map(inBox.toReversed().map((code) => [String(code.at), code])).values()].reverse();
  // The cosine of the box's middle latitude makes a degree across as long as one up, or the cells
  // would be skewed. For Texas that is 31.25 degrees and a factor of about 0.855; it is divided
  // out again below.
  const squeeze = Math.cos(((box[1] + box[3]) * Math.PI) / 360);
  const triangles = Delaunay.from(sites.map(({ at: [x, y] }) => [x * squeeze, y]));
  const cells = triangles.voronoi([box[0] * squeeze, box[1], box[2] * squeeze, box[3]]);
  const near = clipped(shape, box);
  return sites.flatMap((site, i) => {
    // Unwanted sites took part in the diagram too, since they bound the cells of their wanted
    // neighbours; only now are they passed over.
    const cell = isWanted(site) && cells.cellPolygon(i)?.map(([x, y]) => [x / squeeze, y]);
    const parts = cell ? clipped(near, boxAround(cell)) : [];
    const area = parts.length > 0 ? intersection([cell], parts) : [];
    const { zip, city, county, at } = site;
    return area.length > 0 ? { zip, city, county, at, geometry: multiPolygon(area, 4) } : [];
  });
}

/** A country's point is where the maps centre on it. That of the United Kingdom lies among most of its people. */
function countries() {
  const renamed = { "United States of America": "United States" };
  const centres = { "United Kingdom": [-1.9, 52.25] };
  const coarse = readJson("world-atlas/countries-110m.json");
  const outlines = feature(coarse, coarse.objects.countries).features;
  return feature(world, world.objects.countries).features.flatMap(({ geometry, properties: { name } }) => {
    const centre = centres[name] ?? largestPart(geometry)?.centre;
    if (!centre || name === "Antarctica") return [];
    // Names are compared as the sources have them, before renaming. A country that the coarse map
    // lacks keeps its point and gets no geometry.
    const outline = outlines.find(({ properties }) => properties.name === name)?.geometry;
    const polygons = outline && polygonsOf(outline).map((rings) => rings.map(unwrapped));
    return {
      name: renamed[name] ?? name,
      at: rounded(centre, 3),
      geometry: polygons ? multiPolygon(polygons, 2) : null,
    };
  });
}

export function bakeAreas() {
  const states = feature(usa, usa.objects.states).features.map(({ properties: { name }, geometry }) => ({
    name,
    code: postalCodes.find(({ stateName }) => stateName === name)?.state ?? "",
    geometry: multiPolygon(polygonsOf(geometry), 3),
  }));
  const texas = states.find(({ name }) => name === "Texas").geometry.coordinates;
  const isOnLongIsland = ({ state, county }) => state === "NY" && /Nassau|Suffolk/.test(county);
  const isNearSantaMonica = ({ at }) => isInBox(at, [-118.55, 33.98, -118.39, 34.06]);
  const areas = {
    states,
    longIsland: postalAreas([-74.1, 40.5, -71.8, 41.3], land, isOnLongIsland),
    santaMonica: postalAreas([-118.7, 33.9, -118.25, 34.15], land, isNearSantaMonica),
    texas: postalAreas([-107, 25.5, -93, 37], texas, ({ state }) => state === "TX"),
  };
  writeZipped("areas.json.gz", JSON.stringify(areas));
  writeZipped("countries.json.gz", JSON.stringify(countries()));
}
