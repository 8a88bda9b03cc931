/*
 * Runs two apps on one database against a test identity server and checks how long a sign-in lasts
 * once its access token has ended. signIn returns the helpers that the tests use: runOut moves the
 * stored times into the past in place of waiting, ask tells by a response code whether the session
 * still counts, and refreshes shows what the identity server was asked meanwhile. That server is
 * shared by the tests, so what one test changes there must not reach the next.
 */
import { eq, sql } from "drizzle-orm";
import type { FastifyInstance } from "fastify";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { endpointPath } from "../../contract/roots";
import { buildApp } from "../app";
import { externalSession } from "../tables/identity";
import { loginSession } from "../tables/sign-in";
import { type IdentityServer, startIdentityServer } from "../testing/identity";
import { startTestService, type TestService } from "../testing/service";

let elsewhere: IdentityServer;
let service: TestService;
let second: FastifyInstance;

beforeAll(async () => {
  elsewhere = await startIdentityServer();
  service = await startTestService({ IDENTITY_URL: elsewhere.issuer, IDENTITY_SECRET: "between us" });
  // Shares database and configuration with the first app, so a renewal claimed through one must be
  // seen by the other.
  second = await buildApp(service.app.service.config, service.db);
});
afterAll(async () => {
  await second.close();
  await service.close();
  elsewhere.close();
});
beforeEach(() => {
  elsewhere.refusal = undefined;
});

/** A browser in which the manager has signed in. */
async function signIn() {
  const send = (name: string, payload: object, headers = {}, app = service.app) =>
    app.inject({ method: "POST", url: endpointPath("restAdminWsUrl", name), headers, payload });
  const code = { state: "s", code: "good", realm: "norvale", applicationRedirectUrl: "x" };
  const tokens = (await send("get-kc-token", code)).json();
  const bearer = { authorization: `Bearer  ${tokens.access_token}`, realm: "norvale" };
  const answer = await send("authenticateByUsername", { loginName: "manager" }, bearer);
  const { sessionId, userId } = answer.json().user;
  const cookie = String(answer.headers["set-cookie"]).split(";")[0];
  // Passing undefined selects the default, token and cookie together. 100 means let in, 401 signed
  // out.
  const ask = async (headers: object = { ...bearer, cookie }, app = service.app) =>
    (await send("loadClients", {}, headers, app)).json().responseCode;
  const signOut = async () => {
    const sessionBean = { sessionId, logouttype: "1", userSessionInfo: { userId } };
    return (await send("updateSession", { sessionBean }, { ...bearer, cookie })).json().responseCode;
  };
  const own = eq(loginSession.id, sessionId);
  /** Lets the access token run out, as many minutes ago. */
  const runOut = async (minutes = 0) => {
    const [session] = await service.db
      .update(loginSession)
      .set({ tokenEndsAt: sql`now() - interval '1 second'` })
      .where(own)
      .returning();
    const past = (seconds: number) => sql`now() - make_interval(secs => ${seconds})`;
    // With 25 minutes the last confirmation lies 25 * 60 + 301 = 1801 seconds back, with 31 it is
    // 2161. goOnWithout compares this with tokenSeconds plus the outage minutes, so the outage
    // test needs that limit between the two.
    await service.db
      .update(externalSession)
      .set({ renewAt: past(1), confirmedAt: past(minutes * 60 + 301) })
      .where(eq(externalSession.tokenHash, String(session?.tokenHash)));
  };
  return { tokens, bearer, cookie, ask, signOut, runOut };
}

const refreshes = () => elsewhere.asked.filter(({ grant_type }) => grant_type === "refresh_token");

test("a session outlives its access token, and is renewed once for all requests and processes", async () => {
  const { tokens, bearer, cookie, ask, runOut } = await signIn();
  expect(tokens).not.toHaveProperty("refresh_token");
  const [stored] = await service.db.select().from(externalSession);
  expect(JSON.stringify(stored)).not.toContain("refresh ");
  // The second round must send the refresh token that the first one received, as the last two
  // refreshes show.
  for (const before of [0, 1]) {
    await runOut();
    const asked = refreshes().length;
    const apps = Array.from({ length: 12 }, (_, i) => (i % 2 ? second : service.app));
    // Requests 0, 3, 6 and 9 bring the cookie alone, the others the token too. Even and odd
    // numbers go to different apps, so each app gets both kinds.
    const codes = await Promise.all(apps.map((app, i) => ask(i % 3 ? undefined : { cookie }, app)));
    expect(new Set(codes), `round ${before}`).toEqual(new Set([100]));
    expect(refreshes().length).toBe(asked + 1);
  }
  const [first, next] = refreshes().slice(-2);
  expect(next?.refresh_token).not.toBe(first?.refresh_token);
  // Renewal moves the times of the external session, not tokenEndsAt, so the token alone stays
  // expired.
  expect(await ask(bearer), "an expired token without the browser's cookie").toBe(401);
});

test("whoever is refused there is out here, with the cookie too and with all requests at once", async () => {
  const { cookie, ask, runOut } = await signIn();
  await runOut();
  elsewhere.refusal = [400, { error: "invalid_grant", error_description: "User disabled" }];
  const apps = [service.app, second, service.app, second];
  expect(await Promise.all(apps.map((app) => ask({ cookie }, app)))).toEqual([401, 401, 401, 401]);
  elsewhere.refusal = undefined;
  // The refusal has closed the login session and deleted the external one, so a server that
  // answers again changes nothing.
  expect(await ask()).toBe(401);
});

test("signing out ends both sessions, also after the token has run out", async () => {
  // Sessions left open by earlier tests would spoil the count of one.
  elsewhere.open.clear();
  const { cookie, ask, signOut, runOut } = await signIn();
  await runOut();
  expect(elsewhere.open.size).toBe(1);
  expect(await signOut()).toBe(100);
  expect(elsewhere.open.size).toBe(0);
  expect([await ask(), await ask({ cookie })]).toEqual([401, 401]);
});

test("an outage there signs nobody out for half an hour, and holds up one request in a token's life", async () => {
  const { ask, runOut } = await signIn();
  elsewhere.refusal = [503, { error: "temporarily_unavailable" }];
  await runOut(25);
  const asked = refreshes().length;
  expect([await ask(), await ask()]).toEqual([100, 100]);
  // The failed renewal puts renewAt a token's life ahead, so the second request finds nothing due
  // and does not ask.
  expect(refreshes().length).toBe(asked + 1);
  await runOut(31);
  expect(await ask()).toBe(401);
});
