import type { FrameLocator, Page } from "@playwright/test";
import { expect } from "./people";
import { press } from "./screen";

/** The chart forms on the page configpage. While their section unfolds they move, and a slow click would miss them. */
export async function openCharts(page: Page) {
  await page.getByRole("button", { name: /^Chart \d+$/ }).click();
  const section = page.getByRole("region", { name: /^Chart/ });
  await expect(section).toHaveCSS("overflow", "visible");
  return section;
}

/** An uploaded page finds the pictures beside it, also by a name that its script puts together. */
export async function expectPictures(page: FrameLocator) {
  const width = await page.locator("body").evaluate(async () => {
    const picture = new Image();
    picture.srcset = ["poster.png", "1x"].join(" ");
    await picture.decode();
    return picture.naturalWidth;
  });
  expect(width).toBe(840);
}

/** The demo's second group: each of its panels is scrolled to, and must draw something that fits the page. */
export async function expectEveryGraphType(page: Page) {
  await page.locator("#projectGroupId").selectOption({ label: "All graph types" });
  await press(page, "Go");
  await expect(page.locator("#allChartContainer > section")).toHaveCount(26);
  const inFrames = new Map([
    [10, "svg text"],
    [26, "h1"],
  ]);
  for (let n = 1; n <= 26; n++) {
    const panel = page.locator(`#PCHRT${n}`);
    await panel.scrollIntoViewIfNeeded();
    const inFrame = inFrames.get(n);
    const drawn = inFrame
      ? panel.locator("iframe").contentFrame().locator(inFrame)
      : panel.locator("[data-chart] svg text, tbody tr + tr, li li, img");
    await expect(drawn.first(), `panel ${n}`).toBeVisible();
  }
  await expect(page.locator("#PCHRT25 img")).toHaveJSProperty("naturalWidth", 840);
  await expectPictures(page.locator("#PCHRT26 iframe").contentFrame());
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(page.viewportSize()?.width);
}

/** How many tables are wider than their place. */
export const cutTables = (page: Page) =>
  page
    .locator("table")
    .evaluateAll(
      (tables) =>
        tables.filter(
          (table) => table.getBoundingClientRect().width > (table.parentElement?.clientWidth ?? 0) + 1,
        ).length,
    );
