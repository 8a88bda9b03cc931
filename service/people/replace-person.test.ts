/*
 * Saves entries through the people form of a running test service and checks what becomes of an
 * account when its user type, name or address changes, above all under the two answers to
 * isSamePerson. One service and one admin serve all tests, so what a test saves is still there for
 * the later ones. Most saves go through change, which opens an entry and sends it back together
 * with the form as it was opened. The outcome is then judged by sign-ins, stored rows and mails.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { single } from "../core/database";
import { accountMenu, accountRole, menuEntry, role } from "../tables/menus";
import { account, reportsTo } from "../tables/people";
import { openBrowser } from "../testing/browser";
import { addReporter, chooseByLink, mailsTo, proveMailbox } from "../testing/credentials";
import { configuration, peopleTools } from "../testing/people";
import { type Person, startTestService, type TestService } from "../testing/service";

let service: TestService;
let admin: Person;
/**
 * The tools get a function and not the service itself, because beforeAll assigns it only after
 * this line has run.
 */
const { add, edit, record, stored } = peopleTools(() => service);

beforeAll(async () => {
  service = await startTestService();
  admin = await service.as("admin");
});
afterAll(() => service.close());

/**
 * Gives a list, since a closed account and its successor can share one address.
 */
const accountsAt = (address: string) => service.db.select().from(account).where(eq(account.emailId, address));
/**
 * Opens a browser for each attempt, so no earlier session helps. The result is undefined where the
 * answer carries no user, which is how the tests recognise a refused sign-in.
 */
const signIn = async (loginName: string, password: string) =>
  (await openBrowser(service.app)("authenticate", { loginName, password })).user?.userId;

/** Opens the entry at an address in the form, for a colleague to come in between. */
async function openEntry(loginName: string, fields = {}) {
  const found = await record(admin, loginName);
  if (!found) throw new Error(`${loginName} was not found.`);
  const { isStakeholder, classId, reportToId: reportToStr } = found;
  // A saved grade of 1 counts as the choice of an employee and ends the stakeholder flag, as the
  // first test shows. A stakeholder of that grade therefore goes back as -1, unless the changes
  // name a grade.
  const grade = isStakeholder && found.grade === "1" ? "-1" : found.grade;
  const place = { grade, classId: classId || "0", loginTypeId: "", reportToStr };
  const shown = { ...found, ...place, middleName: "", ...fields };
  // What was shown is fixed when the entry is opened. Whatever is edited between opening and
  // saving is missing from both the entry sent and the loaded form, as it would be for a colleague
  // with an old page.
  return async (changes: object) => {
    const request = { clientId: -1, userId: 0, projectId: -1 };
    const poi = { ...shown, ...changes };
    const answer = await admin.call(configuration, "savePoi", { ...request, poi, loaded: { poi: shown } });
    // A save made this way has to succeed. Refusals are tested through edit, which hands the
    // answer back.
    expect(answer.responseCode, answer.responseMessage).toBe(100);
  };
}
const change = async (loginName: string, changes: object) => (await openEntry(loginName))(changes);

/** Somebody who has been in. */
async function addUsed(email: string, names: object) {
  // Grade 2 is only a default, which the names given may override.
  await add(admin, email, { grade: 2, ...names });
  await chooseByLink(service, email, "own-secret-1");
  const id = await signIn(email, "own-secret-1");
  // A failed sign-in gives undefined and stops the test here, before its id is compared with
  // anything.
  expect(id).toBeGreaterThan(0);
  return id;
}

test("a stakeholder becomes a team lead who reads praise alone, and by way of an employee one who reads all", async () => {
  await change("stakeholder", { grade: 2 });
  expect((await stored("stakeholder")).account).toMatchObject({ userTypeId: 2, isStakeholder: true });
  // The saves run one after the other, since the second has to open what the first stored. Grade 1
  // clears the flag, and the step back to 2 then finds none to keep, whereas the direct step above
  // kept it.
  for (const grade of [1, 2]) await change("stakeholder", { grade });
  expect((await stored("stakeholder")).account).toMatchObject({ userTypeId: 2, isStakeholder: false });
});

test.each<[string, { email?: string; isSamePerson?: boolean }]>([
  ["a change", {}],
  ["taking a place", { email: "head@right.example", isSamePerson: false }],
])("a stakeholder who becomes an administrator by %s reads all reports", async (_, more) => {
  const { loginName } = await addReporter(service, { isStakeholder: true });
  // Grade 3 comes first, because only a manager can be an administrator. That step alone keeps the
  // flag, so its loss below is due to isAdmin.
  await change(loginName, { grade: 3 });
  expect((await stored(loginName)).account.isStakeholder).toBe(true);
  await change(loginName, { isAdmin: true, ...more });
  // When a place is taken, the administrator is the account at the new address, so the lookup
  // follows that address.
  const { account: made } = await stored(more.email ?? loginName);
  expect(made).toMatchObject({ isAdmin: true, isStakeholder: false });
});

test("somebody of the demo signs in as before once the address was corrected", async () => {
  // This login name is not the address, so both it and the password outlast the correction, and
  // the id stays 101.
  await change("reporter", { email: "mara@norvale.example", isSamePerson: true });
  expect(await signIn("reporter", "Concern-2026")).toBe(101);
});

test("a place is taken over as it is now, also without a department or an active superior", async () => {
  const superior = (await stored("teamlead")).account.id;
  await add(admin, "kim@typo.example", { grade: 2, middleName: "Jan", reportToStr: String(superior) });
  const mistyped = (await stored("kim@typo.example")).account.id;
  const { db } = service;
  // A role and a menu entry given by hand show that a successor receives more than what the user
  // type brings.
  const given = { clientId: 11, name: "First aiders" };
  const { id: roleId } = single(await db.insert(role).values(given).returning());
  await db.insert(accountRole).values({ accountId: mistyped, roleId });
  const { id: menuId } = single(await db.select().from(menuEntry).limit(1));
  await db.insert(accountMenu).values({ accountId: mistyped, menuId, granted: true });
  // The form is opened while the grade is 2. The edit to 1 and the closing of the superior come
  // afterwards, so the form is out of date when it is saved.
  const save = await openEntry("kim@typo.example");
  await edit(admin, "kim@typo.example", { grade: 1 });
  await service.db.update(account).set({ active: false }).where(eq(account.id, superior));
  await save({ email: "kim@right.example", isSamePerson: false });
  // The superior is the team lead shared by the whole service, and has to be active again for
  // later tests.
  await service.db.update(account).set({ active: true }).where(eq(account.id, superior));
  const kim = await stored("kim@right.example");
  // User type 1 shows that the stored entry counts and not the 2 in the old form, since grade was
  // not among the changes.
  expect(kim).toMatchObject({ account: { userTypeId: 1 }, person: { middleName: "Jan" } });
  const superiors = service.db.select().from(reportsTo).where(eq(reportsTo.accountId, kim.account.id));
  expect(await superiors).toMatchObject([{ managerId: superior }]);
  const roles = db
    .select({ name: role.name })
    .from(accountRole)
    .innerJoin(role, eq(role.id, accountRole.roleId))
    .where(eq(accountRole.accountId, kim.account.id));
  // Compared as sets, because the query sets no order. Reporter is the built-in role of the new
  // grade, and the other one was given by hand.
  expect(new Set((await roles).map(({ name }) => name))).toEqual(new Set(["Reporter", given.name]));
  const menus = db.select().from(accountMenu).where(eq(accountMenu.accountId, kim.account.id));
  expect(await menus).toMatchObject([{ menuId, granted: true }]);

  const stakeholder = await addReporter(service, { isStakeholder: true });
  await change(stakeholder.loginName, { email: "holder@right.example", isSamePerson: false });
  expect((await stored("holder@right.example")).account.isStakeholder).toBe(true);
  await add(admin, "boss@typo.example", { grade: 3, isAdmin: true });
  // With isAdmin undefined in the loaded form and in the saved entry alike, the request says
  // nothing about that right. The successor still has to hold it.
  const saveOlderForm = await openEntry("boss@typo.example", { isAdmin: undefined });
  await saveOlderForm({ email: "boss@right.example", isSamePerson: false });
  expect((await stored("boss@right.example")).account.isAdmin).toBe(true);
});

test.each([true, false])(
  "a wrong Yes is taken back by the earlier name and address (same person: %s)",
  async (isSamePerson) => {
    const [ann, bob] = [`ann.${isSamePerson}@mail.example`, `bob.${isSamePerson}@mail.example`];
    const id = await addUsed(ann, { firstName: "Ann", lastName: "Lee" });
    // The entry can still be opened under the first address afterwards, as the next step does,
    // although the account's address is now Bob's.
    await change(ann, { firstName: "Bob", lastName: "Ray", email: bob, isSamePerson: true });
    await change(ann, { firstName: "Ann", lastName: "Lee", email: ann, isSamePerson });
    // Same id and same password: whichever answer takes the mistake back, Ann is in her own
    // account again.
    expect(await signIn(ann, "own-secret-1")).toBe(id);
    // Bob's address has to be free by now, so that adding him leaves exactly one account there.
    expect((await add(admin, bob, { firstName: "Bob", lastName: "Ray" })).responseCode).toBe(100);
    expect(await accountsAt(bob)).toHaveLength(1);
  },
);

test("a wrong No is taken back the same way, with whoever reports to the person", async () => {
  const email = "office@mail.example";
  const id = await addUsed(email, { firstName: "Cleo", lastName: "Old" });
  await add(admin, "sub@mail.example", { firstName: "Sub", reportToStr: String(id) });
  // The address stays and only the person changes: Cleo's account is closed, and Dora gets one of
  // her own, which Cleo's password does not open.
  await change(email, { firstName: "Dora", lastName: "New", isSamePerson: false });
  expect(await signIn(email, "own-secret-1")).toBeUndefined();
  const dora = (await accountsAt(email)).find(({ active }) => active);
  // Both accounts share the address, so the active one gets a login name of its own, by which the
  // form can open it and not Cleo's.
  await service.db
    .update(account)
    .set({ loginName: "dora.new" })
    .where(eq(account.id, Number(dora?.id)));
  // The answer is No once more, but name and address are those of the closed account. That account
  // opens again with its old id and password, and its subordinate reports to it as before.
  await change("dora.new", { firstName: "Cleo", lastName: "Old", isSamePerson: false });
  expect(await signIn(email, "own-secret-1")).toBe(id);
  const sub = (await stored("sub@mail.example")).account.id;
  const superiors = service.db.select().from(reportsTo).where(eq(reportsTo.accountId, sub));
  expect(await superiors).toMatchObject([{ managerId: id }]);
});

test("after a wrong Yes, a No keeps the predecessor's account from the successor", async () => {
  const [post, own] = ["post@mail.example", "otto@mail.example"];
  const id = await addUsed(post, { firstName: "Anna", lastName: "Weber" });
  await change(post, { firstName: "Otto", lastName: "Lang", email: own, isSamePerson: true });
  // Only the address returns while the name stays Otto's, so this does not count as Anna coming
  // back. Her password fails, and the one chosen next belongs to another account.
  await change(post, { email: post, isSamePerson: false });
  expect(await signIn(post, "own-secret-1")).toBeUndefined();
  await chooseByLink(service, post, "successors-secret");
  expect(await signIn(post, "successors-secret")).not.toBe(id);
  // The answer to that No was lost, and the same form is saved with another change.
  const lost = { before: { isSamePerson: false } };
  // Uses edit, as change would insist on success where a refusal is expected here.
  expect(await edit(admin, post, { address1: "1 Quay" }, lost)).toMatchObject({
    messageKey: "people_alreadyReplaced",
  });
});

test("a successor starts anew after a wrong Yes, and is out once it is taken back", async () => {
  const email = "desk@mail.example";
  const id = await addUsed(email, { firstName: "Finn", lastName: "Old" });
  await change(email, { firstName: "Gina", lastName: "New", isSamePerson: true });
  const gina = openBrowser(service.app);
  // Gina has to prove the mailbox first, and in the same browser, before she asks for the account
  // whose password she may choose.
  await proveMailbox(service, gina, email);
  const { accountId } = await gina("forgotPassword", { loginName: email });
  const password = "successors-secret";
  await gina("chooseFirstPassword", { accountId, newPassword: password, confirmPassword: password });
  // A higher id than Finn's means that she got a separate account, although the form had said Yes.
  expect(await signIn(email, password)).toBeGreaterThan(id);
  await change(email, { firstName: "Finn", lastName: "Old", isSamePerson: false });
  expect(await signIn(email, password)).toBeUndefined();
});

test("a new address that was mistyped closes no account, unless a stranger has come in by it", async () => {
  const id = await addUsed("eva@mail.example", { firstName: "Eva", lastName: "Berg" });
  await change("eva@mail.example", { email: "eva.nwe@mail.example", isSamePerson: true });
  // Nobody came in by the mistyped address, so despite the No Eva keeps her id and her password.
  await change("eva@mail.example", { email: "eva.new@mail.example", isSamePerson: false });
  expect(await signIn("eva.new@mail.example", "own-secret-1")).toBe(id);

  await add(admin, "ida@mail.example", { firstName: "Ida", lastName: "Holm", grade: 2 });
  await change("ida@mail.example", { email: "idda@mail.example", isSamePerson: true });
  // Ida herself has never signed in. Whoever chooses a password at the mistyped address is a
  // stranger, and the next correction has to shut that password out.
  await chooseByLink(service, "idda@mail.example", "strangers-secret");
  await change("idda@mail.example", { email: "ida@mail.example", isSamePerson: false });
  expect(await signIn("idda@mail.example", "strangers-secret")).toBeUndefined();
});

test("whoever is added again at another address does not open the closed account of a stranger", async () => {
  const names = { firstName: "Lea", lastName: "Voss" };
  const [typo, right] = ["leaa@mail.example", "lea@mail.example"];
  // The person who comes in by the mistyped address plays the stranger here, and the account is
  // closed before Lea is added again under the same names.
  await addUsed(typo, names);
  await change(typo, { email: right, isSamePerson: true });
  await change(typo, { active: "N" });
  expect((await add(admin, right, names)).responseCode).toBe(100);
  expect(await signIn(typo, "own-secret-1")).toBeUndefined();
});

test("a change of address is told to the proved mailbox, and a number whole to nobody else", async () => {
  const [old, typo] = ["mia@mail.example", "miaa@mail.example"];
  await addUsed(old, { firstName: "Mia", lastName: "Roth" });
  await change(old, { email: typo, isSamePerson: true });
  // Looks at the first mail in the list, which the steps below rely on being the latest.
  const isToConfirm = async () => (await mailsTo(service, old))[0]?.includes("“Confirm address”");
  expect(await isToConfirm()).toBe(true);
  // The account now has the mistyped address, which nobody has proved. The 13 characters of the
  // number arrive there as 11 asterisks and 58, while the old mailbox still has the change of
  // address as its latest mail.
  await change(old, { cellPhone: "+442079460958" });
  const told = async (address: string) => (await mailsTo(service, address))[0]?.split("\n")[0];
  expect(await told(old)).toMatch(/The address of your account .* is now miaa@mail.example\.$/);
  expect(await told(typo)).toMatch(/ is now: \*{11}58$/);
  await change(old, { email: old, isSamePerson: true });
  // The old address was proved before, so going back to it asks for no confirmation, and the next
  // number is told there in full.
  expect(await isToConfirm()).toBe(false);
  await change(old, { cellPhone: "+442079460959" });
  expect(await told(old)).toMatch(/ is now: \+442079460959$/);
  // The one mail there is the masked number: neither change of address was told to the mistyped
  // mailbox.
  expect(await mailsTo(service, typo)).toHaveLength(1);
});
