import { execFileSync } from "node:child_process";
import { existsSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { ownCheckout, startService } from "../scripts/running-service";
import { median, print } from "./tools";

const rounds = 3;

/** A checkout's folder as it is, or a commit of this repository, installed in `scratch`. */
function checkoutOf(folderOrCommit: string, scratch: string): string {
  if (existsSync(join(folderOrCommit, "package.json"))) return resolve(folderOrCommit);
  const cwd = join(scratch, "checkout");
  execFileSync("git", ["clone", "--quiet", "--no-checkout", ownCheckout, cwd]);
  const commit = execFileSync("git", ["rev-parse", folderOrCommit], { cwd: ownCheckout, encoding: "utf8" });
  execFileSync("git", ["checkout", "--quiet", commit.trim()], { cwd });
  execFileSync("npm", ["ci", "--prefer-offline", "--no-audit"], { cwd });
  return cwd;
}

async function timeStart(checkout: string, dataDir?: string) {
  const service = await startService(dataDir, {}, checkout);
  await service.stop();
  return service.startedIn;
}

async function timeStarts(checkouts: string[], scratch: string) {
  // Not timed: these build the pages and fill the TypeScript loader's cache.
  for (const checkout of checkouts) await timeStart(checkout);
  const all = checkouts.map((checkout) => ({ checkout, first: [] as number[], later: [] as number[] }));
  // In turns, so that whatever else the machine does slows both.
  for (let round = 0; round < rounds; round++)
    for (const { checkout, first, later } of all) {
      const dataDir = mkdtempSync(join(scratch, "data-"));
      first.push(await timeStart(checkout, dataDir));
      later.push(await timeStart(checkout, dataDir));
    }
  return all;
}

/** From `npm start` on a built tree to the first answer. BENCH_AGAINST names a commit or a checkout to compare with. */
export async function benchStart() {
  const scratch = mkdtempSync(join(tmpdir(), "bench-start-"));
  const against = process.env.BENCH_AGAINST;
  try {
    const checkouts = against ? [ownCheckout, checkoutOf(against, scratch)] : [ownCheckout];
    const timed = await timeStarts(checkouts, scratch);
    const row = (name: string, kind: "first" | "later") => {
      const times = timed.map((one) => median(one[kind]));
      const [own = 0, other] = times;
      const ratio = other ? [`${(own / other).toFixed(2)}×`] : [];
      return [name, ...times.map((time) => `${(time / 1000).toFixed(1)} s`), ...ratio];
    };
    print(
      "From npm start to the first answer (aims against 076a0cf: 2.5× and 1.5×)",
      ["", "time", ...(against ? [against, "ratio"] : [])],
      [row("first start, database made", "first"), row("later starts, data present", "later")],
    );
  } finally {
    rmSync(scratch, { recursive: true, force: true });
  }
}
