/*
 * Saves rules through the service as an administrator would, and checks whom they select in a real
 * database. Most tests write the same condition a second time in TypeScript, run it over the
 * customers read in beforeAll, and compare the two lists of ids. All tests share one database and
 * run in order: some rename departments, add members or change a customer, and the customers list
 * is not read again after that. A new test must therefore not rely on untouched data, nor disturb
 * what a later one compares.
 */
import { and, eq, inArray, isNotNull } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { single } from "../core/database";
import { todayIn } from "../core/days";
import { createMember, type NewMember } from "../people/shared";
import { customer, customerNote, customerPayment } from "../tables/customers";
import { department, lookupLabel } from "../tables/lookup-lists";
import { person } from "../tables/people";
import { type Row, root, saveRule } from "../testing/rules";
import { type Person, startTestService, type TestService } from "../testing/service";
import { demoRules, selectedPeople } from "./shared";

/**
 * Sent with the requests below. The project and the client here must match those in project and in
 * the members that the tests create.
 */
const place = { clientId: 11, projectId: 21, userId: 105 };
const project = { id: 21, timeZone: "Europe/London" };
const group = 71;
/**
 * Ids of fields, matched to the names by position. They are not consecutive: state is 6, because 5
 * is left out.
 */
const [firstName, lastName, gender, born, state, zip] = [1, 2, 3, 4, 6, 7];
const [business, since, bill, language, value, churn] = [104, 106, 107, 108, 109, 110];
/**
 * Fields of the target sources: the first two belong to Payments, the last one to Notes.
 */
const [amount, paidOn, noteText] = [401, 402, 501];

let service: TestService;
let admin: Person;
let customers: Awaited<ReturnType<typeof readCustomers>>;
type Customer = (typeof customers)[number];

/**
 * Reads the active customers of the project with their payments and notes. The order by id
 * matters, because idsOf sorts the same way and the lists are compared element by element.
 */
async function readCustomers() {
  const { db } = service;
  const [payments, notes] = [await db.select().from(customerPayment), await db.select().from(customerNote)];
  const rows = await db
    .select()
    .from(person)
    .innerJoin(customer, eq(customer.personId, person.id))
    .where(and(eq(person.projectId, project.id), eq(person.active, true)))
    .orderBy(person.id);
  return rows.map((row) => ({
    ...row.person,
    ...row.customer,
    payments: payments.filter(({ personId }) => personId === row.person.id),
    notes: notes.filter(({ personId }) => personId === row.person.id),
  }));
}

beforeAll(async () => {
  service = await startTestService();
  admin = await service.as("admin");
  // The three customers with the lowest ids get values that the cases need.
  const [first, second, third] = (await readCustomers()).map(({ id }) => id) as [number, number, number];
  const { db } = service;
  const today = todayIn(project.timeZone);
  // Gives the cases about a plain % and a plain _ something to find, and a language with a cedilla
  // to be found without one.
  await db
    .update(customer)
    .set({ businessName: "100%_Bio", language: "Français" })
    .where(eq(customer.personId, first));
  // The name looks like a formula, for the export test, and the day is today, for the TODAY cases.
  await db
    .update(customer)
    .set({ businessName: "=1+1", customerSince: today })
    .where(eq(customer.personId, second));
  // Makes a payment of today, so that the case of a target record of today has a match.
  await db.insert(customerPayment).values({ personId: second, paidOn: today, amount: 5, method: "Cash" });
  // An inactive customer drops out of the second reading, so any rule that still selects this one
  // fails its comparison.
  await db.update(person).set({ active: false }).where(eq(person.id, third));
  // Must follow the changes above, or the expected ids would be worked out from old values.
  customers = await readCustomers();
});
afterAll(() => service.close());

/**
 * Asks for the selection directly, without the endpoint, so that a test can pass exclude rules and
 * another time zone. The result is sorted by id.
 */
async function idsOf(ruleIds: number[], excludeRuleIds?: number[], where = project) {
  const selected = await selectedPeople(service.db, where, { ruleIds, excludeRuleIds });
  const rows = await service.db.select().from(person).where(inArray(person.id, selected)).orderBy(person.id);
  return rows.map(({ id }) => id);
}
/**
 * The TypeScript side of a comparison: ids of the customers for whom the condition holds, in order
 * of id.
 */
const expected = (holds: (c: Customer) => unknown) => customers.filter(holds).map(({ id }) => id);
/**
 * Checks the answer at once, so that a refused rule fails here and not later as an odd selection.
 */
async function newRule(rows: Row[], more?: object) {
  const answer = await saveRule(admin, place, group, rows, more);
  expect(answer.responseMessage).toBe("Success");
  return Number(answer.ruleId);
}
/**
 * With the source -1, the ids are evaluated as an event, exclude rules included. As more is spread
 * last, a test can name another source and get the rules just as they are.
 */
const statistics = async (ruleIds: string, more: object = {}) =>
  (
    await admin.call(root, "loadRuleDataExportDetails", {
      ...place,
      ruleIds,
      resultOutputColumns: null,
      dataSource: -1,
      ...more,
    })
  ).ruleDataExportDetails;

/** Compared with anything, it gives false, as an empty field does. */
const n = (number: number | null) => number ?? Number.NaN;
/**
 * Passed to newRule as its extra values, for rules that compare with a payment.
 */
const payments = { targetDataSource: "Payments" };

// biome-ignore format: one case a line.
const cases: [string, Row[], (c: Customer) => unknown, object?][] = [
  ["greater", [[churn, ">", "8"]], (c) => n(c.churnRank) > 8],
  ["at least, with decimals", [[bill, ">=", " 199.5 "]], (c) => n(c.currentBill) >= 199.5],
  ["less, which no empty field is", [[value, "<", "300"]], (c) => n(c.lifetimeValue) < 300],
  ["at most", [[churn, "<=", "2"]], (c) => n(c.churnRank) <= 2],
  ["numbers in a list", [[churn, "in", "1; 10;"]], (c) => [1, 10].includes(n(c.churnRank))],
  ["dates in a list", [[since, "in", `01/31/1900; ${todayIn(project.timeZone)}`]], (c) => c.customerSince === todayIn(project.timeZone)],
  ["equal but for case and accents", [[lastName, "=", "MUNOZ"]], (c) => c.lastName === "Muñoz"],
  ["the same without a stored folded copy", [[language, "=", "francais"]], (c) => c.language === "Français"],
  ["texts in a list", [[firstName, "in", "chloe;José"]], (c) => ["Chloé", "José"].includes(c.firstName)],
  ["begins with", [[zip, "begins with", "7"]], (c) => c.zip.startsWith("7")],
  ["a quote", [[lastName, "contains", "'r"]], (c) => c.lastName === "O'Rourke"],
  ["% is plain", [[business, "contains", "%"]], (c) => c.businessName.includes("%")],
  ["_ is plain", [[business, "contains", "_"]], (c) => c.businessName.includes("_")],
  ["an empty text matches nothing", [[business, "contains", ""]], (c) => c.businessName],
  ["a date", [[born, "<", "06/15/1960"]], (c) => c.dateOfBirth && c.dateOfBirth < "1960-06-15"],
  ["a word for a stored letter", [[gender, "=", "female"]], (c) => c.gender === "F"],
  ["the letter itself, beside a word that holds no other", [[gender, "contains", "Male"], [gender, "in", "M;x"]], (c) => c.gender === "M"],
  ["today", [[since, "TODAY"]], (c) => c.customerSince === todayIn(project.timeZone)],
  ["AND before OR", [[state, "=", "OH", "OR"], [churn, ">", "7", "AND"], [value, ">", "600", "OR"]],
    (c) => c.state === "OH" || (n(c.churnRank) > 7 && n(c.lifetimeValue) > 600)],
  ["a connector joins to the next row", [[state, "=", "OH", "AND"], [churn, ">", "7", "OR"], [value, ">", "900"]],
    (c) => (c.state === "OH" && n(c.churnRank) > 7) || n(c.lifetimeValue) > 900],
  ["a field against a target field", [[bill, "<", "", "AND", amount]],
    (c) => c.payments.some((p) => n(c.currentBill) < p.amount), payments],
  ["a shorter target list goes to the rows without a value", [[since, "TODAY", "", "OR"], [state, "=", "TX"], [bill, "<", "", "AND", amount]],
    (c) => c.businessName === "=1+1" || (c.state === "TX" && c.payments.some((p) => n(c.currentBill) < p.amount)), payments],
  ["or to the rows that are named", [[state, "=", "TX"], [bill, ">", "200", "AND", amount]],
    (c) => c.state === "TX" && c.payments.some((p) => p.amount > 200), { ...payments, targetFieldRows: ",1" }],
  ["a target record of today", [[since, "TODAY", "", "AND", paidOn]],
    (c) => c.payments.some((p) => p.paidOn === todayIn(project.timeZone)), payments],
  ["a target's text", [[lastName, "contains", "CANCEL", "AND", noteText]],
    (c) => c.notes.some((note) => note.text.includes("cancel")), { targetDataSource: "Notes" }],
];

test.each(cases)("%s", async (_, rows, holds, more) => {
  const wanted = expected(holds);
  // These two lines guard the case itself. If the condition held for nobody or for everybody, a
  // rule that was ignored altogether could still pass.
  expect(wanted.length).toBeGreaterThan(0);
  expect(wanted.length).toBeLessThan(customers.length);
  expect(await idsOf([await newRule(rows, more)])).toEqual(wanted);
});

test("today is the project's day", async () => {
  // Saved once and evaluated twice below, which shows that TODAY is worked out at evaluation, in
  // the project's time zone, and not stored as a date.
  const id = await newRule([[since, "TODAY"]]);
  // These two are 25 hours apart, so they never share a day.
  const [east, west] = ["Pacific/Kiritimati", "Pacific/Pago_Pago"];
  // Takes the last customer, to leave alone the first ones, which were prepared in beforeAll.
  const { id: personId } = customers.at(-1) as Customer;
  await service.db
    .update(customer)
    .set({ customerSince: todayIn(east) })
    .where(eq(customer.personId, personId));
  expect(await idsOf([id], [], { ...project, timeZone: east })).toContain(personId);
  expect(await idsOf([id], [], { ...project, timeZone: west })).not.toContain(personId);
});

test("Members are the project's own members and no customer", async () => {
  // Containing an empty text holds for anyone whose first name is filled, so this rule brings up
  // the whole source.
  const id = await newRule([[firstName, "contains", ""]], { dataSource: "Members" });
  const members = await service.db
    .select()
    .from(person)
    .where(and(eq(person.projectId, project.id), isNotNull(person.accountId), eq(person.active, true)));
  const selected = await idsOf([id]);
  // An empty selection would also be a subset of the members, so the next check needs this one.
  expect(selected.length).toBeGreaterThan(5);
  // Checks one direction only: whoever is selected is a member, but a member may be left out.
  expect(members.map((member) => member.id)).toEqual(expect.arrayContaining(selected));
});

test("who also works here is selected, and who has merely joined is no employee", async () => {
  const names = { firstName: "Ida", lastName: "Twoplaces" };
  const add = (projectIds: [number, ...number[]], account: NewMember["account"]) =>
    createMember(service.db, { clientId: 11, projectIds, userTypeCode: "ST", account, person: names });
  // Her first project is 22, and the tested project is just an additional one. She must be
  // selected all the same.
  const guest = await add([22, project.id], { loginName: "ida" });
  const outsider = await add([project.id], { loginName: "ida2", isStakeholder: true });
  // Without a type, only the last name counts and both people are found. Each type adds a row
  // joined by AND.
  const ofType = async (...types: string[]) => {
    const rows = types.map<Row>((type) => [302, "=", type, "AND"]);
    return idsOf([await newRule([...rows, [lastName, "=", "Twoplaces"]], { dataSource: "Members" })]);
  };
  expect(await ofType()).toEqual([guest.personId, outsider.personId]);
  expect(await ofType("Employee")).toEqual([guest.personId]);
  expect(await ofType("Stakeholder")).toEqual([outsider.personId]);
  // The same types in Dutch and in French select the same people as the English words.
  expect(await ofType("medewerker")).toEqual([guest.personId]);
  expect(await ofType("Partie prenante")).toEqual([outsider.personId]);
});

/**
 * Selects members by the name of their department, which is field 303.
 */
const inDepartment = async (operator: string, name: string) =>
  idsOf([await newRule([[303, operator, name]], { dataSource: "Members" })]);

test("a renamed department is found by its new name, its first one and a whole translation", async () => {
  // Taken before the renaming, as the list that each later name has to give again.
  const members = await inDepartment("=", "Logistics");
  expect(members.length).toBeGreaterThan(0);
  await service.db
    .update(lookupLabel)
    .set({ text: "Dépôt" })
    .where(and(eq(lookupLabel.kind, "department"), eq(lookupLabel.text, "Logistics")));
  // The new name is found without its accents and capital, and below also by its beginning.
  expect(await inDepartment("=", "depot")).toEqual(members);
  expect(await inDepartment("begins with", "Dep")).toEqual(members);
  // The first name still works, although no label shows it any more.
  expect(await inDepartment("=", "Logistics")).toEqual(members);
  // A translation counts when it is given whole; the next check shows that a part of it finds
  // nobody.
  expect(await inDepartment("in", "Logistiek; Nowhere")).toEqual(members);
  expect(await inDepartment("contains", "istiek")).toEqual([]);
  const id = await newRule([[303, "=", "Logistics"]], { dataSource: "Members" });
  // Everybody selected is in this department, so the least value is its name, and it is shown as
  // renamed.
  expect((await statistics(String(id)))?.find((row) => row.id === 303)?.minValue).toBe("Dépôt");
});

// Builds three departments that have to do with one name, step by step, and asks for that name
// after the second and the third.
test("a renamed department's first name counts until another one of the organisation has it", async () => {
  const { db } = service;
  // The name in the department's own row is its first one, and the label holds the name shown now.
  // They differ only if a text is passed.
  const add = async (clientId: number, name: string, text = name) => {
    const { id } = single(await db.insert(department).values({ clientId, name }).returning());
    await db.insert(lookupLabel).values({ kind: "department", entryId: id, languageId: 1, text });
    return id;
  };
  const addWithMember = async (name: string, text?: string) => {
    const departmentId = await add(11, name, text);
    const names = { firstName: "Ida", lastName: name, departmentId };
    // The department's id keeps the login names apart, as this runs more than once.
    const account = { loginName: `ida${departmentId}` };
    const member: NewMember = {
      clientId: 11,
      projectIds: [21],
      userTypeCode: "ST",
      account,
      person: names,
    };
    return (await createMember(db, member)).personId;
  };
  const renamed = await addWithMember("Garage", "Transport");
  // Belongs to client 12, so it must not take the name away from the renamed department of client
  // 11.
  await add(12, "Garage");
  expect(await inDepartment("=", "Garage")).toEqual([renamed]);
  // Now a department of the same client is shown as Garage. From here on the name means this one
  // alone, whatever the operator.
  const other = await addWithMember("Workshop", "Garage");
  for (const operator of ["=", "in", "contains"])
    expect(await inDepartment(operator, "garage")).toEqual([other]);
  // The department that lost its first name is still found by its present one.
  expect(await inDepartment("=", "Transport")).toEqual([renamed]);
});

describe("in an event", () => {
  test("sixteen full rules of long lists are evaluated, and more are refused", async () => {
    // Sixteen rules of sixteen rows make 256 criteria rows, exactly the number that is allowed.
    // Each list repeats the 1 five hundred times, which must not change who matches.
    const rows = Array<Row>(16).fill([churn, "in", "1;".repeat(500)]);
    const ids = await Promise.all(rows.map(() => newRule(rows)));
    expect(await idsOf(ids)).toEqual(expected((c) => c.churnRank === 1));
    // A single exclude rule on top goes beyond 256, so the rows of exclude rules count as well.
    await expect(idsOf(ids, [demoRules.businesses])).rejects.toThrow("more than 256 criteria rows");
  });

  test("rules give their union, less the exclude rules, and the count says the same", async () => {
    // Both rules match people in Ohio, who must nevertheless appear only once in the union.
    const [ohio, pennsylvania] = [
      await newRule([[state, "=", "OH"]]),
      await newRule([[state, "in", "OH;PA"]]),
    ];
    const leaving = await newRule([[churn, ">", "5"]], { excludeRuleFlag: "Y" });
    // The negation is outside on purpose: an empty churn rank gives NaN, which is not above 5, so
    // these people stay selected. Written as "at most 5", the condition would lose them.
    const wanted = expected((c) => ["OH", "PA"].includes(c.state) && !(n(c.churnRank) > 5));
    expect(await idsOf([ohio, pennsylvania], [leaving])).toEqual(wanted);
    // The flag stored with the rule is enough: listed among the ordinary rules, it still takes
    // people away.
    expect(await idsOf([ohio, pennsylvania, leaving])).toEqual(wanted);
    const rows = await statistics(`${ohio},${pennsylvania},${leaving}`);
    expect(rows?.[0]?.totalRecords).toBe(wanted.length);
  });

  test("no rule, an inactive one and an exclude rule alone select nobody", async () => {
    for (const ids of [[], [demoRules.inactive], [demoRules.businesses]]) {
      expect(await idsOf(ids)).toEqual([]);
      // An empty list of ids joins to "", for which -1 is sent instead. With nobody to describe,
      // there are no rows at all, not rows of zeros.
      expect(await statistics(ids.join() || "-1")).toEqual([]);
    }
  });
});

test("statistics and export describe the selected people, whatever source the request names", async () => {
  const id = await newRule([
    [state, "=", "TX", "OR"],
    [business, "begins with", "="],
  ]);
  const selected = customers.filter((c) => c.state === "TX" || c.businessName === "=1+1");
  // Leaves out customers without a bill, as the database does in its aggregates.
  const bills = selected.flatMap((c) => c.currentBill ?? []);
  const mean = bills.reduce((sum, one) => sum + one) / bills.length;
  // Divides by one less than the number of bills, since the service reports the sample deviation.
  // Dividing by the number itself would give a smaller figure.
  const deviation = Math.sqrt(bills.reduce((sum, one) => sum + (one - mean) ** 2, 0) / (bills.length - 1));
  // Names sources that the rule does not use. The fields of its own source must come back
  // regardless.
  const rows = await statistics(String(id), { dataSource: "Members,Alerts" });
  expect(rows?.find((row) => row.id === bill)).toMatchObject({
    columnName: "Current Bill",
    totalRecords: selected.length,
    minValue: Math.min(...bills).toFixed(2),
    maxValue: Math.max(...bills).toFixed(2),
    averageValue: mean.toFixed(2),
    standardDeviation: deviation.toFixed(2),
    missingValuesPercentage: (100 * (1 - bills.length / selected.length)).toFixed(2),
  });
  // Texts have a least and a greatest value but no mean or deviation, and these come back as empty
  // texts.
  expect(rows?.find((row) => row.id === state)).toMatchObject({
    maxValue: "TX",
    averageValue: "",
    standardDeviation: "",
  });
  // Shows the word and not the stored letter F.
  expect(rows?.find((row) => row.id === gender)?.minValue).toBe("Female");
  // On the page a day reads like "Mar 5, 1950", while the file below has it as 1950-03-05.
  expect(rows?.find((row) => row.id === born)?.minValue).toMatch(/^[A-Z][a-z]{2} \d+, 19\d\d$/);

  const body = { ...place, id, fileName: "RuleData.csv", resultOutputColumns: "", dataSource: "Members,-1" };
  const { fileUrl = "" } = await admin.call(root, "downloadRuleReport", body);
  // Fetches the file inside the process, with only the path of its address and the cookie of the
  // same person.
  const file = await service.app.inject({
    url: new URL(fileUrl).pathname,
    headers: { cookie: admin.cookie },
  });
  const [head, ...lines] = file.body.trim().split("\n");
  // The file has the same columns in the same order as the statistics.
  expect(head?.split(",")).toEqual(rows?.map((row) => row.columnName));
  // The account number is the first column, so splitting at the first comma is enough to compare
  // the people and their order.
  expect(lines.map((line) => line.split(",")[0])).toEqual(selected.map((c) => c.accountNumber));
  // The apostrophe in front makes a spreadsheet show the name as text instead of calculating 2.
  expect(file.body).toContain(",'=1+1,");
  expect(file.body).toMatch(/,19\d\d-\d\d-\d\d,/);
});
