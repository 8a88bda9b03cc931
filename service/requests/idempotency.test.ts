/*
 * Plays out retries against a test service and its database, to hold `once` and `changeOnce` to
 * doing a request a single time. The earlier tests go through an endpoint and read the response
 * code. Two others call `once` directly, to decide when the work ends, and move the stored time
 * back instead of waiting for it. The last one lets the connection fail right after a commit. The
 * tests share one database, so their names and keys differ.
 */
import { eq, inArray } from "drizzle-orm";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { single } from "../core/database";
import { concern, concernEntry } from "../tables/concerns";
import { riskType } from "../tables/lookup-lists";
import { outbox } from "../tables/outbox";
import { person } from "../tables/people";
import { doneRequest } from "../tables/sign-in";
import { addConcern } from "../testing/concerns";
import { type Person, startTestService, type TestService } from "../testing/service";
import { changeOnce, once } from "./idempotency";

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
  // `keyOf` takes an empty key for none, so such a save runs without a claim and leaves no answer
  // behind.
  const headers = { "idempotency-key": idempotencyKey };
  return (await who.call("restConfigurationWsUrl", "saveRiskType", body, headers)).responseCode;
}

test("a retry is told what the first try was, for each person and each key", async () => {
  expect(await saveRiskType(admin, "Wet floor", "a")).toBe(100);
  expect(await saveRiskType(admin, "Wet floor", "a")).toBe(100);
  // The code of a genuine refusal is learned here, for comparison with the later saves.
  const taken = await saveRiskType(admin, "Wet floor");
  expect(taken).not.toBe(100);
  // Key "b" has no stored answer, so the save is really tried and meets the name that is there.
  expect(await saveRiskType(admin, "Wet floor", "b")).toBe(taken);
  // The account is part of the key. Were "a" looked up alone, this would return the first person's
  // 100 with nothing saved; the refusal on the next line shows that it did save.
  expect(await saveRiskType(other, "Wet floor", "a")).toBe(100);
  expect(await saveRiskType(other, "Wet floor")).toBe(taken);
});

test("a refused save can be tried again at once", async () => {
  await saveRiskType(admin, "Loose cable");
  // The refusal makes `once` delete its claim. A claim left behind would hold the next save for 20
  // seconds, longer than the 10 that this test may take.
  expect(await saveRiskType(admin, "Loose cable", "refused")).not.toBe(100);
  expect(await saveRiskType(admin, "Loose tile", "refused")).toBe(100);
}, 10_000);

test("a try whose process has died is done anew, 20 seconds after its last sign of life", async () => {
  // Half a second short of the 20 after which a claim is given up: the save first waits in rounds
  // of 100 ms, then takes the claim over.
  const at = new Date(Date.now() - 19_500);
  await service.db.insert(doneRequest).values({ accountId: admin.userId, idempotencyKey: "died", at });
  expect(await saveRiskType(admin, "Ice", "died")).toBe(100);
  // Refused as a duplicate, which proves that the save before it did the work.
  expect(await saveRiskType(admin, "Ice")).not.toBe(100);
});

/**
 * Holds just what `keyOf` and `keepAnswer` read. The reply's request has no body, hence no
 * `attempt`, and the answer is stored as it is.
 */
const callUnder = (idempotencyKey: string) => ({
  db: service.db,
  request: { headers: { "idempotency-key": idempotencyKey }, caller: { userId: admin.userId } } as never,
  reply: { serialize: JSON.stringify, request: {} } as never,
});

test("a retry waits for a first try that takes minutes, such as a large import", async () => {
  // The renewal in `once` runs on an interval, which can now be moved by hand. Dates and timeouts
  // stay real, so the pauses of a waiting retry still end.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  onTestFinished(() => void vi.useRealTimers());
  const isSlow = eq(doneRequest.idempotencyKey, "slow");
  const startedAt = async () => (await service.db.select().from(doneRequest).where(isSlow))[0]?.at;
  const { request, reply } = callUnder("slow");
  let finish = (_answer: string) => {};
  // `finish` gets its real value when the work starts, which is after the claim has been stored.
  const first = once(service.db, request, reply, () => new Promise<string>((end) => (finish = end)));
  await expect.poll(startedAt).toBeDefined();
  const earlier = new Date(Date.now() - 120_000);
  // Two minutes without a renewal would let a retry take the claim and answer "done twice".
  await service.db.update(doneRequest).set({ at: earlier }).where(isSlow);
  // Six renewals at 5 seconds each. The poll below waits until one has reached the database, as
  // the retry must find a fresh claim.
  vi.advanceTimersByTime(30_000);
  await expect.poll(startedAt).not.toEqual(earlier);
  const retry = once(service.db, request, reply, async () => "done twice");
  finish("done");
  expect(await Promise.all([first, retry])).toEqual(["done", "done"]);
});

test("of a frozen try and the retry that has taken its place, one is done, and both get its answer", async () => {
  const call = callUnder("frozen");
  // Work that stores its answer in the same transaction as its row, so that both stay or neither
  // does.
  const add = (name: string) => () =>
    changeOnce(call, async (tx) => {
      await tx.insert(riskType).values({ clientId: 11, name });
      return { name };
    });
  let thaw = () => {};
  // Claims the key and then stands still until `thaw` is called, before it has opened a
  // transaction.
  const frozen = once(service.db, call.request, call.reply, async () => {
    await new Promise<void>((end) => (thaw = end));
    return add("Frozen")();
  });
  const isFrozen = eq(doneRequest.idempotencyKey, "frozen");
  await expect.poll(() => service.db.$count(doneRequest, isFrozen)).toBe(1);
  // With 21 seconds the claim is past the limit of 20, and the retry may take it at once.
  await service.db
    .update(doneRequest)
    .set({ at: new Date(Date.now() - 21_000) })
    .where(isFrozen);
  const retry = await once(service.db, call.request, call.reply, add("Retried"));
  // The thawed try inserts its row, but `keepAnswer` finds the retry's answer and changes nothing.
  // `changeOnce` therefore throws, the row is rolled back, and `once` returns the stored answer
  // instead of the error.
  thaw();
  expect([retry, await frozen]).toEqual([{ name: "Retried" }, { name: "Retried" }]);
  expect(await service.db.$count(riskType, inArray(riskType.name, ["Frozen", "Retried"]))).toBe(1);
});

test("what was stored before the connection to the database broke down is not stored again", async () => {
  const [mara, manager] = [await service.as("reporter"), await service.as("manager")];
  const id = await addConcern(service.db);
  // Lends its category and location to the report below, which needs ids that exist.
  const reported = single(await service.db.select().from(concern).where(eq(concern.id, id)));
  const [recipient] = await service.db.select().from(person).where(eq(person.accountId, mara.userId));
  const text = "Sent at a bad moment";
  const from = ({ userId }: Person) => ({ userId, clientId: -1, projectId: 21, languageId: 1 });
  const report = {
    ...from(mara),
    poiId: "",
    appCommentId: "",
    imageData: "",
    imageFileName: "",
    latitude: "0",
    longitude: "0",
    categoryId: reported.categoryId,
    incidentLocationId: reported.locationId,
    commentText: text,
    anonymusFlag: "A",
  } as const;
  const question = {
    ...from(manager),
    workListId: String(id),
    status: "New",
    replyAction: "TeacherRequest",
    replyComment: text,
  } as const;
  const message = {
    ...from(admin),
    contactMethodId: 1,
    contactMethodType: "",
    notificationType: "",
    messageText: text,
    recipientsAddress: String(recipient?.id),
  };
  type Headers = Record<string, string>;
  // Three endpoints that store the same text, to be counted in three tables at the end.
  const saves = [
    (headers: Headers) => mara.call("restVoxtrelWsUrl", "savePoiComment", report, headers),
    (headers: Headers) =>
      manager.call("restVoxtrelWorkListWsUrl", "saveTeacherReplyOnVoxtrel", question, headers),
    (headers: Headers) => admin.call("restOstrelWsUrl", "sendNotificationToPOI", message, headers),
  ];
  // Bound to the database before the spy takes the method's place, so that the real transaction
  // can still be run.
  const commit = service.db.transaction.bind(service.db);
  // The change is committed, yet the caller sees an error, as when the connection ends before the
  // confirmation arrives.
  const commitAndBreak: typeof commit = async (...work) => {
    await commit(...work);
    throw new Error("Connection terminated");
  };
  for (const [i, save] of saves.entries()) {
    // It applies to one transaction; later ones are real again.
    const transaction = vi.spyOn(service.db, "transaction").mockImplementationOnce(commitAndBreak);
    const headers = { "idempotency-key": `broken ${i}` };
    // The first save fails after its commit, and `once` finds the answer that `changeOnce` stored
    // with the change. The second, under the same key, is given that answer without working.
    expect([(await save(headers)).responseCode, (await save(headers)).responseCode]).toEqual([100, 100]);
    transaction.mockRestore();
  }
  // A 0 would mean a change lost despite its 100, a 2 one that was stored again.
  expect([
    await service.db.$count(concern, eq(concern.text, text)),
    await service.db.$count(concernEntry, eq(concernEntry.text, text)),
    await service.db.$count(outbox, eq(outbox.body, text)),
  ]).toEqual([1, 1, 1]);
});
