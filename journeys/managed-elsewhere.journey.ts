/*
 * Opens the account forms one after another, expects the notice about who manages accounts and
 * passwords in place of input fields, and then checks the Login link and an invitation mailed
 * earlier.
 */
import { expect, test } from "./people";

// These pages ask the identity server nothing, so none has to run.
test.use({ serviceSettings: { IDENTITY_URL: "http://127.0.0.1:9/" } });

const forms = [
  "onboarding",
  "signup",
  "stkholdersnup",
  "index1",
  "login",
  "pages/registerInviteCode",
  "pages/create-account1",
  "pages/forgot_password",
  "pages/forgot_username",
  "pages/changePassByLogin",
  "pages/changePassAfterLogin",
];

test("no page asks for what another identity server keeps, or leads to one that did", async ({ page }) => {
  for (const form of forms) {
    await page.goto(`/CVoxtrelApp/${form}`);
    // The notice is awaited first, because a page that has drawn nothing yet would also have no
    // visible input.
    await expect(page.locator("#managedElsewhere"), form).toContainText("manages accounts and passwords");
    await expect(page.locator("input:visible"), form).toHaveCount(0);
  }
  await page.getByRole("link", { name: "Login" }).click();
  await expect(page.locator("#txtLoginName")).toBeVisible();
  await expect(page.getByRole("link", { name: "Sign Up" })).toHaveCount(0);
  await page.goto("/CVoxtrelApp/pages/createPassword?invitation=mailed-before");
  await page.waitForURL("**/CVoxtrelApp/index");
});
