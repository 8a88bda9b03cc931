/*
 * Tests the configuration endpoints through a running test service, as several people with
 * different rights. Service and admin are made once and shared, and nothing resets the rows
 * between tests, so what one test saves is there for the next. Most checks read the rows before a
 * change, send an edited copy and read them again, which shows both what was saved and what was
 * left alone.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { ConfigurePage, EditedRow } from "../../contract/dashboards";
import { grantAllMenus } from "../testing/people";
import { type Person, startTestService, type TestService } from "../testing/service";

const root = "restConfigureTitleWsUrl";
let service: TestService;
let admin: Person;
beforeAll(async () => {
  service = await startTestService();
  admin = await service.as("admin.k");
});
afterAll(() => service.close());

const page = { clientId: -1, userId: -1, pageName: "Thrumwell", pageConfigTitleId: -1 };
/**
 * A refused request has no configurePage and gives an empty list here, so tests of refusals look
 * at the responseCode instead.
 */
const rowsOf = async (person: Person, projectId = 23) =>
  (await person.call(root, "loadUserConfigPageTitles", { ...page, projectId, projectGroupId: -1 }))
    .configurePage ?? [];
const rowOf = async (person: Person, code: string, projectId = 23) =>
  (await rowsOf(person, projectId)).find(({ titleCode }) => titleCode === code) as ConfigurePage;

/**
 * Builds the row as the form sends it, with every value as text. A null thus becomes the text
 * "null", which the service has to read as not set. The two file fields are blanked so that no
 * upload is sent unless `changes`, which comes last, brings one.
 */
function edited(row: ConfigurePage, changes: Partial<EditedRow> = {}) {
  const texts = Object.fromEntries(Object.entries(row).map(([key, value]) => [key, String(value)]));
  return { ...texts, imageFileName: "", titleFile: "", ...changes } as EditedRow;
}
/**
 * The handler finds rows by their ids and page name and doesn't read projectId, so the fixed 23
 * also serves rows of project 25.
 */
const update = (person: Person, ...pageTitleConfigurationList: EditedRow[]) =>
  person.call(root, "updateConfigPageTitlesList", { ...page, projectId: 23, pageTitleConfigurationList });

test("a group's first read writes the rows of all three pages, also when two read at once", async () => {
  const asked = { ...page, projectId: 24, projectGroupId: 34 };
  // Both requests start before either is awaited, so they meet on the same group. Rows written by
  // both would show as more than 8 below.
  const [names, rows] = await Promise.all([
    admin.call(root, "getDistinctPageNameList", asked),
    rowsOf(admin, 24),
  ]);
  expect(names.distinctPageNameList?.map((one) => one.pageName)).toEqual([
    "CustomerProfile",
    "ReachOut",
    "Thrumwell",
  ]);
  expect(rows.filter((row) => row.fromUserConfig === "Y")).toHaveLength(8);
});

test("another organisation's rows are neither read nor changed, not by the operator either", async () => {
  const operator = await service.as("admin");
  const row = await rowOf(admin, "PCHRT1");
  // Four ways to the same group: by its own project, by pairing it with project 21, by confirming
  // charts, and by sending the id of one of its rows. Each has to answer 404, as if the group
  // didn't exist.
  const answers = [
    await operator.call(root, "loadConfigPageTitles", { ...page, projectId: 23, projectGroupId: 33 }),
    await operator.call(root, "loadUserConfigPageTitles", { ...page, projectId: 21, projectGroupId: 33 }),
    await operator.call(root, "confirmAndInserUserChartDetails", {
      ...page,
      projectId: 23,
      projectGroupId: 33,
    }),
    await update(operator, edited(row, { titleDisplay: "Ours" })),
  ];
  expect(answers.map((answer) => answer.responseCode)).toEqual([404, 404, 404, 404]);
  expect(await rowOf(admin, "PCHRT1")).toEqual(row);
});

test("whoever looks after customers without answering reports reads their headings, and no dashboard", async () => {
  const reporter = await service.as("reporter.k");
  await grantAllMenus(service.db, reporter.userId);
  const asked = { ...page, projectId: 23, projectGroupId: -1 };
  const read = async (pageName: string) =>
    (await reporter.call(root, "loadConfigPageTitles", { ...asked, pageName })).responseCode;
  // Person and endpoint are the same for both reads, so it is the page name that decides between
  // 100 and 403.
  expect([await read("CustomerProfile"), await read("Thrumwell")]).toEqual([100, 403]);
  expect((await reporter.call(root, "loadUserConfigPageTitles", asked)).responseCode).toBe(403);
});

// Each case spoils one chart and names a part of the expected message. 0, 101 and 49 lie just
// outside the limits. "1e2" would pass as 100 if the text were simply turned into a number, and
// "constructor" would be found by a careless lookup in a plain object. In "a.html.exe" the last
// ending has to count.
test.each<[Partial<EditedRow>, string]>([
  [{ procedureName: "categoryByWeek" }, "There is no Procedure Name"],
  [{ graphColor: '{"positive":["#fff"],"negative":["#000"]}#5aaec1,' }, "The colours could not be read"],
  [{ procedureName: "" }, "There is no Procedure Name"],
  [{ showPercent: "0" }, "Width"],
  [{ showPercent: "101" }, "Width"],
  [{ showPercent: "" }, "Width"],
  [{ showHeight: "49" }, "Height"],
  [{ showHeight: "1e2" }, "Height"],
  [{ defaultGraphType: "constructor" }, "graph type"],
  [{ minGraphValue: "9", maxGraphValue: "5" }, "less than"],
  [{ imageFileName: "a.html.exe", titleFile: "PGI+" }, "Only IMAGE or HTML"],
  [{ imageFileName: "a.png", titleFile: "PGI+" }, "Only IMAGE or HTML"],
])("with %j in one row, none is saved", async (changes, reason) => {
  const before = await rowsOf(admin);
  const [first, second] = before.filter((row) => row.chartFlag === "Y") as [ConfigurePage, ConfigurePage];
  // The first edit is valid by itself. That its title is unchanged afterwards shows that one
  // refused row undoes the whole request.
  const answer = await update(admin, edited(first, { titleDisplay: "Changed" }), edited(second, changes));
  expect(answer).toMatchObject({ responseCode: 400, responseMessage: expect.stringContaining(reason) });
  expect(await rowsOf(admin)).toEqual(before);
});

test("a bound of 0 and the text null are stored as not set", async () => {
  const row = await rowOf(admin, "PCHRT3");
  // If 0 were taken as a bound, the minimum of 2.5 would not be less than the maximum, and the
  // save would be refused.
  await update(admin, edited(row, { minGraphValue: "2.5", maxGraphValue: "0", axisXLable: "null" }));
  expect(await rowOf(admin, "PCHRT3")).toMatchObject({
    minGraphValue: "2.500000",
    maxGraphValue: null,
    axisXLable: null,
  });
});

test("a second file of the same name is refused in one group", async () => {
  // Hides the outer `page` within this test and holds just the two file fields.
  const page = { imageFileName: "MY NOTES.HTML", titleFile: "PGI+" };
  expect((await update(admin, edited(await rowOf(admin, "PCHRT4", 25), page))).responseCode).toBe(100);
  // Same name, other content: this is what saveRow refuses. The same content under that name would
  // pass its comparison.
  const namesake = edited(await rowOf(admin, "PCHRT5", 25), { ...page, titleFile: "PGk+" });
  expect((await update(admin, namesake)).responseCode).toBe(400);
});

test("a colleague's changes in several charts are asked about once", async () => {
  const rows = (await rowsOf(admin, 25)).filter((row) => row.chartFlag === "Y").slice(0, 3);
  const typed = (titles: string[]) =>
    titles.map((title, i) => edited(rows[i] as ConfigurePage, { titleDisplay: title }));
  // The rows as they were before the colleague's save, which is what a form opened earlier would
  // send back as loaded.
  const loaded = { pageTitleConfigurationList: rows.map((row) => edited(row)) };
  expect((await update(admin, ...typed(["Noise", "Dust"]))).responseCode).toBe(100);
  // "Heat" and "Cold" meet the changed titles "Noise" and "Dust", while "Gas" goes to a chart that
  // nobody touched.
  const body = { ...page, projectId: 25, loaded, pageTitleConfigurationList: typed(["Heat", "Cold", "Gas"]) };
  const question = await admin.call(root, "updateConfigPageTitlesList", body);
  expect(question.responseMessage).toContain("“Noise, Dust”");
  // The third chart has no conflict, yet it isn't saved either before the question is answered,
  // since all rows share one transaction.
  expect(await rowOf(admin, rows[2]?.titleCode ?? "", 25)).toEqual(rows[2]);
  const answer = await admin.call(root, "updateConfigPageTitlesList", { ...body, overwrites: true });
  expect(answer.responseCode).toBe(100);
});

test("own values are one person's, and what was left alone follows the page", async () => {
  const row = await rowOf(admin, "PCHRT6");
  // The handler reads these lists by position, so each holds one entry for the one chart. The
  // height sent is the page's own, so it is not kept as a personal value.
  const saveOwn = (person: Person, width: string) =>
    person.call(root, "insertUpdateUserConfigPageTitles", {
      ...page,
      projectId: 23,
      titleId: [row.id],
      titleCode: [row.titleCode],
      titleShow: [true],
      titleShowPercent: [width],
      titleShowHeight: [String(row.showHeight)],
      defaultGraphType: ["WORDCLOUD"],
    });
  const confirmed = await admin.call(root, "confirmAndInserUserChartDetails", {
    ...page,
    projectId: 23,
    projectGroupId: -1,
  });
  expect(confirmed.confirmDone).toBe(true);
  expect((await saveOwn(admin, "25")).responseCode).toBe(100);
  expect((await saveOwn(admin, "250")).responseCode).toBe(400);
  expect((await saveOwn(await service.as("admin"), "25")).responseCode).toBe(404);
  // Changes the page's height after the admin saved a width of 25. The admin then sees the new
  // height with the own width, and the manager, who has no own values, sees the page's width with
  // the new height.
  await update(admin, edited(row, { showHeight: "400" }));
  expect(await rowOf(admin, "PCHRT6")).toMatchObject({
    showPercent: "25",
    showHeight: 400,
    defaultGraphType: "WORDCLOUD",
    chartType: "IMAGE",
  });
  expect(await rowOf(await service.as("manager.k"), "PCHRT6")).toEqual({ ...row, showHeight: 400 });
});
