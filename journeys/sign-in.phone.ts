import { expect, password, signIn, signOut, test } from "./people";
import { inPhoneShell } from "./phone";

test("in the phone application the identity server opens over the entry page and comes back to it", async ({
  page,
  context,
}) => {
  await inPhoneShell(page);
  await page.goto("/CVoxtrelApp/index");
  await page.locator("#txtLoginName").fill("reporter");
  const opened = context.waitForEvent("page");
  await page.locator("[data-button-name=indexPageloginButton]").click();
  const browser = await opened;
  await browser.locator("#password").fill(password);
  await browser.locator("button[type=submit]").click();
  await page.waitForURL("**/pages/voxtrel");
  await expect.poll(() => browser.isClosed()).toBe(true);
});

test("whoever dismisses the identity server's sign-out window lands on the entry page", async ({
  page,
  context,
}) => {
  await signIn(page, "reporter");
  await inPhoneShell(page);
  await page.goto("/CVoxtrelApp/pages/messages");
  await context.route("**/openid-connect/logout?*", (route) => route.fulfill({ body: "Not available" }));
  await Promise.all([context.waitForEvent("page"), signOut(page)]);
  await page.evaluate(() => dispatchEvent(new Event("second-page-dismissed")));
  await expect(page.locator("#txtLoginName")).toBeVisible();
});

test("a phone without a network says so and keeps the person on the form", async ({ page }) => {
  await inPhoneShell(page, { connection: "none" });
  await page.goto("/CVoxtrelApp/index");
  await expect(page.getByRole("dialog")).toContainText("Network Connectivity is UnAvailable");
});

test("the landing page registers the phone and leads on to the first screen", async ({ page }) => {
  await signIn(page, "reporter2");
  await inPhoneShell(page);
  const registered = page.waitForRequest("**/savePushNotification");
  await page.goto("/CVoxtrelApp/pages/landing");
  expect((await registered).postDataJSON()).toMatchObject({
    deviceToken: "token-of-this-phone",
    devicetype: "android",
  });
  await page.waitForURL("**/pages/voxtrel");
});

test("the menu opens over the screen and closes again", async ({ page }) => {
  await signIn(page, "reporter");
  await expect(page.locator("#myid")).toBeHidden();
  await page.locator(".toggle-panel").click();
  await expect(page.locator("#menuHolder386")).toBeVisible();
  await page.getByRole("button", { name: "Close the menu" }).click({ position: { x: 340, y: 300 } });
  await expect(page.locator("#myid")).toBeHidden();
});
