/*
 * Follows an administrator by touch from a customer search through an unfolded row to the note
 * history.
 */
import { button, expectWindow, rows, searchCustomers } from "./customers";
import { expect, openAs, test } from "./people";

test("on a phone, folded columns are a tap away and the profile fits the screen", async ({ page }) => {
  await openAs(page, "admin", "customerProfileSearch");
  await searchCustomers(page, "Email", "anna.abbott");
  await button(page, "Details: Anna").tap();
  await expect(page.locator("#tbodyGridData")).toContainText("AC-410001");
  await rows(page, "#tbodyGridData").getByRole("link").tap();
  await expectWindow(page, "Note History", "Note History", "Call Notes");
  // Anything sticking out sideways would raise this above 360, the expected width of the page.
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(360);
});
