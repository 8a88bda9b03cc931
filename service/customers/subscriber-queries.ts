/*
 * Builds the queries behind the customer search and the windows on one customer. For a search, a
 * function from `searchedFields` turns the typed text into a condition, and `findCustomers` adds
 * the project to it and leaves out members. The queries by `personId` check neither project nor
 * caller, so a request must pass a guard such as `customerFor` before it uses them.
 */
import { and, asc, desc, eq, type SQL } from "drizzle-orm";
import type { Db } from "../core/database";
import { containsShort, type RowWindow } from "../core/search";
import {
  customer,
  customerAlert,
  customerNote,
  customerPayment,
  customerSegment,
  socialAccount,
  verification,
} from "../tables/customers";
import { person } from "../tables/people";
import { hasPhone, inProject } from "./scope";

/** By the letter that the search screen sends. */
export const searchedFields = new Map<string, (typed: string) => SQL>([
  ["N", (typed) => containsShort(customer.searchAccountNumber, typed)],
  ["F", (typed) => containsShort(person.searchFirstName, typed)],
  ["L", (typed) => containsShort(person.searchLastName, typed)],
  ["A", (typed) => containsShort(customer.searchBusinessName, typed)],
  ["E", (typed) => containsShort(person.searchEmail, typed)],
  ["P", hasPhone],
]);

/**
 * Without a filter this lists all customers of the project. The left join keeps those that have no
 * segment, with a null `customerGroup`. The order by id keeps consecutive windows from
 * overlapping.
 */
export const findCustomers = (
  db: Db,
  projectId: number,
  filter: SQL | undefined,
  { offset, limit }: RowWindow,
) =>
  db
    .select({
      poiId: person.id,
      firstName: person.firstName,
      lastName: person.lastName,
      accountNumber: customer.accountNumber,
      customerGroup: customerSegment.name,
    })
    .from(person)
    .innerJoin(customer, eq(customer.personId, person.id))
    .leftJoin(customerSegment, eq(customerSegment.id, customer.segmentId))
    .where(and(inProject(projectId), filter))
    .orderBy(asc(person.id))
    .offset(offset)
    .limit(limit);

export const keyChain = (db: Db, personId: number) =>
  db
    .select({ socialMediaType: socialAccount.network, membershipURL: socialAccount.url })
    .from(socialAccount)
    .where(eq(socialAccount.personId, personId))
    .orderBy(asc(socialAccount.id));

/**
 * Counts current alerts only, so the number can be lower than the length of the list from
 * `alerts`.
 */
export const currentAlertCount = (db: Db, personId: number) =>
  db.$count(customerAlert, and(eq(customerAlert.personId, personId), eq(customerAlert.isCurrent, true)));

/** A window shows this many of the newest entries. */
const maxEntries = 500;

/**
 * `kind` is compared as a value and never becomes part of the statement, so an unknown kind gives
 * an empty list.
 */
export const verifications = (db: Db, personId: number, kind: string) =>
  db
    .select({ name: verification.name, value: verification.value })
    .from(verification)
    .where(and(eq(verification.personId, personId), eq(verification.kind, kind)))
    .orderBy(asc(verification.id))
    .limit(maxEntries);

/**
 * Several payments can share a day; the id then puts the one added last first.
 */
export const payments = (db: Db, personId: number) =>
  db
    .select()
    .from(customerPayment)
    .where(eq(customerPayment.personId, personId))
    .orderBy(desc(customerPayment.paidOn), desc(customerPayment.id))
    .limit(maxEntries);

/**
 * Newest start first, and the higher id first among notes that started at the same moment.
 */
export const notes = (db: Db, personId: number) =>
  db
    .select()
    .from(customerNote)
    .where(eq(customerNote.personId, personId))
    .orderBy(desc(customerNote.startedAt), desc(customerNote.id))
    .limit(maxEntries);

/**
 * Past alerts are listed too, as `isCurrent` is not part of the condition.
 */
export const alerts = (db: Db, personId: number) =>
  db
    .select()
    .from(customerAlert)
    .where(eq(customerAlert.personId, personId))
    .orderBy(desc(customerAlert.sentOn), desc(customerAlert.id))
    .limit(maxEntries);
