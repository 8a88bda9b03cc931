/*
 * Drives the registration and password-recovery pages step by step, with mistakes made on the way.
 * The first test goes from an invite code to a saved concern; the others begin with a member
 * registered by requests, then replace a forgotten or expired password in the browser. Page and
 * requests meet in the mailbox: codes are read back from the mail to the member's own address, so
 * the order of steps decides which mail is the newest.
 */
import type { Page } from "@playwright/test";
import { codeSentTo, enterCode } from "./code";
import {
  addMember,
  answerQuestions,
  enterMailedCode,
  expiredPassword,
  fillPasswords,
  mailed,
  newInviteCode,
  ownPassword,
  signInWith,
  uniqueName,
} from "./credentials";
import { expect, test } from "./people";
import { dismiss, goBack, press } from "./screen";

test("from an invite code to the first concern", async ({ page, request }) => {
  const [code, mailbox] = [await newInviteCode(request, { questions: true }), uniqueName()];
  // The umlaut takes a name beyond plain ASCII through registration and, at the end, through the
  // sign-in.
  const name = `Jörg.${mailbox}`;
  await page.goto("/CVoxtrelApp/pages/createPassword");
  await page.waitForURL("**/index");
  await page.goto("/CVoxtrelApp/index1");
  await page.getByRole("link", { name: "Register" }).click();
  await page.locator("#txtInviteCode").fill("NO-SUCH-CODE");
  await page.keyboard.press("Enter");
  await expect(page.locator("#errortxtInviteCode")).toHaveText(
    "Code is invalid, please contact administrator.",
  );
  // The code is entered as a careless paste would leave it: invisible direction marks around it, a
  // hyphen, a trailing space and the first five characters in lower case. ABCDEFGH would arrive as
  // abcde-FGH, and the page has to accept it.
  await page
    .locator("#txtInviteCode")
    .fill(`\u202a${code.slice(0, 5).toLowerCase()}-${code.slice(5)}\u202c `);
  await press(page, "Next");

  await expect(page.getByRole("heading", { name: "Employee Registration" })).toBeVisible();
  await page.locator("#txtUserName").fill("Manager");
  await page.locator("#txtFirstName").fill("Ada");
  await expect(page.locator("#errortxtUserName")).toHaveText("User name is not available.");
  await page.locator("#txtLastName").fill("Quinn");
  await page.locator("#registertxtEmailId").fill(`${mailbox}@mail.example`);
  await goBack(page);
  await expect(page.locator("#txtInviteCode")).toBeVisible();
  await page.goForward();
  // Enter in the name's own field: its check has not even started.
  await page.locator("#txtUserName").fill(name);
  await page.keyboard.press("Enter");
  await expect(page.locator("#otpemail")).toHaveText(`${mailbox}@mail.example`);
  await goBack(page);
  // Changing the address after a code was sent must close the way forward: the fill after
  // goForward still needs the registration form and would time out on the code page.
  await page.locator("#registertxtEmailId").fill(`x${mailbox}@mail.example`);
  await page.goForward();
  // No code went to that address.
  await page.locator("#registertxtEmailId").fill(`${mailbox}@mail.example`);
  await press(page, "Next");
  await expect(page.locator("#otpemail")).toBeVisible();
  // The code page must survive a reload with its address and pending code, as the mailed digits
  // are entered afterwards.
  await page.reload();
  await enterMailedCode(page, `${mailbox}@mail.example`);
  await page.waitForURL("**/createPassword");
  await press(page, "back");
  await expect(page.locator("#txtFirstName")).toHaveValue("Ada");
  await page.goForward();

  // Five characters are too few, and the refusal comes without a question. The next try,
  // Password1!, has ten, so it passes the length rule and is refused after the Yes.
  await fillPasswords(page, undefined, "short");
  await answerQuestions(page);
  await press(page, "Create Account");
  await expect(page.getByRole("alert")).toHaveText("A password has 8 to 128 characters, and no spaces.");
  await fillPasswords(page, undefined, "Password1!");
  await press(page, "Create Account");
  await press(page, "Yes");
  await expect(page.getByRole("alert")).toContainText("This password is easy to guess.");
  await expect(page.getByLabel("New Password", { exact: true })).toBeFocused();
  // The trailing space must be dropped, not refused or stored: the sign-in further down uses the
  // password without it.
  await fillPasswords(page, undefined, `${ownPassword} `);
  await press(page, "Create Account");
  await press(page, "Yes");

  await page.waitForURL("**/index");
  await goBack(page);
  await signInWith(page, name, ownPassword);
  await page.locator("#selCategory").selectOption({ index: 1 });
  await page.locator("#selIncidentLocationId").selectOption({ index: 1 });
  await page.locator("#commentText").fill("The fire door is blocked.");
  await page.locator("#saveDetails").click();
  await expect(page.locator("#lblMsgSendErrorSuccess")).toContainText("Thank you");
});

/**
 * Goes from the entry page to a proven mailbox by way of Forgot Password, and leaves the dialog or
 * form that follows to the caller. Its namesake in credentials.ts does the same by requests,
 * without the pages.
 */
async function proveMailbox(page: Page, { loginName, email }: { loginName: string; email: string }) {
  await page.goto("/CVoxtrelApp/index");
  await page.locator("#txtLoginName").fill(loginName);
  await page.keyboard.press("Enter");
  await page.getByRole("link", { name: "Forgot Password?" }).click();
  await page.locator("#txtUserName").fill(loginName);
  await press(page, "Send");
  await expect(page.locator("#resend")).toBeDisabled();
  await press(page, "Verify");
  await expect(page.locator(".nootp-error")).toHaveText("Please enter 5 digit OTP");
  const code = await mailed(page, email, "code");
  // This guess is wrong whatever code was mailed: 00000, unless that is the code itself, then
  // 11111.
  await page.locator("#otptextone").pressSequentially(code === "00000" ? "11111" : "00000");
  await press(page, "Verify");
  await dismiss(page, "Invalid OTP");
  // Builds a paste with its third digit wrong. From 40718 it makes 40-018 between direction marks,
  // and a code with 0 in that place gets 1 instead.
  const copied = `\u202a${code.slice(0, 2)}-${code[2] === "0" ? "1" : "0"}${code.slice(3)}\u202c`;
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  await page.evaluate((text) => navigator.clipboard.writeText(text), copied);
  await page.locator("#otptextone").press("Control+V");
  // Backspace must empty the third box alone, which the check of the fourth one proves. The right
  // digit then goes in as a full-width character: 7 becomes U+FF17, and the page has to read it as
  // 7.
  await page.locator("#otptextthree").click();
  await page.keyboard.press("Backspace");
  await expect(page.locator("#otptextfour")).toHaveValue(code.charAt(3));
  // As a Japanese keyboard types it.
  await page.keyboard.insertText(String.fromCodePoint(0xff10 + Number(code[2])));
  await press(page, "Verify");
  await dismiss(page, "OTP Verified Successfully");
}

async function replaceExpired(page: Page, name: string, expired: string) {
  await signInWith(page, name, expired);
  await expect(page.locator("#txtUserName")).toHaveValue(name);
  await fillPasswords(page, expired, "a-newer-secret");
  await press(page, "Save");
}

test("from a forgotten password to the first screen, by mail", async ({ page, request }) => {
  const person = await addMember(request, await newInviteCode(request), { newPassword: ownPassword });
  await proveMailbox(page, person);
  await dismiss(page, "Password has been emailed to you.");
  // The password is read once the dialog has reported its mail; before that, the newest mail to
  // the address could still be the one with the code.
  await replaceExpired(page, person.loginName, await mailed(page, person.email, "password"));
  await expect(page.locator("#selCategory")).toBeVisible();
});

test("from a forgotten password to the first screen, by questions", async ({ page, request }) => {
  // The first answer is registered with spaces around it and later given as Rex, so the spaces
  // must not count.
  const answers = { questionId1: "1", answer1: " Rex ", questionId2: "3", answer2: "Elm Street" };
  const person = await addMember(request, await newInviteCode(request, { questions: true }), {
    newPassword: ownPassword,
    answers,
  });
  await proveMailbox(page, person);
  await page.getByLabel("first pet").fill("Rex");
  await page.getByLabel("street").fill("Oak Lane");
  await press(page, "Get Password");
  await dismiss(page, "You have entered wrong answers.If you no longer know the right ones");
  await page.getByLabel("street").fill("Elm Street");
  await press(page, "Get Password");
  // With questions the password is shown in the dialog, so it has to be taken from there before
  // the dialog is dismissed.
  const shown = await page.locator("#forgot-password-modal code").innerText();
  await dismiss(page, `Your password is -${shown}`);
  await replaceExpired(page, person.loginName, shown);
  await expect(page.locator("#selCategory")).toBeVisible();
});

test("who owes a password, questions and a code is led through all three", async ({ page, request }) => {
  // The organisation wants questions and a code, and the member is registered without answers.
  // With an expired password on top, three steps are owed, asked in the order password, questions,
  // code.
  const inviteCode = await newInviteCode(request, { questions: true, code: true });
  const member = await addMember(request, inviteCode, { newPassword: "a-forgotten-one" });
  const { loginName, email } = member;
  const expired = await expiredPassword(request, member);
  await page.goto("/CVoxtrelApp/index");
  await signInWith(page, loginName, expired);
  await fillPasswords(page, "not-the-one", ownPassword);
  await press(page, "Save");
  await expect(page.locator(".oldPass-error")).toHaveText("Wrong Current Password");
  // Corrects the current password alone, so the new one must still stand in both its fields.
  await page.locator("#txtOldPassword").fill(expired);
  await press(page, "Save");

  await page.waitForURL("**/createUserQueAnswer");
  await press(page, "Save");
  await expect(page.locator(".question1-error")).toHaveText("Please Select Question");
  await answerQuestions(page);
  await press(page, "Save");
  await press(page, "Yes");

  await page.waitForURL("**/send-otp");
  await page.getByRole("button", { name: /Send|Submit/ }).click();
  await page.waitForURL("**/otp-page");
  await enterCode(page, await codeSentTo(page, email));
  await expect(page.locator("#selCategory")).toBeVisible();
});
