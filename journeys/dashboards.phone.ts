import { expectEveryGraphType } from "./dashboards";
import { expect, signIn, test } from "./people";

test("a manager enlarges a panel, unfolds a table's row and sees every graph type", async ({ page }) => {
  await signIn(page, "manager");
  await page.locator("#fltPCHRT3").tap();
  await expect(page.locator("#filterGraphRegion svg")).toContainText("Canteen");
  await page.getByRole("button", { name: "Close" }).tap();
  const table = page.locator("#PCHRT7");
  await expect(table).not.toContainText("Pending");
  await table.locator("tbody button").first().tap();
  await expect(table).toContainText("Pending");
  await expect(page.locator("#txtFromDate")).toBeHidden();
  await page.getByRole("button", { name: /^Filters/ }).tap();
  await expectEveryGraphType(page);
});
