import { spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { type AddressInfo, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { withServer } from "../service/testing/server-databases";

export const isMain = (url: string) => url === pathToFileURL(process.argv[1] ?? "").href;

export const ownCheckout = resolve(import.meta.dirname, "..");

export function median(values: number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)] ?? 0;
}

/** A table that reads well in a terminal and in a note. */
export function print(title: string, head: string[], rows: (string | number)[][]) {
  const all = [head, ...rows.map((row) => row.map(String))];
  const widths = head.map((_, i) => Math.max(...all.map((row) => (row[i] ?? "").length)));
  console.log(`\n${title}`);
  for (const row of all) console.log(`  ${row.map((cell, i) => cell.padEnd(widths[i] ?? 0)).join("  ")}`);
}

export async function freePort(): Promise<number> {
  const probe = createServer().listen(0, "127.0.0.1");
  await new Promise((done) => probe.once("listening", done));
  const { port } = probe.address() as AddressInfo;
  await new Promise((done) => probe.close(done));
  return port;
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

interface RunningService {
  url: string;
  /** Milliseconds from the command to the first answer. */
  startedIn: number;
  stop(): Promise<void>;
}

/** Starts the service as `npm start` does, with data of its own or in the given folder. */
export async function startService(
  dataDir?: string,
  settings: NodeJS.ProcessEnv = {},
  cwd = ownCheckout,
): Promise<RunningService> {
  const own = dataDir ? undefined : mkdtempSync(join(tmpdir(), "bench-"));
  const port = await freePort();
  const url = `http://127.0.0.1:${port}/`;
  const started = performance.now();
  const env = { ...process.env, ...settings, PORT: String(port), DATA_DIR: dataDir ?? own };
  const service = spawn("npm", ["start"], { cwd, env, detached: true });
  let output = "";
  for (const stream of [service.stdout, service.stderr]) stream.on("data", (chunk) => (output += chunk));
  // npm exits before the service does; their output closes when both have.
  const gone = new Promise((done) => service.once("close", done));
  while (!(await fetch(`${url}CVoxtrelApp/index`).catch(() => undefined))) {
    if (service.exitCode !== null) throw new Error(`The service did not start.\n${output}`);
    await new Promise((again) => setTimeout(again, 10));
  }
  return {
    url,
    startedIn: performance.now() - started,
    async stop() {
      if (service.pid) process.kill(-service.pid, "SIGTERM");
      await gone;
      if (own) rmSync(own, { recursive: true, force: true });
    },
  };
}
