import { join } from "node:path";
import { askChildProcess } from "./child-process";
import { stripPicture } from "./pictures";
import { bytesOfWorker, whenDue } from "./worker";

const timeoutSeconds = 10;

async function stripDocument(document: Buffer): Promise<Buffer | undefined> {
  const script = new URL("./document-process.ts", import.meta.url);
  const answer = await askChildProcess<{ stripped?: Uint8Array }>(script, document, timeoutSeconds);
  return answer?.stripped && Buffer.from(answer.stripped);
}

/** Larger pictures would hold up other requests, a crafted one for seconds. */
const maxInlineBytes = 256 * 1024;

const stripInWorker = (picture: Buffer, kind: string) =>
  bytesOfWorker(join(import.meta.dirname, "pictures.ts"), "stripPicture", picture, kind);

/**
 * Removes location and author from a picture, and the author from an anonymous PDF. Returns undefined where that
 * fails. What takes no time waits for nobody.
 */
export async function stripMetadata(
  sender: { userId: number },
  file: Buffer,
  kind: string,
  anonymous = false,
): Promise<Buffer | undefined> {
  if (kind === "pdf") return anonymous ? whenDue(sender, () => stripDocument(file)) : file;
  return file.length > maxInlineBytes
    ? whenDue(sender, () => stripInWorker(file, kind))
    : stripPicture(file, kind);
}
