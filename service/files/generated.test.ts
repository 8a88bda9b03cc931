/*
 * Follows one file from storing through serving to clean-up, against a real service and its data
 * folder.
 */
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import type { Caller } from "../requests/caller";
import { generatedFile } from "../tables/files";
import { startTestService } from "../testing/service";
import { deleteOldGeneratedFiles, storeGeneratedFile } from "./generated";

test("a generated file is served to its maker alone, for an hour", async () => {
  const { app, db, as, stranger, close } = await startTestService();
  const [maker, other] = [await as("manager"), await as("admin")];
  // The name tries to climb out of the folder, and must neither break the address nor lead to
  // another place.
  const address = await storeGeneratedFile(
    app.service,
    { userId: maker.userId } as Caller,
    "../Übersicht.csv",
    "a,b",
  );
  const get = ({ cookie }: { cookie: string }) =>
    app.inject({ url: new URL(address).pathname, headers: { cookie } });
  expect((await get(maker)).body).toBe("a,b");
  // Another account, even an admin, gets the same answer as a stranger.
  expect([(await get(other)).statusCode, (await get(stranger)).statusCode]).toEqual([404, 404]);
  // 3601 seconds is just past the hour. Serving must refuse at once, while the file still lies
  // there until the clean-up.
  await db.update(generatedFile).set({ createdAt: new Date(Date.now() - 3601_000) });
  expect((await get(maker)).statusCode).toBe(404);
  await deleteOldGeneratedFiles(app.service);
  expect(readdirSync(join(app.service.config.dataDir, "generated"))).toEqual([]);
  await close();
});
