import { existsSync } from "node:fs";
import { mkdir, open } from "node:fs/promises";
import { dirname, join } from "node:path";
import { unwritable, writeDurably } from "../core/data-folder";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { SettingsError } from "../core/settings";
import { attachment } from "../tables/files";

const folders = ["files", "pending-files", "generated", "model-tests"] as const;

/**
 * Makes the folders for files. Later writes never do: when a mounted disk is gone they must fail, or the files lie
 * hidden beneath its mount point once it is back.
 */
export async function prepareStorage(db: Db, dataDir: string) {
  const [known] = await db.select({ id: attachment.id }).from(attachment).limit(1);
  const files = join(dataDir, "files");
  if (known && !existsSync(files))
    throw new SettingsError(
      `The database has attachments, but ${files} is missing. Is its disk mounted? To start without the files, make that folder.`,
    );
  for (const folder of folders) await mkdir(join(dataDir, folder), { recursive: true, mode: 0o700 });
}

/** As `writeDurably`, but a disk that is full, read-only or gone is told as a refusal. */
export async function storeFile(
  path: string,
  content: Uint8Array | string,
  advice = "Please try again later.",
  messageKey = "refusal_notStored",
) {
  await writeDurably(path, content).catch((error) => {
    const cause = unwritable(dirname(path), error);
    throw new Refusal(507, `The file could not be stored. ${advice}`, { messageKey }, { cause });
  });
}

/** The file's bytes; undefined when it is missing. */
export async function readStored(path: string) {
  const file = await open(path).catch((error) => {
    if (error.code !== "ENOENT") throw error;
  });
  return file?.createReadStream();
}
