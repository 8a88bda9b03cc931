import { once } from "node:events";
import { createRequire } from "node:module";
import { Worker } from "node:worker_threads";
import { limiter, oneFileAtATime } from "../core/limiter";

const limited = limiter(2);

/** Waits until a worker or process is free, and until this person's earlier ones have ended. */
export const whenDue = <T>(sender: { userId: number }, work: () => Promise<T>) =>
  oneFileAtATime(sender, () => limited(work));

/** Each with the timer that ends it: a worker keeps the fonts of its earlier tasks in memory. */
const idle = new Map<Worker, NodeJS.Timeout>();

function end(worker: Worker) {
  // First, so that no task gets a worker that is ending.
  idle.delete(worker);
  void worker.terminate();
}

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

async function ask(worker: Worker, task: [path: string, name: string, given: unknown[]]): Promise<Buffer> {
  clearTimeout(idle.get(worker));
  idle.delete(worker);
  worker.ref();
  worker.postMessage(task);
  // A failed task ends its worker, and a new one takes the next.
  const [bytes] = await once(worker, "message");
  idle.set(worker, setTimeout(end, 60_000, worker).unref());
  // The process may end while its workers are idle.
  worker.unref();
  return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
}

/** Calls a function of a module beside the others' requests, and gives the bytes that it returns. */
export async function bytesOfWorker(path: string, name: string, ...given: unknown[]): Promise<Buffer> {
  // The latest, so that the others get old enough to end.
  const kept = [...idle.keys()].at(-1);
  if (!kept) return ask(startWorker(), [path, name, given]);
  return ask(kept, [path, name, given]).catch((error) => {
    // Its earlier tasks may have left too little room.
    if (error.code === "ERR_WORKER_OUT_OF_MEMORY") return ask(startWorker(), [path, name, given]);
    throw error;
  });
}
