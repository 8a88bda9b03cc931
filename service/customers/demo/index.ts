import type { Db } from "../../core/database";
import { seededRandom } from "../../core/seeded-random";
import { addClaims } from "./claims";
import { addCustomers } from "./customers";
import { addEnergy } from "./energy";
import { addHistories } from "./histories";

const headOffice = { clientId: 11, projectId: 21 };
const headOfficeBrand = 31;
const sisterCompany = { clientId: 12, projectId: 23 };

export async function addCustomerDemo(db: Db) {
  const random = seededRandom(1420);
  const customers = await addCustomers(db, random, headOffice, 0, 200);
  await addHistories(db, random, customers);
  await addEnergy(db, random, headOfficeBrand, customers.filter(({ isBare }) => !isBare).slice(0, 60));
  await addClaims(db, random, headOffice.projectId, customers);
  await addHistories(db, random, await addCustomers(db, random, sisterCompany, 200, 8));
}
