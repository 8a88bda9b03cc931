import { SettingsError } from "./core/settings";
import "./identity/known-warning";
import { buildClientIfNeeded } from "../build/if-needed";
import { readConfig } from "./core/config";
import { run } from "./run";

try {
  const config = readConfig();
  await buildClientIfNeeded();
  await run(config);
} catch (error) {
  const isTaken = (error as NodeJS.ErrnoException).code === "EADDRINUSE";
  if (isTaken)
    console.error("Another program listens there already. Choose another port, such as PORT=8081.");
  else console.error(error instanceof SettingsError ? error.message : error);
  process.exit(1);
}
