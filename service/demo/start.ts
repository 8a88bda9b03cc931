import type { Db } from "../core/database";
import { client } from "../tables/organisation";
import { addConcerns } from "./concerns";
import { addLookups } from "./lookups";
import { addOrganisation } from "./organisation";
import { addSurvey } from "./survey";

/** Fills an empty database. True when there was nothing yet. */
export async function addDemo(db: Db, password: string): Promise<boolean> {
  return db.transaction(async (tx) => {
    const known = await tx.select().from(client).limit(1);
    if (known.length > 0) return false;
    await addOrganisation(tx, password);
    await addLookups(tx);
    await addSurvey(tx);
    await addConcerns(tx);
    return true;
  });
}
