/*
 * Takes a responder through the inbox, from searching and junking to asking back, responding,
 * closing and exporting. The scenes must run in order on one page: junk ticks a row that openCase
 * then confirms, and ask opens the case that the scenes after it work in.
 */
import { reportScenes } from "./report";
import { button, type Scene, type Stage, visit } from "./scene";

/**
 * Typed as the report's text and used again by the junk scene to find its row.
 */
const junk = "Test, test. Please ignore this.";

/** The guide must not show a real concern being thrown away. Stakeholders see positive reports only. */
async function receiveJunk(stage: Stage) {
  const page = await stage.signInAs("reporter2");
  await page.locator(".type-choice").getByText("Positive").click();
  // The reporter's page replaces the responder's in the copied stage. With isStakeholder true,
  // lists picks the feedback sample: "Idea for improvement" and "Online".
  await reportScenes.lists({ ...stage, page, isStakeholder: true });
  await page.locator("#commentText").fill(junk);
  // This waits for the thanks dialog, so the report has gone through before the context is closed.
  await reportScenes.sent({ ...stage, page });
  await page.context().close();
}

/** No question or response is saved, so every list finds the same new reports. */
export const inboxScenes = {
  inboxMenu: ({ page }) => visit(page, "inbox"),
  statuses: async ({ page }) => page.getByRole("tablist"),
  async search({ page }) {
    await page.locator("[data-button-name=inboxPageSearchDropdownOpened]").click();
    return [page.locator("#txtSearchWord"), page.locator("#advanceSearch")];
  },
  async junk(stage) {
    const { page } = stage;
    await receiveJunk(stage);
    await visit(page, "inbox");
    await page.locator(".inbox-row", { hasText: junk }).getByRole("checkbox").check();
    // The button is only marked here; openCase presses it.
    return button(page, /^Mark as Junk/);
  },
  async openCase({ page }) {
    await button(page, /^Mark as Junk/).click();
    await button(page, "Yes").click();
    // Leaving the page before this notice appears could cut the request off.
    await page.getByText("has been marked as Junk").waitFor();
    await visit(page, "inbox");
    return page.locator(".inbox-row").first();
  },
  async ask({ page, isStakeholder }) {
    await page.locator(".inbox-open").first().click();
    await page.locator("#btnRequestForMoreInfo").click();
    const question = page.locator("#requestdetails");
    await question.fill(
      isStakeholder
        ? "Thank you for writing. Could you tell us a little more?"
        : "Thank you for telling us. Who else has seen it?",
    );
    return [question, page.locator("#btnResponseSave")];
  },
  async respond({ page }) {
    // Drops the question that the scene before typed, which frees the case for a response.
    await page.locator("#btnResponseCancel").click();
    await page.locator("#btnAddResponses").click();
    await page.getByLabel("Action").selectOption({ label: "Investigation started" });
    await page
      .getByLabel("Additional Comments")
      .fill("We are looking into it and will write again by Friday.");
    return page.locator(".response-form");
  },
  async close({ page }) {
    // The form is still the one that respond filled in; its action and comment are overwritten.
    await page.getByLabel("Action").selectOption({ label: "Resolved" });
    await page.getByLabel("Additional Comments").fill("This is settled now. Thank you for speaking up.");
    return page.locator(".mantine-InputWrapper-root", { hasText: "Close Incident Now" });
  },
  async exportCase({ page }) {
    await page.locator("#btnDetailedCancel").click();
    await page.evaluate(() => scrollTo(0, 0));
    return [page.locator("#lblPrintDocument"), page.locator("#lblDownloadDocument")];
  },
} satisfies Record<string, Scene>;
