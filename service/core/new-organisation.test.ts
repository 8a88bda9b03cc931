/*
 * Follows one newly registered organisation through the daily limit on messages sent in its name.
 * The setup registers its founder once, and the tests share that organisation, its database and
 * its ids, so a test that changes the organisation has to undo it. The outbox and the rate
 * counters are emptied before each test, so that each begins with a full day's allowance. Tests
 * mostly fill the queue with `write`, then either drain it with `sendWaiting` and a mocked sender,
 * or read from the rows and answers what would have to wait.
 */
import { readFileSync } from "node:fs";
import { and, eq, sql } from "drizzle-orm";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { endpointPath } from "../../contract/roots";
import { mailCredentials } from "../people/shared";
import { operatorCommand } from "../sign-up/operator";
import { client, inviteCode } from "../tables/clients";
import { outbox } from "../tables/outbox";
import { account, person } from "../tables/people";
import { rateCounter } from "../tables/rate-limits";
import { openBrowser } from "../testing/browser";
import { addReporter, proveMailbox, registrationPath } from "../testing/credentials";
import { configuration, peopleTools } from "../testing/people";
import { startTestService, type TestService } from "../testing/service";
import { sendWaiting } from "./mailer";
import { daysToWait, post, postMany } from "./outbox";

const password = "Founder#2026";
const founder = "zoe@reach.example";
const name = "Cheap Pills Ltd";

let service: TestService;
let browser: ReturnType<typeof openBrowser>;
let place: { clientId: number; projectId: number };
beforeAll(async () => {
  service = await startTestService();
  browser = openBrowser(service.app);
  // The mailbox is proved in the same browser that registers afterwards.
  await proveMailbox(service, browser, founder);
  const form = { firstName: "Zoe", lastName: "Lind", mobileNumber: 8888888888, registerType: "S" };
  const own = { ...form, emailId: founder, companyName: name, country: "India", password };
  expect((await browser(`${registrationPath}register`, own)).responseCode).toBe(201);
  const { user } = await browser("authenticate", { loginName: founder, password });
  place = { clientId: user.clientId, projectId: Number(user.projectId) };
});
afterAll(() => service.close());
beforeEach(async () => {
  for (const table of [outbox, rateCounter]) await service.db.delete(table);
});

const write = (count: number, more = {}) =>
  postMany(
    service.db,
    sql`select 'email', n || '@victim.example', '', 'Buy' from generate_series(1, ${count}::int) n`,
    { from: place.clientId, ...more },
  );

test("it sends 50 messages a day until the operator releases it, and the others go out by themselves", async () => {
  const { db, app } = service;
  const sentToday = async () => {
    const send = vi.fn(async () => {});
    await sendWaiting(db, "email", send);
    return send.mock.calls.length;
  };
  expect(await write(120)).toBe(120);
  // Of 120 messages, 50 go today, 50 a day later and 20 on the day after that, so the last one
  // waits two days.
  expect(await daysToWait(db, place.clientId)).toBe(2);
  expect([await sentToday(), await sentToday()]).toEqual([50, 0]);
  // Moving the sendings back by more than a day stands in for waiting, and makes room for the next
  // 50.
  await db.update(outbox).set({ sentAt: sql`sent_at - interval '25 hours'` });
  expect(await sentToday()).toBe(50);
  await operatorCommand(db, app.service.config, ["--release", name]);
  expect([await sentToday(), await daysToWait(db, place.clientId)]).toEqual([20, 0]);
  // The later tests use the same organisation and need the limit back.
  await db.update(client).set({ isReleased: false }).where(eq(client.id, place.clientId));
});

test("a member who has come in hears at once of a new concern", async () => {
  await write(100);
  await post(
    service.db,
    { channel: "email", recipient: founder.toUpperCase(), body: "A new concern" },
    { from: place.clientId },
  );
  // The unused parameter gives `mock.calls` its type, so that the recipient can be read below.
  const send = vi.fn(async (_message: { recipient: string }) => {});
  await sendWaiting(service.db, "email", send);
  expect(send.mock.calls.map(([{ recipient }]) => recipient)).toContain(founder.toUpperCase());
  // 50 of the 100 that were queued earlier, and the founder's on top. The address is found
  // although it is written in capitals.
  expect(send).toHaveBeenCalledTimes(51);
});

test("whoever has proved the mailbox registers by an invite code, also when nothing is left of the day", async () => {
  await write(50);
  const isEmployees = and(eq(inviteCode.projectId, place.projectId), eq(inviteCode.userTypeCode, "ST"));
  const [invite] = await service.db.select().from(inviteCode).where(isEmployees);
  const newPassword = "own-secret";
  const register = async (loginName: string, isProved: boolean) => {
    // Each registration has a browser of its own, so the mailbox proved for the first cannot speak
    // for the second.
    const [own, email] = [openBrowser(service.app), `${loginName}@victim.example`];
    if (isProved) await proveMailbox(service, own, email);
    const names = { inviteCode: invite?.code, loginName, email, firstName: "Any", gender: "F" };
    const passwords = { newPassword, confirmPassword: newPassword, questionAnswerList: "" };
    return (await own("onBoardUser", { ...names, ...passwords })).responseCode;
  };
  expect([await register("proved", true), await register("typed", false)]).toEqual([100, 403]);
});

test("public forms hold up none of its invitations, however many are sent", async () => {
  await write(160, { isOfForm: true, expiresAt: new Date(Date.now() + 3600_000) });
  await write(1);
  expect(await daysToWait(service.db, place.clientId)).toBe(0);
  const send = vi.fn(async () => {});
  await sendWaiting(service.db, "email", send);
  // Fifty of the form's messages and the one invitation. The two kinds are counted apart, or the
  // 160 that came first would have used up the day.
  expect(send).toHaveBeenCalledTimes(51);
});

test("an invitation that waits for its day is not queued a second time", async () => {
  const { db, app } = service;
  const emailId = "c@victim.example";
  await addReporter(service, { emailId, provedEmail: null, passwordHash: null }, place);
  // With 60 messages ahead of it, the invitation falls on the second day, which is the `days: 1`
  // in both answers. The second call gives the same answer but adds no row.
  await write(60);
  const invite = () => mailCredentials(db, app.service.config, place.clientId, eq(account.emailId, emailId));
  expect([await invite(), await invite()]).toEqual([
    { sent: 1, days: 1 },
    { sent: 1, days: 1 },
  ]);
  expect(await db.$count(outbox, eq(outbox.recipient, emailId))).toBe(1);
});

test("what waits for an address goes when the entry is corrected or inactive, and never a successor's", async () => {
  const { add, edit, stored } = peopleTools(() => service);
  const zoe = await service.as(founder);
  const [typo, right] = ["typo@victim.example", "right@victim.example"];
  const mails = async () => (await service.db.select().from(outbox)).map((mail) => mail.recipient).sort();
  // The value sent is the opposite of the outcome: "Y" ends the entry and "N" revives it. `nina`
  // is declared further down, so neither function may be called before that line has run.
  const flip = (active: "Y" | "N") =>
    zoe.call(configuration, "statusUpdatePoi", { clientId: -1, userId: 0, poiId: nina.person.id, active });
  const [end, revive] = [() => flip("Y"), () => flip("N")];

  await add(zoe, typo);
  // A form's message to the same address. It belongs to no entry, so it has to outlast every step
  // below.
  await post(
    service.db,
    { channel: "email", recipient: typo, body: "" },
    { from: place.clientId, isOfForm: true },
  );
  expect(await mails()).toEqual([typo, typo]);
  await edit(zoe, typo, { email: right });
  expect(await mails()).toEqual([right, typo]);
  const nina = await stored(right);
  await end();
  expect(await mails()).toEqual([typo]);
  await revive();
  expect(await mails()).toEqual([right, typo]);

  // Omar takes over the address after Nina's entry has ended. Ending hers once more must leave his
  // invitation in the queue, though it goes to the same address.
  await end();
  await add(zoe, right, { firstName: "Omar" });
  await end();
  expect(await mails()).toEqual([right, typo]);
});

test("what strangers cause in its name counts as well", async () => {
  const emailId = "b@victim.example";
  await addReporter(service, { emailId, provedEmail: null }, place);
  const poi = { firstName: "Any", middleName: "", lastName: "Body", email: emailId };
  const path = endpointPath("restConfigurationWsUrl", "savePoiStakeHolder");
  // The form names the organisation only by `vclientCode`. The queued row must still carry its id,
  // so that it counts against its limit, and the mark of a form.
  expect((await browser(path, { vclientCode: name, poi })).responseCode).toBe(100);
  expect(await service.db.select().from(outbox)).toMatchObject([
    { recipient: emailId, limitedClientId: place.clientId, isOfForm: true },
  ]);
});

test("its lists are imported, however many mails wait", async () => {
  // Ten days' worth of messages at 50 a day, which must not get the import refused.
  await write(500);
  const zoe = await service.as(founder);
  const template = readFileSync(new URL("../lookup-lists/workbooks/categories.xlsx", import.meta.url));
  const file = { importFileData: template.toString("base64"), fileName: "list.xlsx" };
  const body = { ...file, ...place, userId: zoe.userId, languageId: 1, emailId: "anybody@victim.example" };
  expect((await zoe.call("restVoxtrelWsUrl", "categoryBulkUpload", body)).responseCode).toBe(100);
});

test("its reach-out tells when the last message goes out", async () => {
  const { db } = service;
  await write(100);
  const { accountId } = await addReporter(service, { emailId: "d@victim.example", provedEmail: null }, place);
  // The reach-out takes the ids of persons as its recipients, not addresses, so the id is looked
  // up by the account.
  const [chosen] = await db.select({ id: person.id }).from(person).where(eq(person.accountId, accountId));
  const answer = await (await service.as(founder)).call("restOstrelWsUrl", "sendNotificationToPOI", {
    userId: 0,
    ...place,
    contactMethodId: 1,
    contactMethodType: "",
    notificationType: "",
    messageText: "Hello",
    recipientsAddress: String(chosen?.id),
  });
  // The 100 waiting messages fill today and tomorrow, so this one goes out after two days.
  expect(answer).toMatchObject({ responseCode: 100, sent: 1, daysToWait: 2, withoutAddress: 0 });
});
