/*
 * Tests the guide and the manual as a phone shows them. The guide's text depends on the role and
 * organisation of the login, its pictures open in a window of their own inside the application,
 * and the manual comes as text with pictures instead of a PDF. Each test signs in afresh and opens
 * what it needs.
 */
import { check } from "./accessibility";
import { openHelp } from "./help";
import { expect, signIn, test } from "./people";
import { inPhoneShell } from "./phone";

test("a stakeholder reads the overview, the pictures and the FAQ", async ({ page }) => {
  await signIn(page, "stakeholder");
  await page.waitForURL("**/pages/stackholderfeedback");
  const { guide, picture, tab } = await openHelp(page);
  // Run on two tabs, since their contents differ in width: nothing may reach beyond the dialog's
  // sides, so the difference has to be 0.
  const expectUsable = async () => {
    expect(await guide.evaluate((dialog) => dialog.scrollWidth - dialog.clientWidth)).toBe(0);
    await check(page, "the guide");
  };
  const subTabs = page.locator("#tabsubUl li:visible");
  await expect(guide.getByRole("article")).toContainText(/Norvale.*NVL\.A.*Speaker\(Shareholders\)/);
  await expect(subTabs).toHaveCount(0);
  // The overview is a single article, so there is no next picture to go to.
  await expect(tab("Next")).toBeHidden();
  await expectUsable();

  await tab("User Guide").tap();
  await expect(subTabs).toHaveText(["Report Feedback", "Messages"]);
  await tab("Messages").tap();
  await tab("Next").tap();
  await expect(picture).toHaveAttribute("src", /Employee\/2-Message\.png$/);
  await expect(picture).toHaveJSProperty("naturalWidth", 1080);
  await expectUsable();

  await tab("FAQ").tap();
  // The pattern takes one digit, a point and a space, which fits the numbers 1 to 9.
  await expect(guide.getByRole("heading", { name: /^\d\. / })).toHaveCount(9);
  await expect(subTabs).toHaveCount(0);
  await tab("User Guide").tap();
  // Messages was open last, but coming back to the User Guide starts at its first tab again.
  await expect(tab("Report Feedback")).toHaveAttribute("aria-pressed", "true");
});

// Each login comes with what its overview must say and with a name from the other organisation
// that may not appear anywhere in the guide.
for (const [login, overview, absent] of [
  ["stakeholder.k", /Kestrin.*Speaker\(Shareholders\)/, /Norvale|NVL/],
  ["stakeholder.lead", /Norvale.*Respondent \(Leadership Team\)/, /Kestrin/],
] as const)
  test(`${login} reads the overview of their role and organisation`, async ({ page }) => {
    await signIn(page, login);
    const { guide } = await openHelp(page);
    await expect(guide.getByRole("article")).toContainText(overview);
    await expect(guide).not.toContainText(absent);
  });

test("in the application the guide's pictures open in a window over it", async ({ page }) => {
  await signIn(page, "stakeholder");
  // Prepared before the page is loaded, so that the page finds itself in the application from its
  // start.
  const windows = await inPhoneShell(page);
  await page.goto("/CVoxtrelApp/pages/stackholderfeedback");
  const { picture, tab } = await openHelp(page);
  await tab("User Guide").tap();
  // The wait for the window begins together with the tap, so a window that opens at once is not
  // missed.
  const [opened] = await Promise.all([windows.waitForEvent("page"), picture.tap()]);
  await expect(opened.locator("img")).toHaveJSProperty("naturalWidth", 1080);
  await expect(picture).toBeVisible();
});

test("a phone shows the manual as text, with all its pictures", async ({ page, request }) => {
  await signIn(page, "reporter");
  // Lets the sign-in finish its own way to the first page, which could otherwise cut off the goto
  // below.
  await page.waitForURL("**/pages/voxtrel");
  await page.goto("/CVoxtrelApp/pages/pdf-help-guide");
  await page.getByRole("link", { name: "For managers" }).tap();
  // The link must scroll to its chapter; a heading further down the page would not be enough.
  await expect(page.getByRole("heading", { name: "For managers" })).toBeInViewport();
  await expect(page.locator("#user-guide-pdf")).toHaveCount(0);
  const pictures = page.locator("#user-guide-text img");
  // The src property is a full address even where the attribute is relative, so it can be
  // requested as it is. It also serves as the message that names a failing picture.
  for (const address of await pictures.evaluateAll((all: HTMLImageElement[]) => all.map(({ src }) => src)))
    expect((await request.get(address)).headers()["content-type"], address).toBe("image/png");
});

test("without a network the viewer says so and shows neither manual nor footer", async ({ page }) => {
  await signIn(page, "reporter");
  await page.waitForURL("**/pages/voxtrel");
  // Init scripts run before the page's own on loads that follow, so this has to precede goto. The
  // page merely believes that it is offline, and can itself still be loaded.
  await page.addInitScript(() => Object.defineProperty(navigator, "onLine", { value: false }));
  await page.goto("/CVoxtrelApp/pages/pdf-help-guide");
  await expect(page.locator("#account-modal-error #lblMsgSendError")).toBeVisible();
  await expect(page.locator("#user-guide-pdf, #user-guide-text, .footer-line")).toHaveCount(0);
});
