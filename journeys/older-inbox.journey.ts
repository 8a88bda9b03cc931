/*
 * Leads concerns through the older pages for new, pending, closed and junk ones, and compares the
 * steps with what a team lead sees in the case inbox. Concerns are reported within the tests that
 * need them and found again by id or by a word made for the run, so that other concerns in the
 * lists do not disturb the counts. Later tests turn to what spans several pages: searching,
 * stepping to the next concern, marking many at once and keeping a filter.
 */
import type { Browser, Page } from "@playwright/test";
import { openCase, reporter, returnTo } from "./cases";
import { expect, signIn, test } from "./people";
import { button, downloaded, goBack, press } from "./screen";

/**
 * Writes the digits of the current time as letters, 0 as a up to 9 as j: 1700000000000 gives
 * olderbhaaaaaaaaaaa. Two calls within the same millisecond would give the same word.
 */
const uniqueWord = () => `older${Date.now()}`.replace(/\d/g, (digit) => "abcdefghij"[Number(digit)] ?? "");

async function search(page: Page, word: string) {
  await page.locator("#txtSearchWord").fill(word);
  await page.keyboard.press("Enter");
}

/** Follows a tab to its page and opens a concern there. */
async function openOlder(page: Page, status: string, address: string, id: number) {
  await page.locator(`#lblInbox-${status}`).click();
  await page.waitForURL(`**/pages/${address}`);
  await search(page, `#${id}`);
  // The pager has to show the single match before the row is clicked, which proves that the search
  // has been applied.
  await expect(page.locator("#GridPaginationDiv")).toHaveText("1-1 of 1");
  await page.locator(`#STUDCOMM${id}`).click();
  await expect(page.locator("#teacherReplyWorklistId")).toHaveText(String(id));
}

async function respond(page: Page, action: string, comment: string) {
  await press(page, "Add Responses");
  await page.locator("#selTeacherActionValue").selectOption({ label: action });
  await page.locator("#txtTeacherReplyText").fill(comment);
  await press(page, "Save");
}

/** A colleague who looks at the same concern in the case inbox. */
async function colleague(browser: Browser, id: number) {
  const page = await browser.newPage();
  await signIn(page, "teamlead");
  // The sign-in happens once, and the function given back can be called after each step. It loads
  // the inbox anew every time, so it sees the current state.
  return async (status: string, shown: string | RegExp) => {
    await page.goto("/CVoxtrelApp/pages/inbox");
    await page.locator("#txtSearchWord").fill(`#${id}`);
    await openCase(page, status, id);
    await expect(page.locator(".case")).toContainText(shown);
  };
}

test("a concern goes through all four pages, and the case inbox shows each step", async ({
  page,
  browser,
}) => {
  const mara = await reporter(browser);
  const id = await mara.report("The <b>scaffold</b> has no rail.");
  const findsInCaseInbox = await colleague(browser, id);
  // Gives back the promise of the expectation, so every call has to be awaited.
  const moved = (status: string) => expect(page.getByText(`#${id} → ${status}`)).toBeVisible();
  await signIn(page, "manager");
  await page.goto("/CVoxtrelApp/pages/worklist");

  await openOlder(page, "New", "worklist", id);
  await press(page, "Request more info");
  await page.locator("#requestdetails").fill(' Which side & "level"? ');
  // A double click must send the question just once: the reporter's conversation is compared below
  // with exactly three entries.
  await button(page, "Send").dblclick();
  await expect(page.getByText(/^YOU, /)).toBeVisible();
  await mara.answer(id, "The north side.");
  expect(await mara.read(id)).toEqual([
    "The <b>scaffold</b> has no rail.",
    'Which side & "level"?',
    "The north side.",
  ]);
  await findsInCaseInbox("New", 'Which side & "level"?');
  await returnTo(page);
  await expect(page.getByText("The north side.")).toBeVisible();
  await respond(page, "Investigation started", "A rail is ordered.");
  await moved("Pending");

  await openOlder(page, "Pending", "inbox-pending", id);
  await expect(page.getByText("The north side.")).toBeVisible();
  await page.getByRole("button", { name: "Edit Responses" }).click();
  await page.locator("#txtTeacherReplyText").fill("A rail is here.");
  await press(page, "Update");
  await expect(page.locator("#teacherResponseGridContainer")).toContainText(/A rail is here.last edited on/);
  await findsInCaseInbox("Pending", "A rail is here.");
  await respond(page, "Resolved", "It is fitted.");
  await moved("Closed");

  await openOlder(page, "Closed", "inbox-closed", id);
  await expect(page.getByText("The case is closed")).toHaveCount(1);
  await findsInCaseInbox("Closed", "It is fitted.");
  const saved = await downloaded(page, () => press(page, "Download"));
  expect(saved.name).toBe(`Incident Report(#${id}).pdf`);
  // Editing a response of a closed concern asks first, and Yes takes the concern back to Pending.
  await page.getByRole("button", { name: "Edit Responses" }).first().click();
  await page.locator("#account-modal").getByRole("button", { name: "Yes" }).click();
  await moved("Pending");

  await openOlder(page, "Pending", "inbox-pending", id);
  await page.getByRole("button", { name: "Edit Responses: Resolved" }).click();
  await press(page, "Delete Response");
  await expect(page.locator("#teacherResponseGridContainer tbody tr")).toHaveCount(1);
  // The wait starts before the press and is awaited after it, as the request may leave at once.
  const junking = page.waitForRequest("**/saveTeacherReplyOnVoxtrel");
  await press(page, "Mark as Junk");
  expect((await junking).postDataJSON()).toMatchObject({
    replyAction: "closeConversation3",
    replyComment: "",
  });
  await moved("Junk");
  await findsInCaseInbox("Junk", "A rail is here.");

  await openOlder(page, "Junk", "inbox-junk", id);
  await press(page, "Undo");
  // Undo leads to New, although the concern was Pending before it became junk.
  await moved("New");
  await findsInCaseInbox("New", "The north side.");
});

test("a search lists all its matches, which go to junk together and come back", async ({ page, browser }) => {
  // In the second project: so many new concerns would hide those of the other tests in this file.
  const pavel = await reporter(browser, "pavel");
  const word = uniqueWord();
  const ids: number[] = [];
  // Eleven concerns are one more than a page of ten holds. They are reported one after another and
  // put in front, so ids[0] is the newest, ending in k, and ids[10] the oldest, ending in a.
  for (const letter of "abcdefghijk") ids.unshift(await pavel.report(`${word} ${letter}`));
  await signIn(page, "manager");
  await page.evaluate(() => sessionStorage.setItem("sessionProjectId", "22"));
  await page.goto("/CVoxtrelApp/pages/worklist");
  const pager = page.locator(".pager");
  await press(page, "Next");
  await expect(pager).toHaveText(/^11-/);
  // Kept for comparison: the search must not change the count on the tab.
  const closedCount = await page.locator("#lblClosedCount").innerText();

  // The search starts from the second page of the list, yet has to show its matches from the first
  // one on, all eleven together.
  await search(page, word);
  await expect(pager).toHaveText("1-11 of 11");
  await expect(page.locator("#lblClosedCount")).toHaveText(closedCount);
  // ids[9] is the tenth match, so the step to the next one crosses the point where a page of ten
  // would end.
  await button(page, String(ids[9])).press("Enter");
  await press(page, "Next");
  await expect(page.locator("#teacherReplyWorklistId")).toHaveText(String(ids[10]));
  await goBack(page);

  await press(page, "All / None");
  await page.getByRole("menuitem", { name: "All" }).click();
  await press(page, "Mark as Junk (11)");
  await expect(page.locator("#undoJunkMessageWarning")).toContainText(
    "11 report(s) has been marked as Junk.",
  );
  await expect(page.getByRole("cell", { name: "No Records Found" })).toBeVisible();
  await press(page, "Undo");
  await expect(page.locator("#undoJunkMessageWarning")).toBeHidden();
  await expect(page.getByText("11 reports → New")).toBeVisible();
  await search(page, word);
  await expect(pager).toHaveText("1-11 of 11");
  await press(page, "Advanced search");
  await page.locator("#advanceSearch").getByRole("button", { name: "Close" }).click();
  await expect(page.locator("#txtSearchWord")).toHaveValue("");
  await expect(page.locator(".search-hint b")).toHaveText(word);
  await page.getByRole("link", { name: /^Closed/ }).click();
  await expect(page.locator(".inbox-note")).toHaveText(/^The search has ended/);
});

test("the step from a case that an edit has closed skips no concern", async ({ page, browser }) => {
  const mara = await reporter(browser);
  const word = uniqueWord();
  const ids = [await mara.report(`${word} a`), await mara.report(`${word} b`)];
  await signIn(page, "manager");
  await page.goto("/CVoxtrelApp/pages/worklist");
  for (const id of ids) {
    await search(page, `#${id}`);
    await page.locator(`#STUDCOMM${id}`).click();
    await respond(page, "Investigation started", "");
    await expect(page.getByText(`#${id} → Pending`)).toBeVisible();
  }
  await page.goto("/CVoxtrelApp/pages/inbox-pending");
  await search(page, word);
  await expect(page.locator("#GridPaginationDiv")).toHaveText("1-2 of 2");
  await page.locator(`#STUDCOMM${ids[1]}`).click();
  await page.getByRole("button", { name: "Edit Responses" }).click();
  await page.locator("#selVoxtrelStatus").selectOption("Closed");
  await press(page, "Update");
  await expect(page.getByText(`#${ids[1]} → Closed`)).toBeVisible();
  // The newer concern, ids[1], stood first of two. Closing it leaves one in the list, so ids[0]
  // moves up from the second place to the first, and a step by position alone would pass it over.
  await press(page, "Next");
  await expect(page.locator("#teacherReplyWorklistId")).toHaveText(String(ids[0]));
  await expect(page.locator("#DetailedPaginationDiv")).toHaveText("1 of 1");
});

test("the chosen team member is kept from page to page, and a refusal is told", async ({ page }) => {
  await signIn(page, "manager");
  await page.goto("/CVoxtrelApp/pages/worklist");
  await page.getByLabel("Team Lead").selectOption("Jonas Petrov");
  // Recognises the request by its body and starts waiting before the click. Requests without a
  // body have none to search, which counts as no match.
  const first = page.waitForRequest((request) => request.postData()?.includes('"Closed"') ?? false);
  await page.getByRole("link", { name: /^Closed/ }).click();
  // The team member was chosen by name, while the request carries the option's value.
  expect((await first).postDataJSON()).toMatchObject({ userId: "104" });
  await expect(page.getByLabel("Team Lead")).toHaveValue("104");

  await signIn(page, "reporter");
  await page.goto("/CVoxtrelApp/pages/worklist");
  // A refusal must not look like an empty list, so the code has to be there and the words about no
  // records must not.
  await expect(page.locator("#responseCodeValue")).toHaveValue("403");
  await expect(page.getByText("No Records Found")).toBeHidden();
});
