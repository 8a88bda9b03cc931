import type { Server } from "node:http";
import { styleText } from "node:util";
import type { FastifyServerOptions } from "fastify";
import { buildApp } from "./app";
import { startCleanUp } from "./clean-up";
import type { Config } from "./core/config";
import { prepareDataFolder } from "./core/data-folder";
import { openDatabase } from "./core/database";
import { watchVersion } from "./core/database-version";
import { startMailer } from "./core/mailer";
import { onStop } from "./core/signals";
import { printOutbox } from "./demo/stand-ins/outbox";
import { addDemo, presentDemoLogins, setDemoPassword } from "./demo/start";

interface RunOptions {
  serverFactory?: FastifyServerOptions["serverFactory"];
  beforeListening?(server: Server): Promise<void>;
}

/** Starts the service, prints its address, and shuts down cleanly on SIGINT and SIGTERM. */
export async function run(config: Config, { serverFactory, beforeListening }: RunOptions = {}) {
  await prepareDataFolder(config.dataDir);
  const database = await openDatabase({ url: config.databaseUrl, dataDir: config.dataDir });
  const app = await buildApp(config, database.db, { logger: { level: "warn" }, serverFactory });
  const { scriptUrl, integrity } = config.deployment.supportWidget;
  if (scriptUrl && !(scriptUrl.startsWith("https:") && integrity))
    app.log.warn("The support widget is not loaded: it needs an https address and SUPPORT_SCRIPT_INTEGRITY");
  const isNew = config.demo && (await addDemo(database.db, config.demoPassword));
  if (!isNew) await setDemoPassword(database.db, config.demo ? config.demoPassword : undefined);
  // With a server, other processes may be in the middle of an upload.
  await app.service.files.deleteOrphans(database.db, config.databaseUrl ? 3600_000 : 0);
  const stopMailer = startMailer(config, database.db, app.log);
  const stopCleanUp = startCleanUp(app);
  const stopPrinting = config.isLocalDemo ? printOutbox(database.db) : () => {};
  const logins = config.demo ? await presentDemoLogins(database.db) : [];
  await beforeListening?.(app.server);
  await app.listen({ port: config.port, host: config.host });

  printWayIn(config, logins, isNew);

  let isStopping = false;
  const stop = async (exitCode = 0) => {
    // A signal to the process group arrives twice: npm passes its own on.
    if (isStopping) return;
    isStopping = true;
    // A stalled upload or a lost database must not keep the next start waiting.
    setTimeout(() => process.exit(1), 30_000).unref();
    stopPrinting();
    stopCleanUp();
    await Promise.all([stopMailer(), app.close()]);
    await database.close();
    process.exit(exitCode);
  };
  onStop(stop);
  if (config.databaseUrl) watchVersion(database.db, () => stop(1));
}

/** Where to open the service, and who of the demo can sign in. */
function printWayIn(config: Config, logins: string[], isNew: boolean) {
  console.log(`\nOpen ${styleText("bold", config.publicUrl)}`);
  if (logins.length > 0) {
    const ownPassword = config.hasBuiltInPassword ? config.demoPassword : "as set in DEMO_PASSWORD";
    const password = config.identityUrl ? `as set at ${config.identityUrl}` : ownPassword;
    if (isNew) console.log("A small invented organisation was added.");
    console.log(`Sign in as ${logins.join(", ")}; password ${password}`);
  }
  if (config.isLocalDemo)
    console.log(
      `What it writes to people is at ${config.publicUrl}outbox, the way in from an HR portal at ${config.publicUrl}hr-portal/`,
    );
}
