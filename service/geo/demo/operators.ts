/*
 * Invents the work records of operators for two projects and the state polygons that sum them up.
 * The records are made first, because the totals and percentages of the polygons are added up from
 * them. Polygons and records are returned together, with the polygons in front.
 */
import { layerPath } from "../../../contract/map-services";
import { daysAgo } from "../../core/days";
import { times } from "../../core/seeded-random";
import { grade, point, round, row, type Tools } from "./tools";

const states = ["Texas", "Illinois", "Pennsylvania", "North Carolina", "Georgia", "Arizona"];
const operators = ["Ana Whitfield", "Ben O'Connor", "Chidi Eze", "Dolores Vega", "Emil Novak", "Fay Lindon"];
const clients = ["Harrow Mutual", "Pinewell Health", "Stroud Freight"];

/** The pages open on this month: so the records run on for a year, and each month begins with a busy day. */
export function operatorRecords(t: Tools) {
  // Goes by the list of states, so that the polygons keep its order whatever the order in the
  // data.
  const locations = states.flatMap((name) => t.areas.states.filter((state) => state.name === name));
  // The six largest towns of each state, found by its code and filed under its name, since the
  // records carry the name.
  const towns = new Map(locations.map(({ name, code }) => [name, t.towns(6, (town) => town.state === code)]));
  // From 366 days back (i = 0) over today (i = 366) to 366 days ahead (i = 732). Noon in UTC keeps
  // a record on its calendar day in zones up to almost twelve hours away.
  const days = times(733, (i) => new Date(daysAgo(366 - i).setUTCHours(12, 0, 0, 0)));
  let count = 0;
  const records = [110, 131].flatMap((projectId) =>
    days.flatMap((day) =>
      times(day.getUTCDate() === 1 ? 36 : 2, () => {
        // The power pulls the share towards 0, so the front of the list comes up more often: Texas
        // gets about 37 in 100 records, where an even spread would give 17.
        const LOCATION = grade(states, t.next() ** 1.8);
        const MANHOURS = round(t.between(60, 400));
        const attributes = {
          row_no: ++count,
          OPERATOR: t.pick(operators),
          CLIENTNAME: t.pick(clients),
          LOCATION,
          MANHOURS,
          UNITVOLUME: t.int(600, 4000),
          KEYSTROKES: t.int(3000, 12000),
          COST: round(MANHOURS * t.between(14, 19)),
        };
        return { projectId, attributes, at: t.near(t.pickEarly(towns.get(LOCATION) ?? [])), day };
      }),
    ),
  );
  // Adds up one field for a state over both projects, and rounds once at the end so that no
  // rounding errors pile up.
  const sum = (location: string, field: "UNITVOLUME" | "KEYSTROKES" | "MANHOURS" | "COST") =>
    Math.round(
      records.reduce(
        (total, { attributes }) => total + (attributes.LOCATION === location ? attributes[field] : 0),
        0,
      ),
    );
  // The state with the largest volume becomes 100 per cent and the others are measured against it:
  // 300,000 of 400,000 gives 75.
  const largest = Math.max(...states.map((name) => sum(name, "UNITVOLUME")));
  // Both pages show all locations, which are therefore stored once.
  const polygons = locations.map(({ name, geometry }) => {
    const totals = {
      UnitVolume: sum(name, "UNITVOLUME"),
      KeyStrokes: sum(name, "KEYSTROKES"),
      ManHours: sum(name, "MANHOURS"),
      Cost: sum(name, "COST"),
    };
    const VolumePercent = round((totals.UnitVolume / largest) * 100, 1);
    return row(
      layerPath("operatorLocations"),
      131,
      { LOCATION: name, "merge_polygon.Name": name, VolumePercent, ...totals },
      geometry,
    );
  });
  return [
    ...polygons,
    ...records.map(({ projectId, attributes, at, day }) =>
      row(layerPath("operatorRecords"), projectId, attributes, point(at), day),
    ),
  ];
}
