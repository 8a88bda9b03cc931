import { createHash } from "node:crypto";
import { setTimeout } from "node:timers/promises";
import { type SQLWrapper, sql } from "drizzle-orm";
import { type PgDatabase, PgDialect, type PgQueryResultHKT } from "drizzle-orm/pg-core";
import { installedTriggers } from "../tables/installed-triggers";
import { triggers } from "../tables/triggers";
import { assertOwnVersion, journal, migrationsFolder } from "./database-version";

/**
 * A connection or an open transaction. Queries take it as their first argument and use no other:
 * in the embedded database a query that goes around an open transaction waits for ever.
 */
export type Db = PgDatabase<PgQueryResultHKT, Record<string, never>>;

export interface Database {
  db: Db;
  close(): Promise<void>;
}

export const casing = "snake_case";

/** Opens the PostgreSQL server at `url`, or the one inside this process with its files in `dataDir`. */
export async function openDatabase(options: { url?: string; dataDir?: string }): Promise<Database> {
  return options.url ? openServer(options.url) : openEmbedded(options.dataDir);
}

/** Brings a database up to date: extension, migrations and triggers. */
async function prepare(db: Db, migrate: () => Promise<void>) {
  await db.execute(sql`create extension if not exists pg_trgm`);
  await migrate();
  await assertOwnVersion(db);
  await installTriggers(db);
}

/** Only after a change: replacing a trigger locks its table, which can deadlock with a process that is at work. */
async function installTriggers(db: Db) {
  const digest = createHash("sha256")
    .update(JSON.stringify(new PgDialect({ casing }).sqlToQuery(sql.join(triggers))))
    .update(journal)
    .digest("hex");
  const [installed] = await db.select().from(installedTriggers);
  if (installed?.digest === digest) return;
  await db.transaction(async (tx) => {
    for (const rule of triggers) await tx.execute(rule);
    await tx.delete(installedTriggers);
    await tx.insert(installedTriggers).values({ digest });
  });
}

async function openServer(url: string): Promise<Database> {
  const [{ openPool, waitForServer }, { drizzle }, { migrate }] = await Promise.all([
    import("./server-database"),
    import("drizzle-orm/node-postgres"),
    import("drizzle-orm/node-postgres/migrator"),
  ]);
  const pool = openPool(url);
  const db = drizzle(pool, { casing });
  // Processes that start together take turns. Closing the connection releases its lock.
  const lock = await waitForServer(pool);
  try {
    await lock.query("select pg_advisory_lock(7130)");
    await prepare(db as unknown as Db, () => migrate(db, { migrationsFolder }));
  } finally {
    lock.release(true);
  }
  return { db: db as unknown as Db, close: () => pool.end() };
}

async function openEmbedded(dataDir?: string): Promise<Database> {
  const [{ startEngine }, { drizzle }, { migrate }] = await Promise.all([
    import("./embedded-database"),
    import("drizzle-orm/pglite"),
    import("drizzle-orm/pglite/migrator"),
  ]);
  const { engine, close } = await startEngine(dataDir);
  const db = drizzle(engine, { casing });
  await prepare(db as unknown as Db, () => migrate(db, { migrationsFolder }));
  return { db: db as unknown as Db, close };
}

/** The embedded database has no autovacuum: this gathers statistics for the tables that have grown by a fifth. */
export async function vacuumGrownTables(db: Db) {
  const grown = await db
    .select({ name: sql<string>`relname` })
    .from(sql`pg_class`)
    .where(sql`relkind = 'r' and relnamespace = 'public'::regnamespace
      and pg_relation_size(oid) / current_setting('block_size')::int > relpages * 1.2 + 10`);
  for (const { name } of grown) {
    await db.execute(sql`vacuum analyze ${sql.identifier(name)}`);
    await setTimeout(100);
  }
}

/** The row of a query that always gives one, such as an insert that returns its id. */
export function single<Row>([row]: Row[]): Row {
  if (!row) throw new Error("The query gave no row.");
  return row;
}

/** For comparing with stored times: the clocks of several processes differ. */
export async function databaseTime(db: Db): Promise<Date> {
  const time = sql<string>`(extract(epoch from clock_timestamp()) * 1000)::text`;
  return new Date(Math.floor(Number(single(await db.select({ time }).from(sql`(select 1) one`)).time)));
}

/** The name of the unique constraint that a failed query broke; nothing for any other error. */
export function brokenUniqueConstraint(error: unknown): string | undefined {
  const cause = ((error as Error)?.cause ?? error) as { code?: string; constraint?: string } | undefined;
  return cause?.code === "23505" ? cause.constraint : undefined;
}

/** One parameter for a list of any length: a statement takes at most 65,535. */
export const intArray = (ids: readonly number[]) => sql`${`{${ids}}`}::int[]`;

/** As `inArray`, for lists of ids that may be long. */
export const isOneOf = (column: SQLWrapper, ids: readonly number[]) => sql`${column} = any(${intArray(ids)})`;
