/*
 * Checks how `bytesOfWorker` reuses, replaces and ends its workers. The tasks run in real threads,
 * and most give back their thread's id, so equal ids mean that a worker was kept. Idle workers are
 * shared by the whole module, so the order of the calls matters.
 */
import { once } from "node:events";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Worker } from "node:worker_threads";
import { expect, onTestFinished, test, vi } from "vitest";
import { bytesOfWorker } from "./worker";

/**
 * Each worker loads the module once and has its own `tasks`: the second `fill` in a thread fails,
 * while a new thread starts again at 0.
 */
const source = `
  exports.thread = () => Buffer.from(String(require("node:worker_threads").threadId));
  exports.fail = async () => { throw new Error("unreadable"); };
  exports.end = () => process.exit();
  let tasks = 0;
  exports.fill = () => {
    if (tasks++) throw Object.assign(new Error("full"), { code: "ERR_WORKER_OUT_OF_MEMORY" });
    return exports.thread();
  };`;

async function taskRunner() {
  const folder = await mkdtemp(join(tmpdir(), "worker-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const path = join(folder, "tasks.cjs");
  await writeFile(path, source);
  return async (name: string) => String(await bytesOfWorker(path, name));
}

test("a worker takes one task after the other, and one that breaks fails no task but its own", async () => {
  const run = await taskRunner();
  const started = once(process, "worker") as Promise<[Worker]>;
  const thread = await run("thread");
  expect(await run("thread")).toBe(thread);
  const [worker] = await started;
  // Ends it while it is idle.
  await worker.terminate();
  // Not awaited yet: the failing worker is not idle, so the next task must start another.
  const failed = expect(run("fail")).rejects.toThrow("unreadable");
  expect(await run("thread")).not.toBe(thread);
  await failed;
  await expect(run("end")).rejects.toThrow("ended");
  expect(await run("thread")).not.toBe(thread);
});

test("a worker ends after a minute without a task, and one that earlier tasks have filled hands its task to a new one", async () => {
  const run = await taskRunner();
  const thread = await run("fill");
  expect(await run("fill")).not.toBe(thread);

  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const first = await run("thread");
  vi.advanceTimersByTime(59_000);
  expect(await run("thread")).toBe(first);
  // 118 seconds after the first task the worker still lives, because the task in between started
  // its minute anew.
  vi.advanceTimersByTime(59_000);
  expect(await run("thread")).toBe(first);
  vi.advanceTimersByTime(60_000);
  expect(await run("thread")).not.toBe(first);
});
