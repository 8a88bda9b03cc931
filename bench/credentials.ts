/*
 * Compares how long a registration by invite code takes among 3,000 and among 300,000 accounts.
 * Each size gets its own app and database, filled in SQL, and both stay open until compare has
 * taken its times from them.
 */
import { sql } from "drizzle-orm";
import { addOrganisation } from "../service/demo/organisation";
import { inviteCode } from "../service/tables/clients";
import { openBrowser } from "../service/testing/browser";
import { proveMailbox } from "../service/testing/credentials";
import { compare, comparedCells, openApp, print } from "./tools";

/** All accounts are in the project that people register in. `register` gives the milliseconds of all its requests. */
async function openRegistration(accounts: number) {
  const { app, db, stop } = await openApp(`credentials_bench_${accounts}`, {
    UNLIMITED_ADDRESSES: "127.0.0.1",
  });
  await addOrganisation(db, "");
  // One statement fills both tables: the inner insert returns the new ids, and the outer one gives
  // each of them its membership in project 21.
  await db.execute(sql`
    with made as (
      insert into account (client_id, project_id, user_type_id, login_name, user_name, email_id)
      select 11, 21, 1, 'member' || n, 'Member ' || n, 'member' || n || '@mail.example'
      from generate_series(1, ${accounts}::int) n returning id)
    insert into account_project (account_id, project_id) select id, 21 from made`);
  // Without fresh statistics the planner would not know how much the bulk insert has changed the
  // tables.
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
    const body = { ...person, inviteCode: "BENCH", newPassword: "one-secret", confirmPassword: "one-secret" };
    // Runs before the clock starts, so proving the mailbox is not part of the measured time.
    await proveMailbox({ db }, call, person.email);
    const start = performance.now();
    for (const check of ["validateInviteCodeNew", "validateLoginName", "validateEmail"])
      await call(check, body);
    const answer = await call("changePasswordExcludeQuestion", body);
    // A refused registration ends the benchmark instead of passing for a quick one.
    if (answer.responseCode !== 100) throw new Error(answer.responseMessage);
    return performance.now() - start;
  };
  return { register, stop };
}

export async function benchCredentials() {
  const [few, many] = [await openRegistration(3000), await openRegistration(300_000)];
  // The round number makes login name and e-mail new each time; both sizes can use the same names
  // because their databases are separate.
  const times = await compare(
    [few, many].map(
      ({ register }) =>
        (round: number) =>
          register(`new${round}`),
    ),
    40,
  );
  await few.stop();
  await many.stop();
  print(
    "A registration by invite code",
    ["3,000 accounts", "300,000 accounts", "times"],
    [comparedCells(times)],
  );
}
