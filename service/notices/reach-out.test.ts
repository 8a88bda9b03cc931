/*
 * Runs the notice service against a test database and checks what ends up in the outbox, in the
 * link charts and in the answers to the sender. `sendEvent` and `toPeople` make the two kinds of
 * send, `written` reads the messages they queued, and `eventWith` derives events from the demo
 * one. The service, its database and the five picked people are shared by the tests, while the
 * outbox and the rate counters are emptied before each. Changes to accounts, rules or clients
 * therefore last unless a test takes them back.
 */
import { eq, inArray, sql } from "drizzle-orm";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { single } from "../core/database";
import { todayIn } from "../core/days";
import { createMember } from "../people/shared";
import { demoRules } from "../rules/shared";
import { client } from "../tables/clients";
import { customer, customerSegment } from "../tables/customers";
import { linkClicks, notificationEvent } from "../tables/notices";
import { outbox } from "../tables/outbox";
import { account, person } from "../tables/people";
import { rateCounter } from "../tables/rate-limits";
import { rule } from "../tables/rules";
import { type Person, startTestService, type TestService } from "../testing/service";
import { demoEventId } from "./demo";
import { trackLinks } from "./links";

const root = "restOstrelWsUrl";
/**
 * Spread into request bodies. Client 11 and project 21 are also where the picked people are
 * created.
 */
const here = { userId: 0, clientId: 11, projectId: 21 };
const [email, sms, voice] = [1, 2, 3];

let service: TestService;
let admin: Person;
let picked: number[];
beforeAll(async () => {
  // Addresses are given for mail and text messages but not for voice, which is why a voice send
  // below expects 503. The public URL ends in a slash because paths are appended to it directly.
  service = await startTestService({
    PUBLIC_URL: "https://own.example/",
    DEMO_PASSWORD: "another-one",
    SMTP_URL: "smtp://127.0.0.1:1",
    SMS_URL: "https://sms.example/",
  });
  admin = await service.as("admin");
  // The first two share a mailbox and a phone number in different spellings, the third has no
  // phone, the fourth is inactive and the fifth has no address. So a mail to the five makes two
  // messages for three people, and a text message makes one for two people.
  const people = [
    { email: "twin@a.example", cellPhone: "+44 20 1" },
    { email: "TWIN@a.example", cellPhone: "+44 (20) 1" },
    { email: "other@a.example", cellPhone: "" },
    { email: "gone@a.example", cellPhone: "+44 20 2", active: false },
    { email: null, cellPhone: null },
  ].map((one) => ({ clientId: 11, projectId: 21, firstName: "A", lastName: "B", ...one }));
  // The order of the ids matters: tests take the first as one twin, and those from index 3 as the
  // two who cannot be reached.
  picked = (await service.db.insert(person).values(people).returning()).map(({ id }) => id);
});
beforeEach(async () => {
  // Without this, messages and used-up allowances of one test would show in the next one's counts.
  for (const table of [outbox, rateCounter]) await service.db.delete(table);
});
afterAll(() => service.close());

const written = () => service.db.select().from(outbox);
/**
 * `more` is spread last, so a test can override the defaults. The default `projectUrl` points to a
 * foreign host on purpose: the first test expects links on the service's own URL all the same.
 */
const sendEvent = (
  eventNotificationID: number,
  contactMethodId: number,
  more = {},
  by = admin,
  headers = {},
) => {
  const flags = { isMMSBasedNotification: false, isProcessSchedule: false, isCustomMessage: false };
  const texts = {
    applyBusinessLogic: "N",
    contactMethodType: "",
    projectUrl: "https://evil.example/",
    customMessage: "",
  };
  const body = { eventNotificationID, contactMethodId, ...flags, ...texts, ...more };
  return by.call(root, "sendNotificationsToAllPOIs", body, headers);
};
const toEvent = async (...send: Parameters<typeof sendEvent>) => (await sendEvent(...send)).responseCode;
/**
 * The text is encoded because the handler decodes it before sending.
 */
const toPeople = async (ids: number[], contactMethodId: number, text = "Hello", by = admin, place = here) => {
  const method = { contactMethodId, contactMethodType: "", notificationType: "" };
  const body = {
    ...place,
    ...method,
    messageText: encodeURIComponent(text),
    recipientsAddress: ids.join(","),
  };
  return (await by.call(root, "sendNotificationToPOI", body)).responseCode;
};
/**
 * Copies the demo event without its id, so that the database assigns a new one and the demo event
 * stays as the other tests expect it.
 */
async function eventWith(changes: Partial<typeof notificationEvent.$inferInsert>) {
  const { id: _, ...demo } = single(
    await service.db.select().from(notificationEvent).where(eq(notificationEvent.id, demoEventId)),
  );
  return single(
    await service.db
      .insert(notificationEvent)
      .values({ ...demo, ...changes })
      .returning(),
  ).id;
}

test("an event goes once to each of its segment whom its rules select", async () => {
  // The second call repeats the idempotency key. It is answered with 100 as well but must not add
  // mails, which the comparison of the counts below would reveal.
  for (const _ of [1, 2])
    expect(await toEvent(demoEventId, email, {}, admin, { "idempotency-key": "k" })).toBe(100);
  const mails = await written();
  const [event] = await service.db
    .select()
    .from(notificationEvent)
    .where(eq(notificationEvent.id, demoEventId));
  const segment = await service.db
    .select({ email: person.email })
    .from(customer)
    .innerJoin(person, eq(person.id, customer.personId))
    .where(inArray(customer.segmentId, event?.segmentIds ?? []));
  const statistics = await admin.call("restMatrelWsUrl", "loadRuleDataExportDetails", {
    ...here,
    ruleIds: String(demoRules.aboutToLeave),
    eventId: demoEventId,
    resultOutputColumns: null,
    dataSource: -1,
  });
  // Read it from the right: the recipients must be contained in the segment, which may hold more
  // people than the rules select.
  expect(segment.map((one) => one.email)).toEqual(
    expect.arrayContaining(mails.map(({ recipient }) => recipient)),
  );
  // Keeps the next comparison from passing with zero on both sides.
  expect(mails.length).toBeGreaterThan(0);
  expect(mails).toHaveLength(statistics.ruleDataExportDetails?.[0]?.totalRecords ?? 0);
  // The set collapses equal bodies, so this also says that the recipients got the same text.
  expect([...new Set(mails.map(({ body }) => body))]).toEqual([
    expect.stringMatching(/you: https:\/\/own\.example\/v4\/demo1$/),
  ]);
});

test("an event reaches members whom its rules select, and its count and send leave out the same people", async () => {
  const { db } = service;
  // The four share the last name the rule looks for. Tobias drops out by his inactive account and
  // Greta by the excluding rule; Lena is selected but gets no mobile number here, and Mara alone
  // can be reached.
  const [mara, tobias, greta, lena] = [101, 102, 123, 125];
  await db
    .update(person)
    .set({ lastName: "Counted" })
    .where(inArray(person.accountId, [mara, tobias, greta, lena]));
  // The number is built from the id, so account 101 gets "+44 101", the recipient expected at the
  // end.
  await db
    .update(account)
    .set({ notificationMobile: sql`'+44 ' || id` })
    .where(inArray(account.id, [mara, tobias, greta]));
  await db.update(account).set({ active: false }).where(eq(account.id, tobias));
  const { id: _, ...demo } = single(await db.select().from(rule).where(eq(rule.id, demoRules.aboutToLeave)));
  // Borrows the remaining columns from a demo rule and replaces its criteria with a single
  // comparison on members.
  const ruleOn = async (fieldId: number, value: string) => {
    const criteria = [{ fieldId, operator: "=" as const, value, connector: "AND" as const }];
    return single(
      await db
        .insert(rule)
        .values({ ...demo, name: value, source: "Members", criteria })
        .returning(),
    ).id;
  };
  const [ruleId, excludeId] = [await ruleOn(2, "Counted"), await ruleOn(1, "Greta")];
  const [segment] = await db.select().from(customerSegment).where(eq(customerSegment.clientId, 11)).limit(1);
  const eventId = await eventWith({
    segmentIds: [segment?.id ?? 0],
    ruleIds: [ruleId],
    excludeRuleIds: [excludeId],
  });
  const statistics = await admin.call("restMatrelWsUrl", "loadRuleDataExportDetails", {
    ...here,
    // As the page got them, before a colleague changed the event.
    ruleIds: String(demoRules.aboutToLeave),
    eventId,
    resultOutputColumns: null,
    dataSource: -1,
  });
  // Four by name, less Tobias and Greta, makes two. The request named another rule, so the count
  // must come from the event's stored rules. Of the two, Lena has no number: the send reports one
  // without address and writes one message.
  expect(statistics.ruleDataExportDetails?.[0]?.totalRecords).toBe(2);
  expect(await sendEvent(eventId, sms)).toMatchObject({ responseCode: 100, withoutAddress: 1 });
  expect(await written()).toMatchObject([{ recipient: `+44 ${mara}` }]);
});

test("what cannot go out is refused and leaves nothing behind", async () => {
  const foreigner = await service.as("admin.k");
  // Collecting the codes in one object makes a failure show them side by side. The cases with 201
  // are well-formed requests that reach nobody; "%20" decodes to a blank, so it counts as no text;
  // and the people from index 3 are the inactive one and the one without an address.
  expect({
    inactive: await toEvent(await eventWith({ active: false }), email),
    noRules: await toEvent(await eventWith({ ruleIds: [] }), email),
    allExcluded: await toEvent(await eventWith({ excludeRuleIds: [demoRules.aboutToLeave] }), email),
    noText: await toEvent(await eventWith({ smsText: " " }), sms),
    noCustomText: await toEvent(demoEventId, sms, { isCustomMessage: true, customMessage: "%20" }),
    noChannel: await toEvent(demoEventId, voice),
    noAddress: await toPeople(picked.slice(3), email),
    foreignEvent: await toEvent(demoEventId, email, {}, foreigner),
    foreignPeople: await toPeople(picked, email, "Hello", foreigner, {
      ...here,
      clientId: 12,
      projectId: 23,
    }),
  }).toEqual({
    inactive: 409,
    noRules: 201,
    allExcluded: 201,
    noText: 400,
    noCustomText: 400,
    noChannel: 503,
    noAddress: 201,
    foreignEvent: 404,
    foreignPeople: 404,
  });
  // Covers the nine attempts together, since the outbox was emptied before this test.
  expect(await written()).toEqual([]);
});

test("an event whose only rule is inactive is refused with the rule's name", async () => {
  const switchRule = (active: boolean) =>
    service.db.update(rule).set({ active }).where(eq(rule.id, demoRules.aboutToLeave));
  await switchRule(false);
  const refused = await sendEvent(demoEventId, email);
  // Switched back before the expectation, so that a failure does not leave the rule inactive for
  // later tests.
  await switchRule(true);
  expect(refused.responseMessage).toBe("Inactive rule: Valuable and about to leave");
});

test("an event without an e-mail text sends its template, as its preview shows it: in the sender's language, else in English", async () => {
  const dutch = { languageId: 11 };
  await toEvent(await eventWith({ emailText: "", mailTemplateId: 51 }), email, dutch);
  expect((await written())[0]?.html).toMatch(/<a href="https:\/\/own\.example\/v4\/demo3">/);
  // The next check reads the first row again, which would otherwise be the mail just tested.
  await service.db.delete(outbox);
  await toEvent(await eventWith({ emailText: "", mailTemplateId: 1 }), email, dutch);
  const { templateContent } = await admin.call(root, "getTemplateContent", {
    ...here,
    ...dutch,
    templateId: 1,
  });
  // The phrase proves that the preview is in Dutch. The next line then compares the mail with the
  // preview as a whole, so the mail is proved Dutch as well.
  expect(templateContent).toContain("Klopt er iets niet?");
  expect((await written())[0]?.html).toBe(templateContent);
});

test("picked people get one message an address, until the organisation's day is used up", async () => {
  const { config } = service.app.service;
  // Messages count here, not people. The first send uses two of three; repeating it would make
  // four and is refused as a whole; a single mail then fits as the third. The text message still
  // passes, so mail does not use up its allowance.
  config.dailyMessages = 3;
  const codes = [
    await toPeople(picked, email),
    await toPeople(picked, email),
    await toPeople(picked.slice(0, 1), email),
  ];
  codes.push(await toPeople(picked, sms));
  // The configuration object is shared with later tests, so the limit is raised again before
  // anything can fail.
  config.dailyMessages = 10_000;
  expect(codes).toEqual([100, 429, 100, 100]);
  // Either spelling of a shared address may be the one that was kept, so case and brackets are
  // evened out. The twin address appears twice because two of the sends reached it.
  expect(
    (await written()).map(({ recipient }) => recipient.toLowerCase().replace(/[()]/g, "")).sort(),
  ).toEqual(["+44 20 1", "other@a.example", "twin@a.example", "twin@a.example"]);
});

test("the sender is told how many people are reached, also where two share an address", async () => {
  const method = { contactMethodId: email, contactMethodType: "", notificationType: "" };
  const body = { ...here, ...method, messageText: "Hello", recipientsAddress: picked.join() };
  // Three people are reached through two mails, as the twins count separately. The inactive person
  // appears in neither number.
  expect(await admin.call(root, "sendNotificationToPOI", body)).toMatchObject({ sent: 3, withoutAddress: 1 });
});

test("who also works in a company is offered there, and told apart from an outsider of the same name", async () => {
  // Shares her name with somebody who already works in project 22, so the list has to mark both.
  await createMember(service.db, {
    clientId: 11,
    projectIds: [22],
    userTypeCode: "ST",
    account: { loginName: "stranger", isStakeholder: true },
    person: { firstName: "Helen", lastName: "Brandt" },
  });
  const body = { ...here, projectId: 22, fromPageNumber: 1, toPageNumber: 500 };
  const { poi = [] } = await admin.call("restConfigurationWsUrl", "getPoiList", body);
  const namesakes = poi.filter(({ lastName }) => lastName === "Brandt");
  // The mark is the login name. The outsider column then separates the stakeholder from the one
  // who works there, for whom it is empty.
  expect(namesakes.map(({ mark, outsider }) => [mark, outsider]).sort()).toEqual([
    ["manager", ""],
    ["stranger", "stakeholder"],
  ]);
});

test("what an organisation that is not released sends beyond its day waits, and the sender learns until when", async () => {
  await service.db.update(client).set({ isReleased: false }).where(eq(client.id, 11));
  // One mail each to 51 different addresses, which is more than such an organisation may send in a
  // day.
  const crowd = Array.from({ length: 51 }, (_, i) => ({
    clientId: 11,
    projectId: 21,
    firstName: "A",
    lastName: "B",
    email: `crowd${i}@a.example`,
  }));
  const ids = (await service.db.insert(person).values(crowd).returning()).map(({ id }) => id);
  const to = { recipientsAddress: ids.join(","), contactMethodId: email, messageText: "Hello" };
  const texts = { contactMethodType: "", notificationType: "" };
  const sent = await admin.call(root, "sendNotificationToPOI", { ...here, ...to, ...texts });
  await service.db.update(client).set({ isReleased: true }).where(eq(client.id, 11));
  // The send is accepted in full, not cut or refused; the part beyond the day's share is delayed
  // by one day.
  expect(sent).toMatchObject({ responseCode: 100, sent: 51, daysToWait: 1 });
});

test("people are told in the language of the message who writes to them", async () => {
  // Changes the sender's own language, as the subject is written in that and not in a language of
  // the recipient.
  const speak = (languageId: number) =>
    service.db.update(account).set({ languageId }).where(eq(account.id, admin.userId));
  await speak(7);
  await toPeople(picked.slice(0, 1), email, "Die Tore bleiben heute zu.");
  // Set back to 1 because later tests use the same admin.
  await speak(1);
  expect(await written()).toMatchObject([{ subject: "Eine Nachricht von Norvale Stakeholder" }]);
});

// Pairs of a text and what is expected of it, with "@" for a replaced link. They settle where a
// link ends: before closing punctuation, quotes, emoji, invisible characters and Japanese text
// that runs on, but not before brackets or letters that belong to the address. The target of a
// Markdown link, other schemes, a broken address and the service's own links stay as they are.
test.each([
  ["See https://a.example/x?y=1&z=2.", "See @."],
  ["(https://a.example/x), https://a.example/x_(y)!", "(@), @!"],
  ["詳細はhttps://a.example/x。", "詳細は@。"],
  ["„https://a.example/x“-Seite «https://a.example/x», ‘https://a.example/x’", "„@“-Seite «@», ‘@’"],
  ["[https://a.example/x] *https://a.example/x* https://a.example/x…", "[@] *@* @…"],
  ["[https://a.example/x](https://a.example/x)", "[@](https://a.example/x)"],
  ["https://a.example/{id}, {see https://a.example/x}.", "@, {see @}."],
  ["https://a.example/x👍🏽 https://a.example/x❤️!", "@👍🏽 @❤️!"],
  [
    "\u202ahttps://a.example/x\u202c https://a.example/x\u200b. https://a.example/x\ufeff",
    "\u202a@\u202c @\u200b. @\ufeff",
  ],
  ["https://a.example/#/?_g=(filters:!(),time:(from:now))&_a=(x:1)).", "@)."],
  ["https://grün.example/Größe%20(neu) https://a.example/wiki/日本の歴史 https://a.example/?ids[]", "@ @ @"],
  [
    "https://a.example/rulesをご覧ください https://a.exampleから https://a.example/FAQの使い方.pdfを https://a.example/x/を",
    "@をご覧ください @から @を @を",
  ],
  ["https://a.example/1とhttps://a.example/2024年度_規則.pdf https://a.example/Q&Aのページ/x", "@と@ @"],
  [
    "javascript:alert(1) http://[ https://own.example/v4/k",
    "javascript:alert(1) http://[ https://own.example/v4/k",
  ],
])("the links in %s", async (text, expected) => {
  const tracked = await trackLinks(service.db, "https://own.example/", 22, text);
  // New keys have twelve characters, so the short own link in the last row would turn into "@"
  // only if it had been tracked again.
  expect(tracked.replace(/https:\/\/own\.example\/v4\/\w{12}/g, "@")).toBe(expected);
});

test("a click leads on and moves the charts of its own project", async () => {
  // The ampersand checks that the query survives both the storing and the redirect.
  const url = "https://a.example/offer?a=1&b=2";
  await toPeople(picked, email, url);
  const link = single([...new Set((await written()).map(({ body }) => body))]);
  const listed = async () => (await admin.call("restReachoutWsUrl", "getURLListData", here)).urlList ?? [];
  const first = async () => (await listed())[0]?.value;
  const key = (await listed()).find(({ value }) => value === url)?.stringKey ?? "";
  expect(link).toBe(`https://own.example/v4/${key}`);
  // The charts start with the first link, so one without a click stands behind.
  expect(await first()).not.toBe(url);
  // The full stop after the key imitates a link at the end of a sentence, which must still lead to
  // its target.
  const click = (headers = {}, method: "GET" | "HEAD" = "GET") =>
    service.app.inject({ method, url: `/v4/${key}.`, headers });
  // The referrer has a path, yet the chart is expected to show its host alone.
  const android = {
    "user-agent": "Mozilla/5.0 (Linux; Android 14)",
    referer: "https://mail.example/inbox/ann",
  };
  expect((await click(android)).headers.location).toBe(url);
  await click(android);
  await click({ "user-agent": "Mozilla/5.0 (iPhone; CPU iPhone OS 17 like Mac OS X)" });
  expect(await first()).toBe(url);
  // A HEAD request must not count as a click; the totals of three below would otherwise be four.
  await click({}, "HEAD");
  expect((await service.app.inject({ url: "/v4/unknown" })).statusCode).toBe(404);
  const [year = 0, month = 0] = todayIn("Europe/London").split("-").map(Number);
  // Nine clicks in the same month of the year before. They would push the totals from three to
  // twelve if the charts looked at the month without the year.
  await service.db
    .insert(linkClicks)
    .values({ key, day: `${year - 1}-${month}-01`, platform: "iOS", referrer: "Direct", count: 9 });

  const ask = (text: "PLATFORMS" | "REFERRERS", projectId = 21) =>
    admin.call("restChartWsUrl", "loadReachoutGraphs", {
      ...here,
      projectId,
      projectGroupId: -1,
      month,
      year,
      text,
      url: key,
    });
  // Flattens each chart into rows such as "Android=2" and drops rows that end in zero, so that the
  // expectations list just what was clicked.
  const clicked = async (text: "PLATFORMS" | "REFERRERS") =>
    (await ask(text)).graphWiseData?.map(({ rowItems }) =>
      rowItems
        ?.map(({ columnItems }) => columnItems.map((cell) => cell.graphDataColumnDetail.columnData).join("="))
        .filter((row) => !row.endsWith("=0")),
    );
  const three = [expect.stringMatching(/=3$/)];
  // Two Android clicks and one from an iPhone give three. The first two charts have it in a single
  // row, the third splits it by platform and the fourth names the link.
  expect(await clicked("PLATFORMS")).toEqual([
    three,
    three,
    ["Android=2", "iOS=1"],
    expect.arrayContaining(["/offer?a=1&b=2 (a.example)=3"]),
  ]);
  // The iPhone click came without a referrer and is therefore listed as direct.
  expect((await clicked("REFERRERS"))?.[2]).toEqual(["mail.example=2", "Direct=1"]);
  // The key belongs to project 21, so asking for it under 22 finds nothing.
  expect((await ask("PLATFORMS", 22)).responseCode).toBe(404);
});

test("the links of a deactivated organisation lead nowhere", async () => {
  // Project 23 belongs to client 12, which is switched off below. The redirect is checked first,
  // so that the 404 afterwards can be put down to the client.
  const link = await trackLinks(service.db, "https://own.example/", 23, "https://a.example/sign-in");
  const status = async () => (await service.app.inject(new URL(link).pathname)).statusCode;
  expect(await status()).toBe(302);
  // Not taken back, so tests added after this one cannot count on client 12 being active.
  await service.db.update(client).set({ active: false }).where(eq(client.id, 12));
  expect(await status()).toBe(404);
});

test("before a link is chosen, the charts show the clicks on the list's first", async () => {
  const { urlList = [] } = await admin.call("restReachoutWsUrl", "getURLListData", here);
  const ask = (url: string) =>
    admin.call("restChartWsUrl", "loadReachoutGraphs", {
      ...here,
      projectGroupId: -1,
      month: 6,
      year: 2026,
      text: "PLATFORMS",
      url,
    });
  // With an empty list both requests below would ask for the same empty link and agree without
  // proving anything.
  expect(urlList.length).toBeGreaterThan(0);
  expect(await ask("")).toEqual(await ask(urlList[0]?.stringKey ?? ""));
});
