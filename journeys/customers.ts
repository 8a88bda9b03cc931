/*
 * Shared steps for customer journeys: find buttons by exact name, search, and check a window.
 */
import type { Page } from "@playwright/test";
import { expect } from "./people";

/**
 * Where several buttons share a name, the one latest in the document is taken.
 */
export const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last();
export const rows = (page: Page, within: string) => page.locator(`${within} tr[data-row]`);

export async function searchCustomers(page: Page, field: string, typed: string) {
  await page.getByLabel(field, { exact: true }).check();
  await page.locator("#searchTextField").fill(typed);
  await button(page, "Search").click();
}

/** Opens one of the profile's windows, finds a text in it and closes it. */
export async function expectWindow(page: Page, opener: string, title: string, text: string | RegExp) {
  await button(page, opener).click();
  const dialog = page.getByRole("dialog", { name: title, exact: true });
  await expect(dialog).toContainText(text);
  // Looked up inside the dialog, so another Cancel on the page is not pressed.
  await dialog.getByRole("button", { name: "Cancel" }).click();
}
