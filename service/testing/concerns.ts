/*
 * Inserts a concern on behalf of an existing account, which also decides its client and project;
 * category and location are looked up by name within that client.
 */
import { and, eq } from "drizzle-orm";
import type { Db } from "../core/database";
import { concern } from "../tables/concerns";
import { category, incidentLocation } from "../tables/lookup-lists";
import { account } from "../tables/people";

interface Reported extends Partial<Omit<typeof concern.$inferInsert, "searchText">> {
  /** A login name of the demo organisation. */
  by?: string;
  /**
   * Names, not ids: use `categoryId` or `locationId` to set an id directly.
   */
  category?: string;
  location?: string;
}

/** Puts a concern into the database, anonymous where nothing else is said, and gives its id. */
export async function addConcern(
  db: Db,
  { by = "reporter", category: kind = "Something else", location = "Online", ...more }: Reported = {},
): Promise<number> {
  const [reporter] = await db.select().from(account).where(eq(account.loginName, by));
  if (!reporter) throw new Error(`There is no ${by}.`);
  const { id: reporterId, clientId, projectId } = reporter;
  // A name that the client doesn't have gives 0 here, not an error as for an unknown reporter.
  const named = async (table: typeof category | typeof incidentLocation, name: string) =>
    (
      await db
        .select({ id: table.id })
        .from(table)
        .where(and(eq(table.clientId, clientId), eq(table.name, name)))
    )[0]?.id ?? 0;
  // `more` is spread last, so what the caller passes replaces the values above it, also the ids
  // just looked up.
  const [row] = await db
    .insert(concern)
    .values({
      clientId,
      projectId,
      reporterId,
      anonymous: true,
      categoryId: await named(category, kind),
      locationId: await named(incidentLocation, location),
      text: "The door is locked.",
      languageId: 1,
      ...more,
    })
    .returning({ id: concern.id });
  return row?.id ?? 0;
}
