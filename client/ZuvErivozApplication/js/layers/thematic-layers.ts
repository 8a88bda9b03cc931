/*
 * Builds the thematic layers of the map: energy use, satisfaction, dot densities, customer calls
 * and customer clusters. Each exported builder turns a user's choice into a list of sublayers,
 * each with a service path, a where clause and a renderer, and mostly a popup template, and hands
 * that list to `show`. `show` moves the view first and then adds the layer under the builder's id.
 * Choices select data in two ways: some only change the where clause, others also pick the
 * sublayer by its index, so the order of the lists here has to match the order of the sublayers in
 * the service.
 */
import {
  type Attributes,
  billingProgrammes,
  collections,
  layerPath,
  recommendations,
} from "../../../../contract/map-services";
import { palette } from "../../../parts/chart/palette";
import type { GeoPageContext } from "../page-context";
import type { PopupTemplate } from "../page-state";
import { literal } from "../where";
import { showExtent_Dunmere } from "./point-details";
import { addServiceLayer, type Sublayer } from "./service-layer";
import { dotDensity, fillsByBreaks, fillsByValue, markersByValue, outlines, titled } from "./symbols";
import { chart, fields } from "./templates";
import { energyColors } from "./zip-polygons";

/**
 * The common last step of the builders. `locksMap` keeps the user from moving the map while the
 * layer loads, so the extent set just before still holds when the data arrives.
 */
function show(page: GeoPageContext, id: string, sublayers: Sublayer[]) {
  page.view.show(showExtent_Dunmere);
  return addServiceLayer(page, { id, sublayers, locksMap: true });
}

/**
 * Shares its id with the non-thematic layer of `addFeatureLayerDunmere`. The page holds one layer
 * per id, so the two replace each other instead of stacking. An empty `groupId` selects the areas
 * of all groups.
 */
export const customerUsages = (page: GeoPageContext, groupId: string) =>
  show(page, "energyconsumtionLayerdunmere", [
    {
      path: layerPath("energyAreas"),
      where: groupId ? `CUSTOMERGROUPID=${groupId}` : "1=1",
      renderer: titled("Energy consumption", fillsByValue("LEVEL_ALL", energyColors)),
      template: { fields: fields(["LEVEL_ALL", "Energy Consumption:"], ["ZIP", "Zip:"]) },
    },
  ]);

/**
 * Sublayer 0 holds the business index; any other type reads sublayer 1. The five breaks and five
 * colours belong together by position, so a new break needs a new colour at the same place.
 */
export const distributionStatus = (page: GeoPageContext, type: string, where: string) =>
  show(page, "csi", [
    {
      path: layerPath("satisfaction", type === "Business" ? 0 : 1),
      where,
      renderer: titled(
        "Customer satisfaction index",
        fillsByBreaks(
          "OVERALLCSI",
          [0, 300, 450, 600, 750],
          ["#c4553f", "#eba35c", "#f3e3a0", "#8cc0c9", "#1f7489"],
          0.9,
        ),
      ),
      template: {
        fields: fields(["CSISTATUS", "CSI Level:"], ["OVERALLCSI", "OVERALLCSI:"], ["ZIPCODE", "Zip:"]),
      },
    },
  ]);

/**
 * The position of a name is its sublayer offset, so reordering this list would show the wrong
 * group.
 */
const groupNames = ["Residential", "Non-Residential"];

/** Each group has its own sublayer. Any other name shows both, unfiltered. */
function ofGroup(name: string) {
  // "Residential" gives offset 0 and "Non-Residential" offset 1. A name that isn't listed, the
  // empty one included, gives -1 and so takes both offsets.
  const index = groupNames.indexOf(name);
  return index < 0
    ? { offsets: [0, 1], where: "1=1" }
    : { offsets: [index], where: `CUSTOMERGROUPNAME=${literal(name)}` };
}

/**
 * Returns a builder bound to one pair of neighbouring sublayers, the residential one first. With
 * `firstSublayer` 2, "Non-Residential" reads sublayer 2 + 1 = 3, and an unlisted name reads 2 and
 * 3. The same `counts` feed the dots and the popup's column chart, so both show the same
 * categories.
 */
const densities =
  (id: string, firstSublayer: number, counts: string[]) => (page: GeoPageContext, groupName: string) => {
    const { offsets, where } = ofGroup(groupName);
    const renderer = dotDensity(counts, 50);
    const template = { fields: fields("ZIP", "CUSTOMERGROUPNAME"), chart: chart("column", counts) };
    return show(
      page,
      id,
      offsets.map((offset) => ({
        path: layerPath("dotDensity", firstSublayer + offset),
        where,
        renderer,
        template,
      })),
    );
  };

/**
 * The first sublayers 0, 2 and 4 lie two apart because each theme takes one sublayer per customer
 * group.
 */
export const programDistribution = densities("programdistribution", 0, billingProgrammes);
export const programRecomandation = densities("programrecomandation", 2, recommendations);
export const collectionDistribution = densities("collectiondistribution", 4, collections);

const callsByTopic: PopupTemplate = {
  fields: fields(["ZIP", "ZipCode:"], ["CALLS", "No Of Calls:"]),
  chart: {
    type: "pie",
    title: "Count By Topic",
    // The topics come as a list of related rows within the area's attributes. An area without that
    // list gives an empty chart instead of an error.
    values: (attributes) =>
      ((attributes["relationships/0"] ?? []) as Attributes[]).map(({ TOPIC, CNT }) => [String(TOPIC), CNT]),
  },
};
const perThousand = (field: string) => ({
  fields: fields(["ZIP", "ZipCode:"], ["CNT", "NO of Calls:"], [field, "Calls per 1000 Customers:"]),
});

/**
 * `customerCalls` makes one break per colour, so the length of these lists also sets the number of
 * classes.
 */
const blues = ["#e3f0f3", "#b0d6de", "#6fb0c1", "#2f8599", "#0c4f60"];
const heat = ["#fff1c2", "#fdcf7c", "#f79a4b", "#e05a33", "#a3231d"];

/** In the order of the sublayers. */
const callViews: [choice: string, field: string, step: number, colors: string[], template: PopupTemplate][] =
  [
    ["Minutes", "CALLS", 70, blues, { fields: fields(["ZIP", "ZipCode:"], ["CALLS", "NO of Calls:"]) }],
    ["zipcode", "CALLS", 350, blues, callsByTopic],
    ["zipcodeHeatMap", "CNT1000PLE", 50, heat, perThousand("CNT1000PLE")],
    ["MinutesHeatMap", "LONGCNT1000PLE", 10, heat, perThousand("LONGCNT1000PLE")],
  ];

/** Without a choice it shows all calls. */
export function customerCalls(page: GeoPageContext, choice: string) {
  // The index in `callViews` is the sublayer number, which is why the list is walked whole and not
  // filtered first: filtering would renumber the entries.
  const sublayers = callViews.flatMap(([name, field, step, colors, template], sublayer) => {
    // Breaks are multiples of the step, starting at 0: "Minutes" with step 70 and five colours
    // gives 0, 70, 140, 210 and 280.
    const renderer = titled(
      field.includes("1000PLE") ? "Calls per 1,000 customers" : "Calls",
      fillsByBreaks(
        field,
        colors.map((_, i) => i * step),
        colors,
        0.9,
      ),
    );
    // An empty choice counts as "zipcode", which is sublayer 1. A choice that matches no entry
    // leaves the list empty, and `show` is still called with it.
    return name === (choice || "zipcode")
      ? { path: layerPath("customerCalls", sublayer), where: "1=1", renderer, template }
      : [];
  });
  return show(page, "customercall", sublayers);
}

/**
 * Segments count from 1 while the palette counts from 0, so segment 1 takes the first colour.
 */
const segmentColors = Object.fromEntries(palette.map((color, i) => [i + 1, color]));

export function clusterLocation(page: GeoPageContext, groupName: string) {
  const { offsets, where } = ofGroup(groupName);
  const customers = {
    path: layerPath("clusterLocation"),
    where,
    renderer: markersByValue("SEGMENT_ID", segmentColors, (segment) => `Cluster ${segment}`, 4.5),
    template: {
      fields: fields(
        ["FIRSTNAME", "FirstName"],
        ["ADDRESS1", "Address:"],
        ["City", "City:"],
        ["ZIP", "Zip:"],
        ["SEGMENT_ID", "ClusterNo:"],
      ),
    },
  };
  // The areas follow the customers' own sublayer 0, hence the 1 added to the offset: "Residential"
  // outlines sublayer 1, and an unlisted name outlines 1 and 2. They share the customers' where
  // clause.
  const areas = offsets.map((offset) => ({
    path: layerPath("clusterLocation", 1 + offset),
    where,
    renderer: outlines("#7d949b"),
  }));
  return show(page, "clusterlocation", [customers, ...areas]);
}
