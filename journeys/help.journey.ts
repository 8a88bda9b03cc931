/*
 * Follows a manager from the menu through the picture guide to the PDF manual, mostly by keyboard.
 * It records requests from the start, to show that the guide costs nothing until it is opened, and
 * then checks the tabs, pictures, focus and the way to the manual.
 */
import { openHelp } from "./help";
import { expect, signIn, test } from "./people";

test("a manager walks through the guide by keyboard, and on to the manual", async ({ page, request }) => {
  const loaded: string[] = [];
  // Listens from before the sign-in, so that an early load of a picture or the manual is not
  // missed.
  page.on("request", (sent) => /self-help|user_guide/.test(sent.url()) && loaded.push(sent.url()));
  // A headless browser has no PDF viewer.
  await page.addInitScript(() => Object.defineProperty(navigator, "pdfViewerEnabled", { value: true }));
  await signIn(page, "manager");
  await page.waitForLoadState("networkidle");
  expect(loaded).toEqual([]);

  const { guide, picture, tab } = await openHelp(page);
  await expect(page.locator("#tabUl li")).toHaveText([
    "Dashboard",
    "Alerts",
    "Inbox",
    "Report Incident",
    "Messages",
  ]);
  await tab("Alerts").press("Enter");
  await guide.getByLabel("Previous").press("Enter");
  // From the first picture of the tab, Previous goes round to its seventh, whose file is numbered
  // 8. One more step back therefore marks Slide 6.
  await expect(picture).toHaveAttribute("src", /Alert\/Manager_8-Alert\.png$/);
  await page.keyboard.press("ArrowLeft");
  await expect(guide.getByLabel("Slide 6")).toHaveAttribute("aria-current", "true");
  // A picture that failed to load would have a natural width of 0.
  await expect(picture).toHaveJSProperty("naturalWidth", 1080);
  await page.keyboard.press("Escape");
  await expect(page.locator(".right-menu")).toBeFocused();

  await openHelp(page);
  // Opened again, the guide begins at its first picture and not where it was left.
  await expect(picture).toHaveAttribute("src", /Manager_1-Dashboard\.png$/);
  await guide.getByRole("button", { name: "Feature Help" }).click();
  const go = page.locator("#help-guide-model").getByRole("button", { name: "Go" });
  await go.click();
  await expect(page.locator("#role_parent_div")).toBeHidden();
  await page.getByLabel("Help Wizard").selectOption("User Guide");
  await page.locator("#help_guide_roles").fill("Team");
  await page.getByRole("option", { name: "Teamlead" }).click();
  // Waiting starts before the click, as the request could otherwise be gone before anyone listens.
  const visit = page.waitForRequest("**/saveSession");
  await go.click();
  expect((await visit).postDataJSON().menuId).toBe("xxx");
  await expect(page).toHaveTitle("Quorvane® - PDF Help Guide");
  // The chosen role reaches the next page through the session storage, as "3" for Teamlead.
  expect(await page.evaluate(() => sessionStorage.help_guide_role)).toBe("3");
  await expect(page.locator(".activeMenu")).toHaveCount(0);
  const manual = await request.get(
    await page.locator("#user-guide-pdf").evaluate((frame: HTMLIFrameElement) => frame.src),
  );
  expect(manual.headers()["content-type"]).toBe("application/pdf");
  // Immutable would let a browser keep an old manual without asking for a newer one.
  expect(manual.headers()["cache-control"]).not.toContain("immutable");
});
