/*
 * Finds the energy customers of one project that meet all the filters filled in. Each filter has a
 * function that turns the typed text into an SQL condition or refuses it with a 400.
 * findEnergyCustomers collects the conditions, joins them with the project's own and reads one
 * window of rows.
 */
import type { Static } from "@sinclair/typebox";
import { and, asc, eq, gte, lte, type SQL, sql } from "drizzle-orm";
import type { energyFilters } from "../../contract/customers/energy";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { contains, containsWords, type RowWindow } from "../core/search";
import { ALL } from "../requests/scope";
import { folded } from "../tables/columns";
import { clusterMember, customer, customerSegment, energyCustomer } from "../tables/customers";
import { person } from "../tables/people";
import { hasPhone, inProject } from "./scope";

type Filters = Static<typeof energyFilters>;

/**
 * The whole text must fit the form, since parseFloat alone would take "12abc" as 12. It does drop
 * a percent sign, so "35%" gives 35. Nine digits stay below 2,147,483,647, the largest PostgreSQL
 * integer.
 */
function numberIn(typed: string, form = /^\d{1,9}%?$/): number {
  if (!form.test(typed)) throw new Refusal(400, `"${typed}" is not a number.`);
  return Number.parseFloat(typed);
}
const decimal = /^\d{1,4}(\.\d{1,4})?$/;
const hasName = (typed: string) =>
  containsWords(sql`${person.searchFirstName} || ' ' || ${person.searchLastName}`, typed);

const conditions: Record<keyof Filters, (typed: string) => SQL | undefined> = {
  projectGoupId: (typed) => eq(energyCustomer.projectGroupId, numberIn(typed)),
  planOfType: (typed) => eq(energyCustomer.planType, typed),
  // Customers without a segment have null here because of the left join, so this filter leaves
  // them out.
  custSegment: (typed) => eq(customerSegment.name, typed),
  dwStatus: (typed) => eq(energyCustomer.status, typed),
  // The typed value is the season: it asks for membership in some cluster of that season. With
  // exists, a customer still comes once, however many memberships match.
  seasonCluster: (typed) =>
    sql`exists (select from ${clusterMember} where ${clusterMember.personId} = ${person.id} and ${clusterMember.season} = ${numberIn(typed)})`,
  rateFrom: (typed) => gte(energyCustomer.rate, numberIn(typed, decimal)),
  rateTo: (typed) => lte(energyCustomer.rate, numberIn(typed, decimal)),
  // A fraction moves to the next whole score inside the range: from 40.5 means 41, and up to 60.5
  // means 60.
  pimScoreFrom: (typed) => gte(energyCustomer.pmiScore, Math.ceil(numberIn(typed, decimal))),
  pimScoreTo: (typed) => lte(energyCustomer.pmiScore, Math.floor(numberIn(typed, decimal))),
  firstName: (typed) => contains(person.searchFirstName, typed),
  lastName: (typed) => contains(person.searchLastName, typed),
  firstLastName: hasName,
  customerName: hasName,
  // Searches the meter number, not the account number that the result shows.
  accNo: (typed) => contains(folded(energyCustomer.meterNumber), typed),
  email: (typed) => contains(person.searchEmail, typed),
  group: (typed) => sql`${energyCustomer.customerClass} = ${typed}`,
  churnLevel: (typed) => eq(energyCustomer.churnLevel, typed),
  consumptionLevel: (typed) => eq(energyCustomer.consumptionLevel, typed),
  phone: hasPhone,
  loadFactor: (typed) => eq(energyCustomer.loadFactor, numberIn(typed)),
  industry: (typed) => eq(energyCustomer.industry, typed),
  deviceName: (typed) => contains(folded(energyCustomer.deviceName), typed),
  // The chooser's other entry is "NULL".
  ipdSellIn: (typed) => (typed === "1" ? eq(energyCustomer.isSellIn, true) : undefined),
};

/** Two editions show something else in the two name columns. They are known by their project's id. */
function nameColumns(projectId: number) {
  // Only the shown columns change. The name filters still search the person's own names in these
  // editions.
  if (projectId === 147) return { firstName: energyCustomer.source, lastName: energyCustomer.deviceName };
  if (projectId === 114)
    return {
      firstName: customer.businessName,
      lastName: sql<string>`${person.firstName} || ' ' || ${person.lastName}`,
    };
  return { firstName: person.firstName, lastName: person.lastName };
}

export function findEnergyCustomers(
  db: Db,
  projectId: number,
  filters: Filters,
  { offset, limit }: RowWindow,
) {
  // Goes through the known conditions, so another key in the filters has no effect. Blank text and
  // the value for "all" give undefined, which and() skips.
  const wanted = Object.entries(conditions).map(([key, condition]) => {
    const typed = filters[key as keyof Filters]?.trim();
    return typed && typed !== String(ALL) ? condition(typed) : undefined;
  });
  // The inner joins leave out a person without an energy contract or a customer row. The order by
  // id keeps a customer from turning up on two pages or on none while the data stays the same.
  return db
    .select({
      poiId: person.id,
      accountNumber: customer.accountNumber,
      email: sql<string>`coalesce(${person.email}, '')`,
      ...nameColumns(projectId),
    })
    .from(energyCustomer)
    .innerJoin(person, eq(person.id, energyCustomer.personId))
    .innerJoin(customer, eq(customer.personId, person.id))
    .leftJoin(customerSegment, eq(customerSegment.id, customer.segmentId))
    .where(and(inProject(projectId), ...wanted))
    .orderBy(asc(person.id))
    .offset(offset)
    .limit(limit);
}
