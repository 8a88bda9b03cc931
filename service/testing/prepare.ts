import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { PGlite } from "@electric-sql/pglite";
import type { TestProject } from "vitest/node";
import { loadReferenceData } from "../app";
import { readConfig } from "../core/config";
import { openDatabase } from "../core/database";
import { addDemo } from "../demo/start";
import { template, withServer } from "./server-databases";

declare module "vitest" {
  interface ProvidedContext {
    /** A migrated database with the demo organisation, to be copied by each test file. */
    preparedDatabase: string;
  }
}

/** Migrates and fills one database for all tests; they take copies, which is much quicker. */
export default async function prepare(project: TestProject) {
  const folder = mkdtempSync(join(tmpdir(), "service-tests-"));
  const server = process.env.TEST_DATABASE_URL;
  if (server)
    await withServer(server, async (query) => {
      await query(`drop database if exists ${template}`);
      await query(`create database ${template}`);
    });
  const database = await openDatabase(server ? { url: new URL(`/${template}`, server).href } : {});
  await loadReferenceData(database.db, readConfig({}));
  await addDemo(database.db, "Concern-2026");
  const file = join(folder, "database.tar");
  if (!server) {
    const { $client: engine } = database.db as unknown as { $client: PGlite };
    writeFileSync(file, await (await engine.dumpDataDir("none")).bytes());
  }
  await database.close();
  project.provide("preparedDatabase", file);
  return () => rmSync(folder, { recursive: true, force: true });
}
