import { eq } from "drizzle-orm";
import type { Db } from "../../core/database";
import { finderByName } from "../../core/text";
import type { Caller } from "../../requests/caller";
import { project } from "../../tables/clients";
import { projectIn, reachOf } from "../reach";
import { maxCell } from "./cells";

/** Tells the names of companies other than the one being worked in, to which people without a company come. */
export async function otherCompanies(
  db: Db,
  caller: Caller,
  workedIn: { clientId: number; projectId: number },
) {
  const reach = await reachOf(db, caller, workedIn.clientId);
  const own = await projectIn(db, reach, workedIn.projectId);
  const projects = await db
    .select({ name: project.name, value: project.id })
    .from(project)
    .where(caller.isOperator ? undefined : eq(project.clientId, reach.clientId));
  // The own one comes last: an operator sees companies of other organisations, and one may have its name.
  const projectNamed = finderByName([...projects, { name: own.name, value: own.id }]);
  return (text: string) => text.length <= maxCell && (projectNamed(text) ?? own.id) !== own.id;
}
