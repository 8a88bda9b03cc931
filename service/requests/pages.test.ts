/*
 * Checks which requests are refused for seeming to come from another machine, and which answers
 * tell browsers to stay with https. Two services run for the whole file: a local demo without
 * extra settings, and one with a public https address and its own password. Requests go in through
 * `inject`, without a network, so headers alone imitate the proxy.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestService, type TestService } from "../testing/service";

let local: TestService;
let proxied: TestService;
beforeAll(async () => {
  local = await startTestService();
  const env = { PUBLIC_URL: "https://speak.example.org/", DEMO_PASSWORD: "one of our own" };
  proxied = await startTestService(env);
});
afterAll(() => Promise.all([local.close(), proxied.close()]));

const url = "/CVoxtrelApp/messages/messages_de.json";

test("a proxy may ask for pages under any name", async () => {
  const asked = await proxied.app.inject({ url, headers: { host: "quorvane" } });
  expect(asked.statusCode).toBe(200);
});

test("a local demo that a proxy shows to others refuses them, with its published password", async () => {
  const ask = async (service: TestService, sender: string) =>
    (await service.app.inject({ url, headers: { host: "127.0.0.1:8080", "x-forwarded-for": sender } }))
      .statusCode;
  expect(await ask(local, "203.0.113.7, 10.0.0.1")).toBe(403);
  expect(await ask(local, "127.0.0.1")).toBe(200);
  expect(await ask(proxied, "203.0.113.7")).toBe(200);
});

test.each<["GET" | "POST", Record<string, string>, boolean]>([
  ["GET", { "x-forwarded-for": "127.0.0.1, 203.0.113.9" }, true],
  ["GET", { "x-forwarded-for": "127.0.0.1.evil.example" }, true],
  ["GET", { "x-real-ip": "203.0.113.9" }, true],
  ["GET", { forwarded: 'for=127.0.0.1, For="[2001:db8::1]:80";proto=http' }, true],
  ["GET", { forwarded: 'for="[::1]:4711";host=localhost:8080' }, false],
  ["GET", { "x-forwarded-host": "speak.example.org" }, true],
  ["POST", { host: "speak.example.org" }, true],
  ["POST", { origin: "https://speak.example.org" }, true],
  ["POST", { origin: "http://127.0.0.1:8080" }, false],
])("a local demo and a %s with %j: refused %s", async (method, sent, isRefused) => {
  // Host and Origin count only for methods other than GET, so the rows about them need an address
  // that takes a POST.
  const url =
    method === "GET"
      ? "/hr-portal/open?person=admin"
      : "/ZEdevavara/services/restapi/Administration/authenticate";
  // The row is spread last, so that its own Host replaces the local one.
  const { statusCode } = await local.app.inject({
    method,
    url,
    headers: { host: "127.0.0.1:8080", ...sent },
  });
  // An accepted request may still fail for another reason, so only 403 is told apart.
  expect(statusCode === 403).toBe(isRefused);
});

test.each([url, "/realms/norvale/.well-known/openid-configuration"])(
  "%s asks for https only where the address has it",
  async (url) => {
    const header = async ({ app }: TestService) =>
      (await app.inject({ url })).headers["strict-transport-security"];
    expect([await header(local), await header(proxied)]).toEqual([undefined, "max-age=31536000"]);
  },
);
