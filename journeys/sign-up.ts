import { expect, type Page } from "@playwright/test";
import { mailed } from "./credentials";
import { dismiss, press } from "./screen";

export const chosenPassword = "Chosen#2026";

export async function fill(page: Page, valuesById: Record<string, string>) {
  for (const [id, value] of Object.entries(valuesById)) await page.locator(`#${id}`).fill(value);
}

export const passwords = { txtPassword: chosenPassword, txtConfirmPassword: chosenPassword };

export async function fillWizard(
  page: Page,
  txtFirstName: string,
  txtEmail: string,
  txtCompanyName?: string,
) {
  await fill(page, {
    txtFirstName,
    txtLastName: "Müller",
    txtEmail,
    ...passwords,
    ...(txtCompanyName && { txtCompanyName }),
  });
  await page.locator("#chkagree").check();
}

export async function enterCode(page: Page, address: string) {
  await expect(page.locator("#otpemail")).toHaveText(address);
  await page.locator("#otptextone").pressSequentially(await mailed(page, address, "code"));
  await press(page, "Verify");
  await dismiss(page, "OTP Verified Successfully");
}
