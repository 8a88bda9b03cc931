import { expect, signIn, test } from "./people";

test("a manager of several projects chooses where to work", async ({ page }) => {
  await signIn(page, "manager");
  await page.goto("/CVoxtrelApp/pages/landing");
  await page.getByRole("button", { name: "ORVIX" }).click();
  await expect(page.getByLabel("Client", { exact: true }).first()).toBeDisabled();
  await page.getByRole("combobox", { name: "Company Name" }).click();
  await page.getByRole("option", { name: "Norvale Harbour Plant" }).click();
  await page.getByRole("button", { name: "Go" }).click();
  await page.waitForURL("**/pages/thrumwell");
  expect(await page.evaluate(() => sessionStorage.getItem("sessionProjectId"))).toBe("22");
});
