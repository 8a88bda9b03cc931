/*
 * Invents the data of an energy utility on Long Island: customers as points, and for each postal
 * area the polygons on energy, satisfaction, programmes and calls. Customers are stored for two
 * projects, the polygons for one. The figures follow gradients over the map, so that neighbouring
 * areas look alike, with random noise on top. The order of groups and of the lists of rows is part
 * of the data, since sublayers are numbered by position.
 */
import { billingProgrammes, collections, layerPath, recommendations } from "../../../contract/map-services";
import { times } from "../../core/seeded-random";
import type { PostalArea } from "../baked";
import { pointLayers } from "../layers";
import { grade, gradient, point, round, row, type Tools } from "./tools";

/** The two projects share their postal areas, which are stored with this one. */
const analyses = 135;

/**
 * The share scales customers and counts, and the satisfaction part gives the sublayer and the
 * range of the index. The position matters as well: it picks the sublayers in groupAreas.
 */
const groups = [
  {
    id: 45,
    name: "Residential",
    share: 1,
    satisfaction: { type: "Residential", sublayer: 1, least: 110, most: 795 },
  },
  {
    id: 46,
    name: "Non-Residential",
    share: 0.3,
    satisfaction: { type: "Business", sublayer: 0, least: 205, most: 990 },
  },
];

/** As the utility writes them. */
const ownNames: Record<string, string> = {
  11934: "C Moriches",
  11746: "Dix Hills",
  11730: "E Islip",
  11770: "Fair Harbor",
};
/**
 * The utility's spelling goes first, and an area not listed keeps its usual city. All rows with a
 * city use this, so that they agree on the name.
 */
const cityOf = ({ zip, city }: PostalArea) => ownNames[zip] ?? city;
/**
 * These areas get 50 residential customers and not 3, so that they are well filled on the map.
 */
const isServedFirst = (area: PostalArea) =>
  area.zip in ownNames || /^(Bellport|Albertson|Garden City)$/.test(area.city);

const energyLevels = ["very low", "low", "medium", "high", "very high"];
const callTopics = ["Billing", "Outage", "Moving house", "Meter reading"];

function customers(t: Tools, areas: PostalArea[]) {
  // The numbers are rounded: an area served first has 50 residential and 15 other customers, any
  // other area 3 and 1.
  return groups.flatMap((group) =>
    areas.flatMap((area, i) =>
      times(Math.round(group.share * (isServedFirst(area) ? 50 : 3)), (n) => {
        // The position, name and address are drawn once, since the same customer appears in
        // several rows.
        const at = point(t.within(area));
        const [frN, add, city] = [t.firstName(), t.street(), cityOf(area)];
        const account = {
          acNo: `${group.id}-${area.zip}-${100 + n}`,
          frN,
          add,
          city,
          cusI: group.id,
          cusN: group.name,
          cre: t.int(520, 840),
          rplan: t.pick(["Standard", "Time of use", "Off-peak"]),
          ele: t.flag(0.5),
          dpay: t.flag(0.35),
          bbil: t.flag(0.25),
          wcuf: t.flag(0.7),
        };
        // Neighbours in the sorted list tend to share a segment: index 4 with a draw of 1 gives 1
        // + 5 % 5 = 1, the same as index 5 with a draw of 0.
        const located = {
          FIRSTNAME: frN,
          ADDRESS1: add,
          City: city,
          ZIP: area.zip,
          CUSTOMERGROUPNAME: group.name,
          SEGMENT_ID: 1 + ((i + t.int(0, 1)) % 5),
        };
        // The same account is stored for both projects. Of each group in an area, the first eight
        // customers also appear among the clusters.
        return [
          ...[126, analyses].map((projectId) =>
            row(pointLayers.utilityCustomers.name, projectId, account, at),
          ),
          ...(n < 8 ? [row(layerPath("clusterLocation"), analyses, located, at)] : []),
        ];
      }).flat(),
    ),
  );
}

function groupAreas(t: Tools, area: PostalArea) {
  return groups.flatMap(({ id, name, share, satisfaction }, i) => {
    // A value from 0 to 1 with fresh noise at each call. The second group has a higher frequency,
    // so its map does not repeat the first one's.
    const level = (frequency: number) =>
      Math.max(0, Math.min(1, gradient(area.at, frequency + i * 3) + t.between(-0.2, 0.2)));
    const energy = {
      LEVEL_ALL: grade(energyLevels, level(8)),
      ZIP: area.zip,
      CITY: cityOf(area),
      CUSTOMERGROUPID: id,
    };
    // Spreads the level over the group's range: 0.5 for residential gives 110 + 342.5, rounded to
    // 453. The status follows from the index, here (453 - 100) / 750 = 0.47, which is "Medium".
    const index = Math.round(satisfaction.least + level(11) * (satisfaction.most - satisfaction.least));
    const survey = {
      OVERALLCSI: index,
      CSISTATUS: grade(["Low", "Medium", "High"], (index - 100) / 750),
      CSITYPE: satisfaction.type,
      ZIPCODE: area.zip,
    };
    const ofGroup = { ZIP: area.zip, CUSTOMERGROUPNAME: name };
    // Later names get smaller counts, as the divisor grows from 1 over 1.5 to 2, and the smaller
    // share of the second group lowers its counts too.
    const counts = (names: string[]) =>
      Object.fromEntries(
        names.map((field, n) => [
          field,
          Math.round((share * t.int(60, 900) * (0.3 + level(6))) / (1 + n / 2)),
        ]),
      );
    // Both groups write to the same layers on sublayers of their own. In dotDensity each list
    // takes two: the programmes 0 and 1, the recommendations 2 and 3, the collections 4 and 5.
    const layers = [
      [layerPath("energyAreas"), energy],
      [layerPath("customerAreas"), energy],
      [layerPath("satisfaction", satisfaction.sublayer), survey],
      [layerPath("clusterLocation", 1 + i), ofGroup],
      ...[billingProgrammes, recommendations, collections].map(
        (names, n) => [layerPath("dotDensity", n * 2 + i), { ...ofGroup, ...counts(names) }] as const,
      ),
    ] as const;
    return layers.map(([layer, attributes]) => row(layer, analyses, attributes, area.geometry));
  });
}

function calls(t: Tools, { zip: ZIP, at, geometry }: PostalArea) {
  const topics = callTopics.map((TOPIC) => ({
    TOPIC,
    CNT: Math.round(t.int(40, 620) * (0.15 + gradient(at, 7))),
  }));
  // Added up from the topics, so that the total always matches the related rows beneath it.
  const all = topics.reduce((sum, { CNT }) => sum + CNT, 0);
  const long = Math.round(all * t.between(0.05, 0.3));
  // Stands for the area's thousands of customers and is shared by both rates: 900 calls at 6
  // thousand give 150.
  const thousands = t.between(4, 12);
  // The position in this list becomes the sublayer, so the four entries must keep their order.
  return [
    { ZIP, CALLS: long },
    { ZIP, CALLS: all, "relationships/0": topics },
    { ZIP, CNT: all, CNT1000PLE: round(all / thousands, 1) },
    { ZIP, CNT: long, LONGCNT1000PLE: round(long / thousands, 1) },
  ].map((attributes, sublayer) => row(layerPath("customerCalls", sublayer), analyses, attributes, geometry));
}

export function utility(t: Tools) {
  // Sorted by the name that is shown. toSorted makes a new list and leaves the shared areas as
  // they were.
  const areas = t.areas.longIsland.toSorted((a, b) => cityOf(a).localeCompare(cityOf(b)));
  // The pages' fixed view ends before the island's eastern tip.
  const served = areas.filter(({ at: [lon] }) => lon < -72.5);
  // Customers are limited to the areas in view, while the polygons cover the whole island.
  return [...customers(t, served), ...areas.flatMap((area) => [...groupAreas(t, area), ...calls(t, area)])];
}
