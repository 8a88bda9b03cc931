import { and, eq, isNull, like, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { notFound } from "../core/refusal";
import type { Caller } from "../requests/caller";
import { projectFor } from "../requests/scope";
import { projectGroup } from "../tables/clients";
import { customer, customerSegment, trackedPerson } from "../tables/customers";
import { person } from "../tables/people";

/** Members are never answered here. It is also the condition of the search indexes. */
export const isNoMember = isNull(person.accountId);

export const inProject = (projectId: number) => and(eq(person.projectId, projectId), isNoMember);

/** Numbers are compared by their digits. A text without any matches nobody. */
export function hasPhone(typed: string) {
  const digits = typed.replace(/\D/g, "");
  return digits ? like(person.searchPhones, `%${digits}%`) : sql`false`;
}

/** The guard of every request about one customer: a customer of a project that the caller reaches. */
export async function customerFor(db: Db, caller: Caller, poiId: number) {
  const [found] = await db
    .select({ person, customer, segment: customerSegment.name })
    .from(person)
    .innerJoin(customer, eq(customer.personId, person.id))
    .leftJoin(customerSegment, eq(customerSegment.id, customer.segmentId))
    .where(and(eq(person.id, poiId), isNoMember));
  if (!found) throw notFound();
  const { timeZone } = await projectFor(db, caller, found.person.projectId);
  return { ...found.person, ...found.customer, segment: found.segment ?? "", timeZone };
}
export type Customer = Awaited<ReturnType<typeof customerFor>>;

export async function trackedPersonIn(db: Db, projectId: number, poiId: number) {
  const [found] = await db
    .select({ id: person.id, active: person.active })
    .from(person)
    .innerJoin(trackedPerson, eq(trackedPerson.personId, person.id))
    .where(and(eq(person.id, poiId), inProject(projectId)));
  if (!found) throw notFound();
  return found;
}

export async function brandFor(db: Db, caller: Caller, projectGroupId: number) {
  const [found] = await db.select().from(projectGroup).where(eq(projectGroup.id, projectGroupId));
  if (!found) throw notFound();
  await projectFor(db, caller, found.projectId);
  return found;
}
