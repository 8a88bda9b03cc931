import type { Page } from "@playwright/test";
import { base, findPages } from "../build/pages";
import { servicesPath } from "../contract/roots";
import { check } from "./accessibility";
import { arrivals, visitorOf } from "./arrivals";
import { expect, test } from "./people";

/** Refusals that no page should meet when it is merely opened by somebody who may. */
const refusals = [400, 401, 403, 404, 428, 429];

function watchRequests(page: Page) {
  const failed: string[] = [];
  page.on("requestfailed", (request) => {
    if (request.failure()?.errorText !== "net::ERR_ABORTED") failed.push(`failed: ${request.url()}`);
  });
  page.on("response", async (response) => {
    const answer = response.url().includes(servicesPath) && (await response.json().catch(() => undefined));
    if (response.status() >= 400 || refusals.includes(answer?.responseCode))
      failed.push(`${answer?.responseCode ?? response.status()}: ${response.url()}`);
  });
  return failed;
}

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
    if (process.env.SCREENSHOTS)
      await page.screenshot({ path: `${process.env.SCREENSHOTS}/${address.split("/").at(-1)}.png` });
  });
