import type { Page } from "@playwright/test";

/** Opens the Self Help Guide from the user menu. */
export async function openHelp(page: Page) {
  await page.locator(".right-menu").press("Enter");
  await page.locator("#help").press("Enter");
  const guide = page.getByRole("dialog", { name: "Self Help Guide" });
  await guide.waitFor();
  return {
    guide,
    picture: guide.locator("img:visible"),
    tab: (name: string) => guide.getByRole("button", { name, exact: true }),
  };
}
