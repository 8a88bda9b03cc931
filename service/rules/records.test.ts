/*
 * Tests rules, models and chat terms through the service's endpoints, with some looks into its
 * database and files. All tests share one service that is started once and never reset, so they
 * run in order and later ones build on the demo's records and on what earlier ones saved. `admin`
 * works for the organisation with the demo data, `other` for a second one. The cases cover refused
 * rules, two people saving the same rule, reach across organisations and projects, test files and
 * the import of words.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { saveConflict } from "../../contract/save-conflict";
import { single } from "../core/database";
import { writeWorkbook } from "../files/spreadsheets";
import { accountMenu } from "../tables/menus";
import { chatCategory, chatSynonym, chatTerm, modelAssignment, rule } from "../tables/rules";
import { type Row, root, ruleEngineOf, saveRule } from "../testing/rules";
import { type Person, startTestService, type TestService } from "../testing/service";
import { withHiddenRow } from "../testing/workbooks";
import { demoRules } from "./shared";

const norvale = { clientId: 11, projectId: 21, userId: 105 };
const kestrin = { clientId: 12, projectId: 23, userId: 118 };
/**
 * Ids of the demo's group and model.
 */
const [group, modelId, chat] = [71, 91, "restOstrelWsUrl"] as const;
/**
 * A row is field id, operator, value, connector and target field. This one is valid, for cases
 * where the fault lies elsewhere.
 */
const churn: Row = [110, ">", "5"];
/**
 * The file name is the path that browsers make up for a chosen file; a later test expects "a.py"
 * to be stored.
 */
const model = {
  modelId,
  managerId: 1,
  managerName: "",
  modelName: "Taken over",
  modelFilePath: "",
  modelFileName: "C:\\fakepath\\a.py",
  srcPath: "",
  targetPath: "",
  lang: "Python",
  active: "Y" as const,
  modelDescription: "x",
};

let service: TestService;
let admin: Person;
let other: Person;
beforeAll(async () => {
  service = await startTestService();
  [admin, other] = [await service.as("admin"), await service.as("admin.k")];
});
afterAll(() => service.close());

describe("saving a rule", () => {
  // The demo uses field 401 with "Payments" and field 501 with "Notes", so 501 is a wrong target
  // field here.
  const payments = { targetDataSource: "Payments" };
  // biome-ignore format: one case a line.
  const faults: [string, Row[], object?][] = [
    ["no such data source", [churn], { dataSource: "constructor" }],
    ["no such target source", [churn], { targetDataSource: "Concerns" }],
    ["Row 2: the data source has no such field", [churn, [203, ">", "1"]]],
    ["Row 1: the target source has no such field", [[107, ">", "", "AND", 501]], payments],
    ["Row 1: there is no such operator", [[110, "> 0 or 1 =", "1"]]],
    ["Row 1: the connector", [[110, ">", "1", "XOR"]]],
    ['Row 1: "contains" cannot be used with Churn Rank', [[110, "contains", "1"]]],
    ['Row 1: "TODAY" cannot be used with City', [[5, "TODAY"]]],
    ["Row 2: Churn Rank needs a number", [churn, [110, ">", "NaN"]]],
    ["Row 1: Churn Rank needs a number", [[110, "in", ";"]]],
    ["Row 1: Date of Birth needs a date", [[4, "in", "01/01/1990;02/30/1990"]]],
    ["Row 1: City cannot be compared with Payment Amount", [[5, "=", "", "AND", 401]], payments],
    ["more target fields than rows without a value", [churn, [107, ">", "5", "AND", 401]], payments],
    ["cannot hold a comma", [[5, "in", "Ashford,Eastwick"]]],
    ["1 to 16 rows", Array(17).fill(churn)],
    ["1 to 16 rows", []],
    ["Weight must be a number", [churn], { score: "heavy" }],
    ["A name needs", [churn], { ruleName: " " }],
  ];
  // Each reason is a part of the message, including the row number where the fault sits in a row.
  // The count before and after shows that a refused rule leaves no record behind.
  test.each(faults)("refuses: %s", async (reason, rows, more) => {
    const before = await service.db.$count(rule);
    const answer = await saveRule(admin, norvale, group, rows, more);
    expect([answer.responseCode, answer.responseMessage]).toEqual([400, expect.stringContaining(reason)]);
    expect(await service.db.$count(rule)).toBe(before);
  });

  test("a second save replaces the rows and keeps the status", async () => {
    // Sixteen rows are the most a rule may have; the cases above refuse 17.
    const { ruleId = 0 } = await saveRule(admin, norvale, group, Array(16).fill(churn));
    // The test counts on this call leaving the rule at "N", although "Y" is sent. The second save
    // must not undo that.
    await admin.call(root, "statusUpdateRule", { ...norvale, ruleId, active: "Y" });
    // Quotes and a backslash must survive storing, and the score goes in as text but comes back as
    // the number 2.5.
    const more = { ...payments, ruleId, ruleName: 'A "b" \\', score: "2.5" };
    await saveRule(
      admin,
      norvale,
      72,
      [
        [5, "=", " Ashford", "OR"],
        [107, ">", "", "AND", 401],
      ],
      more,
    );
    // toMatchObject also compares the length of arrays, so none of the 16 earlier rows may be
    // left. The blank in " Ashford" is kept in storage; valuesOf trims it when the rule is run.
    expect((await admin.call(root, "loadRuleDetails", { ...norvale, ruleId })).loadRuleDetails).toMatchObject(
      [
        {
          ruleName: 'A "b" \\',
          fieldId: 5,
          criteriaValue: " Ashford",
          andOrOperator: "OR",
          targetFieldNames: "",
        },
        { fieldId: 107, criteriaOperator: ">", targetFieldNames: "401" },
      ],
    );
    // Relies on the list ending with the rule that was added last.
    const { savedRules } = await admin.call(root, "loadSavedRules", { ...norvale, excludeRuleFlag: "-1" });
    expect(savedRules?.at(-1)).toMatchObject({ ruleId, active: "N", score: 2.5, ruleGroupName: "Billing" });
  });
});

const inAshford: Row = [5, "=", "Ashford"];
/**
 * Its presence also marks the rule as one on "Members" in the test below, where the others are on
 * "Customers".
 */
const named: Row = [1, "=", "Mara"];
// In the first case one person changes the source while the colleague adds a row. In the second,
// each deletes the row that the other keeps, so a merge would leave nothing.
test.each([
  { name: "another source beside an added row", loaded: [churn], theirs: [churn, inAshford], own: [named] },
  { name: "each of two rows deleted", loaded: [churn, inAshford], theirs: [inAshford], own: [churn] },
])("rows that do not fit to a colleague's are told, and then replace them: $name", async (rows) => {
  const { ruleId = 0 } = await saveRule(admin, norvale, group, rows.loaded);
  const ruleEngine = (of: Row[]) =>
    ruleEngineOf(norvale, group, of, { ruleId, dataSource: of.includes(named) ? "Members" : "Customers" });
  // `loaded` is the rule as it was before either change, which lets the service notice that the
  // stored one has moved on since.
  const change = (to: Row[], overwrites?: boolean) =>
    admin.call(root, "saveRuleType", {
      ...norvale,
      ruleEngine: ruleEngine(to),
      loaded: { ruleEngine: ruleEngine(rows.loaded) },
      overwrites,
    });
  await change(rows.theirs);
  // The same change is sent twice: first it is answered with the conflict and then, with
  // `overwrites`, it goes through.
  expect((await change(rows.own)).responseCode).toBe(saveConflict);
  expect((await change(rows.own, true)).responseCode).toBe(100);
  // Read from the table itself, to show that the rows were replaced and not mixed with the
  // colleague's.
  const [stored] = await service.db.select().from(rule).where(eq(rule.id, ruleId));
  expect(stored?.criteria.map(({ fieldId }) => fieldId)).toEqual(rows.own.map(([fieldId]) => fieldId));
});

test("another organisation, and a person of another project, reach no record", async () => {
  const { db } = service;
  // The first record of each table, made by the demo and so belonging to the first organisation.
  const [[synonym], [term], [category], [assignment]] = [
    await db.select().from(chatSynonym),
    await db.select().from(chatTerm),
    await db.select().from(chatCategory),
    await db.select().from(modelAssignment).orderBy(modelAssignment.id),
  ];
  const ruleId = demoRules.aboutToLeave;
  // One body for all the endpoints below: it holds each id under the various names they read it
  // by, and otherwise valid values, so that a refusal comes from the reach and not from a missing
  // field.
  const record = {
    ruleId,
    id: ruleId,
    ruleIds: String(ruleId),
    ruleGroupId: group,
    modelId,
    modelDetailId: assignment?.id,
    categoryId: category?.id,
    subjectActionId: term?.id,
    synonymId: synonym?.id,
    active: "Y",
    status: "Y",
    activeStatus: "Y",
    activeStatusValue: "N",
    flag: "Subject",
    isSubject: "1",
    parentSynonym: "1",
    categoryName: "x",
    subjectActionName: "x",
    synonymName: "x",
    resultOutputColumns: "",
    dataSource: "Customers,-1",
    fileName: "x.csv",
    byteData: "eA==",
  };
  // Endpoint names separated by blanks, grouped by the address they are called at.
  const ofProject = {
    [root]:
      "statusUpdateRule loadRuleDetails loadRuleDataExportDetails downloadRuleReport saveRuleGroup activateInactivateRuleGroup saveModelDetail statusUpdateModelDetail",
    [chat]:
      "saveOrUpdateCategory inActivateCategory loadSubjectAction saveOrUpdateSubjectAction inActivateSubjectAction loadSynonyms saveOrUpdateSynonyms inActivateSynonym",
  };
  // Calls each endpoint with the foreign ids while claiming `place` as client and project. The
  // expected answer is 404, the same as for a record that does not exist.
  const assertRefused = async (who: Person, place: typeof norvale, endpoints: Record<string, string>) => {
    const ruleGroup = { ...place, ruleGroupId: group, ruleGroupName: "x", active: "Y" };
    const body = { ...place, ...record, ruleGroup, model: { ...model, ...place } };
    for (const [at, names] of Object.entries(endpoints))
      for (const name of names.split(" ")) {
        const answer = await who.call(at as typeof root, name as "loadFields", body);
        // The name is compared along with the code, so a failure tells which endpoint it was.
        expect([name, answer.responseCode]).toEqual([name, 404]);
      }
  };
  // First with the caller's own project and foreign ids, then with the foreign project claimed as
  // well.
  await assertRefused(other, kestrin, ofProject);
  await assertRefused(other, norvale, ofProject);
  // Models belong to a client and not to a project, so these three are tried with the other
  // organisation alone.
  await assertRefused(other, kestrin, { [root]: "saveOrUpdate activeDeactive uploadModelRelatedFiles" });

  const harbour = await service.as("aisha");
  const menus = [560, 561, 563, 565, 566];
  // The menus are granted so that a missing grant cannot be what refuses the calls below.
  await db
    .insert(accountMenu)
    .values(menus.map((menuId) => ({ accountId: harbour.userId, menuId, granted: true })));
  await assertRefused(harbour, { ...norvale, projectId: 22 }, ofProject);
  await assertRefused(harbour, norvale, ofProject);

  // Id 0 asks for a new group. Its name also exists in the demo's project, which must not get in
  // the way.
  const own = { ...kestrin, ruleGroupId: 0, ruleGroupName: "Retention", active: "Y" as const };
  await other.call(root, "saveRuleGroup", { ruleGroup: own });
  const { ruleGroups = [] } = await other.call(root, "loadRuleGroup", { ...kestrin, activeStatus: -1 });
  expect(ruleGroups.map(({ ruleGroupName }) => ruleGroupName)).toEqual(["General", "Retention"]);
  // A rule cannot be put into a foreign group, nor can a foreign rule be taken over by saving it
  // into a group of one's own.
  expect((await saveRule(other, kestrin, group, [churn])).responseCode).toBe(404);
  expect(
    (await saveRule(other, kestrin, Number(ruleGroups[1]?.ruleGroupId), [churn], { ruleId })).responseCode,
  ).toBe(404);
  // The operator has no more reach than anybody.
  expect((await admin.call(root, "loadRuleGroup", { ...kestrin, activeStatus: -1 })).responseCode).toBe(404);
  // -1 asks for everything, which must still mean everything within reach: the four lists stay
  // empty although the demo has such records.
  const all = {
    ...kestrin,
    managerId: -1,
    modelDetailId: -1,
    categoryId: -1,
    active: "-1",
    excludeRuleFlag: "-1",
  };
  expect([
    (await other.call(root, "loadSavedRules", all)).savedRules,
    (await other.call(root, "loadManagers", all)).modelLists,
    (await other.call(root, "getModelDetailList", all)).modelDetailsList,
    (await other.call(chat, "loadCategories", all)).categories,
  ]).toEqual([[], [], [], []]);
});

test("a model keeps its latest test file under its id, and is assigned to a project once", async () => {
  const saved = await admin.call(root, "saveOrUpdate", {
    ...norvale,
    model: { ...model, ...norvale, modelId: 0 },
  });
  // updateRecordCount holds the id of the saved model, not a count.
  const own = { ...norvale, modelId: Number(saved.updateRecordCount) };
  const { modelLists } = await admin.call(root, "loadManagers", { ...norvale, managerId: -1 });
  expect(modelLists?.at(-1)).toMatchObject({
    modelId: own.modelId,
    modelFileName: "a.py",
    managerName: "ORVIX",
  });
  // The empty third upload is refused and must leave "second" in place. The name with "../" has no
  // effect on where the file goes, since the path uses the model's id.
  for (const content of ["first", "second", ""])
    await admin.call(root, "uploadModelRelatedFiles", {
      ...own,
      byteData: btoa(content),
      fileName: "../../t.csv",
    });
  expect(readFileSync(join(service.dataDir, "model-tests", String(own.modelId)), "utf8")).toBe("second");
  const assign = async () =>
    (await admin.call(root, "saveModelDetail", { ...own, modelDetailId: 0 })).responseCode;
  // The calls run one after the other, so the first one assigns and the second one meets the
  // duplicate.
  expect([await assign(), await assign()]).toEqual([100, 204]);
});

describe("the import of subjects and actions", () => {
  const upload = (workbook: Buffer) =>
    admin.call("restDtsUtilityWsUrl", "importDataWithDts", {
      ...norvale,
      dtsId: 1,
      importFileData: workbook.toString("base64"),
      fileName: "words.xls",
    });
  // The heading is row 1 of the sheet, so the first row given here is row 2 in the messages.
  const sheet = (...rows: string[][]) =>
    writeWorkbook({ Data: [["Category", "Kind", "Name", "Synonyms"], ...rows] });

  test("the template goes in as it is, and only once", async () => {
    const url = `${service.app.service.config.publicUrl}CVoxtrelApp/datafile/SubjectAction_Template.xls`;
    const template = (await service.app.inject({ url, headers: { cookie: admin.cookie } })).rawPayload;
    expect((await upload(template)).responseMessage).toBe(
      "Added: categories 1, subjects and actions 2, synonyms 4.",
    );
    // The same file again finds all its words present, which is a normal answer and not a fault.
    expect((await upload(template)).responseMessage).toMatch(/^Nothing was added/);
    // Without the cookie, the template cannot be fetched.
    expect((await service.app.inject({ url })).statusCode).toBe(404);
  });

  test("it adds to what exists in another letter case, and nothing where a row is bad", async () => {
    // The demo already has the subject "Bill" with "invoice", so the first row adds just
    // "account", once, although it is named twice and behind two kinds of separator. "Bill" as an
    // action is new. That makes one action and one synonym.
    const good = [
      ["BILLING", "subject", "bill", "Invoice; account、account"],
      ["billing", "Action", "Bill", ""],
    ];
    // One bad row holds back the good ones too; the import after it still counts them as new.
    const refused = await upload(await sheet(...good, ["Billing", "Verb", "Ask", ""]));
    expect(refused.responseMessage).toMatch(/^Row 4: "Kind"/);
    // A hidden row is left out and reported, while the rows that are shown go in.
    const hidden = withHiddenRow(await sheet(...good, ["Secret", "Subject", "Old", ""]), 4);
    expect((await upload(hidden)).responseMessage).toBe(
      "Added: categories 0, subjects and actions 1, synonyms 1.\nRow 4: Hidden in the workbook, for example by a filter. Only rows that are shown go in.",
    );
    const nothingShown = withHiddenRow(await sheet(["Secret", "Subject", "Old", ""]), 2);
    expect((await upload(nothingShown)).responseMessage).toMatch(/^Nothing was imported\.\nRow 2: Hidden/);
    const { categories } = await admin.call(chat, "loadCategories", { ...norvale, categoryId: -1 });
    const categoryId = Number(categories?.[0]?.id);
    const { subjectActions } = await admin.call(chat, "loadSubjectAction", {
      ...norvale,
      categoryId,
      flag: "Subject",
    });
    // The existing spelling "Bill" stays, and the new synonym is added after the old ones.
    expect(subjectActions?.[0]).toMatchObject({
      subjectActionName: "Bill",
      synonyms: ["invoice", "statement", "account"],
    });
  });

  test("an organisation has so many words, and a file that goes in again needs no room", async () => {
    const words = (count: number, name = "word") =>
      Array.from({ length: count }, (_, n) => `${name} ${n}`).join(";");
    // Nine subjects with 999 synonyms each make 8,991 synonyms, or 9,000 words with the subjects.
    const rows = Array.from({ length: 9 }, (_, n) => ["Long", "Subject", `Subject ${n}`, words(999)]);
    const [long, further] = [await sheet(...rows), await sheet(["Long", "Action", "Go", words(999)])];
    expect((await upload(long)).responseMessage).toMatch(/synonyms 8991\.$/);
    // Counted as new, the same 9,000 words would pass the limit of 10,000, so words that exist
    // must not be counted twice.
    expect((await upload(long)).responseMessage).toMatch(/^Nothing was added/);
    const tooMany = { responseCode: 400, responseMessage: expect.stringContaining("10000 subjects") };
    // One action and 999 synonyms would reach 10,000 by themselves, and the demo's words come on
    // top.
    expect(await upload(further)).toMatchObject(tooMany);
    // A cell of nothing but separators gets the same refusal.
    expect(await upload(await sheet(["Long", "Action", "Go", ";".repeat(10_000)]))).toMatchObject(tooMany);
    // Subjects, actions and synonyms share one limit, so both tables are subtracted.
    const room = 10_000 - (await service.db.$count(chatTerm)) - (await service.db.$count(chatSynonym));
    // "Subject 0" exists already and takes no room, so the new synonyms fill the space to the last
    // word.
    const rest = await sheet(["Long", "Subject", "Subject 0", words(room, "more")]);
    expect((await upload(rest)).responseMessage).toMatch(`synonyms ${room}.`);
    const { id: subjectActionId } = single(await service.db.select().from(chatTerm).limit(1));
    const synonym = {
      ...norvale,
      subjectActionId,
      synonymId: 0,
      synonymName: "one more",
      parentSynonym: "0" as const,
    };
    // With no room left, a single synonym added by hand is refused like an import.
    expect(await admin.call(chat, "saveOrUpdateSynonyms", synonym)).toMatchObject(tooMany);
  });
});
