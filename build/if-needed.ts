/*
 * Keeps dist/client at least as new as its sources, and runs the build in a child process when it
 * is not. The modification times are compared twice: first without a lock, so that an up-to-date
 * build costs no waiting, and again under the lock on dist, because another process may have built
 * during the wait. Permission errors on the way become a SettingsError with advice, while others
 * pass through unchanged.
 */
import { fork } from "node:child_process";
import { once } from "node:events";
import { accessSync, constants, mkdirSync, readdirSync, statSync } from "node:fs";
import { join, resolve } from "node:path";
import { setTimeout } from "node:timers/promises";
import { tryLockFolder } from "../service/core/data-folder";
import { SettingsError } from "../service/core/settings";

const root = resolve(import.meta.dirname, "..");

function newest(folder: string): number {
  // The listing holds subfolders too, so deleting a file inside one also counts as a change,
  // through the folder's own time. The 0 below stands in for an empty folder, where Math.max alone
  // would give -Infinity.
  const files = readdirSync(join(root, folder), { recursive: true, encoding: "utf8" });
  return Math.max(0, ...files.map((file) => statSync(join(root, folder, file)).mtimeMs));
}

function isBuilt(): boolean {
  const built = statSync(join(root, "dist/client/index.html"), { throwIfNoEntry: false });
  if (!built) return false;
  const changed = Math.max(
    newest("client"),
    newest("contract"),
    newest("build"),
    newest("docs"),
    ...["package-lock.json", "vite.config.ts"].map((file) => statSync(join(root, file)).mtimeMs),
  );
  // An equal time counts as built.
  return built.mtimeMs >= changed;
}

/** A build empties its folder first, so processes that start together take turns. */
async function waitForTurn() {
  mkdirSync(join(root, "dist"), { recursive: true });
  // Fails with a permission error before any lock is tried, and buildClientIfNeeded turns that
  // into advice.
  accessSync(join(root, "dist"), constants.W_OK);
  for (;;) {
    const release = await tryLockFolder(join(root, "dist"));
    if (release) return release;
    // Between 100 and 500 ms, at random, so that waiting processes do not keep retrying in step.
    await setTimeout(100 + 400 * Math.random());
  }
}

/** Builds the pages when there are none or when their sources are newer. */
export async function buildClientIfNeeded() {
  if (isBuilt()) return;
  try {
    await buildClient();
  } catch (error) {
    const { code = "" } = error as NodeJS.ErrnoException;
    if (!["EACCES", "EPERM", "EROFS"].includes(code)) throw error;
    throw new SettingsError(
      `The pages are not built, or older than their sources, and this user cannot write them. As the owner of ${root}, run: npm run build`,
    );
  }
}

async function buildClient() {
  const release = await waitForTurn();
  try {
    if (isBuilt()) return;
    console.log("Building the pages ...");
    // The build empties all of these.
    for (const entry of readdirSync(join(root, "dist"), { recursive: true, withFileTypes: true }))
      if (entry.isDirectory()) accessSync(join(entry.parentPath, entry.name), constants.W_OK);
    await runVite();
  } finally {
    await release();
  }
}

/** A process of its own gives its memory back. */
async function runVite() {
  // By default, it would also write into node_modules. We have a lock of our own.
  const options = ["--logLevel", "warn", "--configLoader", "native", "--bypass-lock"];
  const vite = join(root, "node_modules/vite/bin/vite.js");
  const child = fork(vite, ["build", ...options], { cwd: root, execArgv: ["--import", "tsx"] });
  // Ends the build along with this process; the listener comes off again once the child is gone.
  const end = () => child.kill();
  process.once("exit", end);
  // When a signal ends the child, the code is null and the signal has its name, so only a plain 0
  // counts as success.
  const [code, signal] = await once(child, "exit");
  process.off("exit", end);
  if (code === 0) return;
  const reason = signal ? `${signal} ended the build, perhaps for lack of memory.` : "See above.";
  throw new SettingsError(`The pages could not be built. ${reason}`);
}
