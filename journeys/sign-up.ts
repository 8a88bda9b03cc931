/*
 * Fills the registration form by element id and ticks the agreement, but leaves sending it to the
 * caller. The password pair stands apart so that it can be typed again alone after a reload.
 */
import type { Page } from "@playwright/test";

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
  // A missing or empty company spreads nothing, so that field is not touched.
  await fill(page, {
    txtFirstName,
    txtLastName: "Müller",
    txtEmail,
    ...passwords,
    ...(txtCompanyName && { txtCompanyName }),
  });
  await page.locator("#chkagree").check();
}
