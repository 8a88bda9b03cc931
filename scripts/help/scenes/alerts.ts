/*
 * Walks through writing a holiday message and then editing and deactivating one. The scenes share
 * one page and follow on from each other: alertDays opens the form that the next ones fill in.
 */
import { button, pickDay, type Scene, visit } from "./scene";

export const alertScenes = {
  alertsMenu: ({ page }) => visit(page, "holiday-message"),
  addAlert: async ({ page }) => button(page, "Add Message"),
  async alertDays({ page }) {
    await button(page, "Add Message").click();
    await pickDay(page, "#startDate", "Next", 10);
    await pickDay(page, "#endDate", "Next", 14);
    return [page.locator("#startDate-label"), page.locator("#startDate"), page.locator("#endDate")];
  },
  alertCompany: async ({ page }) => [page.locator("#selproject0-label"), page.locator("#selproject0")],
  async alertText({ page }) {
    const message = page.locator("#holidayMessage");
    await message.fill(
      "The office is closed this week. We will read your report on the first working day after it.",
    );
    return [page.locator("#holidayMessage-label"), message];
  },
  // Marks the button without pressing it. The message is never saved, since editAlert cancels the
  // form.
  saveAlert: async ({ page }) => button(page, "Save"),
  async editAlert({ page }) {
    await button(page, "Cancel").click();
    // The rest of the name differs by message, so only its beginning is matched.
    return button(page, /^Edit: /).first();
  },
  deactivateAlert: async ({ page }) => button(page, /^Active/).first(),
} satisfies Record<string, Scene>;
