/*
 * Takes accounts through registration, sign-in and changes of password, address, phone number and
 * picture. Journeys that alter an account first make a new one under a unique name, so the
 * accounts shared with other journeys stay as they were. Preparation goes through direct requests,
 * while the steps under test go through the pages. A journey often ends by signing in with what it
 * has just set, which proves that the service stored it and not merely that a message appeared.
 * Codes and links are taken from the mail, so the step that sends one comes before the step that
 * reads it.
 */
import type { APIRequestContext, Page } from "@playwright/test";
import {
  addMember,
  answerQuestions,
  choosePassword,
  enterMailedCode,
  expiredPassword,
  fillPasswords,
  mailed,
  newInviteCode,
  ownPassword,
  signInWith,
  uniqueName,
} from "./credentials";
import { call } from "./endpoints";
import { refusal, refuseOnce } from "./interference";
import { addEmployee } from "./members";
import { expect, openAs, openUserMenu, password, test, typePassword } from "./people";
import { compose, dismiss, press } from "./screen";

// The recorder of failed journeys asks for the previews of pictures, which the page's policy denies it.
test.use({ expectedErrors: [/blob:|ERR_FAILED/] });

async function signInAsNewMember(page: Page, request: APIRequestContext) {
  // Invite and account are made by requests, and the page is used for the sign-in alone. The login
  // name is returned because it is unique and can serve to build an address.
  const { loginName } = await addMember(request, await newInviteCode(request), { newPassword: ownPassword });
  await page.goto("/CVoxtrelApp/index");
  await signInWith(page, loginName, ownPassword);
  await page.waitForURL("**/pages/voxtrel");
  return loginName;
}

test("a member keeps the own number and picture", async ({ page, request }) => {
  await signInAsNewMember(page, request);
  await page.goto("/CVoxtrelApp/pages/messages");
  await openUserMenu(page);
  await page.getByText("My Profile").click();
  await press(page, "Edit Profile");
  // Nine digits are one too few. The tenth, typed below, completes the number that is later shown
  // as (202) 555-0143.
  await page.locator("#txtContactNumber").pressSequentially("202555014");
  await expect(page.locator(".phone-error")).toContainText("Please enter 10 digits");
  // The key is released in the address field, which is checked then.
  await page.keyboard.press("Shift+Tab");
  await expect(page.locator("#txtEmailId")).toBeFocused();
  await expect(page.getByRole("button", { name: "Update" })).toBeDisabled();
  await page.locator("#txtContactNumber").press("End");
  await page.keyboard.type("3");
  // Being an image is not enough: the TIFF is refused, and the form stays open for the next file.
  await page
    .locator("#fileInput")
    .setInputFiles({ name: "me.tiff", mimeType: "image/tiff", buffer: Buffer.from("II*") });
  await dismiss(page, "formats only");
  // A clip of 200 by 200 yields a real PNG, and its width is what the checks of the displayed
  // picture look for.
  const buffer = await page.screenshot({ clip: { x: 0, y: 0, width: 200, height: 200 } });
  await page.locator("#fileInput").setInputFiles({ name: "me.png", mimeType: "image/png", buffer });
  await press(page, "Update");
  await dismiss(page, "Changes saved successfully!");
  await expect(page.locator("#myuser")).toHaveJSProperty("naturalWidth", 200);

  await page.goto("/CVoxtrelApp/pages/edit-account-page");
  await expect(page.locator("#myuser")).toHaveJSProperty("naturalWidth", 200);
  await expect(page.locator("#txtContactNumber")).toHaveValue("(202) 555-0143");

  await page.goto("/CVoxtrelApp/pages/account-page");
  await press(page, "Edit Profile");
  await page.locator("#txtContactNumber").fill("");
  await page.locator("#txtContactNumber").pressSequentially("+491701234567");
  // The new number is typed but refused once. CANCEL then has to bring back the stored number, not
  // the one that failed.
  await refuseOnce(page, "updateUserDetails");
  await press(page, "Update");
  await dismiss(page, refusal);
  await press(page, "CANCEL");
  await expect(page.locator("#txtContactNumber")).toHaveValue("(202) 555-0143");
  await press(page, "Edit Profile");
  // The link is there while the form is unchanged and goes away once the number differs. Its label
  // may be either of the two.
  const toAddress = page.getByRole("link", { name: /^(Edit|Confirm address)$/ });
  await expect(toAddress).toBeVisible();
  await page.locator("#txtContactNumber").fill("+49 170 1234");
  // Digits are put in before the last one and taken back. Undo has to restore the number as it
  // stood, blanks included.
  await page.keyboard.press("ArrowLeft");
  await page.keyboard.type("999");
  await page.keyboard.press("Control+z");
  await expect(page.locator("#txtContactNumber")).toHaveValue("+49 170 1234");
  await page.keyboard.press("End");
  // Full-width digits entered through an input method count like ordinary ones: 567 completes +49
  // 170 1234 to the +491701234567 found after the reload.
  await compose(page, "５６７");
  await expect(toAddress).toBeHidden();
  await press(page, "Update");
  await dismiss(page, "Changes saved successfully!");
  await page.reload();
  await expect(page.locator("#txtContactNumber")).toHaveValue("+491701234567");

  // The number that is entered elsewhere meanwhile stays, and shows, also with the next picture.
  const { userId } = await page.evaluate(() => JSON.parse(sessionStorage.getItem("USERINFO") ?? ""));
  // These are the values the open page still has. They go along as the loaded state, so that the
  // request changes the number alone.
  const before = { emailId: "", notificationMobile: "+491701234567" };
  const entered = { userId, ...before, notificationMobile: "+12025550177", loaded: before };
  const stored = await call(page, "restAdminWsUrl", "updateUserDetails", entered);
  expect(stored.updateResult).toBe(true);
  // The page was not reloaded and still shows the old number at first. Saving a picture must not
  // write that number back, and the second round checks the same after the page has taken in an
  // answer.
  for (const name of ["one.png", "two.png"]) {
    await page.locator("#fileInput").setInputFiles({ name, mimeType: "image/png", buffer });
    await press(page, "Update");
    await dismiss(page, "Changes saved successfully!");
    await expect(page.locator("#txtContactNumber")).toHaveValue("+12025550177");
  }
});

test("a member changes the own address and password, and signs in with both", async ({ page, request }) => {
  // The login name makes the address unique, and the umlaut tests a domain outside ASCII.
  const newAddress = `${await signInAsNewMember(page, request)}@grün.example`;
  await page.goto("/CVoxtrelApp/pages/account-page");
  await page.getByRole("link", { name: "Edit", exact: true }).click();
  // With a wrong password the answer is about the password and says nothing of the address.
  await page.locator("#txtEmailId").fill("manager@norvale.example");
  await page.locator("#txtOldPassword").fill("not-the-one");
  await press(page, "Save");
  await dismiss(page, "Wrong current password.");
  await page.locator("#txtOldPassword").fill(ownPassword);
  await page.locator("#txtEmailId").fill(newAddress);
  await press(page, "Save");
  await expect(page.getByText("keeps its present address until")).toBeVisible();
  // A phone reloads the page while its owner reads the mail. Only the password is asked for again.
  await page.reload();
  await enterMailedCode(page, newAddress);
  // The code survives as a step of its own, but the password field is empty after the reload and
  // has to be filled again.
  await dismiss(page, "Please enter current password");
  await page.locator("#txtOldPassword").fill(ownPassword);
  await press(page, "Save");
  await dismiss(page, "Changes saved successfully!");

  await page.getByRole("link", { name: "Back" }).click();
  await page.locator("#lblChangePassword").click();
  await fillPasswords(page, "not-the-one", "a-newer-secret");
  await page.keyboard.press("Enter");
  await dismiss(page, "Wrong current password.");
  // A failed change empties the new password, so both have to be typed again.
  await expect(page.locator("#txtNewPassword")).toHaveValue("");
  await page.goto("/CVoxtrelApp/pages/change-password");
  await fillPasswords(page, ownPassword, "a-newer-secret");
  await press(page, "Save");
  // The new address is used as the login name, so this one sign-in proves both changes.
  await signInWith(page, newAddress, "a-newer-secret");
  await page.waitForURL("**/pages/voxtrel");
});

test("the earlier entry page changes an expired password together with the questions", async ({
  page,
  request,
}) => {
  const inviteCode = await newInviteCode(request, { questions: true });
  const member = await addMember(request, inviteCode, { newPassword: password });
  const { loginName } = member;
  // The member has a password of their own by now. What comes back is the one to sign in with once
  // it has expired.
  const expired = await expiredPassword(request, member);
  await page.goto("/CVoxtrelApp/index1");
  await typePassword(page, loginName, expired);
  await fillPasswords(page, expired, "Password123!");
  // The typed password is rated between 10 and 49 percent. The suggested one below has to reach at
  // least 80.
  await expect(page.locator("#pwdStrength")).toHaveText(/^Your password strength is [1-4]\d%$/);
  await press(page, "Create Password");
  await expect(page.locator("#pwdStrength")).toHaveText(/ (100|[89]\d)%$/);
  // The suggestion is made up anew, so it has to be read from the field before the next step to
  // sign in with it later.
  const suggested = await page.locator("#txtConfirmPassword").inputValue();
  await press(page, "Next");
  await answerQuestions(page);
  await press(page, "Save");
  await signInWith(page, loginName, suggested);
  await page.waitForURL("**/pages/voxtrel");
});

test("the zone's page offers the change of an expired password, and asks for questions that are due", async ({
  page,
  request,
}) => {
  const inviteCode = await newInviteCode(request, { questions: true });
  const member = await addMember(request, inviteCode, { newPassword: password });
  const { loginName } = member;
  const expired = await expiredPassword(request, member);
  await page.goto("/CVoxtrelApp/login");
  await typePassword(page, loginName, expired);
  await press(page, "Change Password");
  await fillPasswords(page, expired, ownPassword);
  await press(page, "Save");
  // Leaves before answering the questions. They have to come up again at the next sign-in, and no
  // session may remain until then.
  await page.getByRole("link", { name: "Log Out" }).click();
  await press(page, "Yes");
  await expect(page.locator("#txtLoginName")).toBeVisible();
  // The context also lists cookies that are hidden from scripts in the page.
  expect((await page.context().cookies()).map(({ name }) => name)).not.toContain("voxtrel_session");
  await page.goto("/CVoxtrelApp/login");
  await typePassword(page, loginName, ownPassword);
  await answerQuestions(page);
  await press(page, "Save");
  await press(page, "Yes");
  await page.waitForURL("**/pages/voxtrel");
});

/**
 * Goes as far as the confirmed address, leaving passwords and questions to the journeys, which
 * differ there.
 */
async function fillSecondForm(page: Page, name: string) {
  await page.locator("#txtUserName").fill(name);
  await page.locator("#txtFirstName").fill("Ada");
  // Skips the first entry of the list by taking the second.
  await page.locator("#selGradeNewUSer").selectOption({ index: 1 });
  const address = `${uniqueName()}@grün.example`;
  await page.locator("#registertxtEmailId").fill(address);
  await press(page, "Create Account");
  await enterMailedCode(page, address);
}

test("the second invite form registers in one request", async ({ page, request }) => {
  const [code, name] = [await newInviteCode(request, { questions: true }), uniqueName()];
  await page.goto("/CVoxtrelApp/pages/registerInviteCode?form=invRegister");
  await page.locator("#txtInviteCode").fill(code);
  // The grades fail to load once, and Refresh has to fetch them without the code being typed
  // again.
  await page.route("**/getGradesByInviteCode", (route) => route.abort(), { times: 1 });
  await press(page, "Next");
  await press(page, "Refresh");
  await press(page, "Create Account");
  await expect(page.locator("#errortxtUserName")).toHaveText("Please enter username.");
  await fillSecondForm(page, name);
  // A new account has no earlier password, so that field is left out.
  await fillPasswords(page, undefined, ownPassword);
  await answerQuestions(page);
  await press(page, "Create Account");
  await press(page, "Yes");
  await dismiss(page, "Success!");
  await signInWith(page, name, ownPassword);
  await page.waitForURL("**/pages/voxtrel");
});

test("that form says why it failed until that is read", async ({ page, request }) => {
  const [code, name] = [await newInviteCode(request), uniqueName()];
  await page.goto("/CVoxtrelApp/pages/registerInviteCode?form=invRegister");
  await page.locator("#txtInviteCode").fill(code);
  await press(page, "Next");
  await fillSecondForm(page, name);
  // Somebody else takes the name after the form was filled in, so the refusal can come only when
  // the account is created.
  await addMember(request, code, { loginName: name });
  await fillPasswords(page, undefined, ownPassword);
  await press(page, "Create Account");
  // The clock is replaced before the answer arrives, so a timer that would hide the message is
  // caught. The ten seconds below then pass at once.
  await page.clock.install();
  await press(page, "Yes");
  const refusal = page.getByText("User name is not available.");
  await expect(refusal).toBeVisible();
  await page.clock.runFor(10_000);
  await expect(refusal).toBeVisible();
  await press(page, "OK");
  await page.waitForURL("**/index");
});

test("whoever has several companies is in at once with the first password, on a bad line too", async ({
  page,
  browser,
}) => {
  // The administrator works in a context of their own, apart from the page of the person who is
  // invited.
  const office = await openAs(await browser.newPage(), "admin.k", "poi");
  const address = `${uniqueName()}@mail.example`;
  await addEmployee(office, address, { isAdmin: true, grade: 3 });
  await page.goto(await mailed(page, address, "invitation"));
  await fillPasswords(page, undefined, ownPassword);
  // The first request for the projects fails, and saving the password still has to lead inside,
  // without a sign-in form in between.
  await page.route("**/loadProjects", (route) => route.abort(), { times: 1 });
  await press(page, "Save");
  await page.waitForURL("**/pages/thrumwell");
});

test("a stranger registers in an organisation that allows it, and has the user name mailed", async ({
  page,
}) => {
  const email = `${uniqueName()}@mail.example`;
  await page.goto("/CVoxtrelApp/pages/create-account1");
  await page.locator("#selSchoolContinent").selectOption("Europe");
  await page.locator("#selSchoolName").selectOption("KESTRIN Services");
  await page.locator("#txtFirstName").fill("12");
  await page.locator("#txtLastName").fill("Berg");
  // Takes the second entry in each of these lists, so that the first name is the one thing left to
  // complain about.
  for (const list of ["selGenderNewUSer", "selGradeNewUSer", "selClassforNewUSer", "selNewUserLogintype"])
    await page.locator(`#${list}`).selectOption({ index: 1 });
  await page.locator("#selReportTo1NewUSer").fill("Ines");
  await page.getByRole("option", { name: "Ines Carvalho" }).click();
  // Full-width digits, blanks and dashes, as an Asian keyboard writes them, have to be accepted as
  // a phone number.
  await page.locator("#txtCellPhoneNmuber").fill("０２０　７９４６ー００００");
  await page.locator("#registertxtEmailId").fill(email);
  await press(page, "Save");
  await dismiss(page, "Please enter valid first name");
  // The keys that follow go wherever the focus is, so it has to be back in the field that was
  // refused.
  await expect(page.locator("#txtFirstName")).toBeFocused();
  await page.keyboard.type("Anna");
  await press(page, "Save");
  await press(page, "Yes");
  await dismiss(page, "Success!");
  await choosePassword(page, email);

  await page.goto("/CVoxtrelApp/pages/forgot_username");
  await page.locator("#txtUserEmailId").fill(email);
  await page.keyboard.press("Enter");
  // The wording leaves open whether the address is known.
  await dismiss(page, "If this address belongs to an account, its user name has been emailed to it.");
});
