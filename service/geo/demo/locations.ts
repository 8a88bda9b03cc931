/*
 * Invents facilities, offices, motor incidents and mortgage areas as map rows. The first three put
 * points around real towns. The mortgages start from the postal areas of Santa Monica, colour them
 * by a smooth gradient and lay zoning blocks over them that repeat the household figures of their
 * area.
 */
import { householdPrefix, layerPath } from "../../../contract/map-services";
import { daysAgo, utcDay } from "../../core/days";
import { times } from "../../core/seeded-random";
import type { Position, PostalArea } from "../baked";
import { britain, contains, gradient, inBox, point, round, row, type Tools, unitedStates } from "./tools";

export function facilities(t: Tools) {
  // The towns come largest first, and taking every second one thins them out without losing the
  // smaller ones: at most 60 become 30.
  const abroad = t
    .towns(60, (town) => /^(CA|MX|BR|GB|DE|FR|AU|JP|ZA)$/.test(town.country))
    .filter((_, i) => i % 2 === 0);
  return [...t.towns(40, unitedStates), ...abroad].map((town) =>
    row(
      layerPath("quillmarFacilities"),
      122,
      { CITY: town.name, STATE: town.state || town.country, STREET_ADD: t.street() },
      point(t.near(town)),
    ),
  );
}

export function offices(t: Tools) {
  // Leaves one town for a country. A later entry replaces an earlier one in a Map, so the list is
  // reversed to let the largest town win.
  const largest = new Map(
    t
      .towns(300, inBox([-130, -28, 160, 62]))
      .reverse()
      .map((town) => [town.country, town]),
  );
  // A key keeps the place of its first entry, so the countries stand in the order of their
  // smallest town in the list, and the cut at 48 follows that order.
  return [...largest.values()]
    .slice(0, 48)
    .map((town) =>
      row(
        layerPath("offices"),
        134,
        { Offices: `${town.name} office`, Address: `${t.street()}, ${town.name}` },
        point(t.near(town)),
      ),
    );
}

export function motorIncidents(t: Tools) {
  const towns = t.towns(110, britain);
  return times(140, () => {
    const town = t.pick(towns);
    // Drawn once, so that the total is never below the hire and the cost fits the days: 10 days at
    // 50 make 500.
    const hireDays = t.int(2, 28);
    const attributes = {
      Garage: `${t.lastName()} Motors, ${town.name}`,
      CHO: t.pick(["Ashdown Hire", "Brightway Cars", "Kerbside Rentals"]),
      Inspection: t.pick(["On site", "By photograph"]),
      Incident_D: utcDay(daysAgo(t.int(10, 700))),
      Hire_Days: hireDays,
      Total_Days: hireDays + t.int(0, 9),
      Hire_Cost: hireDays * t.int(35, 70),
      Labour_per: t.int(32, 58),
      Repair_Cos: t.int(350, 6200),
      Roadworthy: t.pick(["Yes", "No"]),
    };
    return row(layerPath("motorIncidents"), 133, attributes, point(t.near(town)));
  });
}

const zones = [
  ["R1", "Single-unit residential"],
  ["R3", "Medium-density residential"],
  ["NC", "Neighbourhood commercial"],
  ["OS", "Parks and open space"],
] as const;

/** A block turned as the streets there are, along the coast. */
const block = ([lon, lat]: Position, length: number, width: number) =>
  [
    [-1, -1],
    [1, -1],
    [1, 1],
    [-1, 1],
    [-1, -1],
  ].map(
    ([along = 0, across = 0]): Position => [
      round(lon + (along * length + across * width) * 0.85, 5),
      round(lat + (across * width - along * length) * 0.7, 5),
    ],
  );

/**
 * Lays up to seven blocks around the centre of a postal area. The household figures get a prefix,
 * as a joined table would have it, so a block can be asked for them without its area.
 */
function zoning(t: Tools, area: PostalArea, households: Record<string, number>) {
  const joined = Object.fromEntries(
    Object.entries(households).map(([name, value]) => [householdPrefix + name, value]),
  );
  return [
    [0, 0],
    [1, 0],
    [0, 1],
    [-1, 0],
    [0, -1],
    [1, 1],
    [-1, -1],
  ].flatMap(([along = 0, across = 0]) => {
    // The grid is turned by the same proportion as the blocks, 0.0042 to 0.0051 being 0.7 to 0.85.
    // In the blocks' own measure the centres lie 0.006 apart, and two blocks of the greatest
    // length take 0.0054, so a street stays free between them.
    const centre: Position = [area.at[0] + (along + across) * 0.0051, area.at[1] + (across - along) * 0.0042];
    const ring = block(centre, t.between(0.0014, 0.0027), t.between(0.001, 0.0022));
    // A block with a corner outside the area is dropped, and flatMap removes the empty list.
    if (!ring.every((corner) => contains(area.geometry, corner))) return [];
    const [ZONING, ZONEDESC] = t.pickEarly(zones);
    return row(
      layerPath("mortgage", 1),
      132,
      { ZONING, ZONEDESC, ZIPCODE: area.zip, ...joined },
      { type: "Polygon", coordinates: [ring] },
    );
  });
}

export function mortgages(t: Tools) {
  return t.areas.santaMonica.flatMap((area) => {
    // The high frequency is needed because the areas lie close together; a low one would give them
    // nearly the same wealth. At 0.5 a house is worth 1,000,000 and the income is 105,000.
    const wealth = gradient(area.at, 35);
    const households = {
      HouseholdsPerZipcode: t.int(4000, 19000),
      PersonsPerHousehold: round(t.between(1.6, 2.7)),
      AverageHouseValue: Math.round(400 + wealth * 1200) * 1000,
      IncomePerHousehold: Math.round(50 + wealth * 110) * 1000,
    };
    const place = { State: "CA", County: area.county, City: area.city, ZIPCODE: area.zip };
    return [
      row(layerPath("mortgage"), 132, { ...place, ...households }, area.geometry),
      ...zoning(t, area, households),
    ];
  });
}
