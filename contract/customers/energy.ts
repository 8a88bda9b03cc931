/*
 * Describes what the energy profile and cluster pages ask for and get back. On the profile side, a
 * customer search yields a `poiId`, with which the details and the history are then requested.
 * Both sides share one set of 24 load fields, so a change to it reaches the season, daily,
 * historical and cluster rows alike.
 */
import { type TNumber, Type } from "@sinclair/typebox";
import { endpoint, Id, list, Text } from "../endpoint";
import { context, someTexts, texts } from "../fields";

/**
 * Leaves out 0, so that the key type below cannot produce a `load0`.
 */
type Digit = 1 | 2 | 3 | 4 | 5 | 6 | 7 | 8 | 9;
/**
 * Adds up to 24 names: nine for 1 to 9, then 10, nine for 11 to 19, and five for 20 to 24.
 */
export type LoadKey = `load${Digit | 10 | `1${Digit}` | 20 | 21 | 22 | 23 | 24}`;
/**
 * Index 0 becomes `load1` and index 23 `load24`. The cast is needed because `Object.fromEntries`
 * forgets the exact keys; the compiler therefore does not notice when this length and `LoadKey`
 * drift apart, so change them together.
 */
const hourly = Object.fromEntries(
  Array.from({ length: 24 }, (_, i) => [`load${i + 1}`, Type.Number()]),
) as Record<LoadKey, TNumber>;

const choice = Type.Object({ id: Id, name: Type.String() });
const readsEnergy = { pages: ["customer-profile-details-Brelton"] } as const;
const readsClusters = { pages: ["cluster_details"] } as const;

/** A filter that is missing, empty or "-1" restricts nothing. */
export const energyFilters = someTexts(
  "planOfType",
  "custSegment",
  "dwStatus",
  "seasonCluster",
  "rateFrom",
  "rateTo",
  "pimScoreFrom",
  "pimScoreTo",
  "firstName",
  "lastName",
  "firstLastName",
  "accNo",
  "email",
  "group",
  "projectGoupId",
  "churnLevel",
  "consumptionLevel",
  "phone",
  "loadFactor",
  "customerName",
  "industry",
  "deviceName",
  "ipdSellIn",
);

/**
 * Spreading `.properties` puts the fields themselves into the request; spreading the schema would
 * add its keywords instead. The history bounds its month and year: month 0 or 13 does not fit the
 * schema.
 */
export const energy = {
  loadSeason: endpoint(readsEnergy, { projectId: Id }, { seasonList: list(choice) }),
  loadCluster: endpoint(
    readsEnergy,
    { projectGroupId: Id, season: Id },
    { clusterPoiSearchs: list(Type.Object({ clusterId: Id, clusterName: Type.String() })) },
  ),
  /** Days that have loads, as mm/dd/yyyy; empty where there are fewer than four. */
  getDates: endpoint(
    readsEnergy,
    { projectId: Id },
    { dateResult: texts("date1", "date2", "date3", "date4") },
  ),
  loadCustomerPoi: endpoint(
    readsEnergy,
    {
      ...context,
      customerSearch: Type.Object({
        ...someTexts("name", "userName", "customerGroup", "nameSearchFlag").properties,
        startPage: Id,
        endPage: Id,
        ...energyFilters.properties,
      }),
    },
    {
      poiSearchDetails: list(
        Type.Object({ poiId: Id, ...texts("accountNumber", "email", "firstName", "lastName").properties }),
      ),
    },
  ),
  getBqCustomerProfileDetails: endpoint(
    readsEnergy,
    {
      poiId: Id,
      ...texts("dailyShapeDate1", "dailyShapeDate2", "dailyShapeDate3", "dailyShapeDate4").properties,
      month: Id,
      year: Id,
    },
    {
      personalDetails: list(texts("columnName", "columnValue")),
      /** `cluster` is the season's id. */
      season: list(Type.Object({ cluster: Id, ...hourly })),
      /** One for each day that was asked; `poiId` 0 stands for a day without loads. */
      dailyLoadShape: list(Type.Object({ poiId: Id, ...hourly })),
    },
  ),
  loadHistoricalAndPredictiveAnalysis: endpoint(
    readsEnergy,
    {
      poiId: Id,
      month: Type.Integer({ minimum: 1, maximum: 12 }),
      year: Type.Integer({ minimum: 1900, maximum: 9999 }),
    },
    { historicalAnalysis: list(Type.Object({ date: Type.String(), ...hourly })) },
  ),
};

/**
 * Its `loadSeason` shares a name with the one in `energy` but answers with other fields, so the
 * two groups cannot be spread into one service. Three clusters, one of them with both kinds of
 * customers, come as four rows.
 */
export const clusters = {
  loadSeason: endpoint(
    readsClusters,
    { projectId: Id },
    { season: list(choice), projectGroup: list(choice) },
  ),
  /**
   * A cluster with both kinds of customers has two rows: residential first, then commercial and industrial. Group -1 is
   * the project's first.
   */
  loadClusters: endpoint(
    readsClusters,
    { projectId: Id, clientId: Id, season: Id, text: Text(10), projectGroupId: Id },
    {
      clusters: list(
        Type.Object({ cluster: Type.String(), percentage: Type.Number(), season: Id, ...hourly }),
      ),
    },
  ),
};
