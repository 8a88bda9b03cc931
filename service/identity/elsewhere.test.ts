/*
 * Starts the service against a second identity server and checks which account a token from there
 * opens. The identity server has to run first, because its issuer goes into the service's
 * settings; most tests then share both, together with the database behind them. Tokens come from a
 * code exchange or are signed with chosen claims, go out as a bearer header to
 * authenticateByUsername, and are judged by the login name or code in the answer. Tests that need
 * another realm setting start a service of their own and close it themselves.
 */
import { eq } from "drizzle-orm";
import type { JWTPayload } from "jose";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { endpointPath } from "../../contract/roots";
import { client, project } from "../tables/clients";
import { account } from "../tables/people";
import { addReporter } from "../testing/credentials";
import { type IdentityServer, startIdentityServer } from "../testing/identity";
import { peopleTools } from "../testing/people";
import { startTestService, type TestService } from "../testing/service";

let elsewhere: IdentityServer;
let service: TestService;
/**
 * Filled by the callback given to startTestService. The answer to a refused code is checked for
 * its status alone, so the identity server's reason is looked for here.
 */
const log: string[] = [];

beforeAll(async () => {
  elsewhere = await startIdentityServer();
  // The first test expects this same secret back in the code exchange, so the two change together.
  const settings = { IDENTITY_URL: elsewhere.issuer, IDENTITY_SECRET: "between us" };
  service = await startTestService(settings, (line) => log.push(line));
});
afterAll(async () => {
  await service.close();
  elsewhere.close();
});

/**
 * Gives the raw response, because refusals differ in kind: a bad code shows in the HTTP status, a
 * bad token in the responseCode of the body.
 */
const call = async (name: string, payload: object, headers = {}) =>
  service.app.inject({
    method: "POST",
    url: `/ZEdevavara/services/restapi/Administration/${name}`,
    headers,
    payload,
  });

test("settings alone put another identity server in the place of the built-in one", async () => {
  const applicationRedirectUrl = "http://127.0.0.1:8080/CVoxtrelApp/index";
  const request = { state: "s", realm: "norvale", applicationRedirectUrl };
  expect((await call("get-kc-token", { ...request, code: "used" })).statusCode).toBe(400);
  expect(log.join()).toContain('"error":"invalid_grant","error_description":"Code not valid"');
  const tokens = (await call("get-kc-token", { ...request, code: "good" })).json();
  // Reads the latest request, so it has to follow the good exchange directly; an exchange in
  // between would be checked instead.
  expect(elsewhere.asked.at(-1)).toMatchObject({
    client_id: "quorvane",
    client_secret: "between us",
    redirect_uri: applicationRedirectUrl,
  });

  // The login name stays the same for every token, so a change from 100 to 401 can only come from
  // the token.
  const logIn = async (token: string) =>
    (
      await call(
        "authenticateByUsername",
        { loginName: "manager" },
        { authorization: `Bearer  ${token}`, realm: "norvale" },
      )
    ).json();
  expect(await logIn(tokens.access_token)).toMatchObject({
    responseCode: 100,
    // Only an account of an organisation's own directory: others may be added here.
    user: { loginName: "manager", singleSignOn: "N" },
  });
  // Same exchange and same person, but an ID token does not stand in for an access token.
  expect(await logIn(tokens.id_token)).toMatchObject({ responseCode: 401 });
  // The right server signs this and it names the manager, yet azp is another application's, so a
  // good signature alone does not open the account.
  const forAnother = await elsewhere.sign({
    jti: "another",
    azp: "another-application",
    preferred_username: "manager",
  });
  expect(await logIn(forAnother)).toMatchObject({ responseCode: 401 });
  // With another identity server set, the built-in sign-in page is gone.
  expect((await service.app.inject("/realms/norvale/protocol/openid-connect/auth")).statusCode).toBe(404);
});

/** The login name of whom a token opens an account for, else the refusal's code. */
async function enter({ app }: TestService, realm: string, azp: string, claims: JWTPayload) {
  // The claims are spread last, so they can replace jti and azp. Different claims give different
  // token ids.
  const token = await elsewhere.sign({ jti: JSON.stringify(claims), azp, ...claims }, realm);
  const answer = await app.inject({
    method: "POST",
    url: endpointPath("restAdminWsUrl", "authenticateByUsername"),
    headers: { authorization: `Bearer  ${token}`, realm },
    payload: { loginName: claims.preferred_username },
  });
  const { responseCode, user } = answer.json();
  return user?.loginName ?? responseCode;
}

test("where anybody may register, an account opens only to its verified address", async () => {
  // An address that was entered but never proved. The row for a.quinn expects a verified claim to
  // be enough to open it.
  const neverIn = { emailId: "added@mail.example", provedEmail: null };
  const { loginName: added } = await addReporter(service, neverIn);
  // Picks a project whose client is not released. The account added there is otherwise like the
  // one above, so the 403 for "hired" comes from the client.
  const [strangers] = await service.db
    .select({ clientId: client.id, projectId: project.id })
    .from(project)
    .innerJoin(client, eq(client.id, project.clientId))
    .where(eq(client.isReleased, false));
  await addReporter(service, { emailId: "hired@mail.example", provedEmail: null }, strangers);
  // The verified address decides, not the name: d.weiss with reporter.k's address opens
  // reporter.k. Letter case is ignored, but full-width letters or a zero-width space make it
  // another address and give 403.
  const entries: [name: string, email: string, isVerified: boolean, opens: string | number][] = [
    ["reporter.k", "Reporter.K@kestrin.example", true, "reporter.k"],
    ["reporter.k", "reporter.k@kestrin.example", false, 403],
    ["reporter.k", "stranger@mail.example", true, 403],
    ["reporter.k", "stakeholder.k@kestrin.example", true, "stakeholder.k"],
    ["d.weiss", "reporter.k@kestrin.example", true, "reporter.k"],
    ["wide", "ｒｅｐｏｒｔｅｒ．ｋ@kestrin.example", true, 403],
    ["unseen", "reporter.k\u200b@kestrin.example", true, 403],
    ["a.quinn", "added@mail.example", true, added],
    // Added by an organisation that anybody may have founded.
    ["hired", "hired@mail.example", true, 403],
    // The operator and her company have a realm of their own.
    ["admin", "admin@norvale.example", true, 403],
    ["manager", "manager@norvale.example", true, 403],
  ];
  for (const [preferred_username, email, email_verified, opens] of entries) {
    // Each row needs its own sub, since a sub that has opened an account goes on opening it, as
    // the next test shows, and would carry one row's result into another.
    const claims = { sub: `${preferred_username} ${email}`, preferred_username, email, email_verified };
    const opened = await enter(service, "norvale-consumers", "consumerquorvane", claims);
    expect(opened, JSON.stringify(claims)).toBe(opens);
  }
});

test("whoever has opened an account there goes on opening it, whatever becomes of names and addresses", async () => {
  const { loginName, accountId, emailId: email } = await addReporter(service);
  const open = (claims: JWTPayload) =>
    enter(service, "norvale-consumers", "consumerquorvane", { sub: "one", ...claims });
  expect(await open({ preferred_username: "before", email, email_verified: true })).toBe(loginName);
  await service.db.update(account).set({ emailId: "typed@mail.example" }).where(eq(account.id, accountId));
  // Only the sub is left in common with the first entry: the name is new, the account's address
  // has changed and the token carries no address.
  expect(await open({ preferred_username: "married" })).toBe(loginName);
});

test("one realm for everybody admits the operator as well, by her verified address", async () => {
  const single = await startTestService({ IDENTITY_URL: elsewhere.issuer, REALM: "company" });
  // Registered before the first expectation, so the service is closed even if one fails.
  onTestFinished(() => single.close());
  const claims = { preferred_username: "admin", email: "admin@norvale.example" };
  // The unverified try comes first, while nothing has yet tied this person to the account. The
  // same address gets 403 in the consumers' realm above even when verified.
  expect(await enter(single, "company", "quorvane", { ...claims, email_verified: false })).toBe(403);
  const verified = { ...claims, sub: "ada", email_verified: true };
  expect(await enter(single, "company", "quorvane", verified)).toBe("admin");
});

test("the built-in identity server serves one realm as well as two", async () => {
  const single = await startTestService({ REALM: "company" });
  onTestFinished(() => single.close());
  const found = await single.app.inject("/realms/company/.well-known/openid-configuration");
  expect(found.json()).toMatchObject({ issuer: "http://127.0.0.1:8080/realms/company" });
});

test("no password of ours opens anything any more, and welcome mails lead to the entry page", async () => {
  const typed = { loginName: "manager", password: "Concern-2026" };
  expect((await call("authenticate", typed)).json()).toMatchObject({ responseCode: 1002 });
  const { add, mailsTo } = peopleTools(() => service);
  await add(await service.as("manager"), "new@norvale.example");
  const [mail] = await mailsTo("new@norvale.example");
  // The link must stand on the very line after "password:", so a mail that still put a password
  // there would fail.
  expect(mail?.body).toMatch(/password:\nhttp:\/\/127.0.0.1:8080\/CVoxtrelApp\/index\n\n.*“Messages”/);
});
