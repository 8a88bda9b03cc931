import { eq } from "drizzle-orm";
import type { Db } from "../core/database";
import { ownSecret } from "../tables/identity";

/** Generates a secret once and stores it. Processes that start together get the same one. */
export async function storedSecret<T>(db: Db, name: string, make: () => Promise<T> | T): Promise<T> {
  const read = async () =>
    (await db.select().from(ownSecret).where(eq(ownSecret.name, name)))[0]?.value as T | undefined;
  const known = await read();
  if (known !== undefined) return known;
  await db
    .insert(ownSecret)
    .values({ name, value: await make() })
    .onConflictDoNothing();
  return (await read()) as T;
}
