/*
 * Checks the first migration's hash, the order of the journal, and the declared tables against the
 * newest snapshot. Findings are collected in faults, so one run reports them all before it exits
 * with 1.
 */
import { createHash } from "node:crypto";
import { readdirSync, readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { join, resolve } from "node:path";
import { isDeepStrictEqual } from "node:util";

/** Fails when a database would silently miss a migration, or when the tables have changed without one. */
const root = resolve(import.meta.dirname, "../service");
const read = (file: string) => readFileSync(join(root, "migrations", file), "utf8");
const { entries } = JSON.parse(read("meta/_journal.json")) as { entries: { when: number; tag: string }[] };
const faults: string[] = [];

if (
  createHash("sha256").update(read("0000_start.sql")).digest("hex") !==
  "40a505196711ed667cba8da2e66b51344246089bf72310722360634540ba21f3"
)
  faults.push("0000_start.sql has changed: existing databases were made from it.");

// Entry i must have a later time than the one before it, and a tag that starts with its own index.
// parseInt stops at the underscore, so 0003_name passes at index 3 and fails at index 4.
for (const [i, { when, tag }] of entries.entries())
  if (when <= (entries[i - 1]?.when ?? 0) || Number.parseInt(tag, 10) !== i)
    faults.push(
      `${tag} was made beside another one, and some databases would skip it: see "Migrations only grow" in docs/design.md.`,
    );

// The package's module build does not load on Node 20.
const { generateDrizzleJson } = createRequire(import.meta.url)(
  "drizzle-kit/api",
) as typeof import("drizzle-kit/api");
const files = readdirSync(join(root, "tables")).filter((file) => file.endsWith(".ts"));
const modules = await Promise.all(files.map((file) => import(join(root, "tables", file))));
/**
 * The round trip through JSON drops undefined values, as happened to the snapshot on disk.
 */
const now = JSON.parse(
  JSON.stringify(generateDrizzleJson(Object.assign({}, ...modules), undefined, undefined, "snake_case")),
);
const last = JSON.parse(read(`meta/${entries.at(-1)?.tag.slice(0, 4)}_snapshot.json`));
// Names from both sides are joined, so an added or dropped table is found too: it is undefined on
// one side.
for (const kind of ["tables", "sequences"])
  for (const name of new Set([...Object.keys(now[kind]), ...Object.keys(last[kind])]))
    if (!isDeepStrictEqual(now[kind][name], last[kind][name]))
      faults.push(`${name} differs from the last migration: run "npm run migration".`);

if (faults.length > 0) {
  console.error(faults.join("\n"));
  process.exit(1);
}
