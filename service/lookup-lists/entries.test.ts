/*
 * Tests the upkeep of the lookup lists through the endpoints of a running test service. An
 * administrator changes entries, and the effect is read back from the administrator's lists, from
 * the form a reporter fills in and from the manager's inbox. One service and one database serve
 * all tests, so entries made in one test are still there in the next, and a new test needs names
 * that are not taken yet. Direct database writes set up states or changes that a test does not
 * send through an endpoint.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { loadReferenceData } from "../app";
import { concern } from "../tables/concerns";
import { category } from "../tables/lookup-lists";
import { account, reportsTo } from "../tables/people";
import { addConcern } from "../testing/concerns";
import { type Person, startTestService, type TestService } from "../testing/service";

const root = "restVoxtrelWsUrl";
const workList = "restVoxtrelWorkListWsUrl";
let service: TestService;
let admin: Person;
let reporter: Person;
let manager: Person;
beforeAll(async () => {
  service = await startTestService();
  [admin, reporter, manager] = [
    await service.as("admin"),
    await service.as("reporter"),
    await service.as("manager"),
  ];
});
afterAll(() => service.close());

/**
 * The fields that the requests share. Spread it before a field that is to differ, as `offered`
 * does with the language.
 */
const by = (who: Person, clientId = 11) => ({ userId: who.userId, projectId: -1, clientId, languageId: 1 });
/**
 * Reduces an answer to its code, where 100 is success.
 */
const code = async (answer: Promise<{ responseCode: number }>) => (await answer).responseCode;
/**
 * Throws with the name, so that a missing entry fails here and not later as an undefined id.
 */
function named<Row extends { name: string }>(rows: Row[] | undefined, name: string): Row {
  const found = rows?.find((row) => row.name === name);
  if (!found) throw new Error(`There is no ${name}.`);
  return found;
}

/**
 * Id 0 creates a category, any other id edits one. `clientLabel` holds parts joined by "|", each
 * as label id, language id and text with "~" between: "0~7~Kantine" is a text for language 7
 * without a known label id.
 */
const saveCategory = (categoryId: number, categoryText: string, clientLabel = "", gradeIds = "1,2,3") =>
  code(
    admin.call(root, "saveOrUpdateCategory", {
      categoryId,
      categoryText,
      clientLabel,
      ...by(admin),
      gradeIds,
      categoryType: "Negative",
    }),
  );
/**
 * Takes the same label format as `saveCategory`. The default "N" is sent too, so an edit without
 * the last argument sets the action to not closing.
 */
const saveAction = (actionId: number, actionText: string, clientLabel = "", isClosed: "Y" | "N" = "N") =>
  code(
    admin.call(root, "saveOrUpdateReportAction", {
      actionId,
      actionText,
      clientLabel,
      ...by(admin),
      isClosed,
    }),
  );
const categories = async () =>
  (await admin.call(root, "loadAdminCategoryList", { clientId: 11 })).categoryList;
const actions = async () =>
  (await admin.call(root, "loadAdminReportsActionsList", { clientId: 11 })).teacherResponseActions ?? [];
const labelsOf = async (categoryId: number) =>
  (await admin.call(root, "loadCategoryClientLabelById", { clientId: 11, categoryId })).categoryList ?? [];
/**
 * The names that this person's own form offers, in contrast to `categories`, which lists what the
 * administrator sees, inactive entries included.
 */
const offered = async (who: Person, languageId = 1) =>
  (await who.call(root, "loadCategoriesList", { ...by(who), languageId })).categoryList?.map(
    ({ name }) => name,
  );

/**
 * Sends a report as this person would and gives the code, so a test can see whether the category
 * is accepted from them and not only whether it is shown.
 */
async function report(who: Person, categoryId: number) {
  const { incidentLocations } = await who.call(root, "loadIncidentLocationList", by(who));
  const incidentLocationId = named(incidentLocations, "Online").id;
  const empty = {
    poiId: "",
    appCommentId: "0",
    imageData: "",
    imageFileName: "",
    latitude: "0",
    longitude: "0",
  };
  const body = {
    ...empty,
    ...by(who),
    commentText: "Look",
    anonymusFlag: "A" as const,
    categoryId,
    incidentLocationId,
  };
  return code(who.call(root, "savePoiComment", body));
}

/**
 * The reply names the action by its base name, not by its id or label.
 */
const respond = (workListId: number, replyAction: string) =>
  code(
    manager.call(workList, "saveTeacherReplyOnVoxtrel", {
      workListId: String(workListId),
      ...by(manager),
      status: "Pending",
      replyAction,
      replyComment: "",
    }),
  );

test("before a rename it is known how many reports will show the new name", async () => {
  await saveCategory(0, "Kitchen");
  await saveAction(0, "Cook warned");
  const [categoryId, actionId] = [
    named(await categories(), "Kitchen").id,
    named(await actions(), "Cook warned").labelId,
  ];
  const past = async () => {
    const where = { clientId: 11, categoryId, actionId };
    const ofCategory = await admin.call(root, "loadCategoryClientLabelById", where);
    const ofAction = await admin.call(root, "loadReportActionClientLabelById", where);
    return [ofCategory.pastReports, ofAction.pastReports];
  };
  // Both start at zero, so the numbers below come from this test alone.
  expect(await past()).toEqual([0, 0]);
  const ids = [await addConcern(service.db), await addConcern(service.db)];
  // Each of the two concerns is answered twice with the same action. The four replies must count
  // as 2, since it is reports that are counted.
  for (const id of [...ids, ...ids]) expect(await respond(id, "Cook warned")).toBe(100);
  expect(await report(reporter, categoryId)).toBe(100);
  expect(await past()).toEqual([1, 2]);
});

test("before a category becomes positive it is known how many reports that opens to stakeholders' team leads", async () => {
  const { db } = service;
  const lead = await service.as("stakeholder.lead");
  const kind = "Night shift";
  await saveCategory(0, kind);
  const { id: categoryId } = named(await categories(), kind);
  const ids: number[] = [];
  // Two concerns in project 21, one of them junk, and one in project 22.
  for (const more of [{ projectId: 21 }, { projectId: 21, status: "Junk" as const }, { projectId: 22 }])
    ids.push(await addConcern(db, { category: kind, ...more }));
  const opened = async () =>
    (await admin.call(root, "loadCategoryClientLabelById", { clientId: 11, categoryId })).openedAsPraise;
  // How many of the three concerns the lead can really open; this is what the forecast is held
  // against.
  const readable = async () => {
    const codes = ids.map((voxtrelId) => code(lead.call(workList, "loadVoxtrelVersion", { voxtrelId })));
    return (await Promise.all(codes)).filter((answered) => answered === 100).length;
  };
  // The forecast is 2, the concerns of project 21 including the junk one, while the category is
  // still negative and the lead can open none.
  expect([await opened(), await readable()]).toEqual([2, 0]);
  // With the manager comes the other company's inbox.
  await db.insert(reportsTo).values({ managerId: lead.userId, accountId: manager.userId });
  expect(await opened()).toBe(3);
  const setLead = (active: boolean) => db.update(account).set({ active }).where(eq(account.id, lead.userId));
  // A lead who is not active opens nothing, so the forecast falls to 0 and must be 3 again
  // afterwards for the last step.
  await setLead(false);
  expect(await opened()).toBe(0);
  await setLead(true);
  await db.update(category).set({ type: "Positive" }).where(eq(category.id, categoryId));
  // The forecast of 3 has come true. It is now 0 itself, because a category that is already
  // positive opens nothing more.
  expect([await opened(), await readable()]).toEqual([0, 3]);
});

test("a category is offered to its user types alone, in their language, and only while it is active", async () => {
  // The name is sent percent-encoded and must be stored decoded. The empty text for language 11
  // makes no label, so that language falls back to "Main hall" below.
  expect(await saveCategory(0, "Main%20hall", "0~1~Main%20hall|0~7~Gro%C3%9Fer%20Saal|0~11~", "1")).toBe(100);
  const { id } = named(await categories(), "Main hall");
  expect(await offered(reporter, 7)).toContain("Großer Saal");
  expect(await offered(reporter, 11)).toContain("Main hall");
  expect(await offered(manager)).not.toContain("Main hall");
  // User type 1 is the reporter's. The manager's report is refused as well: hiding the category in
  // the form would not be enough.
  expect([await report(reporter, id), await report(manager, id)]).toEqual([100, 204]);

  // An edit with an empty `categoryText` is accepted. Moving the category to user type 3 turns the
  // two results round.
  await saveCategory(id, "", "0~1~Main hall", "3");
  expect([await report(reporter, id), await report(manager, id)]).toEqual([204, 100]);
  await admin.call(root, "activateDeactivateCategoryByID", { active: "N", categoryId: id });
  expect(await offered(manager)).not.toContain("Main hall");
  expect(await report(manager, id)).toBe(204);
});

test("a start gives all user types to the categories that have none, and leaves the others", async () => {
  await saveCategory(0, "For leads", "", "2");
  // Inserted directly, because saving a new category without user types is refused.
  await service.db.insert(category).values({ clientId: 11, name: "Older", type: "Negative" });
  await loadReferenceData(service.db, service.app.service.config);
  const all = await categories();
  // "Older" had none and gets all three; "For leads" keeps its "2", so the start does not
  // overwrite a choice.
  expect([named(all, "Older").gradeIds, named(all, "For leads").gradeIds]).toEqual(["1,2,3", "2"]);
});

test("old concerns show the new name of a category, also once it is inactive; the base name stays", async () => {
  await addConcern(service.db, { category: "Theft or fraud", text: "Renamed later" });
  const { id } = named(await categories(), "Theft or fraud");
  const [english] = await labelsOf(id);
  // On an edit the text "Ignored" has no effect; the label of language 1 carries the new name. Its
  // percent sign, "|" and "~" would be separators elsewhere and must survive as part of the text.
  expect(await saveCategory(id, "Ignored", `${english?.id}~1~50% off | a~b`)).toBe(100);
  await admin.call(root, "activateDeactivateCategoryByID", { active: "N", categoryId: id });
  // Found by its old base name, which shows that only the alias has changed.
  expect(named(await categories(), "Theft or fraud").aliasName).toBe("50% off | a~b");
  // The German label was not sent and must still be there.
  expect((await labelsOf(id)).map(({ name }) => name)).toContain("Diebstahl oder Betrug");
  const inbox = await reporter.call(workList, "loadStudentVoxtrelWorklist", {
    ...by(reporter),
    searchText: "Renamed later",
  });
  expect(JSON.stringify(inbox)).toContain("50% off | a~b");
});

test("names and labels that cannot be kept are refused, and change nothing", async () => {
  await saveCategory(0, "Ärger");
  // Made inactive so that the first case below meets a name that the forms no longer show.
  await admin.call(root, "activateDeactivateCategoryByID", {
    active: "N",
    categoryId: named(await categories(), "Ärger").id,
  });
  const before = await categories();
  const { id } = named(before, "Discrimination");
  const [foreignLabel] = await labelsOf(named(before, "Something else").id);
  // Each case is the expected code with the arguments for `saveCategory`. A name already in use
  // gives 297, or 400 if an inactive entry has it; unusable input gives 204; another category's
  // label gives 404. Names are compared without regard to case, outer blanks or invisible
  // characters: "%20%C3%A4RGER" is " äRGER" and meets "Ärger", and a zero-width space neither
  // makes "Discrimination" a new name nor counts as a name by itself.
  const cases: [number, Parameters<typeof saveCategory>][] = [
    // An inactive entry has it, and the refusal says so.
    [400, [0, "%20%C3%A4RGER"]],
    [297, [0, "Other", "0~1~something else"]],
    [297, [id, "", "0~1~Health and safety"]],
    [297, [0, "Discrimination%E2%80%8B"]],
    [204, [0, "%20"]],
    [204, [0, "%E2%80%8B"]],
    [204, [0, "x".repeat(501)]],
    [204, [id, "", `0~7~${"x".repeat(501)}`]],
    [204, [id, "Discrimination", "0~1~|0~7~ "]],
    [204, [0, "New", "0~999~New"]],
    [204, [0, "New", "", ""]],
    [204, [0, "New", "", "1,9"]],
    [404, [id, "", `${foreignLabel?.id}~1~Taken over`]],
  ];
  for (const [expected, sent] of cases) expect(await saveCategory(...sent), sent.join()).toBe(expected);
  // Compares the whole list, so a refused save that had stored a part of its input would show.
  expect(await categories()).toEqual(before);
});

test("of equal names sent at once, one is stored", async () => {
  const codes = await Promise.all(["Race", "race", "RACE"].map((name) => saveCategory(0, name)));
  // Which of the three wins is open, hence the sorting; the other two must be refused as
  // duplicates and not fail in some other way.
  expect(codes.sort()).toEqual([100, 297, 297]);
});

test("an action's base name is a key that the inbox can answer with", async () => {
  // The base name itself is taken, so the free label "Unused" does not help.
  expect(await saveAction(0, "TeacherRequest", "0~1~Unused")).toBe(297);
  // 410 characters with a percent sign: the name must come back from the inbox unchanged to be
  // found as a key.
  const name = `Call 100% ${"x".repeat(400)}`;
  expect(await saveAction(0, encodeURIComponent(name))).toBe(100);
  const id = await addConcern(service.db);
  expect(await respond(id, name)).toBe(100);

  const { labelId: actionId } = named(await actions(), name);
  // Renames the action and makes it a closing one after the concern was answered with it. That
  // concern must stay "Pending", as checked below.
  expect(await saveAction(actionId, "", "0~1~Called", "Y")).toBe(100);
  await admin.call(root, "activateDeactivateReportActionByID", { active: "N", actionId });
  expect(named(await actions(), name)).toMatchObject({ aliaseName: "Called", isClosed: "Y", active: "N" });
  expect(await service.db.select().from(concern).where(eq(concern.id, id))).toMatchObject([
    { status: "Pending" },
  ]);
  const range = { fromPageNumber: 1, toPageNumber: 20, status: "Pending" } as const;
  const responses = await manager.call(workList, "loadTeacherResponses", {
    workListId: id,
    ...by(manager),
    ...range,
  });
  // The earlier reply shows the new label, although the action is inactive by now.
  expect(JSON.stringify(responses)).toContain("Called");
  // The same base name that was accepted above is refused once the action is inactive.
  expect(await respond(id, name)).not.toBe(100);

  // Its old name is free for another action, which the inbox tells apart.
  expect(await saveAction(0, encodeURIComponent(name))).toBe(100);
  // The first action still has the base name, so the second gets " (2)" added to its own, while
  // its alias shows the plain name.
  expect((await actions()).filter(({ aliaseName }) => aliaseName === name)).toMatchObject([
    { name: `${name} (2)` },
  ]);
});

test("two entries do not look alike in any language, and only what is sent is changed", async () => {
  expect(await saveCategory(0, "Canteen", "0~7~Kantine")).toBe(100);
  // Differs from "Kantine" in case alone and in the same language, so it is refused although the
  // base names differ.
  expect(await saveCategory(0, "Lunch room", "0~7~kantine")).toBe(297);
  // The same word in language 11 is no conflict: labels are compared within one language.
  expect(await saveCategory(0, "Crew’s mess", "0~11~Kantine")).toBe(100);
  // The curly and the straight apostrophe count as the same character.
  expect(await saveCategory(0, "Crew's mess")).toBe(297);
  const { id } = named(await categories(), "Canteen");
  // The label is sent with id 0 although the category has one in language 1. The text is replaced
  // and no second label appears; the German one stays.
  expect(await saveCategory(id, "", "0~1~Cafeteria")).toBe(100);
  expect(await saveCategory(id, "", "")).toBe(100);
  expect((await labelsOf(id)).map(({ name }) => name).sort()).toEqual(["Cafeteria", "Kantine"]);
  // Leaves out the user types and the type unless `own` brings them, which `saveCategory` cannot
  // do.
  const save = (own: object, categoryId = id) =>
    code(
      admin.call(root, "saveOrUpdateCategory", {
        categoryId,
        categoryText: "Own",
        clientLabel: "",
        ...by(admin),
        ...own,
      }),
    );
  // Each edit sends one of the two. Both values are there afterwards, so neither edit reset the
  // other's.
  expect([await save({ gradeIds: "2" }), await save({ categoryType: "Positive" })]).toEqual([100, 100]);
  expect(named(await categories(), "Canteen")).toMatchObject({ gradeIds: "2", categoryType: "Positive" });
  // A new category needs both: without user types it is refused with 204, without a type with 400.
  expect([await save({ categoryType: "Positive" }, 0), await save({ gradeIds: "2" }, 0)]).toEqual([204, 400]);
});

test("the order of actions is stored whole or not at all, and the inbox follows it", async () => {
  const [first, second] = (await actions()).map(({ labelId }) => labelId);
  // The parts are joined by "|", each with the action's id and its new place in front.
  const order = (clientLabel: string) =>
    code(admin.call(root, "saveOrUpdateReportActionSequence", { clientLabel }));
  // The "03" refuses the whole text, so the valid 9 for the first action must not be stored
  // either.
  expect(await order(`${first}~9~1|${second}~03~1`)).toBe(204);
  expect(await order(`${first}~99999999999~1`)).toBe(204);
  // An empty order is accepted and changes nothing.
  expect(await order("")).toBe(100);
  expect((await actions())[0]?.labelId).toBe(first);
  // Gives the first two actions each other's order; the manager's form below must list them that
  // way round.
  expect(await order(`${first}~2~1|${second}~1~1`)).toBe(100);
  const { teacherResponseActions = [] } = await manager.call(
    workList,
    "loadTeacherResponseActions",
    by(manager),
  );
  expect(teacherResponseActions.slice(0, 2).map(({ name }) => name)).toEqual([
    "Investigation started",
    "Talked to the reporter",
  ]);
});

test("a department is switched in its own list, although an action has the same id", async () => {
  // Asked for in language 7, so `aliasName` is the German label while `name` stays the base name.
  const departments = async () =>
    (await admin.call(root, "loadDepartmentList", { clientId: 11, languageId: 7 })).departments;
  const { id } = named(await departments(), "Administration");
  await admin.call(root, "activateDeactivateDepartmentByID", { active: "N", departmentId: id, clientId: 11 });
  expect(named(await departments(), "Administration")).toMatchObject({
    aliasName: "Verwaltung",
    active: "N",
  });
  // Also fails if no action has this id, in which case the test would prove nothing.
  expect((await actions()).find(({ labelId }) => labelId === id)?.active).toBe("Y");
});

// Uses organisation 12, whose lists the other tests do not need, since nearly everything in them
// is switched off here.
test("of all entries that are deactivated at once, a form keeps what it needs, and an edit does not take it either", async () => {
  const other = await service.as("admin.k");
  const where = { clientId: 12 };
  const { categoryList = [] } = await other.call(root, "loadAdminCategoryList", where);
  const { incidentLocations = [] } = await other.call(root, "loadAdminIncidentLocationList", where);
  const { teacherResponseActions = [] } = await other.call(root, "loadAdminReportsActionsList", where);
  const { departments = [] } = await other.call(root, "loadDepartmentList", where);
  const switchOff = { active: "N" } as const;
  const off = {
    category: (categoryId: number) =>
      other.call(root, "activateDeactivateCategoryByID", { ...switchOff, categoryId }),
    location: (locationId: number) =>
      other.call(root, "activateDeactivateLocationByID", { ...switchOff, locationId }),
    action: (actionId: number) =>
      other.call(root, "activateDeactivateReportActionByID", { ...switchOff, actionId }),
    department: (departmentId: number) =>
      other.call(root, "activateDeactivateDepartmentByID", { ...switchOff, departmentId }),
  };
  // Sends all requests at once, so that each of them could still see the others' entries as
  // active, and returns the refused ones with their ids.
  const refused = async (kind: keyof typeof off, ids: number[]) => {
    const answers = await Promise.all(ids.map(async (id) => ({ id, ...(await off[kind](id)) })));
    return answers.filter(({ responseCode }) => responseCode !== 100);
  };
  const idsOf = (rows: { id: number }[]) => rows.map(({ id }) => id);
  const lastEntry = [{ responseCode: 400, messageKey: "lookup_lastEntry" }];
  // The comparison covers the length of the list: exactly one entry is refused and so stays
  // active.
  expect(await refused("location", idsOf(incidentLocations))).toMatchObject(lastEntry);
  expect(await refused("department", idsOf(departments))).toMatchObject(lastEntry);
  const actionIds = teacherResponseActions.map(({ labelId }) => labelId);
  expect(await refused("action", actionIds)).toMatchObject(lastEntry);

  // Categories are kept for each type, so positive and negative ones are switched off separately.
  const ofType = (type: string) => idsOf(categoryList.filter(({ categoryType }) => categoryType === type));
  const lastCategory = { responseCode: 400, messageKey: "lookup_lastCategory" };
  expect(await refused("category", ofType("Positive"))).toMatchObject([lastCategory]);
  // More than one negative category may be refused, so only the first is looked at. Its id is used
  // for the edits below.
  const [last] = await refused("category", ofType("Negative"));
  expect(last).toMatchObject(lastCategory);
  const edit = (own: object) =>
    other.call(root, "saveOrUpdateCategory", {
      categoryId: last?.id ?? 0,
      categoryText: "",
      clientLabel: "",
      ...by(other, 12),
      ...own,
    });
  // An edit could take the category away just as switching it off would: by changing its type, or
  // by dropping user type 1, which still needs it. Keeping type 1 alone is allowed.
  expect(await edit({ categoryType: "Positive" })).toMatchObject(lastCategory);
  expect(await edit({ gradeIds: "2,3" })).toMatchObject(lastCategory);
  expect((await edit({ gradeIds: "1" })).responseCode).toBe(100);
});

test("another organisation's administrator reaches nothing, whichever client the body names", async () => {
  const other = await service.as("admin.k");
  // The first entry of each list is Norvale's.
  const ids = { categoryId: 1000, locationId: 1000, actionId: 1000, departmentId: 1000 };
  // One body holds the fields of all the endpoints below, so the same call fits each of them.
  const texts = {
    categoryText: "x",
    locationText: "x",
    actionText: "x",
    departmentText: "x",
    clientLabel: "0~1~x",
  };
  const own = { gradeIds: "1", categoryType: "Negative", isClosed: "Y", active: "N" } as const;
  const byId = [
    "loadCategoryClientLabelById",
    "loadIncidentLocationClientLabelById",
    "loadReportActionClientLabelById",
    "loadDepartmentClientLabelById",
    "saveOrUpdateCategory",
    "saveOrUpdateIncidentLocation",
    "saveOrUpdateReportAction",
    "saveOrUpdateDepartment",
    "activateDeactivateCategoryByID",
    "activateDeactivateLocationByID",
    "activateDeactivateReportActionByID",
    "activateDeactivateDepartmentByID",
  ] as const;
  // Client 11 is not this administrator's; client 12 is, but the entries with id 1000 do not
  // belong to it. Both must look as if nothing were there.
  for (const clientId of [11, 12])
    for (const name of byId)
      expect(
        await code(other.call(root, name, { ...ids, ...texts, ...own, ...by(other, clientId) })),
        name,
      ).toBe(404);
  // The lists take no entry id, so only the foreign client can be tried.
  for (const name of [
    "loadAdminCategoryList",
    "loadAdminIncidentLocationList",
    "loadAdminReportsActionsList",
    "loadDepartmentList",
  ] as const)
    expect(await code(other.call(root, name, { clientId: 11 })), name).toBe(404);
  const sequence = { clientLabel: "1000~77~1" };
  for (const clientId of [11, 12])
    expect(await code(other.call(root, "saveOrUpdateReportActionSequence", { ...sequence, clientId }))).toBe(
      404,
    );
  // The manager belongs to organisation 11 but may not administer it, which is answered with 403
  // and not with 404.
  expect(await code(manager.call(root, "loadAdminCategoryList", { clientId: 11 }))).toBe(403);
});
