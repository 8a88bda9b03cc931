import type { Page } from "@playwright/test";
import { expect, signIn, test } from "./people";

const answer = (page: Page, dialog: string, name: string) =>
  page.locator(dialog).getByRole("button", { name, exact: true }).click();

async function enter(page: Page, id: string, value: string) {
  await page.locator(id).fill(value);
  await Promise.all([page.waitForResponse("**/validateClientProjectCodeandName"), page.locator(id).blur()]);
}

test("the operator sets up a client with invite codes, and changes a flag, a limit and a date", async ({
  page,
}) => {
  await signIn(page, "admin");
  await page.goto("/CVoxtrelApp/pages/createprojectclient");
  await page.getByRole("button", { name: "Add New User" }).click();
  await page.locator("#txtClientCode").fill("AB-1");
  await page.locator("#txtClientCode").blur();
  await expect(page.locator("#ClientCodeError")).toHaveText("Client Code should be alphanumeric");
  await enter(page, "#txtClientCode", "norvale");
  await expect(page.locator("#account-modal")).toContainText("Client Code Exist.");
  await answer(page, "#account-modal", "OK");
  await enter(page, "#txtClientCode", "ZENITH");
  await enter(page, "#txtClientName", "Zenith");
  await enter(page, "#txtProjectCode", "ZEN1");
  await enter(page, "#txtProjectName", "ZenithYard");
  await page.locator("#txtEmergencyContactNumber").fill("0123456789");
  await page.locator("#selTimeZone").selectOption({ label: "UTC( +00:00 )" });
  await page.locator("#selCountry").selectOption({ label: "Sweden" });
  await page.locator("#selLanguage").selectOption({ label: "Svenska (Swedish)" });
  await page.locator("#selectAddSFTP").selectOption("INV");
  await page.locator("#selectResponder").selectOption("N");
  await answer(page, "#addClientProject", "Save");
  await answer(page, "#Confirm_saveProjectClient", "Yes");
  await expect(page.locator("#account-modal")).toContainText("Company/Client saved successfully.");
  await answer(page, "#account-modal", "OK");
  await expect(page.locator("#selProjectResponder")).toHaveValue("All Reporting");

  const enable = page.locator("#editSurveyFlag").getByLabel("Enable");
  await enable.click();
  await answer(page, "#Confirm_ResetSurvey", "No");
  await expect(enable).not.toBeChecked();
  await enable.click();
  await answer(page, "#Confirm_ResetSurvey", "Yes");
  await expect(enable).toBeChecked();

  const row = page.locator("#invitecodetable tr[data-row]", { hasText: "Employee" });
  const before = await row.locator("td").nth(6).innerText();
  await row.getByTitle("editInviteCodeLimit").click();
  await page.locator("#limit").check();
  await page.locator("#limitId").pressSequentially("25x0");
  await expect(page.locator("#limitError")).toHaveText("Register Limit is 250 out of which Used Limit is 0");
  await page.locator("#expiry").check();
  await page.locator("#txtStartDate").click();
  await answer(page, "#Confirm_msgEdit", "Next");
  await page.locator(".mantine-DatePickerInput-day", { hasText: /^15$/ }).click();
  await answer(page, "#Confirm_msgEdit", "Yes");
  await expect(row.locator("td").nth(3)).toHaveText("250");
  await expect(row.locator("td").nth(6)).toHaveText(/^\d\d\/15\/\d{4}$/);
  await expect(row.locator("td").nth(6)).not.toHaveText(before);

  await page.goto("/CVoxtrelApp/pages/manageInviteCode");
  await page.locator("#selClient").selectOption({ label: "Zenith" });
  await expect(row.locator("td").nth(3)).toHaveText("250");
  await row.getByTitle("Deactivate").click();
  await page.locator("#limit").check();
  await page.locator("#limitId").fill("many");
  await answer(page, "#Confirm_msgEdit", "Yes");
  await expect(page.locator("#Error_Alert")).toContainText("whole number");
});

test("a manager is told that the page is not for her", async ({ page }) => {
  await signIn(page, "manager");
  await page.goto("/CVoxtrelApp/pages/createprojectclient");
  await expect(page.locator("main")).toHaveText("You have no permission to access this page.");
});
