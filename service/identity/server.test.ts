/*
 * Runs whole sign-ins against a test service: start at the provider, form, code, tokens, then a
 * session of the application. `browser` keeps the cookies, `codeFor` goes from the form to a code,
 * `exchange` turns the code into tokens, and `logIn` opens a session with one of them. The tests
 * share one service with its accounts, rate counters and log, so a test that changes the clock,
 * the counters or the service itself puts things back for those that follow.
 */
import { generateKeyPair, SignJWT } from "jose";
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from "vitest";
import { rateCounter } from "../tables/rate-limits";
import { addReporter } from "../testing/credentials";
import { startTestService, type TestService } from "../testing/service";
import { hashPassword } from "./passwords";
import { closeSessions } from "./sessions";

/**
 * The helpers read this variable at each call, so a test can put another service in its place for
 * a while.
 */
let service: TestService;
const log: string[] = [];
beforeAll(async () => {
  service = await startTestService({}, (line) => log.push(line));
});
afterAll(() => service.close());

/**
 * Serves as redirect address and as base for relative addresses. It has to equal the entry page in
 * the service's configuration, the one redirect address that the provider registers.
 */
const entryPage = "http://127.0.0.1:8080/CVoxtrelApp/index";
const realms = { norvale: "quorvane", "norvale-consumers": "consumerquorvane" } as const;
type Realm = keyof typeof realms;

/** A browser that follows redirections and keeps cookies by their path. */
function browser(remoteAddress?: string) {
  // Keyed by path and name: cookies of the same name for two sign-in forms stay side by side,
  // while a newer one for the same path replaces the older.
  const jar = new Map<string, { path: string; pair: string }>();
  return async (method: "GET" | "POST", address: string, payload?: string) => {
    const url = new URL(address, entryPage);
    // A cookie for `/realms/norvale/sign-in/a` goes along to that address but not to
    // `/realms/norvale/sign-in/b`. Expiry is not looked at.
    const cookie = [...jar.values()].filter((c) => url.pathname.startsWith(c.path)).map((c) => c.pair);
    const headers = {
      cookie: cookie.join("; "),
      ...(payload && { "content-type": "application/x-www-form-urlencoded" }),
    };
    const answer = await service.app.inject({
      method,
      url: url.pathname + url.search,
      headers,
      payload,
      remoteAddress,
    });
    // The header may be absent, a single string or an array; `flat` makes a list of all three.
    for (const set of [answer.headers["set-cookie"] ?? []].flat()) {
      const [pair = "", ...rest] = set.split("; ");
      const path = rest.find((part) => part.toLowerCase().startsWith("path="))?.slice(5) ?? "/";
      jar.set(`${path} ${pair.split("=")[0]}`, { path, pair });
    }
    // Redirections are not followed here: the caller visits `next` itself, which is undefined when
    // the answer is a page.
    return { ...answer, status: answer.statusCode, next: answer.headers.location, text: answer.body };
  };
}

/** Signs in at the identity server and gives the code with which it returns. */
async function codeFor(name: string, realm: Realm = "norvale-consumers", visit = browser()) {
  const query = new URLSearchParams({
    client_id: realms[realm],
    redirect_uri: entryPage,
    response_type: "code",
    scope: "openid",
    prompt: "login",
  });
  // The name goes unescaped into this query and into the form body below, so callers must encode
  // one that is not plain ASCII.
  const form = await visit(
    "GET",
    `/realms/${realm}/protocol/openid-connect/auth?${query}&login_hint=${name}`,
  );
  const sent = await visit("POST", String(form.next), `username=${name}&password=Concern-2026`);
  // Posting the form only stores the result. The provider issues the code when the browser visits
  // the address that the post returned.
  const back = await visit("GET", String(sent.next));
  const returned = new URL(String(back.next));
  expect(returned.searchParams.get("session_state")).toBeTruthy();
  return String(returned.searchParams.get("code"));
}

/**
 * Uses the service's own endpoint rather than the provider's, as pages do not hold the client's
 * secret.
 */
async function exchange(code: string, realm: Realm = "norvale-consumers") {
  const url = "/ZEdevavara/services/restapi/Administration/get-kc-token";
  const payload = { state: "x", code, realm, applicationRedirectUrl: entryPage };
  return service.app.inject({ method: "POST", url, payload });
}

/**
 * Gives the body without a look at the HTTP status: the outcome is in its `responseCode`, 100 for
 * success.
 */
async function logIn(token: string, realm: string, loginName: string) {
  const url = "/ZEdevavara/services/restapi/Administration/authenticateByUsername";
  const headers = { authorization: `Bearer  ${token}`, realm };
  return (await service.app.inject({ method: "POST", url, headers, payload: { loginName } })).json();
}

test("a code gives tokens once, and the token opens the session of the person it names", async () => {
  const code = await codeFor("manager");
  const tokens = (await exchange(code)).json();
  expect((await exchange(code)).statusCode).toBe(400);
  // The token is genuine but names `manager`, so asking for `admin` gives 297, the code of a wrong
  // password. `Manager` below passes, since case does not count.
  expect(await logIn(tokens.access_token, "norvale-consumers", "admin")).toMatchObject({ responseCode: 297 });
  const answer = await logIn(tokens.access_token, "norvale-consumers", "Manager");
  expect(answer).toMatchObject({
    responseCode: 100,
    user: { loginName: "manager", adminFlag: "N", userTypeCode: "HM" },
  });
  // The user in the answer must not bring along the stored password hash.
  expect(JSON.stringify(answer)).not.toMatch(/argon|password/i);
});

test("a code that is sent several times at once is redeemed once", async () => {
  const code = await codeFor("manager");
  const answers = await Promise.all(Array.from({ length: 6 }, () => exchange(code)));
  // Which of the six wins is open, hence the sorting: one 200 comes first, then five times 400.
  expect(answers.map((answer) => answer.statusCode).sort()).toEqual([200, 400, 400, 400, 400, 400]);
});

test("a token that is sent several times at once opens one session", async () => {
  const { access_token: token } = (await exchange(await codeFor("manager"))).json();
  const answers = await Promise.all([1, 2, 3].map(() => logIn(token, "norvale-consumers", "manager")));
  expect(answers.map((answer) => answer.responseCode)).toEqual([100, 100, 100]);
  // All three calls succeed, so only the number of distinct session ids shows that they share one
  // session.
  expect(new Set(answers.map((answer) => answer.user.sessionId)).size).toBe(1);
});

test("the form survives NUL, and counts failures by address", async () => {
  // An address of its own keeps the failures counted here apart from those of the other tests.
  const visit = browser("203.0.113.9");
  const query = `client_id=quorvane&response_type=code&scope=openid&redirect_uri=${entryPage}`;
  const form = await visit("GET", `/realms/norvale/protocol/openid-connect/auth?${query}`);
  const send = async (typed: string) => (await visit("POST", String(form.next), typed)).text;
  // The form's parser drops `%00`, so `ab` is checked with an empty password and fails in the
  // ordinary way.
  expect(await send("username=a%00b&password=%00")).toContain("Invalid Username or Password.");
  // There is no condition, so the counters of all senders rise. The failure just sent has made
  // sure that there is one to raise. The right password is then refused too.
  await service.db.update(rateCounter).set({ used: 3000 });
  expect(await send("username=manager&password=Concern-2026")).toContain("too many attempts");
  // Starting a sign-in counts under `reads`, not under `failures`, and has to be refused as well.
  await service.db.update(rateCounter).set({ used: 20_000 });
  const again = await visit("GET", `/realms/norvale/protocol/openid-connect/auth?${query}`);
  expect(again.text).toContain("too many attempts");
  // Later tests would otherwise be refused for the counts set above.
  await service.db.delete(rateCounter);
});

test("a token that was kept unused does not outlive a new password", async () => {
  const tokenOf = async () => (await exchange(await codeFor("reporter2"))).json().access_token;
  // Both tokens date from before the change, but only `used` has opened a session by then.
  const [used, kept] = [await tokenOf(), await tokenOf()];
  const { user } = await logIn(used, "norvale-consumers", "reporter2");
  // The password is checked now, while the code is redeemed after the sessions are closed.
  const heldCode = await codeFor("reporter2");
  // Tokens count whole seconds.
  vi.setSystemTime(Date.now() + 2000);
  onTestFinished(() => void vi.useRealTimers());
  // Closes the person's sessions except the one given last, as a change of password does for the
  // session it is made in.
  await closeSessions(service.db, [user.userId], user.sessionId);
  // This token is issued after the closing, yet its sign-in is older. Its time of issue alone
  // would let it pass.
  const late = (await exchange(heldCode)).json().access_token;
  const codes = [];
  for (const token of [kept, late, used, await tokenOf()])
    codes.push((await logIn(token, "norvale-consumers", "reporter2")).responseCode);
  // In order: `kept` and `late` are refused, `used` still has its session, and a fresh sign-in
  // works.
  expect(codes).toEqual([401, 401, 100, 100]);
});

test("a login name that JavaScript folds into another person's opens its own account", async () => {
  const passwordHash = await hashPassword("Concern-2026");
  // In JavaScript `"ΝΊΚΟΣ".toLowerCase()` ends in a final sigma and equals this name, so folding
  // there would find the wrong account. `İ` becomes two code points.
  await addReporter(service, { loginName: "νίκος" });
  for (const loginName of ["ΝΊΚΟΣ", "İpek"]) {
    const { accountId } = await addReporter(service, { loginName, passwordHash });
    const { access_token: token } = (await exchange(await codeFor(encodeURIComponent(loginName)))).json();
    expect((await logIn(token, "norvale-consumers", loginName)).user.userId).toBe(accountId);
  }
});

test("a sign-out returns to the entry page with the caller's state, and breaks nothing", async () => {
  const visit = browser();
  // The same browser signs in and out, because the sign-out needs the session cookie that the
  // sign-in has set.
  const { id_token } = (await exchange(await codeFor("reporter", "norvale", visit), "norvale")).json();
  const query = `client_id=quorvane&id_token_hint=${id_token}&post_logout_redirect_uri=${entryPage}&state=x`;
  const form = await visit("GET", `/realms/norvale/protocol/openid-connect/logout?${query}`);
  // The library accepts the confirmation only with the `xsrf` value that its own form carries.
  const secret = /name="xsrf" value="(\w+)"/.exec(form.text)?.[1];
  const address = String(/action="([^"]+)"/.exec(form.text)?.[1]);
  expect((await visit("POST", address, `xsrf=${secret}&logout=yes`)).next).toBe(`${entryPage}?state=x`);
  // Looks at the log since the service started, so a breakdown in an earlier test shows up here
  // too.
  expect(log.filter((line) => line.includes("broke down"))).toEqual([]);
});

test("a token does not outlive its sign-out", async () => {
  const { access_token: token } = (await exchange(await codeFor("teamlead"))).json();
  const { user } = await logIn(token, "norvale-consumers", "teamlead");
  const headers = { authorization: `Bearer  ${token}`, realm: "norvale-consumers" };
  const root = "/ZEdevavara/services/restapi/Administration/";
  const sessionBean = {
    sessionId: user.sessionId,
    logouttype: "1",
    userSessionInfo: { userId: user.userId },
  };
  await service.app.inject({
    method: "POST",
    url: `${root}updateSession`,
    headers,
    payload: { sessionBean },
  });
  // First the closed session is refused. Then the token, which has hours left before it expires,
  // must not open a new one.
  const after = await service.app.inject({ method: "POST", url: `${root}loadClients`, headers });
  expect(after.json().responseCode).toBe(401);
  expect((await logIn(token, "norvale-consumers", "teamlead")).responseCode).toBe(401);
});

describe("a token that is not ours is refused", () => {
  const claims = { preferred_username: "admin", client_id: "quorvane", jti: "made-up" };
  const forge = async (issuer: string) => {
    // A fresh key pair with the right issuer: everything about the issuer fits, but the service
    // does not know the key.
    const { privateKey } = await generateKeyPair("RS256");
    return new SignJWT(claims)
      .setProtectedHeader({ alg: "RS256" })
      .setIssuer(issuer)
      .setExpirationTime("1h")
      .sign(privateKey);
  };
  // An unsigned JWT ends in a dot with nothing after it. Base64 padding has no place in a JWT, so
  // it is removed.
  const unsigned = `${btoa('{"alg":"none"}')}.${btoa(JSON.stringify({ ...claims, exp: 9e9 }))}.`.replaceAll(
    "=",
    "",
  );
  // The cases are functions because this table is built before `beforeAll` has started the
  // service.
  test.each([
    ["signed with another key", () => forge("http://127.0.0.1:8080/realms/norvale")],
    ["without a signature", async () => unsigned],
    ["of the other realm", async () => (await exchange(await codeFor("admin"))).json().access_token],
    [
      "the id token",
      async () => (await exchange(await codeFor("admin", "norvale"), "norvale")).json().id_token,
    ],
  ])("%s", async (_case, token) => {
    // Each is tried at `norvale`. The last two carry a genuine signature, as both realms sign with
    // one key, so checking the signature alone would let them in.
    expect((await logIn(await token(), "norvale", "admin")).responseCode).toBe(401);
  });
});

test("two forms of a browser both lead in, after hours and a sign-out in between", async () => {
  const visit = browser();
  const query = `client_id=quorvane&response_type=code&scope=openid&redirect_uri=${entryPage}&prompt=login`;
  const start = () => visit("GET", `/realms/norvale/protocol/openid-connect/auth?${query}`);
  // Leaves a session in the browser before the forms are opened.
  await codeFor("teamlead", "norvale", visit);
  const forms = [await start(), await start(), await start()].map(({ next }) => String(next));
  // Three hours lie within the twelve that an interaction is kept.
  vi.setSystemTime(Date.now() + 3 * 3600_000);
  onTestFinished(() => void vi.useRealTimers());
  const enter = async (form: string, name: string) => {
    const sent = await visit("POST", form, `username=${name}&password=Concern-2026`);
    // A refusal leads straight to the entry page with `?error=`, while an accepted form leads to
    // an address without a query, which has to be visited for the code.
    return sent.next?.includes("?") ? sent.next : (await visit("GET", String(sent.next))).next;
  };
  expect(await enter(String(forms[0]), "reporter")).toContain("?code=");
  expect(await enter(String(forms[1]), "manager")).toContain("?code=");
  const form = await visit("GET", `/realms/norvale/protocol/openid-connect/logout?client_id=quorvane`);
  const [secret, address] = [/name="xsrf" value="(\w+)"/, /action="([^"]+)"/].map(
    (is) => is.exec(form.text)?.[1],
  );
  await visit("POST", String(address), `xsrf=${secret}&logout=yes`);
  // The sign-out ended the session, but not the sign-in that the third form belongs to.
  expect(await enter(String(forms[2]), "reporter")).toContain("?code=");
  // Its page may still stand there after a step back.
  expect(await enter(String(forms[2]), "reporter")).toBe(`${entryPage}?error=expired`);
});

// No other test here signs in as `reporter.k`, so its lock gets in nobody's way.
test("guessing a password ends after five tries, also with the right one", async () => {
  const visit = browser();
  const query = new URLSearchParams({
    client_id: "consumerquorvane",
    redirect_uri: entryPage,
    response_type: "code",
    scope: "openid",
  });
  const form = String(
    (await visit("GET", `/realms/norvale-consumers/protocol/openid-connect/auth?${query}`)).next,
  );
  for (let i = 0; i < 5; i++)
    expect((await visit("POST", form, `username=reporter.k&password=guess${i}`)).text).toContain(
      "Invalid Username or Password.",
    );
  // The sixth try has the right password and still meets the lock.
  const late = await visit("POST", form, "username=reporter.k&password=Concern-2026");
  expect(late.text).toMatch(/Number of attempts extended.*Please wait 15 minutes, or get a new password/);
});

test("after a closed tab the next sign-in asks for the password, whoever it is", async () => {
  const visit = browser();
  await codeFor("reporter", "norvale", visit);
  // Unlike `codeFor` this sends no `prompt=login`: the form has to appear because the start of a
  // sign-in does not see the session.
  const query = new URLSearchParams({
    client_id: "quorvane",
    redirect_uri: entryPage,
    response_type: "code",
    scope: "openid",
  });
  // A sign-in from the HR portal carries no login name.
  for (const name of ["&login_hint=reporter", "&login_hint=manager", ""]) {
    const start = await visit("GET", `/realms/norvale/protocol/openid-connect/auth?${query}${name}`);
    expect(start.next).toContain("/sign-in/");
  }
});

test("the form speaks the language that the entry page names", async () => {
  const visit = browser();
  const query = `client_id=quorvane&response_type=code&scope=openid&redirect_uri=${entryPage}`;
  // `xx` stands for a language without texts, which falls back to English.
  for (const [language, word] of [
    ["de", "Passwort"],
    ["ja", "パスワード"],
    ["xx", "Password"],
  ]) {
    const address = `/realms/norvale/protocol/openid-connect/auth?${query}&ui_locales=${language}`;
    // The first visit only redirects; the form is behind the second.
    const { text } = await visit("GET", String((await visit("GET", address)).next));
    expect(text).toMatch(new RegExp(`<label for="password"[^>]*>${word}<`));
  }
});

test("where a password fits accounts in two organisations, the form asks which one is meant", async () => {
  const passwordHash = await hashPassword("Concern-2026");
  const own = { loginName: "twice@mail.example", emailId: "twice@mail.example", passwordHash };
  await addReporter(service, own);
  // The same name, address and password again, but in organisation 12. This `clientId` has nothing
  // to do with the OpenID client.
  const { accountId } = await addReporter(service, own, { clientId: 12, projectId: 23 });
  const visit = browser();
  const query = `client_id=quorvane&response_type=code&scope=openid&redirect_uri=${entryPage}`;
  const form = String((await visit("GET", `/realms/norvale/protocol/openid-connect/auth?${query}`)).next);
  const asked = await visit("POST", form, "username=twice@mail.example&password=Concern-2026");
  expect(asked.text).toMatch(/value="12">KESTRIN Services Ltd</);
  // The sealed value stands for the password already checked, so the second post carries no
  // password.
  const choice = /name="choice" value="([^"]+)"/.exec(asked.text)?.[1];
  const back = await visit("GET", String((await visit("POST", form, `choice=${choice}&clientId=12`)).next));
  const code = String(new URL(String(back.next)).searchParams.get("code"));
  const token = (await exchange(code, "norvale")).json().access_token;
  // The login name fits both accounts; only the id shows that the chosen one was opened.
  expect((await logIn(token, "norvale", own.loginName)).user.userId).toBe(accountId);
});

test("an address that the application does not own gets no code", async () => {
  const query = new URLSearchParams({
    client_id: "quorvane",
    redirect_uri: "https://elsewhere.example/",
    response_type: "code",
    scope: "openid",
  });
  const answer = await browser()("GET", `/realms/norvale/protocol/openid-connect/auth?${query}`);
  // The error goes to the entry page, not to the address asked for.
  expect(answer.next).toBe(`${entryPage}?error=invalid_redirect_uri`);
});

test("a sign-in that is under way when the service stops still gets its tokens", async () => {
  const others = service;
  // Closing the shared service would break the other tests, so this one gets its own, and the
  // shared one returns at the end for `afterAll` to close.
  service = await startTestService();
  onTestFinished(async () => {
    await service.close();
    service = others;
  });
  const code = await codeFor("manager");
  // The code is issued before the app closes and redeemed after it.
  await service.app.close();
  const fields = { grant_type: "authorization_code", code, redirect_uri: entryPage };
  const tokens = await service.app.service.askIdentity("norvale-consumers", "token", fields);
  expect(tokens.access_token).toBeTruthy();
});
