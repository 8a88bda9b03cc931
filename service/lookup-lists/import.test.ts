/*
 * Sends workbooks to a started test service and reads back the answer, the import history, the
 * outbox and the lists. The one service is shared by the tests and not emptied between them, so
 * their order matters: `slice(8)`, `slice(6)`, `at(-1)` and the count of 1206 build on the entries
 * that were there before. Files of up to 500 rows are finished when the answer comes; the larger
 * one has to be waited for with `importsFinished`.
 */
import { readFileSync } from "node:fs";
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { importHistory, importsFinished } from "../files/imports";
import { writeWorkbook } from "../files/spreadsheets";
import { outbox } from "../tables/outbox";
import { type Person, startTestService, type TestService } from "../testing/service";
import { withHiddenRow } from "../testing/workbooks";

const root = "restVoxtrelWsUrl";
let service: TestService;
let admin: Person;
beforeAll(async () => {
  service = await startTestService();
  admin = await service.as("admin");
});
afterAll(() => service.close());

/**
 * `who = admin` is evaluated at each call, so it finds the person that `beforeAll` has set.
 */
const sent = (file: Buffer, who = admin, clientId = 11) => ({
  importFileData: file.toString("base64"),
  fileName: "list.xlsx",
  userId: who.userId,
  projectId: -1,
  clientId,
  languageId: 1,
});
const lastJob = async (clientId = 11) => (await importHistory(service.db, clientId))[0];

// Both files are the category template, filled in and saved by LibreOffice.
test.each([
  ["xlsx", "admin", 11],
  ["xls", "admin.k", 12],
])(
  "the good rows of an %s workbook go in once, and the bad ones are mailed by number",
  async (ending, login, clientId) => {
    const who = await service.as(login);
    const file = readFileSync(new URL(`workbooks/categories.${ending}`, import.meta.url));
    // An address of its own for each run lets the query below find that run's mail.
    const emailList = `${ending}@example.org`;
    const body = { ...sent(file, who, clientId), dtsId: "0", emailList, uploadType: "BulkUpload" };
    expect((await who.call("restDtsUtilityWsUrl", "categoryBulkUpload", body)).responseCode).toBe(100);
    const [mail] = await service.db.select().from(outbox).where(eq(outbox.recipient, emailList));
    expect(mail?.body).toMatch(
      /Added: 3.*Already there: 2.*Row 5: “Name”.*Row 7: “Category Type”.*Row 8: “User Types”/s,
    );

    // The same file again: the 3 added rows and the 2 known ones make 5 unchanged, and the 3 bad
    // rows are rejected once more.
    await who.call("restDtsUtilityWsUrl", "categoryBulkUpload", body);
    expect(await lastJob(clientId)).toMatchObject({ state: "done", inserted: 0, unchanged: 5, rejected: 3 });
    const { categoryList = [] } = await who.call(root, "loadAdminCategoryList", { clientId, languageId: 7 });
    expect(categoryList.slice(8)).toMatchObject([
      { name: "Noise & dust", aliasName: "Lärm & Staub", categoryType: "Negative", gradeIds: "1,2,3" },
      { aliasName: "Good leadership", categoryType: "Positive", gradeIds: "2,3" },
      { aliasName: "2024" },
    ]);
  },
);

test("actions take their close flag from the sheet, and never the name of the inbox's question", async () => {
  // `Phoned` has no flag and counts as not closing. `teacherrequest` is refused as reserved
  // despite its small letters, and `maybe` is neither yes nor no: 2 in, 2 rejected.
  const Data = [["Name", "Closes"], ["Settled", "Yes"], ["Phoned"], ["teacherrequest"], ["Unsure", "maybe"]];
  await admin.call(root, "reportActionBulkUpload", sent(await writeWorkbook({ Data })));
  expect(await lastJob()).toMatchObject({ inserted: 2, rejected: 2 });
  const { teacherResponseActions = [] } = await admin.call(root, "loadAdminReportsActionsList", {
    clientId: 11,
  });
  expect(teacherResponseActions.slice(6)).toMatchObject([
    { name: "Settled", isClosed: "Y" },
    { name: "Phoned", isClosed: "N" },
  ]);
});

test("a hidden row stays out of a list, and is told by its number", async () => {
  const emailId = "hidden@example.org";
  // Rows count from the heading as 1, so 2 hides `Old trade`.
  const file = withHiddenRow(await writeWorkbook({ Data: [["Name"], ["Old trade"], ["New trade"]] }), 2);
  await admin.call(root, "departmentBulkUpload", { ...sent(file), emailId });
  expect(await lastJob()).toMatchObject({ inserted: 1, rejected: 1 });
  const [mail] = await service.db.select().from(outbox).where(eq(outbox.recipient, emailId));
  expect(mail?.body).toContain("Row 2: Hidden in the workbook");
});

test("user types are found in any language and in letters of another width", async () => {
  // The cell mixes full-width Latin letters, an ideographic comma and half-width katakana for
  // Manager; the ids 2 and 3 below show that both names were found.
  const Data = [
    ["Name", "User Types"],
    ["Wide", "Ｔｅａｍ Ｌｅａｄ、ﾏﾈｰｼﾞｬｰ"],
  ];
  await admin.call(root, "categoryBulkUpload", sent(await writeWorkbook({ Data })));
  const { categoryList = [] } = await admin.call(root, "loadAdminCategoryList", { clientId: 11 });
  expect(categoryList.at(-1)).toMatchObject({ name: "Wide", gradeIds: "2,3" });
});

test("in stakeholder mode only positive categories come in", async () => {
  // `Kindness` has no type and gets Positive here, while an ordinary upload would make it
  // Negative.
  const file = await writeWorkbook({
    Data: [["Name", "Category Type"], ["Kindness"], ["Rudeness", "Negative"]],
  });
  await admin.call(root, "categoryBulkUpload", { ...sent(file), reqstackHolderFlag: "true" });
  const { categoryList = [] } = await admin.call(root, "loadAdminCategoryList", { clientId: 11 });
  expect(categoryList.at(-1)).toMatchObject({ name: "Kindness", categoryType: "Positive" });
});

test("a large file goes in in the background, also when it is sent twice at once", async () => {
  const Data = [["Name"], ...Array.from({ length: 1200 }, (_, i) => [`Room ${i}`])];
  const body = sent(await writeWorkbook({ Data }));
  // Both uploads carry the same 1200 names. `storeRows` takes the lock before it reads the names,
  // so neither adds what the other has stored: 6 earlier entries and 1200 new ones make 1206, not
  // 2406.
  await Promise.all([
    admin.call(root, "locationBulkUpload", body),
    admin.call(root, "locationBulkUpload", body),
  ]);
  await importsFinished();
  const { incidentLocations } = await admin.call(root, "loadAdminIncidentLocationList", { clientId: 11 });
  expect(incidentLocations).toHaveLength(1206);
});

test("what is no workbook of ours, or is meant for another client, is refused and leaves no job", async () => {
  const before = await lastJob();
  const upload = async (file: Buffer, clientId?: number) =>
    (await admin.call(root, "departmentBulkUpload", sent(file, admin, clientId))).responseCode;
  // Plain bytes, a sheet without the required Name heading and a claim to another client each fail
  // before `startImport`, so the newest job stays the same.
  expect(await upload(Buffer.from("Name\nSales"))).toBe(400);
  expect(await upload(await writeWorkbook({ Data: [["Title"], ["Sales"]] }))).toBe(400);
  expect(await upload(await writeWorkbook({ Data: [["Name"], ["Sales"]] }), 12)).toBe(404);
  expect(await lastJob()).toEqual(before);
});

test("a small file of which nothing could be stored is refused", async () => {
  // The only row is bad, so nothing is stored and the answer itself names the row.
  const file = await writeWorkbook({
    Data: [
      ["Name", "Closes"],
      ["Unsure", "maybe"],
    ],
  });
  expect(await admin.call(root, "reportActionBulkUpload", sent(file))).toMatchObject({
    responseCode: 204,
    responseMessage: expect.stringContaining("Row 2: “Closes”"),
  });
});

test("a template is handed out by its name alone, as content and at an address", async () => {
  const template = (dtsTemplateName: string) =>
    admin.call("restDtsUtilityWsUrl", "downloadTemplate", {
      dtsTemplateName,
      clientId: 11,
      userId: admin.userId,
    });
  const { fileContent, fileUrl = "" } = await template("Report_Action.xlsx");
  const file = await service.app.inject({
    url: new URL(fileUrl).pathname,
    headers: { cookie: admin.cookie },
  });
  expect(file.rawPayload.toString("base64")).toBe(fileContent);
  // The first name would climb out of a folder if it were used as a path; the second is a property
  // that plain objects inherit, so a bare lookup in `templates` would find something.
  for (const name of ["../package.json", "constructor"])
    expect((await template(name)).responseCode).toBe(404);
});
