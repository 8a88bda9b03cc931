/*
 * Tests how people come into an account: by an invitation, an invite code, a forgotten password,
 * the HR portal, a Keycloak or a public form. Most cases put an address or name on record that may
 * belong to somebody else, and then check which account opens, whose reports are seen and which
 * links, passwords and sessions still work. One service and its database serve all tests, so each
 * uses addresses of its own. A second app over the same database accepts tokens of another
 * identity server.
 */
import * as argon2 from "@node-rs/argon2";
import { and, eq } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { firstPasswordDue, severalOrganisations, startsAnew } from "../../contract/code-step";
import { endpointPath } from "../../contract/roots";
import { buildApp } from "../app";
import { readConfig } from "../core/config";
import { areAnswersRight, hashAnswers, storeAnswers } from "../credentials/questions";
import { operatorCommand } from "../sign-up/operator";
import { client, inviteCode } from "../tables/clients";
import { concern } from "../tables/concerns";
import { accountMenu } from "../tables/menus";
import { account, accountProject, person, reportsTo } from "../tables/people";
import { openBrowser } from "../testing/browser";
import { addConcern } from "../testing/concerns";
import {
  addReporter,
  chooseByLink,
  invitationTo,
  mailedPassword,
  mailsTo,
  proveMailbox,
  registrationPath,
} from "../testing/credentials";
import { type IdentityServer, startIdentityServer } from "../testing/identity";
import { administration, configuration, grantAllMenus, peopleTools } from "../testing/people";
import { portalKey, portalToken } from "../testing/portal";
import { type Person, startTestService, type TestService } from "../testing/service";

let service: TestService;
let elsewhere: IdentityServer;
/** The same service with another identity server. */
let switched: TestService["app"];
/**
 * Both are filled in by beforeAll; the cast spares every use a check for undefined.
 */
let [admin, founder] = [] as unknown as [Person, Person];
/**
 * The tools get a function instead of the service, since there is no service yet when this line
 * runs.
 */
const { add, edit, stored } = peopleTools(() => service);
const newBrowser = () => openBrowser(service.app);
type Browser = ReturnType<typeof newBrowser>;

beforeAll(async () => {
  service = await startTestService({ HR_PORTAL_KEY: portalKey });
  elsewhere = await startIdentityServer();
  const settings = { DATA_DIR: service.dataDir, IDENTITY_URL: elsewhere.issuer };
  // It is given the database of the first app, so an account changed through one is seen through
  // the other.
  switched = await buildApp(readConfig(settings), service.db);
  admin = await service.as("admin");
  const [emailId, browser] = ["stranger@mail.example", newBrowser()];
  // The registration below goes through the same requests as a page would send, and proving the
  // mailbox is the step before it. The founder is thus the administrator of an organisation apart
  // from that of admin.
  await proveMailbox(service, browser, emailId);
  const names = {
    firstName: "Sam",
    lastName: "Strange",
    mobileNumber: 8888888888,
    companyName: "Strange Ltd",
  };
  const form = { ...names, emailId, password: "a-secret-1", country: "USA", registerType: "S" };
  expect((await browser(`${registrationPath}register`, form)).responseCode).toBe(201);
  founder = await service.as(emailId);
});
afterAll(async () => {
  // Closed before the service whose database it shares.
  await switched.close();
  await service.close();
  elsewhere.close();
});

/**
 * Each sign-in has a browser of its own, so that no result rests on an earlier session. The tests
 * pass clientId in more when they answer the question which organisation is meant.
 */
const signIn = (loginName: string, password: string, more = {}) =>
  newBrowser()("authenticate", { loginName, password, ...more });
const change = async (loginName: string, changes: Parameters<typeof edit>[2], before?: typeof changes) => {
  // An edit is sent with a class, and the team lead's department serves as one. The changes are
  // spread after it, so a test may replace it. The record is found by login name, which stays the
  // same when the address changes.
  const classId = (await stored("teamlead")).person.departmentId ?? 0;
  return edit(admin, loginName, { classId, ...changes }, { before });
};
/** Somebody else corrects the record. */
const redirect = async (loginName: string, email: string) =>
  expect((await change(loginName, { email })).responseCode).toBe(100);
/**
 * Finds closed accounts too, so a length of one means that no second account was made at all.
 */
const accountsOf = (address: string) => service.db.select().from(account).where(eq(account.emailId, address));
/**
 * Shared by every form here that chooses a password, which is why later sign-ins use "own-secret".
 */
const passwords = { newPassword: "own-secret", confirmPassword: "own-secret" };

/** Whoever has shown to read a mailbox goes on as the page for a forgotten password does. */
async function recoverBy(mailbox: string, loginName = mailbox) {
  const browser = newBrowser();
  // The mailbox that is proved may differ from the name typed in. An account that has both an
  // address and another login name is recovered by that login name.
  await proveMailbox(service, browser, loginName, mailbox);
  const answer = await browser("forgotPassword", { loginName });
  // Only an account still without a password goes on to choose one. Any other answer is returned
  // as it stands, for instance 100 after a password was mailed, or the question which organisation
  // is meant.
  if (answer.responseCode !== firstPasswordDue) return { browser, answer };
  await browser("chooseFirstPassword", { accountId: answer.accountId, ...passwords });
  return { browser, answer: await browser("authenticate", { loginName, password: "own-secret" }) };
}

async function fromPortal(sub: string, mayStartAnew = true) {
  // The random part gives each token its own jti, so a second visit under the same name does not
  // repeat the first token. With mayStartAnew false, the portal must ask before it opens a new
  // account.
  const [browser, hcmToken] = [newBrowser(), await portalToken({ sub, jti: `${sub} ${Math.random()}` })];
  return { browser, answer: await browser("authenticateWithHcm", { hcmToken, mayStartAnew }) };
}

async function fromKeycloak(email: string) {
  const claims = { jti: email, azp: "quorvane", preferred_username: "somebody", email, email_verified: true };
  // Sent to the switched app, the only one whose settings name the issuer that signs this token.
  // The address is claimed as verified, and the tests rely on that address, as the user name is
  // the same for all.
  const answer = await switched.inject({
    method: "POST",
    url: endpointPath(administration, "authenticateByUsername"),
    headers: { authorization: `Bearer  ${await elsewhere.sign(claims)}`, realm: "norvale" },
    payload: { loginName: "somebody" },
  });
  // The request went past any browser, so the one returned here is new and not signed in. Tests
  // that read on through it must leave this way out.
  return { browser: newBrowser(), answer: answer.json() };
}

describe("somebody who was added", () => {
  test("chooses a password by one link, once, and is in", async () => {
    const email = "tina@norvale.example";
    await add(admin, email);
    const invitation = await invitationTo(service, email);
    const browser = newBrowser();
    const opened = await browser("openInvitation", { invitation });
    expect(opened).toMatchObject({
      clientName: "Norvale Stakeholder",
      loginName: email,
      isPassResetQue: "N",
      mayStartAnew: false,
    });
    // A function, because it is sent twice: the first time it sets the password, the second time
    // it must be refused. The language chosen along with the password has to appear at the next
    // sign-in.
    const choose = () =>
      browser("chooseFirstPassword", { accountId: opened.accountId, languageId: 7, ...passwords });
    expect((await choose()).loginName).toBe(email);
    expect(await browser("authenticate", { loginName: email, password: "own-secret" })).toMatchObject({
      responseCode: 100,
      user: { languageId: 7 },
    });
    // Using the link ends it in both respects: the browser that opened it may not choose again,
    // and opening it once more finds nothing.
    expect([
      (await choose()).responseCode,
      (await browser("openInvitation", { invitation })).responseCode,
    ]).toEqual([403, 205]);
    // An empty text, a wrong shape, a genuine link with one more character, and a genuine link
    // with the number at its start exchanged. All get the same answer as a used link, so none
    // tells what was wrong.
    for (const forged of ["", "1-2-3", `${invitation}x`, invitation.replace(/^\d+/, "105")])
      expect((await browser("openInvitation", { invitation: forged })).responseCode).toBe(205);
  });

  test("at a mistyped address stays outside, also by a password that is hashed while that is corrected", async () => {
    const [email, right, browser] = ["hashed@norvale.example", "right.hashed@norvale.example", newBrowser()];
    await add(admin, email);
    const { accountId } = await browser("openInvitation", { invitation: await invitationTo(service, email) });
    // Taken before the spy is set. The replacement below would otherwise call the spy instead of
    // the real function.
    const { hash } = argon2;
    // Puts the correction of the address exactly between the check of the request and the writing
    // of the password. Hashing takes time, and a check made only before it would let the password
    // of the wrong person onto the corrected account.
    const hashing = vi.spyOn(argon2, "hash").mockImplementationOnce(async (...request) => {
      await edit(admin, email, { email: right });
      return hash(...request);
    });
    expect((await browser("chooseFirstPassword", { accountId, ...passwords })).responseCode).toBe(403);
    hashing.mockRestore();
    // The account is the same one, now under the right address, and still waits for its first
    // password.
    expect((await stored(right)).account).toMatchObject({ id: accountId, passwordHash: null });
  });

  test("gets in by the code of a forgotten password as well, without another mail", async () => {
    const email = "tom@norvale.example";
    await add(admin, email);
    const { answer } = await recoverBy(email);
    expect(answer.user).toMatchObject({ loginName: email });
    // One mail came when the account was added and one with the code. Choosing the password sends
    // no third.
    expect(await mailsTo(service, email)).toHaveLength(2);
  });

  test("opens the same account with the invite code of the own school", async () => {
    const email = "pia@norvale.example";
    // Entered with a hyphen, while the form below has a space: both spellings must count as the
    // same name. Grade 2 makes her a team lead.
    await add(admin, email, { firstName: "Pia-Lou", lastName: "Beck", grade: 2 });
    const [invite] = await service.db.select().from(inviteCode).where(eq(inviteCode.projectId, 21));
    const browser = newBrowser();
    await proveMailbox(service, browser, email);
    const form = {
      inviteCode: invite?.code,
      loginName: "pia",
      email,
      firstName: "Pia Lou",
      lastName: "Beck",
      gender: "F",
      ...passwords,
    };
    // Her brother reads the same mailbox. A short form may be hers or a sister's: only she can know.
    for (const firstName of ["Paul", "Pia", "Pia Lou Ann"]) {
      // The refusals leave the proof of the mailbox in place, since the matching form after the
      // loop succeeds in the same browser without a new code.
      const refusal = { responseCode: 200, messageKey: "credentials_othersInvitation" };
      expect(await browser("changePasswordExcludeQuestion", { ...form, firstName })).toMatchObject(refusal);
    }
    expect((await browser("changePasswordExcludeQuestion", form)).responseCode).toBe(100);
    // Role and address come from the entry that the administrator made, not from the invite code.
    expect((await signIn("pia", "own-secret")).user).toMatchObject({ userTypeCode: "TH", emailId: email });
    // The code is for employees, and she was entered as a team lead.
    expect((await mailsTo(service, email))[0]).toContain("under “Inbox”");
    expect(await accountsOf(email)).toHaveLength(1);
    // Now she is told, once she has proved the address again.
    const ask = (firstName: string) => {
      const asked = { email, inviteCode: invite?.code, firstName, lastName: "Beck" };
      return browser("validateEmail", asked);
    };
    // The proof was used up by the registration. Without it the form says "Available" although the
    // account exists, so that nobody can find out by asking.
    expect((await ask("Pia Lou")).responseMessage).toBe("Available");
    await proveMailbox(service, browser, email);
    expect(await ask("Pia Lou")).toMatchObject({
      messageKey: "credentials_signInOrRecover",
      mayRecover: true,
    });
    // With the mailbox proved, another first name learns that the address is taken, but is not
    // offered a way into the account.
    const others = await ask("Paul");
    expect(others).toMatchObject({ responseCode: -1, messageKey: "credentials_othersAccount" });
    expect(others.mayRecover).toBeUndefined();
    expect(
      (await browser("changePasswordExcludeQuestion", { ...form, loginName: "pia2" })).responseCode,
    ).toBe(200);
  });

  // The first link dies with the correction, so whoever reads the wrong mailbox can't use it
  // later. The right mailbox gets a link of its own, and the login name follows the address.
  test("under a mistyped address gets the mail anew when it is corrected", async () => {
    const [wrong, right] = ["typo@norvale.example", "right@norvale.example"];
    await add(admin, wrong);
    const lost = await invitationTo(service, wrong);
    await edit(admin, wrong, { email: right });
    expect((await newBrowser()("openInvitation", { invitation: lost })).responseCode).toBe(205);
    await chooseByLink(service, right, "own-secret");
    expect((await signIn(right, "own-secret")).user).toMatchObject({ loginName: right });
  });
});

test("a stakeholder who becomes an employee keeps account, password and phone number", async () => {
  const email = "stella@mail.example";
  const notificationMobile = "+442079460998";
  const joined = { loginName: email, emailId: email, isStakeholder: true, notificationMobile };
  // The reporter gets the password "first-secret" and the name that the administrator enters
  // below. The matching name makes it the same person, so the entry takes over the account instead
  // of opening a second one.
  const { accountId } = await addReporter(service, joined);
  const names = { firstName: "Ada", lastName: "Quinn" };
  expect((await add(admin, email, names)).responseCode).toBe(100);
  expect((await signIn(email, "first-secret")).user).toMatchObject({
    userId: accountId,
    stackHolderuser: false,
  });
  expect((await stored(email)).account).toMatchObject({ notificationMobile });
  // Now that the stakeholder is an employee, adding the same person again is refused.
  expect((await add(admin, email, names)).messageKey).toBe("editaccount_validationemailid");
});

test("where a password or a mailbox fits several organisations, one question decides", async () => {
  const email = "two.jobs@mail.example";
  const own = { loginName: email, emailId: email };
  // Both accounts share login name, address and password, so nothing typed in tells them apart. A
  // sign-in settles it by clientId, a recovery by accountId.
  await addReporter(service, own);
  const { accountId } = await addReporter(service, own, { clientId: 12, projectId: 23 });
  const asked = await signIn(email, "first-secret");
  expect(asked).toMatchObject({
    responseCode: severalOrganisations,
    organisations: [
      { clientName: "Norvale Stakeholder" },
      { clientId: 12, clientName: "KESTRIN Services Ltd" },
    ],
  });
  expect((await signIn(email, "first-secret", { clientId: 12 })).user.userId).toBe(accountId);

  const { browser, answer } = await recoverBy(email);
  expect(answer).toMatchObject({ responseCode: severalOrganisations, organisations: [{}, { accountId }] });
  expect((await browser("forgotPassword", { loginName: email, accountId })).responseCode).toBe(100);
  const [mail = ""] = await mailsTo(service, email);
  // The first mail in the list is the newest, and the new password is a line of just twelve
  // letters or digits in it. Were none found, the empty text would fail the sign-in and so the
  // test.
  expect((await signIn(email, /^\w{12}$/m.exec(mail)?.[0] ?? "")).user).toMatchObject({ userId: accountId });
});

test("an account from before proves its address with the code of the next sign-in", async () => {
  // With provedEmail null, nobody has shown yet that the address on record is the owner's.
  const { loginName, emailId } = await addReporter(service, {
    provedEmail: null,
    notificationMobile: "+442079460999",
  });
  const browser = newBrowser();
  const { user } = await browser("authenticate", { loginName, password: "first-secret" });
  // The password is right, but the session is only half open: a code is due, other calls get 428,
  // and the phone number on record is not shown.
  expect(user).toMatchObject({ isOtp: "Y", emailId, notificationMobile: null });
  expect((await browser("loadClients", {})).responseCode).toBe(428);
  await browser("sendOTPByType", { loginName, otpSendType: "email" });
  const code = /\d{6}/.exec((await mailsTo(service, emailId))[0] ?? "")?.[0];
  // The code goes in the password field. It also proves the address, so the following sign-in asks
  // for none.
  expect((await browser("multifactorAuthenticate", { loginName, password: code })).responseCode).toBe(200);
  expect((await browser("loadClients", {})).responseCode).toBe(100);
  expect((await signIn(loginName, "first-secret")).user.isOtp).toBe("N");
});

/**
 * Asks for the list of reports as the given user, through that user's own session. Client and
 * project are those of a reporter added without other settings, so this fits accounts of that
 * organisation only.
 */
async function reportsOf(browser: Browser, userId: number) {
  const asked = { userId, clientId: 11, projectId: 21, languageId: 1, searchText: "-1" };
  const path = endpointPath("restVoxtrelWorkListWsUrl", "loadStudentVoxtrelWorklist");
  return (await browser(path, asked)).studentVoxtrelWorklist;
}

describe("whoever comes in by a name that somebody else has put in starts anew", () => {
  test.each<[string, (typed: string) => Promise<{ browser: Browser; answer: { user: { userId: number } } }>]>(
    [
      ["a changed address", (typed) => recoverBy(typed)],
      ["the HR portal's name", fromPortal],
      ["a Keycloak's address", fromKeycloak],
    ],
  )("by %s", async (way, comeIn) => {
    // Gives each case an address of its own in the common database: "the HR portal's name" becomes
    // "the-hr-portal-s-name".
    const slug = way.replace(/\W+/g, "-").toLowerCase();
    // firstSignInAt marks an account in use. Together with the superior and the report added next,
    // it gives the account something that may move and something that must not.
    const { accountId, loginName, emailId } = await addReporter(service, { firstSignInAt: new Date() });
    await service.db.insert(reportsTo).values({ managerId: 103, accountId });
    const id = await addConcern(service.db, { by: loginName });
    const typed = `${slug}@mail.example`;
    await redirect(loginName, typed);
    // The owner is told of the change at the old address, which is the one place where a wrong
    // correction would be noticed.
    expect((await mailsTo(service, emailId))[0]).toContain(typed);
    const before = await stored(loginName);

    const { browser, answer } = await comeIn(typed);
    // Login name, organisation and role are those of the entry, yet the account behind them is
    // another. Whoever put the name in may have erred, so the reports stay out of reach.
    expect(answer.user).toMatchObject({ loginName, clientId: 11, userTypeCode: "ST" });
    expect(answer.user.userId).not.toBe(accountId);
    // The Keycloak way returns a browser without a session, so the list can't be asked for there.
    // The check on the reporter of the concern below covers all three ways.
    if (way !== "a Keycloak's address") expect(await reportsOf(browser, answer.user.userId)).toEqual([]);
    // All but the reports has moved, and nothing finds the old account.
    const after = await stored(loginName);
    // The very same row now points to the new account; no copy is made, as the last query on the
    // old account shows.
    expect(after.person).toEqual({ ...before.person, accountId: answer.user.userId });
    const superiors = service.db.select().from(reportsTo).where(eq(reportsTo.accountId, answer.user.userId));
    expect(await superiors).toMatchObject([{ managerId: 103 }]);
    expect(await service.db.select().from(concern).where(eq(concern.id, id))).toMatchObject([
      { reporterId: accountId },
    ]);
    // The login name now belongs to the new account, which does not know the old password.
    expect((await signIn(loginName, "first-secret")).responseCode).toBe(297);
    const { users = [] } = await admin.call(administration, "loadUsers", { clientId: 11 });
    expect(users.map(({ userId }) => userId)).not.toContain(accountId);
    expect(await service.db.select().from(person).where(eq(person.accountId, accountId))).toEqual([]);
    // From now on, it is the same account.
    expect((await comeIn(typed)).answer.user?.userId ?? answer.user.userId).toBe(answer.user.userId);
  });

  // The address on record decides nothing against proof from the owner. The old address still
  // signs in with the password while another stands on record, and after it is restored, the
  // mailbox recovers the old account and no new one is begun.
  test("but the owner's own password and mailbox open the old one", async () => {
    const { accountId, loginName, emailId } = await addReporter(service, { firstSignInAt: new Date() });
    await redirect(loginName, "boss@mail.example");
    expect((await signIn(emailId, "first-secret")).user.userId).toBe(accountId);
    await redirect(loginName, emailId);
    expect((await recoverBy(emailId, loginName)).answer.responseCode).toBe(100);
  });

  test("but from the HR portal not before a question, and until then the password opens the old one", async () => {
    const { accountId, loginName } = await addReporter(service, { firstSignInAt: new Date() });
    const corrected = "corrected@mail.example";
    await redirect(loginName, corrected);
    const { browser, answer } = await fromPortal(corrected, false);
    // The answer is only a question: no session is opened, and nothing has moved yet. The password
    // therefore still finds the old account, even by the corrected address.
    expect(answer).toMatchObject({ responseCode: startsAnew });
    expect((await browser("loadClients", {})).responseCode).toBe(401);
    expect((await signIn(corrected, "first-secret")).user.userId).toBe(accountId);
  });
});

describe("an entry with another name", () => {
  // Differs from the name that addReporter gives. A new name on an old entry may mean a marriage
  // or a new holder of the post, and the administrator says which by isSamePerson.
  const other = { firstName: "Kim", lastName: "Holt" };

  test("may be the same person's or a successor's: the password opens the own reports, and the mailbox none", async () => {
    const { accountId, loginName, emailId } = await addReporter(service, { firstSignInAt: new Date() });
    await addConcern(service.db, { by: loginName });
    const earlier = await service.as(loginName);
    // Before the change, the portal leads to the account itself. The same visit after the change
    // leads elsewhere, so the change of name must be what made the difference.
    expect((await fromPortal(emailId)).answer.user.userId).toBe(accountId);
    expect((await change(loginName, { ...other, isSamePerson: true })).responseCode).toBe(100);
    // The change ends open sessions. The password still opens the account, but now with a code, as
    // the earlier proof of the mailbox no longer counts.
    expect((await earlier.call(administration, "loadClients", {})).responseCode).toBe(401);
    expect((await signIn(loginName, "first-secret")).user).toMatchObject({ userId: accountId, isOtp: "Y" });

    const portal = await fromPortal(emailId);
    expect(portal.answer.user).toMatchObject({ loginName, userName: "Kim Holt" });
    expect(await reportsOf(portal.browser, portal.answer.user.userId)).toEqual([]);
  });

  // Unlike a password that the owner chose, one that was only mailed shows nothing but access to
  // the mailbox, which may have passed to the successor along with the name.
  test("makes a mailed password void that nobody has used yet", async () => {
    const { loginName, emailId } = await addReporter(service, { firstSignInAt: new Date() });
    const browser = newBrowser();
    await proveMailbox(service, browser, emailId);
    await browser("forgotPassword", { loginName: emailId });
    const password = String(await mailedPassword(service, emailId));
    expect((await change(loginName, { ...other, isSamePerson: true })).responseCode).toBe(100);
    expect((await signIn(loginName, password)).responseCode).toBe(297);
  });

  test("is somebody else's: who gets an own account in that place, while the earlier one is closed", async () => {
    // Sets up what belongs to the post, namely a second company and a team member, and what
    // belongs to the person, namely a phone number and a report. The successor must get the first
    // and none of the second.
    const more = { firstSignInAt: new Date(), notificationMobile: "+442079460999" };
    const { accountId, loginName, emailId } = await addReporter(service, more);
    await addConcern(service.db, { by: loginName });
    await service.db.insert(accountProject).values({ accountId, projectId: 22, position: 1 });
    await service.db.insert(reportsTo).values({ managerId: accountId, accountId: 102 });
    const earlier = await service.as(loginName);
    const shown = { classId: 0 };
    expect((await change(loginName, { ...other, isSamePerson: false }, shown)).responseCode).toBe(100);

    expect((await earlier.call(administration, "loadClients", {})).responseCode).toBe(401);
    expect((await signIn(loginName, "first-secret")).responseCode).toBe(298);
    // The closed account keeps its login name and its old name, so the earlier reports still show
    // who made them.
    expect((await stored(loginName)).account).toMatchObject({ userName: "Ada Quinn", active: false });
    await chooseByLink(service, emailId, "own-secret");
    const browser = newBrowser();
    const { user } = await browser("authenticate", { loginName: emailId, password: "own-secret" });
    // The successor signs in by the address, since the old login name stays with the closed
    // account. The phone number would send codes to the wrong person and is therefore gone.
    expect(user).toMatchObject({ userName: "Kim Holt", projectId: 21, notificationMobile: null });
    expect(await reportsOf(browser, user.userId)).toEqual([]);
    const companies = eq(accountProject.accountId, user.userId);
    expect(await service.db.$count(accountProject, companies)).toBe(2);
    const team = service.db.select().from(reportsTo).where(eq(reportsTo.managerId, user.userId));
    expect(await team).toMatchObject([{ accountId: 102 }]);
  });

  test("keeps out a stranger who has come in by a mistyped address, and tells him nothing", async () => {
    const [typo, right] = ["tinna@mail.example", "tina.lead@mail.example"];
    await add(admin, typo, { grade: 2, address1: "1 Quay" });
    // The stranger has a password and an open session by a link that came to the wrong mailbox.
    // The correction has to take both the account and the session away.
    await chooseByLink(service, typo, "strangers-secret");
    const stranger = newBrowser();
    await stranger("authenticate", { loginName: typo, password: "strangers-secret" });
    await service.db
      .update(account)
      .set({ notificationMobile: "+442079460999" })
      .where(eq(account.emailId, typo));
    // Kept from before the change, so that the comparison below would show any mail that the
    // correction sends to the stranger.
    const mails = await mailsTo(service, typo);
    expect((await change(typo, { email: right, isSamePerson: false }, {})).responseCode).toBe(100);
    expect((await stranger("loadClients", {})).responseCode).toBe(401);
    expect(await mailsTo(service, typo)).toEqual(mails);
    await chooseByLink(service, right, "own-secret");
    expect((await signIn(right, "own-secret")).user).toMatchObject({
      userTypeCode: "TH",
      notificationMobile: null,
    });
    // What the administrator entered stays with the entry. The phone number, which was set on the
    // account while the stranger held it, does not.
    expect((await stored(right)).person.address1).toBe("1 Quay");
  });
});

describe("an address belongs to the active account that has it on record", () => {
  // The same name as addReporter gives. In these tests it stands for the earlier owner, while an
  // entry without names stands for somebody new.
  const names = { firstName: "Ada", lastName: "Quinn" };

  test("so a successor starts anew, and neither list nor button brings the old entry back", async () => {
    const { accountId, loginName, emailId } = await addReporter(service, { firstSignInAt: new Date() });
    await addConcern(service.db, { by: loginName });
    // While the account is active, its address can't be given to another person. Once it is
    // closed, the same request succeeds and opens a separate account.
    expect((await add(admin, emailId)).messageKey).toBe("people_addressOfOther");
    await change(loginName, { active: "N" });
    expect((await add(admin, emailId)).responseCode).toBe(100);
    const { browser, answer } = await recoverBy(emailId);
    expect(answer.user).toMatchObject({ emailId, userName: "Nina Newton" });
    expect(await reportsOf(browser, answer.user.userId)).toEqual([]);

    // After the address has passed on, both ways back are barred, since either would put two
    // active accounts on one address: making the old entry active, and adding its owner again
    // under the old name.
    expect((await change(loginName, { active: "Y" })).messageKey).toBe("people_addressPassedOn");
    expect((await add(admin, emailId, names)).messageKey).toBe("people_addressInherited");
    const mails = await mailsTo(service, emailId);
    // With another address, the old entry may return. Its password still opens it, and the
    // successor's mailbox hears nothing of it.
    await change(loginName, { email: "elsewhere@mail.example", active: "Y" });
    expect(await mailsTo(service, emailId)).toEqual(mails);
    expect((await signIn(loginName, "first-secret")).user.userId).toBe(accountId);
  });

  test("but whoever is added again under the own name is back in the own account, with the new job alone", async () => {
    const { accountId, loginName, emailId } = await addReporter(service, { firstSignInAt: new Date() });
    const team = eq(reportsTo.managerId, accountId);
    // A team and menus from the old job. Both must be gone afterwards, or somebody who returns in
    // a lesser post would still have the rights of the earlier one.
    await service.db.insert(reportsTo).values({ managerId: accountId, accountId: 103 });
    await grantAllMenus(service.db, accountId);
    await change(loginName, { active: "N" });
    expect((await add(admin, emailId, { ...names, grade: 2 }, 22)).responseCode).toBe(100);
    expect(await service.db.select().from(reportsTo).where(team)).toEqual([]);
    expect(await service.db.$count(accountMenu, eq(accountMenu.accountId, accountId))).toBe(0);
    const companies = service.db.select().from(accountProject).where(eq(accountProject.accountId, accountId));
    // Only the company named when she was added again is left; the earlier one is not kept beside
    // it.
    expect(await companies).toMatchObject([{ projectId: 22 }]);
    await chooseByLink(service, emailId, "own-secret");
    expect((await signIn(emailId, "own-secret")).user).toMatchObject({
      userId: accountId,
      userTypeCode: "TH",
    });
  });

  test("and a public form that somebody else has filled in decides nothing about her", async () => {
    const email = "tess@norvale.example";
    const poi = { firstName: "Silly", middleName: "", lastName: "Name", gender: "F", email };
    // The form is sent by somebody else and gives a wrong name with her address. It causes an
    // invitation, though nobody has shown that the name is right.
    const form = { vclientCode: "Norvale Stakeholder", poi };
    expect((await newBrowser()(endpointPath(configuration, "savePoiStakeHolder"), form)).responseCode).toBe(
      100,
    );
    const invitation = await invitationTo(service, email);
    // This time the code for team leads, so that her role shows that the code and not the form has
    // decided it.
    const ofLeads = and(eq(inviteCode.projectId, 21), eq(inviteCode.userTypeCode, "TH"));
    const [invite] = await service.db.select().from(inviteCode).where(ofLeads);
    const browser = newBrowser();
    await proveMailbox(service, browser, email);
    const own = {
      email,
      loginName: "tess",
      firstName: "Tess",
      lastName: "Tate",
      gender: "F",
      ...passwords,
    };
    const registered = await browser("changePasswordExcludeQuestion", { ...own, inviteCode: invite?.code });
    expect(registered.responseCode).toBe(100);
    const { user } = await signIn("tess", "own-secret");
    expect(user).toMatchObject({ userName: "Tess Tate", userTypeCode: "TH", stackHolderuser: false });
    // The link caused by the form must not lead into her account. It was made for another name, so
    // it only says whose account the address has.
    const opened = await newBrowser()("openInvitation", { invitation });
    expect(opened).toMatchObject({
      messageKey: "credentials_othersAccount",
      messageValues: { name: "Tess Tate" },
    });
  });
});

test("an administrator's link leads to a new password and new questions, and a form to no account in use", async () => {
  const { accountId, loginName, emailId } = await addReporter(service, {}, { clientId: 12, projectId: 23 });
  const answers = (answer: string) => ({ questionId1: 1, answer1: answer, questionId2: 2, answer2: answer });
  await storeAnswers(service.db, accountId, await hashAnswers(answers("forgotten")));
  // With security questions switched on, the link has to lead through them as well: isPassResetQue
  // is "Y" here and was "N" in the first test.
  await service.db.update(client).set({ asksSecurityQuestions: true }).where(eq(client.id, 12));
  const names = { firstName: "Any", middleName: "", lastName: "Body", gender: "F" };
  await newBrowser()(endpointPath(configuration, "savePoiStakeHolder"), {
    vclientCode: "KESTRIN Services Ltd",
    poi: { ...names, email: emailId },
  });
  // This invitation comes from a public form under another name. Having it opens nothing, as the
  // account is in use and belongs to a different person.
  const strangers = { invitation: await invitationTo(service, emailId) };
  expect((await newBrowser()("openInvitation", strangers)).messageKey).toBe("credentials_othersAccount");

  const place = { poiId: 0, clientId: 12, projectId: 23, languageId: 1 };
  // The entry is named by the id of its person record, sent as text.
  const poi = { ...place, poiStrId: String((await stored(loginName)).person.id) };
  const kestrin = await service.as("admin.k");
  await kestrin.call(configuration, "sendCredentialsToUser", { clientId: 12, poi });
  const [browser, invitation] = [newBrowser(), await invitationTo(service, emailId)];
  expect(await browser("openInvitation", { invitation })).toMatchObject({ accountId, isPassResetQue: "Y" });
  const chosen = { accountId, ...passwords, questionAnswerList: answers("new") };
  // Having opened the link is not enough for an account in use: the choice must carry the
  // invitation itself. The same request with it succeeds.
  expect((await browser("chooseFirstPassword", chosen)).responseCode).toBe(200);
  const elsewhere = newBrowser();
  // A second browser opens the link before it is used. It is refused afterwards, so the link
  // counts when the password is set and not only when it is opened.
  await elsewhere("openInvitation", { invitation });
  expect((await browser("chooseFirstPassword", { ...chosen, invitation })).responseCode).toBe(100);
  expect(await elsewhere("chooseFirstPassword", { ...chosen, invitation })).toMatchObject({
    messageKey: "credentials_linkOver",
  });
  expect(await areAnswersRight(service.db, accountId, answers("new"))).toBe(true);
});

test("the short code that proves a mailbox gives no password for an account in use", async () => {
  const { accountId, emailId } = await addReporter(service, { firstSignInAt: new Date() });
  const browser = newBrowser();
  await proveMailbox(service, browser, emailId);
  // An account without a password may choose one after this proof. One in use must go by way of a
  // mailed password or a link, and its old password goes on working.
  expect((await browser("chooseFirstPassword", { accountId, ...passwords })).responseCode).toBe(200);
  expect((await signIn(emailId, "first-secret")).responseCode).toBe(100);
});

test("a stranger who founds an organisation with somebody's address becomes neither that person nor operator", async () => {
  const bob = "bob@norvale.example";
  // Runs the command inside the test with the service's own database and settings, and the name as
  // its one argument.
  const run = (name: string) => operatorCommand(service.db, service.app.service.config, [name]);
  await add(founder, bob, { grade: 3, isAdmin: true });
  // The entry was made by the founder, and its owner has not shown to read the mailbox. The
  // message names the organisation, so that the operator sees whose entry it is.
  await expect(run(bob)).rejects.toThrow(/Nobody has proved.*\n.*of Strange Ltd/);
  await add(admin, bob, { grade: 3, isAdmin: true });
  // Written with a wide at sign, which must be read as the plain one. Two unproved entries share
  // the address now, and still neither is chosen.
  await expect(run("bob＠norvale.example")).rejects.toThrow(/Nobody has proved/);
  // The portal vouches for the address within its own organisation. That alone makes the
  // difference: the same command now succeeds, and for this account instead of the founder's.
  expect((await fromPortal(bob)).answer.user).toMatchObject({ clientName: "Norvale Stakeholder" });
  expect(await run(bob)).toMatch(/of Norvale Stakeholder is now an operator/);
});

test("the link of a form proves the mailbox to which it went, not the one that an administrator enters later", async () => {
  const [own, victim] = ["spare@mail.example", await addReporter(service)];
  const names = { firstName: "Sam", middleName: "", lastName: "Spare", gender: "M", cellPhone: "" };
  const join = { vclientCode: "Strange Ltd", poi: { ...names, email: own } };
  await newBrowser()(endpointPath(configuration, "savePoiStakeHolder"), join);
  const invitation = await invitationTo(service, own);
  const browser = newBrowser();
  // This browser has opened the link and so counts as a reader of the first mailbox. The later
  // part checks that this proof does not pass to the address entered afterwards.
  expect((await browser("openInvitation", { invitation })).emailId).toBe(own);
  // The change helper takes a class of the other organisation, so the founder's first own class is
  // looked up here.
  const classId = (await founder.call(configuration, "getClass", { clientId: -1 })).poiLists?.[0]?.key;
  expect((await edit(founder, own, { email: victim.emailId, classId })).responseCode).toBe(100);

  const other = newBrowser();
  // Changing the address ends the link. Neither the browser that opened it in time nor one that
  // comes too late may recover the other person's account.
  expect((await other("openInvitation", { invitation })).responseCode).toBe(205);
  for (const one of [browser, other])
    expect((await one("forgotPassword", { loginName: victim.emailId })).responseCode).toBe(403);
});

test("a stakeholder's form with somebody else's address gives its author no rights over others", async () => {
  const email = "victim@mail.example";
  const names = { firstName: "Vic", middleName: "", lastName: "Tim", gender: "F", cellPhone: "" };
  const poi = { ...names, email, userLoginPassword: "strangers-secret-1" };
  const join = { vclientCode: "Norvale Stakeholder", poi };
  expect(await newBrowser()(endpointPath(configuration, "savePoiStakeHolder"), join)).toMatchObject({
    awaitsLink: true,
  });
  // The mail's link carries a code after "verify=", and that code alone is the body of the
  // request. The account works only after this step.
  const payload = /\?verify=([\w-]+)/.exec((await mailsTo(service, email))[0] ?? "")?.[1];
  const [url, headers] = [`${registrationPath}activateAccount`, { "content-type": "application/json" }];
  await service.app.inject({ method: "POST", url, headers, payload });
  const author = newBrowser();
  const { user } = await author("authenticate", { loginName: email, password: "strangers-secret-1" });
  expect(user).toMatchObject({ userTypeCode: "ST", stackHolderuser: true });

  await add(admin, email);
  // Being added with the lowest rights leaves the author's session open. The rights that follow
  // are what must end it.
  expect((await author("loadClients", {})).responseCode).toBe(100);
  const classId = (await stored("teamlead")).person.departmentId ?? 0;
  await edit(admin, email, { grade: 2, classId });
  // The new role closes the session and voids the password, as both come from whoever filled in
  // the form. The mailbox's owner then chooses a password and gets the role in the same account.
  expect((await author("loadClients", {})).responseCode).toBe(401);
  expect((await signIn(email, "strangers-secret-1")).responseCode).toBe(297);
  await chooseByLink(service, email, "own-secret");
  expect((await signIn(email, "own-secret")).user).toMatchObject({ userId: user.userId, userTypeCode: "TH" });
});

test("before a mailbox is proved, no form tells whose address has an account", async () => {
  // A valid code, so that the forms get past it and reach the question whether the address is
  // taken.
  const [invite] = await service.db.select().from(inviteCode).where(eq(inviteCode.projectId, 21));
  const names = { firstName: "Any", middleName: "", lastName: "Body", gender: "F", cellPhone: "" };
  const answersAbout = async (email: string) => {
    const ask = async (path: string, body: object) => {
      // Keeps the fields in which a page could show that an address is known. Each question has a
      // new browser, so no proof or session carries over from one to the next.
      const { responseCode, responseMessage, validUser, validCompEmailDetails, awaitsLink } =
        await newBrowser()(path, { ...body });
      const taken = validCompEmailDetails?.emailid;
      return { path, responseCode, responseMessage, validUser, taken, awaitsLink };
    };
    // Asked twice below, without a password and with one, since the form treats the two
    // differently: with a password, the account waits for its link.
    const join = (more = {}) =>
      ask(endpointPath(configuration, "savePoiStakeHolder"), { poi: { ...names, email, ...more } });
    const invitee = { inviteCode: invite?.code, firstName: "Any", gender: "F", email };
    return [
      await ask("validateEmail", { email, inviteCode: invite?.code }),
      await ask("validateLoginName", { loginName: email }),
      await ask(`${registrationPath}validforcompnameemail`, { emailId: email, companyName: "New" }),
      await ask(`${registrationPath}sendotpservice`, { emailId: email }),
      await ask("forgotPassword", { loginName: email }),
      await ask("forgotLoginName", { email }),
      await ask("authenticate", { loginName: email, password: "wrong-guess" }),
      await ask("checkUsernameAndOldPasswordMatch", { loginName: email, oldPassword: "wrong-guess" }),
      await ask("changePasswordExcludeQuestion", { ...invitee, ...passwords, loginName: email }),
      await join(),
      await join({ userLoginPassword: "own-secret-1" }),
    ];
  };
  // Compares an address that has an account with one that has none, in plain and in wide letters.
  // Every answer must be equal, so a new form that takes an address belongs in the list above.
  for (const host of ["@norvale.example", "＠ｎｏｒｖａｌｅ．ｅｘａｍｐｌｅ"])
    expect(await answersAbout(`reporter${host}`)).toEqual(await answersAbout(`nobody${host}`));
});
