import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { expect, test } from "vitest";
import { askChildProcess } from "./child-process";

test("work beyond its seconds is ended, and time in which the machine was busy with others does not count", async () => {
  const folder = await mkdtemp(join(tmpdir(), "child-process-"));
  const script = pathToFileURL(join(folder, "script.mjs"));
  const source = `process.once("message", (work) => {
    while (work === "endless");
    setTimeout(() => process.send("done"), 4000);
  });`;
  await writeFile(script, source);
  const ask = (work: string) => askChildProcess(script, work, 3);
  expect(await Promise.all([ask("endless"), ask("waiting")])).toEqual([undefined, "done"]);
  await rm(folder, { recursive: true });
});
