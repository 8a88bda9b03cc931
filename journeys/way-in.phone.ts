/*
 * Walks through the ways into an account: by an invitation link, a forgotten password, an invite
 * code or the public form. Most tests first found an organisation of their own, whose
 * administrator works in a second browser, and then act as the newcomer on the page. Links, codes
 * and passwords are taken from the mails that the service has sent, so the step that causes a mail
 * has to come before the one that reads it. Fresh addresses keep the mails and accounts of the
 * tests apart, and clearing cookies makes the page a stranger again.
 */
import type { APIRequestContext, Browser, Page } from "@playwright/test";
import {
  addMember,
  answerQuestions,
  choosePassword,
  enterMailedCode,
  enterPerson,
  fillPasswords,
  mailed,
  newOrganisation,
  ownPassword,
  signInWith,
  uniqueName,
} from "./credentials";
import { addEmployee, rowsOf } from "./members";
import { expect, password, signIn, signOut, test } from "./people";
import { dismiss, goBack, press } from "./screen";
import { chosenPassword, fill, passwords } from "./sign-up";

/**
 * Must be missing for someone who comes in for the first time, and shown to someone who comes back
 * by a new mailbox.
 */
const startsAnew = "earlier reports of this account can no longer be opened";
const newAddress = () => `${uniqueName()}@mail.example`;

/** A new organisation, with its administrator at work in another browser. */
async function openOffice(browser: Browser, request: APIRequestContext) {
  // Gives a function that makes out invite codes: for a role where one is named, as for the
  // founder, and otherwise the code that is handed to the tests.
  const codeFor = await newOrganisation(request);
  // signIn below gets a login name and no password, so the founder is given the shared one.
  const founder = await addMember(request, codeFor("Manager"), { newPassword: password });
  // This page has a context of its own. The administrator stays signed in when a test clears the
  // cookies of the other page.
  const office = await browser.newPage();
  await signIn(office, founder.loginName);
  return { office, inviteCode: codeFor() };
}

async function chooseFirst(page: Page) {
  await expect(page.getByRole("heading", { name: "Your account at" })).toBeVisible();
  // The second argument is the present password. It is undefined here because there is none yet.
  await fillPasswords(page, undefined, ownPassword);
  await press(page, "Save");
}

/**
 * Hands back the pending check, so it has to be awaited by the caller.
 */
const isIn = (page: Page) => expect(page.locator("#selCategory")).toBeVisible();

async function askForPassword(page: Page, name: string) {
  await page.goto("/CVoxtrelApp/index");
  await page.locator("#txtLoginName").fill(name);
  await page.keyboard.press("Enter");
  await page.getByRole("link", { name: "Forgot Password?" }).click();
  // The name typed for signing in must be carried over, so nothing is typed again before sending.
  await expect(page.locator("#txtUserName")).toHaveValue(name);
  await press(page, "Send");
}

/**
 * Stops after the names and the address are sent. The code from the mail is left to the caller,
 * since tests differ in what they do before it.
 */
async function register(page: Page, inviteCode: string, loginName: string, email: string) {
  await page.goto("/CVoxtrelApp/pages/registerInviteCode");
  await page.locator("#txtInviteCode").fill(inviteCode);
  await press(page, "Next");
  await fill(page, { txtFirstName: "Nina", txtLastName: "Newton", txtUserName: loginName });
  await page.locator("#registertxtEmailId").fill(email);
  await press(page, "Next");
}

/** Fills in the office's public form, and opens the mailed link. */
async function joinByForm(page: Page, office: Page, txtMailId: string) {
  await office.goto("/CVoxtrelApp/pages/poi");
  // The company's name is read from the administrator's session, so the office must be signed in
  // and on a page of the app, hence the step before.
  const company = await office.evaluate(() => JSON.parse(sessionStorage.USERINFO).clientName);
  await page.goto(`/CVoxtrelApp/stkholdersnup?clientcd=${company}`);
  const names = { txtFirstName: "Nina", txtLastName: "Newton" };
  await fill(page, { ...names, txtContactNumber: "6045550111", txtMailId, ...passwords });
  await page.locator("#chktermscond").check();
  await press(page, "Sign Up");
  await expect(page.getByText("We have emailed you a link.")).toBeVisible();
  // What the link shows depends on the address: an account that is activated, or an offer to
  // someone whom the office has added already.
  await page.goto(await mailed(page, txtMailId, "link"));
}

/** How many codes have been mailed to an address. */
async function codesTo(page: Page, address: string) {
  const outbox = await (await page.request.get("/outbox")).text();
  // Splitting leaves the attributes at the start of each part, so the recipient can be checked
  // there. The closing quote keeps a longer address from counting.
  const mails = outbox.split("<article ").filter((part) => part.startsWith(`data-recipient="${address}"`));
  // Invitations and other mails to the address are left out, so that a test can prove that no
  // further code was sent.
  return mails.filter((mail) => mail.includes("one-time password")).length;
}

test("whoever was added chooses a password by the mailed link, and is in", async ({
  page,
  request,
  browser,
}) => {
  const { office } = await openOffice(browser, request);
  const address = newAddress();
  await addEmployee(office, address);
  const link = await mailed(page, address, "invitation");
  await page.goto(link);
  await expect(page.locator("#txtUserName")).toHaveValue(address);
  await expect(page.getByText(startsAnew)).toHaveCount(0);
  // Five characters, fewer than the 8 that are asked for. The refusal must not use up the link,
  // which still works after the reload.
  await fillPasswords(page, undefined, "short");
  await press(page, "Save");
  await expect(page.getByRole("alert")).toHaveText("A password has 8 to 128 characters, and no spaces.");
  await page.reload();
  // The page may have waited for hours.
  await page.context().clearCookies({ name: "voxtrel_mailbox" });
  await chooseFirst(page);
  await isIn(page);
  await goBack(page);
  await isIn(page);
  // The link has done its work by now, so it must lead to the sign-in and not to another choice of
  // password.
  await page.goto(link);
  await expect(page.getByRole("heading", { name: "This link has been used" })).toBeVisible();
  await press(page, "Login");
  await signInWith(page, address, ownPassword);
  await isIn(page);
});

test("whoever was added comes in by a forgotten password, too", async ({ page, request, browser }) => {
  const { office } = await openOffice(browser, request);
  const address = newAddress();
  await addEmployee(office, address);
  await askForPassword(page, address);
  await expect(page.locator("#otpemail")).toHaveText("the email address on record");
  await goBack(page);
  // Back and sent again at once: the code mailed before stays good, and the count below proves
  // that no second one was sent.
  await press(page, "Send");
  await page.reload();
  await expect(page.locator("#resend")).toBeDisabled();
  await enterMailedCode(page, address);
  expect(await codesTo(page, address)).toBe(1);
  const greeting = page.getByRole("heading", { name: "Your account at" });
  await expect(greeting).toBeVisible();
  await goBack(page);
  // The mailbox has been proved already, so the way leads straight to the choice of a password,
  // without another code.
  await press(page, "Send");
  await expect(greeting).toBeVisible();
  await page.reload();
  await chooseFirst(page);
  await isIn(page);
});

test("whoever was added by a mistyped address is told so, and comes in once it is corrected", async ({
  page,
  request,
  browser,
}) => {
  const { office } = await openOffice(browser, request);
  const address = newAddress();
  // The account gets a different address from the one that the person uses. The id is kept in
  // order to correct this very account.
  const poiId = await addEmployee(office, newAddress());
  await askForPassword(page, address);
  await enterMailedCode(page, address);
  // Told after the code, that is, to someone who can read the mails of this address.
  await dismiss(page, "No active account has this address.");
  // With the id the existing person is changed, and the person can then come in by the address
  // that failed before.
  await addEmployee(office, address, { poiId });
  await choosePassword(page, address);
});

test("whoever chooses a password while the office corrects the address is told so, once", async ({
  page,
  request,
  browser,
}) => {
  const { office } = await openOffice(browser, request);
  const [mistyped, corrected] = [newAddress(), newAddress()];
  const poiId = await addEmployee(office, mistyped);
  await page.goto(await mailed(page, mistyped, "invitation"));
  // The link was opened before this correction, so the form is already on the screen when its
  // address stops being the right one.
  await addEmployee(office, corrected, { poiId });
  await chooseFirst(page);
  await expect(page.getByRole("heading", { name: "This link has been used, or is too old." })).toBeVisible();

  let address = corrected;
  // The message must be the same whether or not the office says that it is still the same person.
  for (const isSamePerson of [true, false]) {
    await askForPassword(page, address);
    await enterMailedCode(page, address);
    await expect(page.getByRole("heading", { name: "Your account at" })).toBeVisible();
    // Changed while the form is open, after the code was accepted. The new address is also the one
    // that the next round starts with.
    address = newAddress();
    await addEmployee(office, address, { poiId, isSamePerson });
    await chooseFirst(page);
    await dismiss(page, "The email address of this account was changed.");
    await expect(page.locator("#txtLoginName")).toBeVisible();
  }
});

test("an invite code of the own school opens the account that it has added", async ({
  page,
  request,
  browser,
}) => {
  const { office, inviteCode } = await openOffice(browser, request);
  const [address, loginName] = [newAddress(), uniqueName()];
  await addEmployee(office, address);
  await register(page, inviteCode, loginName, address);
  await enterMailedCode(page, address);
  await fillPasswords(page, undefined, ownPassword);
  await press(page, "Create Account");
  await press(page, "Yes");
  // The login name chosen in the registration counts here, not the address that the office
  // entered.
  await signInWith(page, loginName, ownPassword);
  await isIn(page);
  await office.goto("/CVoxtrelApp/pages/poi");
  // A list of texts has to be found in this order, Newton before Quinn. Further rows would not
  // make this check fail.
  await expect(rowsOf(office)).toContainText(["Newton", "Quinn"]);
});

test("whoever was added under another form of the name is asked, and gets the password there", async ({
  page,
  request,
  browser,
}) => {
  const { office, inviteCode } = await openOffice(browser, request);
  const address = newAddress();
  // The registration types “Nina” with the same last name and address, so the two first names
  // differ and the page has to ask.
  await addEmployee(office, address, { firstName: "Antonina" });
  await register(page, inviteCode, uniqueName(), address);
  await enterMailedCode(page, address);
  const offer = page.getByRole("dialog").filter({ hasText: "This address belongs to Antonina Newton" });
  await press(offer, "I am Antonina Newton");
  await chooseFirst(page);
  await isIn(page);
});

test("one code lasts for a slow registration, and where it has run out, what was typed stays", async ({
  page,
  request,
  browser,
}) => {
  const { inviteCode } = await openOffice(browser, request);
  const [address, loginName] = [newAddress(), uniqueName()];
  await register(page, inviteCode, loginName, address);
  await expect(page.locator("#otpemail")).toHaveText(address);
  await goBack(page);
  // Neither sending again nor reloading may start the time anew, or cause another mail while the
  // first code lasts.
  await press(page, "Next");
  await page.reload();
  await expect(page.locator("#timer")).not.toHaveText("02:00");
  await enterMailedCode(page, address);
  await page.waitForURL("**/createPassword");
  await press(page, "back");
  await press(page, "Next");
  await page.waitForURL("**/createPassword");
  // Both detours, before the code and after it, are covered by this one mail.
  expect(await codesTo(page, address)).toBe(1);

  await fillPasswords(page, undefined, ownPassword);
  const forgetProof = () => page.context().clearCookies({ name: "voxtrel_mailbox" });
  // The proof goes after the passwords are typed, so the account cannot be created without a new
  // code. The form must keep what it holds meanwhile.
  await forgetProof();
  await press(page, "Create Account");
  await press(page, "Yes");
  await expect(page.locator("#otpemail")).toHaveText(address);
  // Done step by step here, because the message has to stay open while the proof is taken away a
  // second time.
  await page.locator("#otptextone").pressSequentially(await mailed(page, address, "code"));
  await press(page, "Verify");
  await expect(page.getByText("OTP Verified Successfully")).toBeVisible();
  // While the message is read, the new proof runs out, too.
  await forgetProof();
  await dismiss(page, "OTP Verified Successfully");
  // One code from the registration, one after “Create Account” and one after the message was
  // closed. Waiting for the third keeps the next step from reading the mails too early.
  await expect.poll(() => codesTo(page, address)).toBe(3);
  await enterMailedCode(page, address);
  // The account exists with the name and password typed at first; nothing but codes has been
  // entered since.
  await signInWith(page, loginName, ownPassword);
  await isIn(page);
});

test("whoever has an account and registers again is told after the code, with the way on", async ({
  page,
  request,
  browser,
}) => {
  const { inviteCode } = await openOffice(browser, request);
  const member = await addMember(request, inviteCode, { newPassword: ownPassword });
  await register(page, inviteCode, uniqueName(), member.email);
  await enterMailedCode(page, member.email);
  // A locator searches anew whenever it is used, so it also finds the dialog that opens after the
  // reload.
  const offer = page.getByRole("dialog").filter({ hasText: "Email Id already exists." });
  await expect(offer).toContainText("This address belongs to the account of Ada Quinn.");
  await press(offer, "Use another address");
  await expect(page.locator("#error")).toHaveText("Email Id already exists.");
  await page.reload();
  // The names of the existing account this time. The invite code is not asked for again after the
  // reload.
  await fill(page, { txtFirstName: member.firstName, txtLastName: member.lastName });
  await page.locator("#registertxtEmailId").fill(member.email);
  await press(page, "Next");
  await press(offer, "Forgot Password?");
  await dismiss(page, "Password has been emailed to you.");
  const mailedPassword = await mailed(page, member.email, "password");
  await signInWith(page, member.loginName, mailedPassword);
  // The mailed password serves as the present one, and has to be replaced before the person is in.
  await fillPasswords(page, mailedPassword, "a-newer-secret");
  await press(page, "Save");
  await isIn(page);
});

test("whoever was added and fills in the public form is led from its link to the password, without a code", async ({
  page,
  request,
  browser,
}) => {
  const { office } = await openOffice(browser, request);
  const address = newAddress();
  await addEmployee(office, address);
  await joinByForm(page, office, address);
  await page.getByRole("link", { name: "I am Nina Newton" }).click();
  await chooseFirst(page);
  await isIn(page);
  // The link from the form has already proved the mailbox, so asking for a code as well would
  // prove nothing new.
  expect(await codesTo(page, address)).toBe(0);
});

test("a stakeholder who becomes an employee keeps the password", async ({ page, request, browser }) => {
  const { office } = await openOffice(browser, request);
  const txtMailId = newAddress();
  await joinByForm(page, office, txtMailId);
  await expect(page.locator("#activationStatus")).toHaveText("Your account has been activated.");
  // A stakeholder has no login name of their own choice and signs in with the address.
  await signInWith(page, txtMailId, chosenPassword);
  await expect(page.getByRole("heading", { name: "Report Feedback" })).toBeVisible();

  await addEmployee(office, txtMailId);
  // The invitation is sent, but its link is not opened: the password from the public form has to
  // go on working.
  expect(await mailed(page, txtMailId, "invitation")).toBeTruthy();
  // The page asks the service now and then, and the next one has the new menus.
  const isEmployee = async () => {
    await page.reload();
    // The short limit ends a vain try after 2 seconds, so that toPass can reload the page and look
    // again.
    await expect(page.getByRole("heading", { name: "Report Incident" })).toBeVisible({ timeout: 2000 });
  };
  await expect(isEmployee).toPass();
  await signOut(page);
  await signInWith(page, txtMailId, chosenPassword);
  await isIn(page);
});

test("a link asks for security questions, the next one for new ones, and their answers open no other address", async ({
  page,
  request,
}) => {
  const { clientId } = await newOrganisation(request, { questions: true });
  const email = newAddress();
  // Both functions belong to the person just entered: one sends a further invitation, the other
  // changes the address.
  const { mailAgain, correct } = await enterPerson(request, clientId, email);
  await page.goto(await mailed(page, email, "invitation"));
  await fillPasswords(page, undefined, ownPassword);
  // The passwords are in but the questions are not, so this must be refused, and the page must
  // still take the answers afterwards.
  await press(page, "Save");
  await expect(page.getByRole("alert")).toHaveText("Please Select Question");
  await answerQuestions(page);
  await press(page, "Save");
  await isIn(page);
  await page.context().clearCookies();

  await mailAgain();
  await page.goto(await mailed(page, email, "invitation"));
  await fillPasswords(page, undefined, "another-secret");
  // A further invitation asks for the questions again, although the person answered them the first
  // time.
  await answerQuestions(page);
  await press(page, "Save");
  await isIn(page);
  await page.context().clearCookies();

  await askForPassword(page, email);
  await enterMailedCode(page, email);
  await page.getByLabel("first pet").fill("Rex");
  await page.getByLabel("street").fill("Elm Street");
  // The address changes after the answers are typed and before they are sent. They belong to the
  // old address by then and must not bring a password.
  await correct(newAddress());
  await press(page, "Get Password");
  await dismiss(page, "The email address of this account was changed.");
  await expect(page.locator("#txtLoginName")).toBeVisible();
});

test("whoever has one address in two organisations is asked which one", async ({
  page,
  request,
  browser,
}) => {
  const address = newAddress();
  // Each round founds another organisation and adds the same address to it. Both accounts get the
  // same password, so neither address nor password tells them apart.
  for (const lastName of ["First", "Second"]) {
    const { office } = await openOffice(browser, request);
    await addEmployee(office, address, { lastName });
    await office.close();
    await choosePassword(page, address);
    // Signs the person out, so that the next round and the sign-in after the loop begin as a
    // stranger.
    await page.context().clearCookies();
  }
  const which = page.getByRole("dialog").filter({ hasText: "Which organization do you mean?" });
  await page.goto("/CVoxtrelApp/login");
  await fill(page, { txtLoginName: address, txtPassword: ownPassword });
  await press(page, "Login");
  await expect(which).toBeVisible();
  await which.getByRole("button").first().click();
  await isIn(page);

  await page.context().clearCookies();
  await askForPassword(page, address);
  await enterMailedCode(page, address);
  // After a forgotten password the same question comes once the code is accepted, and the other
  // organisation is chosen this time.
  await which.getByRole("button").last().click();
  await expect(page.getByRole("dialog")).toContainText("Password has been emailed to you.");
});

test("whoever has lost the mailbox comes in by the one that the office has entered", async ({
  page,
  request,
  browser,
}) => {
  const { office } = await openOffice(browser, request);
  const [lost, address] = [newAddress(), newAddress()];
  const poiId = await addEmployee(office, lost);
  // Leaves the person signed in, so a report can be made at once. It is the one that must be out
  // of reach later.
  await choosePassword(page, lost);
  await page.locator("#selCategory").selectOption({ index: 1 });
  await page.locator("#selIncidentLocationId").selectOption({ index: 1 });
  await page.locator("#commentText").fill("The fire door is blocked.");
  await page.locator("#saveDetails").click();
  await dismiss(page, "Thank you");
  await page.context().clearCookies();

  await addEmployee(office, address, { poiId });
  // The old address still names the account, but the code is read from the new mailbox, which the
  // office has entered for the same id.
  await askForPassword(page, lost);
  await enterMailedCode(page, address);
  await expect(page.getByText(startsAnew)).toBeVisible();
  await chooseFirst(page);
  await isIn(page);
  await page.goto("/CVoxtrelApp/pages/messages");
  // What was reported before the change of mailbox is not shown, as the person was told before
  // choosing the new password.
  await expect(page.getByText("The fire door is blocked.")).toHaveCount(0);
});
