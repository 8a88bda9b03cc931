import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { eq } from "drizzle-orm";
import type { FastifyInstance } from "fastify";
import { endpointPath, type ServiceRoot } from "../contract/roots";
import { buildApp } from "../service/app";
import { readConfig } from "../service/core/config";
import { type Db, openDatabase, single } from "../service/core/database";
import { hashSecret } from "../service/core/secrets";
import { sessionCookie } from "../service/requests/caller";
import { account } from "../service/tables/people";
import { loginSession } from "../service/tables/sign-in";
import { withServer } from "../service/testing/server-databases";

export function median(values: number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)] ?? 0;
}

const warmUps = 5;

/** The median milliseconds of each task. They run in turns, so that whatever else the machine does slows all. */
export async function compare(tasks: ((round: number) => Promise<number>)[], rounds = 20) {
  const times = tasks.map((): number[] => []);
  for (let round = 0; round < warmUps + rounds; round++)
    for (const [i, task] of tasks.entries()) times[i]?.push(await task(round));
  return times.map((all) => median(all.slice(warmUps)));
}

/** Two times, and how many times the first the second is. */
export const comparedCells = ([few = 0, many = 0]: number[]) => [
  `${few.toFixed(1)} ms`,
  `${many.toFixed(1)} ms`,
  (many / few).toFixed(2),
];

/** A table that reads well in a terminal and in a note. */
export function print(title: string, head: string[], rows: (string | number)[][]) {
  const all = [head, ...rows.map((row) => row.map(String))];
  const widths = head.map((_, i) => Math.max(...all.map((row) => (row[i] ?? "").length)));
  console.log(`\n${title}`);
  for (const row of all) console.log(`  ${row.map((cell, i) => cell.padEnd(widths[i] ?? 0)).join("  ")}`);
}

/** The address of an empty database on the server of BENCH_DATABASE_URL; undefined without that setting. */
export async function newServerDatabase(name: string): Promise<string | undefined> {
  const server = process.env.BENCH_DATABASE_URL;
  if (!server) return undefined;
  await withServer(server, async (query) => {
    await query(`drop database if exists ${name}`);
    await query(`create database ${name}`);
  });
  return new URL(`/${name}`, server).href;
}

/** The service in this process, on a new database. */
export async function openApp(name: string, settings: NodeJS.ProcessEnv = {}) {
  const dataDir = mkdtempSync(join(tmpdir(), "bench-"));
  const { db, close } = await openDatabase({ url: await newServerDatabase(name) });
  const app = await buildApp(readConfig({ DATA_DIR: dataDir, ...settings }), db);
  const stop = async () => {
    await app.close();
    await close();
    rmSync(dataDir, { recursive: true });
  };
  return { app, db, stop };
}

/** Signs somebody in. What it gives sends a request and takes its milliseconds. */
export async function signInTo({ app, db }: { app: FastifyInstance; db: Db }, loginName: string) {
  const { id: accountId, clientId } = single(
    await db.select().from(account).where(eq(account.loginName, loginName)),
  );
  const expiresAt = new Date(Date.now() + 3600_000);
  await db.insert(loginSession).values({ accountId, cookieHash: hashSecret(loginName), expiresAt });
  return async (endpoint: string, asked: object, root: ServiceRoot = "restVoxtrelWorkListWsUrl") => {
    const start = performance.now();
    const answer = await app.inject({
      method: "POST",
      url: endpointPath(root, endpoint),
      headers: { cookie: `${sessionCookie}=${loginName}` },
      payload: { projectId: -1, userId: accountId, clientId, languageId: 1, ...asked },
    });
    if (answer.json().responseCode !== 100) throw new Error(`${endpoint}: ${answer.body}`);
    return performance.now() - start;
  };
}
export type Ask = Awaited<ReturnType<typeof signInTo>>;
