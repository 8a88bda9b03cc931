/*
 * Helpers for the demo data: two ways to insert rows, and the invention of a person from a number
 * and a generator. The name depends on the number alone, the other details on the draws.
 */
import type { PgTable } from "drizzle-orm/pg-core";
import type { Db } from "../../core/database";
import { utcDay } from "../../core/days";
import { type Random, times } from "../../core/seeded-random";
import { person } from "../../tables/people";

type NewPerson = typeof person.$inferInsert;
export type Invented = NewPerson & { id: number };

export const digits = (random: Random, count: number) => times(count, () => random.int(0, 9)).join("");
/**
 * NFD splits an accented letter into the letter and its mark, and the pattern then drops the mark.
 * So Muñoz becomes munoz; without the first step the whole ñ would go. O'Rourke becomes orourke.
 */
export const plain = (name: string) =>
  name
    .normalize("NFD")
    .replace(/[^A-Za-z]/g, "")
    .toLowerCase();

/** In batches, because a statement has a limit on its parameters. */
export async function insertAll<T extends PgTable>(db: Db, table: T, rows: T["$inferInsert"][]) {
  // A PostgreSQL statement takes at most 65,535 parameters, so 1000 rows may bring up to 65 values
  // each. For 2500 rows there are three statements, and for none there is no statement, which
  // matters because drizzle refuses an empty list of values. If a batch fails, the ones before it
  // stay, unless db is a transaction.
  for (let i = 0; i < rows.length; i += 1000) await db.insert(table).values(rows.slice(i, i + 1000));
}

/**
 * Sends all rows in one statement and pairs the new ids with them by position, so it relies on the
 * ids coming back in the order of the rows. The list must not be empty.
 */
export async function insertPeople(db: Db, rows: NewPerson[]): Promise<Invented[]> {
  const made = await db.insert(person).values(rows).returning({ id: person.id });
  return made.map(({ id }, i) => ({ ...(rows[i] as NewPerson), id }));
}

const firstNames = {
  F: "Anna Beatriz Chloé Dana Elena Farah Grace Hannah Imani Joanna Keiko Leah Marisol Nadia Olivia".split(
    " ",
  ),
  M: "Adam Bruno Caleb Diego Elias Felix Gideon Hassan Ivan José Kwame Liam Marcus Nikhil Owen".split(" "),
};
const lastNames = (
  "Abbott Barros Castellano Dunmore Eklund Fairbanks Gallagher Hartwell Ibarra Jennings Kowalczyk Lindgren Muñoz " +
  "Nakamura O'Rourke Pemberton Quintero Rasmussen Sandoval Thackeray Underhill Vasquez Whitlock Yardley Zimmer " +
  "Ashworth Brennan Calloway Delacroix Ellery Fontaine"
).split(" ");
const streets = ["Alder Street", "Birch Avenue", "Canal Road", "Foundry Lane", "Harbor Drive", "Mill Road"];
export const towns = [
  { city: "Ashford", state: "TX", zip: "75001", county: "Marlow" },
  { city: "Brookhaven", state: "TX", zip: "77018", county: "Marlow" },
  { city: "Cedar Point", state: "OH", zip: "43015", county: "Linden" },
  { city: "Eastwick", state: "PA", zip: "19153", county: "Harlan" },
  { city: "Fairmont", state: "IL", zip: "60441", county: "Winslow" },
] as const;

/** The name follows from `n`, and differs for each `n` below 930. */
export function inventPerson(
  random: Random,
  n: number,
  place: { clientId: number; projectId: number },
): NewPerson {
  // First names repeat after 30 numbers and last names after 31, which have no common factor, so a
  // full name returns after 30 × 31 = 930. For 33 the name is Bruno Castellano: odd, 16 % 15 = 1
  // and 33 % 31 = 2. Another length of either list changes this limit.
  const gender = n % 2 === 0 ? "F" : "M";
  const firstName = firstNames[gender][Math.floor(n / 2) % 15] as string;
  const lastName = lastNames[n % lastNames.length] as string;
  const { city, state, zip } = random.pick(towns);
  const phone = () => `+1 (${random.int(201, 989)}) 555-01${digits(random, 2)}`;
  // The days of birth stop at 28, so that each of them exists in every month.
  return {
    ...place,
    firstName,
    lastName,
    gender,
    dateOfBirth: utcDay(new Date(Date.UTC(random.int(1948, 2003), random.int(0, 11), random.int(1, 28)))),
    address1: `${random.int(2, 980)} ${random.pick(streets)}`,
    city,
    state,
    zip,
    homePhone: phone(),
    cellPhone: phone(),
    email: `${plain(firstName)}.${plain(lastName)}@customers.example`,
  };
}
