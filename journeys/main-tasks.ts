/*
 * Holds the report test that several browsers run, and the step back that it relies on. Calling
 * `testReport` registers the test in the calling file, under that file's settings. The test
 * changes hands between reporter and manager, and each sign-out is followed by steps back through
 * the pages just used.
 */
import type { Page } from "@playwright/test";
import { addResponse } from "./cases";
import { expect, signIn, signOut, test } from "./people";

/** Goes back, and waits until another page than this one is shown. */
export async function goBack(page: Page, steps = 1) {
  await page.evaluate((steps) => {
    // The mark stays with the old document, so a body without it belongs to another page. The step
    // runs from a timer, so that `evaluate` can return first.
    document.body.dataset.before = "yes";
    setTimeout(() => history.go(-steps));
  }, steps);
  await expect(page.locator("body:not([data-before])")).toBeVisible();
}

/** Firefox keeps pages, and the tab's store with each of them. */
async function signOutForGood(page: Page) {
  await signOut(page);
  const name = page.locator("#txtLoginName");
  await expect(name).toBeVisible();
  // Each step may bring up an older page of the session, so each must end at the sign-in with no
  // user left in the tab's store.
  for (let step = 0; step < 3; step++) {
    await goBack(page);
    await expect(name).toBeVisible();
    expect(await page.evaluate(() => sessionStorage.getItem("USERINFO"))).toBeNull();
  }
}

export function testReport() {
  test("a concern is reported and answered, and after each sign-out Back shows nothing of it", async ({
    page,
  }) => {
    const words = "The saw has lost its guard.";
    await signIn(page, "reporter");
    await page.locator("#selCategory").selectOption({ label: "Health and safety" });
    await page.locator("#selIncidentLocationId").selectOption({ label: "Workshop" });
    // In Firefox, React overlooks what the driver fills in here, but not what it types.
    await page.locator("#commentText").pressSequentially(words);
    await page.locator("#saveDetails").click();
    await expect(page.locator("#commentText")).toHaveValue("");
    await page.goto("/CVoxtrelApp/pages/messages");
    await expect(page.locator(".inbox-row", { hasText: words })).toBeVisible();
    await signOutForGood(page);

    await signIn(page, "manager");
    await page.goto("/CVoxtrelApp/pages/inbox");
    await page.getByRole("tabpanel").locator("li", { hasText: words }).locator(".inbox-open").click();
    await addResponse(page, "Resolved", "It is back.");
    await expect(page.getByText(/→ Closed/)).toBeVisible();
    await signOutForGood(page);

    await signIn(page, "reporter");
    await page.goto("/CVoxtrelApp/pages/messages");
    await expect(page.locator(".inbox-row", { hasText: "It is back." })).toBeVisible();
  });
}
