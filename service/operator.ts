/*
 * Runs one operator command, taken from the command line arguments, against the service's database
 * and prints its answer. The data folder is prepared before the database opens, and the reference
 * data is loaded before the command runs.
 */
import { existsSync } from "node:fs";
import { loadReferenceData } from "./app";
import { readConfig } from "./core/config";
import { prepareDataFolder } from "./core/data-folder";
import { openDatabase } from "./core/database";
import { Refusal } from "./core/refusal";
import { SettingsError } from "./core/settings";
import { operatorCommand } from "./sign-up/operator";

try {
  const config = readConfig();
  // A new database of its own would answer as if all were well.
  if (!config.databaseUrl && !process.env.DATA_DIR && !existsSync(config.dataDir))
    throw new SettingsError(
      "There is no database here. Read the service's settings first: set -a && . /etc/quorvane.env",
    );
  await prepareDataFolder(config.dataDir);
  const { db, close } = await openDatabase({ url: config.databaseUrl, dataDir: config.dataDir });
  try {
    await loadReferenceData(db, config);
    console.log(await operatorCommand(db, config, process.argv.slice(2)));
  } finally {
    await close();
  }
} catch (error) {
  // Expected refusals print only their message, anything else the whole error. Setting exitCode
  // instead of exiting lets pending output finish.
  console.error(error instanceof SettingsError || error instanceof Refusal ? error.message : error);
  process.exitCode = 1;
}
