import { once } from "node:events";
import { createRequire } from "node:module";
import { Worker } from "node:worker_threads";
import { limiter, oneFileAtATime } from "../core/limiter";

const limited = limiter(2);

/** Waits until a worker or process is free, and until this person's earlier ones have ended. */
export const whenDue = <T>(sender: { userId: number }, work: () => Promise<T>) =>
  oneFileAtATime(sender, () => limited(work));

/** Runs a script beside the others' requests, and gives the bytes that it posts. */
export async function bytesOfWorker(script: string, workerData: unknown): Promise<Buffer> {
  // A worker does not inherit the TypeScript loader.
  const loader = JSON.stringify(createRequire(import.meta.url).resolve("tsx/cjs/api"));
  const source = JSON.stringify(script);
  const worker = new Worker(`require(${loader}).require(${source}, ${source})`, {
    eval: true,
    execArgv: [],
    workerData,
  });
  const [bytes] = await once(worker, "message").finally(() => worker.terminate());
  return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
}
