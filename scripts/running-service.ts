/*
 * Runs the service as a child process on a free port and polls it until it answers. The caller
 * must call stop, since the detached process can outlive its parent and a temporary data folder is
 * removed only there.
 */
import { spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { type AddressInfo, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";

export const ownCheckout = resolve(import.meta.dirname, "..");

export async function freePort(): Promise<number> {
  // Port 0 lets the system choose. The probe must close before the service can listen on that
  // port.
  const probe = createServer().listen(0, "127.0.0.1");
  await new Promise((done) => probe.once("listening", done));
  const { port } = probe.address() as AddressInfo;
  await new Promise((done) => probe.close(done));
  return port;
}

interface RunningService {
  url: string;
  /** Milliseconds from the command to the first answer. */
  startedIn: number;
  stop(): Promise<void>;
}

/** Starts the service as `npm start` does, with data of its own or in the given folder. */
export async function startService(
  dataDir?: string,
  settings: NodeJS.ProcessEnv = {},
  cwd = ownCheckout,
): Promise<RunningService> {
  const own = dataDir ? undefined : mkdtempSync(join(tmpdir(), "bench-"));
  const port = await freePort();
  const url = `http://127.0.0.1:${port}/`;
  const started = performance.now();
  // PORT and DATA_DIR come last, so settings cannot replace them.
  const env = { ...process.env, ...settings, PORT: String(port), DATA_DIR: dataDir ?? own };
  const service = spawn("npm", ["start"], { cwd, env, detached: true });
  let output = "";
  // Reading the output also keeps a full pipe from blocking the service.
  for (const stream of [service.stdout, service.stderr]) stream.on("data", (chunk) => (output += chunk));
  // npm exits before the service does; their output closes when both have.
  const gone = new Promise((done) => service.once("close", done));
  // Any HTTP answer ends the wait, even an error status; fetch rejects only while nobody answers.
  while (!(await fetch(`${url}CVoxtrelApp/index`).catch(() => undefined))) {
    if (service.exitCode !== null) throw new Error(`The service did not start.\n${output}`);
    await new Promise((again) => setTimeout(again, 10));
  }
  return {
    url,
    startedIn: performance.now() - started,
    async stop() {
      const hasEnded = service.exitCode !== null || service.signalCode !== null;
      if (hasEnded) throw new Error(`The service has ended by itself.\n${output}`);
      // The negative number signals the whole process group, so the service gets it as well as
      // npm.
      if (service.pid) process.kill(-service.pid, "SIGTERM");
      await gone;
      if (own) rmSync(own, { recursive: true, force: true });
    },
  };
}
