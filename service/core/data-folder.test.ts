/*
 * Exercises the lock, the preparation and the crash recovery of a data folder on the real file
 * system. Where a process has to die or fail, the test starts a child that imports the service's
 * own modules, waits for its output or exit, and then opens the same folder from the test process.
 * All folders lie under one temporary root, which is removed at the end.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import fs, { chmodSync, mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { sql } from "drizzle-orm";
import { afterAll, expect, test, vi } from "vitest";
import { lockDataFolder, prepareDataFolder } from "./data-folder";
import { openDatabase } from "./database";

const root = mkdtempSync(join(tmpdir(), "data-"));
afterAll(() => rmSync(root, { recursive: true, force: true }));

function newFolder(name: string) {
  mkdirSync(join(root, name));
  return join(root, name);
}

/** Starts a module script beside the service's own, with the folder as its argument. */
const runScript = (script: string, dataDir: string) =>
  spawn(process.execPath, ["--import", "tsx", "--input-type=module", "-e", script, dataDir], {
    cwd: import.meta.dirname,
  });

test.each([
  ["short", "short"],
  ["too long for a socket", "long".repeat(30)],
])("a folder is held by one process, until that is killed (path %s)", async (_case, name) => {
  // The second name is 120 characters, which takes the socket path over the 100-byte limit, so
  // that case runs the fallback to a folder under the system's temporary directory.
  const dataDir = newFolder(name);
  // The lock's server is unreferenced and would not keep the child alive; reading stdin does.
  const script = `const { lockDataFolder } = await import("./data-folder.ts");
    await lockDataFolder(process.argv[1]); console.log("locked"); process.stdin.resume();`;
  const holder = runScript(script, dataDir);
  await once(holder.stdout, "data");
  // The refusal has to come before anything is created in the folder, hence the check for the
  // database directory.
  await expect(openDatabase({ dataDir })).rejects.toThrow("already runs");
  expect(fs.existsSync(join(dataDir, "database"))).toBe(false);
  holder.kill("SIGKILL");
  await once(holder, "exit");
  // SIGKILL leaves the socket file behind, and both calls have to get past it. Each listens before
  // it looks, so each may see the other and give up: no winner is allowed, two are not.
  const starts = await Promise.allSettled([lockDataFolder(dataDir), lockDataFolder(dataDir)]);
  const winners = starts.filter((start) => start.status === "fulfilled");
  expect(winners.length).toBeLessThan(2);
  await winners[0]?.value();
  // Whatever the race gave, the folder can be locked again once the winner has released it.
  await (await lockDataFolder(dataDir))();
});

test("a first start that was killed halfway is done again, and commits are synced", {
  timeout: 120_000,
}, async () => {
  const dataDir = newFolder("halfway");
  mkdirSync(join(dataDir, "database"));
  for (const name of ["database-incomplete", "database/PG_VERSION"]) writeFileSync(join(dataDir, name), "");
  const { db, close } = await openDatabase({ dataDir });
  // The spy starts after the database has opened, so only a sync caused by the create table can
  // satisfy the check.
  const synced = vi.spyOn(fs, "fsyncSync");
  await db.execute(sql`create table kept (id int)`);
  expect(synced).toHaveBeenCalled();
  await close();
  const again = await openDatabase({ dataDir });
  await again.db.execute(sql`select from kept`);
  await again.close();
});

test("a disk that becomes full ends the service with the reason, and the next start has what was stored", {
  timeout: 120_000,
}, async () => {
  const dataDir = newFolder("full");
  // The sync is replaced after the first table is stored, so only the second statement meets the
  // full disk.
  const script = `const { openDatabase } = await import("./database.ts");
    const { default: fs } = await import("node:fs");
    const { db } = await openDatabase({ dataDir: process.argv[1] });
    await db.execute("create table stored (id int)");
    fs.fsyncSync = () => { throw Object.assign(new Error(), { code: "ENOSPC" }); };
    await db.execute("create table lost (id int)");`;
  const service = runScript(script, dataDir);
  // Exit and stderr are awaited together, so neither is missed while waiting for the other.
  const [[code], said] = await Promise.all([once(service, "exit"), text(service.stderr)]);
  expect(said).toMatch(/^The database has stopped: .*No space left on device\. Mend that/m);
  expect(code).toBe(1);
  const { db, close } = await openDatabase({ dataDir });
  await db.execute(sql`select from stored`);
  await close();
});

test("an open folder is closed to other users, and one that cannot be written is named in one line", async () => {
  const dataDir = newFolder("open");
  // Set explicitly, since the mode that mkdir gives depends on the umask.
  chmodSync(dataDir, 0o755);
  await prepareDataFolder(dataDir);
  expect(statSync(dataDir).mode & 0o777).toBe(0o700);
  // A plain file as the parent makes mkdir fail for every user, even root, whom permissions would
  // not stop.
  writeFileSync(join(dataDir, "file"), "");
  await expect(prepareDataFolder(join(dataDir, "file", "data"))).rejects.toThrow(
    /^The folder .*data cannot be written: .* Mend that/,
  );
});
