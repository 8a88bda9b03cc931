import { once } from "node:events";
import { createRequire } from "node:module";
import { Worker } from "node:worker_threads";
import { limiter, oneFileAtATime } from "../core/limiter";

const limited = limiter(2);

/** Waits until a worker or process is free, and until this person's earlier ones have ended. */
export const whenDue = <T>(sender: { userId: number }, work: () => Promise<T>) =>
  oneFileAtATime(sender, () => limited(work));

const idle = new Set<Worker>();

function startWorker(): Worker {
  // A worker does not inherit the TypeScript loader. Without the setting, one that breaks leaves a dead process behind.
  const loader = JSON.stringify(createRequire(import.meta.url).resolve("tsx/cjs/api"));
  const source = `
    process.env.ESBUILD_WORKER_THREADS = "0";
    require(${loader}).register();
    const { parentPort } = require("node:worker_threads");
    parentPort.on("message", async ([path, name, given]) =>
      parentPort.postMessage(await require(path)[name](...given)));`;
  const worker = new Worker(source, { eval: true, execArgv: [] });
  worker.on("error", () => idle.delete(worker));
  worker.on("exit", () => worker.emit("error", new Error("The worker has ended.")));
  return worker;
}

/** Calls a function of a module beside the others' requests, and gives the bytes that it returns. */
export async function bytesOfWorker(path: string, name: string, ...given: unknown[]): Promise<Buffer> {
  const [worker = startWorker()] = idle;
  idle.delete(worker);
  worker.ref();
  worker.postMessage([path, name, given]);
  // A failed task ends its worker, and a new one takes the next.
  const [bytes] = await once(worker, "message");
  idle.add(worker);
  // The process may end while its workers are idle.
  worker.unref();
  return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
}
