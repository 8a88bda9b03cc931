import { once } from "node:events";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Worker } from "node:worker_threads";
import { expect, onTestFinished, test } from "vitest";
import { bytesOfWorker } from "./worker";

const source = `
  exports.thread = () => Buffer.from(String(require("node:worker_threads").threadId));
  exports.fail = async () => { throw new Error("unreadable"); };
  exports.end = () => process.exit();`;

test("a worker takes one task after the other, and one that breaks fails no task but its own", async () => {
  const folder = await mkdtemp(join(tmpdir(), "worker-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const path = join(folder, "tasks.cjs");
  await writeFile(path, source);
  const run = async (name: string) => String(await bytesOfWorker(path, name));

  const started = once(process, "worker") as Promise<[Worker]>;
  const thread = await run("thread");
  expect(await run("thread")).toBe(thread);
  const [worker] = await started;
  // Ends it while it is idle.
  await worker.terminate();
  const failed = expect(run("fail")).rejects.toThrow("unreadable");
  expect(await run("thread")).not.toBe(thread);
  await failed;
  await expect(run("end")).rejects.toThrow("ended");
  expect(await run("thread")).not.toBe(thread);
});
