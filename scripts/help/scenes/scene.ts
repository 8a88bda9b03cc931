import type { Page } from "@playwright/test";
import type { Mark } from "../camera";

export interface Stage {
  page: Page;
  isStakeholder: boolean;
  /** Opens the demo as somebody else, in a browser of their own. */
  signInAs(login: string): Promise<Page>;
}

/** Brings the screen to its step and names the control to mark. It starts where the step before it ended. */
export type Scene = (stage: Stage) => Promise<Mark>;

export const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name, exact: true });

/** Opens an inner page and gives its entry in the side menu. */
export async function visit(page: Page, name: string) {
  await page.goto(`/CVoxtrelApp/pages/${name}`, { waitUntil: "networkidle" });
  return page.locator(`#myid a[href="${name}"]`);
}

/** Picks a day of the month before or after the one that the field's calendar opens on. */
export async function pickDay(page: Page, field: string, month: "Previous" | "Next", day: number) {
  await page.locator(field).click();
  const calendar = page.locator("[data-dates-dropdown]");
  await calendar.getByRole("button", { name: month }).click();
  await calendar
    .locator("td button:not([data-outside])")
    .nth(day - 1)
    .click();
  await calendar.waitFor({ state: "hidden" });
}
