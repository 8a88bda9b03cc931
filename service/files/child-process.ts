import { fork, type Serializable } from "node:child_process";
import { readFile } from "node:fs/promises";

const maxMemory = 768 * 1024 * 1024;

/** Buffers lie outside the heap that the flag bounds, so the whole process is watched where the system tells its use. */
async function useOf(pid?: number) {
  const stat = await readFile(`/proc/${pid}/stat`, "utf8").catch(() => "");
  const fields = stat
    .slice(stat.lastIndexOf(")") + 2)
    .split(" ")
    .map(Number);
  const [userTicks = 0, systemTicks = 0] = fields.slice(11);
  return { seconds: (userTicks + systemTicks) / 100, memory: (fields[21] ?? 0) * 4096 };
}

/**
 * Has a script answer one message in a process of its own, without our settings: a small upload can unpack to
 * gigabytes. Gives nothing where the process ran out of memory or of its seconds. They are processor time, since a busy
 * machine is no fault of the file.
 */
export async function askChildProcess<Answer>(
  script: URL,
  message: Serializable,
  seconds: number,
  mayRepeat = true,
): Promise<Answer | undefined> {
  const child = fork(script, {
    cwd: import.meta.dirname,
    // Windows cannot start a process without it.
    env: { SystemRoot: process.env.SystemRoot },
    execArgv: ["--import", "tsx", "--max-old-space-size=512"],
    serialization: "advanced",
    stdio: "ignore",
    timeout: seconds * 10_000,
    killSignal: "SIGKILL",
  });
  const watch = setInterval(async () => {
    const used = await useOf(child.pid);
    if (used.memory > maxMemory || used.seconds > seconds) child.kill("SIGKILL");
  }, 100);
  const answer = await new Promise<Answer | undefined>((resolve, reject) => {
    child
      .once("message", (answer) => resolve(answer as Answer))
      // Not once: a second error without a listener would end the service.
      .on("error", reject)
      .once("exit", () => resolve(undefined));
    // A failed send means that the process has died, which "exit" reports.
    child.send(message, () => {});
  }).finally(() => {
    clearInterval(watch);
    child.kill("SIGKILL");
  });
  // A stop of the service reaches its children, too, and it still answers the requests that it has.
  const wasStopped = child.signalCode === "SIGTERM" || child.signalCode === "SIGINT";
  if (answer !== undefined || !wasStopped) return answer;
  if (!mayRepeat) throw new Error(`A process was ended by ${child.signalCode} twice.`);
  return askChildProcess(script, message, seconds, false);
}
