/**
 * Holds the plain geometry that the other baking modules share: building features, rounding,
 * projecting, measuring and clipping. Points are longitude before latitude, in degrees, and the
 * functions return new values instead of changing what they are given. Finding a country's largest
 * part combines several of them: its outer rings are unwrapped, measured and sorted by size.
 */
export const toFeature = (geometry, properties = {}) => ({ type: "Feature", geometry, properties });
export const toPoint = (coordinates, properties) => toFeature({ type: "Point", coordinates }, properties);
export const polygonsOf = ({ type, coordinates }) => (type === "Polygon" ? [coordinates] : coordinates);

export const rounded = (value, places) =>
  Array.isArray(value) ? value.map((inner) => rounded(inner, places)) : +value.toFixed(places);

export const isInBox = ([x, y], [west, south, east, north]) => x > west && x < east && y > south && y < north;

/** The United States and north-western Europe have more detail. */
export const isDetailed = (point) =>
  isInBox(point, [-125, 24, -66, 49.5]) || isInBox(point, [-11, 47, 20, 61]);

/** From 0 to 1 across and down the map. */
export const toMercator = ([x, y]) => [
  (x + 180) / 360,
  0.5 - Math.log(Math.tan(Math.PI / 4 + (y * Math.PI) / 360)) / 2 / Math.PI,
];

/** Size in square kilometres and centre of gravity. */
export function measure(ring) {
  let twice = 0;
  let x = 0;
  let y = 0;
  for (let i = 1; i < ring.length; i++) {
    const cross = ring[i - 1][0] * ring[i][1] - ring[i][0] * ring[i - 1][1];
    twice += cross;
    x += (ring[i - 1][0] + ring[i][0]) * cross;
    y += (ring[i - 1][1] + ring[i][1]) * cross;
  }
  // The shoelace sum is in square degrees. One degree is taken as 111 kilometres, squared 12321,
  // and narrowed by the cosine of the first point's latitude, but never below a tenth.
  const km2 = Math.abs(twice / 2) * 12321 * Math.max(0.1, Math.cos((ring[0][1] * Math.PI) / 180));
  // A ring without area divides by zero and gets NaN as its centre, so callers have to expect
  // that.
  return { km2, centre: [x / 3 / twice, y / 3 / twice] };
}

/** Rings that cross the date line are continued beyond it, or they would span the whole map. */
export function unwrapped(ring) {
  // A step of more than 180 degrees can only be a jump across the date line: 179 followed by -179
  // becomes 179 followed by 181.
  const crosses = ring.some(([x], i) => i > 0 && Math.abs(x - ring[i - 1][0]) > 180);
  return crosses ? ring.map(([x, y]) => [x < 0 ? x + 360 : x, y]) : ring;
}

/**
 * Gives undefined when no outer ring has more than three points.
 */
export const largestPart = (geometry) =>
  polygonsOf(geometry)
    .filter(([outer]) => outer?.length > 3)
    .map(([outer]) => measure(unwrapped(outer)))
    .sort((a, b) => b.km2 - a.km2)[0];

/** Sutherland-Hodgman. */
export function clipRing(whole, [west, south, east, north]) {
  // The ring is cut by one edge after the other, each working on what the last one left. A ring
  // wholly beyond one edge comes back empty.
  let ring = whole;
  for (const [axis, edge, sign] of [
    [0, west, 1],
    [0, east, -1],
    [1, south, 1],
    [1, north, -1],
  ]) {
    const isInside = (point) => (point[axis] - edge) * sign >= 0;
    const kept = [];
    for (const [i, from] of ring.entries()) {
      const to = ring[(i + 1) % ring.length];
      if (isInside(from)) kept.push(from);
      if (isInside(from) === isInside(to)) continue;
      // The two ends lie on different sides of the edge here, so the divisor is never zero.
      const share = (edge - from[axis]) / (to[axis] - from[axis]);
      kept.push([from[0] + share * (to[0] - from[0]), from[1] + share * (to[1] - from[1])]);
    }
    ring = kept;
  }
  return ring;
}
