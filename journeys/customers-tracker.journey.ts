/*
 * Follows tracked people from their entry to their scored posts. The first test adds a person,
 * finds the new tracker by search and opens its posts, then tries one whose posts may not be
 * fetched. The second starts from a tracker that already has posts and checks windows, score,
 * language and text search.
 */
import { button, rows } from "./customers";
import { expect, openAs, test } from "./people";

test("from a newly tracked person to scored posts", async ({ page }) => {
  await openAs(page, "admin", "socialMediaData");
  await page.getByRole("link", { name: "Search", exact: true }).click();
  await button(page, "Custom User").click();
  await page.locator("#poiFirstName").fill("Zeno");
  await button(page, "Go").click();
  await expect(page.locator("#responseMsgDisplay")).toHaveText("Please enter the Last Name.");
  await button(page, "OK").click();
  await page.locator("#poiLastName").fill("Falk");
  // Only the handle is refilled on the second round, so the names must outlive the refusal. The
  // comma is refused, the underscore accepted.
  for (const [handle, message] of [
    ["zeno,falk", /^POI not saved\./],
    ["zeno_falk", "POI Saved successfully."],
  ] as const) {
    await page.locator("#poiTweetName").fill(handle);
    await button(page, "Go").click();
    await button(page, "Yes").click();
    await expect(page.locator("#responseMsgDisplay")).toHaveText(message);
    await button(page, "OK").click();
  }
  await page.locator("#custom-POI").getByRole("button", { name: "Close" }).click();
  await page.getByText("Next", { exact: true }).click();
  await expect(button(page, "Twitter: Zeno Falk")).toBeVisible();

  // A search starts at its own first row, whichever window was shown.
  await button(page, "Search").click();
  await page.getByLabel("Last Name").fill("falk");
  await page.keyboard.press("Enter");
  await expect(rows(page, "#divPOITrackerGridData")).toHaveCount(1);
  await button(page, "Twitter: Zeno Falk").click();
  await expect(page.locator("#socialSearchName")).toHaveText("TWITTER data for Zeno Falk");
  // A row holds a score, which may be negative, then a word count, for instance -2 and 14 words.
  await expect(rows(page, "#divTrackerGridData").first()).toContainText(/-?\d+\s+\d+ words/);

  await button(page, "Back").click();
  await page.locator("#isInactivePOITrackers").check();
  await button(page, "Search").click();
  await page.getByLabel("Social Media Username").fill("threlkeld");
  await page.keyboard.press("Enter");
  await button(page, "Twitter: Ian Threlkeld").click();
  await expect(page.locator("#responseMsgDisplay")).toHaveText(
    "You do not have permission to extract the tweets.",
  );
});

test("posts come in windows and by language, their sum covers all, and a text is marked", async ({
  page,
}) => {
  const grid = page.locator("#divTrackerGridData");
  await openAs(page, "admin", "poitracker");
  await button(page, "Twitter: Abigail Stern").click();
  await expect(grid).toContainText("1–6 of 20");
  await button(page, "Score").click();
  await expect(page.locator("#score strong")).toHaveCount(3);
  // The three figures are total, positive and negative, the last counted without a sign: 9 and 5
  // must give 4.
  const [total, positive = 0, negative = 0] = (await page.locator("#score strong").allTextContents()).map(
    Number,
  );
  expect(total).toBe(positive - negative);
  await page.keyboard.press("Escape");
  await grid.getByText("Next", { exact: true }).click();
  // Next moves on to another window with six posts of its own, not to posts 7 to 12 of the same
  // twenty.
  await expect(grid).toContainText("1–6 of 6");
  await button(page, "Switch Languages").click();
  await page.getByLabel("Alternate").check();
  await button(page, "Go").click();
  await expect(grid).toContainText("El servicio es lento");

  await button(page, "Back").click();
  await button(page, "Search Comments").click();
  await page.keyboard.press("Enter");
  await expect(page.locator("#comment-search")).toContainText("Please enter a text to search for.");
  // Typed without a click, so the focus must still be in the search field after the message. The
  // ampersand has to reach the mark as plain text, in one piece.
  await page.keyboard.type("& the");
  await page.keyboard.press("Enter");
  await expect(page.locator("#socialSearchName")).toHaveText("TWITTER data for & the");
  await expect(grid.locator("mark").first()).toHaveText("& the");
});
