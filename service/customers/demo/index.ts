/*
 * Builds the demo data of three projects under two clients, in a fixed order. One generator with a
 * constant seed passes through the customers, histories, energy and claims, so moving or adding a
 * step changes the data of the steps after it. Only the tracked people do without it.
 */
import { inArray } from "drizzle-orm";
import type { Db } from "../../core/database";
import { seededRandom } from "../../core/seeded-random";
import { customerSegment } from "../../tables/customers";
import { addClaims } from "./claims";
import { addCustomers } from "./customers";
import { addEnergy } from "./energy";
import { addHistories } from "./histories";
import { networkPeople } from "./network";
import { addTrackedPeople } from "./tracked";

const headOffice = { clientId: 11, projectId: 21 };
const headOfficeBrand = 31;
const harbourPlant = { clientId: 11, projectId: 22 };
const sisterCompany = { clientId: 12, projectId: 23 };

export async function addCustomerDemo(db: Db) {
  const random = seededRandom(1420);
  // They have better ones than every organisation starts with.
  const clientIds = [headOffice.clientId, sisterCompany.clientId];
  // Goes by client, so it clears client 11 for both of its projects, and it must run before the
  // first customers are added.
  await db.delete(customerSegment).where(inArray(customerSegment.clientId, clientIds));
  const customers = await addCustomers(db, random, headOffice, 0, 200);
  await addHistories(db, random, customers);
  // Bare customers are dropped before the cut, so these are the first 60 that have a history.
  await addEnergy(db, random, headOfficeBrand, customers.filter(({ isBare }) => !isBare).slice(0, 60));
  await addClaims(db, random, headOffice.projectId, customers);
  await addHistories(db, random, await addCustomers(db, random, sisterCompany, 200, 8));
  await addTrackedPeople(db, headOffice, networkPeople.slice(0, 25));
  // The last two stay untracked, to be added by hand.
  await addTrackedPeople(db, sisterCompany, networkPeople.slice(25, 27));
  // Their payments fill the daily cash report on this project's dashboard.
  await addHistories(db, random, await addCustomers(db, random, harbourPlant, 208, 90));
}
