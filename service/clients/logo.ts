import { readdir } from "node:fs/promises";
import { join, parse } from "node:path";

export const logoTypes: Record<string, string> = {
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".gif": "image/gif",
  ".ico": "image/x-icon",
  ".svg": "image/svg+xml",
};

/** The file in the folder "clientlogo" that is named by the client's code. */
export async function logoOf(dataDir: string, { code }: { code: string }) {
  const files = await readdir(join(dataDir, "clientlogo")).catch(() => []);
  const isOwn = ({ name, ext }: { name: string; ext: string }) =>
    name.toLowerCase() === code.toLowerCase() && ext.toLowerCase() in logoTypes;
  return files.find((file) => isOwn(parse(file))) ?? null;
}
