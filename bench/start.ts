import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { isMain, median, print, startService } from "./tools";

/** From `npm start` on a built tree to the first answered request. */
export async function benchStart() {
  const dataDir = mkdtempSync(join(tmpdir(), "bench-start-"));
  const times: number[] = [];
  for (let i = 0; i < 6; i++) {
    const service = await startService(dataDir);
    times.push(service.startedIn);
    await service.stop();
  }
  rmSync(dataDir, { recursive: true, force: true });
  const [first = 0, ...later] = times;
  const seconds = (time: number) => `${(time / 1000).toFixed(1)} s`;
  const rows = [
    ["first start, database made", seconds(first)],
    ["later starts, data present", seconds(median(later))],
  ];
  print("From npm start to the first answer", ["", "time"], rows);
}

if (isMain(import.meta.url)) await benchStart();
