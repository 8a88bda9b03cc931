import { styleText } from "node:util";
import { buildApp } from "./app";
import { buildClientIfNeeded } from "./build-client";
import { readConfig, SettingsError } from "./core/config";
import { openDatabase } from "./core/database";
import { startMailer } from "./core/outbox";
import { demoLogins } from "./demo/organisation";
import { addDemo } from "./demo/start";

async function start() {
  const config = readConfig();
  await buildClientIfNeeded();
  const database = await openDatabase({ url: config.databaseUrl, dataDir: config.dataDir });
  const app = await buildApp(config, database.db, { logger: { level: "warn" } });
  const isNew = config.demo && (await addDemo(database.db, config.demoPassword));
  const stopMailer = startMailer(config, database.db, app.log);
  await app.listen({ port: config.port, host: config.host });

  console.log(`\nOpen ${styleText("bold", config.publicUrl)}`);
  if (config.demo) {
    const password = config.demoPassword === "Concern-2026" ? config.demoPassword : "(DEMO_PASSWORD)";
    console.log(
      `${isNew ? "A demo organisation was added. " : ""}Sign in as ${demoLogins.join(", ")}; password ${password}\n`,
    );
  }
  const stop = async () => {
    stopMailer();
    await app.close();
    await database.close();
    process.exit(0);
  };
  process.once("SIGINT", stop);
  process.once("SIGTERM", stop);
}

start().catch((error) => {
  console.error(error instanceof SettingsError ? error.message : error);
  process.exit(1);
});
