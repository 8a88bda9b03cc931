import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import { sql } from "drizzle-orm";
import type { Db } from "./database";
import { SettingsError } from "./settings";

export const migrationsFolder = resolve(import.meta.dirname, "../migrations");

/** Read as the process starts: an upgrade changes the file below a running one. */
export const journal = readFileSync(resolve(migrationsFolder, "meta/_journal.json"), "utf8");
const { entries } = JSON.parse(journal) as { entries: { when: number }[] };
const newest = Math.max(...entries.map(({ when }) => when));

/** Throws where a later version has changed the tables: this one would fail at them, or spoil what they hold. */
export async function assertOwnVersion(db: Db) {
  const { rows } = (await db.execute(
    sql`select 1 from drizzle.__drizzle_migrations where created_at > ${newest}::bigint limit 1`,
  )) as unknown as { rows: unknown[] };
  if (rows.length > 0)
    throw new SettingsError(
      "A later version of the service has changed this database. Start that version, or restore the database as it was before.",
    );
}

/** During an upgrade, the processes of the earlier version end by themselves. */
export function watchVersion(db: Db, stop: () => void) {
  const timer = setInterval(() => {
    assertOwnVersion(db).catch((error) => {
      // A lost database says nothing about versions.
      if (!(error instanceof SettingsError)) return;
      clearInterval(timer);
      console.error(error.message);
      stop();
    });
  }, 5000).unref();
}
