/*
 * Builds the whole map demo: the organisation with its projects, then the invented map rows, and
 * last the concerns. One set of tools is passed through, so all of it draws from one random
 * sequence.
 */
import type { Db } from "../../core/database";
import { readAreas, readPlaces } from "../baked";
import { insertRows } from "../queries";
import { addLocatedConcerns } from "./concerns";
import { applicants, bookings, churn, leads, meters, topicCustomers } from "./customers";
import { facilities, mortgages, motorIncidents, offices } from "./locations";
import { operatorRecords } from "./operators";
import { addMapOrganisation } from "./organisation";
import { configuration, posts } from "./posts";
import { demoTools } from "./tools";
import { utility } from "./utility";

/**
 * The order decides the invented values, since each function continues the random sequence where
 * the one before stopped. A new entry is best put at the end, where it leaves the other map rows
 * as they are.
 */
const inventions = [
  configuration,
  topicCustomers,
  churn,
  meters,
  leads,
  bookings,
  applicants,
  utility,
  operatorRecords,
  facilities,
  offices,
  motorIncidents,
  mortgages,
  posts,
];

/** Enough for every region of the demo; reading all places would slow the first start. */
const largestTowns = 35_000;

export async function addMapDemo(db: Db, { passwordHash }: { passwordHash: string }) {
  await addMapOrganisation(db, passwordHash);
  const tools = demoTools(await readPlaces(largestTowns), await readAreas());
  for (const invent of inventions) await insertRows(db, invent(tools));
  await addLocatedConcerns(db, tools);
}
