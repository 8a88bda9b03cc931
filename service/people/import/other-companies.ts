import type { Db } from "../../core/database";
import { finderByName } from "../../core/text";
import type { Caller } from "../../requests/caller";
import { projectIn, reachOf } from "../reach";
import { maxCell } from "./cells";
import { companiesFor } from "./new-client";

/** Tells the names of companies other than the one being worked in, to which people without a company come. */
export async function otherCompanies(
  db: Db,
  caller: Caller,
  workedIn: { clientId: number; projectId: number },
) {
  const reach = await reachOf(db, caller, workedIn.clientId);
  const own = await projectIn(db, reach, workedIn.projectId);
  // The own one comes last: a new client may have one of the same name.
  const companyNamed = finderByName(
    [...(await companiesFor(db, caller)), own].map(({ name, id }) => ({ name, value: id })),
  );
  return (text: string) => text.length <= maxCell && (companyNamed(text) ?? own.id) !== own.id;
}
