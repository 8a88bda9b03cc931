/*
 * Checks how the database opens, survives a lost connection, gathers statistics and refuses newer
 * tables. TEST_DATABASE_URL decides what runs: the tests of lost connections and simultaneous
 * starts need a real server, the one of statistics needs the embedded database, and the last one
 * opens a folder of its own either way.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { sql } from "drizzle-orm";
import { expect, test } from "vitest";
import { loadReferenceData } from "../app";
import { addDemo } from "../demo/start";
import { withServer } from "../testing/server-databases";
import { startTestService } from "../testing/service";
import { readConfig } from "./config";
import { openDatabase, single, vacuumGrownTables } from "./database";

/** The embedded database has no connections to lose. */
test.skipIf(!process.env.TEST_DATABASE_URL)(
  "a server that goes away during a transaction ends that transaction and nothing else",
  async () => {
    const { db, close } = await startTestService();
    const lost = db.transaction(async (tx) => {
      const { rows } = (await tx.execute(sql`select pg_backend_pid() as id`)) as unknown as {
        rows: { id: number }[];
      };
      // Waits until the backend has gone, so the connection breaks while nothing is asked on it.
      await db.execute(sql`select pg_terminate_backend(${rows[0]?.id}, 60000)`);
    });
    await expect(lost).rejects.toThrow();
    // The pool has to replace the broken connection and go on serving queries.
    await db.execute(sql`select 1`);
    await close();
  },
);

test.skipIf(!process.env.TEST_DATABASE_URL)(
  "processes that start together on an empty server all come up",
  { timeout: 120_000 },
  async () => {
    const server = process.env.TEST_DATABASE_URL ?? "";
    const name = `together_${process.pid}`;
    await withServer(server, (query) => query(`create database ${name}`));
    const start = async () => {
      // Resolving an absolute path against the server's URL keeps its host and credentials and
      // swaps only the database name.
      const { db, close } = await openDatabase({ url: new URL(`/${name}`, server).href });
      await loadReferenceData(db, readConfig({}));
      return addDemo(db, "a password").finally(close);
    };
    // Runs even when a start fails; force also ends connections that such a start left open.
    const addedDemo = await Promise.all([start(), start(), start()]).finally(() =>
      withServer(server, (query) => query(`drop database ${name} with (force)`)),
    );
    // All three starts succeed, but exactly one finds no demo yet and adds it.
    expect(addedDemo.sort()).toEqual([false, false, true]);
  },
);

test.skipIf(process.env.TEST_DATABASE_URL)(
  "statistics are gathered for a table that has grown, and not again until it grows",
  async () => {
    const { db, close } = await startTestService();
    // About 45 pages, while the catalogue still says 0, so the table is over the threshold of 0 *
    // 1.2 + 10.
    await db.execute(sql`create table numbers as select generate_series(1, 10000) as n`);
    const estimate = async () => {
      await vacuumGrownTables(db);
      return single(await db.select({ rows: sql`reltuples` }).from(sql`pg_class where relname = 'numbers'`))
        .rows;
    };
    expect(await estimate()).toBe(10_000);
    await db.execute(sql`insert into numbers values (0)`);
    // One more row leaves the table far below the new threshold of 45 * 1.2 + 10 = 64 pages. The
    // estimate staying at 10,000 rather than 10,001 shows that no second vacuum ran.
    expect(await estimate()).toBe(10_000);
    await close();
  },
);

test("an earlier version does not start on the tables of a later one", async () => {
  const dataDir = mkdtempSync(join(tmpdir(), "later-version-"));
  const { db, close } = await openDatabase({ dataDir });
  // In milliseconds 9e12 lies in the year 2255, later than the newest migration in the journal.
  // The migrator then finds nothing to apply, and the version check that follows it refuses the
  // database.
  await db.execute(sql`insert into drizzle.__drizzle_migrations (hash, created_at) values ('later', 9e12)`);
  await close();
  await expect(openDatabase({ dataDir })).rejects.toThrow(/^A later version/);
  rmSync(dataDir, { recursive: true, force: true });
});
