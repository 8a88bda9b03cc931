/*
 * Shows the dashboard's period, filter, enlarge and download controls on one shared page. A scene
 * may leave its popup open to be seen, so the next one starts by pressing Escape.
 */
import { button, type Scene, visit } from "./scene";

export const dashboardScenes = {
  async dashboardMenu({ page }) {
    const entry = await visit(page, "thrumwell");
    // A quiet network does not mean that the chart is drawn; its first text does.
    await page.locator("#PCHRT1 svg text").first().waitFor();
    return entry;
  },
  async period({ page }) {
    await page.locator("#txtFromDate").click();
    const calendar = page.locator("[data-dates-dropdown]");
    await calendar.waitFor();
    return [page.locator("#txtFromDate-label"), page.locator("#txtToDate"), calendar];
  },
  async filter({ page }) {
    await page.keyboard.press("Escape");
    await page.locator("#PINPUT5").click();
    // The checkbox also tells which popover to mark: the one that contains it.
    const junk = page.getByRole("checkbox", { name: "Junk" });
    await junk.uncheck();
    return [
      page.locator("#PINPUT3-label"),
      page.locator("#PINPUT5"),
      page.locator(".mantine-Popover-dropdown", { has: junk }),
    ];
  },
  async enlarge({ page }) {
    await page.keyboard.press("Escape");
    return page.locator("#fltPCHRT1");
  },
  async download({ page }) {
    await page.keyboard.press("Escape");
    await page.locator("#mainPCHRT2").evaluate((panel) => panel.scrollIntoView({ block: "center" }));
    await page.locator("#PCHRT2 svg text").first().waitFor();
    return button(page, "Download: Message status");
  },
} satisfies Record<string, Scene>;
