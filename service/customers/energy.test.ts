/*
 * Tests the energy endpoints through a running service, from the customer search to profiles,
 * offered days and clusters. The setup adds three customers to project 208 and one to each of the
 * projects 114 and 147, whose editions show other name columns. The tests only read, so they share
 * this data. The values are chosen so that each expected result can be worked out by hand.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { single } from "../core/database";
import { project, projectGroup } from "../tables/clients";
import { clusterMember, customer, dailyLoad, energyCustomer, loadCluster } from "../tables/customers";
import { person } from "../tables/people";
import { type Person, startTestService, type TestService } from "../testing/service";

const root = "restBqCustomerProfileWsUrl";
/**
 * Gives each project a brand id of its own: 208 has brand 908.
 */
const brandOf = (projectId: number) => projectId + 700;
let service: TestService;
let admin: Person;
/**
 * Zeros until beforeAll has run. The table of test.each is built before that, so it can hold names
 * but not these ids.
 */
const ids = { Ada: 0, Ben: 0, Cy: 0 };

/**
 * The rates 0.08, 0.1 and 0.13 put Ben exactly on the bound that the search tests use. "Low" and
 * "Very Low" show that a level must match as a whole.
 */
const contracts = {
  Ada: {
    planType: "Fixed",
    rate: 0.08,
    pmiScore: 30,
    churnLevel: "Low",
    consumptionLevel: "High",
    loadFactor: 35,
    status: "On Flow",
    meterNumber: "M-1",
  },
  Ben: {
    planType: "Variable",
    rate: 0.1,
    pmiScore: 50,
    churnLevel: "Very Low",
    deviceName: "Smart Meter",
    source: "Web",
    isSellIn: true,
  },
  Cy: {
    planType: "Variable",
    rate: 0.13,
    pmiScore: 70,
    industry: "Oil & Gas",
    customerClass: "C&I" as const,
  },
};

async function addCustomer(projectId: number, name: keyof typeof contracts) {
  const { db } = service;
  const values = {
    clientId: 11,
    projectId,
    firstName: name,
    lastName: "Watt",
    email: `${name}@w.example`,
    homePhone: name === "Cy" ? "555-0101" : "",
  };
  const { id: personId } = single(await db.insert(person).values(values).returning());
  await db.insert(customer).values({ personId, accountNumber: name, businessName: `${name} Ltd` });
  await db
    .insert(energyCustomer)
    .values({ personId, projectGroupId: brandOf(projectId), ...contracts[name] });
  return personId;
}

beforeAll(async () => {
  service = await startTestService();
  admin = await service.as("admin");
  const { db } = service;
  for (const id of [208, 114, 147]) {
    // Another organisation of the demo may have the id: in this copy, the project changes hands.
    const values = { id, clientId: 11, name: `Energy ${id}` };
    await db.insert(project).values(values).onConflictDoUpdate({ target: project.id, set: values });
    await db.insert(projectGroup).values({ id: brandOf(id), projectId: id, name: "Brand", htmlName: "" });
  }
  // One after the other, because the search sorts by person id and the expected names stand in
  // this order.
  for (const name of ["Ada", "Ben", "Cy"] as const) ids[name] = await addCustomer(208, name);
  for (const id of [114, 147]) await addCustomer(id, "Ben");
  // Hour h carries factor × h, so load1 shows the factor itself and load24 is 24 times as much.
  const day = (personId: number, day: string, factor: number) => ({
    personId,
    day,
    loads: Array.from({ length: 24 }, (_, i) => factor * (i + 1)),
  });
  await db
    .insert(dailyLoad)
    .values([
      day(ids.Ada, "2023-12-31", 1),
      day(ids.Ada, "2024-02-29", 2),
      day(ids.Ada, "2024-07-01", 5),
      day(ids.Ben, "2024-01-10", 7),
      day(ids.Cy, "2024-01-11", 9),
    ]);
  const cluster = async (name: string) =>
    single(
      await db
        .insert(loadCluster)
        .values({ projectGroupId: brandOf(208), name })
        .returning(),
    ).id;
  const [mixed, alone] = [await cluster("Mixed"), await cluster("Alone")];
  // In season 1, Ada and Cy share a cluster and Ben has one to himself. Ada is in another cluster
  // in season 3, so a mix-up of the seasons would show.
  await db.insert(clusterMember).values([
    { personId: ids.Ada, season: 1, clusterId: mixed },
    { personId: ids.Cy, season: 1, clusterId: mixed },
    { personId: ids.Ben, season: 1, clusterId: alone },
    { personId: ids.Ada, season: 3, clusterId: alone },
  ]);
});
afterAll(() => service.close());

/**
 * The filters are spread last, so a test can replace the project's brand or the window.
 */
const search = (filters: object, projectId = 208) =>
  admin.call(root, "loadCustomerPoi", {
    clientId: 11,
    userId: 105,
    projectId,
    customerSearch: { startPage: "1", endPage: "30", projectGoupId: String(brandOf(projectId)), ...filters },
  });

test.each([
  [{ planOfType: "-1", churnLevel: "", ipdSellIn: "NULL", projectGoupId: "" }, "Ada Ben Cy"],
  [{ projectGoupId: "31" }, ""],
  [{ planOfType: "Variable" }, "Ben Cy"],
  [{ rateFrom: "0.1" }, "Ben Cy"],
  [{ rateFrom: "0.0", rateTo: "0.1" }, "Ada Ben"],
  [{ pimScoreFrom: "40", pimScoreTo: "60" }, "Ben"],
  [{ churnLevel: "Low" }, "Ada"],
  [{ consumptionLevel: "High" }, "Ada"],
  [{ loadFactor: "35%" }, "Ada"],
  [{ industry: "Oil & Gas" }, "Cy"],
  [{ customerName: "ben wa" }, "Ben"],
  [{ email: "CY@" }, "Cy"],
  [{ phone: "5550101" }, "Cy"],
  [{ deviceName: "meter" }, "Ben"],
  [{ ipdSellIn: "1" }, "Ben"],
  [{ seasonCluster: "3" }, "Ada"],
  [{ dwStatus: "On Flow", accNo: "m-1" }, "Ada"],
  [{ group: "C&I" }, "Cy"],
  [{ custSegment: "Deal Chaser" }, ""],
])("the filters %j find %j", async (filters, names) => {
  // A refused search has no details and gives undefined here, which differs from the empty text
  // expected when nobody is found.
  expect((await search(filters)).poiSearchDetails?.map((row) => row.firstName).join(" ")).toBe(names);
});

test("a bound that is no number is refused", async () => {
  // The first value is not made of digits, and the second has eleven of them where nine are
  // allowed.
  for (const filters of [{ rateFrom: "NaN" }, { projectGoupId: "99999999999" }])
    expect((await search(filters)).responseCode).toBe(400);
});

test("two editions get other values in the name columns", async () => {
  expect((await search({}, 114)).poiSearchDetails).toMatchObject([
    { firstName: "Ben Ltd", lastName: "Ben Watt" },
  ]);
  expect((await search({}, 147)).poiSearchDetails).toMatchObject([
    { firstName: "Web", lastName: "Smart Meter" },
  ]);
});

test("a profile has each asked day in its place, and the mean of each season", async () => {
  const { dailyLoadShape, season } = await admin.call(root, "getBqCustomerProfileDetails", {
    poiId: ids.Ada,
    dailyShapeDate1: "01/10/2024",
    dailyShapeDate2: "07/01/2024",
    dailyShapeDate3: "02/30/2024",
    dailyShapeDate4: "12/31/2023",
    month: "8",
    year: "2013",
  });
  // Only Ben has loads on January 10, and February 30 does not exist. Both leave an empty place
  // with the id 0, so the other days keep their positions.
  expect(dailyLoadShape).toMatchObject([
    { poiId: 0 },
    { poiId: ids.Ada, load1: 5, load24: 120 },
    { poiId: 0 },
    { poiId: ids.Ada, load1: 1 },
  ]);
  // December 31 and February 29 both count as season 1: (1 + 2) / 2 = 1.5 for the first hour and
  // (24 + 48) / 2 = 36 for the last. Season 3 has only the day with factor 5.
  expect(season).toMatchObject([
    { cluster: 1, load1: 1.5, load24: 36 },
    { cluster: 3, load1: 5 },
  ]);
  const month = await admin.call(root, "loadHistoricalAndPredictiveAnalysis", {
    poiId: ids.Ada,
    month: 2,
    year: 2024,
  });
  // The month counts from 1, and the leap day belongs to it. The second hour is 2 × 2 = 4.
  expect(month.historicalAnalysis).toMatchObject([{ date: "02/29/2024", load2: 4 }]);
});

test("the offered days have loads in this project", async () => {
  const days = async (projectId: number) =>
    Object.values((await admin.call(root, "getDates", { projectId })).dateResult ?? {});
  // Five days have loads but only four are offered: the latest ones, the oldest of them first.
  // December 31 drops out.
  expect(await days(208)).toEqual(["01/10/2024", "01/11/2024", "02/29/2024", "07/01/2024"]);
  expect(await days(114)).toEqual(["", "", "", ""]);
});

test("clusters are computed from their members' loads of the season, and closed to other organisations", async () => {
  const body = { projectId: 208, clientId: 11, season: 1, text: "c", projectGroupId: brandOf(208) };
  // There is a line for each member, not for each cluster. Mixed holds two of the three members,
  // so both of its lines say 66.7, with Ada's mean of 1.5 and Cy's 9.
  expect((await admin.call("restChartWsUrl", "loadClusters", body)).clusters).toMatchObject([
    { cluster: "Mixed", percentage: 66.7, season: 1, load1: 1.5 },
    { cluster: "Mixed", percentage: 66.7, load1: 9 },
    { cluster: "Alone", percentage: 33.3, load2: 14 },
  ]);
  expect((await admin.call("restChartWsUrl", "loadClusters", { ...body, season: 3 })).clusters).toMatchObject(
    [{ cluster: "Alone", percentage: 100, load1: 5 }],
  );
  const ofBrand = (projectGroupId: number) =>
    admin.call("restChartWsUrl", "loadClusters", { ...body, projectGroupId });
  // The value -1 stands for all brands, and the chart then takes the project's first one.
  expect(await ofBrand(-1), "the first brand").toEqual(await ofBrand(brandOf(208)));
  const other = await service.as("admin.k");
  // The first call names project 23 of client 12 but keeps brand 908, which belongs to project
  // 208. The second goes to the endpoint that looks up the brand alone.
  expect(
    (await other.call("restChartWsUrl", "loadClusters", { ...body, projectId: 23, clientId: 12 }))
      .responseCode,
  ).toBe(404);
  expect((await other.call(root, "loadCluster", body)).responseCode).toBe(404);
});
