/*
 * Taps a phone's screen twice at one place and checks that the second tap does nothing that was
 * not meant. The sign-in and log-out tests do this with tapTwice, which fixes the point before the
 * first tap and can wait for something in between. The tests of the lists ask the page instead,
 * through isReachedAtOnce, what lies on top of a newly appeared element at that moment.
 */
import type { Locator, Page } from "@playwright/test";
import { holdBack } from "./interference";
import { expect, openAs, password, signIn, test } from "./people";

/** Twice at one place, whatever has appeared there meanwhile. */
async function tapTwice(page: Page, button: Locator, between?: () => Promise<unknown>) {
  // The box is measured against the visible part of the page, so scrolling has to come first.
  await button.scrollIntoViewIfNeeded();
  // A button that is not visible has no box; all four numbers are then 0 and the taps land in the
  // top left corner.
  const { x = 0, y = 0, width = 0, height = 0 } = (await button.boundingBox()) ?? {};
  // Goes by the point alone, unlike a locator's tap, which would wait for its own element to be
  // free. With x = 20 and width = 100 both taps are at 70.
  const tap = () => page.touchscreen.tap(x + width / 2, y + height / 2);
  await tap();
  await between?.();
  await tap();
}

test("a second tap on Login does not break the sign-in off", async ({ page }) => {
  await page.goto("/CVoxtrelApp/index");
  await page.locator("#txtLoginName").fill("reporter");
  await page.keyboard.press("Enter");
  await page.locator("#password").fill(password);
  const sent: string[] = [];
  page.on("request", (request) => request.method() === "POST" && sent.push(request.url()));
  const release = await holdBack(page, "sign-in/*");
  // The second tap waits for the first POST and comes before release(), so it falls while the
  // sign-in is under way.
  await tapTwice(page, page.getByRole("button", { name: "Login" }), () =>
    expect.poll(() => sent).toHaveLength(1),
  );
  release();
  await page.waitForURL("**/pages/voxtrel");
  // Other POSTs may follow once the person is in, so only those of the sign-in are counted.
  expect(sent.filter((url) => url.includes("/sign-in/"))).toHaveLength(1);
});

test("a second tap on Send closes no thanks, and one on Log Out answers no question", async ({ page }) => {
  await signIn(page, "reporter");
  await page.locator("#selCategory").selectOption({ label: "Health and safety" });
  await page.locator("#selIncidentLocationId").selectOption({ label: "Workshop" });
  await page.locator("#commentText").fill("The lamp over the stairs is out.");
  const thanks = page.getByRole("dialog", { name: "Thank you for sharing your feedback." });
  // Hovering succeeds only when the button can be reached, so the second tap falls when the thanks
  // are fully open. The tap on their button afterwards would fail if they had closed.
  await tapTwice(page, page.locator("#saveDetails"), () => thanks.getByRole("button").hover());
  await thanks.getByRole("button").tap();
  await expect(thanks).toHaveCount(0);
  await page.locator(".right-menu").tap();
  await tapTwice(page, page.locator("#logout"));
  await expect(page.getByRole("dialog", { name: "Are you sure you want to Logout?" })).toBeVisible();
});

/** Whether a second tap at once would reach what appears after this one. */
const isReachedAtOnce = (page: Page, pressed: string, appears: string) =>
  page.evaluate(
    async ([pressed, appears]) => {
      // Pressing, waiting and looking share one call into the page, because a round trip to the
      // test would give a short-lived cover time to go.
      document.querySelector<HTMLElement>(pressed)?.click();
      while (!document.querySelector(appears)) await new Promise(requestAnimationFrame);
      const { x, y } = document.querySelector(appears)?.getBoundingClientRect() ?? new DOMRect();
      // The point is 10 pixels inside the element's corner. Anything lying over it is found in its
      // place, and the answer is false.
      return Boolean(document.elementFromPoint(x + 10, y + 10)?.closest(appears));
    },
    [pressed, appears] as const,
  );

for (const [who, name, row, opened] of [
  ["manager", "inbox", ".inbox-open", ".case"],
  ["manager", "worklist", "#teacherInboxDIVContent tbody tr", ".case"],
  ["reporter", "messages", ".inbox-row", "#studentInboxDetailedGridDivId"],
] as const)
  test(`on the page ${name}, a second tap reaches neither the opened concern nor the list after it`, async ({
    page,
  }) => {
    await openAs(page, who, name);
    await page.locator(row).first().waitFor();
    const back = `${opened} button`;
    expect(await isReachedAtOnce(page, row, back)).toBe(false);
    // Waits until the button can be reached, since the next call presses it by script, which no
    // cover would stop.
    await page.locator(back).first().hover();
    expect(await isReachedAtOnce(page, back, row)).toBe(false);
    await page.locator(row).first().tap();
    await expect(page.locator(opened)).toBeVisible();
  });
