import { expect, signIn, test } from "./people";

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
