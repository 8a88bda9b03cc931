import { buildClientIfNeeded } from "../build/if-needed";
import { readConfig, SettingsError } from "./core/config";
import { run } from "./run";

try {
  const config = readConfig();
  await buildClientIfNeeded();
  await run(config);
} catch (error) {
  console.error(error instanceof SettingsError ? error.message : error);
  process.exit(1);
}
