/*
 * Puts the managers' inbox to work: questions, responses, junk, search, paging, translation and
 * bad connections. Most tests first send fresh reports as a reporter on a page of its own and
 * carry their ids along; openCase finds a case by its tab and id, and addResponse then moves it to
 * another tab. Words of their own keep several searches to the reports of one test. returnTo is
 * called where a page that was left open has to take in what has happened meanwhile.
 */
import type { Locator } from "@playwright/test";
import { addResponse, openCase, reporter, returnTo, tab } from "./cases";
import { call } from "./endpoints";
import { loseAnswer } from "./interference";
import { expect, openAs, signIn, switchCompany, test, typeSignIn } from "./people";
import { button, dismiss, goBack, press } from "./screen";

test("a concern is asked about, answered, closed, reopened and closed again", async ({ page, browser }) => {
  const mara = await reporter(browser);
  const id = await mara.report("The fire door on the second floor is locked.\nIt has been so for days.");
  await signIn(page, "manager");
  await page.getByLabel("Main menu").getByRole("link", { name: "Inbox" }).click();

  await openCase(page, "New", id);
  await expect(page.getByText("The fire door on the second floor is locked.")).toBeVisible();
  await page.getByRole("button", { name: "Request more info" }).click();
  // Nothing has been typed yet, so this must be refused with a message and not sent.
  await page.getByRole("button", { name: "Send", exact: true }).click();
  await expect(page.getByText("Please enter request.")).toBeVisible();
  await page.getByRole("button", { name: "OK" }).click();
  // Typed but not sent: the words have to outlast the way back to the list and opening the case
  // again.
  await page.locator("#requestdetails").fill("Which staircase is it?");
  await goBack(page);
  await openCase(page, "New", id);
  await expect(page.locator("#requestdetails")).toHaveValue("Which staircase is it?");
  await page.getByRole("button", { name: "Send", exact: true }).click();
  await expect(page.getByText(/^YOU, /)).toBeVisible();
  const sent = page.getByRole("status").getByText("Send successfully");
  // Holds on to this very element. A locator would find the second note as well and could not tell
  // whether the first was replaced.
  const said = await sent.elementHandle();
  await press(page, "Request more info");
  await page.locator("#requestdetails").fill("Since when?");
  await press(page, "Send");
  // A screen reader passes over a note that stays the same.
  await expect.poll(() => said?.evaluate((note) => note.isConnected)).toBe(false);
  await expect(sent).toBeVisible();

  expect(await mara.read(id)).toContain("Which staircase is it?");
  await mara.answer(id, "The one beside the lift.");
  await press(page, "back");
  await openCase(page, "New", id);
  await expect(page.getByText("The one beside the lift.")).toBeVisible();

  await addResponse(page, "Investigation started", "The caretaker is looking for the key.");
  await expect(page.getByText(`#${id} → Pending`)).toBeVisible();
  // The case goes to Pending, but the manager stays on the tab where they were working, and the
  // row is gone from it.
  await expect(tab(page, "New")).toHaveAttribute("aria-selected", "true");
  await expect(page.locator(`#STUD${id}`)).toHaveCount(0);

  await openCase(page, "Pending", id);
  await expect(page.getByText("The caretaker is looking for the key.")).toBeVisible();
  await page.getByRole("button", { name: "Edit Responses" }).click();
  await page.getByLabel("Additional Comments").fill("The key is found.");
  await page.getByRole("button", { name: "Update" }).click();
  // An edit keeps the response in its place and marks it with time and name; it does not add
  // another one.
  await expect(page.getByText(/last edited on .* By Helen Brandt/)).toBeVisible();
  await expect(page.getByRole("status").getByText("Changes saved successfully!")).toBeVisible();
  await addResponse(page, "Resolved", "The door is open.");

  await openCase(page, "Closed", id);
  await expect(page.getByText("The case is closed")).toHaveCount(1);
  // By now the case has two responses, hence first(). Editing on a closed case asks whether to
  // reopen it, and Yes sends it back to Pending.
  await page.getByRole("button", { name: "Edit Responses" }).first().click();
  await page.getByRole("button", { name: "Yes" }).click();
  await expect(page.getByText(`#${id} → Pending`)).toBeVisible();

  await openCase(page, "Pending", id);
  // The button's name carries the action, which picks the closing response out of the two.
  await page.getByRole("button", { name: "Edit Responses: Resolved" }).click();
  await page.getByRole("button", { name: "Delete Response" }).click();
  await page.getByRole("button", { name: "Yes" }).click();
  await expect(page.getByText("Action deleted successfully.")).toBeVisible();
  await page.getByRole("button", { name: "OK" }).click();
  // The button that led here went away with its response, so the focus needs another place to go.
  await expect(page.getByRole("button", { name: "Add Responses" })).toBeFocused();
  await expect(page.getByText("The door is open.")).toHaveCount(0);
  // An empty comment is allowed: the action alone is enough to close the case.
  await addResponse(page, "No action needed", "");
  await openCase(page, "Closed", id);
});

test("Arabic runs from right to left below the Latin name of an action", async ({ page, browser }) => {
  const mara = await reporter(browser);
  const id = await mara.report("The lamp is broken.");
  await openAs(page, "manager", "inbox");
  await openCase(page, "New", id);
  const answer = "شكراً لك!";
  await addResponse(page, "Investigation started", answer);
  await expect(page.getByText("→ Pending")).toBeVisible();
  /** Whether the exclamation mark stands at the left. */
  const isFromRight = (text: Locator) =>
    text.evaluate(({ firstChild }) => {
      const words = firstChild as Text;
      // Takes the left edge of the first and of the last character. The exclamation mark has no
      // direction of its own and follows that of the paragraph: from right to left it ends up at
      // the far left, with a smaller value than the first letter; in a paragraph from left to
      // right it would stand at the far right.
      const [first, last] = [0, words.length - 1].map((i) => {
        const range = document.createRange();
        range.setStart(words, i);
        range.setEnd(words, i + 1);
        return range.getBoundingClientRect().left;
      });
      return Number(last) < Number(first);
    });
  await openCase(page, "Pending", id);
  expect(await isFromRight(page.getByText(answer))).toBe(true);
  // The same answer is shown in three places, and each has to set the direction: the case in the
  // inbox, the older page for pending cases, and the reporter's conversation.
  await page.goto("/CVoxtrelApp/pages/inbox-pending");
  await page.locator(`#STUD${id} button`).click();
  expect(await isFromRight(page.getByText(answer))).toBe(true);
  await mara.page.goto("/CVoxtrelApp/pages/messages");
  await mara.page.locator(`#message${id}`).click();
  expect(await isFromRight(mara.page.getByText(answer, { exact: true }))).toBe(true);
});

test("an answer that comes late never shows under another case", async ({ page, browser }) => {
  const mara = await reporter(browser);
  // The time makes the word unique, so the search below finds these two reports and they are
  // neighbours in its results.
  const word = `late${Date.now()}`;
  const slow = await mara.report(`${word}: the guard is missing.`);
  const quick = await mara.report(`${word}: the light is broken.`);
  await signIn(page, "manager");
  await page.goto("/CVoxtrelApp/pages/inbox");
  for (const [id, words] of [
    [slow, "Done about the guard"],
    [quick, "Done about the light"],
  ] as const) {
    await openCase(page, "New", id);
    await addResponse(page, "Investigation started", words);
    await expect(page.getByText(`#${id} → Pending`)).toBeVisible();
  }
  // Everything about the first case now takes its time, and arrives when the second is on the screen.
  const held: (() => void)[] = [];
  // Both services are asked at once and just the delivery is held back, so the server works as
  // usual while the page waits.
  await page.route(/loadVoxtrelDetailsByVoxtrelId|loadTeacherResponses/, async (route) => {
    const answer = await route.fetch();
    // The quotes belong to the comparison: the id 12 is found as "12" in the body and does not hit
    // "123".
    if (route.request().postData()?.includes(`"${slow}"`))
      await new Promise<void>((release) => held.push(release));
    await route.fulfill({ response: answer });
  });
  await page.locator("#txtSearchWord").fill(word);
  await openCase(page, "Pending", slow);
  // One answer from either service. Going on before both are held would let one of them arrive in
  // time, and the test would prove nothing.
  await expect.poll(() => held.length).toBe(2);
  await page.getByRole("button", { name: "Previous" }).click();
  await expect(page.getByText("Done about the light")).toBeVisible();
  for (const release of held) release();
  // The late answers have to be through before the checks below, which would otherwise pass
  // because nothing had arrived yet.
  await page.waitForLoadState("networkidle");
  await expect(page.getByRole("heading", { name: `(#${quick})` })).toBeVisible();
  await expect(page.getByText("Done about the light")).toBeVisible();
  await expect(page.getByText("the light is broken.")).toBeVisible();
  // These words are in the first report as well as in the response to it, so neither of the late
  // answers may have left a trace.
  await expect(page.getByText("the guard")).toHaveCount(0);
});

test("concerns go to junk together, come back by Undo, and one by one", async ({ page, browser }) => {
  const tobias = await reporter(browser, "reporter2");
  const ids = [await tobias.report("Win a prize now"), await tobias.report("Win another prize")];
  await signIn(page, "manager");
  await page.goto("/CVoxtrelApp/pages/inbox");
  const yes = () => page.getByRole("button", { name: "Yes" }).click();

  // In a narrow window the button has a place in which it moves no row.
  await page.setViewportSize({ width: 360, height: 740 });
  // The rectangle counts from the edge of the window, so scrollY is added. Otherwise scrolling to
  // a tick box would look like a list that has moved.
  const top = () =>
    page.locator(".inbox-list ul").evaluate((list) => list.getBoundingClientRect().top + scrollY);
  await expect(page.locator(`input[value="${ids[0]}"]`)).toBeVisible();
  const before = await top();
  for (const id of ids) await page.locator(`input[value="${id}"]`).check();
  await expect(page.getByRole("button", { name: "Mark as Junk (2)" })).toBeVisible();
  expect(await top()).toBe(before);
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.getByRole("button", { name: "Mark as Junk (2)" }).click();
  await yes();
  await expect(page.getByText("2 report(s) has been marked as Junk.")).toBeVisible();
  for (const id of ids) await expect(page.locator(`#STUD${id}`)).toHaveCount(0);
  // Another selection, asked about and not moved, leaves what Undo stands for alone.
  await page.getByLabel("Select All").check();
  // The number in the button depends on how many rows the list holds, so just the beginning of its
  // name is compared.
  await page.getByRole("button", { name: /^Mark as Junk/ }).click();
  await page.getByRole("button", { name: "No", exact: true }).click();
  await page.getByRole("button", { name: "Undo" }).click();
  await yes();
  for (const id of ids) await expect(page.locator(`#STUD${id}`)).toBeVisible();

  await openCase(page, "New", ids[0] ?? 0);
  await page.getByRole("button", { name: "Mark as Junk" }).click();
  await yes();
  await expect(page.getByText(`#${ids[0]} → Junk`)).toBeVisible();
  // The way through a single case, beside the one through tick boxes. A case in Junk takes no
  // question to the reporter, and its Undo brings it back to New.
  await openCase(page, "Junk", ids[0] ?? 0);
  await expect(page.getByRole("button", { name: "Request more info" })).toHaveCount(0);
  await page.getByRole("button", { name: "Undo" }).click();
  await yes();
  await expect(tab(page, "Junk")).toHaveAttribute("aria-selected", "true");
  await tab(page, "New").click();
  await expect(page.locator(`#STUD${ids[0]}`)).toBeVisible();
});

test("a search is paged, walked through from case to case, and left again", async ({ page, browser }) => {
  // In the sister organisation: so many new concerns would hide those of the other tests in this file.
  const daniel = await reporter(browser, "reporter.k");
  // Without figures: they would be found for the 7 below.
  const word = `zephyr${Date.now()}`.replace(/\d/g, (figure) => "abcdefghij"[Number(figure)] ?? "");
  const ids: number[] = [];
  // Eleven reports make one full page of ten and one row more. Each is put in front, as the list
  // shows the newest first: "a" ends up at ids[10] and "k" at ids[0]. The letter is repeated to
  // give each report a word that the others lack.
  for (const letter of "abcdefghijk") ids.unshift(await daniel.report(`${word} door-${letter.repeat(5)}`));
  await signIn(page, "manager.k");
  await page.goto("/CVoxtrelApp/pages/inbox");
  const title = (i: number) => page.getByRole("heading", { name: `(#${ids[i]})` });

  await page.locator("#txtSearchWord").fill(word);
  await page.keyboard.press("Enter");
  await expect(tab(page, "New")).toHaveText("New (11)");
  await page.getByRole("button", { name: "Next" }).click();
  await expect(page.locator(".pager")).toHaveText("11-11 of 11");
  await page.locator(`#STUD${ids[10]} .inbox-open`).click();
  await expect(title(10)).toBeVisible();
  // Steps over the border between two pages: the case before the eleventh is the last one of the
  // page before.
  await page.getByRole("button", { name: "Previous" }).click();
  await expect(title(9)).toBeVisible();
  await expect(page.locator(".pager")).toHaveText("10 of 11");
  await goBack(page);
  // Back leads to the page of the list that the case was opened from, even though the case shown
  // last belongs to the first page.
  await expect(page.locator(".pager")).toHaveText("11-11 of 11");

  await page.locator("[data-button-name=inboxPageSearchDropdownOpened]").click();
  // The exclamation mark is refused with a message, and the panel stays open for the next try.
  await page.locator("#txtVoxtrelComment").fill(`${word}!`);
  await page.locator(".search-panel").getByRole("button", { name: "Search" }).click();
  await expect(page.getByText("Please enter valid comment value")).toBeVisible();
  await page.locator("#txtVoxtrelComment").fill(`${word} door-ggggg`);
  // Letters beyond the Latin alphabet have to be accepted as a name. They find nobody, which gives
  // 0 results and not a message.
  await page.locator("#searchReporterName").fill("Müller Łukasz 李");
  await page.locator(".search-panel").getByRole("button", { name: "Search" }).click();
  await expect(tab(page, "New")).toHaveText("New (0)");
  // The panel starts empty again: the name from before is not cleared here, and yet it no longer
  // narrows the search.
  await page.locator("[data-button-name=inboxPageSearchDropdownOpened]").click();
  await page.locator("#txtVoxtrelComment").fill(`${word} door-ggggg`);
  await page.locator("#fromDate").fill("2020-01-31");
  await page.locator(".search-panel").getByRole("button", { name: "Search" }).click();
  await expect(tab(page, "New")).toHaveText("New (1)");
  // "g" is the seventh of the eleven letters, so four newer reports stand before it, at ids[0] to
  // ids[3].
  await expect(page.locator(`#STUD${ids[4]}`)).toBeVisible();
  await page.getByRole("button", { name: "Clear" }).click();
  await expect(page.locator(".inbox-row")).toHaveCount(10);

  // The way back from a case leads to the page that it was opened from, and to its row.
  await page.getByRole("button", { name: "Next" }).click();
  await expect(page.locator(".pager")).toHaveText(/^11-/);
  // The pager turns at once; the rows follow with the answer.
  await page.locator("[aria-busy=false] .inbox-open").last().press("Enter");
  await press(page, "back");
  await expect(page.locator(".pager")).toHaveText(/^11-/);
  await expect(page.locator(".inbox-open").last()).toBeFocused();
});

test("what a colleague takes out of a list hides nothing that is behind it", async ({ page, browser }) => {
  const daniel = await reporter(browser, "reporter.k");
  const ids: number[] = [];
  for (let i = 0; i < 11; i++) ids.unshift(await daniel.report(`Marquetry ${i}`));
  const colleague = await openAs(await browser.newPage(), "manager.k", "inbox");
  // The service call below needs the ids of the colleague and of the client, and the sign-in has
  // left them in the tab's sessionStorage.
  const { userId, clientId } = await colleague.evaluate(() => JSON.parse(sessionStorage.USERINFO));
  const take = async (taken: number[]) => {
    // Calls the service directly, so that several reports leave the list in one step while the
    // manager's page learns nothing of it.
    const answer = await call(colleague, "restVoxtrelWorkListWsUrl", "saveTeacherReplyOnVoxtrel", {
      workListId: taken.join(),
      userId,
      clientId,
      projectId: -1,
      languageId: 1,
      status: "Junk",
      replyAction: "fwdHeadmaster",
      replyComment: "",
    });
    expect(answer.responseCode).toBe(100);
  };
  await openAs(page, "manager.k", "inbox");
  await page.locator("#txtSearchWord").fill("Marquetry");
  await page.keyboard.press("Enter");
  await expect(page.locator(".pager")).toHaveText("1-10 of 11");
  await page.locator(`#STUD${ids[8]} .inbox-open`).click();
  // The ninth of eleven is open when the first eight go. Three remain, so a page that simply asked
  // for the tenth place would get nothing; Next has to lead to ids[9], the neighbour of the open
  // case.
  await take(ids.slice(0, 8));
  await press(page, "Next");
  await expect(page.getByRole("heading", { name: `(#${ids[9]})` })).toBeVisible();
  await press(page, "back");
  await press(page, "Next");
  // The same holds for the list: what used to begin at the eleventh row now stands at the third,
  // and Next still has to show it.
  await expect(page.locator(`#STUD${ids[10]}`)).toBeVisible();

  // The last page may be gone as a whole.
  await press(page, "Clear");
  const rows = page.locator("[aria-busy=false] .inbox-row");
  await expect(rows).toHaveCount(10);
  const total = Number(await page.locator("#totalInboxCount").textContent());
  // Each press moves on by ten rows. With 23 reports it takes two presses to reach the third page,
  // with 20 a single one.
  for (let shown = 10; shown < total; shown += 10) await press(page, "Next");
  await expect(page.locator(".pager")).toHaveText(new RegExp(`-${total} of ${total}`));
  // With 23 reports the last page has 3 rows. With 20 the remainder is 0, and the page is a full
  // one of 10.
  await expect(rows).toHaveCount(total % 10 || 10);
  const last = await rows
    .locator("input")
    .evaluateAll((boxes: HTMLInputElement[]) => boxes.map((box) => +box.value));
  // Empties the page that is on the screen. On return the list has to fall back to the page before
  // it, which is full, and not show an empty one.
  await take(last);
  await returnTo(page);
  await expect(page.locator(`#STUD${last[0]}`)).toHaveCount(0);
  await expect(rows).toHaveCount(10);
});

test("a search by number leaves tab and company alone, and offers where it has found something", async ({
  page,
  browser,
}) => {
  const mara = await reporter(browser);
  const id = await mara.report("The parapet is loose.");
  await signIn(page, "manager");
  await page.goto("/CVoxtrelApp/pages/inbox");
  await openCase(page, "New", id);
  await addResponse(page, "Investigation started", "");
  await expect(page.getByText(`#${id} → Pending`)).toBeVisible();

  const company = page.locator("#projectId");
  const search = async () => {
    await page.locator("#txtSearchWord").fill(String(id));
    await page.keyboard.press("Enter");
  };
  await search();
  // The case was moved to Pending above, so the search from New finds nothing on its own tab and
  // has to offer the other one.
  const found = page.getByRole("button", { name: "Pending (1)" });
  await expect(found).toBeVisible();
  await expect(tab(page, "New")).toHaveAttribute("aria-selected", "true");
  await expect(company).toHaveValue("21");
  await found.click();
  // Rows have different prefixes on different tabs, such as STUD and STUDPENDING, so just the end
  // of the id is compared.
  await expect(page.locator(`li[id$="${id}"]`)).toBeVisible();
  await tab(page, "New").click();
  await expect(found).toBeVisible();
  await company.selectOption("22");
  await expect(page.getByText("In another company:")).toBeVisible();
  await found.click();
  await expect(page.locator(`li[id$="${id}"]`)).toBeVisible();
  await expect(company).toHaveValue("-1");
  // Following the offer has changed the company from 22 to -1. Clearing the search has to give
  // back what the manager had chosen.
  await press(page, "Clear");
  await expect(company).toHaveValue("22");

  // A mailed link leads to one case, and from there to the own lists.
  await page.goto(`/CVoxtrelApp/pages/inbox?concern=${id}`);
  await expect(page.getByRole("heading", { name: `(#${id})` })).toBeVisible();
  await tab(page, "New").click();
  await expect(page.locator(".inbox-row").first()).toBeVisible();
  await expect(page.locator("#txtSearchWord")).toHaveValue("");

  // The older pages have an address for each tab.
  await page.goto("/CVoxtrelApp/pages/worklist");
  await search();
  // On the older page the offer is a link and not a button, and the search word has to travel with
  // it to the other address.
  await page.getByRole("link", { name: "Pending (1)" }).click();
  await page.waitForURL("**/inbox-pending");
  await expect(page.locator(`#STUD${id}`)).toBeVisible();
  await expect(page.locator("#txtSearchWord")).toHaveValue(String(id));
});

test("a search says what it looks for and when its results are gone", async ({ page, browser }) => {
  const mara = await reporter(browser);
  const id = await mara.report("The turnstile jams.", true);
  await openAs(page, "manager", "inbox");
  const [hint, note] = [page.locator(".search-hint"), page.locator(".inbox-note")];
  const ended = "The search has ended. These reports are not its results.";
  await page.locator("#txtSearchWord").fill("turnstile");
  await page.keyboard.press("Enter");
  await expect(hint).toContainText("Anonymous reports are found by what they say, never by who wrote them.");
  await expect(hint.locator("b")).toHaveText("turnstile");
  await openCase(page, "New", id);
  await addResponse(page, "Investigation started", "");
  // Saving a response leads back to the plain list, so the note has to tell of the move and also
  // that the rows are no results any more. The line break counts as a space in this comparison.
  await expect(note).toHaveText(`#${id} → Pending\n${ended}`);
  await expect(hint).toHaveCount(0);

  await page.locator("[data-button-name=inboxPageSearchDropdownOpened]").click();
  await page.locator("#searchReporterName").fill("Mara");
  await page.locator("#selCategory").selectOption({ label: "Discrimination" });
  await page.locator("#fromDate").fill("2026-01-31");
  await page.locator(".search-panel").getByRole("button", { name: "Search" }).click();
  // The conditions are joined by commas. The date was entered as 2026-01-31 and is shown in the
  // manner of the page, with an open end because no last day was given.
  await expect(hint.locator("b")).toHaveText("Mara, Discrimination, 01/31/2026 –");
  await expect(note).toBeEmpty();
  await tab(page, "Pending").click();
  await expect(note).toHaveText(ended);
  await tab(page, "New").click();
  // The note belongs to the step that ended the search and does not stay for the next one.
  await expect(note).toBeEmpty();

  await page.locator("#txtSearchWord").fill("turnstile");
  await page.keyboard.press("Enter");
  await expect(hint).toBeVisible();
  await switchCompany(page, "Norvale Harbour Plant");
  await expect(note).toHaveText(ended);
});

test("a reload shows the open case again; Refresh, the menu and another company lead to the list", async ({
  page,
}) => {
  await openAs(page, "manager", "inbox?tab=Closed");
  await page.locator(".inbox-open").first().click();
  await press(page, "Next");
  // The number changes at once; the case follows with the answer.
  await expect(page.locator(".pager")).toHaveText(/^2 of/);
  await expect(page.locator(".case[aria-busy=false]")).toBeVisible();
  // Reads the heading once and without waiting, so the two expectations before it have to make
  // sure that the second case is there. Otherwise the title of the first would be compared.
  const title = (await page.locator(".case h2").textContent()) ?? "";
  await page.reload();
  await expect(page.locator(".case h2")).toHaveText(title);
  // The button belongs to a search. Its absence shows that the reload did not bring the case back
  // as the result of one.
  await expect(button(page, "Clear")).toHaveCount(0);
  await goBack(page);
  await expect(page.locator(".pager")).toHaveText(/^1-10 of/);
  await page.locator(".inbox-open").first().click();
  await expect(page.locator(".case")).toBeVisible();
  await press(page, "Refresh");
  await expect(page.locator(".pager")).toHaveText(/^1-10 of/);

  const inbox = page.getByLabel("Main menu").getByRole("link", { name: "Inbox" });
  await inbox.click();
  // The menu starts afresh: it leads to New although Closed was open.
  await expect(tab(page, "New")).toHaveAttribute("aria-selected", "true");
  await page.locator(".inbox-open").first().click();
  await expect(page.locator(".case")).toBeVisible();
  // Already at the inbox, the link has to work all the same and close the case.
  await inbox.click();
  await expect(page.locator(".inbox-open").first()).toBeVisible();

  await page.locator(".inbox-open").first().click();
  await expect(page.locator(".case")).toBeVisible();
  await switchCompany(page, "Norvale Harbour Plant");
  await expect(page.getByLabel("Company Name")).toHaveValue("22");
  await expect(page.locator(".inbox-open").first()).toBeVisible();
  // The digit from 1 to 9 rules out "(0)", so the counts must be those of the company that was
  // switched to.
  await expect(tab(page, "Closed")).toContainText(/[1-9]/);
});

test("a translation is shown or refused, and a case left by a tab leaves no step in the history", async ({
  page,
  browser,
}) => {
  const mara = await reporter(browser);
  const known = await mara.report("Somebody will lose a finger.");
  const unknown = await mara.report("The lift is out of order.");
  await signIn(page, "manager");
  // Gives the history a known entry before the inbox, which the step back at the end has to reach.
  await page.goto("/CVoxtrelApp/pages/about-us");
  await page.goto("/CVoxtrelApp/pages/inbox");
  const language = page.getByLabel("Change Language");
  await openCase(page, "New", known);
  await language.selectOption("es");
  // A screen reader speaks translated words in their own language.
  const inSpanish = 'text="Alguien va a perder un dedo."';
  await expect(page.locator(inSpanish)).toHaveAttribute("lang", "es");
  await mara.page.goto("/CVoxtrelApp/pages/inbox-student");
  await mara.page.locator(`#message${known}`).click();
  await mara.page.locator("#translateTextSelectMessage").selectOption("es");
  await expect(mara.page.locator(inSpanish)).toHaveAttribute("lang", "es");
  const translated: string[] = [];
  // Collects the translation requests from here on, after the one for the first case has been
  // answered.
  page.on("request", (request) => request.url().endsWith("Translate") && translated.push(request.url()));
  await page.locator("#lblNextRecord").click();
  await expect(page.locator("#teacherReplyWorklistId")).not.toHaveText(String(known));
  // Download becomes available when the case has loaded. An empty collection would say nothing if
  // it were looked at earlier.
  await expect(page.getByRole("button", { name: "Download" })).toBeEnabled();
  expect(translated, "the next case was not asked for in Spanish").toEqual([]);
  await openCase(page, "New", unknown);
  await language.selectOption("es");
  await expect(page.getByRole("dialog")).toContainText("This text could not be translated.");
  await page.getByRole("button", { name: "OK" }).click();
  // After the refusal the words are still the original ones, so the choice must not go on saying
  // Spanish.
  await expect(language).toHaveValue("");

  await tab(page, "Closed").click();
  await expect(page).toHaveURL(/tab=Closed/);
  // Several cases have been opened since about-us and the last was left through a tab. A single
  // step back has to pass over them.
  await goBack(page);
  await expect(page).toHaveURL(/about-us/);
});

test.describe("when saving fails", () => {
  test.use({ expectedErrors: [/Failed to load resource/] });

  test("responses that did not load can be asked for again", async ({ page }) => {
    await signIn(page, "manager");
    await page.goto("/CVoxtrelApp/pages/inbox?tab=Closed");
    await page.route("**/loadTeacherResponses", (route) => route.abort());
    await page.locator(".inbox-open").last().click();
    await page.getByRole("button", { name: "OK" }).click();
    // Without the responses a download would be incomplete, so it stays locked until they have
    // been loaded.
    await expect(page.getByRole("button", { name: "Download" })).toBeDisabled();
    await page.unroute("**/loadTeacherResponses");
    await page.locator(".case").getByRole("button", { name: "Refresh" }).click();
    await expect(page.getByRole("button", { name: "Edit Responses" }).first()).toBeVisible();
  });

  test("the manager is told, and what was typed is still there", async ({ page, browser }) => {
    const mara = await reporter(browser);
    const id = await mara.report("The handrail is loose.");
    await signIn(page, "manager");
    await page.goto("/CVoxtrelApp/pages/inbox");
    await openCase(page, "New", id);
    // The request does not reach the server here, so nothing has been saved and the form has to
    // keep the words for another try.
    await page.route("**/saveTeacherReplyOnVoxtrel", (route) => route.abort());
    await addResponse(page, "Investigation started", "Ordered a new bracket");
    await expect(page.getByText("Network Connectivity is UnAvailable")).toBeVisible();
    await page.getByRole("button", { name: "OK" }).click();
    await page.unroute("**/saveTeacherReplyOnVoxtrel");

    // Meanwhile a colleague takes it for junk.
    const colleague = await browser.newPage();
    await signIn(colleague, "teamlead");
    await colleague.goto("/CVoxtrelApp/pages/inbox");
    await openCase(colleague, "New", id);
    await colleague.getByRole("button", { name: "Mark as Junk" }).click();
    await colleague.getByRole("button", { name: "Yes" }).click();
    await expect(colleague.getByText(`#${id} → Junk`)).toBeVisible();

    // This time the request gets through, but the case is in Junk by now. The list tells of it in
    // its note, and the form stays open with the text.
    await page.getByRole("button", { name: "Save" }).click();
    await expect(page.locator(".inbox-note p")).toBeVisible();
    await expect(page.getByLabel("Additional Comments")).toHaveValue("Ordered a new bracket");
  });
});

test.describe("on a bad line", () => {
  test.use({ expectedErrors: [/ERR_FAILED/] });

  test("a lost answer is no news, and a session that ends while saving leads back to the case", async ({
    page,
    browser,
    context,
  }) => {
    const mara = await reporter(browser);
    const id = await mara.report("The lift stops between two floors.");
    await openAs(page, "manager", "inbox");
    await openCase(page, "New", id);
    // Unlike an aborted request, this one is carried out and just its answer goes missing: the
    // question turns up in the conversation below although the page was told of a failure.
    await loseAnswer(page, "saveTeacherReplyOnVoxtrel");
    await press(page, "Request more info");
    await page.locator("#requestdetails").fill("Which floors?");
    await press(page, "Send");
    await dismiss(page, "Nothing is lost. Please try again.");
    await returnTo(page);
    await expect(page.locator(".conversation")).toContainText("Which floors?");
    await expect(page.getByText("You have a new message.")).toHaveCount(0);
    // Sends the same words a second time. The form has to close as after a success, and the
    // reporter must have the question once and not twice.
    await press(page, "Send");
    await expect(page.locator("#requestdetails")).toHaveCount(0);
    expect((await mara.read(id)).filter((words) => words === "Which floors?")).toHaveLength(1);

    await press(page, "Add Responses");
    await page.getByRole("combobox", { name: "Action" }).selectOption({ label: "Investigation started" });
    await page.getByLabel("Additional Comments").fill("The engineer is coming.");
    // Ends the session from outside while the form is filled in: the cookies go, and so does the
    // token that the page keeps for itself.
    await context.clearCookies();
    await page.evaluate(() => localStorage.removeItem("jwtToken"));
    await press(page, "Save");
    await dismiss(page, "What you have written is kept. Please sign in again.");
    await typeSignIn(page, "manager");
    // Signing in leads straight back to the case, with the form open and its text in place.
    await expect(page.getByRole("heading", { name: `(#${id})` })).toBeVisible();
    await expect(page.getByLabel("Additional Comments")).toHaveValue("The engineer is coming.");
  });
});

test("a list tells how many new or pending reports other companies have, whether or not it is empty", async ({
  page,
  browser,
}) => {
  await openAs(page, "manager", "inbox");
  await expect(page.locator(".inbox-row").first()).toBeVisible();
  const waiting = page.getByText("In another company:").getByRole("button");
  // Takes the first number from the text, so "New (4)" gives 4 and the button has to read "New
  // (5)" after one more report. Without a number the result is 0.
  const count = Number(/\d+/.exec((await waiting.textContent()) ?? ""));
  const aisha = await reporter(browser, "aisha");
  const id = await aisha.report("The gate is stuck.");
  await returnTo(page);
  await expect(waiting).toHaveText(`New (${count + 1})`);
  await waiting.click();
  await expect(page.locator(`#STUD${id}`)).toBeVisible();
  await expect(page.locator("#projectId")).toHaveValue("-1");
  // The list now covers the other companies too, so there is nothing left to offer.
  await expect(waiting).toHaveCount(0);

  await page.locator(`#STUD${id} .inbox-open`).click();
  await addResponse(page, "Investigation started", "We are looking into it.");
  await expect(page.getByText(`#${id} → Pending`)).toBeVisible();
  await page.locator("#projectId").selectOption("21");
  await tab(page, "Pending").click();
  // The offer goes by the tab that is open: on Pending it counts pending reports, where it counted
  // new ones before.
  await expect(waiting).toHaveText(/^Pending \([1-9]/);
  await waiting.click();
  await expect(page.locator(`#STUDPENDING${id}`)).toBeVisible();

  await openAs(page, "admin.k", "inbox");
  await expect(page.locator(".inbox-row").first()).toBeVisible();
  await page.locator("#projectId").selectOption({ index: 1 });
  // The chosen company has no reports at all, and the offer has to appear beside the empty list
  // too.
  await expect(page.getByText("No Records Found")).toBeVisible();
  await waiting.click();
  await expect(page.locator(".inbox-row").first()).toBeVisible();
});

test("a report that comes back from Junk, or stays out of it, loses its tick", async ({ page, browser }) => {
  const tobias = await reporter(browser, "reporter2");
  const id = await tobias.report("Win a third prize");
  const colleague = await openAs(await browser.newPage(), "teamlead", "inbox");
  await openAs(page, "manager", "inbox");
  await page.locator(`input[value="${id}"]`).check();
  await press(page, "Mark as Junk (1)");
  await press(page, "Yes");
  await expect(page.locator(`#STUD${id}`)).toHaveCount(0);
  await openCase(colleague, "Junk", id);
  await press(colleague, "Undo");
  await press(colleague, "Yes");
  await expect(colleague.getByText(`#${id} → New`)).toBeVisible();
  await returnTo(page);
  // The row was ticked when it went to Junk. If the tick came back with it, the next press of the
  // button would move the report again unasked.
  await expect(page.locator(`input[value="${id}"]`)).not.toBeChecked();

  // No new report moves ticked ones: this tick would keep them out.
  await openCase(page, "New", id);
  await press(page, "Request more info");
  await page.locator("#requestdetails").fill("Which prize?");
  await press(page, "Send");
  await expect(page.locator(".conversation").getByText("Which prize?")).toBeVisible();
  await press(page, "back");
  await page.locator(`input[value="${id}"]`).check();
  // The answer comes after the tick, so the manager has not seen it. The move to Junk below is
  // held back for this report, and the warning names it.
  await tobias.answer(id, "The first one.");
  await press(page, "Mark as Junk (1)");
  await press(page, "Yes");
  await expect(page.locator("#undoJunkMessageWarning")).toContainText(`#${id}`);
  const newest = await tobias.report("The lift is stuck.");
  await returnTo(page);
  // A new row shows that the list takes in reports again, and so that the tick of the refused one
  // is gone.
  await expect(page.locator(`#STUD${newest}`)).toBeVisible();
});
