/*
 * Tests founding an organisation, through the sign-up pages and through the operator's command.
 * Most cases share one running service and its database, so they run in order and leave their
 * changes behind for the next ones. founder gives each case a browser that has proved an address,
 * and register answers with the response code alone. The last two cases start the command as a
 * separate process, because they depend on its environment and working directory.
 */
import { execFile } from "node:child_process";
import { mkdtempSync, readdirSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { promisify } from "node:util";
import { count, eq } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { buildApp } from "../app";
import { readConfig } from "../core/config";
import { openDatabase, single } from "../core/database";
import { groupOf, showMapBox } from "../dashboards/shared";
import { client, inviteCode, project, projectGroup } from "../tables/clients";
import { account } from "../tables/people";
import { openBrowser } from "../testing/browser";
import { proveMailbox, registrationPath } from "../testing/credentials";
import { startTestService, type TestService } from "../testing/service";
import { operatorCommand } from "./operator";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

const password = "Founder#2026";
/**
 * The mobile number is one of the placeholders that mobileOf turns into null, which is why the
 * first test expects no notificationMobile.
 */
const form = {
  firstName: "Nora",
  lastName: "Lind",
  mobileNumber: 8888888888,
  password,
  country: "India",
  registerType: "S",
};
const clients = async () => single(await service.db.select({ all: count() }).from(client)).all;

/** A browser that has proved the address. */
async function founder(emailId: string) {
  const browser = openBrowser(service.app);
  await proveMailbox(service, browser, emailId);
  // Values in more come last and win, so a case can replace even the proved address or the company
  // name.
  const register = async (companyName: string, more = {}) =>
    (await browser(`${registrationPath}register`, { ...form, emailId, companyName, ...more })).responseCode;
  return { browser, register };
}

test("a founder administers the new organisation, and nothing beyond it", async () => {
  const { browser, register } = await founder("nora@lind.example");
  // The body asks for isOperator, but register copies only known fields into the account; the
  // stored row below must still say false.
  expect(await register("  Lind School ", { isOperator: true, languageId: 7 })).toBe(201);
  const { user } = await browser("authenticate", { loginName: "nora@lind.example", password });
  expect(user).toMatchObject({ clientName: "Lind School", adminFlag: "Y", userTypeCode: "HM", regType: "S" });
  expect(await service.db.select().from(account).where(eq(account.id, user.userId))).toMatchObject([
    { isOperator: false, notificationMobile: null, provedEmail: "nora@lind.example", languageId: 7 },
  ]);
  // No browser zone was sent, so placeOf falls back to the last zone listed for India.
  const made = single(await service.db.select().from(project).where(eq(project.clientId, user.clientId)));
  expect(made.timeZone).toBe("Asia/Kolkata");
  expect(await service.db.select().from(inviteCode).where(eq(inviteCode.projectId, made.id))).toHaveLength(3);

  expect((await browser("loadClients", { userId: -1, clientId: -1 })).clients).toEqual([
    { clientId: user.clientId, clientName: "Lind School" },
  ]);
  // Client 11 belongs to somebody else. Reading its projects is answered as if it did not exist,
  // while closing it is forbidden outright.
  const foreign = { clientId: 11, userId: -1, projectId: -1 };
  expect((await browser("loadUserProjectsAscOrder", foreign)).responseCode).toBe(404);
  const closing = { clientId: 11, clientActivationFlag: "N", isPassResetQue: "N" };
  expect((await browser("setClientActivation", closing)).responseCode).toBe(403);

  // The name differs from the stored one in case and by a trailing space, and must still be
  // reported as taken.
  const taken = { emailId: "NORA@lind.example", companyName: "lind school " };
  expect(await browser(`${registrationPath}validforcompnameemail`, taken)).toMatchObject({
    responseCode: 201,
    validCompEmailDetails: { companyname: true, emailid: false },
  });
});

// Each row holds the country and browser zone sent, then the country and zone stored. Oslo is no
// zone of the US, so the last one listed there is taken; Denver is one, so it stays. Asia/Calcutta
// is found through the group of Asia/Kolkata. XK has no zones of its own, so the browser's zone is
// looked up among those of all countries.
test.each([
  ["USA", "Europe/Oslo", "US", "America/New_York"],
  ["USA", "America/Denver", "US", "America/Denver"],
  ["NO", "Europe/Oslo", "NO", "Europe/Oslo"],
  ["IN", "Asia/Calcutta", "IN", "Asia/Kolkata"],
  ["XK", "Europe/Belgrade", "XK", "Europe/Belgrade"],
])(
  "an organisation in %s, founded in %s, keeps days of %s in %s",
  async (country, browserZone, code, zone) => {
    const name = `${country} ${browserZone}`;
    // Each row needs an address of its own, since a proof serves one organisation: "USA
    // Europe/Oslo" gives the domain usa.europe.oslo.example.
    const { register } = await founder(`founder@${name.toLowerCase().replace(/\W+|_/g, ".")}.example`);
    expect(await register(name, { country, timeZone: browserZone })).toBe(201);
    const found = service.db
      .select({ country: client.country, timeZone: project.timeZone })
      .from(project)
      .innerJoin(client, eq(client.id, project.clientId));
    // The query built above runs only here, once the condition is added and it is awaited.
    expect(await found.where(eq(client.name, name))).toEqual([{ country: code, timeZone: zone }]);
  },
);

test("a refusal stores nothing and leaves the proof, which holds for one address and one organisation", async () => {
  const { register } = await founder("ole@berg.example");
  await (await founder("first@berg.example")).register("Berg's Works");
  // Counted after the first organisation exists, so that any later difference comes from a call
  // that should have been refused.
  const before = await clients();
  // Each row holds a company name, the fields that replace those of the form, and the expected
  // code. "Berg Two" is free throughout, so its refusals come from the replaced field. The three
  // spellings of the taken name differ from it by case and spaces, an invisible character, and the
  // apostrophe.
  const refused: [string, object, number][] = [
    ["Berg Two", { emailId: "somebody.else@berg.example" }, 403],
    [" BERG's  works", {}, 204],
    ["Berg\u200b's Works", {}, 204],
    ["Berg’s Works", {}, 204],
    ["   ", {}, 400],
    ["Berg Two", { firstName: "    " }, 400],
    ["Berg Two", { password: "12345678" }, 400],
    ["Berg Two", { password: "Ole@berg.example1" }, 400],
    ["Berg Two", { country: "Atlantis" }, 400],
    ["Berg Two", { emailId: "a@berg.example,b@berg.example" }, 400],
  ];
  // The calls run one after another with the same proof, and the second argument of expect tells
  // which row failed.
  for (const [name, more, code] of refused)
    expect(await register(name, more), name + JSON.stringify(more)).toBe(code);
  // This address already has an account under the same first and last name, so accountFound
  // returns ownAccount() and nothing is founded.
  expect(await (await founder("first@berg.example")).register("Berg Two")).toBe(200);
  expect(await clients()).toBe(before);
  // The proof has outlived ten refusals and works now. The success uses it up, so the next call
  // gets 403.
  expect(await register("Berg Two")).toBe(201);
  expect(await register("Berg Three")).toBe(403);
});

test("of two who found one name at once, one does", async () => {
  const both = [await founder("a@twins.example"), await founder("b@twins.example")];
  // Both transactions may count no such name before either commits. The unique constraint then
  // stops the slower insert, and foundOrganisation turns that error into the same 204 as an
  // ordinary taken name.
  expect((await Promise.all(both.map(({ register }) => register("Twins")))).toSorted()).toEqual([201, 204]);
});

test("a name that pages lead stakeholders to is not a stranger's, even while it is free", async () => {
  // The rename stays in the shared database for the cases that follow. The refusal below comes
  // from isReserved, which ignores case and does not look at the stored names.
  await service.db.update(client).set({ name: "Renamed" }).where(eq(client.id, 11));
  expect(await (await founder("eve@squat.example")).register("norvale stakeholder")).toBe(204);
});

describe("the operator's command", () => {
  // Calls the command in this process on the shared database, so its effects can be read back
  // directly.
  const run = (...args: string[]) => operatorCommand(service.db, readConfig({}), args);

  test("chooses a project's map", async () => {
    const choose = (map: string, ...place: string[]) => run(...place, "--map", map);
    const pageOf = async (projectId: number) =>
      (await service.db.select().from(projectGroup).where(eq(projectGroup.projectId, projectId)))[0]
        ?.htmlName;
    // One page does not exist and the other is reserved for the demo. chooseMap checks the page
    // before it looks for the project, so both get the list of pages.
    for (const map of ["elsewhere", "Brelton"])
      await expect(choose(map, "--project", "NVHP")).rejects.toThrow(/The map pages for a project are/);
    await expect(choose("Mortgage", "--project", "unknown")).rejects.toThrow(/no project/);
    // The project code exists, though not at this client, and the message has to name the client
    // that was searched.
    await expect(choose("Mortgage", "--client", "kestrin", "--project", "NVHP")).rejects.toThrow(
      /no project .* "kestrin"/,
    );
    // Page and project code are typed in lower case on purpose. The second line of the answer
    // appears because no map is shown on the dashboard yet.
    expect(await choose("mortgage", "--project", "nvhp")).toMatch(
      /Norvale.*Mortgage\. Before.*Glimmra.*\n.*ticks "Show"/,
    );
    expect(await pageOf(22)).toBe("Mortgage.html");
    // Project 23 of another client now has the same code but for case, so the code alone no longer
    // tells which project is meant.
    await service.db.update(project).set({ code: "nvhp" }).where(eq(project.id, 23));
    await expect(choose("WyqLocation", "--project", "NVHP")).rejects.toThrow(/Several clients.*\n.*NORVALE/);
    // Once the map is shown, the hint about ticking "Show" has to disappear from the answer.
    await showMapBox(service.db, (await groupOf(service.db, 11, 22)).id, "Map");
    expect(await choose("WyqLocation", "--client", "norvale", "--project", "NVHP")).not.toContain("ticks");
    // The project with the same code at the other client must keep its page.
    expect([await pageOf(22), await pageOf(23)]).toEqual(["WyqLocation.html", "Glimmra.html"]);
  });

  test("releases an organisation, whichever apostrophe its name has", async () => {
    const isSchool = eq(client.id, 12);
    await service.db.update(client).set({ name: "St Mary’s School", isReleased: false }).where(isSchool);
    // The answer repeats the stored spelling, not the typed one, which proves that the row was
    // found through the folded name.
    expect(await run("--release", "st mary's school")).toMatch(/^St Mary’s School is released/);
    expect(await service.db.select().from(client).where(isSchool)).toMatchObject([{ isReleased: true }]);
    // Widths were not always compared, so two organisations may have such names.
    for (const [id, name] of [
      [11, "ABC社"],
      [12, "ＡＢＣ社"],
    ] as const)
      await service.db.update(client).set({ name }).where(eq(client.id, id));
    // Each name must find its own row: isClientNamed accepts the looser comparison only while no
    // client is written as typed.
    for (const name of ["ABC社", "ＡＢＣ社"])
      expect(await run("--release", name)).toContain(`${name} is released`);
  });

  test("promotes an administrator, and nobody else", async () => {
    // The cases fail at different points. Names without a matching administrator get the first
    // message; no name at all, or an option that parseArgs does not know, gets the usage text that
    // the second half of the pattern matches.
    for (const args of [
      ["reporter"],
      ["nobody"],
      [],
      ["admin.k", "--all"],
      ["a@b.example", "--organisation", "B"],
    ])
      await expect(run(...args)).rejects.toThrow(/No active administrator|npm run operator/);
    const seen = async () =>
      (await (await service.as("admin.k")).call("restAdminWsUrl", "loadClients", {})).clients?.length;
    expect(await seen()).toBe(1);
    // The login name is typed in another case and must still be found. Afterwards the same
    // administrator sees every client instead of one.
    await run("Admin.K");
    expect(await seen()).toBe(await clients());
  });

  test("without the service's settings, says so in place of answering from an empty database", {
    timeout: 120_000,
  }, async () => {
    const elsewhere = mkdtempSync(join(tmpdir(), "operator-"));
    // Both paths are made absolute here, because the child runs in an empty directory where
    // neither tsx nor the script could be found.
    const command = ["--import", import.meta.resolve("tsx"), resolve("service/operator.ts"), "--unsent"];
    const env = { ...process.env, DATA_DIR: "", DATABASE_URL: "" };
    // The promise rejects when the child exits with an error, and the error carries what was
    // written to stderr.
    const run = promisify(execFile)(process.execPath, command, { cwd: elsewhere, env });
    await expect(run).rejects.toMatchObject({
      stderr: expect.stringContaining("Read the service's settings first"),
    });
    // The directory must still be empty, so the command has not quietly created a database where
    // it was started.
    expect(readdirSync(elsewhere)).toEqual([]);
    rmSync(elsewhere, { recursive: true });
  });

  test("founds the first organisation of a service without demo and mail", { timeout: 120_000 }, async () => {
    const settings = { DEMO: "no", DATA_DIR: mkdtempSync(join(tmpdir(), "operator-")), DATABASE_URL: "" };
    const args = [
      "ida@host.example",
      "--organisation",
      "Host Ltd",
      "--first-name",
      "Ida",
      "--last-name",
      "Falk",
    ];
    // With --silent npm adds no lines of its own, so the last line of stdout is the password.
    // US/Eastern is another name for the zone that administrators know as America/New_York.
    const { stdout } = await promisify(execFile)("npm", ["run", "--silent", "operator", "--", ...args], {
      env: { ...process.env, ...settings, TZ: "US/Eastern" },
    });
    expect(stdout).toContain("Its time zone is America/New_York.");
    // The child has exited by now, so this process can open the same data directory.
    const { db, close } = await openDatabase({ dataDir: settings.DATA_DIR });
    const app = await buildApp(readConfig(settings), db);
    try {
      const browser = openBrowser(app);
      const [loginName, oldPassword] = [args[0], stdout.trim().split("\n").at(-1)];
      // The printed password is right but already expired, so signing in answers 295 until it has
      // been changed.
      expect((await browser("authenticate", { loginName, password: oldPassword })).responseCode).toBe(295);
      await browser("changePasswordOld", {
        loginName,
        oldPassword,
        newPassword: password,
        confirmPassword: password,
      });
      expect((await browser("authenticate", { loginName, password })).user).toMatchObject({
        clientName: "Host Ltd",
      });
      // The founder is the only account, and an operator without a separate promotion.
      expect(await db.select().from(account)).toMatchObject([{ isOperator: true, isAdmin: true }]);
      expect(await db.select().from(project)).toMatchObject([{ timeZone: "America/New_York" }]);
    } finally {
      // The app goes before the database it uses, and the directory last, once nothing has it
      // open.
      await app.close();
      await close();
      rmSync(settings.DATA_DIR, { recursive: true });
    }
  });
});
