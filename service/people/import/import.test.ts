/*
 * Checks the bulk import of people end to end: typed rows become a workbook, the workbook goes
 * base64-encoded through the import call, and the effects are read back from the answer, the
 * import log, the stored accounts and the mails. Some tests go below that call and use the
 * reading, planning and storing steps directly. One service and its database serve the whole run,
 * so accounts, companies and settings that a test leaves behind are seen by later ones. Tests
 * therefore use mostly their own addresses, and those that switch a shared setting put it back.
 */
import { eq, like, sql, TransactionRollbackError } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { createOrganisation } from "../../clients/shared";
import type { Db } from "../../core/database";
import { admit } from "../../credentials/admission";
import { importsFinished } from "../../files/imports";
import { readSpreadsheet, writeTemplate, writeWorkbook } from "../../files/spreadsheets";
import { languages, shippedLabels } from "../../reference/languages";
import type { Caller } from "../../requests/caller";
import { client, inviteCode, project } from "../../tables/clients";
import { importRow } from "../../tables/files";
import { department } from "../../tables/lookup-lists";
import { account, accountProject } from "../../tables/people";
import { openBrowser } from "../../testing/browser";
import { addReporter } from "../../testing/credentials";
import {
  administration,
  anyCriteria,
  configuration,
  grantAllMenus,
  lastNames,
  pagesOf,
  peopleTools,
} from "../../testing/people";
import { type Person, startTestService, type TestService } from "../../testing/service";
import { withHiddenRow } from "../../testing/workbooks";
import { readRows } from "./cells";
import { type MemberKey, memberSheet } from "./columns";
import { planImport } from "./plan";
import { storeRows } from "./store";

let service: TestService;
let admin: Person;
/**
 * The tools get a function instead of the service itself, because the variable is still unset when
 * this line runs; beforeAll fills it later.
 */
const { add, edit, record, stored, mailsTo } = peopleTools(() => service);
beforeAll(async () => {
  service = await startTestService();
  admin = await service.as("admin.k");
});
afterAll(() => service.close());

type Cells = Partial<Record<MemberKey, string>>;
/**
 * Defaults for cells that a row leaves out. They are applied with ??, so a missing key takes the
 * default, while an explicit empty string stays empty; the tests of blank company names depend on
 * that difference. Email has no default.
 */
const usual: Cells = {
  firstName: "Ida",
  lastName: "Imported",
  gradeName: "Employee",
  className: "Logistics",
  schoolName: "KESTRIN Services",
};
/**
 * Lays the cells out in the order of memberSheet. The heading takes row 1 of the sheet, so the row
 * at index 0 is "Row 2" in the messages that the tests expect.
 */
const workbookOf = (rows: Cells[]) =>
  writeTemplate(
    memberSheet,
    rows.map((row) => memberSheet.map(({ key }) => row[key] ?? usual[key])),
  );
const bodyOf = (file: Buffer, clientId = -1) => ({
  importFileData: file.toString("base64"),
  fileName: "people.xlsx",
  dtsId: 0,
  userId: 0,
  clientId,
  projectId: -1,
  emailList: "outcome@example.org",
  languageId: 1,
  uploadType: "BulkUpload",
  clientName: "",
  projectName: null,
});
/**
 * What is passed in more is spread last and so overrides any field of the body, such as the
 * projectId of the page from which the list is sent.
 */
const upload = async (rows: Cells[], caller = admin, clientId = -1, more = {}) =>
  caller.call(administration, "importBulkUser", { ...bodyOf(await workbookOf(rows), clientId), ...more });
/**
 * Writes the first sign-in straight to the database. The tests call it where the import treats
 * people who have already come in differently from those who have only been invited.
 */
const comeIn = (emailId: string) =>
  service.db.update(account).set({ firstSignInAt: new Date() }).where(eq(account.emailId, emailId));
/**
 * Gives the ids of the companies open to an account. toSorted without a comparator compares as
 * text, which equals numeric order for the two-digit ids expected here.
 */
const companiesOf = async (login: string) => {
  const { account } = await stored(login);
  const links = await service.db
    .select()
    .from(accountProject)
    .where(eq(accountProject.accountId, account.id));
  return links.map((link) => link.projectId).toSorted();
};
/**
 * Reads the log of the latest import that this caller may see. A response without importedData
 * counts as an empty log, so comparisons before and after an import work even for a caller who has
 * none.
 */
const logOf = async (caller = admin) =>
  (
    await caller.call("restDtsUtilityWsUrl", "importUserDetailsWithLog", {
      userId: 0,
      clientId: -1,
      projectId: -1,
    })
  ).importedData ?? [];

test("good rows go in, bad ones are logged, and the same file again adds nothing", async () => {
  // Each case pairs a row with the status expected for it in the log. The order matters: the
  // address in other capitals is at index 3, hence "Row 5", and two rows name superiors who stand
  // further down. Of the 15 rows, 9 are added, 1 is updated, 1 stays unchanged and 4 are refused,
  // which gives the totals checked below.
  const cases: [Cells, RegExp][] = [
    [
      {
        email: "a@i.example",
        reportToEmail: "\u200bB@i.example; manager.k@kestrin.example",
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
    [
      { email: "reporter.k@kestrin.example", firstName: "Daniel", lastName: "Weiss", city: "York" },
      /^Updated/,
    ],
    [{ email: "A@i.example" }, /Row 5: Email stands in an earlier row/],
    [{ email: "reporter@norvale.example" }, /^Added/],
    [
      { email: "admin.k@kestrin.example", firstName: "Oskar", lastName: "Lund", city: "York" },
      /^Unchanged. Your own record/,
    ],
    [{ email: "c@i.example", empId: "e1" }, /Emp ID/],
    [{ email: "d.example", className: "Canteen", lastName: "" }, /last name.*Email.*Department/],
    [{ email: "e@i.example", gradeName: "Administrator" }, /User Type/],
    [
      { email: "f@i.example", reportToEmail: "manager@norvale.example" },
      /^Added. Left out, as not valid here: Report to emailId.$/,
    ],
    [
      { email: "g@i.example", reportToEmail: "b@i.example,e@i.example" },
      /^Added. Left out, as not valid here: Report to emailId.$/,
    ],
    [
      { email: "title@i.example", reportToEmail: "Carvalho, manager.k" },
      /^Added. Left out, as not valid here: Report to emailId.$/,
    ],
    [{ email: "h@i.example", gradeName: "Manager", reportToEmail: "j@i.example" }, /^Added$/],
    [
      { email: "j@i.example", gradeName: "Manager", reportToEmail: "h@i.example" },
      /^Added. Left out, as not valid here: Report to emailId.$/,
    ],
    [
      {
        email: "k@i.example",
        dob: "02/30/1990",
        cellPhone: "n/a",
        gender: "-",
        empId: "#7",
        userType: "pupil",
        address1: "x".repeat(300),
      },
      /^Added. Left out, as not valid here: Emp ID, Gender, Cell Phone, Login Type, DOB, Address.$/,
    ],
  ];
  // Lists of contacts put invisible signs around addresses.
  const rows = cases.map(([cells]) => ({
    ...cells,
    email: `\u202a${cells.email}\u202c`,
  }));
  const answer = await upload(rows);
  // Six rows go in or stay with a remark, yet three lines are expected: four of them share the
  // remark about the superior, and the row with many invalid cells and the caller's own record
  // have one each.
  expect(answer).toMatchObject({ responseCode: 100, faults: { length: 4 }, moves: { length: 3 } });
  const log = await logOf();
  for (const [{ email }, status] of cases)
    expect(log.find((row) => row.email === email)?.processStatus).toMatch(status);
  expect(log.find((row) => row.email === "a@i.example")?.dob).toBe("Feb 29, 1992");
  // The superior was typed with an invisible sign and a capital letter, and stands one row below
  // the person who names her. Finding both superiors shows that links are made only when the
  // people of the whole file are known.
  expect(await record(admin, "a@i.example")).toMatchObject({
    reportToStr: "Ida Imported (b@i.example), Ines Carvalho",
    dob: "02/29/1992",
  });
  // "team lead" in small letters, a department by its German name and a company with a
  // non-breaking space all have to match. No password is set for a new person.
  expect((await stored("b@i.example")).account).toMatchObject({
    projectId: 25,
    userTypeId: 2,
    passwordHash: null,
  });
  // The row for this person has no gender and no superior. Both stay as they were, since an empty
  // cell means "not stated" and never erases a stored value.
  expect(await record(admin, "reporter.k")).toMatchObject({
    userName: "Daniel Weiss",
    gender: "M",
    reportToId: "111",
  });
  // Of the two superiors named, one stands in a refused row and is dropped; the valid one is still
  // linked. A bad entry in the list does not cost the others.
  expect(await record(admin, "g@i.example")).toMatchObject({ reportToStr: "Ida Imported (b@i.example)" });
  // A surname and a bare login name are no addresses, so neither is taken for a superior, although
  // the login name belongs to somebody.
  expect(await record(admin, "title@i.example")).toMatchObject({ reportToStr: "" });
  // The result goes to an address typed in by the caller, so its text must carry neither addresses
  // nor names from the rows.
  expect((await mailsTo("outcome@example.org"))[0]?.body).not.toMatch(/@|Ida/);

  await upload(rows);
  // The list of imports starts with the newest, so the repeated upload comes first.
  const [again, first] =
    (await admin.call(administration, "bulkUploadDetailsInfo", {})).bulkUploadDetails ?? [];
  expect(first).toMatchObject({ totalRecInserted: 9, totalRecImported: 11, totalExceptions: 4 });
  expect(again).toMatchObject({ totalRecInserted: 0, totalRecImported: 11, totalExceptions: 4 });
  // The 9 added, the 1 updated and the 1 unchanged row of the first run are all "Unchanged" now.
  // The 4 refused rows are refused again, which keeps the exceptions at 4.
  expect((await logOf()).filter((row) => row.processStatus?.startsWith("Unchanged"))).toHaveLength(11);
  // Still one mail after two imports: a repeated file must not send a second invitation.
  expect(await mailsTo("a@i.example")).toHaveLength(1);
  expect((await logOf(await service.as("admin"))).map(({ email }) => email)).not.toContain("a@i.example");
});

test("dates of a column are read in one order, in which only real ones count", async () => {
  // Each case is one column, since the order of day and month is decided for the column as a
  // whole. In the second case "13/04/1990" can only be day first, so "03/04/1990" becomes 3 April.
  // In the third, two dates prove opposite orders, so month first stays and the date that does not
  // fit is left as typed. "31/04/1990" is no real date in either order and proves nothing; a date
  // with dots is read day first without deciding for those with slashes.
  const cases: [typed: string[], read: string[]][] = [
    [
      ["03/04/1990", "1/2/1990"],
      ["1990-03-04", "1990-01-02"],
    ],
    [
      ["03/04/1990", "1990-05-13", "13/04/1990"],
      ["1990-04-03", "1990-05-13", "1990-04-13"],
    ],
    [
      ["03/04/1990", "04/13/1990", "13/04/1990"],
      ["1990-03-04", "1990-04-13", "13/04/1990"],
    ],
    [
      ["03/04/1990", "31/04/1990", "n/a", "1990-05-13", "13.04.1990"],
      ["1990-03-04", "31/04/1990", "n/a", "1990-05-13", "1990-04-13"],
    ],
    [
      ["１３／０４／１９９０", "3.4.1990", "1990/4/3", "1990年4月3日", "1990/13/01"],
      ["1990-04-13", "1990-04-03", "1990-04-03", "1990-04-03", "1990/13/01"],
    ],
  ];
  // All other cells are blank strings, because the reader takes a complete record with every
  // column of the sheet.
  const none = Object.fromEntries(memberSheet.map(({ key }) => [key, ""])) as Record<MemberKey, string>;
  for (const [typed, read] of cases) {
    const rows = await readRows(typed.map((dob, rowNumber) => ({ rowNumber, cells: { ...none, dob } })));
    expect(rows.map(({ cells }) => cells.dob)).toEqual(read);
  }
});

test("genders, codes and superiors go in as offices of any language write them", async () => {
  // Takes the words for both genders from the labels shipped with each language, so a language
  // that is added later is tested without a change here. The signs and letters added below are
  // ones that offices also write.
  const words = languages.flatMap(({ code }) => {
    const { default_boy, default_girl } = shippedLabels(code) ?? {};
    return [
      [default_boy, "M"],
      [default_girl, "F"],
    ] as [string, string][];
  });
  // The employee code is typed in full-width letters, digits and dash, and is expected in plain
  // ones: "Ｗ－０3" is stored as "W-03".
  const rows = [...words, ["男", "M"], ["女", "F"], ["f", "F"], ["w", "F"]].map(([gender, stored], i) => ({
    cells: {
      email: `word${i}@words.example`,
      empId: `Ｗ－０${i}`,
      gender,
      gradeName: "Team Lead",
    },
    stored: { gender: stored, employeeCode: `W-0${i}` },
  }));
  // Two more separators between superiors, besides the comma and semicolon used above: the
  // ideographic comma and a line break within the cell.
  const reportToEmail = "word0@words.example、word1@words.example\nmanager.k@kestrin.example";
  const team = { email: "team@words.example", reportToEmail };
  expect(await upload([...rows.map(({ cells }) => cells), team])).toMatchObject({ faults: [], moves: [] });
  // The gender is passed as the message of the assertion, so a failure names the word that was not
  // understood.
  for (const { cells, stored: expected } of rows)
    expect((await stored(cells.email)).person, cells.gender).toMatchObject(expected);
  expect((await record(admin, team.email))?.reportToId.split(",")).toHaveLength(3);
});

test("a phone number that a list writes in another way is no change, of which its owner would be told", async () => {
  const email = "phone@i.example";
  await upload([{ email, cellPhone: "020 7946 0958" }]);
  // The owner has to have signed in first, as the notice of a changed number is for people who
  // already use their account.
  await comeIn(email);
  // The steps build on each other, and the mails are a running total that starts with the
  // invitation. Other punctuation keeps the stored spelling and sends nothing, a different digit
  // stores the new number and sends the second mail, and an empty cell keeps the number without a
  // mail.
  for (const [cellPhone, stored, mails] of [
    ["(020) 7946-0958", "020 7946 0958", 1],
    ["020 7946 0959", "020 7946 0959", 2],
    ["", "020 7946 0959", 2],
  ] as const) {
    await upload([{ email, cellPhone }]);
    expect((await record(admin, email))?.cellPhone).toBe(stored);
    expect(await mailsTo(email)).toHaveLength(mails);
  }
});

test("a file is refused whole for its form, or for a company that the caller does not reach", async () => {
  const otherHeadings = await writeWorkbook({ Data: [["Name"], ["x"]] });
  // The first is plain text and no workbook at all; the second is a real workbook whose headings
  // do not fit. Both get the same code, before any row is looked at.
  for (const file of [Buffer.from("First Name,Email"), otherHeadings])
    expect((await admin.call(administration, "importBulkUser", bodyOf(file))).responseCode).toBe(1000);
  // The first row is good in every call, and only the company of the second varies. So the test
  // can show afterwards that the good row was not stored either.
  const rows = (schoolName: string) => [{ email: "m@i.example" }, { email: "n@i.example", schoolName }];
  expect(await upload(rows("Norvale Head Office"))).toMatchObject({
    responseCode: 1001,
    responseMessage: "Norvale Head Office",
  });
  // A company cell with a spreadsheet error gets its own message with the row, rather than being
  // reported as a company of that name.
  expect(await upload(rows("#N/A"))).toMatchObject({
    messageKey: "people_companyFormula",
    messageValues: { row: 3 },
  });
  const manager = await service.as("manager.k");
  expect(await upload(rows("KESTRIN Night Shift"), manager)).toMatchObject({
    responseCode: 400,
    messageKey: "people_othersCompany",
  });
  // None of the refused files has left anything behind, not even its good first row.
  expect(await lastNames(admin, { searchWord: "m@i.example" })).toEqual([]);
  const outOfReach = [{ email: "admin.k@kestrin.example" }, { email: "code.k@kestrin.example" }];
  expect((await upload(outOfReach, manager)).responseCode).toBe(204);
});

test("hidden rows stay out, and neither the result nor the log tells who stands in them", async () => {
  // For this administrator a visible row with this company would have the whole file refused. That
  // the other row still goes in shows that hidden rows are set aside before companies are checked.
  const rows = [
    { email: "gone@hidden.example", schoolName: "Norvale Head Office" },
    { email: "here@hidden.example" },
  ];
  const file = withHiddenRow(await workbookOf(rows), 2);
  const remark = "Row 2: Hidden in the workbook, for example by a filter. Only rows that are shown go in.";
  expect(await admin.call(administration, "importBulkUser", bodyOf(file))).toMatchObject({
    faults: [remark],
  });
  const log = await logOf();
  // Refused rows stand before the stored ones in the log. The same order is expected where a later
  // row is the refused one.
  expect(log.map(({ processStatus }) => processStatus)).toEqual([remark, "Added"]);
  expect(JSON.stringify(log)).not.toMatch(/gone@|Norvale/);
});

test("a manager has the results of an own import in the menu, and not those of an administrator's", async () => {
  const manager = await service.as("manager.k");
  expect(await pagesOf(manager)).toContain("displayFailUserImportDetails");
  // The manager may have results of earlier tests, so the log is compared with its earlier state
  // instead of with an empty one.
  const before = await logOf(manager);
  await upload([{ email: "by.admin@i.example" }]);
  expect(await logOf(manager)).toEqual(before);
  await upload([{ email: "by.manager@i.example" }], manager);
  expect(await logOf(manager)).toMatchObject([{ email: "by.manager@i.example" }]);
});

test("rows for two companies open both, one row moves and tells the person", async () => {
  const [office, night] = ["KESTRIN Services", "KESTRIN Training Centre"];
  const row = (email: string, schoolName: string, more: Cells = {}) => ({ email, schoolName, ...more });
  // Two rows with one address but different companies are one person with access to both, even
  // with other capitals in the address and a doubled space in the company. A third row repeats an
  // address and a company already given, and is refused although its city differs.
  const both = [row("two@i.example", office), row("TWO@i.example", night.replace(" ", "  "))];
  expect(await upload([...both, row("two@i.example", night, { city: "York" })])).toMatchObject({
    responseCode: 100,
    faults: [expect.stringMatching(/^Row 4: Email stands/)],
    moves: [],
  });
  // Seven characters are enough to tell the three outcomes apart and hide the rest of the reason.
  // A plain "Added" is shorter, so a remark after it would show here as "Added. ".
  expect((await logOf()).map((logged) => logged.processStatus?.slice(0, 7))).toEqual([
    "Row 4: ",
    "Added",
    "Updated",
  ]);
  expect(await companiesOf("two@i.example")).toEqual([23, 24]);

  await upload([row("one@i.example", office)]);
  await comeIn("one@i.example");
  // The file names none of the companies that the person has, which makes it a move: company 23 is
  // closed and 24 opened. Both in one file, as below, open both without a move.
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
  // The person is told in the own worklist as well, by an entry that names the new company.
  expect(studentVoxtrelWorklist).toMatchObject([
    { ispushnotification: "Y", lastCommentOnStudentInbox: expect.stringContaining(night) },
  ]);

  expect(await upload([row("one@i.example", night), row("one@i.example", office)])).toMatchObject({
    moves: [],
  });
  expect(await companiesOf("one@i.example")).toEqual([23, 24]);
  // Somebody who has two companies and is listed for one of them keeps both. A list of one company
  // says nothing about the other.
  await upload([row("one@i.example", office)]);
  expect(await companiesOf("one@i.example")).toEqual([23, 24]);
});

/**
 * The ending that is expected when a change closes companies to somebody who reads reports. The
 * companies have to be passed in the order in which the message lists them.
 */
const noLongerReads = (companies: string) =>
  `No longer reads the reports of ${companies}, unless team leads or managers there report to this person.`;

test("a list of one company says who reads on in another one, and how that ends", async () => {
  const companies = ["KESTRIN Services", "KESTRIN Training Centre", "KESTRIN Night Shift"];
  // Repeats a row once for each of the first count companies, so 3 opens all of them and 1 gives
  // the list of a single company.
  const inFirst = (count: number, row: Cells) =>
    companies.slice(0, count).map((schoolName) => ({ ...row, schoolName }));
  const lead = {
    email: "lead@stay.example",
    gradeName: "Team Lead",
    reportToEmail: "manager.k@kestrin.example",
  };
  // Of these, nobody reads on who could be helped by the remark.
  const others: [email: string, gradeName: string, Partial<typeof account.$inferInsert>][] = [
    ["crew@stay.example", "Employee", { active: true }],
    ["gone@stay.example", "Team Lead", { active: false }],
    ["guests@stay.example", "Team Lead", { isStakeholder: true }],
    ["head@stay.example", "Manager", { isAdmin: true }],
  ];
  const rows = [lead, ...others.map(([email, gradeName]) => ({ email, gradeName }))];
  const team = { email: "team@stay.example", reportToEmail: lead.email, schoolName: companies[0] };
  await upload([...rows.flatMap((row) => inFirst(3, row)), team]);
  // These states are set after the first import, directly in the database, since a new row from a
  // file would not carry them. They must be in place before the shorter list is sent.
  for (const [email, , values] of others)
    await service.db.update(account).set(values).where(eq(account.emailId, email));
  // Rows 2 to 6 are the lead, the crew member and the three others. The lead reads on in two
  // companies that the file leaves out and so gets a remark. The employee, the stakeholder and the
  // administrator get none, and the inactive one only hears about being inactive.
  expect((await upload(rows.flatMap((row) => inFirst(1, row)))).moves).toEqual([
    expect.stringMatching(
      /^Row 2: Also reads the reports of KESTRIN Night Shift, KESTRIN Training Centre, as/,
    ),
    expect.stringMatching(/^Row 4: Still inactive/),
  ]);

  const own = inFirst(2, lead);
  const alsoReads = /^Rows 2, 3: Also reads the reports of KESTRIN Night Shift, as before/;
  expect((await upload(own)).moves).toEqual([expect.stringMatching(alsoReads)]);
  const retyped = ["Rows 2, 3: The user type was changed to the one in the file."];
  // Becoming an employee ends the access to the third company, which the file does not name. After
  // the way back to team lead the last upload has nothing left to report, and only companies 23
  // and 24 remain.
  expect((await upload(own.map((row) => ({ ...row, gradeName: "Employee" })))).moves).toEqual(retyped);
  expect((await upload(own)).moves).toEqual(retyped);
  expect((await upload(own)).moves).toEqual([]);
  expect(await companiesOf(lead.email)).toEqual([23, 24]);
  // The change to employee and back has cost neither the lead's own superior nor the link from the
  // team member.
  expect(await record(admin, lead.email)).toMatchObject({ reportToStr: "Ines Carvalho" });
  expect(await record(admin, team.email)).toMatchObject({ reportToStr: `Ida Imported (${lead.email})` });

  const second = { email: lead.email, schoolName: companies[1] };
  for (const gradeName of ["Employee", "Team Lead"]) await upload([{ ...second, gradeName }]);
  expect(await companiesOf(lead.email)).toEqual([24]);
  expect(await record(admin, lead.email)).toMatchObject({ reportToStr: "Ines Carvalho" });

  await upload(inFirst(3, lead));
  // A change of user type together with a list of one company closes the other two. One line
  // carries both remarks, the lost companies first.
  expect((await upload([{ ...second, gradeName: "Manager" }])).moves).toEqual([
    `Row 2: ${noLongerReads("KESTRIN Night Shift, KESTRIN Services")} The user type was changed to the one in the file.`,
  ]);
  expect(await companiesOf(lead.email)).toEqual([24]);
});

test("new people, team leads and managers come to the company that their row names, and others stay", async () => {
  const night = { schoolName: "KESTRIN Night Shift" };
  const lead = { gradeName: "Team Lead" };
  const place = { clientId: 12, projectId: 25 };
  const joined = await addReporter(service, { isStakeholder: true }, place);
  const ada = { email: joined.emailId, firstName: "Ada", lastName: "Quinn" };
  // The second entry is the row as first imported, and undefined where the person is new to the
  // list; the third is what the later list changes. {} stands for an employee with the usual
  // cells.
  const rows: [email: string, before?: Cells, now?: Cells][] = [
    ["new@named.example"],
    ["raised@named.example", {}, lead],
    ["manager@named.example", lead, { gradeName: "Manager" }],
    ["stays@named.example", {}, { city: "York" }],
    ["lead@named.example", lead, lead],
    ["crew@named.example", lead, {}],
  ];
  await upload(rows.flatMap(([email, before]) => (before ? { ...before, ...night, email } : [])));
  const list = (schoolName: string) => [
    // Offices write such a title above the people of a company.
    { empId: night.schoolName, firstName: "", lastName: "", gradeName: "", className: "", schoolName: "" },
    ...rows.map(([email, , now]) => ({ ...now, schoolName, email })),
    { ...ada, schoolName },
  ];
  // The title is row 2, the six people are rows 3 to 8 and the stakeholder is row 9. A company is
  // asked for only where the row needs one: new people and the stakeholder are shown the company
  // of the page, 24, as the example, and those who rise to team lead or manager their present one.
  // Rows 6 to 8 stay where they are.
  const answer = await upload(list(""), admin, -1, { projectId: 24 });
  expect(answer.faults).toEqual([
    expect.stringMatching(/^Row 2: /),
    "Rows 3, 9: Company Name is empty. Please fill it in, for example with KESTRIN Training Centre.",
    "Rows 4, 5: Company Name is empty. Please fill it in, for example with KESTRIN Night Shift.",
  ]);
  expect(answer.moves).toEqual(["Row 8: The user type was changed to the one in the file."]);
  // A refused row changes nothing at all: the person is still an employee in the earlier company.
  expect((await stored("raised@named.example")).account).toMatchObject({ userTypeId: 1, projectId: 25 });
  for (const email of ["stays", "lead", "crew"])
    expect(await companiesOf(`${email}@named.example`)).toEqual([25]);

  // Nor does a manager's list say for which company it is.
  const added = { email: "new@named.example", schoolName: "" };
  expect((await upload([added], await service.as("manager.k"))).faults).toEqual([
    "Row 2: Company Name is empty. Please fill it in, for example with KESTRIN Services.",
  ]);

  // With the company filled in, only the title row is refused, and everybody, including those who
  // could have stayed, comes to company 23.
  expect((await upload(list("KESTRIN Services"))).faults).toHaveLength(1);
  for (const email of [...rows.map(([email]) => email), joined.loginName])
    expect(await companiesOf(email), email).toEqual([23]);
});

test("where only one company can be meant, nobody has to name it", async () => {
  const { clientId, projectId } = await createOrganisation(
    service.db,
    { name: "Solo", code: "SOLO" },
    { name: "Solo Yard" },
  );
  const row = { email: "solo@i.example", className: "Management", schoolName: "" };
  const sheet = await readRows(
    await readSpreadsheet((await workbookOf([row])).toString("base64"), memberSheet, admin),
  );
  // Plans the rows without storing them, so the same sheet can be tried for different callers. The
  // companies of the first planned row are all that matters here.
  const companies = async (db: Db, caller: Partial<Caller>) => {
    const [planned] = await planImport(db, { caller: caller as Caller, clientId }, sheet);
    return planned?.wanted;
  };
  expect(await companies(service.db, { isAdmin: true })).toMatchObject({ projectIds: [projectId] });
  // The operator's list may be meant for any organisation.
  const operator = { isAdmin: true, isOperator: true };
  expect(await companies(service.db, operator)).toMatchObject({ projectIds: [] });
  // Emptying the table leaves a single company in the whole database, the one situation in which
  // even the operator's list has just one possible meaning. The transaction must be rolled back,
  // because cascade also empties the tables that refer to companies and later tests need them.
  const first = service.db.transaction(async (tx) => {
    await tx.execute(sql`truncate ${project} cascade`);
    await tx.insert(project).values({ id: projectId, clientId, name: "Solo Yard" });
    expect(await companies(tx, operator)).toMatchObject({ projectIds: [projectId] });
    tx.rollback();
  });
  // rollback works by throwing, so a rejection with exactly this error is the good outcome. A
  // failed expectation inside the transaction would reject with another error and show up here.
  await expect(first).rejects.toThrow(TransactionRollbackError);
});

test("a move to another company says what becomes of the earlier one", async () => {
  const [here, there] = [
    { email: "here@stay.example" },
    { email: "there@stay.example", gradeName: "Manager" },
  ];
  await upload([here, there]);
  const moved = [here, there].map((row) => ({ ...row, schoolName: "KESTRIN Night Shift" }));
  // Only the manager's line explains how to keep both companies, as an employee reads no reports
  // that could be lost.
  expect((await upload(moved)).moves).toEqual([
    "Row 2: Moved to another company.",
    expect.stringMatching(/^Row 3: Moved to another company. To keep both, .* report to this person.$/),
  ]);
  const both = ["KESTRIN Services", "KESTRIN Training Centre"].map((schoolName) => ({
    ...there,
    schoolName,
  }));
  expect((await upload(both)).moves).toEqual([
    `Rows 2, 3: Moved to another company. ${noLongerReads("KESTRIN Night Shift")}`,
  ]);
});

test("rows with one reason share a line, so that other reasons are seen too", async () => {
  const rows = Array.from({ length: 12 }, (_, i) => ({ email: `mason${i}@i.example`, className: "Masonry" }));
  const { faults } = await upload([...rows, { email: "last.example" }]);
  // Twelve rows share a reason, rows 2 to 13. Ten numbers are listed, up to 11, and the remaining
  // two are counted as "2 more", which leaves a line for the different reason in row 14.
  expect(faults).toEqual([
    expect.stringMatching(/^Rows 2, 3, .* 11 and 2 more: Department is unknown/),
    "Row 14: Email is no valid address.",
  ]);
});

test("reasons come in the language of whoever reads them, also those of earlier imports", async () => {
  const { account: own } = await stored("admin.k");
  const read = (languageId: number) =>
    service.db.update(account).set({ languageId }).where(eq(account.id, own.id));
  await read(7);
  const { faults, moves } = await upload([
    { email: "nowhere", className: "Masonry" },
    // The address of a colleague, which no mail about the outcome may quote.
    { email: "manager.k@kestrin.example", firstName: "Theo", lastName: "Other" },
    { email: "german@i.example", gender: "-" },
  ]);
  expect(faults).toEqual([
    "Zeile 2: „Email“ ist keine gültige Adresse. „Department“ ist unbekannt. Bitte legen Sie diese Abteilung zuerst an.",
    expect.stringMatching(/^Zeile 3: Ein aktiver Benutzer mit anderem Namen hat diese E-Mail-Adresse/),
  ]);
  expect(moves).toEqual(["Zeile 4: Nicht übernommen, da hier ungültig: Gender."]);
  const mail = (await mailsTo("outcome@example.org"))[0];
  expect(mail?.body).toContain(`Diese Zeilen wurden nicht importiert:\n${faults?.join("\n")}`);
  expect(mail?.body).not.toContain("@");
  const outcomes = async () => (await logOf()).map((row) => row.processStatus);
  // The import ran in German, but its log now comes in Japanese. Reasons are put into words when
  // they are read, in the language of the reader's account at that moment.
  await read(5);
  const added = "追加。次の項目は無効なため、取り込まれませんでした：Gender。";
  expect(await outcomes()).toEqual([
    expect.stringMatching(/^行 2：.*。「Department」/),
    expect.anything(),
    added,
  ]);
  // A reason stored as a plain sentence cannot be translated, so it is shown as it is, with only
  // the row number in front in the reader's language.
  await service.db.update(importRow).set({ reason: "Department is inactive." });
  expect((await outcomes())[0]).toBe("行 2：Department is inactive.");
  // The administrator is shared by the tests, and many of them compare English texts.
  await read(own.languageId);
});

test("one person is one account, however the organisation's list names her", async () => {
  const place = { clientId: 12, projectId: 23 };
  // Counts the accounts of this client only. The number is taken after the preparations, so the
  // difference at the end comes from the uploads alone.
  const count = () => service.db.$count(account, eq(account.clientId, 12));
  const joined = await addReporter(service, { emailId: "joined@i.example" }, place);
  await add(admin, "typo@i.example", { firstName: "Tia", lastName: "Typo" });
  await edit(admin, "typo@i.example", { email: "tia@i.example" }, { clientId: 12 });
  await upload([{ email: "coded@i.example", firstName: "Cora", empId: "7" }]);
  await edit(admin, "coded@i.example", { email: "cora@i.example" }, { clientId: 12 });
  const before = await count();
  // Each row tries another way of naming somebody on record. Row 2 matches by address despite
  // capitals. Row 3 has an address that was since corrected and is refused. Row 4 is found by its
  // employee code, so a new surname is taken over while the address on record stays. Row 5 repeats
  // that code within the file, and row 6 fits as it is.
  const answer = await upload([
    { email: "JOINED@i.example", firstName: "ADA", lastName: "Quinn" },
    { email: "typo@i.example", firstName: "Tia", lastName: "Typo", city: "York" },
    { email: "coded@i.example", firstName: "Cora", lastName: "Married", empId: "7" },
    // Another sheet counts its rows from 1, too.
    { email: "teacher@i.example", firstName: "Tom", lastName: "Teacher", empId: "7" },
    { email: "tia@i.example", firstName: "Tia", lastName: "Typo" },
  ]);
  const moved = expect.stringMatching(/^Row 3: The name or email address of this person has changed/);
  expect(answer.faults).toEqual([moved, "Row 5: Emp ID stands in an earlier row too."]);
  const [renamed, kept] = [
    "The name was changed to the one in the file.",
    "Email is not the address on record, which stays.",
  ];
  expect(answer.moves).toEqual([`Row 2: ${renamed}`, `Row 4: ${renamed} ${kept}`]);
  const stolen = expect.stringMatching(/^Row 2: Another active user has this Emp ID./);
  // Sent one at a time, so no earlier row can be the reason. The code that was a repetition within
  // the file before is now refused because of the active account that holds it.
  for (const [row, faults] of [
    [{ email: "teacher@i.example", firstName: "Tom", lastName: "Teacher", empId: "7" }, [stolen]],
    [{ email: "tia@i.example", firstName: "Tia", lastName: "Typo", empId: "7" }, [stolen]],
    [
      { email: "tia@i.example", firstName: "Tiago", lastName: "Typo" },
      [expect.stringContaining("another name has this email address")],
    ],
    // Somebody who has got the address that was once typed for Tia.
    [{ email: "typo@i.example", firstName: "Theo", lastName: "Poe" }, []],
  ] as const)
    expect((await upload([row])).faults).toEqual(faults);
  // The only new account is that of the last upload, where the old address came with a different
  // name.
  expect(await count()).toBe(before + 1);
  expect((await stored(joined.loginName)).account.userName).toBe("ADA Quinn");
  expect((await stored("tia@i.example")).person.city).toBe("");
  expect((await stored("cora@i.example")).account.userName).toBe("Cora Married");
});

test("whoever has left gives the employee code up: to the own new account, or to somebody else", async () => {
  const place = { clientId: 12, projectId: 23 };
  const row = { firstName: "Ada", lastName: "Quinn", empId: "K9" };
  await upload([{ ...row, email: "ada.k9@i.example" }]);
  const leave = (email: string) =>
    service.db.update(account).set({ active: false }).where(eq(account.emailId, email));
  await leave("ada.k9@i.example");
  // She has come back by an invite code.
  const { loginName } = await addReporter(service, { emailId: "ada.k9@i.example" }, place);
  expect((await upload([{ ...row, email: "ada.k9@i.example" }])).faults).toEqual([]);
  expect((await stored(loginName)).person.employeeCode).toBe("K9");
  await leave("ada.k9@i.example");
  // The code is free once both accounts that held it are inactive. It is compared without regard
  // to capitals, but stored as typed, so the new owner has "k9".
  expect((await upload([{ empId: "k9", email: "ida.k9@i.example" }])).faults).toEqual([]);
  expect((await stored("ida.k9@i.example")).person.employeeCode).toBe("k9");
});

test("whoever came by the link for stakeholders becomes an employee with the same password, and a manager with a new one", async () => {
  const joined = { isStakeholder: true, hasLinkPassword: true };
  const { loginName, emailId: email } = await addReporter(service, joined, { clientId: 12, projectId: 25 });
  const row = { email, firstName: "Ada", lastName: "Quinn" };
  // A function, because signing in is tried before and after the change to manager, each time with
  // a new browser and the same password.
  const signIn = () => openBrowser(service.app)("authenticate", { loginName, password: "first-secret" });
  expect(await upload([row], await service.as("manager.k"))).toMatchObject({ responseCode: 100 });
  // The import turns the stakeholder into an employee in company 23, although the account was made
  // in 25.
  expect((await stored(loginName)).account).toMatchObject({ isStakeholder: false, projectId: 23 });
  expect((await mailsTo(email))[0]?.body).toContain("invitation=");
  expect((await signIn()).responseCode).toBe(100);
  // A manager can read other people's reports, so a password chosen through the open link no
  // longer counts, and a second mail goes out.
  await upload([{ ...row, gradeName: "Manager" }]);
  expect((await signIn()).responseCode).not.toBe(100);
  expect(await mailsTo(email)).toHaveLength(2);
});

test("but a lead of stakeholders in another company gets no other superior", async () => {
  const joined = { isStakeholder: true };
  const place = { clientId: 12, projectId: 25 };
  const { accountId, emailId: email } = await addReporter(service, joined, place);
  // The test sets the user type directly to 2, which is that of a team lead, so the account leads
  // in a company other than the one the manager imports for.
  await service.db.update(account).set({ userTypeId: 2 }).where(eq(account.id, accountId));
  const names = { firstName: "Ada", lastName: "Quinn" };
  const row = { ...names, email, gradeName: "Team Lead", reportToEmail: "manager.k@kestrin.example" };
  const { faults } = await upload([row], await service.as("manager.k"));
  expect(faults).toEqual([expect.stringContaining("somebody whose record you cannot change")]);
});

test("whoever moves is told who can read the reports there, also before any of them has come", async () => {
  const { clientId } = (await stored("admin.k")).account;
  // The company is created directly in the database and nobody belongs to it yet. The notice
  // therefore has to speak of team leads and managers in general, as there are no names to give.
  await service.db.insert(project).values({ clientId, name: "KESTRIN Quay", timeZone: "UTC" });
  const email = "crew@i.example";
  await upload([{ email }]);
  await comeIn(email);
  await upload([{ email, schoolName: "KESTRIN Quay" }]);
  const moved = await service.as(email);
  const context = { userId: moved.userId, clientId, projectId: -1, languageId: 1, searchText: "-1" };
  const answer = await moved.call("restVoxtrelWorkListWsUrl", "loadStudentVoxtrelWorklist", context);
  expect(answer.studentVoxtrelWorklist?.[0]?.lastCommentOnStudentInbox).toContain(
    "KESTRIN Quay. Its team leads and managers",
  );
});

test("a company, department or user type is found in letters of another width, too", async () => {
  const { clientId } = (await stored("admin.k")).account;
  await service.db.insert(project).values({ clientId, name: "第3小学校", timeZone: "UTC" });
  // "3年" and "３年" exist side by side and differ only in width, so the exact spelling has to win
  // for them. "２年" has no exact match and falls back to "2年".
  const names = ["2年", "3年", "３年"];
  await service.db.insert(department).values(names.map((name) => ({ clientId, name })));
  // Half-width and full-width forms of the same word for manager, once as grade and once as user
  // type.
  const row = { schoolName: "第３小学校", gradeName: "ﾏﾈｰｼﾞｬｰ", userType: "マネージャー" };
  const found: [className: string, name: string][] = [
    ["２年", "2年"],
    ["3年", "3年"],
    ["３年", "３年"],
  ];
  const people = found.map(([className], i) => ({ ...row, className, email: `width${i}@i.example` }));
  expect(await upload(people)).toMatchObject({ responseCode: 100, faults: [], moves: [] });
  for (const [i, [, className]] of found.entries())
    expect(await record(admin, `width${i}@i.example`)).toMatchObject({ className, gradeName: "Manager" });
});

test("a department goes by the name that it has now, though another one had it first", async () => {
  const { clientId, id: userId } = (await stored("admin.k")).account;
  // An id of 0 creates a department and any other id changes an existing one. The label holds the
  // name for language 1 and language 7.
  const saveDepartment = (departmentId: number, name: string, german = name) =>
    admin.call("restVoxtrelWsUrl", "saveOrUpdateDepartment", {
      userId,
      clientId,
      projectId: -1,
      departmentId,
      departmentText: name,
      clientLabel: `0~1~${name}|0~7~${german}`,
    });
  await saveDepartment(0, "Yard");
  await saveDepartment(0, "Stores");
  const { departments = [] } = await admin.call("restVoxtrelWsUrl", "loadDepartmentList", { clientId });
  // Looks into the list that was loaded before the renaming, so an old name still leads to its id.
  // If a name were missing, the result would be 0, and saving with it would create a department.
  const idOf = (name: string) => departments.find((entry) => entry.name === name)?.id ?? 0;
  // After both changes "Stores" is the German name of the first department and the current name of
  // the second. The current name must win, and the old name "Yard" must still lead to the same
  // department.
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
  // The superior whom all 600 rows name comes last, in row 602, so the links can only be made when
  // every row has been stored.
  const staff = Array.from({ length: 600 }, (_, i) => ({
    email: `new${i}@i.example`,
    reportToEmail: "boss@i.example",
  }));
  const boss = {
    email: "boss@i.example",
    gradeName: "Manager",
    reportToEmail: "boss@i.example, manager.k@kestrin.example",
  };
  expect(
    (await admin.call(administration, "sftpBulkUpload", bodyOf(await workbookOf([...staff, boss]))))
      .responseCode,
  ).toBe(100);
  // This kind of upload answers before the rows are stored. Without waiting, the checks below
  // would read a log that is not complete yet.
  await importsFinished();
  // The superior is not among the 600, as her status goes on after "Added": she named herself, and
  // that entry was left out.
  expect((await logOf()).filter((row) => row.processStatus === "Added")).toHaveLength(600);
  expect(await record(admin, "new599@i.example")).toMatchObject({
    reportToStr: "Ida Imported (boss@i.example)",
  });
  expect(await record(admin, "boss@i.example")).toMatchObject({ reportToStr: "Ines Carvalho" });
  expect((await stored("boss@i.example")).account.isAdmin).toBe(false);
  // The superior already reports to this manager from the import before. Linking the manager to
  // her would close a circle with a link that is not in the file, so stored links have to be
  // followed as well.
  const answer = await upload([
    {
      email: "manager.k@kestrin.example",
      firstName: "Ines",
      lastName: "Carvalho",
      gradeName: "Manager",
      reportToEmail: "boss@i.example",
    },
  ]);
  expect(answer.moves).toEqual([expect.stringContaining("Left out, as not valid here: Report to emailId.")]);
});

test("the first manager whom the operator imports becomes the client's administrator", async () => {
  await createOrganisation(service.db, { name: "Fresh", code: "FRESH" }, { name: "Fresh Yard" });
  const operator = await service.as("admin");
  const className = "Management";
  const staff = (schoolName: string) => ({ email: "staff@fresh.example", schoolName, className });
  expect((await upload([staff("Fresh Yard")])).responseCode).toBe(1001);
  // The file names a company of an organisation that is already in use. The operator's list is not
  // sent there and gets a message of its own.
  expect(await upload([staff("KESTRIN Night Shift")], operator, 11)).toMatchObject({
    messageKey: "people_noCompanyNamed",
  });
  const managers = ["one@fresh.example", "two@fresh.example"].map((email) => ({
    email,
    schoolName: "Fresh Yard",
    className,
    gradeName: "Manager",
  }));
  await upload([staff("fresh yard"), ...managers], operator, 11);
  const flags = [];
  for (const name of ["staff", "one", "two"])
    flags.push((await stored(`${name}@fresh.example`)).account.isAdmin);
  // The employee stands first in the file but does not become administrator; the first manager
  // does, and the second does not. This is different for a manager in an organisation that has an
  // administrator, as in the test before.
  expect(flags).toEqual([false, true, false]);
  await grantAllMenus(service.db, (await stored("one@fresh.example")).account.id);
  expect(await logOf(await service.as("one@fresh.example"))).toHaveLength(3);
});

test("the operator's list goes to a new client only where the own organisation has none of its companies", async () => {
  const operator = await service.as("admin");
  const [head, plant, yard, dock] = [
    "Norvale Head Office",
    "Norvale Harbour Plant",
    "Twin-Yard",
    "Twin Dock",
  ];
  const foundClient = async (name: string, ...companies: string[]) => {
    const [first = "", ...others] = companies;
    const { clientId } = await createOrganisation(service.db, { name, code: name }, { name: first });
    for (const company of others) await service.db.insert(project).values({ clientId, name: company });
    return clientId;
  };
  const footer = "2 people";
  /** Where a list of managers goes, one for each company, or why it is refused. */
  const list = async (name: string, ...companies: string[]) => {
    const rows = companies.map((schoolName, i) =>
      schoolName === footer
        ? { firstName: footer, lastName: "", gradeName: "", className: "", schoolName: "" }
        : {
            email: `${name}${i || ""}@twin.example`,
            schoolName,
            className: "Management",
            gradeName: "Manager",
          },
    );
    const { responseCode, messageKey, responseMessage } = await upload(rows, operator, 11);
    if (responseCode !== 100) return messageKey ?? responseMessage;
    return (await stored(`${name}@twin.example`)).account.clientId;
  };
  // The new clients overlap on purpose: one has a company named like an own one and shares another
  // with the second client. The own organisation is 11, with the head office and the plant.
  const twin = await foundClient("Twin", head, yard);
  const rival = await foundClient("Rival", yard, dock);
  const several = "people_severalClients";
  // A number is the client whose account is expected. A text is the key of the message, or the
  // name of the company that nobody has. Spellings with doubled spaces, another hyphen and
  // full-width letters must lead to the same companies.
  const cases: [what: string, companies: string[], goesTo: string | number][] = [
    ["somebody without a company, and a new client's manager", ["", dock], several],
    ["own people, with one who stays out for want of a company", [plant, ""], 11],
    ["an own company of which a new client has the name", [head], several],
    ["that one, and another own company", [head, plant], 11],
    [
      "that one, and one not created yet that the new client has",
      ["norvale  head office", "Twin\u2011Yard"],
      several,
    ],
    ["an own company, and one not created yet that a new client has", [plant, dock], several],
    ["an own company, and one that nobody has", [plant, "Norvale Quay"], "Norvale Quay"],
    ["a company that two new clients have", [yard], several],
    ["all companies of one of them", [yard, "twin  ｄｏｃｋ"], rival],
    ["a new client's company, with a footer", [dock, footer], rival],
  ];
  for (const [i, [what, companies, goesTo]] of cases.entries())
    expect(await list(`case${i}-`, ...companies), what).toBe(goesTo);
  const noCompany = { email: "a@twin.example", schoolName: "", className: "Management" };
  expect(await upload([noCompany], operator, 11)).toMatchObject({
    faults: [`Row 2: Company Name is empty. Please fill it in, for example with ${head}.`],
  });

  // With one of the two clients inactive, its company is no longer found, and the company that
  // both had now means only the other one.
  await service.db.update(client).set({ active: false }).where(eq(client.id, rival));
  expect(await list("off", dock)).toBe("people_noCompanyNamed");
  expect(await list("one", yard)).toBe(twin);
  expect(await list("deputy", yard)).toBe(twin);
  // Importing managers did not end the special treatment, as the second list still went through.
  // The first sign-in does: from here on the client counts as in use, and the name of the head
  // office means the own organisation again.
  await comeIn("one@twin.example");
  expect(await list("late", yard)).toBe("people_noCompanyNamed");
  expect(await list("later", "", yard)).toBe("people_noCompanyNamed");
  expect(await list("own", head)).toBe(11);
});

test("a school that nobody has released gets everybody in, and its invitations go out day by day", async () => {
  const setReleased = (isReleased: boolean) =>
    service.db.update(client).set({ isReleased }).where(eq(client.id, 12));
  await setReleased(false);
  const pupils = Array.from({ length: 120 }, (_, i) => ({ email: `pupil${i}@i.example` }));
  // All 120 accounts are created at once although the invitations need several days; only the
  // mails wait. The same file again invites nobody, so nothing is left to wait for.
  expect(await upload(pupils)).toMatchObject({ responseCode: 100, faults: [], daysToWait: 2 });
  expect((await mailsTo("outcome@example.org"))[0]?.body).toContain("limited number of messages a day");
  expect(await upload(pupils)).toMatchObject({ faults: [], daysToWait: 0 });
  const inBackground = async (rows: Cells[]) =>
    (await admin.call(administration, "sftpBulkUpload", bodyOf(await workbookOf(rows)))).daysToWait;
  expect(await inBackground(pupils)).toBe(0);
  await service.db.insert(department).values({ clientId: 12, name: "Closed yard", active: false });
  const staysOut = { email: "stays.out@i.example" };
  // The estimate is given before a background import has stored anything, so it must already leave
  // out rows that will be refused, here for a blank company and for an inactive department.
  for (const fault of [{ schoolName: "" }, { className: "Closed yard" }])
    expect(await inBackground([{ ...staysOut, ...fault }])).toBe(0);
  // Only one person of this list is new, but the invitation has to queue behind those already
  // waiting, which gives 2 days again.
  expect(await inBackground([...pupils, { email: "new.pupil@i.example" }])).toBe(2);
  await importsFinished();
  expect(await add(admin, "late@i.example")).toMatchObject({ responseCode: 100, daysToWait: 2 });
  expect(await edit(admin, "late@i.example", { email: "latte@i.example" })).toMatchObject({
    responseCode: 100,
  });
  expect(await mailsTo("latte@i.example")).toHaveLength(1);
  expect(await admin.call(configuration, "getPoisSendCreditionals", anyCriteria)).toMatchObject({
    responseCode: 100,
    daysToWait: expect.any(Number),
  });
  // The client is shared with the other tests, whose mails are expected at once.
  await setReleased(true);
});

test("whoever registers while an import names them gets one account", async () => {
  const people = Array.from({ length: 40 }, (_, i) => ({
    ...usual,
    email: `once${i}@i.example`,
    firstName: `Ida${i}`,
  }));
  const reach = { caller: { userId: admin.userId, isAdmin: true } as Caller, clientId: 12 };
  const sheet = people.map((row: Cells, rowNumber) => ({
    rowNumber,
    cells: Object.fromEntries(memberSheet.map(({ key }) => [key, row[key] ?? ""])) as Record<
      MemberKey,
      string
    >,
  }));
  // The plan is made before anybody registers, so it takes all 40 for new people. Storing it must
  // notice the accounts that have appeared in the meantime.
  const rows = await planImport(service.db, reach, sheet);
  const target = { reach, company: "KESTRIN Services", languageId: 1, named: new Set<number>() };
  const forManagers = {
    projectId: 23,
    code: "ONCE",
    userTypeCode: "HM",
    maxUses: 99,
    expiresOn: "2999-01-01",
  };
  await service.db.insert(inviteCode).values(forManagers as typeof inviteCode.$inferInsert);
  // People with an odd index register with the invite code and the others without one, so both
  // ways in compete with the import.
  const register = ({ email, firstName }: (typeof people)[number], i: number) =>
    service.db.transaction((tx) =>
      admit(tx, {
        clientId: 12,
        inviteCode: i % 2 ? "ONCE" : undefined,
        account: { loginName: email, emailId: email },
        person: { firstName, lastName: "Imported" },
      }),
    );
  // The 40 registrations and the import start together. Who wins may differ for each person, but
  // the count below must be 40 in any case, so neither side may add a second account for an
  // address.
  await Promise.all([...people.map(register), storeRows(service.db, target, rows)]);
  expect(await service.db.$count(account, like(account.emailId, "once%@i.example"))).toBe(people.length);
});
