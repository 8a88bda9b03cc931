import { and, eq, inArray, sql } from "drizzle-orm";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { endpointPath } from "../../contract/roots";
import { operatorCommand } from "../sign-up/operator";
import { client, inviteCode, project } from "../tables/clients";
import { outbox } from "../tables/outbox";
import { account, person } from "../tables/people";
import { rateCounter } from "../tables/rate-limits";
import { openBrowser } from "../testing/browser";
import { addReporter, mailsTo, proveMailbox, registrationPath } from "../testing/credentials";
import { startTestService, type TestService } from "../testing/service";
import { postMany } from "./outbox";

const password = "Founder#2026";
const founder = "zoe@reach.example";
const name = "Cheap Pills Ltd";

let service: TestService;
let browser: ReturnType<typeof openBrowser>;
let place: { clientId: number; projectId: number };
beforeAll(async () => {
  service = await startTestService();
  browser = openBrowser(service.app);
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

const recipients = async () => (await service.db.select().from(outbox)).map((sent) => sent.recipient);
const write = (count: number, channel = "email") =>
  postMany(
    service.db,
    sql`select ${channel}::text, n || '@victim.example', '', 'Buy' from generate_series(1, ${count}::int) n
      union all select 'email', ${founder.toUpperCase()}::text, '', 'An escalation'`,
    { from: place.clientId },
  );

test("whoever has confirmed the address gets everything, and all others 50 messages a day", async () => {
  expect(await write(30)).toEqual({ sent: 31, heldBack: 0 });
  expect(await write(30, "sms")).toEqual({ sent: 21, heldBack: 10 });
  expect(await write(30)).toEqual({ sent: 1, heldBack: 30 });
  const { config } = service.app.service;
  await operatorCommand(service.db, config, ["--release", name]);
  expect(await write(80)).toEqual({ sent: 81, heldBack: 0 });
  await service.db.update(client).set({ isReleased: false }).where(eq(client.id, place.clientId));
});

test("whoever has proved the mailbox registers by an invite code, also when nothing is left of the day", async () => {
  await write(50);
  const isEmployees = and(eq(inviteCode.projectId, place.projectId), eq(inviteCode.userTypeCode, "ST"));
  const [invite] = await service.db.select().from(inviteCode).where(isEmployees);
  const newPassword = "own-secret";
  const register = async (loginName: string, isProved: boolean) => {
    const [own, email] = [openBrowser(service.app), `${loginName}@victim.example`];
    if (isProved) await proveMailbox(service, own, email);
    const names = { inviteCode: invite?.code, loginName, email, firstName: "Any", gender: "F" };
    const passwords = { newPassword, confirmPassword: newPassword, questionAnswerList: "" };
    return (await own("onBoardUser", { ...names, ...passwords })).responseCode;
  };
  expect([await register("proved", true), await register("typed", false)]).toEqual([100, 429]);
});

test("its sign-ups, codes by text and thanks for feedback are no way around that", async () => {
  const { db } = service;
  await write(48);
  const signUp = async (email: string) => {
    const poi = { firstName: "Any", middleName: "", lastName: "Body", email };
    const path = endpointPath("restConfigurationWsUrl", "savePoiStakeHolder");
    return (await browser(path, { vclientCode: name, poi })).responseCode;
  };
  const emailId = "b@victim.example";
  const chosen = { loginName: "Buy pills", emailId, provedEmail: null, isSelfRegistered: true };
  await addReporter(service, chosen, place);
  const codes = [await signUp("a@victim.example"), await signUp(emailId), await signUp("c@victim.example")];
  expect(codes).toEqual([100, 100, 429]);
  expect(await mailsTo(service, emailId)).toEqual([expect.not.stringContaining("pills")]);

  const isFounder = eq(account.emailId, founder);
  await db.update(account).set({ notificationMobile: "+44 20 7946 0958" }).where(isFounder);
  const sendCode = async (otpSendType: string) =>
    (await browser("sendOTPByType", { loginName: founder, otpSendType })).responseCode;
  expect(await sendCode("phone"), "no code is due").toBe(401);
  await db.update(project).set({ asksOneTimeCode: true }).where(eq(project.id, place.projectId));
  await browser("authenticate", { loginName: founder, password });
  expect([await sendCode("phone"), await sendCode("email")]).toEqual([429, 100]);

  await db.delete(outbox);
  const stranger = await addReporter(service, { emailId: "c@victim.example", provedEmail: null }, place);
  for (const loginName of [stranger.loginName, founder]) {
    const who = await service.as(loginName);
    const feedback = { userId: who.userId, ...place, feedbackMessage: "Buy%20pills" };
    expect(await who.call("restVoxtrelWorkListWsUrl", "saveFeedbackMessage", feedback)).toMatchObject({
      responseCode: 100,
    });
  }
  expect(await recipients()).toEqual([founder]);
});

test("its reach-out tells how many have not confirmed their address", async () => {
  const { db } = service;
  for (const emailId of ["d@victim.example", "e@victim.example", "f@victim.example"])
    await addReporter(service, { emailId, provedEmail: null }, place);
  const chosen = await db
    .select({ id: person.id })
    .from(person)
    .innerJoin(account, eq(account.id, person.accountId))
    .where(
      and(
        eq(account.clientId, place.clientId),
        inArray(account.emailId, ["d@victim.example", "e@victim.example", "f@victim.example", founder]),
      ),
    );
  const send = async (contactMethodId: number) =>
    (await service.as(founder)).call("restOstrelWsUrl", "sendNotificationToPOI", {
      ...{ userId: 0, ...place, contactMethodId, contactMethodType: "", notificationType: "" },
      ...{ messageText: "Hello", recipientsAddress: chosen.map(({ id }) => id).join(",") },
    });
  expect(await send(1)).toMatchObject({ responseCode: 100, sent: 1, unconfirmed: 3, withoutAddress: 0 });
  expect((await send(2)).responseCode).toBe(201);
  expect(await recipients()).toEqual([founder]);
});
