/*
 * Shows the reporter's side of a conversation. messagesMenu first plays the whole exchange, since
 * the later scenes find their row by the question that the administrator asked in it.
 */
import { reportScenes, sampleFor } from "./report";
import { button, type Scene, type Stage, visit } from "./scene";

/** The person sends a report, and the administrator asks back about it. */
async function receiveQuestion(stage: Stage) {
  const { screen, details, question } = sampleFor(stage);
  await visit(stage.page, screen);
  // One after another, as they share a page and the last one sends what the others filled in.
  for (const scene of [reportScenes.lists, reportScenes.details, reportScenes.sent]) await scene(stage);
  const responder = await stage.signInAs("admin");
  await visit(responder, "inbox");
  // The first 30 characters still match if the list cuts the text off later.
  await responder
    .locator(".inbox-open", { hasText: details.slice(0, 30) })
    .first()
    .click();
  await responder.locator("#btnRequestForMoreInfo").click();
  await responder.locator("#requestdetails").fill(question);
  await responder.locator("#btnResponseSave").click();
  // Waits for the question to appear in the conversation, so that closing the context does not
  // interrupt saving it.
  await responder.getByText(/^YOU, /).waitFor();
  await responder.context().close();
}

export const messageScenes = {
  async messagesMenu(stage) {
    await receiveQuestion(stage);
    return visit(stage.page, "messages");
  },
  unread: async (stage) => stage.page.locator(".inbox-row", { hasText: sampleFor(stage).question }),
  async reply(stage) {
    const { page } = stage;
    await page.locator(".inbox-row", { hasText: sampleFor(stage).question }).click();
    await page.locator(".conversation").waitFor();
    await page.locator("#studentReplyText").fill(sampleFor(stage).answer);
    return page.locator("#studentEntryDivPermission");
  },
  async escalate({ page }) {
    // The reply from the scene before is emptied, not sent.
    await page.locator("#studentReplyText").clear();
    return button(page, "Escalate");
  },
  remove: async ({ page }) => page.locator("#trashIcon"),
} satisfies Record<string, Scene>;
