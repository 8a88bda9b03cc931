import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { hashPassword } from "../identity/passwords";
import { account } from "../tables/people";
import { startTestService, type TestService } from "../testing/service";
import { setDemoPassword } from "./start";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

const published = "Concern-2026";
const opens = async (loginName: string, password: string) =>
  (await service.stranger.call("restAdminWsUrl", "authenticate", { loginName, password })).responseCode ===
  100;

test("a database that was tried out with the published password can go to others", async () => {
  await service.db
    .update(account)
    .set({ passwordHash: await hashPassword("chosen by Helen") })
    .where(eq(account.loginName, "manager"));

  await setDemoPassword(service.db, "one of our own");
  expect(await opens("admin", published)).toBe(false);
  expect(await opens("admin", "one of our own")).toBe(true);
  expect(await opens("manager", "chosen by Helen")).toBe(true);

  // Without the demo organisation nobody comes in as one of its people, and with it they do again.
  await setDemoPassword(service.db);
  expect(await opens("admin", "one of our own")).toBe(false);
  await setDemoPassword(service.db, published);
  expect(await opens("admin", published)).toBe(true);
});
