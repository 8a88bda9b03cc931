/*
 * Signs in on a phone with password and one-time code, and checks on both code pages that nothing
 * runs wider than the screen.
 */
import { codeSentTo, enterCode } from "./code";
import { expect, password, test } from "./people";

test("on a phone the one-time password is chosen, typed and accepted", async ({ page }) => {
  await page.goto("/CVoxtrelApp/index1");
  await page.locator("#txtLoginName").fill("code.k");
  await page.locator("#txtPassword").fill(password);
  await page.keyboard.press("Enter");
  await page.waitForURL("**/send-otp");
  // Zero means the document fits the window; a positive number is how far it could be scrolled
  // sideways.
  const overflow = () => page.evaluate(() => document.documentElement.scrollWidth - window.innerWidth);
  expect(await overflow()).toBe(0);
  await page.getByRole("button", { name: "Send" }).first().tap();
  await page.waitForURL("**/otp-page");
  expect(await overflow()).toBe(0);
  await enterCode(page, await codeSentTo(page, "code.k@kestrin.example"));
  await page.waitForURL("**/pages/voxtrel");
});
