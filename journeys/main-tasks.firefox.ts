/*
 * Runs the shared report test in Firefox, and adds checks of what the browser itself has a hand
 * in: steps back and forward, printing, and an uploaded page in a frame. Most of them leave a page
 * and return to it, since a page brought back from the history may hold an old session, an old
 * company or words already sent.
 */
import { expectPictures } from "./dashboards";
import { goBack, testReport } from "./main-tasks";
import { expect, openAs, openUserMenu, signIn, test } from "./people";
import { press } from "./screen";

// Firefox breaks off what a page is loading when it is left.
test.use({ expectedErrors: [/^TypeError: error loading dynamically imported module/] });

testReport();

test("a step back to the sign-in and forward again ends no session, and what was sent since does not come back", async ({
  page,
}) => {
  const words = "The ladder has lost a rung.";
  // The page leaves from a timer, so that `evaluate` has returned before its document goes away.
  const follow = (address: string) =>
    page.evaluate((to) => void setTimeout(() => location.assign(to)), address);
  // While one page replaces another, `evaluate` can fail. Such a failure counts as undefined and
  // the poll tries again. The function runs inside the page, so it cannot use variables of this
  // test.
  const onPage = (read: () => unknown) => expect.poll(() => page.evaluate(read).catch(() => undefined));
  await signIn(page, "reporter");
  await page.locator("#selCategory").selectOption({ label: "Health and safety" });
  await page.locator("#selIncidentLocationId").selectOption({ label: "Workshop" });
  await page.locator("#commentText").pressSequentially(words);
  await goBack(page);
  await onPage(() => document.querySelector<HTMLTextAreaElement>("#commentText")?.value).toBe(words);
  // `goBack` turns the sign round, so -1 becomes `history.go(1)`, a step forward.
  await goBack(page, -1);
  await onPage(() => document.querySelector<HTMLTextAreaElement>("#commentText")?.value).toBe(words);
  await follow("messages");
  await onPage(() => document.querySelectorAll(".inbox-row").length).toBeGreaterThan(0);

  await follow("voxtrel");
  const send = () => page.evaluate(() => document.querySelector<HTMLElement>("#saveDetails")?.click());
  const typed = () => document.querySelector<HTMLTextAreaElement>("#commentText")?.value;
  await onPage(typed).toBe(words);
  await send();
  await onPage(typed).toBe("");
  // The last entries are report, messages, report. Two steps back lead to the earlier report page,
  // where the words were typed before they were sent.
  await goBack(page);
  await goBack(page);
  await onPage(typed).toBe("");
  await follow("messages");
  await onPage(() => document.querySelectorAll(".inbox-row").length).toBeGreaterThan(0);
  // A text that occurs once splits the page into two pieces; had the report been sent twice, there
  // would be three.
  expect((await page.evaluate(() => document.body.textContent)).split(words)).toHaveLength(2);
});

test("printed charts are no wider than their panels, so that their labels can be read", async ({ page }) => {
  await signIn(page, "manager");
  const chart = page.locator("#PCHRT3 [data-chart]");
  await expect(chart.locator("svg")).toBeVisible();
  // Measured before the event, which puts a picture in the place of the drawing.
  const width = await chart.evaluate((place) => place.clientWidth);
  await page.evaluate(() => dispatchEvent(new Event("beforeprint")));
  await expect(chart.locator("img")).toHaveJSProperty("naturalWidth", width);
});

test("Back goes on with one's own pages after one has signed in again in another tab", async ({
  page,
  context,
}) => {
  await signIn(page, "manager");
  for (const name of ["inbox", "messages"]) {
    await page.goto(`/CVoxtrelApp/pages/${name}`);
    await expect(page.locator("#page h1")).toBeVisible();
  }
  // The new tab belongs to the same context, so it replaces the sign-in that the first tab was
  // using.
  await signIn(await context.newPage(), "manager");
  await goBack(page);
  await expect(page.locator(".inbox-open").first()).toBeVisible();
});

test("an uploaded page runs its scripts, shows its pictures, and its links open in a new tab", async ({
  page,
}) => {
  await signIn(page, "manager");
  await page.locator("#projectGroupId").selectOption({ label: "All graph types" });
  await press(page, "Go");
  const panel = page.locator("#PCHRT26");
  await panel.scrollIntoViewIfNeeded();
  const promise = panel.locator("iframe").contentFrame();
  await expect(promise.locator("#day")).toContainText(/day, /);
  await expectPictures(promise);
  const tab = page.waitForEvent("popup");
  await promise.getByRole("link", { name: "How it works" }).click();
  await tab;
  // The frame still shows its own heading, so the link has not replaced the page in it.
  await expect(promise.locator("h1")).toBeVisible();
});

test("Back shows the company that was switched to", async ({ page }) => {
  await openAs(page, "admin", "configpage");
  await expect(page.locator("#selProjectId")).toHaveValue("21");
  await page.goto("/CVoxtrelApp/pages/inbox");
  await openUserMenu(page);
  await page.locator("#switch-company").click();
  await page.locator("#companyName").click();
  await page.getByRole("listbox").getByText("Norvale Harbour Plant").click();
  // The wait for the load starts together with the press. Otherwise the step back could begin on
  // the page that is about to go.
  await Promise.all([page.waitForEvent("load"), press(page.getByRole("dialog"), "Go")]);
  await goBack(page);
  await expect(page.locator("#selProjectId")).toHaveValue("22");
});
