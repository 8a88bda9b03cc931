/*
 * Starts the whole service inside this process on a free port, with a new database in a temporary
 * folder and the demo's data in it. startDemo returns the address and a stop function, which the
 * caller has to call to close the service and delete the folder. The demo's people come first,
 * then one more account that the guide needs.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { and, eq } from "drizzle-orm";
import { buildApp } from "../../service/app";
import { readConfig } from "../../service/core/config";
import { prepareDataFolder } from "../../service/core/data-folder";
import { type Db, openDatabase, single } from "../../service/core/database";
import { addDemo } from "../../service/demo/start";
import { hashPassword } from "../../service/identity/passwords";
import { createMember } from "../../service/people/shared";
import { accountRole, role } from "../../service/tables/menus";
import { freePort } from "../running-service";

/** The demo has no manager among its stakeholders, and the guide shows what one sees. */
async function addStakeholderManager(db: Db, password: string) {
  // The login name below is the one that jobs.ts signs in with for a stakeholder's manager, so the
  // two must change together.
  const [clientId, emailId] = [11, "stakeholder.manager@norvale.example"];
  const { accountId } = await createMember(db, {
    clientId,
    projectIds: [21, 22],
    userTypeCode: "HM",
    account: {
      loginName: "stakeholder.manager",
      emailId,
      provedEmail: emailId,
      passwordHash: await hashPassword(password),
      isStakeholder: true,
    },
    person: { firstName: "Ingrid", lastName: "Aalto" },
  });
  // The role is found by client and built-in kind, because its id is not fixed here. It must be in
  // the database by now.
  const isManagerRole = and(eq(role.clientId, clientId), eq(role.builtIn, "manager"));
  const { id } = single(await db.select().from(role).where(isManagerRole));
  await db.insert(accountRole).values({ accountId, roleId: id });
}

/** A fresh demo that no setting of this machine reaches, so the pictures never show real data. */
export async function startDemo() {
  const dataDir = mkdtempSync(join(tmpdir(), "help-"));
  // Only these two values are handed over, in place of the process's environment; readConfig has
  // to supply the rest.
  const config = readConfig({ PORT: String(await freePort()), DATA_DIR: dataDir });
  await prepareDataFolder(dataDir);
  const database = await openDatabase({ url: undefined, dataDir });
  const app = await buildApp(config, database.db, { logger: { level: "error" } });
  await addDemo(database.db, config.demoPassword);
  // Same password as the demo's own people, so signing in works alike for all.
  await addStakeholderManager(database.db, config.demoPassword);
  await app.listen({ port: config.port, host: config.host });
  return {
    url: config.publicUrl,
    async stop() {
      // The service goes first since it uses the database, and the database before the folder that
      // holds its files.
      await app.close();
      await database.close();
      rmSync(dataDir, { recursive: true, force: true });
    },
  };
}
