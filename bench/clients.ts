/*
 * Measures how the time until the clients page shows a project's settings grows from 10 to 1,000
 * clients. Both sizes share one temporary data directory, which is filled up, timed through a
 * browser and then filled further, so the smaller count has to come first.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startService } from "../scripts/running-service";
import { createOrganisation } from "../service/clients/shared";
import { openDatabase } from "../service/core/database";
import { client } from "../service/tables/clients";
import { slowDown, slowedBy, timeTo, withBrowser } from "./stopwatch";
import { median, print } from "./tools";

/** Adds clients of the register type that the page shows first, until there are so many. */
async function fillUp(dataDir: string, count: number) {
  const { db, close } = await openDatabase({ dataDir });
  await db.transaction(async (tx) => {
    // Starts at the number of rows already there, so a later call adds just what is lacking: with
    // 10 clients present, the call for 1,000 begins at i = 10 and adds 990.
    for (let i = await tx.$count(client); i < count; i++)
      await createOrganisation(
        tx,
        { name: `Client ${i}`, code: `C${i}`, registerType: "SFTP" },
        { name: `Project ${i}` },
      );
  });
  await close();
}

const timePage = (dataDir: string) =>
  withBrowser(
    { width: 1280, height: 800 },
    async ({ openTab }) => {
      const tab = await openTab("admin");
      await slowDown(tab, slowedBy);
      const times: number[] = [];
      // Of the 13 times the first two are dropped as warm-up, which leaves the median of 11.
      for (let i = 0; i < 13; i++) times.push(await timeTo(tab, "pages/createprojectclient", "#projectDiv"));
      return median(times.slice(2));
    },
    dataDir,
  );

/** The operator's page with 1,000 clients may take twice as long as with 10. */
export async function benchClients() {
  const dataDir = mkdtempSync(join(tmpdir(), "bench-clients-"));
  await (await startService(dataDir)).stop();
  const times: number[] = [];
  for (const count of [10, 1000]) {
    await fillUp(dataDir, count);
    times.push(await timePage(dataDir));
  }
  rmSync(dataDir, { recursive: true });
  const [few = 0, many = 0] = times;
  print(
    `The clients page to its first project's settings, processor slowed ${slowedBy} times`,
    ["10 clients", "1,000 clients", "times"],
    [[`${few.toFixed(0)} ms`, `${many.toFixed(0)} ms`, (many / few).toFixed(1)]],
  );
}
