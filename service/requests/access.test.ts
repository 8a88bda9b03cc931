/*
 * Knocks at the routes of a running service as different people and compares who gets in with what
 * the endpoints declare. One service and one database serve the whole run, so what a test changes
 * is still there for the next. The walks over all routes come first, while the menus are as they
 * were loaded; the tests of menus after them leave grants and an inactive role behind.
 */
import { and, eq, sql } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import type { Access, PageAccess, Role } from "../../contract/endpoint";
import { worldGeocoderPath } from "../../contract/map-services";
import { leastRoles } from "../../contract/pages";
import { servicesPath } from "../../contract/roots";
import { loadReferenceData } from "../app";
import { accountMenu, defaultMenu, menuEntry, role, roleMenu } from "../tables/menus";
import { account } from "../tables/people";
import { loginSession } from "../tables/sign-in";
import { endpoints } from "../testing/endpoints";
import { pagesOf } from "../testing/people";
import { publicEndpoints, reportersPages, signedInEndpoints } from "../testing/public-endpoints";
import { type Person, startTestService, type TestService } from "../testing/service";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

/**
 * Keeps the order of `endpoints`. The walks compare lists of addresses without sorting them, which
 * relies on that.
 */
const guarded = endpoints.filter(({ access }) => access !== "public");
/**
 * Brings a single rule and a list of rules into one form. Everybody who walks here is signed in,
 * so "signedInOrStranger" counts as "signedIn" for them.
 */
const rulesOf = (access: Access) =>
  [access === "signedInOrStranger" ? "signedIn" : access].flat() as (Role | PageAccess)[];

/** The body cannot be read, so no handler runs: the code tells whether the caller got as far as the body. */
async function knock(url: string, { cookie }: Person): Promise<number> {
  // Whoever has no cookie sends no authorization header either.
  const headers = {
    cookie,
    "content-type": "application/json",
    ...(cookie && { authorization: "Bearer  null" }),
  };
  // The refusal is read from `responseCode` in the answer, not from the status of the response.
  return (await service.app.inject({ method: "POST", url, headers, payload: "{" })).json().responseCode;
}

describe("the walk over all routes", () => {
  // Goes by the routes that the app has registered, not by `endpoints`, so a route that was added
  // in some other way is knocked at too.
  test("strangers reach only what is on the written list", async () => {
    const reached: string[] = [];
    for (const url of service.app.postRoutes)
      if (url.startsWith(`/${servicesPath}`) && (await knock(url, service.stranger)) !== 401)
        reached.push(url.split("/").at(-1) ?? "");
    expect(reached.sort(), "The list is service/testing/public-endpoints.ts.").toEqual(
      Object.values(publicEndpoints).flat().sort(),
    );
  });

  // Each row names what the person has beyond being signed in. The first two have nothing more, so
  // roles open no other rule to them.
  test.each<[string, Role[]]>([
    ["reporter", []],
    ["stakeholder", []],
    ["teamlead", ["responder"]],
    ["manager", ["responder", "manager"]],
    ["admin.k", ["responder", "manager", "admin"]],
    ["admin", ["responder", "manager", "admin", "operator"]],
  ])("%s is refused exactly where role and menus do not suffice", async (loginName, roles) => {
    const person = await service.as(loginName);
    // A rule with pages may leave out its role; it then asks for no more than a session, as in
    // `hasAccess`.
    const has = (wanted: Role = "signedIn") => wanted === "signedIn" || roles.includes(wanted);
    let pages: string[] = [];
    // A rule with pages needs both the role and one of the pages. Among several rules, one that
    // fits is enough.
    const fits = (rule: Role | PageAccess) =>
      typeof rule === "string"
        ? has(rule)
        : has(rule.role) && rule.pages.some((page) => pages.includes(page));
    // The pages are read anew on each walk, since the second one follows a change of the menus.
    // Any code but 403 counts as let in.
    const walk = async () => {
      pages = await pagesOf(person);
      const refused: string[] = [];
      for (const { url } of guarded) if ((await knock(url, person)) === 403) refused.push(url);
      expect(refused).toEqual(
        guarded.filter(({ access }) => !rulesOf(access).some(fits)).map(({ url }) => url),
      );
    };
    await walk();
    // Whoever is given every menu entry gets those that work, and they do.
    const own = eq(accountMenu.accountId, person.userId);
    // The three values go by position into account, entry and `granted`, so they must keep the
    // order of the table's columns.
    await service.db
      .insert(accountMenu)
      .select(sql`select ${person.userId}::int, id, true from ${menuEntry}`);
    await walk();
    // Later tests sign in as the same people and must find their menus without these grants.
    await service.db.delete(accountMenu).where(own);
  });

  test.each([
    ["code", { owesCode: true }],
    ["password", { owesPassword: true }],
    ["questions", { owesQuestions: true }],
  ] as const)("a session that owes its %s reaches only what settles that", async (debt, owes) => {
    const person = await service.as("admin");
    // The debt is written straight into the session, so no sign-in has to be left half done.
    await service.db.update(loginSession).set(owes).where(eq(loginSession.id, person.sessionId));
    const reached: string[] = [];
    // A session with a debt is turned away with 401 or 428, depending on the debt; both count as
    // not reached.
    for (const { url } of guarded) if (![401, 428].includes(await knock(url, person))) reached.push(url);
    expect(reached).toEqual(
      guarded.filter(({ options }) => options.whileOwing?.includes(debt)).map(({ url }) => url),
    );
  });

  test("everybody who is signed in reaches only what is on the written list", () => {
    const open = guarded.filter(({ access }) => rulesOf(access).includes("signedIn"));
    // The maps' lists are those of the caller's own projects.
    const names = open.map(({ name }) => name).filter((name) => !name.startsWith("GeoMapConfiguration/get"));
    const listed = Object.values(signedInEndpoints).flat();
    // Compares declarations without a request, and in one direction: a listed name without an
    // endpoint does not fail here.
    expect(
      names.filter((name) => !listed.includes(name)),
      "Name the pages that show it as its access in contract/, or list it in service/testing/public-endpoints.ts.",
    ).toEqual([]);
  });

  test("reporters use only the pages on the written list, whatever menu entries they hold", () => {
    // These are the least roles that a reporter fulfils. A page that asks for more stays closed to
    // them even with its menu entry granted.
    const isOpen = (role: Role) => role === "signedIn" || role === "employee";
    const open = Object.entries(leastRoles).flatMap(([page, role]) => (isOpen(role) ? page : []));
    expect(open.sort(), "The list is reportersPages in service/testing/public-endpoints.ts.").toEqual(
      reportersPages.toSorted(),
    );
  });

  test("every page that an endpoint names has a menu entry, and every entry a name", async () => {
    const known = (await service.db.select().from(menuEntry)).map((entry) => entry.pageName);
    const named = guarded.flatMap(({ access }) =>
      rulesOf(access).flatMap((rule) => (typeof rule === "string" ? [] : rule.pages)),
    );
    expect(
      named.filter((page) => !known.includes(page)),
      "Give these a menu entry in service/reference/menus.ts.",
    ).toEqual([]);
    // An empty name fails like a missing one.
    expect(
      (await service.db.select().from(menuEntry)).filter(({ names }) => !names.en_us),
      "Give the names of these a text in client/messages/added/shell.json.",
    ).toEqual([]);
  });
});

describe("menus", () => {
  // "menu_push_notification" in menus.ts, which managers and administrators start with.
  const pushes = 545;
  // Not awaited on purpose: it becomes a subquery in the conditions below. They compare it with
  // `=`, so it must find one role per client.
  const administrators = (clientId: number) =>
    service.db
      .select({ id: role.id })
      .from(role)
      .where(and(eq(role.clientId, clientId), eq(role.builtIn, "administrator")));
  const holds = async (loginName: string) =>
    (await pagesOf(await service.as(loginName))).includes("pushnotification");

  test("one that a client takes from a role stays away after a start, and only there; a new one is granted", async () => {
    await service.db
      .delete(roleMenu)
      .where(and(eq(roleMenu.menuId, pushes), eq(roleMenu.roleId, administrators(12))));
    // Loads the same data as a start does. The entry is not granted again, because `defaultMenu`
    // still records it.
    await loadReferenceData(service.db, service.app.service.config);
    expect([await holds("admin.k"), await holds("admin")]).toEqual([false, true]);
    // Without its record the entry counts as new, and the next load grants it to the role it was
    // taken from.
    await service.db.delete(defaultMenu).where(eq(defaultMenu.menuId, pushes));
    await loadReferenceData(service.db, service.app.service.config);
    expect(await holds("admin.k")).toBe(true);
  });

  test("own differences go before roles, and an inactive role gives nothing", async () => {
    // One difference in each direction: the reporter gains what no role gives them, and "admin"
    // loses what a role does give. "admin.k" has none and depends on the role that is switched off
    // next.
    await service.db.insert(accountMenu).values([
      { accountId: 101, menuId: pushes, granted: true },
      { accountId: 105, menuId: pushes, granted: false },
    ]);
    await service.db
      .update(role)
      .set({ active: false })
      .where(eq(role.id, administrators(12)));
    expect([await holds("reporter"), await holds("admin"), await holds("admin.k")]).toEqual([
      true,
      false,
      false,
    ]);
  });
});

test("an address at the operator's domain makes nobody the operator", async () => {
  // Only the address changes; whether somebody is the operator must not follow from it.
  await service.db
    .update(account)
    .set({ emailId: "x@norvale.example" })
    .where(eq(account.loginName, "admin.k"));
  const intruder = await service.as("admin.k");
  const answer = await intruder.call("restAdminWsUrl", "saveLanguageLabel", {
    languageId: 1,
    labelO: { a: "b" },
  });
  expect(answer.responseCode).toBe(403);
});

test("a refused download or search has a failing status, so that nobody takes it for the file", async () => {
  const { cookie } = await service.as("reporter");
  // The reporter may not have the first one. The second repeats a parameter that the search takes
  // once.
  const urls = [
    "/CVoxtrelApp/datafile/SubjectAction_Template.xls",
    `/${worldGeocoderPath}?SingleLine=a&SingleLine=b`,
  ];
  const headers = { cookie, host: "127.0.0.1:8080" };
  const answers = await Promise.all(urls.map((url) => service.app.inject({ url, headers })));
  // Here the status itself counts, unlike in `knock`, since a download has no `responseCode` to
  // look at.
  expect(answers.map(({ statusCode }) => statusCode)).toEqual([404, 400]);
});
