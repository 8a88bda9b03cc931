/*
 * Tests the sign-in endpoints over a running test service, from the outside: what strangers and
 * malformed requests get, what each role may open, and how sessions are guarded and ended. Nearly
 * all tests share one service and its database, so a change that one test makes is still there for
 * the tests after it. The test that drops tables therefore starts a service of its own.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { languages } from "../reference/languages";
import { menuEntry } from "../tables/menus";
import { account } from "../tables/people";
import { loginSession, menuVisit } from "../tables/sign-in";
import { startTestService, type TestService } from "../testing/service";

let service: TestService;
// Started once for the whole run of tests, not before each one, so sessions and edited rows
// accumulate.
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

const administration = "/ZEdevavara/services/restapi/Administration/";

describe("strangers", () => {
  test("get a refusal in the system's own form, whatever they send", async () => {
    const answer = await service.stranger.call("restAdminWsUrl", "loadClients", {});
    expect(answer).toEqual({
      responseCode: 401,
      responseMessage: "Your session has timed out",
      messageKey: "session_over",
    });
  });
});

describe("bad requests are answered, not broken", () => {
  // Each row holds a title, the raw body and the expected code. The body is sent as text, because
  // "{" could not be produced by serialising an object.
  test.each([
    ["no JSON", "{", 400],
    ["a missing field", "{}", 400],
    ["a wrong type", '{"languageId":"seven"}', 400],
    ["an id far too large", '{"languageId":"99999999999999"}', 400],
  ])("%s", async (_case, payload, code) => {
    const headers = { "content-type": "application/json; charset=utf-8;" };
    const answer = await service.app.inject({
      method: "POST",
      url: `${administration}getLanguageLabel`,
      headers,
      payload,
    });
    // The refusal travels in the body: HTTP itself reports 200 while responseCode carries the 400.
    expect(answer.statusCode).toBe(200);
    expect(answer.json().responseCode).toBe(code);
  });

  test("a broken database gives a reference and no details, and its log holds nothing that was sent", async () => {
    const lines: string[] = [];
    // The second argument receives each log line, so the test can compare what was logged with
    // what was answered.
    const broken = await startTestService({}, (line) => lines.push(line));
    // Without its table the query behind validateInviteCode fails, which stands for any unexpected
    // database error.
    await broken.db.execute("drop table invite_code cascade");
    const url = `${administration}validateInviteCode`;
    const answer = await broken.app.inject({ method: "POST", url, payload: { inviteCode: "typed-by-mara" } });
    expect(answer.statusCode).toBe(500);
    // The reference is ten hexadecimal digits. It must appear both in the answer and in the log,
    // since it is the one link between a person's complaint and the logged error.
    expect(answer.json().reference).toMatch(/^[0-9a-f]{10}$/);
    expect(answer.body).not.toContain("invite_code");
    expect(lines.join()).toContain(answer.json().reference);
    expect(lines.join()).not.toContain("typed-by-mara");

    // The identity server has its own error handling.
    const printed = vi.spyOn(console, "error");
    // The spy is set before this second failure is provoked, so anything printed to the console
    // instead of the given log would be noticed.
    await broken.db.execute("drop table identity_record cascade");
    const query =
      "client_id=quorvane&response_type=code&scope=openid&login_hint=mara&redirect_uri=http://127.0.0.1:8080/CVoxtrelApp/index";
    const signIn = await broken.app.inject({ url: `/realms/norvale/protocol/openid-connect/auth?${query}` });
    // The lookbehind keeps the closing span tag out of the match, leaving the ten digits alone, as
    // they stand in the log.
    const [reference = "none"] = /(?<=<\/span> )[0-9a-f]{10}/.exec(signIn.body) ?? [];
    expect(lines.join()).toContain(reference);
    // The lines gathered since the start are searched, so this covers both failures. The name to
    // look for was sent as login_hint.
    expect(lines.join()).not.toMatch(/mara|secret/);
    expect(printed).not.toHaveBeenCalled();
    await broken.close();
  });
});

test("ids arrive as text with blanks, bodies may be empty, and texts come in the asked language", async () => {
  // The blank before the 7 is deliberate: the id must be read as the number 7, which selects the
  // German texts.
  const { labelString } = await service.stranger.call("restAdminWsUrl", "getLanguageLabel", {
    languageId: " 7",
  });
  expect(JSON.parse(labelString ?? "").login_loginbutton).toBe("Anmelden");
  // No payload is given at all, not even an empty object, and the request must still be answered.
  const answer = await service.app.inject({ method: "POST", url: `${administration}languageForVoxtrel` });
  expect(answer.json().languageList[0]).toMatchObject({ languageId: 1, languageName: "English" });
});

describe("what a person may open", () => {
  test("reporters start with the report, managers with the dashboard", async () => {
    // Signs the person in and returns the page names of the top-level menu in the order of the
    // answer, so the expectations below check the order too.
    const first = async (who: string) => {
      const person = await service.as(who);
      const request = { userId: person.userId, managerId: 1, isAdmin: "Y" };
      const { parentMenuList = [] } = await person.call("restAdminWsUrl", "loadMenus", request);
      return parentMenuList.map((entry) => entry.pageName);
    };
    // This list is compared unfiltered, so a folder among a reporter's entries would fail the
    // test.
    expect(await first("reporter")).toEqual(["voxtrel", "messages"]);
    // Folders open no page.
    expect((await first("manager")).filter(Boolean)).toEqual([
      "thrumwell",
      "holiday-message",
      "inbox",
      "voxtrel",
      "messages",
      "poi",
    ]);
  });

  test("every menu entry has a name in every language", async () => {
    const admin = await service.as("admin");
    const request = { userId: admin.userId, managerId: 1, isAdmin: "Y" };
    const { parentMenuList = [], childMenuList = [] } = await admin.call(
      "restAdminWsUrl",
      "loadMenus",
      request,
    );
    // With empty lists the checks below would pass without having looked at anything.
    expect(childMenuList.length).toBeGreaterThan(0);
    // An answer shows a missing name in English, so the stored ones are checked.
    const entries = await service.db.select().from(menuEntry);
    // An empty text counts as missing, just like an absent language.
    const unnamed = entries.filter(({ names }) => languages.some(({ code }) => !names[code]));
    expect(unnamed).toEqual([]);
    const untranslated = [...parentMenuList, ...childMenuList].filter(
      (entry) => entry.menuNameJaPa === entry.menuName,
    );
    expect(untranslated).toEqual([]);
  });

  test("only administrators see projects that are not theirs, and never another organisation's", async () => {
    // The request names no project of its own and is the same for each person, so differences in
    // the result come from who is asking.
    const projects = async (who: string) => {
      const person = await service.as(who);
      const answer = await person.call("restAdminWsUrl", "loadProjects", {
        userId: -1,
        clientId: 12,
        projectId: -1,
      });
      return answer.projects?.map((project) => project.projectId);
    };
    expect(await projects("reporter")).toEqual([21]);
    expect(await projects("admin")).toEqual([21, 22]);
    // The first one is where they start.
    await service.db.update(account).set({ isAdmin: true }).where(eq(account.loginName, "aisha"));
    // As an administrator she sees both projects, but 22 stays in front of 21: the order is not
    // simply by number.
    expect(await projects("aisha")).toEqual([22, 21]);
    const manager = await service.as("manager");
    // Project 23 is asked for by its id, and the answer is an empty list, not a refusal.
    expect((await manager.call("restAdminWsUrl", "loadProjectGroups", { projectId: 23 })).projects).toEqual(
      [],
    );
  });
});

test("nobody logs a visit in, or closes, a session of somebody else", async () => {
  const [reporter, manager] = [await service.as("reporter"), await service.as("manager")];
  // The reporter's own credentials are combined with the manager's session and user ids.
  const foreign = { sessionId: manager.sessionId, user: { userId: manager.userId } };
  const visit = await reporter.call("restAdminWsUrl", "saveSession", { sessionBean: foreign, menuId: "65" });
  expect(visit.responseCode).toBe(401);
  // The code alone would not show whether the visit had been written before the refusal, so the
  // table is read as well.
  expect(await service.db.select().from(menuVisit).where(eq(menuVisit.sessionId, manager.sessionId))).toEqual(
    [],
  );
  const close = {
    sessionId: manager.sessionId,
    logouttype: "1",
    userSessionInfo: { userId: manager.userId },
  };
  expect((await reporter.call("restAdminWsUrl", "updateSession", { sessionBean: close })).responseCode).toBe(
    401,
  );

  // The same body succeeds when its owner sends it, which shows that the 401 above was due to the
  // caller and not to the content.
  expect((await manager.call("restAdminWsUrl", "updateSession", { sessionBean: close })).responseCode).toBe(
    100,
  );
  expect((await manager.call("restAdminWsUrl", "loadClients", {})).responseCode).toBe(401);
});

test("a page from before the person's last sign-in still logs visits and signs out", async () => {
  const { userId, sessionId } = await service.as("reporter");
  // Signing in again gives a second session, while the requests below still carry the id of the
  // first, as an old page would.
  const again = await service.as("reporter");
  const visit = { sessionBean: { sessionId, user: { userId } }, menuId: "65" };
  expect((await again.call("restAdminWsUrl", "saveSession", visit)).responseCode).toBe(100);
  const sessionBean = { sessionId, logouttype: "1", userSessionInfo: { userId } };
  expect((await again.call("restAdminWsUrl", "updateSession", { sessionBean })).responseCode).toBe(100);
  // The session that ended is the one that made the call, although the body named the earlier one.
  expect((await again.call("restAdminWsUrl", "loadClients", {})).responseCode).toBe(401);
});

test("a session ends when its time is over", async () => {
  const reporter = await service.as("reporter");
  // Moving the end one second into the past spares the test from waiting.
  await service.db
    .update(loginSession)
    .set({ expiresAt: new Date(Date.now() - 1000) })
    .where(eq(loginSession.id, reporter.sessionId));
  expect((await reporter.call("restAdminWsUrl", "loadClients", {})).responseCode).toBe(401);
});
