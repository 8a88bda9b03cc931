import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { doneRequest } from "../tables/sign-in";
import { type Person, startTestService, type TestService } from "../testing/service";
import { once } from "./idempotency";

let service: TestService;
let admin: Person;
let other: Person;
beforeAll(async () => {
  service = await startTestService();
  [admin, other] = [await service.as("admin"), await service.as("admin.k")];
});
afterAll(() => service.close());

/** An organisation has a risk type once, so a second save is refused unless it counts as a retry. */
async function saveRiskType(who: Person, name: string, idempotencyKey = "") {
  const body = { userId: who.userId, clientId: -1, riskType: { id: 0, name, active: "Y" } } as const;
  const headers = { "idempotency-key": idempotencyKey };
  return (await who.call("restConfigurationWsUrl", "saveRiskType", body, headers)).responseCode;
}

test("a retry is told what the first try was, for each person and each key", async () => {
  expect(await saveRiskType(admin, "Wet floor", "a")).toBe(100);
  expect(await saveRiskType(admin, "Wet floor", "a")).toBe(100);
  const taken = await saveRiskType(admin, "Wet floor");
  expect(taken).not.toBe(100);
  expect(await saveRiskType(admin, "Wet floor", "b")).toBe(taken);
  expect(await saveRiskType(other, "Wet floor", "a")).toBe(100);
  expect(await saveRiskType(other, "Wet floor")).toBe(taken);
});

test("a refused save can be tried again at once", async () => {
  await saveRiskType(admin, "Loose cable");
  expect(await saveRiskType(admin, "Loose cable", "refused")).not.toBe(100);
  expect(await saveRiskType(admin, "Loose tile", "refused")).toBe(100);
}, 10_000);

test("a try whose process has died is done anew", async () => {
  const at = new Date(Date.now() - 120_000);
  await service.db.insert(doneRequest).values({ accountId: admin.userId, idempotencyKey: "died", at });
  expect(await saveRiskType(admin, "Ice", "died")).toBe(100);
  expect(await saveRiskType(admin, "Ice")).not.toBe(100);
});

test("a retry waits for a first try that takes minutes, such as a large import", async () => {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  onTestFinished(() => void vi.useRealTimers());
  const isSlow = eq(doneRequest.idempotencyKey, "slow");
  const startedAt = async () => (await service.db.select().from(doneRequest).where(isSlow))[0]?.at;
  const request = { headers: { "idempotency-key": "slow" }, caller: { userId: admin.userId } } as never;
  const reply = { serialize: JSON.stringify } as never;
  let finish = (_answer: string) => {};
  const first = once(service.db, request, reply, () => new Promise<string>((end) => (finish = end)));
  await expect.poll(startedAt).toBeDefined();
  const earlier = new Date(Date.now() - 120_000);
  await service.db.update(doneRequest).set({ at: earlier }).where(isSlow);
  vi.advanceTimersByTime(30_000);
  await expect.poll(startedAt).not.toEqual(earlier);
  const retry = once(service.db, request, reply, async () => "done twice");
  finish("done");
  expect(await Promise.all([first, retry])).toEqual(["done", "done"]);
});
