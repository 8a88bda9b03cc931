/*
 * Generates one phone test per address in the build's page list. Each test prepares the visitor
 * for its address, starts recording failed requests, opens the page and waits until it has
 * settled. It then measures the layout and runs the accessibility, request and link checks on that
 * same loaded page.
 */
import { base, findPages } from "../build/pages";
import { check, checkFocus } from "./accessibility";
import { arrivals, visitorOf } from "./arrivals";
import { deadLinks, watchRequests } from "./failed-requests";
import { expect, test } from "./people";

test.describe.configure({ mode: "parallel" });

/** What a status bar and a home indicator cover. */
const covered = { top: 47, bottom: 34 };

// The build's own list, so that a new page cannot be forgotten.
for (const address of findPages().keys())
  test(`${address} opens cleanly on a phone`, async ({ page }) => {
    // Undefined for an address without an entry; the page is then opened directly and must end at
    // its own address.
    const arrival = arrivals[address];
    // The safe area is set through the DevTools protocol, so this needs Chromium.
    const phone = await page.context().newCDPSession(page);
    await phone.send("Emulation.setSafeAreaInsetsOverride", { insets: covered });
    await visitorOf(address)(page);
    // Starts after the visitor is prepared, so that traffic does not count, and before the page
    // opens, so its first requests do.
    const failed = watchRequests(page);
    await (arrival?.open ? arrival.open(page) : page.goto(base + address));
    await page.waitForURL(
      ({ pathname }) => pathname.replace(/\.html$/, "") === base + (arrival?.endsAt ?? address),
    );
    await page.waitForLoadState("networkidle");
    await expect(page.locator("[aria-busy=true]:visible, #divOverLay:visible, #root:empty")).toHaveCount(0);

    expect(new URL(page.url()).pathname).toContain(arrival?.endsAt ?? address);
    await expect(page.locator(".not-loaded, #responseModel")).toHaveCount(0);
    // Soft, like the layout checks below, so one run reports them together.
    expect
      .soft(await page.evaluate(() => document.documentElement.scrollWidth), "width")
      .toBeLessThanOrEqual(360);
    // iPhones zoom into a field with smaller letters, and do not zoom out again.
    const letters = await page
      .locator(
        "input:not([type=checkbox], [type=radio], [type=file]):visible, select:visible, textarea:visible, .mantine-Input-input:visible",
      )
      .evaluateAll((fields) =>
        fields.map((field) => [field.id, Number.parseFloat(getComputedStyle(field).fontSize)] as const),
      );
    expect
      .soft(
        letters.filter(([, size]) => size < 16),
        "fields with small letters",
      )
      .toEqual([]);
    // Text wider than its box has a scrollWidth above its clientWidth; flatMap drops the empty
    // array of a label that fits.
    const cutOff = await page
      .locator(".mantine-Button-label:visible")
      .evaluateAll((labels) =>
        labels.flatMap((label) => (label.scrollWidth > label.clientWidth ? label.textContent : [])),
      );
    expect.soft(cutOff, "cut off").toEqual([]);
    // A box from 40 to 60 is reported, as 40 is less than 47; one scrolled out, from -30 to 0, is
    // not.
    const hidden = await page
      .locator("a:visible, button:visible, input:visible, h1:visible")
      .evaluateAll((elements, edge) => {
        const boxes = elements.map((element) => [element, element.getBoundingClientRect()] as const);
        return boxes.flatMap(([{ outerHTML }, { top, bottom }]) =>
          bottom > 0 && top < edge ? outerHTML : [],
        );
      }, covered.top);
    expect.soft(hidden, "under the status bar").toEqual([]);
    await check(page, address);
    // The listeners have been filling this array since it was returned, so it is read after the
    // page has been exercised.
    expect(failed).toEqual([]);
    expect(await deadLinks(page)).toEqual([]);
    if (process.env.SCREENSHOTS)
      await page.screenshot({ path: `${process.env.SCREENSHOTS}/${address.split("/").at(-1)}.png` });
    await checkFocus(page, address);
  });
