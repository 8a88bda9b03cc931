/*
 * Tests how clients and projects are created, configured and deactivated, how invite codes are
 * edited and who may see a logo. Nearly everything goes through requests to one running service,
 * and the tables are read directly where an answer does not show the effect. The service and its
 * two signed-in people are shared, and what a test writes stays for the next, so new clients need
 * names of their own and the order of the tests matters.
 */
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { eq, sql } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { single } from "../core/database";
import { todayIn } from "../core/days";
import type { Caller } from "../requests/caller";
import { client, inviteCode, project } from "../tables/clients";
import { customerSegment } from "../tables/customers";
import { category } from "../tables/lookup-lists";
import { role } from "../tables/menus";
import { account, reportsTo } from "../tables/people";
import { ruleGroup } from "../tables/rules";
import { openBrowser } from "../testing/browser";
import { proveMailbox } from "../testing/credentials";
import { type Person, startTestService, type TestService } from "../testing/service";
import { editInviteCode } from "./invite-codes";
import { countryIdOf } from "./places";

const root = "restAdminWsUrl";
let service: TestService;
/**
 * The operator may create clients and reach those of others, while the administrator is bound to
 * client 12. Most tests compare the two.
 */
let operator: Person;
let admin: Person;
beforeAll(async () => {
  service = await startTestService();
  [operator, admin] = [await service.as("admin"), await service.as("admin.k")];
});
afterAll(() => service.close());

/**
 * Kept as literals, since the requests accept "Y" and "N" and not just any string.
 */
const flags = { otpAuthFlag: "N", escaltionFlag: "Y", surveyFlag: "N", junkEmailFlag: "Y" } as const;
/**
 * A complete, valid form: "Acme" gives the client code CAcme, the project code PAcme and the
 * project AcmeWorks. What a test passes as more is spread last and so replaces the defaults, the
 * flags included.
 */
const form = (name: string, more = {}) => ({
  mode: 8,
  country: 158,
  language: 7,
  emergencyContactNumber: "112",
  timeZoneId: "Europe/Berlin",
  clientcode: `C${name}`,
  clientname: name,
  projectcode: `P${name}`,
  projectname: `${name}Works`,
  isSingleReporting: "Y" as const,
  ...flags,
  ...more,
});
const found = (by: Person, name: string, more = {}) =>
  by.call(root, "saveInviteCodeClientProject", form(name, more));
/**
 * Undefined when there is no such project. The name is compared exactly and across clients, so
 * tests should not reuse one.
 */
const projectNamed = async (name: string) =>
  (await service.db.select().from(project).where(eq(project.name, name)))[0];
/**
 * A missing project id becomes 0 through the default, which also happens when a lookup before it
 * found no project.
 */
const codesOf = async (by: Person, projectId = 0) =>
  (await by.call(root, "loadInviteCodeList", { projectId })).inviteCode;

/**
 * Registers a new person in the way a stranger would: the operator looks up the code for the user
 * type, then a fresh browser proves the mailbox and sends the registration with that code.
 */
const register = async (loginName: string, projectName: string, userType: string) => {
  const codes = await codesOf(operator, (await projectNamed(projectName))?.id);
  // The address is derived from the login name, so each login name can serve for one registration.
  const [browser, email] = [openBrowser(service.app), `${loginName}@fresh.example`];
  // Has to come before the registration and in the same browser, which then sends the same
  // address.
  await proveMailbox(service, browser, email);
  await browser("changePasswordExcludeQuestion", {
    inviteCode: codes?.find((code) => code.userType === userType)?.inviteCode,
    loginName,
    email,
    firstName: loginName,
    gender: "F",
    newPassword: "own-secret",
    confirmPassword: "own-secret",
  });
  // Read from the table, because the tests need the id and the administrator flag of the account.
  return single(await service.db.select().from(account).where(eq(account.loginName, loginName)));
};

describe("creation", () => {
  test("a new client has roles, lists, a customer segment, a rule group and a random code for each user type", async () => {
    expect((await found(operator, "Acme")).responseCode).toBe(100);
    // With the fallback of 0 a missing project makes the counts below fail, instead of stopping
    // the test with a type error.
    const { id = 0, clientId = 0 } = (await projectNamed("AcmeWorks")) ?? {};
    expect(await service.db.$count(role, eq(role.clientId, clientId))).toBe(6);
    expect(await service.db.$count(category, eq(category.clientId, clientId))).toBeGreaterThan(5);
    expect(await service.db.$count(customerSegment, eq(customerSegment.clientId, clientId))).toBe(1);
    expect(await service.db.$count(ruleGroup, eq(ruleGroup.projectId, id))).toBe(1);
    // Ten signs out of capital letters and the digits 2 to 9, so neither 0 nor 1 may occur.
    const code = expect.stringMatching(/^[A-Z2-9]{10}$/);
    // Matching an array also checks its length and order: exactly these three codes, from the
    // largest limit to the smallest.
    expect(await codesOf(operator, id)).toMatchObject([
      { userType: "Employee", limit: 1000, usedLimit: 0, inviteCode: code },
      { userType: "Team Lead", limit: 100 },
      { userType: "Manager", limit: 1 },
    ]);
  });

  // Never the same day, so at most one of them has the server's.
  test.each([["Kiritimati"], ["Pago_Pago"]])(
    "the codes are issued on the project's day, in %s",
    async (place) => {
      // The two zones are UTC+14 and UTC-11, 25 hours apart, which is more than a day.
      const timeZoneId = `Pacific/${place}`;
      await found(operator, place, { timeZoneId });
      const { id = 0 } = (await projectNamed(`${place}Works`)) ?? {};
      const days = await service.db
        .selectDistinct({ issuedOn: inviteCode.issuedOn })
        .from(inviteCode)
        .where(eq(inviteCode.projectId, id));
      // One distinct row proves that the codes agree on the day. Without any codes the result
      // would be empty and the test would fail.
      expect(days).toEqual([{ issuedOn: todayIn(timeZoneId) }]);
    },
  );

  // Two kinds of refusal: 297 for a name or code that is taken, where capitals and a leading blank
  // make no difference, and 400 for a value that is not valid in itself.
  test.each([
    ["a client code in other letters", { clientcode: "norvale" }, 297],
    ["a taken client name", { clientname: " norvale stakeholder" }, 297],
    ["an unknown zone", { timeZoneId: "Mars/Olympus" }, 400],
    ["an unknown country", { country: 9999 }, 400],
    ["a short number", { emergencyContactNumber: "11" }, 400],
  ])("%s is refused and leaves nothing", async (_case, more, code) => {
    // Counts both tables, so that a client left behind by a creation that stopped at its project
    // would be noticed.
    const count = async () => [await service.db.$count(client), await service.db.$count(project)];
    const before = await count();
    expect((await found(operator, "Other", more)).responseCode).toBe(code);
    expect(await count()).toEqual(before);
  });

  test("names and codes of projects are unique within their client", async () => {
    // Norvale has this project already. The first creation succeeds nevertheless, because it
    // belongs to the new client Same.
    const ofNorvale = { projectcode: "nvho", projectname: "Norvale head-office" };
    expect((await found(operator, "Same", ofNorvale)).responseCode).toBe(100);
    // Names the client just created, so the next two forms add projects to it instead of founding
    // another.
    const more = { clientcode: "CSame", clientname: "Same" };
    expect((await found(operator, "Code", { ...more, projectcode: "NVHO" })).responseCode).toBe(297);
    // Differs from the existing name in its capitals and in a non-breaking hyphen, and still
    // counts as the same name.
    expect(
      (await found(operator, "Name", { ...more, projectname: "norvale HEAD\u2011office" })).responseCode,
    ).toBe(297);
    // Code 200 means that the names and codes are free. Nothing is created by asking.
    const isFree = async (by: Person, clientcode: string, projectcode: string) => {
      const body = { mode: 4, clientcode, clientname: "", projectcode, projectname: "" };
      return (await by.call(root, "validateClientProjectCodeandName", body)).responseCode === 200;
    };
    expect(await isFree(operator, "CSame", "nvho")).toBe(false);
    // Whatever client they name, administrators learn only of their own.
    expect(await isFree(admin, "CSame", "nvho")).toBe(true);
  });

  test("the first manager by code becomes the administrator, and the superior of those who came earlier", async () => {
    // Both forms carry the same client code and name, so this is one client with two projects.
    await found(operator, "Fresh");
    await found(operator, "Second", { clientcode: "CFresh", clientname: "Fresh" });
    // The elements are awaited one after the other, so the array is also the order of
    // registration: one person in each project comes before its manager.
    const people = [
      await register("early", "FreshWorks", "Team Lead"),
      await register("elsewhere", "SecondWorks", "Employee"),
      await register("first", "FreshWorks", "Manager"),
      await register("late", "FreshWorks", "Employee"),
      await register("second", "SecondWorks", "Manager"),
    ];
    // The administrator is one for the client, not for each project: the manager of the second
    // project comes too late.
    expect(people.map(({ isAdmin }) => isAdmin)).toEqual([false, false, true, false, false]);
    // Superiors follow the project instead. "elsewhere" registered before "first", yet gets
    // "second", the manager of the same project. A link to somebody outside the list would show as
    // undefined and fail.
    const links = await service.db.select().from(reportsTo);
    const nameOf = (id: number) => people.find((person) => person.id === id)?.loginName;
    expect(
      people.map(({ id }) =>
        links.filter((link) => link.accountId === id).map((link) => nameOf(link.managerId)),
      ),
    ).toEqual([["first"], ["second"], [], ["first"], []]);
  });

  // Only a PostgreSQL server runs them side by side.
  test("of managers who register at the same moment, one becomes the administrator", async () => {
    // Five projects of one client, each with its own code for a manager, since such a code admits
    // one person.
    const sites = ["Race", "North", "South", "East", "West"];
    // Created in turn: the first form founds the client and the others join it.
    for (const site of sites) await found(operator, site, { clientcode: "CRace", clientname: "Race" });
    // Opens a connection for each, which would otherwise set them apart.
    await Promise.all(sites.map(() => service.db.execute(sql`select pg_sleep(0.05)`)));
    const managers = await Promise.all(
      sites.map((site) => register(`head.${site}`, `${site}Works`, "Manager")),
    );
    // More than one would mean that two registrations had both seen a client without an
    // administrator.
    expect(managers.filter(({ isAdmin }) => isAdmin)).toHaveLength(1);
  });

  test("an administrator adds projects to the own client only, which keeps its type", async () => {
    // The default client code and name belong to nobody yet, so this would found a client, which
    // is not open to administrators.
    expect((await found(admin, "Mine")).responseCode).toBe(403);
    expect(
      (await found(admin, "Theirs", { clientcode: "NORVALE", clientname: "Norvale Stakeholder" }))
        .responseCode,
    ).toBe(403);
    // The client's own code and name, the latter in other capitals, which is still recognised as
    // the same client.
    await found(admin, "Depot", { clientcode: "Kestrin Services Ltd", clientname: "KESTRIN Services Ltd" });
    const added = await projectNamed("DepotWorks");
    // The project was added to client 12, and no second client was made.
    expect(added?.clientId).toBe(12);
    // A client created by the operator gets three codes for its project. Here there are none, so
    // the form has not made this client one of that type.
    expect(await codesOf(admin, added?.id)).toEqual([]);
  });
});

describe("settings", () => {
  const names = { clientName: "", clientCode: "", countryName: "null", language: "null" };
  test("before a project is chosen, the invite codes are those of the picker's first", async () => {
    const everything = { clientId: -1, userId: -1, projectId: -1 };
    const { projects } = await operator.call(root, "loadUserProjectsAscOrder", everything);
    // An id of -1 stands for no choice. The length is checked first, because two empty lists would
    // be equal too.
    const shown = await codesOf(operator, -1);
    expect(shown?.length).toBeGreaterThan(0);
    expect(shown).toEqual(await codesOf(operator, projects?.[0]?.projectId));
  });

  test("an administrator reaches no other client, by any request", async () => {
    // Fetched by the operator, so that the edit below names a code that exists and is refused for
    // its owner, not for a wrong id.
    const [code] = (await codesOf(operator, 21)) ?? [];
    const answers = [
      await admin.call(root, "loadUserProjectsAscOrder", { clientId: 11, userId: -1, projectId: -1 }),
      await admin.call(root, "loadInviteCodeList", { projectId: 21 }),
      await admin.call(root, "editInviteCodeDetails", {
        inviteCodeId: code?.inviteCodeId ?? 0,
        limit: "5",
        expiryDate: "",
      }),
      await admin.call(root, "setProjectTimeZone", { projectId: 21, timeZoneId: "UTC" }),
      await admin.call(root, "setPassResQueActivation", {
        clientId: 11,
        isPassResetQue: "Y",
        clientActivationFlag: "Y",
      }),
      await admin.call(root, "setCountryAndLangByClient", {
        ...names,
        clientId: 11,
        countryId: -1,
        languageId: 1,
        registerType: "INV",
      }),
    ];
    // The answer is 404 and not 403, so it does not reveal that the project or client exists.
    expect(answers.map(({ responseCode }) => responseCode)).toEqual(answers.map(() => 404));
    // The counterpart: the administrator's own client is still listed, and it is the only one.
    expect((await admin.call(root, "loadClients", {})).clients).toMatchObject([{ clientId: 12 }]);
    expect(
      (await admin.call(root, "getClientByRegType", { imode: 6, registerType: "INV" })).responseCode,
    ).toBe(200);
  });

  test("each flag shows in the next sign-in, and none changes another", async () => {
    // Three flags are set to the opposite of the defaults, so a flag that was not saved would be
    // noticed.
    await admin.call(root, "setProjectTimeZone", {
      projectId: 23,
      timeZoneId: "UTC",
      ...flags,
      otpAuthFlag: "Y",
      surveyFlag: "Y",
      escaltionFlag: "N",
    });
    // Sends the zone without any flags. Those saved just before must survive, as the sign-in below
    // shows.
    await admin.call(root, "setProjectTimeZone", { projectId: 23, timeZoneId: "Asia/Kolkata" });
    const place = { ...names, clientId: 12, registerType: "INV" } as const;
    // Language and country are sent separately, to show that a part left out stays as it was.
    await admin.call(root, "setCountryAndLangByClient", { ...place, languageId: 7 });
    // A country of -1 clears the country, and the language 7 remains.
    await admin.call(root, "setCountryAndLangByClient", { ...place, countryId: -1 });
    // Refused whole.
    await admin.call(root, "setCountryAndLangByClient", {
      ...place,
      countryId: countryIdOf("GB"),
      languageId: 999,
    });
    // The refused request had a valid country next to an unknown language. That the country is
    // still null proves that neither was saved.
    expect(await service.db.select().from(client).where(eq(client.id, 12))).toMatchObject([
      { country: null, languageId: 7 },
    ]);
    // The activation flag says "N" here, but the sign-in that follows still succeeds: this request
    // changes the password question and does not deactivate the client.
    await admin.call(root, "setPassResQueActivation", {
      clientId: 12,
      isPassResetQue: "Y",
      clientActivationFlag: "N",
    });
    const { user } = await service.stranger.call(root, "authenticate", {
      loginName: "reporter.k",
      password: "Concern-2026",
    });
    expect(user).toMatchObject({ isOtp: "Y", enableSurvey: "Y", isPassResetQue: "Y" });
    // The escalation flag is not checked in the sign-in, so its effect is read from the project,
    // along with the new zone.
    expect(await projectNamed("KESTRIN Services")).toMatchObject({
      timeZone: "Asia/Kolkata",
      mailsEscalations: false,
    });
  });

  test("one-time codes are refused where none could be sent", async () => {
    // Needs a service with a configuration of its own, as the shared one accepts one-time codes in
    // the test above.
    const mute = await startTestService({
      PUBLIC_URL: "https://speak.example.org/",
      DEMO_PASSWORD: "one of our own",
    });
    const answer = await (await mute.as("admin")).call(root, "setProjectTimeZone", {
      projectId: 21,
      timeZoneId: "UTC",
      otpAuthFlag: "Y",
    });
    // Closed before the expectation, so that a failure does not leave it running.
    await mute.close();
    expect(answer.responseCode).toBe(400);
  });

  test("the operator deactivates other clients, and their sessions stay closed", async () => {
    const activate = (clientId: number, clientActivationFlag: "Y" | "N") =>
      operator.call(root, "setClientActivation", { clientId, projectId: -1, clientActivationFlag });
    // Client 11 is the operator's own and cannot be deactivated.
    expect((await activate(11, "N")).responseCode).toBe(400);
    await activate(12, "N");
    // Activating the client again does not revive its sessions, hence the 401 below. From here on
    // the shared administrator is signed out, so later tests must sign in anew or use the
    // operator.
    await activate(12, "Y");
    expect((await admin.call(root, "loadClients", {})).responseCode).toBe(401);
  });
});

describe("an invite code that five have used and that has expired", () => {
  const today = todayIn("Europe/London");
  // Limits may not fall below the five uses: 5 is accepted and leaves the code inactive, 4 is
  // refused. A limit of -1 keeps the stored 100. The expired date may be sent back unchanged, but
  // another past day, 01/16/2020, is refused, as is a day that does not exist. Both ways of
  // writing a date are accepted, and it is shown with the month first.
  test.each([
    ["8", "01/15/2020", { limit: 8, expiryDate: "01/15/2020", active: "Y" }],
    ["5", "", { limit: 5, active: "N" }],
    ["-1", "2099-02-28", { limit: 100, expiryDate: "02/28/2099" }],
    ["-1", today, { expiryDate: expect.stringContaining(today.slice(0, 4)) }],
    ["4", "", undefined],
    ["5.5", "", undefined],
    ["1000000", "", undefined],
    ["-1", "02/30/2099", undefined],
    ["-1", "01/16/2020", undefined],
  ])("limit %s and date %s", async (limit, expiryDate, expected) => {
    // Restores the starting point before each case, since the accepted ones change the row.
    await service.db
      .update(inviteCode)
      .set({ uses: 5, maxUses: 100, expiresOn: "2020-01-15" })
      .where(eq(inviteCode.projectId, 21));
    const [before] = (await codesOf(operator, 21)) ?? [];
    expect(before?.reportTo).toBe("Helen Brandt");
    const answer = await operator.call(root, "editInviteCodeDetails", {
      inviteCodeId: before?.inviteCodeId ?? 0,
      limit,
      expiryDate,
    });
    // A case without an expected result is one that must be refused.
    expect(answer.responseCode).toBe(expected ? 100 : 400);
    // After a refusal the code is compared with what was read before the request, so nothing may
    // have been saved in part.
    expect((await codesOf(operator, 21))?.[0]).toMatchObject(expected ?? before ?? {});
  });

  test("a limit and a date that are saved at once are both kept", async () => {
    const inviteCodeId = (await codesOf(operator, 21))?.[0]?.inviteCodeId ?? 0;
    // Called directly: two requests would not overlap on the embedded database.
    const caller = { clientId: 11 } as Caller;
    // Each call leaves out what the other one sets. If an edit wrote back the whole row as it had
    // read it, the later one would undo the limit of 77 or the date in 2098.
    await Promise.all([
      editInviteCode(service.db, caller, inviteCodeId, "77", ""),
      editInviteCode(service.db, caller, inviteCodeId, "-1", "2098-01-02"),
    ]);
    expect((await codesOf(operator, 21))?.[0]).toMatchObject({ limit: 77, expiryDate: "01/02/2098" });
  });
});

test("a logo is served to the members of its organisation only", async () => {
  // The test puts the file into the service's data folder itself, so the 404 answers below are not
  // due to a missing logo.
  const folder = join(service.dataDir, "clientlogo");
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, "norvale.png"), "logo");
  const url = "/resources/images/clientlogo/norvale.png";
  const statusFor = async (login: string) =>
    (await service.app.inject({ url, headers: { cookie: (await service.as(login)).cookie } })).statusCode;
  // Both are signed in, and the organisation makes the difference.
  expect([await statusFor("reporter"), await statusFor("manager.k")]).toEqual([200, 404]);
  // Without a session the answer is the same as for a member of another organisation.
  expect((await service.app.inject({ url })).statusCode).toBe(404);
});
