/*
 * Runs small scripts as real processes through `askChildProcess`, to see how it tells used-up
 * processor time, a stop and a kill apart. Each script lies in a temporary folder that goes when
 * its test finishes.
 */
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { expect, onTestFinished, test } from "vitest";
import { askChildProcess } from "./child-process";

async function scriptWith(source: string) {
  const folder = await mkdtemp(join(tmpdir(), "child-process-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const path = join(folder, "script.mjs");
  await writeFile(path, source);
  return pathToFileURL(path);
}

test("work beyond its seconds is ended, and time in which the machine was busy with others does not count", async () => {
  const script = await scriptWith(`process.once("message", (work) => {
    while (work === "endless");
    setTimeout(() => process.send("done"), 4000);
  });`);
  // The limit is 3 seconds. "waiting" takes 4 by the clock but hardly any processor time, so it
  // answers, while "endless" burns its 3 and is killed.
  const ask = (work: string) => askChildProcess(script, work, 3);
  expect(await Promise.all([ask("endless"), ask("waiting")])).toEqual([undefined, "done"]);
});

test("a process that a stop of the service ended is asked once more, and one that was killed is not", async () => {
  // The log beside the script counts the runs across processes. With `times` 1, the first run
  // finds length 1 and ends itself, the second finds 2 and answers.
  const script = await scriptWith(`
    import { appendFileSync, readFileSync } from "node:fs";
    process.once("message", ([signal, times]) => {
      const log = import.meta.filename + signal + times;
      appendFileSync(log, ".");
      if (readFileSync(log).length > times) process.send("done");
      else process.kill(process.pid, signal);
    });`);
  const ask = (signal: string, times: number) => askChildProcess(script, [signal, times], 30);
  expect(await Promise.all([ask("SIGTERM", 1), ask("SIGINT", 1), ask("SIGKILL", 1)])).toEqual([
    "done",
    "done",
    undefined,
  ]);
  await expect(ask("SIGTERM", 2)).rejects.toThrow("twice");
});
