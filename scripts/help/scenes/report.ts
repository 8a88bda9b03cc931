/*
 * Fills in and sends a report, and holds the sample texts for it. The stage's isStakeholder picks
 * the sample, so the same scenes serve both report screens. The inbox and message scenes reuse
 * some of them to produce a report; for that, the right screen must be open before lists runs.
 */
import type { Page } from "@playwright/test";
import { pdfWith } from "../../../service/testing/documents";
import type { Scene, Stage } from "./scene";
import { visit } from "./scene";

/**
 * Both samples have the same keys, so a scene can use either. The category and location must be
 * labels that the lists offer. The question and answer are for the message scenes, after the
 * report is sent.
 */
export const samples = {
  concern: {
    screen: "voxtrel",
    category: "Health and safety",
    location: "Main building",
    details: "The fire door on the second floor has been locked since Monday. Nobody knows who has the key.",
    file: "Floor plan.pdf",
    question: "Thank you for telling us. Which staircase is it?",
    answer: "The one beside the lift, on the canteen side.",
  },
  feedback: {
    screen: "stackholderfeedback",
    category: "Idea for improvement",
    location: "Online",
    details: "The annual report was a good read. A summary of one page would help those with little time.",
    file: "Suggested summary.pdf",
    question: "Thank you for the idea. Which figures should the summary hold?",
    answer: "Turnover, the dividend and the outlook for next year.",
  },
};

export const sampleFor = ({ isStakeholder }: Stage) => (isStakeholder ? samples.feedback : samples.concern);

/**
 * Gives the label and the list, so that both are marked.
 */
async function choose(page: Page, list: string, label: string) {
  await page.locator(list).selectOption({ label });
  return [page.locator(`${list}-label`), page.locator(list)];
}

const category = (stage: Stage) => choose(stage.page, "#selCategory", sampleFor(stage).category);
const location = (stage: Stage) => choose(stage.page, "#selIncidentLocationId", sampleFor(stage).location);

export const reportScenes = {
  reportMenu: ({ page }) => visit(page, "voxtrel"),
  feedbackMenu: ({ page }) => visit(page, "stackholderfeedback"),
  async type({ page }) {
    await visit(page, "voxtrel");
    return page.locator(".type-choice");
  },
  anonymity: async ({ page }) => page.locator(".anonymity"),
  // Location is chosen only after category is done. The two pairs are joined into one mark of four
  // locators.
  lists: async (stage) => [...(await category(stage)), ...(await location(stage))],
  category,
  location,
  async details(stage) {
    const box = stage.page.locator("#commentText");
    await box.fill(sampleFor(stage).details);
    return [stage.page.locator("#commentText-label"), box];
  },
  async attach(stage) {
    // The file exists only in memory; the input gets its name, type and content directly.
    const file = { name: sampleFor(stage).file, mimeType: "application/pdf", buffer: pdfWith("", 400) };
    await stage.page.locator("#fileInput").setInputFiles(file);
    await stage.page.getByText(file.name).waitFor();
    return stage.page.locator(".attachment-field");
  },
  // Marks the button only; sent presses it.
  send: async ({ page }) => page.locator("#saveDetails"),
  async sent({ page }) {
    await page.locator("#saveDetails").click();
    const thanks = page.locator("#account-modal-error-success");
    await thanks.waitFor();
    return thanks.getByRole("button", { name: "OK" });
  },
} satisfies Record<string, Scene>;
