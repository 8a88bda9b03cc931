import { pathToFileURL } from "node:url";
import { withServer } from "../service/testing/server-databases";

export const isMain = (url: string) => url === pathToFileURL(process.argv[1] ?? "").href;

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
