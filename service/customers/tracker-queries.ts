/*
 * Reads the tracked people of a project together with their social accounts, and adds new ones. A
 * search builds its condition with `hasAccount`, passes it to `findTracked` as the filter and gets
 * one row per person. Neither function checks the caller, so the project must be settled
 * beforehand.
 */
import { and, asc, eq, type SQL, type SQLWrapper, sql } from "drizzle-orm";
import { type Db, single } from "../core/database";
import type { RowWindow } from "../core/search";
import { flag } from "../core/text";
import { socialAccount, trackedPerson } from "../tables/customers";
import { person } from "../tables/people";
import { fullNameOf } from "./formats";
import { inProject } from "./scope";

/**
 * Networks and handles are both ordered by account id, so the nth network belongs to the nth
 * handle. Someone without accounts gets '' instead of null.
 */
const joined = (column: SQLWrapper) =>
  sql<string>`coalesce(string_agg(${column}, ',' order by ${socialAccount.id}), '')`;

/** A condition on `person`; `handleIs` gets the column of the handle. */
export const hasAccount = (network: string, handleIs: (handle: SQL) => SQL) =>
  sql`exists (select from ${socialAccount} own where own.person_id = ${person.id} and own.network = ${network} and ${handleIs(sql`own.handle`)})`;

export async function findTracked(
  db: Db,
  projectId: number,
  filter: SQL | undefined,
  { offset, limit }: RowWindow,
) {
  // Accounts are filtered through `exists`, not through this join, so a person found by one handle
  // still lists all the others. The id ends the sort order to keep pages stable between people of
  // the same name.
  const rows = await db
    .select({
      poiId: person.id,
      firstName: person.firstName,
      middleName: person.middleName,
      lastName: person.lastName,
      active: person.active,
      socialMediaType: joined(socialAccount.network),
      socialMediaRefId: joined(socialAccount.handle),
    })
    .from(trackedPerson)
    .innerJoin(person, eq(person.id, trackedPerson.personId))
    .leftJoin(socialAccount, eq(socialAccount.personId, person.id))
    .where(and(inProject(projectId), filter))
    .groupBy(person.id)
    .orderBy(asc(person.searchFirstName), asc(person.searchLastName), asc(person.id))
    .offset(offset)
    .limit(limit);
  return rows.map((row) => ({ ...row, fullName: fullNameOf(row), active: flag(row.active) }));
}

/**
 * Needs a transaction from its caller: if a later insert failed without one, a person would stay
 * behind untracked. An empty handle adds no account.
 */
export async function addTracked(tx: Db, values: typeof person.$inferInsert, twitterHandle: string) {
  const { personId } = single(await tx.insert(person).values(values).returning({ personId: person.id }));
  await tx.insert(trackedPerson).values({ personId });
  if (twitterHandle)
    await tx.insert(socialAccount).values({ personId, network: "twitter", handle: twitterHandle });
}
