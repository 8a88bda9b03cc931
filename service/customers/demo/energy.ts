/*
 * Invents energy contracts and hourly loads for demo customers. A load curve is the shape of a
 * cluster plus a seasonal extra, scaled by the customer's size and roughened by chance in
 * meteredWeek. addEnergy stores the clusters first to get their ids, collects the customers' rows
 * in three lists, and inserts those at the end.
 */
import type { Db } from "../../core/database";
import { utcDay } from "../../core/days";
import { type Random, times } from "../../core/seeded-random";
import { clusterMember, dailyLoad, energyCustomer, loadCluster } from "../../tables/customers";
import type { DemoCustomer } from "./customers";
import { digits, insertAll } from "./tools";

/**
 * A bell curve over the hours: 1 at its centre, about 0.37 one width away. It does not wrap at
 * midnight, so Night Load sets a second centre at 25 to rise again towards hour 24.
 */
const peak = (at: number, width: number) => (hour: number) => Math.exp(-(((hour - at) / width) ** 2));
const clusters = [
  { name: "Evening Peak", shape: (hour: number) => 0.3 + 1.3 * peak(20, 2.6)(hour) },
  {
    name: "Morning and Evening",
    shape: (hour: number) => 0.3 + peak(8, 1.6)(hour) + 0.9 * peak(19, 2)(hour),
  },
  { name: "Daytime", shape: (hour: number) => 0.35 + 1.4 * peak(13, 4.2)(hour) },
  { name: "Night Load", shape: (hour: number) => 0.45 + 1.1 * peak(3, 2.8)(hour) + 0.7 * peak(25, 2)(hour) },
];
/** The month of each season's metered week, and what heating or cooling adds. */
const seasons = [
  { month: 0, extra: (hour: number) => 0.25 + 0.45 * peak(7, 2.5)(hour) },
  { month: 3, extra: () => 0 },
  { month: 6, extra: (hour: number) => 0.8 * peak(16, 3.5)(hour) },
  { month: 9, extra: (hour: number) => 0.1 + 0.15 * peak(20, 3)(hour) },
];
const levels = ["Very Low", "Low", "Medium", "High", "Very High"];
const industries = [
  "Restaurant",
  "Retail Store",
  "Oil & Gas",
  "Manufacturing",
  "Hotels & Motels",
  "Commercial Office",
  "Data Center",
];

/**
 * Churn ranks 1 to 10 become five levels in pairs, so 3 and 4 are Low; a bare customer has no rank
 * and gets undefined. Size 1.0 gives (1.0 - 0.6) / 0.25 = 1.6, hence Low, and the cap of 4 keeps
 * large businesses at Very High.
 */
function contract(random: Random, { id, record }: DemoCustomer, size: number) {
  const isBusiness = Boolean(record.businessName);
  return {
    personId: id,
    customerClass: isBusiness ? ("C&I" as const) : ("Residential" as const),
    meterNumber: `M${digits(random, 8)}`,
    planType: random.pick(["Variable", "Fixed"]),
    rate: random.int(65, 145) / 1000,
    pmiScore: random.int(15, 95),
    churnLevel: levels[Math.ceil(Number(record.churnRank) / 2) - 1],
    consumptionLevel: levels[Math.min(4, Math.floor((size - 0.6) / 0.25))],
    loadFactor: random.pick([35, 45, 48, 55, 65, 75, 80]),
    industry: isBusiness ? random.pick(industries) : "",
    status: random.next() < 0.9 ? "On Flow" : "Terminated",
    source: random.pick(["Web", "Distributor", "Door to door"]),
    deviceName: random.pick(["Smart Thermostat", "Smart Meter", "Load Switch"]),
    isSellIn: random.next() < 0.3,
  };
}

/**
 * Covers days 12 to 18 of the month, last year in UTC. One weather factor of 0.9 to 1.1 holds for
 * the whole day, and each hour varies by as much again.
 */
function meteredWeek(random: Random, month: number, typical: (hour: number) => number) {
  const year = new Date().getUTCFullYear() - 1;
  return times(7, (i) => {
    const weather = 0.9 + 0.2 * random.next();
    const loads = times(24, (hour) =>
      Number((typical(hour + 1) * weather * (0.9 + 0.2 * random.next())).toFixed(2)),
    );
    return { day: utcDay(new Date(Date.UTC(year, month, 12 + i))), loads };
  });
}

/** Gives each customer a contract, and a cluster and a week of loads in each season of last year. */
export async function addEnergy(db: Db, random: Random, projectGroupId: number, customers: DemoCustomer[]) {
  const made = await db
    .insert(loadCluster)
    .values(clusters.map(({ name }) => ({ projectGroupId, name })))
    .returning({ id: loadCluster.id });
  const kinds = clusters.map(({ shape }, i) => ({ shape, clusterId: Number(made[i]?.id) }));
  const contracts: (typeof energyCustomer.$inferInsert)[] = [];
  const members: (typeof clusterMember.$inferInsert)[] = [];
  const loads: (typeof dailyLoad.$inferInsert)[] = [];
  for (const who of customers) {
    const isBusiness = Boolean(who.record.businessName);
    const size = 0.6 + random.next() + (isBusiness ? 0.9 : 0);
    // Businesses choose between Daytime and Night Load only.
    const usual = random.pick(isBusiness ? kinds.slice(2) : kinds);
    contracts.push({ ...contract(random, who, size), projectGroupId });
    for (const [i, { month, extra }] of seasons.entries()) {
      // Businesses stay in their usual cluster all year. Others do so with a chance of 80 percent
      // a season, and otherwise draw from all four, which can hit the usual one again.
      const { shape, clusterId } = isBusiness || random.next() < 0.8 ? usual : random.pick(kinds);
      members.push({ personId: who.id, season: i + 1, clusterId });
      const week = meteredWeek(random, month, (hour) => size * (shape(hour) + extra(hour)));
      loads.push(...week.map((day) => ({ ...day, personId: who.id })));
    }
  }
  await insertAll(db, energyCustomer, contracts);
  await insertAll(db, clusterMember, members);
  await insertAll(db, dailyLoad, loads);
}
