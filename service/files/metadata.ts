import { fork } from "node:child_process";
import { once } from "node:events";
import { createRequire } from "node:module";
import { join } from "node:path";
import { Worker } from "node:worker_threads";
import { limiter } from "../core/limiter";
import { stripPicture } from "./pictures";

const mostSeconds = 10;
const limited = limiter(2);

/**
 * A document of a megabyte can unpack to gigabytes, or keep its reader busy for minutes. So it is read in a process
 * of its own, which knows no secrets, while everybody else is served, and given up after a while.
 */
function documentWithoutOwner(document: Buffer): Promise<Buffer | undefined> {
  return new Promise((resolve) => {
    const reader = fork(new URL("./document-process.ts", import.meta.url), {
      cwd: import.meta.dirname,
      // Windows starts nothing without it.
      env: { SystemRoot: process.env.SystemRoot },
      execArgv: ["--import", "tsx"],
      serialization: "advanced",
      stdio: ["ignore", "ignore", "ignore", "ipc"],
      timeout: mostSeconds * 1000,
      killSignal: "SIGKILL",
    });
    reader.once("message", ({ plain }: { plain?: Uint8Array }) => resolve(plain && Buffer.from(plain)));
    reader.once("error", () => resolve(undefined));
    reader.once("exit", () => resolve(undefined));
    reader.send(document, () => {});
  });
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
 * The file without what it tells besides its content: where a picture was taken, and by whom. A document that goes
 * with an anonymous concern loses its author; nothing is given for one from which that cannot be taken.
 */
export async function stripMetadata(
  file: Buffer,
  kind: string,
  anonymous = false,
): Promise<Buffer | undefined> {
  if (kind === "pdf") return anonymous ? limited(() => documentWithoutOwner(file)) : file;
  return file.length > maxInlineBytes ? limited(() => stripInWorker(file, kind)) : stripPicture(file, kind);
}
