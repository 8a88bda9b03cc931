import { fork, type Serializable } from "node:child_process";
import { readFile } from "node:fs/promises";

const maxMemory = 768 * 1024 * 1024;

/** Buffers lie outside the heap that the flag bounds, so the whole process is watched where the system tells its size. */
async function memoryOf(pid?: number): Promise<number> {
  const pages = await readFile(`/proc/${pid}/statm`, "utf8").catch(() => "0 0");
  return Number(pages.split(" ")[1]) * 4096;
}

/**
 * Has a script answer one message in a process of its own, without our settings: a small upload can unpack to
 * gigabytes. Gives nothing where the process ran out of time or memory.
 */
export function askChildProcess<Answer>(script: URL, message: Serializable, seconds: number) {
  const child = fork(script, {
    cwd: import.meta.dirname,
    // Windows cannot start a process without it.
    env: { SystemRoot: process.env.SystemRoot },
    execArgv: ["--import", "tsx", "--max-old-space-size=512"],
    serialization: "advanced",
    stdio: "ignore",
    timeout: seconds * 1000,
    killSignal: "SIGKILL",
  });
  const watch = setInterval(
    async () => (await memoryOf(child.pid)) > maxMemory && child.kill("SIGKILL"),
    100,
  );
  return new Promise<Answer | undefined>((resolve, reject) => {
    child
      .once("message", (answer) => resolve(answer as Answer))
      .once("error", reject)
      .once("exit", () => resolve(undefined));
    // A failed send means that the process has died, which "exit" reports.
    child.send(message, () => {});
  }).finally(() => {
    clearInterval(watch);
    child.kill("SIGKILL");
  });
}
