/*
 * Tests the ways into the service and the life of the session that each one opens: by password, by
 * a token of the HR portal and by a social account. Each test uses fresh browsers, signs in, and
 * then calls loadClients to see whether the session really works. Time is not waited for; the
 * tests shift stored times or the clock of the process instead. Accounts and projects are shared,
 * so tests that change a password add a person of their own, and a changed project is set back.
 */
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { setImmediate } from "node:timers/promises";
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from "vitest";
import { codeDue } from "../../contract/code-step";
import { endpointPath, phoneHeader } from "../../contract/roots";
import { hashPassword } from "../identity/passwords";
import { closeSessions } from "../identity/sessions";
import { sessionCookie } from "../requests/caller";
import { project } from "../tables/clients";
import { account } from "../tables/people";
import { rateCounter } from "../tables/rate-limits";
import { loginSession } from "../tables/sign-in";
import { openBrowser } from "../testing/browser";
import { addReporter } from "../testing/credentials";
import { portalKey, portalToken } from "../testing/portal";
import { startTestService, type TestService } from "../testing/service";

const password = "Concern-2026";
let service: TestService;
beforeAll(async () => {
  // The portal settings are needed for the token tests further down; the American address already
  // has a query.
  service = await startTestService({
    HR_PORTAL_KEY: portalKey,
    HR_PORTAL_AMERICA: "https://portal.example/home?company=A",
  });
});
afterAll(() => service.close());
const browser = () => openBrowser(service.app);

test.each([
  ["a wrong password", "reporter", "wrong", 297],
  ["an unknown name", "nobody", password, 297],
  ["an expired password", "expired.k", password, 295],
  ["a refusal by the directory", "refused.k", password, 1003],
  ["a refusal by the directory to a stranger", "refused.k", "wrong", 297],
  ["the right one, with blanks around the name", " Reporter ", password, 100],
  [
    "the right one, with an address in wide letters",
    "ｍａｎａｇｅｒ＠ｎｏｒｖａｌｅ．ｅｘａｍｐｌｅ",
    password,
    100,
  ],
  ["wide letters in place of its own", "reporter", "Ｃｏｎｃｅｒｎ－２０２６", 297],
])("by password: %s", async (_case, loginName, typed, code) => {
  // The same browser makes both calls, so the second one shows whether the first left a working
  // session.
  const call = browser();
  const answer = await call("authenticate", { loginName, password: typed });
  expect(answer.responseCode).toBe(code);
  // A refused sign-in must leave no session behind, whatever its code.
  expect((await call("loadClients", {})).responseCode).toBe(code === 100 ? 100 : 401);
});

describe("guessing at a password", () => {
  const enter = async (call: ReturnType<typeof browser>, typed = password, loginName = "reporter2") =>
    (await call("authenticate", { loginName, password: typed })).responseCode;

  test("does not tell a colleague who has signed in meanwhile, nor keep anybody out elsewhere", async () => {
    // The same guesses run against two people, of whom only aisha signs in rightly in between.
    const answers = [];
    for (const suspect of ["aisha", "pavel"]) {
      const guess = () => enter(browser(), "guess", suspect);
      // Four wrong tries, one short of the limit. Every browser opened without an address of its
      // own shares the same one.
      const codes = [await guess(), await guess(), await guess(), await guess()];
      // In the same office, and so from the same address.
      if (suspect === "aisha") expect(await enter(browser(), password, suspect)).toBe(100);
      answers.push([...codes, await guess(), await guess()]);
      // From another address the right password still works, although guessing is blocked at the
      // first.
      const phone = openBrowser(service.app, "203.0.113.7");
      expect(await enter(phone, password, suspect)).toBe(100);
    }
    // Both rows must be equal: five times 297, then 296. If aisha's own sign-in had reset the
    // count, her last answer would be 297 and tell the guesser that she had been there.
    expect(answers).toEqual([answers[1], [297, 297, 297, 297, 297, 296]]);
  });

  test("has five tries, also when they all come at once", async () => {
    // The right password comes last, after twenty wrong ones sent at the same moment.
    const guesses = [...Array.from({ length: 20 }, (_, i) => `guess ${i}`), password];
    const answers = await Promise.all(guesses.map((guess) => enter(browser(), guess, "greta")));
    // The tries are counted before the passwords are checked; otherwise more than five of the
    // simultaneous guesses would get their check.
    expect(answers.filter((code) => code === 297)).toHaveLength(5);
    // Once the tries are used up, the right password is refused as well.
    expect(answers.at(-1)).toBe(296);
  });
});

// The embedded database has the clock of its process.
test.skipIf(!process.env.TEST_DATABASE_URL)(
  "after a change of the password, a process whose clock is behind opens a session all the same",
  async () => {
    const { accountId, loginName } = await addReporter(service);
    await closeSessions(service.db, [accountId]);
    // Sets this process 20 seconds back while the separate database keeps its own time. A session
    // stamped by the process would then seem older than the closing of the sessions.
    vi.setSystemTime(Date.now() - 20_000);
    // Registered at once, so that the real clock returns even when an expectation fails.
    onTestFinished(() => void vi.useRealTimers());
    const answer = await browser()("authenticate", { loginName, password: "first-secret" });
    expect(answer.responseCode).toBe(100);
  },
);

test("a sign-in that is under way while the password changes opens no session", async () => {
  const { accountId, loginName } = await addReporter(service);
  // Hashed beforehand, because hashing takes long enough to miss the moment that the test aims at.
  const passwordHash = await hashPassword("second-secret");
  const calls = Array.from({ length: 4 }, browser);
  // Not awaited: the sign-ins must be under way while the password changes.
  const signIns = calls.map((call) => call("authenticate", { loginName, password: "first-secret" }));
  // An attempt is counted after the hash was read and before it is verified.
  await service.db.delete(rateCounter);
  let isAnswered = false;
  // Ends the loop below if a sign-in is answered before a count is seen; otherwise it could wait
  // for ever.
  void Promise.race(signIns).then(() => {
    isAnswered = true;
  });
  // Gives the event loop a turn between looks, so that the sign-ins can go on.
  while (!isAnswered && (await service.db.$count(rateCounter)) === 0) await setImmediate();
  // The new hash and the closing of sessions take effect together, as in a real change of
  // password.
  await service.db.transaction(async (tx) => {
    await tx.update(account).set({ passwordHash }).where(eq(account.id, accountId));
    await closeSessions(tx, [accountId]);
  });
  await Promise.all(signIns);
  // Whatever the sign-ins answered, none of their sessions may work afterwards.
  for (const call of calls) expect((await call("loadClients", {})).responseCode).toBe(401);
});

test("a password that was chosen before the clock was set back opens a session", async () => {
  const { accountId, loginName } = await addReporter(service);
  // One hour ahead of now, as it would look after the clock was set back by an hour. A new session
  // then opens before the recorded closing and must still count.
  const sessionsClosedAt = new Date(Date.now() + 3600_000);
  await service.db.update(account).set({ sessionsClosedAt }).where(eq(account.id, accountId));
  const answer = await browser()("authenticate", { loginName, password: "first-secret" });
  expect(answer.responseCode).toBe(100);
});

describe("a browser that was left behind", () => {
  // Negative minutes give a time that has already passed.
  const idle = (minutes: number) => ({ idleUntil: new Date(Date.now() + minutes * 60_000) });
  const sessionOf = (id: number) => eq(loginSession.id, id);

  test("reads nothing two hours after its last request, and each request puts that off", async () => {
    const call = browser();
    const { user } = await call("authenticate", { loginName: "lena", password });
    const [opened] = await service.db.select().from(loginSession).where(sessionOf(user.sessionId));
    // The precision of -5 allows a difference of less than 50 seconds from two hours.
    expect(opened?.idleUntil?.getTime()).toBeCloseTo(idle(120).idleUntil.getTime(), -5);
    // Leaves one minute, so that the renewal by the next request can be told from the time set at
    // the sign-in.
    await service.db.update(loginSession).set(idle(1)).where(sessionOf(user.sessionId));
    expect((await call("loadClients", {})).responseCode).toBe(100);
    const [renewed] = await service.db.select().from(loginSession).where(sessionOf(user.sessionId));
    // More than 119 minutes remain, so the request has put the end back to about two hours.
    expect(renewed?.idleUntil?.getTime()).toBeGreaterThan(idle(119).idleUntil.getTime());
    // One minute past its end the session is refused, although its row still exists.
    await service.db.update(loginSession).set(idle(-1)).where(sessionOf(user.sessionId));
    expect((await call("loadClients", {})).responseCode).toBe(401);
  });

  test("cannot open the session anew with the token that it still holds", async () => {
    // A jti of its own keeps this token's session apart from those of the other tests.
    const hcmToken = await portalToken({ jti: "left" });
    const { user } = await browser()("authenticateWithHcm", { hcmToken });
    await service.db.update(loginSession).set(idle(-1)).where(sessionOf(user.sessionId));
    // A new browser with the same token gets 401, so the ended session is not replaced by a fresh
    // one.
    expect((await browser()("authenticateWithHcm", { hcmToken })).responseCode).toBe(401);
  });

  test("is no phone application, which keeps the cookie when the phone ends it", async () => {
    const request = {
      method: "POST",
      url: endpointPath("restAdminWsUrl", "authenticate"),
      payload: { loginName: "lena", password },
    } as const;
    // Picks the session cookie from an injected answer, which lists its cookies already parsed.
    const cookieOf = ({ cookies }: { cookies: { name: string }[] }) =>
      cookies.find(({ name }) => name === sessionCookie);
    // The header alone marks the request as one from the phone application; the rest equals the
    // page's request.
    const answer = await service.app.inject({ ...request, headers: { [phoneHeader]: "android" } });
    const [opened] = await service.db
      .select()
      .from(loginSession)
      .where(sessionOf(answer.json().user.sessionId));
    // No idle end is stored for the phone.
    expect(opened?.idleUntil).toBeNull();
    // The phone's cookie lasts 43,200 seconds, which is twelve hours.
    expect(cookieOf(answer)).toHaveProperty("maxAge", 43_200);
    // Without a maximum age the page's cookie goes when the browser closes.
    expect(cookieOf(await service.app.inject(request))).not.toHaveProperty("maxAge");
  });
});

describe("the HR portal's token", () => {
  test("signs in, and names the way back to the portal of the person's region", async () => {
    const call = browser();
    const answer = await call("authenticateWithHcm", { hcmToken: await portalToken({}) });
    expect(answer).toMatchObject({ responseCode: 100, user: { loginName: "reporter" } });
    // The address ends in an empty token parameter, which is left for the portal's page to fill.
    expect(answer.hcmBackUrl).toMatch(/\/hr-portal\/\?token=$/);
    expect((await call("loadClients", {})).responseCode).toBe(100);
    const american = await portalToken({ region: "america", jti: "american" });
    // The configured address already has a query, so the parameter is joined with "&" and not "?".
    expect(await browser()("authenticateWithHcm", { hcmToken: american })).toMatchObject({
      hcmBackUrl: "https://portal.example/home?company=A&token=",
    });
  });

  test("may come from a clock that is ahead, by less than a minute", async () => {
    const codes = [];
    for (const ahead of [2, 50, 90]) {
      // The iat claim counts whole seconds, while Date.now gives milliseconds.
      const iat = Math.floor(Date.now() / 1000) + ahead;
      const hcmToken = await portalToken({ iat, jti: `ahead ${ahead}` });
      codes.push((await browser()("authenticateWithHcm", { hcmToken })).responseCode);
    }
    // 2 and 50 seconds ahead are accepted, 90 are not.
    expect(codes).toEqual([100, 100, 200]);
  });

  test("opens nothing from the browser's history, minutes later", async () => {
    const hcmToken = await portalToken({ jti: "once" });
    const codes = [];
    // Each round signs in with the same token and then sets how long ago its session was opened,
    // which the next round meets.
    for (const minutesAgo of [0, 2, 0]) {
      const answer = await browser()("authenticateWithHcm", { hcmToken });
      codes.push(answer.responseCode);
      // The second round follows an opening of 0 minutes ago and passes; the third follows one of
      // 2 minutes ago and gets 401.
      const openedAt = new Date(Date.now() - minutesAgo * 60_000);
      await service.db
        .update(loginSession)
        .set({ openedAt })
        .where(eq(loginSession.tokenId, "hr-portal:once"));
    }
    // The last entry of minutesAgo has no effect on the result, as no sign-in follows it.
    expect(codes).toEqual([100, 100, 401]);
  });

  test("of an unknown person still names the way back", async () => {
    // The token is properly signed but names nobody known, so the sign-in fails while its region
    // can still be read.
    const answer = await browser()("authenticateWithHcm", { hcmToken: await portalToken({ sub: "nobody" }) });
    expect(answer).toMatchObject({ responseCode: 297, hcmBackUrl: expect.stringMatching(/token=$/) });
  });

  test("is refused when somebody else signed it, when it is old, and after the person has signed out", async () => {
    const refused = async (hcmToken: string) =>
      (await browser()("authenticateWithHcm", { hcmToken })).responseCode;
    // A wrong signature and a text that is no token both give 200, which here is a refusal and not
    // a success.
    expect(await refused(await portalToken({}, "another key of thirty-two characters"))).toBe(200);
    // Properly signed, but issued an hour ago.
    expect(await refused(await portalToken({ iat: Math.floor(Date.now() / 1000) - 3600 }))).toBe(401);
    expect(await refused("no token")).toBe(200);

    const call = browser();
    const hcmToken = await portalToken({ jti: "2" });
    const { user } = await call("authenticateWithHcm", { hcmToken });
    // The form in which the pages sign out.
    const sessionBean = {
      sessionId: user.sessionId,
      logouttype: "1",
      userSessionInfo: { userId: user.userId },
    };
    expect((await call("updateSession", { sessionBean })).responseCode).toBe(100);
    // Signing out ends the use of the token too, or the page in the browser's history would sign
    // the person in again.
    expect(await refused(hcmToken)).toBe(401);
  });
});

test("a project that asks for codes asks its people whichever way they come", async () => {
  await service.db.update(project).set({ asksOneTimeCode: true }).where(eq(project.id, 21));
  const call = browser();
  const hcmToken = await portalToken({ sub: "reporter", jti: "3" });
  // The portal's sign-in succeeds, but the session still owes its code.
  await call("authenticateWithHcm", { hcmToken });
  expect((await call("loadClients", {})).responseCode).toBe(codeDue);
  // Switched off again, because other tests sign in people of the same project.
  await service.db.update(project).set({ asksOneTimeCode: false }).where(eq(project.id, 21));
});

describe("a social account", () => {
  // Keyed by access token. App 42 is the one configured below; 666 stands for a token that was
  // given to another application.
  const profiles: Record<string, { email: string; app: string }> = {
    good: { email: "reporter2@norvale.example", app: "42" },
    elsewhere: { email: "reporter2@norvale.example", app: "666" },
    stranger: { email: "stranger@example.org", app: "42" },
    claimed: { email: "claimed@example.org", app: "42" },
    similar: { email: "admin.k@kestrİn.example", app: "42" },
    wide: { email: "ｒｅｐｏｒｔｅｒ２@norvale.example", app: "42" },
  };
  let network: Server;
  let own: TestService;
  beforeAll(async () => {
    // Answers as the social network: the path /app names the application of a token, and any other
    // path the person's address. A token that is not in the list gets 400.
    network = createServer((request, response) => {
      // The base is there only because a request carries a path and URL needs a whole address.
      const url = new URL(request.url ?? "", "http://network");
      const profile = profiles[url.searchParams.get("access_token") ?? ""];
      response.statusCode = profile ? 200 : 400;
      const answer = url.pathname === "/app" ? { id: profile?.app } : { email: profile?.email };
      response.end(JSON.stringify(answer));
    }).listen(0, "127.0.0.1");
    // The port is known only once the server listens, and the service needs it at its start.
    await new Promise((listening) => network.once("listening", listening));
    const url = `http://127.0.0.1:${(network.address() as AddressInfo).port}/`;
    // A second service, as the first one was started without social settings.
    own = await startTestService({
      SOCIAL_APP_ID: "42",
      SOCIAL_SCRIPT_URL: `${url}library.js`,
      SOCIAL_DIALOG_URL: `${url}dialog`,
      SOCIAL_API_URL: url,
    });
    // Somebody else has registered under this address, and knows the account's password.
    await addReporter(own, { emailId: "claimed@example.org", provedEmail: null });
  });
  afterAll(async () => {
    network.close();
    await own.close();
  });

  test.each([
    ["good", "reporter2@norvale.example", 100],
    ["good", "manager@norvale.example", 297],
    ["elsewhere", "reporter2@norvale.example", 297],
    ["stranger", "stranger@example.org", 297],
    ["claimed", "claimed@example.org", 297],
    ["similar", "admin.k@kestrİn.example", 297],
    ["wide", "ｒｅｐｏｒｔｅｒ２@norvale.example", 297],
    ["forged", "reporter2@norvale.example", 297],
  ])("with a %s token for %s gives %i", async (accessToken, socialMediaId, code) => {
    const request = { socialMediaId, socialMediaType: "FACEBOOK" as const, accessToken };
    const answer = await own.stranger.call("restAdminWsUrl", "findUserBySocialMediaId", request);
    expect(answer.responseCode).toBe(code);
  });
});

test("the services answer under the paths of earlier editions too", async () => {
  for (const earlier of ["Voxtrelws", "Vodudeze"]) {
    // Only the first part of the path differs between the editions.
    const url = `/${earlier}/services/restapi/Administration/languageForVoxtrel`;
    // Called without signing in, so the answer depends on the path alone.
    expect((await browser()(url, {})).responseCode).toBe(100);
  }
});
