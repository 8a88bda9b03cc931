import { openCase, reporter } from "./cases";
import { expect, signIn, test } from "./people";
import { inPhoneShell } from "./phone";

test("on a phone the menu lies over the page until an entry is chosen, and nothing is wider than the screen", async ({
  page,
}) => {
  await signIn(page, "manager");
  const menu = page.getByRole("navigation", { name: "Main menu" });
  await expect(menu).toBeHidden();
  await page.getByRole("button", { name: "Menu", exact: true }).tap();
  await page.locator("#menuHolder256 a").tap();
  await page.waitForURL("**/pages/inbox");
  await expect(menu).toBeHidden();
  const width = await page.evaluate(() => document.documentElement.scrollWidth);
  expect(width).toBeLessThanOrEqual(360);
});

test("the phone application gets the push that waits for its person", async ({ page, browser }) => {
  const id = await (await reporter(browser, "samuel")).report("The gate does not close.");
  await signIn(page, "samuel");
  await page.goto("about:blank");
  const manager = await browser.newPage();
  await signIn(manager, "admin");
  await manager.goto("/CVoxtrelApp/pages/inbox");
  await manager.locator("#projectId").selectOption("22");
  await openCase(manager, "New", id);
  await manager.getByRole("button", { name: "Request more info" }).click();
  await manager.locator("#requestdetails").fill("Which gate?");
  await manager.getByRole("button", { name: "Send", exact: true }).click();
  await expect(manager.getByText(/^YOU, /)).toBeVisible();

  await inPhoneShell(page);
  await page.goto("/CVoxtrelApp/pages/about-us");
  await expect(page.locator("#pushconfirmMsg")).toHaveText("You have a new message.");
});
