/*
 * Holds what the demo generators share: small builders for rows and points, smooth and graded
 * values, tests for places, and the random tools made by demoTools. Generators choose towns with a
 * filter such as inBox, scatter points around them with near or inside an area with within, and
 * wrap the result in a row. The random tools share one generator, so the order of calls decides
 * the values.
 */
import type { Attributes, Geometry } from "../../../contract/map-services";
import { seededRandom } from "../../core/seeded-random";
import type { Area, Areas, Place, Position } from "../baked";
import type { NewRow } from "../queries";

type Box = [west: number, south: number, east: number, north: number];

/**
 * Shifts the decimals, rounds and shifts back: 3.14159 with 2 places becomes 314 and then 3.14.
 * Zero places give a whole number.
 */
export const round = (value: number, places = 2) => Math.round(value * 10 ** places) / 10 ** places;

/**
 * Five decimals are about a metre, enough for a map, and keep the stored geometry short.
 */
export const point = ([lon, lat]: Position): Geometry => ({
  type: "Point",
  coordinates: [round(lon, 5), round(lat, 5)],
});

export const row = (
  layer: string,
  projectId: number,
  attributes: Attributes,
  geometry?: Geometry,
  time?: Date,
): NewRow => ({
  layer,
  projectId,
  attributes,
  geometry,
  time,
});

/** From 0 to 1, and alike for neighbours: areas form regions and not a checkerboard. */
export const gradient = ([lon, lat]: Position, frequency: number) =>
  0.5 + (Math.sin(lon * frequency) + Math.cos(lat * frequency * 1.7)) / 4;

/** The entry at a share from 0 to 1 of a list. */
export const grade = <T>(steps: readonly T[], share: number) =>
  steps[Math.max(0, Math.min(steps.length - 1, Math.floor(share * steps.length)))] as T;

/**
 * Follows a ray from the point eastwards and turns the answer round at each edge it crosses; an
 * odd number of crossings means inside. Holes need no care of their own, since their rings add a
 * second crossing. Rings must end on their first point, as only neighbouring points are joined.
 */
export function contains({ coordinates }: Area, [x, y]: Position): boolean {
  let isInside = false;
  for (const ring of coordinates.flat())
    for (let i = 1; i < ring.length; i++) {
      const [[fromX, fromY], [toX, toY]] = [ring[i - 1], ring[i]] as [Position, Position];
      // The first test asks whether the edge has one end above the point and one not. It skips
      // level edges, so the division never meets a zero, and counts a corner shared by two edges
      // once.
      if (fromY > y !== toY > y && x < fromX + ((y - fromY) * (toX - fromX)) / (toY - fromY))
        isInside = !isInside;
    }
  return isInside;
}

const firstNames =
  "Alma Boris Carmen Dev Edith Farid Gwen Hugo Iris Jamal Kirsten Luis Maya Niall Opal Pedro Rosa Seth Tara Victor".split(
    " ",
  );
const lastNames =
  "Acosta Barlow Chen Dawson Ellis Flores Grant Hale Iqbal Joyner Keane Lowell Marsh Nolan O'Hara Pryce Reyes Shaw Tate Webb".split(
    " ",
  );
const streets =
  "Oak Street,Maple Avenue,Church Road,Mill Lane,Park Drive,Station Road,Cedar Court,High Street".split(",");

/** What the invented rows are made with: one seed, and real places. */
export function demoTools(places: Place[], areas: Areas) {
  // The fixed seed gives the same sequence at each run, as long as the calls keep their order.
  const random = seededRandom(1407);
  // Entries without a usable clearance go too: a missing column is read as NaN, and NaN > 0 is
  // false.
  const inland = places.filter(({ clearance }) => clearance > 0);
  const between = (least: number, most: number) => least + random.next() * (most - least);
  return {
    ...random,
    areas,
    between,
    // Gives 1 or 0 and not a boolean, so that it can be stored as an attribute and still serve as
    // a condition.
    flag: (chance: number) => Number(random.next() < chance),
    /** Mostly the first ones. */
    pickEarly: <T>(items: readonly T[]) => grade(items, random.next() ** 2.5),
    firstName: () => random.pick(firstNames),
    lastName: () => random.pick(lastNames),
    street: () => `${random.int(2, 480)} ${random.pick(streets)}`,
    dayBetween: (from: string, to: Date | string) =>
      new Date(between(Date.parse(from), new Date(to).getTime())),
    /** The largest towns that do not lie right on a shore. */
    towns(count: number, isWanted: (town: Place) => boolean) {
      // Relies on the places being sorted by size. push returns the new length, so the loop stops
      // at the wanted count, which must be at least 1; with too few matches the list is shorter.
      const found: Place[] = [];
      for (const town of inland) if (isWanted(town) && found.push(town) === count) break;
      return found;
    },
    /** On land around a town, and denser towards its centre. */
    near({ at: [lon, lat], clearance, population }: Place): Position {
      // A larger town spreads wider, but never past its clearance: 810,000 people give 0.012 + 0.1
      // = 0.112 degrees, cut to 0.05 if a shore is that near. A power of 0.5 would fill the circle
      // evenly; 0.7 draws the points inwards.
      const distance = Math.min(clearance, 0.012 + Math.sqrt(population) / 9000) * random.next() ** 0.7;
      const angle = between(0, 2 * Math.PI);
      return [lon + Math.cos(angle) * distance, lat + Math.sin(angle) * distance];
    },
    // Tries random points in a small box around the centre until one lies in the area, as its
    // outline may be narrow or ragged.
    within({ at, geometry }: { at: Position; geometry: Area }): Position {
      for (let tries = 0; tries < 50; tries++) {
        const found: Position = [at[0] + between(-0.03, 0.03), at[1] + between(-0.025, 0.025)];
        if (contains(geometry, found)) return found;
      }
      // After 50 misses the area's own point is taken, so the loop always ends.
      return at;
    },
  };
}

export type Tools = ReturnType<typeof demoTools>;

/**
 * Without a country, places of any country pass. The borders themselves are outside.
 */
export const inBox =
  ([west, south, east, north]: Box, country?: string) =>
  ({ at, country: its }: Place) =>
    (!country || its === country) && at[0] > west && at[0] < east && at[1] > south && at[1] < north;

export const unitedStates = inBox([-125, 25.5, -67, 48.5], "US");
export const britain = inBox([-5, 50.3, 1.7, 55], "GB");
export const sweden = (town: Place) => town.country === "SE";
