import { afterAll, beforeAll, expect, test } from "vitest";
import { readConfig } from "../../core/config";
import { startTestService, type TestService } from "../../testing/service";

let service: TestService;
let others: TestService;
beforeAll(async () => {
  service = await startTestService();
  others = await startTestService({ HOST: "0.0.0.0", DEMO_PASSWORD: "one of our own" });
});
afterAll(() => Promise.all([service.close(), others.close()]));

/** They give away codes and let anybody in as anybody. */
const pages = ["/outbox", "/hr-portal/", "/hr-portal/open?person=admin", "/social-network/library.js"];

test("nothing stands in for other systems where others can reach the service", async () => {
  for (const url of pages) {
    // The first service proves that the paths exist, so the 404 of the second means they were not
    // added. Below 400 rather than 200, as the portal's open page answers with a redirect.
    expect((await service.app.inject({ url })).statusCode).toBeLessThan(400);
    expect((await others.app.inject({ url })).statusCode).toBe(404);
  }
});

test.each([
  ["on this machine", {}, true],
  ["behind a proxy", { PUBLIC_URL: "https://speak.example.org/", DEMO_PASSWORD: "one of our own" }, false],
  ["without the demo organisation", { DEMO: "no" }, false],
])("a service %s: local demo %s", (_case, env, isLocalDemo) => {
  const config = readConfig(env);
  expect(config.isLocalDemo).toBe(isLocalDemo);
  expect(Boolean(config.hrPortalKey)).toBe(isLocalDemo);
});

test("a code can be let expire before somebody has an account", async () => {
  const { stranger, app } = service;
  const emailId = "new@example.org";
  const asked = await stranger.call("registrationWsUrl", "sendotpservice", { emailId });
  const link = `/outbox/expire?to=${encodeURIComponent(emailId)}`;
  const page = async (url: string) => (await app.inject({ url })).body;
  const shown = await page("/outbox");
  expect(shown).toContain(link);
  // The outbox lists the newest message first, so this takes the newest five-digit code.
  const [code = ""] = /\b\d{5}\b/.exec(shown) ?? [];
  await page(link);
  expect(await page("/outbox")).not.toContain(link);
  const { transactionId = "" } = asked.otpDetails ?? {};
  // The code itself is right, so that only its expiry can bring the refusal.
  const typed = { emailOrPhoneNumber: emailId, transactionId, otp: code };
  expect(await stranger.call("registrationWsUrl", "validateotpservice", typed)).toMatchObject({
    messageKey: "credentials_codeOver",
  });
});
