/*
 * Reads daily rows that hold an array of hourly loads, and averages them hour by hour for a season
 * or a cluster. The queries share `seasonOfDay` for the season's number and `byHour` for the
 * fields `load1` to `load24`, so their results line up. Those for one person take the id as given
 * and do not check its project, which is up to the caller.
 */
import { and, asc, count, desc, eq, gte, inArray, lt, type SQL, sql } from "drizzle-orm";
import type { LoadKey } from "../../contract/customers/energy";
import type { Db } from "../core/database";
import { clusterMember, dailyLoad, energyCustomer, loadCluster } from "../tables/customers";
import { person } from "../tables/people";
import { inProject } from "./scope";

/**
 * The ids must match `seasonOfDay`, whose integer division gives 12 % 12 / 3 + 1 = 1 for December,
 * 2 for March and 4 for November.
 */
export const seasons = ["Winter", "Spring", "Summer", "Fall"].map((name, i) => ({ id: i + 1, name }));

/** Winter is December to February. */
const seasonOfDay = sql<number>`(extract(month from ${dailyLoad.day})::int % 12 / 3 + 1)`;

/** `hour` counts from 1, as arrays do in the database. */
const byHour = <T>(value: (hour: number) => T) =>
  Object.fromEntries(Array.from({ length: 24 }, (_, i) => [`load${i + 1}`, value(i + 1)])) as Record<
    LoadKey,
    T
  >;

/**
 * A missing array or a short one is filled up with zeros, so the record has all 24 fields.
 */
export const hourlyRecord = (loads: number[] = []) => byHour((hour) => loads[hour - 1] ?? 0);

/**
 * `sql.raw` writes the hour into the statement itself; it gets only 1 to 24 from `byHour`, never a
 * request's value. An hour without values averages to null, which becomes 0.
 */
const meanLoads = byHour((hour) =>
  sql`coalesce(round(avg(${dailyLoad.loads}[${sql.raw(String(hour))}])::numeric, 3), 0)`.mapWith(Number),
);

/**
 * An undefined `days` sets no limit on the days.
 */
const loadsOf = (db: Db, personId: number, days: SQL | undefined) =>
  db
    .select()
    .from(dailyLoad)
    .where(and(eq(dailyLoad.personId, personId), days))
    .orderBy(asc(dailyLoad.day));

export const loadsOnDays = (db: Db, personId: number, days: string[]) =>
  loadsOf(db, personId, inArray(dailyLoad.day, days));

/**
 * The range excludes its end, so months of different lengths need no special case: month 12 of
 * 2013 runs from 1 December up to, but without, 1 January 2014.
 */
export function loadsInMonth(db: Db, personId: number, year: number, month: number) {
  const first = sql`make_date(${year}, ${month}, 1)`;
  return loadsOf(
    db,
    personId,
    and(gte(dailyLoad.day, first), lt(dailyLoad.day, sql`${first} + interval '1 month'`)),
  );
}

/**
 * Grouping and order go by position, so `cluster` must stay the first selected column. A season
 * without loads has no row.
 */
export const seasonalShapes = (db: Db, personId: number) =>
  db
    .select({ cluster: seasonOfDay, ...meanLoads })
    .from(dailyLoad)
    .where(eq(dailyLoad.personId, personId))
    .groupBy(sql`1`)
    .orderBy(sql`1`);

/** Up to four days that have loads: the latest of each season, filled up with other recent ones. Oldest first. */
export async function daysWithLoads(db: Db, projectId: number): Promise<string[]> {
  // The season follows from the day, so the distinct pairs are distinct days and the limit counts
  // days.
  const recent = await db
    .selectDistinct({ day: dailyLoad.day, season: seasonOfDay })
    .from(dailyLoad)
    .innerJoin(person, eq(person.id, dailyLoad.personId))
    .where(inProject(projectId))
    .orderBy(desc(dailyLoad.day))
    .limit(366);
  // The rows come newest first, so `find` meets the latest day of a season. A season without any
  // gives an empty array, which `flatMap` drops.
  const latest = seasons.flatMap(({ id }) => recent.find(({ season }) => season === id) ?? []);
  // The set removes repeats because `latest` holds the very same objects as `recent`. With loads
  // in summer and fall alone, the latest day of each comes first and the two newest other days
  // fill up the four.
  return [...new Set([...latest, ...recent])]
    .slice(0, 4)
    .map(({ day }) => day)
    .sort();
}

const inBrandAndSeason = (projectGroupId: number, season: number) =>
  and(eq(loadCluster.projectGroupId, projectGroupId), eq(clusterMember.season, season));

/** The clusters that have members in a season. */
export const clustersOf = (db: Db, projectGroupId: number, season: number) =>
  db
    .select({ clusterId: loadCluster.id, clusterName: loadCluster.name, members: count() })
    .from(loadCluster)
    .innerJoin(clusterMember, eq(clusterMember.clusterId, loadCluster.id))
    .where(inBrandAndSeason(projectGroupId, season))
    .groupBy(loadCluster.id)
    .orderBy(asc(loadCluster.id));

/** The mean day of each cluster's residential customers, then that of its others, and its share of all members. */
export async function clusterLines(db: Db, projectGroupId: number, season: number) {
  // Members are counted in a query of their own, because the join with daily loads below repeats a
  // member for each day.
  const clusters = await clustersOf(db, projectGroupId, season);
  const lines = await db
    .select({ clusterId: loadCluster.id, ...meanLoads })
    .from(loadCluster)
    .innerJoin(clusterMember, eq(clusterMember.clusterId, loadCluster.id))
    .innerJoin(energyCustomer, eq(energyCustomer.personId, clusterMember.personId))
    .innerJoin(dailyLoad, and(eq(dailyLoad.personId, clusterMember.personId), eq(seasonOfDay, season)))
    .where(inBrandAndSeason(projectGroupId, season))
    .groupBy(loadCluster.id, energyCustomer.customerClass)
    .orderBy(desc(energyCustomer.customerClass));
  // No division by zero can follow: a listed cluster has at least one member, and without clusters
  // the callback does not run.
  const total = clusters.reduce((sum, { members }) => sum + members, 0);
  return clusters.flatMap(({ clusterId, clusterName: cluster, members }) => {
    // Rounded to one decimal: 1 of 3 members gives 333 / 10 = 33.3.
    const percentage = Math.round((1000 * members) / total) / 10;
    return lines
      .filter((line) => line.clusterId === clusterId)
      .map((line) => ({ ...line, cluster, percentage, season }));
  });
}
