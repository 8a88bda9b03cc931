import AxeBuilder from "@axe-core/playwright";
import { openHelp } from "./help";
import { expect, signIn, test } from "./people";

test("a stakeholder reads the overview, the pictures and the FAQ, in either variant", async ({ page }) => {
  await signIn(page, "stakeholder");
  await page.waitForURL("**/pages/stackholderfeedback");
  const { guide, picture, tab } = await openHelp(page);
  const expectUsable = async () => {
    expect(await guide.evaluate((dialog) => dialog.scrollWidth - dialog.clientWidth)).toBe(0);
    expect((await new AxeBuilder({ page }).include("#popupmodel").analyze()).violations).toEqual([]);
  };
  const subTabs = page.locator("#tabsubUl li:visible");
  await expect(guide.getByRole("article")).toContainText(/Norvale.*NVL\.A.*Speaker\(Shareholders\)/);
  await expect(subTabs).toHaveCount(0);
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
  await expect(guide.getByRole("heading", { name: /^\d\. / })).toHaveCount(9);
  await expect(subTabs).toHaveCount(0);
  await tab("User Guide").tap();
  await expect(tab("Report Feedback")).toHaveAttribute("aria-pressed", "true");
  await tab("Close").tap();

  await page.evaluate(() => {
    const user = JSON.parse(sessionStorage.USERINFO);
    sessionStorage.USERINFO = JSON.stringify({
      ...user,
      clientCode: "Kestrin Services Ltd",
      userTypeCode: "TH",
    });
  });
  await openHelp(page);
  await expect(guide.getByRole("article")).toContainText(/Kestrin.*Respondent \(Leadership Team\)/);
  await expect(guide).not.toContainText(/Norvale|NVL/);
});

test("without a network the viewer says so and shows neither manual nor footer", async ({ page }) => {
  await signIn(page, "reporter");
  await page.waitForURL("**/pages/voxtrel");
  await page.addInitScript(() => Object.defineProperty(navigator, "onLine", { value: false }));
  await page.goto("/CVoxtrelApp/pages/pdf-help-guide");
  await expect(page.locator("#account-modal-error #lblMsgSendError")).toBeVisible();
  await expect(page.locator("#user-guide-pdf, .footer-line")).toHaveCount(0);
});
