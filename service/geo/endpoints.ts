/*
 * Answers the map's requests for points and for the lists of values that pages offer as filters. A
 * handler turns fields of the request body into filters, functions that yield SQL only once they
 * are given a layer, and passes them with that layer to `points` or `values`. Both build their
 * condition in `conditionOf`, so the project restricts either kind of answer, and both hand the
 * caller on to the query helpers. The result goes back under the property name that the contract
 * gives to that answer.
 */
import { and, inArray, type SQL, sql } from "drizzle-orm";
import type { MapOperations } from "../../contract/geo";
import { layerPath } from "../../contract/map-services";
import type { Call, HandlersOf } from "../requests/endpoints";
import { type Layer, pointLayers, servedLayers } from "./layers";
import { distinctValues, readRows } from "./queries";
import { column, dayValue } from "./where";

const { meters, topicCustomers, churnCustomers, utilityCustomers, leads, bookings, applicants } = pointLayers;

/**
 * Undefined means no restriction: `and` in `conditionOf` leaves such filters out. Several filters
 * must all hold.
 */
type Filter = (layer: Layer) => SQL | undefined;
type Request = Call<{ projectId: string }>;

/** "-1" is all. */
const is =
  (field: string, value: string): Filter =>
  (layer) => {
    // Tested before the type of the field, so "-1" lifts the filter for number fields too and is
    // not compared as a number.
    if (value === "-1") return undefined;
    if (layer.fields.get(field) === "text") return sql`${column(layer, field)} = ${value}`;
    // Up to nine digits fit a 32-bit integer. Anything else, such as "" or "1.5", matches no row
    // instead of entering the query as NaN or as a value that fits no whole number.
    return /^\d{1,9}$/.test(value) ? sql`${column(layer, field)} = ${Number(value)}` : sql`false`;
  };

/** Names may hold commas themselves, so the list is searched for the name and not split. */
const isAmong =
  (field: string, names: string): Filter =>
  (layer) =>
    ["-1", "All,"].includes(names)
      ? undefined
      : sql`strpos(${`,${names},`}, ',' || ${column(layer, field)} || ',') > 0`;

/**
 * SQL's `between` includes both ends, and matches nothing if `from` lies after `to`.
 */
const isBetween =
  (field: string, from: string, to: string): Filter =>
  (layer) =>
    sql`${column(layer, field)} between ${dayValue(from)} and ${dayValue(to)}`;

/** The project in the body only narrows what the caller may read anyway. */
function conditionOf({ body }: Request, layer: Layer, filters: Filter[]) {
  // "21" gives [21], while "" and "-1" give an empty list, which no row matches. Unlike in the
  // filters, "-1" does not mean all here.
  const projects = /^\d{1,9}$/.test(body.projectId) ? [Number(body.projectId)] : [];
  return and(inArray(column(layer, "PROJECTID"), projects), ...filters.map((filter) => filter(layer)));
}

async function points(call: Request, layer: Layer, ...filters: Filter[]) {
  const rows = await readRows(call.db, call.caller, layer, conditionOf(call, layer, filters));
  // Rows without a point are dropped, so the answer can be shorter than the rows read. The
  // coordinates are spread last and win over attributes called `lon` or `lat`; GeoJSON puts the
  // longitude first.
  return rows.flatMap(({ attributes, geometry }) =>
    geometry?.type === "Point"
      ? { ...attributes, lon: geometry.coordinates[0], lat: geometry.coordinates[1] }
      : [],
  );
}

/**
 * In `fields`, the key is the name in the answer and the value is the layer's field: { topic:
 * "TOPIC" } reads TOPIC and answers `topic`.
 */
const values = (call: Request, layer: Layer, fields: Record<string, string>, ...filters: Filter[]) =>
  distinctValues(call.db, call.caller, layer, fields, conditionOf(call, layer, filters)) as Promise<object[]>;

/**
 * A Map, so that a name from the body such as "constructor" finds nothing, as it would not in a
 * plain object.
 */
const media = new Map(
  (["twitter", "facebook"] as const).map((name) => [name as string, servedLayers.get(layerPath(name))]),
);

export const operations: HandlersOf<MapOperations> = {
  getWaterPointDetailsList: async (call) => ({
    waterPointsList: await points(call, meters, is("grN", call.body.groupName)),
  }),
  getBqPointDetailsList: async (call) => ({
    bqPointsList: await points(call, topicCustomers, is("topic", call.body.topicName)),
  }),
  getLoadProfileClusterPointDetailsList: async (call) => {
    const filters = [is("topic", call.body.topicName), isAmong("clu", call.body.cluster)];
    return { loadProfilePointList: await points(call, topicCustomers, ...filters) };
  },
  getChurnPointDetailsList: async (call) => ({
    churnPointsDetails: await points(call, churnCustomers, is("chLvl", call.body.churnLevel)),
  }),
  getDunmereDataPointDetailsList: async (call) => {
    // No city chosen means all of them, as it does for the postal areas beneath the points.
    const filters = [is("cusI", call.body.customerGroupName), isAmong("city", call.body.city || "-1")];
    return { dunmerePointDetails: await points(call, utilityCustomers, ...filters) };
  },
  getVerranoPointDetailsList: async (call) => {
    const { orderyear, devicename, leadtype, repfirm } = call.body;
    // `oryr` is a text field of `leads`, so the year is compared as text and the digits rule of
    // `is` does not apply to it.
    const filters = [
      is("oryr", orderyear),
      is("dev", devicename),
      is("lea", leadtype),
      is("repFirm", repfirm),
    ];
    return { verranoPointList: await points(call, leads, ...filters) };
  },
  getPalliskPointDetailsList: async (call) => {
    const { siteName, fromDate, toDate } = call.body;
    // For "All,Stoke, North,Bath," the searched text holds ",Stoke, North," and ",Bath,", so both
    // sites match, while ",Stoke Old," does not occur in it.
    const filters = [isAmong("siteName", siteName), isBetween("bookedOn", fromDate, toDate)];
    return { palliskPointsList: await points(call, bookings, ...filters) };
  },
  getFenmoorDataPointDetailsList: async (call) => {
    const filters = [isAmong("cjv", call.body.cjv), isAmong("cou", call.body.course)];
    return { fenmoorPointDetails: await points(call, applicants, ...filters) };
  },

  getGlimmraTopicList: async (call) => {
    // A medium that is not in the map gets an empty list, without a query.
    const posts = media.get(call.body.socialmediatype);
    return { glimmraTopicList: posts ? await values(call, posts, { topic: "TOPIC" }) : [] };
  },
  getWaterGroupNameList: async (call) => ({ waterGroupNameList: await values(call, meters, { grN: "grN" }) }),
  // The number comes along with the name because the points and the cities are filtered by `cusI`,
  // not by `cusN`.
  getDunmereCustomerGroupList: async (call) => ({
    dunmerePointDetails: await values(call, utilityCustomers, { cusN: "cusN", cusI: "cusI" }),
  }),
  // `cusI` is a number field, so an empty group gives no cities, and "-1" gives those of all
  // groups in the project.
  getDunmereCityList: async (call) => ({
    dunmerePointDetails: await values(
      call,
      utilityCustomers,
      { city: "city" },
      is("cusI", call.body.customerGroupName),
    ),
  }),
  getBqTopicList: async (call) => ({ bqTopicList: await values(call, topicCustomers, { topic: "topic" }) }),
  getChurnLevelList: async (call) => ({
    churnLevels: await values(call, churnCustomers, { chLvl: "chLvl" }),
  }),
  getOrderYearList: async (call) => ({ verranoPointList: await values(call, leads, { oryr: "oryr" }) }),
  getDeviceList: async (call) => ({ verranoPointList: await values(call, leads, { dev: "dev" }) }),
  getLeadTypeList: async (call) => ({ verranoPointList: await values(call, leads, { lea: "lea" }) }),
  // The firms are answered under `lea`, the same key as the lead types, though they are read from
  // `repFirm`.
  getRepFirmList: async (call) => ({ verranoPointList: await values(call, leads, { lea: "repFirm" }) }),
  // The topic comes from `topic` here, but from `topicName` in the list of points.
  getLoadProfileClusterList: async (call) => ({
    loadProfileClusterList: await values(call, topicCustomers, { clu: "clu" }, is("topic", call.body.topic)),
  }),
  getPalliskSiteNameList: async (call) => ({
    palliskSiteNameList: await values(call, bookings, { siteName: "siteName" }),
  }),
  getFenmoorCjvList: async (call) => ({
    fenmoorPointDetails: await values(call, applicants, { cjv: "cjv" }),
  }),
  getFenmoorCourseList: async (call) => ({
    fenmoorPointDetails: await values(call, applicants, { cou: "cou" }, isAmong("cjv", call.body.cjv)),
  }),
};
