/*
 * Calls the shell's endpoints as different people and checks both the replies and the rows they
 * leave. One service is started for the whole run and nothing here resets it between tests, so
 * rows written by one test are still there for the next.
 */
import { asc, eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { post } from "../core/outbox";
import { feedback } from "../tables/menus";
import { outbox } from "../tables/outbox";
import { menuVisit } from "../tables/sign-in";
import { addReporter } from "../testing/credentials";
import { type Person, startTestService, type TestService } from "../testing/service";
import { addressToConfirm } from "./shared";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

test("the session log holds the visits in their order, with those that have no menu entry", async () => {
  const admin = await service.as("admin");
  const user = { userId: admin.userId };
  // Neither ascending nor all numeric, so a log sorted by menu id, or one that drops "xxx", fails
  // the comparison.
  const visited = ["40", "3", "1", "xxx", "256"];
  // Each call is awaited before the next, since calls sent together could be stored in another
  // order.
  for (const menuId of visited)
    await admin.call("restAdminWsUrl", "saveSession", {
      sessionBean: { sessionId: admin.sessionId, user },
      menuId,
    });
  // The id decides between visits that were stored with the same time.
  const log = await service.db
    .select()
    .from(menuVisit)
    .where(eq(menuVisit.sessionId, admin.sessionId))
    .orderBy(asc(menuVisit.at), asc(menuVisit.id));
  expect(log.map((visit) => visit.menuId)).toEqual(visited);
});

test("a page that was opened for one person gets nobody else's profile", async () => {
  const [reporter, manager] = [await service.as("reporter"), await service.as("manager")];
  // The reporter's session makes the call whichever id is asked for, so only the id in the body
  // differs.
  const profileFor = ({ userId }: typeof reporter) =>
    reporter.call("restAdminWsUrl", "loadUserDetailsById", { userId, languageId: 1 });
  // The own profile comes first: it shows that the call works, so the 401 below is due to the
  // foreign id.
  expect((await profileFor(reporter)).user?.loginName).toBe("reporter");
  const refused = await profileFor(manager);
  expect([refused.responseCode, refused.user]).toEqual([401, undefined]);
});

test("an address is to be confirmed where a forgotten password would be mailed to it", async () => {
  const { config } = service.app.service;
  const provedEmail = "earlier@mail.example";
  // Each row holds changes to the person, changes to the settings and whether an address is
  // expected. The first has all that is needed; the others lack, in turn, the proved address, the
  // password, a sign-in of the service's own and a way to send mail.
  const cases = [
    [{ provedEmail }, {}, true],
    [{}, {}, false],
    [{ provedEmail, passwordHash: null }, {}, false],
    [{ provedEmail }, { identityUrl: "https://identity.example/" }, false],
    [{ provedEmail }, { isLocalDemo: false, smtpUrl: undefined }, false],
  ] as const;
  for (const [person, setting, isToConfirm] of cases) {
    const { accountId, emailId } = await addReporter(service, person);
    // The settings are laid over a copy, so the running service keeps its own.
    const found = await addressToConfirm(service.db, { ...config, ...setting }, accountId);
    expect(found, JSON.stringify([person, setting])).toBe(isToConfirm ? emailId : undefined);
  }
});

test("feedback is kept as it was typed, under the name of whoever sent it, and confirmed by mail", async () => {
  const [reporter, manager] = [await service.as("reporter"), await service.as("manager")];
  // Text that a second decoding would spoil: decodeURIComponent throws on the bare "%", and form
  // decoding turns "+" into a space.
  const typed = 'Größe "100%"\n+ 1 Idee, 日本語';
  // The body names the manager, project 23 and client 12, while the row below must hold the
  // reporter and project 21, which come from the session.
  const send = (feedbackMessage: string) =>
    reporter.call("restVoxtrelWorkListWsUrl", "saveFeedbackMessage", {
      projectId: 23,
      userId: manager.userId,
      clientId: 12,
      feedbackMessage,
    });
  // Refused before anything is stored; the array below must match in length too, so a row left by
  // this call would show.
  expect((await send("")).responseCode).toBe(400);
  expect((await send(encodeURIComponent(typed))).responseCode).toBe(100);
  expect(await service.db.select().from(feedback)).toMatchObject([
    { accountId: reporter.userId, projectId: 21, message: typed },
  ]);
  const [mail] = await service.db.select().from(outbox).where(eq(outbox.channel, "email"));
  expect(mail).toMatchObject({
    recipient: "reporter@norvale.example",
    subject: "Thank you for your feedback!",
    body: expect.stringContaining(typed),
  });
});

test("pages are told what somebody is now, as the sign-in has told it", async () => {
  const standingOf = async (person: Person) =>
    (await person.call("restConfigurationWsUrl", "takePushMessages", {})).standing as object;
  for (const name of ["reporter2", "stakeholder", "teamlead", "admin"]) {
    const person = await service.as(name);
    const { user } = await person.call("restAdminWsUrl", "continueSession", {});
    // Every field of the standing must equal the one in the user; the user may have more.
    expect(user).toMatchObject(await standingOf(person));
  }
});

test("a push reaches each open session of its person once, and nobody else", async () => {
  // Two sign-ins of one person give two sessions, and each must get its own copy.
  const [reporter, phone] = [await service.as("reporter"), await service.as("reporter")];
  const manager = await service.as("manager");
  const recipient = String(reporter.userId);
  for (const body of ["first", "second"])
    await post(service.db, { channel: "push", recipient, body }, { from: null });
  const take = async (person: typeof reporter) =>
    (await person.call("restConfigurationWsUrl", "takePushMessages", {})).messages;
  expect(await take(manager)).toEqual([]);
  expect(await take(reporter)).toEqual(["first", "second"]);
  expect(await take(reporter)).toEqual([]);
  // A session opened after the pushes were posted does not get them.
  expect(await take(await service.as("reporter"))).toEqual([]);
  // The first session has already taken both, yet they are still here for the second.
  expect(await take(phone)).toEqual(["first", "second"]);
  expect(await take(phone)).toEqual([]);
});

test.each([1, 7, 5])("every short label name has a text in language %i", async (langId) => {
  const { call, userId } = await service.as("manager");
  const request = { userId, projectId: -1, clientId: 11, langId };
  const { labelList = [] } = await call("restAdminWsUrl", "langLabelRequest", request);
  // Without this check an empty list would pass the next one.
  expect(labelList.map(({ label }) => label)).toEqual(
    expect.arrayContaining(["PCHRT12", "customPOI", "Save"]),
  );
  expect(labelList.filter(({ aliasName }) => !aliasName)).toEqual([]);
});
