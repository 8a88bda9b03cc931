import { base, findPages } from "../build/pages";
import { check } from "./accessibility";
import { arrivals, visitorOf } from "./arrivals";
import { deadLinks, watchRequests } from "./failed-requests";
import { expect, test } from "./people";

test.describe.configure({ mode: "parallel" });

// The build's own list, so that a new page cannot be forgotten.
for (const address of findPages().keys())
  test(`${address} opens cleanly on a phone`, async ({ page }) => {
    const arrival = arrivals[address];
    await visitorOf(address)(page);
    const failed = watchRequests(page);
    await (arrival?.open ? arrival.open(page) : page.goto(base + address));
    await page.waitForURL(
      ({ pathname }) => pathname.replace(/\.html$/, "") === base + (arrival?.endsAt ?? address),
    );
    await page.waitForLoadState("networkidle");
    await expect(page.locator("[aria-busy=true]:visible, #divOverLay:visible, #root:empty")).toHaveCount(0);

    expect(new URL(page.url()).pathname).toContain(arrival?.endsAt ?? address);
    await expect(page.locator(".not-loaded, #responseModel")).toHaveCount(0);
    expect
      .soft(await page.evaluate(() => document.documentElement.scrollWidth), "width")
      .toBeLessThanOrEqual(360);
    await check(page, address);
    expect(failed).toEqual([]);
    expect(await deadLinks(page)).toEqual([]);
    if (process.env.SCREENSHOTS)
      await page.screenshot({ path: `${process.env.SCREENSHOTS}/${address.split("/").at(-1)}.png` });
  });
