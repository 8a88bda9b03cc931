/*
 * Tries the ways of signing in, by password, portal token and social account, with requests
 * injected into a running test service. A `browser` holds one cookie and thus stands for one
 * session; calling it twice gives two independent people at the door. The tests share one
 * database, so those that change an account or a project put it back, and those that depend on the
 * stored codes delete them first. Codes are read from the outbox, where the service leaves its
 * messages.
 */
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { desc, eq, like } from "drizzle-orm";
import { SignJWT } from "jose";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { codeDue, codeOver, codeWrong } from "../../contract/code-step";
import { serviceRoots, servicesPath } from "../../contract/roots";
import { openEndpoints } from "../core/open-endpoints";
import { outbox } from "../tables/files";
import { project } from "../tables/organisation";
import { account } from "../tables/people";
import { oneTimeCode } from "../tables/sessions";
import { startTestService, type TestService } from "../testing/service";

const password = "Concern-2026";
/**
 * The service is started with the same key that signs the tokens below, so they pass verification.
 */
const portalKey = "a key of thirty-two characters, or more";
let service: TestService;
beforeAll(async () => {
  service = await startTestService({ HR_PORTAL_KEY: portalKey });
});
afterAll(() => service.close());

const path = `/${servicesPath}${serviceRoots.restAdminWsUrl}`;

/** Sends a request as a browser does that keeps the session's cookie. */
function browser() {
  let cookie = "";
  return async (name: string, payload: Record<string, unknown>) => {
    // A name with a leading slash is taken as a complete path. Other names are calls below the
    // administration root.
    const answer = await service.app.inject({
      method: "POST",
      url: name.startsWith("/") ? name : path + name,
      headers: { cookie, "content-type": "application/json" },
      payload,
    });
    const set = answer.headers["set-cookie"]?.toString();
    // Only the name and value go back to the service. What follows the first semicolon are
    // attributes for the browser, which do not belong in a request's cookie header.
    if (set) cookie = set.split(";")[0] ?? "";
    return answer.json();
  };
}

/** Signs somebody in by password, from a browser of its own. */
async function signedIn(loginName: string) {
  const call = browser();
  const answer = await call("authenticate", { loginName, password });
  return { call, answer };
}

/**
 * Takes the latest message by id and the first six digits in its body. If there is no message or
 * no such digits, the result is a text that cannot pass as a code, so the test fails at its own
 * expectation.
 */
async function newestCode(recipient: string) {
  const [message] = await service.db
    .select()
    .from(outbox)
    .where(eq(outbox.recipient, recipient))
    .orderBy(desc(outbox.id))
    .limit(1);
  return /\d{6}/.exec(message?.body ?? "")?.[0] ?? "no code";
}

const mail = "code.k@kestrin.example";
const byMail = { loginName: "code.k", emailId: mail, otpSendType: "email" };
/**
 * Codes outlive the test that asked for them. A test that reads the one stored code, or counts how
 * many may be sent, needs an empty table.
 */
const forgetCodes = () => service.db.delete(oneTimeCode);

describe("a session that owes its code", () => {
  test("is answered by nothing but the step's own calls", async () => {
    const { call, answer } = await signedIn("code.k");
    expect(answer).toMatchObject({ responseCode: 100, user: { isOtp: "Y" } });
    const answered: string[] = [];
    // Calls each POST route of the services with an empty payload. Any answer but `codeDue` counts
    // as answered, even a complaint about the payload, because the request then got past the
    // check. A new route that skips the check shows up here by name.
    for (const url of service.app.postRoutes) {
      if (!url.startsWith(`/${servicesPath}`)) continue;
      if ((await call(url, {})).responseCode !== codeDue) answered.push(url.split("/").at(-1) ?? "");
    }
    // These calls need no session, so they are taken out of the comparison. Their names have the
    // form root/call, and the part after the slash is what `answered` holds.
    const open = [...openEndpoints].map((name) => name.split("/")[1]);
    expect(answered.filter((name) => !open.includes(name)).sort()).toEqual([
      "multifactorAuthenticate",
      "sendOTPByType",
      "updateSession",
    ]);
    // After all those calls the session is still there and still owes its code.
    expect((await call("loadClients", {})).responseCode).toBe(codeDue);
  });

  test("opens with the code that was sent, once", async () => {
    await forgetCodes();
    const { call } = await signedIn("code.k");
    expect((await call("sendOTPByType", byMail)).responseCode).toBe(100);
    const enter = (typed: string) =>
      call("multifactorAuthenticate", { loginName: "code.k", password: typed });
    const code = await newestCode(mail);
    // The wrong code must differ from the real one, which may itself be 111111; then 222222 is
    // typed.
    expect((await enter(code === "111111" ? "222222" : "111111")).responseCode).toBe(codeWrong);
    expect((await call("loadClients", {})).responseCode).toBe(codeDue);
    // Blanks around the code do no harm, as when it is pasted from a mail.
    expect((await enter(` ${code} `)).responseCode).toBe(200);
    expect((await call("loadClients", {})).responseCode).toBe(100);
    // The code is used up by its success, so the same digits are now over rather than wrong.
    expect((await enter(code)).responseCode).toBe(codeOver);
  });
});

describe("a code", () => {
  const enter = (call: ReturnType<typeof browser>, typed: string) =>
    call("multifactorAuthenticate", { loginName: "code.k", password: typed }).then((a) => a.responseCode);

  test("goes to what is on record, whatever the page says, and is kept as a hash", async () => {
    await forgetCodes();
    const { call } = await signedIn("code.k");
    // The page names a number that is not the one on record. No message may go to it, and the code
    // must turn up at the recorded number.
    const elsewhere = { loginName: "code.k", notificationMobile: "+1 555 0100", otpSendType: "phone" };
    expect((await call("sendOTPByType", elsewhere)).responseCode).toBe(100);
    expect(await service.db.select().from(outbox).where(like(outbox.recipient, "%555%"))).toEqual([]);
    const code = await newestCode("+44 (20) 7946-0958");
    const [kept] = await service.db.select().from(oneTimeCode);
    // The stored value begins as an argon2 hash does, so the digits themselves are not in the
    // table.
    expect(kept?.codeHash).toMatch(/^\$argon2/);
    expect(await enter(call, code)).toBe(200);
  });

  test("ends with its time, with a newer one, with the fifth wrong try, and in another session", async () => {
    await forgetCodes();
    const { call } = await signedIn("code.k");
    await call("sendOTPByType", byMail);
    const first = await newestCode(mail);
    await call("sendOTPByType", byMail);
    const second = await newestCode(mail);
    // Two codes may happen to be equal, and then the first would rightly be accepted.
    if (first !== second) expect(await enter(call, first)).toBe(codeWrong);
    const other = await signedIn("code.k");
    // The code is the newest one, but it was sent for the first session, so in this one it is
    // over.
    expect(await enter(other.call, second)).toBe(codeOver);

    // Moves the end one second into the past instead of waiting for it.
    await service.db.update(oneTimeCode).set({ expiresAt: new Date(Date.now() - 1000) });
    expect(await enter(call, second)).toBe(codeOver);

    await call("sendOTPByType", byMail);
    const third = await newestCode(mail);
    // The eight tries run at once, so they also test the counting: four are told that the code is
    // wrong, and from the fifth on it is over. If simultaneous tries could read the same count,
    // more than four would be called wrong.
    const tries = await Promise.all(Array.from({ length: 8 }, () => enter(call, "no code")));
    expect(tries.filter((result) => result === codeWrong)).toHaveLength(4);
    // Even the right digits no longer help.
    expect(await enter(call, third)).toBe(codeOver);
  });

  test("is not sent without end, from however many sessions", async () => {
    await forgetCodes();
    const sessions = await Promise.all([signedIn("code.k"), signedIn("code.k")]);
    // Three requests from each of two sessions. A limit of five for each session would let all six
    // pass, so the one refusal shows that they are counted together.
    const answers = await Promise.all(
      [0, 1, 0, 1, 0, 1].map((i) => sessions[i]?.call("sendOTPByType", byMail)),
    );
    // Sorted, because any of the six may be the one that is refused.
    expect(answers.map((a) => a.responseCode).sort()).toEqual([100, 100, 100, 100, 100, 296]);
  });
});

// Somebody who can be reached nowhere is not asked for a code and gets in at once. With only a
// number the code is still due. The second case has no key for the number, so the update leaves
// that column alone.
test.each([
  ["no address and no number", { emailId: null, notificationMobile: null }, true],
  ["a number only", { emailId: null }, false],
])("a person with %s is not locked out", async (_case, contact, isOpen) => {
  const [before] = await service.db.select().from(account).where(eq(account.loginName, "code.k"));
  await service.db.update(account).set(contact).where(eq(account.loginName, "code.k"));
  const { call } = await signedIn("code.k");
  expect((await call("loadClients", {})).responseCode).toBe(isOpen ? 100 : codeDue);
  // Later tests send codes to this account's recorded address.
  await service.db
    .update(account)
    .set({ emailId: before?.emailId, notificationMobile: before?.notificationMobile })
    .where(eq(account.loginName, "code.k"));
});

// A wrong password and an unknown name get the same answer. The directory's refusal is told only
// to somebody who knows the password; with a wrong one the answer is 297 again.
test.each([
  ["a wrong password", "reporter", "wrong", 297],
  ["an unknown name", "nobody", password, 297],
  ["an expired password", "expired.k", password, 295],
  ["a refusal by the directory", "refused.k", password, 1003],
  ["a refusal by the directory to a stranger", "refused.k", "wrong", 297],
  ["the right one, with blanks around the name", " Reporter ", password, 100],
])("by password: %s", async (_case, loginName, typed, code) => {
  const call = browser();
  const answer = await call("authenticate", { loginName, password: typed });
  expect(answer.responseCode).toBe(code);
  // Just the answer 100 leaves a usable session behind. An expired password does not load any
  // clients either.
  expect((await call("loadClients", {})).responseCode).toBe(code === 100 ? 100 : 401);
});

describe("the HR portal's token", () => {
  // The claims come after the defaults and replace them, so a test names only what differs.
  // Without `iat` the token is issued now.
  const token = (claims: Record<string, unknown>, key = portalKey) =>
    new SignJWT({ sub: "reporter", jti: "1", region: "emea", ...claims })
      .setProtectedHeader({ alg: "HS256" })
      .setIssuedAt(claims.iat as number)
      .setExpirationTime("5m")
      .sign(new TextEncoder().encode(key));

  test("signs in, and names the way back to the portal of the person's region", async () => {
    const call = browser();
    const answer = await call("authenticateWithHcm", { hcmToken: await token({}) });
    expect(answer).toMatchObject({ responseCode: 100, user: { loginName: "reporter" } });
    expect(answer.hcmBackUrl).toMatch(/\/hr-portal\/\?token=$/);
    expect((await call("loadClients", {})).responseCode).toBe(100);
  });

  test("of an unknown person still names the way back", async () => {
    const answer = await browser()("authenticateWithHcm", { hcmToken: await token({ sub: "nobody" }) });
    expect(answer).toMatchObject({ responseCode: 297, hcmBackUrl: expect.stringMatching(/token=$/) });
  });

  test("is refused when somebody else signed it, when it is old, and after the person has signed out", async () => {
    const refused = async (hcmToken: string) =>
      (await browser()("authenticateWithHcm", { hcmToken })).responseCode;
    expect(await refused(await token({}, "another key of thirty-two characters"))).toBe(200);
    // Issued an hour ago, though its expiry, counted from now, is still five minutes ahead. What
    // refuses it is the maximum age of ten minutes, plus one minute of tolerance.
    expect(await refused(await token({ iat: Math.floor(Date.now() / 1000) - 3600 }))).toBe(200);
    expect(await refused("no token")).toBe(200);

    const call = browser();
    // An id of its own, since signing out ends this token for good and must not touch the session
    // of the default id.
    const hcmToken = await token({ jti: "2" });
    const { user } = await call("authenticateWithHcm", { hcmToken });
    const sessionBean = {
      sessionId: user.sessionId,
      logouttype: "1",
      userSessionInfo: { userId: user.userId },
    };
    expect((await call("updateSession", { sessionBean })).responseCode).toBe(100);
    // The token is still within its time. It is refused because its id leads to the session that
    // was just closed.
    expect(await refused(hcmToken)).toBe(401);
  });
});

test("a project that asks for codes asks its people whichever way they come", async () => {
  // The change covers everybody in project 21, so it is undone at the end, or later sign-ins there
  // would owe a code too.
  await service.db.update(project).set({ asksOneTimeCode: true }).where(eq(project.id, 21));
  const call = browser();
  const hcmToken = await new SignJWT({ sub: "reporter", jti: "3" })
    .setProtectedHeader({ alg: "HS256" })
    .setIssuedAt()
    .setExpirationTime("5m")
    .sign(new TextEncoder().encode(portalKey));
  await call("authenticateWithHcm", { hcmToken });
  expect((await call("loadClients", {})).responseCode).toBe(codeDue);
  await service.db.update(project).set({ asksOneTimeCode: false }).where(eq(project.id, 21));
});

describe("a social account", () => {
  // What the imitated network knows, by access token. "forged" is deliberately absent from it.
  const profiles: Record<string, { email: string; app: string }> = {
    good: { email: "reporter2@norvale.example", app: "42" },
    elsewhere: { email: "reporter2@norvale.example", app: "666" },
    stranger: { email: "stranger@example.org", app: "42" },
  };
  let network: Server;
  let own: TestService;
  beforeAll(async () => {
    // Answers the two questions that `socialAddress` asks: which application a token was made for,
    // and whose address it carries. An unknown token gets status 400, which the service treats as
    // an empty answer.
    network = createServer((request, response) => {
      const url = new URL(request.url ?? "", "http://network");
      const profile = profiles[url.searchParams.get("access_token") ?? ""];
      response.statusCode = profile ? 200 : 400;
      const answer = url.pathname === "/app" ? { id: profile?.app } : { email: profile?.email };
      response.end(JSON.stringify(answer));
    }).listen(0, "127.0.0.1");
    // Port 0 lets the system choose a free port. It is known only once the server listens, and the
    // service below needs it in its settings.
    await new Promise((listening) => network.once("listening", listening));
    const url = `http://127.0.0.1:${(network.address() as AddressInfo).port}/`;
    // A second service, because the shared one was started without these settings. The application
    // id must equal the one in the "good" profile.
    own = await startTestService({
      SOCIAL_APP_ID: "42",
      SOCIAL_SCRIPT_URL: `${url}library.js`,
      SOCIAL_DIALOG_URL: `${url}dialog`,
      SOCIAL_API_URL: url,
    });
  });
  afterAll(async () => {
    network.close();
    await own.close();
  });

  // Only a token made for application 42 whose address is both the claimed one and that of an
  // account gets in. Each of the other cases breaks one of these conditions, and all get the same
  // 297.
  test.each([
    ["good", "reporter2@norvale.example", 100],
    ["good", "manager@norvale.example", 297],
    ["elsewhere", "reporter2@norvale.example", 297],
    ["stranger", "stranger@example.org", 297],
    ["forged", "reporter2@norvale.example", 297],
  ])("with a %s token for %s gives %i", async (accessToken, socialMediaId, code) => {
    const request = { socialMediaId, socialMediaType: "FACEBOOK" as const, accessToken };
    const answer = await own.stranger.call("restAdminWsUrl", "findUserBySocialMediaId", request);
    expect(answer.responseCode).toBe(code);
  });
});

// A fresh browser sends no session cookie, so this call must also work before anybody has signed
// in.
test("the services answer under the paths of earlier editions too", async () => {
  for (const earlier of ["Voxtrelws", "Vodudeze"]) {
    const url = `/${earlier}/services/restapi/Administration/languageForVoxtrel`;
    expect((await browser()(url, {})).responseCode).toBe(100);
  }
});
