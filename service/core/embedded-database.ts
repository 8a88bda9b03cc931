import fs, { existsSync } from "node:fs";
import { readdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { PGlite } from "@electric-sql/pglite";
import { pg_trgm } from "@electric-sql/pglite/contrib/pg_trgm";
import { NodeFS } from "@electric-sql/pglite/nodefs";
import { lockDataFolder, syncPath, unwritable, writeDurably } from "./data-folder";
import { oneQueryAtATime } from "./limiter";
import { SettingsError } from "./settings";

const extensions = { pg_trgm };

interface Runtime {
  NODEFS: {
    stream_ops: { fsync?(stream: { nfd?: number }): number };
    /** The engine's own number for an error of Node's. */
    convertNodeCode(error: unknown): number;
  };
}

/** PGlite's own file system ignores `fsync`; this one passes it on. */
class SyncingFiles extends NodeFS {
  override async init(...args: Parameters<NodeFS["init"]>) {
    const options = await super.init(...args);
    const passOnSync = (runtime: unknown) => {
      const { NODEFS } = runtime as Runtime;
      NODEFS.stream_ops.fsync = ({ nfd }) => {
        try {
          if (nfd !== undefined) fs.fsyncSync(nfd);
          return 0;
        } catch (error) {
          return NODEFS.convertNodeCode(error);
        }
      };
    };
    options.emscriptenOpts.preRun?.unshift(passOnSync);
    return options;
  }
}

const inMemory = [
  ...PGlite.defaultStartParams,
  // Filling a new log file with zeros would stop every request for half a second.
  ...["-c", "wal_init_zero=off"],
  // Indexes of words collect what is new, and one report pays for all of it: less at a time takes less long.
  ...["-c", "gin_pending_list_limit=1MB"],
];
/** "-F" switches syncing off, and `fdatasync` does nothing in this build. */
const onDisk = [
  ...inMemory.filter((one) => one !== "-F"),
  ...["-c", "wal_sync_method=fsync", "-c", "log_line_prefix="],
];

/** ENOSPC in WebAssembly. */
const noSpace = 51;

/** After a panic, as on a full disk, the next query would keep this process busy for ever. */
function exitOnPanic(logLine: string): boolean {
  // Further lines of a message, which may quote what people wrote, begin with a tab.
  const [, reason] = /^PANIC: +(.*)/.exec(logLine) ?? [];
  if (reason) {
    console.error(`The database has stopped: ${reason}. Mend that, and start the service again.`);
    process.exit(1);
  }
  return false;
}

async function openFolder(dataDir: string) {
  const folder = join(dataDir, "database");
  // While this marker exists the folder holds no data yet, only what a killed first start left.
  const marker = join(dataDir, "database-incomplete");
  if (existsSync(marker)) await rm(folder, { recursive: true, force: true });
  else if (!existsSync(folder)) await writeDurably(marker, "");
  const engine = await PGlite.create({
    fs: new SyncingFiles(folder),
    extensions,
    startParams: onDisk,
    onStderr: exitOnPanic,
  }).catch((error) => {
    if (error.errno !== noSpace) throw error;
    throw new SettingsError(unwritable(folder, { ...error, code: "ENOSPC" }));
  });
  if (existsSync(marker)) {
    for (const name of ["", ...(await readdir(folder, { recursive: true }))])
      await syncPath(join(folder, name));
    await rm(marker);
    await syncPath(dataDir);
  }
  return engine;
}

/** Starts the database inside this process: on its files in `dataDir`, which it locks, or else in memory. */
export async function startEngine(dataDir?: string, loadDataDir?: Blob) {
  const release = dataDir ? await lockDataFolder(dataDir) : undefined;
  const engine = await (dataDir
    ? openFolder(dataDir)
    : PGlite.create({ extensions, loadDataDir, startParams: inMemory }));
  const { query, transaction } = engine;
  engine.query = (...request) => oneQueryAtATime(() => query.apply(engine, request)) as never;
  engine.transaction = (...work) => oneQueryAtATime(() => transaction.apply(engine, work)) as never;
  return { engine, close: () => engine.close().finally(release) };
}
