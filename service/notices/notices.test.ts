/*
 * Drives alerts and notices through calls to one started service that both suites share, and reads
 * some outcomes straight from the database. No test clears its rows, so the alert tests keep apart
 * by year and the notice tests by subject. The notices suite first creates two projects with six
 * members whose traits differ, then compares who is counted, who is pushed to and who is mailed. A
 * refusal is read from the responseCode of the answer, where 100 stands for success.
 */
import { and, eq, inArray, sql } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import type { Audience } from "../../contract/notices";
import { createProject } from "../clients/shared";
import { single } from "../core/database";
import { createMember } from "../people/shared";
import { notice } from "../tables/concerns";
import { department } from "../tables/lookup-lists";
import { outbox } from "../tables/outbox";
import { pushDevice } from "../tables/sign-in";
import { type Person, startTestService, type TestService } from "../testing/service";

let service: TestService;
let manager: Person;
let foreigner: Person;
beforeAll(async () => {
  service = await startTestService();
  [manager, foreigner] = [await service.as("manager"), await service.as("manager.k")];
});
afterAll(() => service.close());

describe("alerts", () => {
  const root = "restHolidayNoticeWsUrl";
  const who = { userId: 0, clientId: -1 };
  // Gives the response code, not the alert. The fields in "more" are spread last and so replace
  // the defaults: holidayId 0 asks for a new alert, another id saves over that one.
  const store = async (start: string, end: string, more = {}, by = manager) => {
    const blank = {
      holidayId: 0,
      active: "Y",
      message: "Closed",
      projectId: 22,
      languageId: 1,
      createdBy: 0,
    } as const;
    const holidayMessage = { ...blank, holidayStartDate: start, holidayEndDate: end, ...more };
    return (await by.call(root, "saveOrUpdate", { ...who, holidayMessage })).responseCode;
  };
  const list = async (active = "-1", by = manager) =>
    (await by.call(root, "getHolidayMessageDetailList", { userId: -1, languageId: 7, projectId: 22, active }))
      .holidayMessageLists;
  const setActive = async (holidayId: number, active: "Y" | "N", by = manager) =>
    (await by.call(root, "changeStatus", { ...who, holidayMessage: { holidayId, active } })).responseCode;

  test("no two active ones of a project share a day, by saving or by activating", async () => {
    // Both saves are under way before either has answered, so a check that merely reads and then
    // writes could let both through. Which one wins is open, hence the sorted codes.
    const atOnce = await Promise.all([store("03/10/2090", "03/12/2090"), store("03/10/2090", "03/12/2090")]);
    expect(atOnce.sort()).toEqual([100, 204]);
    const { holidayId } = single((await list()) ?? []);
    // First and last days both count: 12 March ends the stored alert and starts this one, so they
    // clash. The same dates in project 21 are accepted.
    expect(await store("03/12/2090", "03/20/2090")).toBe(204);
    expect(await store("03/12/2090", "03/20/2090", { projectId: 21 })).toBe(100);
    // Moving the alert from 10-12 March to 9-11 March overlaps its own stored days, which must not
    // count against it.
    expect(await store("03/09/2090", "03/11/2090", { holidayId })).toBe(100);
    expect(await setActive(holidayId, "N")).toBe(100);
    // The inactive alert still covers 9 to 11 March but blocks nothing, so the 11th can be taken.
    // Activating it again then meets the new one and is refused.
    expect(await store("03/11/2090", "03/11/2090")).toBe(100);
    expect(await setActive(holidayId, "Y")).toBe(204);
    expect(await list("Y")).toMatchObject([{ holidayStartDate: "03/11/2090" }]);
  });

  // In turn: a day that does not exist, an end before its start, and a text of blanks alone.
  test.each([
    ["02/30/2091", "03/01/2091", "Closed"],
    ["05/02/2091", "05/01/2091", "Closed"],
    ["05/01/2091", "05/02/2091", "  "],
  ])("%s to %s with the text '%s' is refused", async (start, end, message) => {
    expect(await store(start, end, { message })).toBe(400);
  });

  test("a manager reaches those of the own projects only", async () => {
    await store("01/01/2092", "01/01/2092");
    const { holidayId } = single((await list()) ?? []);
    // A refused read has no list at all, which differs from an empty one. Writes give 404, both
    // for saving over somebody else's alert and for adding one to a project out of reach.
    expect(await list("-1", foreigner)).toBeUndefined();
    expect(await setActive(holidayId, "N", foreigner)).toBe(404);
    expect(await store("01/01/2093", "01/01/2093", { holidayId, projectId: 23 }, foreigner)).toBe(404);
    expect(await store("01/01/2093", "01/01/2093", { projectId: 24 }, foreigner)).toBe(404);
  });
});

describe("notices", () => {
  const root = "restConfigurationWsUrl";
  const reader = { userId: 0, clientId: -1, projectId: -1, languageId: 1 };
  // Account ids by login name, filled in beforeAll; pushedTo uses them to turn recipients back
  // into names.
  const ids: Record<string, number> = {};
  let admin: Person;
  let everybody: Audience;
  let departmentId: number;
  let allDepartments: string;

  beforeAll(async () => {
    const { db } = service;
    admin = await service.as("admin");
    const [first, second] = [
      await createProject(db, { id: 11 }, { name: "A" }),
      await createProject(db, { id: 11 }, { name: "B" }),
    ];
    departmentId = single(
      await db.insert(department).values({ clientId: 11, name: "Night watch" }).returning(),
    ).id;
    const { poiLists } = await admin.call(root, "getClass", { clientId: 11 });
    allDepartments = (poiLists ?? []).map(({ key }) => key).join();
    // The traits are chosen to catch wrong filters. The inactive "gone" would match the women and
    // the department, the two stakeholders have the same user types as ann and cat, and bob and
    // cat have no department. All belong to both projects, so a plain join over projects would
    // find them twice.
    const members = [
      ["ann", "ST", { gender: "F", departmentId }],
      ["bob", "ST", { gender: "M" }],
      ["cat", "TH", { gender: "F" }],
      ["gone", "ST", { gender: "F", departmentId }],
      ["outsider", "ST", {}],
      ["advisor", "TH", {}],
    ] as const;
    for (const [name, userTypeCode, traits] of members) {
      const made = await createMember(db, {
        clientId: 11,
        projectIds: [first, second],
        userTypeCode,
        account: {
          loginName: name,
          emailId: `${name}@a.example`,
          active: name !== "gone",
          isStakeholder: name === "outsider" || name === "advisor",
        },
        person: { firstName: name, lastName: "Test", ...traits },
      });
      ids[name] = made.accountId;
    }
    everybody = {
      projectIDS: `${first},${second}`,
      gender: "-1",
      classIds: "-1",
      gradeIds: "-1",
      clientId: 11,
    };
  });

  // Both texts go out percent-encoded. The message decodes once to "100% true"; decoding it again
  // would fail at the bare percent sign. The filter comes last and so replaces single fields of
  // the full audience.
  const composed = (subject: string, filter: Partial<Audience>) => ({
    pushmessagesubject: encodeURIComponent(subject),
    pushmessage: "100%25%20true",
    userId: 0,
    ...everybody,
    ...filter,
  });
  // Finds pushes by their body, which holds the subject, so each test needs a subject of its own.
  // Duplicates are kept: a member pushed to twice appears twice and fails the comparison.
  const pushedTo = async (subject: string) => {
    const pushes = await service.db
      .select()
      .from(outbox)
      .where(and(eq(outbox.channel, "push"), eq(outbox.body, subject)));
    return pushes
      .map(({ recipient }) => Object.keys(ids).find((name) => ids[name] === Number(recipient)))
      .sort();
  };

  // The filters are functions because this table is built while tests are collected, before
  // beforeAll has set departmentId and allDepartments. For gender, departments and grades -1 means
  // no restriction, but as a company it matches nobody.
  test.each<[string, () => Partial<Audience>, string[]]>([
    ["everybody, once", () => ({}), ["advisor", "ann", "bob", "cat", "outsider"]],
    ["women", () => ({ gender: "F" }), ["ann", "cat"]],
    ["a department", () => ({ classIds: String(departmentId) }), ["ann"]],
    [
      "all departments, and who belongs to none",
      () => ({ classIds: allDepartments }),
      ["advisor", "ann", "bob", "cat", "outsider"],
    ],
    ["employees, but no stakeholders", () => ({ gradeIds: "1,3" }), ["ann", "bob"]],
    ["team leads, but no stakeholders", () => ({ gradeIds: "2" }), ["cat"]],
    ["male team leads", () => ({ gender: "M", gradeIds: "2" }), []],
    ["no company", () => ({ projectIDS: "" }), []],
    ["company -1", () => ({ projectIDS: "-1" }), []],
  ])("count and send agree: %s", async (subject, filter, names) => {
    const counts = await admin.call(root, "loadMobileDeviceCount", { ...everybody, ...filter() });
    expect(counts.userCount).toBe(names.length);
    const { responseCode } = await admin.call(root, "savePushMessagelog", composed(subject, filter()));
    // An audience of nobody gives 201 and stores no notice. Otherwise a single notice is stored
    // however many receive it: five names still give a count of 1.
    expect(responseCode).toBe(names.length > 0 ? 100 : 201);
    expect(await pushedTo(subject)).toEqual(names);
    expect(await service.db.$count(notice, eq(notice.title, subject))).toBe(Math.min(1, names.length));
  });

  test("a phone is counted from the month after its owner first registered it", async () => {
    const [ann, bob] = [await service.as("ann"), await service.as("bob")];
    const register = (who: Person, deviceToken: string, devicetype: string) =>
      who.call("restConfigurationWsUrl", "savePushNotification", {
        deviceToken,
        devicetype,
        latitude: "",
        longitude: "",
        email: "",
        username: who.userId,
        clientid: 11,
        projectId: 21,
      });
    const counted = async () => {
      const { iosCount, androidCount } = await admin.call(root, "loadMobileDeviceCount", everybody);
      return { iosCount, androidCount };
    };
    await register(ann, "a", "ios");
    await register(ann, "b", "android");
    await register(bob, "c", "Android");
    // All three phones were first registered in the running month, so none counts yet.
    expect(await counted()).toEqual({ iosCount: 0, androidCount: 0 });
    // As after the turn of the month; the third is from before the day was stored.
    const monthAgo = sql`current_date - interval '1 month'`;
    // Has no condition, so it ages all registered phones. Taking off a month lands in the previous
    // one even on its last days: PostgreSQL turns 31 March into the last day of February.
    await service.db.update(pushDevice).set({ firstSeenOn: monthAgo });
    await service.db.update(pushDevice).set({ firstSeenOn: null }).where(eq(pushDevice.token, "c"));
    // Registering a phone again for the same owner must not restart its month, so "a" now counts.
    // "b" and "c" count together although their types differ in case.
    await register(ann, "a", "ios");
    expect(await counted()).toEqual({ iosCount: 1, androidCount: 2 });
    // The token passes to a new owner, for whom the month starts anew, so iOS falls back to 0.
    await register(bob, "a", "ios");
    expect(await counted()).toEqual({ iosCount: 0, androidCount: 2 });
  });

  test("a retry sends nothing twice, and marking as read touches the own inbox only", async () => {
    // The second call repeats the idempotency key of the first, so the five members get five
    // pushes, not ten.
    for (const _ of [1, 2])
      await admin.call(root, "savePushMessagelog", composed("Once", {}), { "idempotency-key": "k" });
    expect(await pushedTo("Once")).toHaveLength(5);
    const [ann, bob] = [await service.as("ann"), await service.as("bob")];
    // Ann names bob's id in the body, yet her own inbox must be the one that changes.
    await ann.call(root, "markAllReadNotificationsByUserId", { ...reader, userId: bob.userId });
    const latest = async (who: Person) =>
      (await who.call(root, "loadNotificationsByUserId", reader)).pushnotificationdetails?.[0];
    expect(await latest(ann)).toMatchObject({ subject: "Once", message: "100% true", readstatus: "Y" });
    expect(await latest(bob)).toMatchObject({ subject: "Once", readstatus: "N" });
    expect((await latest(manager))?.subject).not.toBe("Once");
  });

  test("companies and departments that are not the sender's are refused, the operator's too", async () => {
    const foreign = single(await service.db.select().from(department).where(eq(department.clientId, 12)));
    const send = async (by: Person, filter: Partial<Audience>) =>
      (await by.call(root, "savePushMessagelog", composed("No", filter))).responseCode;
    // In turn: projects out of the manager's reach, the same projects under another clientId, a
    // project that is not admin's, and a department of client 12.
    expect([
      await send(manager, {}),
      await send(foreigner, { clientId: 12 }),
      await send(admin, { projectIDS: "23" }),
      await send(admin, { classIds: String(foreign.id) }),
    ]).toEqual([404, 404, 404, 404]);
  });

  test("a template is mailed to the audience in the chosen language", async () => {
    // The language id has a leading blank and must still select the German text.
    const mail = (templateId: number, by = admin, filter: Partial<Audience> = { gender: "M" }) =>
      by.call("restAdminWsUrl", "sendReachOut", { ...composed("", filter), templateId, languageId: " 7" });
    expect((await mail(1)).responseCode).toBe(100);
    const addresses = ["ann@a.example", "bob@a.example"];
    // Ann's address is asked for too, so the single expected row also shows that she, outside the
    // filter, got no mail. The plain body must hold no tags.
    expect(await service.db.select().from(outbox).where(inArray(outbox.recipient, addresses))).toMatchObject([
      {
        recipient: "bob@a.example",
        subject: expect.stringContaining("Sagen Sie es uns"),
        body: expect.stringMatching(/^[^<]*zwei Minuten[^<]*$/),
        html: expect.stringContaining("<p>"),
      },
    ]);
    const offered = await foreigner.call("restAdminWsUrl", "getUserWiseTemplates", { userId: 0, langId: 1 });
    expect(offered.notificationTemplate?.map(({ id }) => id)).toEqual([1]);
  });
});
