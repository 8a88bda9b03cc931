import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { createOrganisation } from "../../clients/shared";
import { importsFinished } from "../../files/imports";
import { writeTemplate, writeWorkbook } from "../../files/spreadsheets";
import { client, inviteCode, project } from "../../tables/clients";
import { account, accountProject } from "../../tables/people";
import { rateCounter } from "../../tables/rate-limits";
import { openBrowser } from "../../testing/browser";
import { addReporter, chooseByLink } from "../../testing/credentials";
import { administration, anyCriteria, configuration, lastNames, peopleTools } from "../../testing/people";
import { type Person, startTestService, type TestService } from "../../testing/service";
import { type MemberKey, memberSheet } from "./columns";

let service: TestService;
let admin: Person;
const { add, edit, record, stored, mailsTo } = peopleTools(() => service);
beforeAll(async () => {
  service = await startTestService();
  admin = await service.as("admin.k");
});
afterAll(() => service.close());

type Cells = Partial<Record<MemberKey, string>>;
const usual: Cells = {
  firstName: "Ida",
  lastName: "Imported",
  gradeName: "Employee",
  className: "Logistics",
};
const workbookOf = (rows: Cells[]) =>
  writeTemplate(
    memberSheet,
    rows.map((row) => memberSheet.map(({ key }) => row[key] ?? usual[key])),
  );
const bodyOf = (file: Buffer, clientId = -1) => ({
  ...{
    importFileData: file.toString("base64"),
    fileName: "people.xlsx",
    dtsId: 0,
    userId: 0,
    clientId,
    projectId: -1,
  },
  ...{
    emailList: "outcome@example.org",
    languageId: 1,
    uploadType: "BulkUpload",
    clientName: "",
    projectName: null,
  },
});
const upload = async (rows: Cells[], caller = admin, clientId = -1, more = {}) =>
  caller.call(administration, "importBulkUser", { ...bodyOf(await workbookOf(rows), clientId), ...more });
const logOf = async (caller = admin) =>
  (
    await caller.call("restDtsUtilityWsUrl", "importUserDetailsWithLog", {
      userId: 0,
      clientId: -1,
      projectId: -1,
    })
  ).importedData ?? [];

test("good rows go in, bad ones are logged, and the same file again adds nothing", async () => {
  const cases: [Cells, RegExp][] = [
    [
      {
        email: "a@i.example",
        reportToEmail: "B@i.example; manager.k@kestrin.example",
        dob: "02/29/1992",
        empId: "E1",
      },
      /^Added/,
    ],
    [
      {
        email: "b@i.example",
        gradeName: "team lead",
        className: "Logistik",
        schoolName: "kestrin\u00a0night shift",
      },
      /^Added/,
    ],
    [{ email: "reporter.k@kestrin.example", firstName: "Dan", city: "York" }, /^Updated/],
    [{ email: "A@i.example" }, /Row 5: Email stands in an earlier row/],
    [{ email: "reporter@norvale.example" }, /^Added/],
    [{ email: "admin.k@kestrin.example" }, /own record/],
    [{ email: "c@i.example", empId: "e1" }, /Emp ID/],
    [{ email: "d@i.example", className: "Canteen" }, /Department/],
    [{ email: "e@i.example", gradeName: "Administrator" }, /User Type/],
    [{ email: "f@i.example", reportToEmail: "manager@norvale.example" }, /no active team lead/],
    [{ email: "g@i.example", reportToEmail: "e@i.example" }, /no active team lead/],
    [{ email: "h@i.example", gradeName: "Manager", reportToEmail: "j@i.example" }, /circle/],
    [{ email: "j@i.example", gradeName: "Manager", reportToEmail: "h@i.example" }, /circle/],
    [{ email: "k@i.example", dob: "02/30/1990" }, /date of birth/],
    [{ email: "l@i.example", lastName: "" }, /last name/],
  ];
  const rows = cases.map(([cells]) => cells);
  const answer = await upload(rows);
  expect([answer.responseCode, answer.faults?.at(-1)]).toEqual([100, "... and 1 more."]);
  const log = await logOf();
  for (const [{ email }, status] of cases)
    expect(log.find((row) => row.email === email)?.processStatus).toMatch(status);
  expect(log.find((row) => row.email === "a@i.example")?.dob).toBe("Feb 29, 1992");
  expect(await record(admin, "a@i.example")).toMatchObject({
    reportToStr: "Ida Imported, Ines Carvalho",
    dob: "02/29/1992",
  });
  expect((await stored("b@i.example")).account).toMatchObject({
    projectId: 25,
    userTypeId: 2,
    passwordHash: null,
  });
  expect(await record(admin, "reporter.k")).toMatchObject({
    userName: "Dan Imported",
    gender: "M",
    reportToId: "111",
  });
  expect((await mailsTo("outcome@example.org"))[0]?.body).not.toMatch(/@|Ida/);

  await upload(rows);
  const [again, first] =
    (await admin.call(administration, "bulkUploadDetailsInfo", {})).bulkUploadDetails ?? [];
  expect(first).toMatchObject({ totalRecInserted: 3, totalRecImported: 4, totalExceptions: 11 });
  expect(again).toMatchObject({ totalRecInserted: 0, totalRecImported: 4, totalExceptions: 11 });
  expect((await logOf()).filter((row) => row.processStatus === "Unchanged")).toHaveLength(4);
  expect(await mailsTo("a@i.example")).toHaveLength(1);
  expect((await logOf(await service.as("admin"))).map(({ email }) => email)).not.toContain("a@i.example");
});

test("a file is refused whole for its form, or for a company that the caller does not reach", async () => {
  const otherHeadings = await writeWorkbook({ Data: [["Name"], ["x"]] });
  for (const file of [Buffer.from("First Name,Email"), otherHeadings])
    expect((await admin.call(administration, "importBulkUser", bodyOf(file))).responseCode).toBe(1000);
  const rows = (schoolName: string) => [{ email: "m@i.example" }, { email: "n@i.example", schoolName }];
  expect(await upload(rows("Norvale Head Office"))).toMatchObject({
    responseCode: 1001,
    responseMessage: "Norvale Head Office",
  });
  const manager = await service.as("manager.k");
  expect((await upload(rows("KESTRIN Night Shift"), manager)).responseCode).toBe(1001);
  expect(await lastNames(admin, { searchWord: "m@i.example" })).toEqual([]);
  const outOfReach = [{ email: "admin.k@kestrin.example" }, { email: "code.k@kestrin.example" }];
  expect((await upload(outOfReach, manager)).responseCode).toBe(204);
});

test("rows for two companies open both, one row moves and tells the person", async () => {
  const [office, night] = ["KESTRIN Services", "KESTRIN Training Centre"];
  const row = (email: string, schoolName: string, more: Cells = {}) => ({ email, schoolName, ...more });
  const companiesOf = async (login: string) => {
    const { account } = await stored(login);
    const links = await service.db
      .select()
      .from(accountProject)
      .where(eq(accountProject.accountId, account.id));
    return links.map((link) => link.projectId).toSorted();
  };
  const both = [row("two@i.example", office), row("TWO@i.example", night)];
  expect(await upload([...both, row("two@i.example", night, { city: "York" })])).toMatchObject({
    responseCode: 100,
    faults: [expect.stringMatching(/^Row 4: Email stands/)],
    moves: [],
  });
  expect((await logOf()).map((logged) => logged.processStatus?.slice(0, 7))).toEqual([
    "Row 4: ",
    "Added",
    "Updated",
  ]);
  expect(await companiesOf("two@i.example")).toEqual([23, 24]);

  await upload([row("one@i.example", office)]);
  expect(await upload([row("one@i.example", night)])).toMatchObject({
    moves: ["Row 2: Moved to another company."],
  });
  expect(await companiesOf("one@i.example")).toEqual([24]);
  const moved = await service.as("one@i.example");
  const context = { userId: moved.userId, clientId: 12, projectId: 24, languageId: 1, searchText: "-1" };
  const { studentVoxtrelWorklist } = await moved.call(
    "restVoxtrelWorkListWsUrl",
    "loadStudentVoxtrelWorklist",
    context,
  );
  expect(studentVoxtrelWorklist).toMatchObject([
    { ispushnotification: "Y", lastCommentOnStudentInbox: expect.stringContaining(night) },
  ]);

  expect(await upload([row("one@i.example", night), row("one@i.example", office)])).toMatchObject({
    moves: [],
  });
  expect(await companiesOf("one@i.example")).toEqual([23, 24]);
  await upload([row("one@i.example", office)]);
  expect(await companiesOf("one@i.example")).toEqual([23, 24]);
});

test("a mistyped address finds nobody after its correction, or its end would show the first sign-in", async () => {
  const row = { email: "mistyped@i.example", gradeName: "Team Lead", reportToEmail: "nobody@i.example" };
  await add(admin, row.email);
  await edit(admin, row.email, { email: "corrected@i.example" }, 12);
  expect((await upload([row])).faults).toEqual([expect.stringContaining("Report to emailId is no active")]);
});

test("whoever came by the link for stakeholders becomes an employee, also from another company", async () => {
  const joined = { isStakeholder: true };
  const { loginName, emailId: email } = await addReporter(service, joined, { clientId: 12, projectId: 25 });
  const row = { email, schoolName: "KESTRIN Services" };
  const signIn = () => openBrowser(service.app)("authenticate", { loginName, password: "first-secret" });
  expect((await signIn()).responseCode).toBe(100);
  expect(await upload([row], await service.as("manager.k"))).toMatchObject({ responseCode: 100 });
  expect((await stored(loginName)).account).toMatchObject({ isStakeholder: false, projectId: 23 });
  // A stranger may have signed up with the address of somebody who then opened the mailed link.
  expect((await signIn()).responseCode).toBe(297);
  expect((await chooseByLink(service, loginName, email)).password).toBeTruthy();
});

test("but a lead of stakeholders in another company gets no other superior", async () => {
  const joined = { isStakeholder: true };
  const place = { clientId: 12, projectId: 25 };
  const { accountId, emailId: email } = await addReporter(service, joined, place);
  await service.db.update(account).set({ userTypeId: 2 }).where(eq(account.id, accountId));
  const row = { email, gradeName: "Team Lead", reportToEmail: "manager.k@kestrin.example" };
  const { faults } = await upload([row], await service.as("manager.k"));
  expect(faults).toEqual([expect.stringContaining("somebody whom you cannot change")]);
});

test("a team lead who moves to a company without managers is promised no other reader", async () => {
  const { clientId } = (await stored("admin.k")).account;
  await service.db.insert(project).values({ clientId, name: "KESTRIN Quay", timeZone: "UTC" });
  const noticeFor = async (email: string, gradeName: string) => {
    await upload([{ email, gradeName }]);
    await upload([{ email, gradeName, schoolName: "KESTRIN Quay" }]);
    const moved = await service.as(email);
    const context = { userId: moved.userId, clientId, projectId: -1, languageId: 1, searchText: "-1" };
    const answer = await moved.call("restVoxtrelWorkListWsUrl", "loadStudentVoxtrelWorklist", context);
    return answer.studentVoxtrelWorklist?.[0]?.lastCommentOnStudentInbox;
  };
  expect(await noticeFor("lead@i.example", "Team Lead")).toContain("which has no managers yet");
  expect(await noticeFor("crew@i.example", "Employee")).toContain("Its managers read");
  // Leads of stakeholders read praise alone.
  await service.db.update(account).set({ isStakeholder: true }).where(eq(account.emailId, "lead@i.example"));
  expect(await noticeFor("deck@i.example", "Employee")).toContain("which has no managers yet");
});

test("a department goes by the name that it has now, though another one had it first", async () => {
  const { clientId, id: userId } = (await stored("admin.k")).account;
  const saveDepartment = (departmentId: number, name: string, german = name) =>
    admin.call("restVoxtrelWsUrl", "saveOrUpdateDepartment", {
      ...{ userId, clientId, projectId: -1, departmentId },
      departmentText: name,
      clientLabel: `0~1~${name}|0~7~${german}`,
    });
  await saveDepartment(0, "Yard");
  await saveDepartment(0, "Stores");
  const { departments = [] } = await admin.call("restVoxtrelWsUrl", "loadDepartmentList", { clientId });
  const idOf = (name: string) => departments.find((entry) => entry.name === name)?.id ?? 0;
  await saveDepartment(idOf("Stores"), "Depot", "Stores");
  await saveDepartment(idOf("Yard"), "Stores", "Lager");
  await upload([
    { email: "now@i.example", className: "Stores" },
    { email: "before@i.example", className: "Yard" },
  ]);
  for (const email of ["now@i.example", "before@i.example"])
    expect((await record(admin, email))?.className).toBe("Stores");
});

test("a superior may stand several batches further down, and a stored circle is seen", async () => {
  const staff = Array.from({ length: 600 }, (_, i) => ({
    email: `new${i}@i.example`,
    reportToEmail: "boss@i.example",
  }));
  const boss = { email: "boss@i.example", gradeName: "Manager", reportToEmail: "manager.k@kestrin.example" };
  expect(
    (await admin.call(administration, "sftpBulkUpload", bodyOf(await workbookOf([...staff, boss]))))
      .responseCode,
  ).toBe(100);
  await importsFinished();
  expect((await logOf()).filter((row) => row.processStatus === "Added")).toHaveLength(601);
  expect((await stored("boss@i.example")).account.isAdmin).toBe(false);
  const answer = await upload([
    { email: "manager.k@kestrin.example", gradeName: "Manager", reportToEmail: "boss@i.example" },
  ]);
  expect(answer.faults).toEqual(["Row 2: Report to emailId leads in a circle."]);
});

test("an import promotes nobody who merely claims the address, and adds its owner", async () => {
  const place = { clientId: 12, projectId: (await stored("admin.k")).account.projectId };
  const code = { code: "SQUATTER", userTypeCode: "ST", maxUses: 9, expiresOn: "2999-01-01" } as const;
  await service.db.insert(inviteCode).values({ ...code, projectId: place.projectId });
  await openBrowser(service.app)("changePasswordExcludeQuestion", {
    ...{
      inviteCode: code.code,
      loginName: "squatter",
      email: "ceo@i.example",
      firstName: "Sam",
      gender: "M",
    },
    ...{ newPassword: "squatter", confirmPassword: "squatter" },
  });
  // Has moved to another address, and the old one may be somebody else's now.
  const old = { loginName: "cfo@i.example", emailId: "cfo@i.example" };
  const { accountId } = await addReporter(service, old, place);
  const moved = { emailId: "moved@i.example", provedEmail: "moved@i.example" };
  await service.db.update(account).set(moved).where(eq(account.id, accountId));
  await add(admin, "coo@i.example");

  const managers = ["ceo", "cfo", "coo"].map((name) => ({
    email: `${name}@i.example`,
    gradeName: "Manager",
  }));
  expect((await upload(managers)).faults).toEqual([expect.stringMatching("^Row 3: .*not proved")]);
  expect((await stored("squatter")).account.userTypeId).toBe(1);
  expect((await stored("ceo@i.example")).account.userTypeId).toBe(3);

  const notProved = { responseCode: 400, responseMessage: expect.stringContaining("not proved") };
  const form = { lastName: "Squatter", classId: (await record(admin, "coo@i.example"))?.classId ?? "" };
  expect(await edit(admin, "squatter", { ...form, grade: 3 })).toMatchObject(notProved);
  expect(await edit(admin, "squatter", { ...form, isAdmin: true })).toMatchObject(notProved);
  expect((await edit(admin, "squatter", form)).responseCode).toBe(100);
});

test("a responder does not come to report to somebody who only claims the superior's address", async () => {
  const { accountId } = await addReporter(
    service,
    { emailId: "chief@i.example", provedEmail: null },
    { clientId: 12, projectId: 23 },
  );
  await service.db.update(account).set({ userTypeId: 2 }).where(eq(account.id, accountId));
  const { faults } = await upload([
    { email: "foreman@i.example", gradeName: "Team Lead", reportToEmail: "chief@i.example" },
    { email: "hand@i.example", reportToEmail: "chief@i.example" },
  ]);
  expect(faults).toEqual([expect.stringMatching(/^Row 2: .*not proved/)]);
});

test("the first manager whom the operator imports becomes the client's administrator", async () => {
  await createOrganisation(service.db, { name: "Fresh", code: "FRESH" }, { name: "Fresh Yard" });
  const operator = await service.as("admin");
  const staff = (schoolName: string) => ({ email: "staff@fresh.example", schoolName });
  expect((await upload([staff("Fresh Yard")])).responseCode).toBe(1001);
  expect((await upload([staff("KESTRIN Night Shift")], operator, 11)).responseCode).toBe(1001);
  const managers = ["one@fresh.example", "two@fresh.example"].map((email) => ({
    email,
    gradeName: "Manager",
  }));
  await upload([staff("fresh yard"), ...managers], operator, 11);
  const flags = [];
  for (const name of ["staff", "one", "two"])
    flags.push((await stored(`${name}@fresh.example`)).account.isAdmin);
  expect(flags).toEqual([false, true, false]);
  expect(await logOf(await service.as("one@fresh.example"))).toHaveLength(3);
});

test("an organisation that is not released adds few strangers a day, and is told so", async () => {
  await service.db.delete(rateCounter);
  const isReleased = (is: boolean) =>
    service.db.update(client).set({ isReleased: is }).where(eq(client.id, 12));
  await isReleased(false);
  const addresses = Array.from({ length: 49 }, (_, i) => ({ email: `s${i}@i.example` }));
  expect((await upload(addresses)).responseCode).toBe(400);
  const own = { emailList: "admin.k@kestrin.example" };
  await service.db
    .update(account)
    .set({ provedEmail: own.emailList })
    .where(eq(account.loginName, "admin.k"));
  expect((await upload(addresses, admin, -1, own)).faults).toEqual([]);
  const rows = [{ email: "x@i.example" }, { email: "y@i.example" }, { email: "a@i.example", city: "Ely" }];

  expect((await upload(rows, admin, -1, own)).faults).toEqual([
    expect.stringMatching("^Row 3: A new organisation may add few people a day"),
  ]);
  expect((await record(admin, "a@i.example"))?.city).toBe("Ely");
  const refused = [
    await admin.call(configuration, "getPoisSendCreditionals", anyCriteria),
    await add(admin, "y@i.example"),
    await edit(admin, "x@i.example", { email: "z@i.example" }),
  ];
  expect(refused.map(({ responseCode }) => responseCode)).toEqual([429, 429, 429]);
  expect(await mailsTo("y@i.example")).toEqual([]);
  expect(await mailsTo(own.emailList)).toHaveLength(2);
  await isReleased(true);
  expect((await add(admin, "y@i.example")).responseCode).toBe(100);
});
