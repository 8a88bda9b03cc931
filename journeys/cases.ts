/*
 * Raises concerns and handles them on behalf of the tests. The reporter signs in on a separate
 * page and gets functions that call the endpoints from there, sharing the identity read once after
 * sign-in. The other helpers work the visible screens of a page handed in by the caller, who must
 * already have brought it to the right place.
 */
import type { Browser, Page } from "@playwright/test";
import { call } from "./endpoints";
import { expect, signIn } from "./people";

/** Somebody of the demo organisation who reports, in a browser of their own. */
export async function reporter(browser: Browser, name = "reporter") {
  const page = await browser.newPage();
  await signIn(page, name);
  // The ids come from what sign-in left in sessionStorage, so signIn has to finish first. If
  // nothing is stored, "{}" leaves them undefined.
  const user = await page.evaluate(() => JSON.parse(sessionStorage.getItem("USERINFO") ?? "{}"));
  const who = { userId: user.userId, clientId: user.clientId, projectId: user.projectId, languageId: 1 };
  const pickLists = { ...who };
  return {
    page,
    /** Raises a concern and gives its number. */
    async report(words: string, anonymus = false): Promise<number> {
      const { categoryList = [] } = await call(page, "restVoxtrelWsUrl", "loadCategoriesList", pickLists);
      const { incidentLocations = [] } = await call(
        page,
        "restVoxtrelWsUrl",
        "loadIncidentLocationList",
        pickLists,
      );
      const answer = await call(page, "restVoxtrelWsUrl", "savePoiComment", {
        poiId: "",
        appCommentId: "0",
        commentText: encodeURIComponent(words),
        imageData: "",
        imageFileName: "",
        ...who,
        anonymusFlag: anonymus ? "A" : "O",
        categoryId: categoryList[0]?.id ?? 0,
        incidentLocationId: incidentLocations[0]?.id ?? 0,
        latitude: "0",
        longitude: "0",
      });
      expect(answer.responseCode).toBe(100);
      // The number is found by searching the reporter's worklist for the same words and taking the
      // first hit. Words that also match an older report make the result depend on the order of
      // that list; no hit gives 0.
      const { studentVoxtrelWorklist = [] } = await call(
        page,
        "restVoxtrelWorkListWsUrl",
        "loadStudentVoxtrelWorklist",
        { ...who, searchText: words },
      );
      return studentVoxtrelWorklist[0]?.voxtrelId ?? 0;
    },
    async read(voxtrelId: number): Promise<string[]> {
      const { teacherDetailedEnquiry = [] } = await call(
        page,
        "restVoxtrelWorkListWsUrl",
        "loadVoxtrelDetailsByVoxtrelId",
        { ...who, translateLanguage: "en", voxtrelId },
      );
      // Gives one string for each entry, so toContain on the result compares whole entries and not
      // parts of them.
      return teacherDetailedEnquiry.map((entry) => entry.replyComment);
    },
    async answer(voxtrelId: number, words: string) {
      const answer = await call(page, "restVoxtrelWorkListWsUrl", "saveStudentReplyOnVoxtrel", {
        workListId: voxtrelId,
        ...who,
        status: "New",
        replyAction: "TeacherRequest",
        replyComment: encodeURIComponent(words),
        poiId: "101",
        imageData: "",
        imageFileName: "",
      });
      expect(answer.responseCode).toBe(100);
    },
    async remove(voxtrelId: number) {
      await call(page, "restVoxtrelWorkListWsUrl", "deleteIncidentReport", { voxtrelId, messageStatus: "N" });
    },
  };
}

/** On the report screen. */
export async function fillReport(page: Page, words: string) {
  await page.locator("#selCategory").selectOption({ label: "Health and safety" });
  await page.locator("#selIncidentLocationId").selectOption({ label: "Workshop" });
  await page.locator("#commentText").fill(words);
  await page.locator("#saveDetails").click();
  // The page starts afresh.
  const isLoaded = page.waitForEvent("load");
  // The wait above is set up before this click, because a quick load could otherwise be over
  // before anything listens for it.
  await page.getByRole("button", { name: "OK" }).click();
  await isLoaded;
}

/** Open conversations look for new entries every 20 seconds, and when somebody returns to their page. */
export const returnTo = (page: Page) =>
  page.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));

/**
 * The name has to match just the start of the label, so "New" still finds the tab if a count
 * follows the word.
 */
export const tab = (page: Page, name: string) => page.getByRole("tab", { name: new RegExp(`^${name}`) });

/** The manager's way to one concern: the tab, then its row. */
export async function openCase(page: Page, status: string, id: number) {
  await tab(page, status).click();
  const row = page.getByRole("tabpanel").locator(`li[id$="${id}"] .inbox-open`);
  await row.click();
  // Waiting for the heading means that callers can use the buttons of the case straight away.
  await expect(page.getByRole("heading", { name: `(#${id})` })).toBeVisible();
}

export async function addResponse(page: Page, action: string, comment: string) {
  await page.getByRole("button", { name: "Add Responses" }).click();
  await page.getByRole("combobox", { name: "Action" }).selectOption({ label: action });
  // Types key by key, so the page sees the key events that fill would leave out. The function
  // returns after the click on Save, and callers have to wait for the outcome themselves.
  await page.getByLabel("Additional Comments").pressSequentially(comment);
  await page.getByRole("button", { name: "Save" }).click();
}
