/*
 * Chooses the land and towns worth drawing, gives each town the map level at which it first
 * appears, and writes the list of places for searching. Land and towns are computed on import, and
 * the levels are set on the town objects themselves, so importers see them finished. The order of
 * the towns, largest first, decides who gets a place on the map.
 */
import { isDetailed, measure, rounded, toMercator } from "./geometry.mjs";
import { allTowns, landPolygons, postalCodes, writeZipped } from "./sources.mjs";

/** Small waters and islands come as bare triangles: they are left out. */
const isWorthDrawing = (ring) =>
  ring.length > 500 || (ring.length >= 10 && measure(ring).km2 > (isDetailed(ring[0]) ? 0.3 : 40));

/**
 * The test applies to the outer ring first, then to every ring of the polygon, so small lakes go
 * as well.
 */
export const land = landPolygons
  .filter(([outer]) => isWorthDrawing(outer))
  .map((rings) => rings.filter(isWorthDrawing));

export const towns = allTowns
  .filter((town) => isDetailed(town.loc.coordinates) || town.population >= 15000)
  .sort((a, b) => b.population - a.population)
  .map((town) => ({ ...town, at: town.loc.coordinates }));

/**
 * Fewest inhabitants for a town at each level; from level 8 on there is no minimum.
 */
const leastPopulation = { 3: 2.5e6, 4: 6e5, 5: 1.5e5, 6: 4e4, 7: 1e4 };
const lastLevel = 13;

/** A town gets the first level at which no larger one stands within 60 pixels of it. */
for (let level = 3; level <= lastLevel; level++) {
  const cells = new Map();
  // Positions count in units of 60 pixels on a world of 256 pixels doubled per level. At level 3
  // that is 2048 pixels, or about 34 units.
  const position = (town) => toMercator(town.at).map((share) => (share * 256 * 2 ** level) / 60);
  const occupy = ([x, y]) =>
    cells.set(`${x | 0},${y | 0}`, [...(cells.get(`${x | 0},${y | 0}`) ?? []), [x, y]]);
  // Anything nearer than one unit must stand in the nine cells around. Height counts 1.7 times, so
  // towns above each other need only about 35 pixels.
  const isFree = ([x, y]) =>
    [-1, 0, 1]
      .flatMap((i) => [-1, 0, 1].flatMap((j) => cells.get(`${(x | 0) + i},${(y | 0) + j}`) ?? []))
      .every(([a, b]) => Math.hypot(a - x, (b - y) * 1.7) >= 1);
  // Towns from earlier levels stay visible, so they take their places before new ones are tried.
  for (const town of towns) if (town.level) occupy(position(town));
  for (const town of towns) {
    if (town.level || town.population < (leastPopulation[level] ?? 0)) continue;
    // The last level takes every town still left, crowded or not, so none ends without a level.
    if (level < lastLevel && !isFree(position(town))) continue;
    town.level = level;
    occupy(position(town));
  }
}

/**
 * Latitudes span 18000 hundredths, less than the factor of 20000, so two cells never share a key.
 * The point -73.5, 40.5 gives -7350 * 20000 + 4050.
 */
const cellKey = (x, y) => Math.floor(x * 100) * 20000 + Math.floor(y * 100);

/** The cells of a hundredth of a degree through which a shore runs. */
function shoreCells() {
  const cells = new Set();
  for (const ring of land.flat())
    for (let i = 1; i < ring.length; i++) {
      const [[x, y], [toX, toY]] = [ring[i - 1], ring[i]];
      // Steps of at most 0.004 degrees are less than half a cell, so a long straight shore leaves
      // no gaps.
      const steps = Math.ceil(Math.hypot(toX - x, toY - y) / 0.004);
      for (let step = 0; step < steps; step++)
        cells.add(cellKey(x + ((toX - x) * step) / steps, y + ((toY - y) * step) / steps));
    }
  return cells;
}

/** How many hundredths of a degree around a point are surely free of shores, up to 15. */
function clearance(shore, [x, y]) {
  // Searches square rings outwards. The point may lie anywhere in its own cell, so a shore met at
  // reach 5 proves only 4.
  for (let reach = 0; reach <= 15; reach++)
    for (let along = -reach; along <= reach; along++)
      for (const [i, j] of [
        [along, reach],
        [along, -reach],
        [reach, along],
        [-reach, along],
      ])
        if (shore.has(cellKey(x + i / 100, y + j / 100))) return Math.max(0, reach - 1);
  return 15;
}

/**
 * Columns are name, state, country, longitude, latitude, population and clearance. Postal codes
 * have zeros for the last two and add their city.
 */
export function bakePlaces() {
  const shore = shoreCells();
  const rows = [
    ...towns.map(({ name, country, adminCode, at, population }) => {
      const state = country === "US" ? adminCode : "";
      return [name, state, country, ...rounded(at, 4), population, clearance(shore, at)];
    }),
    ...postalCodes.map(({ zip, state, at, city }) => [zip, state, "US", ...at, 0, 0, city]),
  ];
  writeZipped("places.tsv.gz", rows.map((row) => row.join("\t")).join("\n"));
}
