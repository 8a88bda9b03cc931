import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startService } from "../scripts/running-service";

/** Builds the pages and fills one data folder with the demo; each journey file gets a copy, which is much quicker. */
export default async function prepare() {
  const folder = mkdtempSync(join(tmpdir(), "journeys-"));
  process.env.JOURNEY_FOLDER = folder;
  const service = await startService(join(folder, "demo"));
  await service.stop();
  return () => rmSync(folder, { recursive: true, force: true });
}
