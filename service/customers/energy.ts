/*
 * Answers the requests of the energy profile page and of the cluster chart. Each handler first has
 * the project, brand or customer named in the body checked against the caller, and apart from the
 * season list, which is the same for everyone, it reads with the id that the check returns. The
 * loads and the search come from their own modules; here their results are put into the shape that
 * the contract asks for.
 */
import { asc, eq } from "drizzle-orm";
import type { customers } from "../../contract/customers";
import type { Db } from "../core/database";
import { parseDay, sentDay } from "../core/days";
import { notFound } from "../core/refusal";
import { rowWindow } from "../core/search";
import type { Handlers } from "../requests/endpoints";
import { ALL, claimedProject } from "../requests/scope";
import { projectGroup } from "../tables/clients";
import { energyCustomer } from "../tables/customers";
import { findEnergyCustomers } from "./energy-search";
import * as loads from "./loads";
import { brandFor, type Customer, customerFor } from "./scope";

/**
 * Sorted by id, so that the first brand, which the chart takes when none is chosen, is the same
 * each time.
 */
const brandsOf = (db: Db, projectId: number) =>
  db.select().from(projectGroup).where(eq(projectGroup.projectId, projectId)).orderBy(asc(projectGroup.id));

async function personalDetails(db: Db, who: Customer) {
  const [contract] = await db.select().from(energyCustomer).where(eq(energyCustomer.personId, who.id));
  // A customer without an energy contract has no profile, so the whole request for the details
  // ends here.
  if (!contract) throw notFound();
  // The keys are the labels sent to the page, and their order is the order of the rows.
  const details = {
    "Account Number": who.accountNumber,
    "First Name": who.firstName,
    "Last Name": who.lastName,
    Company: who.businessName,
    Email: who.email,
    Phone: who.homePhone,
    Address: [who.address1, who.city, who.state, who.zip].filter(Boolean).join(", "),
    "Meter IRN": contract.meterNumber,
    Group: contract.customerClass,
    "Plan Offer Type": contract.planType,
    Rate: contract.rate,
    "Cust Segment": who.segment,
    "PMI Score": contract.pmiScore,
    "Churn Level": contract.churnLevel,
    "Consumption Level": contract.consumptionLevel,
    "DW Status": contract.status,
  };
  return Object.entries(details).map(([columnName, value]) => ({
    columnName,
    columnValue: String(value ?? ""),
  }));
}

export const energyHandlers = {
  loadSeason: async ({ db, caller, body }) => {
    // The project itself is not needed. The call stays for its check of the caller.
    await claimedProject(db, caller, body);
    return { seasonList: loads.seasons };
  },
  loadCluster: async ({ db, caller, body }) => {
    const brand = await brandFor(db, caller, body.projectGroupId);
    return { clusterPoiSearchs: await loads.clustersOf(db, brand.id, body.season) };
  },
  getDates: async ({ db, caller, body }) => {
    const days = await loads.daysWithLoads(db, (await claimedProject(db, caller, body)).id);
    // The answer has four fixed fields: with fewer days the rest are empty text, and days after
    // the fourth are not sent.
    const [date1 = "", date2 = "", date3 = "", date4 = ""] = days.map(sentDay);
    return { dateResult: { date1, date2, date3, date4 } };
  },
  loadCustomerPoi: async ({ db, caller, body }) => {
    const { id } = await claimedProject(db, caller, body);
    // The window is taken out first, so that only real filters reach the search.
    const { startPage, endPage, ...filters } = body.customerSearch;
    return { poiSearchDetails: await findEnergyCustomers(db, id, filters, rowWindow(startPage, endPage)) };
  },
  getBqCustomerProfileDetails: async ({ db, caller, body }) => {
    const who = await customerFor(db, caller, body.poiId);
    const days = [body.dailyShapeDate1, body.dailyShapeDate2, body.dailyShapeDate3, body.dailyShapeDate4].map(
      parseDay,
    );
    // Days that could not be read are left out of the query only. The list itself keeps them,
    // since the answer needs one entry for each of the four places.
    const metered = await loads.loadsOnDays(
      db,
      who.id,
      days.filter((day) => day !== undefined),
    );
    return {
      personalDetails: await personalDetails(db, who),
      season: await loads.seasonalShapes(db, who.id),
      dailyLoadShape: days.map((day) => {
        // An unreadable day is undefined and matches no row, so it ends like a day without loads:
        // the id 0 and the record for no loads.
        const found = metered.find((row) => row.day === day);
        return { poiId: found ? who.id : 0, ...loads.hourlyRecord(found?.loads) };
      }),
    };
  },
  loadHistoricalAndPredictiveAnalysis: async ({ db, caller, body }) => {
    const { id } = await customerFor(db, caller, body.poiId);
    const days = await loads.loadsInMonth(db, id, body.year, body.month);
    return {
      historicalAnalysis: days.map((row) => ({ date: sentDay(row.day), ...loads.hourlyRecord(row.loads) })),
    };
  },
} satisfies Partial<Handlers<typeof customers>["restBqCustomerProfileWsUrl"]>;

/**
 * Typed in full, so a missing endpoint of the chart does not compile, while the handlers above
 * cover just a part of theirs.
 */
export const clusterHandlers: Handlers<typeof customers>["restChartWsUrl"] = {
  loadSeason: async ({ db, caller, body }) => {
    const { id } = await claimedProject(db, caller, body);
    return { season: loads.seasons, projectGroup: await brandsOf(db, id) };
  },
  loadClusters: async ({ db, caller, body }) => {
    const { id } = await claimedProject(db, caller, body);
    // A brand picked for "all" comes from the project already checked, so only one named in the
    // body goes through brandFor. A project without brands leaves this undefined and gets an empty
    // list.
    const brand =
      body.projectGroupId === ALL
        ? (await brandsOf(db, id))[0]
        : await brandFor(db, caller, body.projectGroupId);
    return { clusters: brand ? await loads.clusterLines(db, brand.id, body.season) : [] };
  },
};
