/*
 * Runs the shared report test in an old Chromium, and checks there that a long form can be
 * scrolled to its end on a small screen.
 */
import { testReport } from "./main-tasks";
import { expect, openAs, test } from "./people";
import { answer, button, dismiss, press } from "./screen";

// It complains of what it does not know yet in the pages' security policy.
test.use({ expectedErrors: [/invalid source: ''inline-speculation-rules''/] });

testReport();

test.describe("on a phone", () => {
  test.use({ viewport: { width: 360, height: 560 } });

  test("the long form of a user scrolls to its end and is saved", async ({ page }) => {
    await openAs(page, "manager", "poi");
    await page.getByRole("button", { name: "Edit: Wei" }).click();
    await press(page, "Edit");
    await page.getByLabel("Address").fill("12 Dock Road");
    // The wheel turns whatever lies under the pointer, so the pointer must be over the dialog
    // first.
    await page.locator("#edit-user").hover();
    await page.mouse.wheel(0, 5000);
    // The ratio of 1 asks for the whole button, not just an edge.
    await expect(button(page, "Save")).toBeInViewport({ ratio: 1 });
    await press(page, "Save");
    await answer(page, "Do you want to update");
    await dismiss(page, "User updated successfully");
  });
});
