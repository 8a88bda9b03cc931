/*
 * Follows one report between two people: the reporter on a small touch screen with a session of
 * her own, the manager on the default page. The manager resolves the case, reopens it and answers
 * again, and after either answer the reporter goes from the badge to the unread row and its
 * conversation. The number taken from the manager's row ties the steps together.
 */
import type { Page } from "@playwright/test";
import { addResponse, fillReport, openCase, returnTo, tab } from "./cases";
import { expect, signIn, test } from "./people";

const phone = { viewport: { width: 360, height: 740 }, isMobile: true, hasTouch: true };

/** From the badge of the report screen to the newest answer. */
async function readNews(page: Page, count: number, news: string) {
  await page.goto("/CVoxtrelApp/pages/voxtrel");
  await expect(page.locator("#displayTotalCount")).toHaveText(String(count));
  await page.locator(".message-badge").click();
  const row = page.locator(".inbox-row").first();
  await expect(row).toContainText(news);
  await expect(row.getByLabel("Unread")).toBeVisible();
  await row.click();
}

test("an answer reaches whoever reported, also when the case is closed, opened again and answered anew", async ({
  page: desk,
  browser,
}) => {
  const context = await browser.newContext(phone);
  const mara = await context.newPage();
  await signIn(mara, "reporter");
  const badge = mara.locator("#displayTotalCount");
  // The badge is read just once below, so it must hold digits first: Number("") is 0, and every
  // later count would be wrong.
  await expect(badge).toHaveText(/^\d+$/);
  const before = Number(await badge.textContent());
  await fillReport(mara, "The guard is off the press.");

  await signIn(desk, "manager");
  await desk.goto("/CVoxtrelApp/pages/inbox");
  const row = desk.getByRole("tabpanel").locator("li", { hasText: "The guard is off the press." });
  // Strips the prefix from the row's id, so that "STUD57" gives 57.
  const id = Number((await row.getAttribute("id"))?.replace(/\D/g, ""));
  await openCase(desk, "New", id);
  await desk.getByRole("button", { name: "Add Responses" }).click();
  await expect(desk.getByLabel("Additional Comments")).toHaveAccessibleDescription(/who reported this reads/);
  await desk.getByRole("button", { name: "Cancel" }).click();
  await addResponse(desk, "Resolved", "The guard is back since this morning.");
  await expect(desk.getByText(`#${id} → Closed`)).toBeVisible();

  // Shares the session with the first tab and keeps its unread row on the screen while the answer
  // is read there.
  const otherTab = await context.newPage();
  await otherTab.goto("/CVoxtrelApp/pages/messages");
  const unread = otherTab.locator(".inbox-row").first().getByLabel("Unread");
  await expect(unread).toBeVisible();
  await readNews(mara, before + 1, "Resolved: The guard is back since this morning.");
  const conversation = mara.locator(".conversation li");
  // The report, the response and the note that the case is closed.
  await expect(conversation).toHaveCount(3);
  await expect(conversation.nth(1)).toContainText("Resolved");
  await expect(conversation.nth(1)).toContainText("The guard is back since this morning.");
  await expect(conversation.nth(1)).toContainText("Helen Brandt");
  await expect(conversation.last()).toContainText("This report is closed.");
  await expect(mara.locator("#studentReplyText")).toHaveCount(0);
  await returnTo(otherTab);
  await expect(unread).toHaveCount(0);
  await otherTab.close();

  await openCase(desk, "Closed", id);
  await expect(desk.getByText("The guard is back since this morning.")).toHaveCount(1);
  await desk.getByRole("button", { name: "Edit Responses" }).click();
  await desk.getByRole("button", { name: "Yes" }).click();
  await expect(desk.getByText(`#${id} → Pending`)).toBeVisible();
  await expect(tab(desk, "Closed")).toHaveAttribute("aria-selected", "true");
  await openCase(desk, "Pending", id);
  await addResponse(desk, "Investigation started", "");
  // Reading the first answer took the count back to where it began. Reopening and answering
  // together add one again, not two.
  await readNews(mara, before + 1, "Investigation started");
  // The note about closing has given way: now the report, the first response, the note about
  // reopening and the new response.
  await expect(conversation).toHaveCount(4);
  await expect(conversation.nth(2)).toContainText("This report is being worked on again.");
  await expect(conversation.last().locator(".conversation-text")).toHaveText("Investigation started");
  await context.close();
});
