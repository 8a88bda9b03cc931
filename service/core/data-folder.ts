import { createHash, randomBytes } from "node:crypto";
import { once } from "node:events";
import { chmod, mkdir, open, readdir, realpath, rm, stat } from "node:fs/promises";
import { connect, createServer } from "node:net";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { SettingsError } from "./settings";

/** Flushes a file, or a folder's list of names, to the disk. */
export async function syncPath(path: string) {
  // Windows cannot open a folder, nor flush a file that is open for reading.
  if (process.platform === "win32") return;
  const handle = await open(path);
  await handle.sync().finally(() => handle.close());
}

const reasons: Record<string, string> = {
  ENOSPC: "the disk is full",
  EROFS: "the disk is read-only",
  EACCES: "the service's user may not write there",
  EPERM: "the service's user may not write there",
  ENOENT: "it is missing",
};

/** Why a folder cannot be written, in an operator's words. */
export const unwritable = (folder: string, { code = "", message }: NodeJS.ErrnoException) =>
  `The folder ${folder} cannot be written: ${reasons[code] ?? (code || message)}.`;

/** Writes a new file that only this user can read and that survives a power cut. A failed write leaves nothing. */
export async function writeDurably(path: string, content: Uint8Array | string) {
  const file = await open(path, "wx", 0o600);
  try {
    await file
      .writeFile(content)
      .then(() => file.sync())
      .finally(() => file.close());
    await syncPath(dirname(path));
  } catch (error) {
    await rm(path, { force: true });
    throw error;
  }
}

/** Creates the folder, closes it to other users and makes sure that it can be written. */
export async function prepareDataFolder(dataDir: string) {
  try {
    await mkdir(dataDir, { recursive: true, mode: 0o700 });
    const probe = join(dataDir, `probe-${randomBytes(6).toString("hex")}`);
    await writeDurably(probe, "probe");
    await rm(probe);
  } catch (error) {
    throw new SettingsError(`${unwritable(dataDir, error as Error)} Mend that, or set DATA_DIR.`);
  }
  // One that was there already. A shared folder such as /tmp (sticky) or another owner's stays as it is.
  const { mode, uid } = await stat(dataDir);
  if (uid === process.getuid?.() && !(mode & 0o1000)) await chmod(dataDir, 0o700);
}

async function listenAt(path: string) {
  const server = createServer((socket) => socket.destroy()).unref();
  await once(server.listen(path), "listening");
  return async () => void (await once(server.close(), "close"));
}

async function isListening(path: string): Promise<boolean> {
  const socket = connect(path);
  return once(socket, "connect")
    .then(
      () => true,
      ({ code }) => code !== "ECONNREFUSED" && code !== "ENOENT",
    )
    .finally(() => socket.destroy());
}

/** Each process listens first and then looks for others, so two that start together cannot both win. */
async function lockBySocket(folder: string) {
  const own = `lock-${randomBytes(4).toString("hex")}`;
  // Longer socket paths are silently cut off.
  if (Buffer.byteLength(join(folder, own)) > 100) throw new RangeError("The path is too long for a socket.");
  const release = await listenAt(join(folder, own));
  for (const name of await readdir(folder)) {
    if (name === own || !/^lock-[0-9a-f]{8}$/.test(name)) continue;
    if (await isListening(join(folder, name))) return release().then(() => undefined);
    await rm(join(folder, name), { force: true });
  }
  return release;
}

/**
 * Takes the folder for this process and returns the release; nothing while another has it. The lock is a listening
 * socket: it ends with the process however that dies, where a stored process id could belong to another program later.
 */
export async function tryLockFolder(folder: string): Promise<(() => Promise<void>) | undefined> {
  const name = `quorvane-${createHash("sha256")
    .update(await realpath(folder))
    .digest("hex")
    .slice(0, 16)}`;
  const lockElsewhere = async () => {
    await mkdir(join(tmpdir(), name), { recursive: true, mode: 0o700 });
    return lockBySocket(join(tmpdir(), name));
  };
  if (process.platform === "win32") return listenAt(`\\\\.\\pipe\\${name}`).catch(() => undefined);
  // Some mounted file systems hold no sockets.
  return lockBySocket(folder).catch(lockElsewhere);
}

export async function lockDataFolder(dataDir: string): Promise<() => Promise<void>> {
  const release = await tryLockFolder(dataDir);
  if (!release)
    throw new SettingsError(
      `The service already runs on ${dataDir}. Stop it first, or set another DATA_DIR.`,
    );
  return release;
}
