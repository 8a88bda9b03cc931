import { once } from "node:events";
import { createRequire } from "node:module";
import { join } from "node:path";
import { Worker } from "node:worker_threads";
import { inTurn, limiter } from "../core/limiter";
import { askChildProcess } from "./child-process";
import { stripPicture } from "./pictures";

const timeoutSeconds = 10;
const limited = limiter(2);

async function stripDocument(document: Buffer): Promise<Buffer | undefined> {
  const script = new URL("./document-process.ts", import.meta.url);
  const answer = await askChildProcess<{ stripped?: Uint8Array }>(script, document, timeoutSeconds);
  return answer?.stripped && Buffer.from(answer.stripped);
}

/** Larger pictures would hold up other requests, a crafted one for seconds. */
const maxInlineBytes = 256 * 1024;

async function stripInWorker(picture: Buffer, kind: string): Promise<Buffer> {
  // A worker does not inherit the TypeScript loader.
  const loader = JSON.stringify(createRequire(import.meta.url).resolve("tsx/cjs/api"));
  const source = JSON.stringify(join(import.meta.dirname, "picture-worker.ts"));
  const worker = new Worker(`require(${loader}).require(${source}, ${source})`, {
    eval: true,
    execArgv: [],
    workerData: { picture, kind },
  });
  const [stripped] = await once(worker, "message").finally(() => worker.terminate());
  return Buffer.from(stripped.buffer);
}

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
  const whenDue = <T>(work: () => Promise<T>) => inTurn(sender, () => limited(work));
  if (kind === "pdf") return anonymous ? whenDue(() => stripDocument(file)) : file;
  return file.length > maxInlineBytes ? whenDue(() => stripInWorker(file, kind)) : stripPicture(file, kind);
}
