import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { sql } from "drizzle-orm";
import { buildApp } from "../service/app";
import { readConfig } from "../service/core/config";
import { openDatabase } from "../service/core/database";
import { addOrganisation } from "../service/demo/organisation";
import { inviteCode } from "../service/tables/clients";
import { openBrowser } from "../service/testing/browser";
import { isMain, median, newServerDatabase, print } from "./tools";

/** All accounts are in the project that people register in. `register` gives the milliseconds of all its requests. */
async function openRegistration(accounts: number) {
  const dataDir = mkdtempSync(join(tmpdir(), "bench-credentials-"));
  const { db, close } = await openDatabase({ url: await newServerDatabase(`credentials_bench_${accounts}`) });
  const app = await buildApp(readConfig({ DATA_DIR: dataDir, UNLIMITED_ADDRESSES: "127.0.0.1" }), db);
  await addOrganisation(db, "");
  await db.execute(sql`
    with made as (
      insert into account (client_id, project_id, user_type_id, login_name, user_name, email_id)
      select 11, 21, 1, 'member' || n, 'Member ' || n, 'member' || n || '@mail.example'
      from generate_series(1, ${accounts}::int) n returning id)
    insert into account_project (account_id, project_id) select id, 21 from made`);
  await db.execute(sql`analyze`);
  await db
    .insert(inviteCode)
    .values({ projectId: 21, code: "BENCH", userTypeCode: "ST", maxUses: 1000, expiresOn: "2999-01-01" });
  const call = openBrowser(app);
  const register = async (loginName: string) => {
    const person = {
      loginName,
      email: `${loginName}@new.example`,
      firstName: "Ada",
      lastName: "Quinn",
      gender: "F",
    };
    const body = { ...person, inviteCode: "BENCH", newPassword: "a-secret", confirmPassword: "a-secret" };
    const start = performance.now();
    for (const check of ["validateInviteCodeNew", "validateLoginName", "validateEmail"])
      await call(check, body);
    const answer = await call("changePasswordExcludeQuestion", body);
    if (answer.responseCode !== 100) throw new Error(answer.responseMessage);
    return performance.now() - start;
  };
  const stop = async () => {
    await app.close();
    await close();
    rmSync(dataDir, { recursive: true });
  };
  return { register, stop };
}

export async function benchCredentials() {
  const [few, many] = [await openRegistration(3000), await openRegistration(300_000)];
  const [short, long]: [number[], number[]] = [[], []];
  // In turns, so that whatever else the machine does slows both.
  for (let i = 0; i < 45; i++) {
    short.push(await few.register(`new${i}`));
    long.push(await many.register(`new${i}`));
  }
  await few.stop();
  await many.stop();
  const [less, more] = [median(short.slice(5)), median(long.slice(5))];
  const row = [`${less.toFixed(1)} ms`, `${more.toFixed(1)} ms`, (more / less).toFixed(2)];
  print("A registration by invite code", ["3,000 accounts", "300,000 accounts", "times"], [row]);
}

if (isMain(import.meta.url)) await benchCredentials();
