/*
 * Lets a reporter and one or two responders work on the same cases from separate pages, and checks
 * that nobody overwrites or decides on something not yet seen. Timing is the heart of it: answers
 * are held back, lost or replaced, so that a page is out of date at a chosen moment. The usual
 * course is that one person writes, the other acts on an old view and is refused or warned, then
 * sees the news and acts again. Pages keep their state from step to step, so the order of the
 * steps within a test matters.
 */
import type { Browser, Page } from "@playwright/test";
import { addResponse, openCase, reporter, returnTo, tab } from "./cases";
import { holdBack, loseAnswer } from "./interference";
import { expect, signIn, test } from "./people";
import { dismiss, goBack } from "./screen";

/**
 * Returns the page it was given, so that a new page can be made and signed in within one
 * expression.
 */
async function responder(page: Page, name: string) {
  await signIn(page, name);
  await page.goto("/CVoxtrelApp/pages/inbox");
  return page;
}

/** A manager and a team lead, who both answer one report. */
async function twoOnOneReport(page: Page, browser: Browser, words: string) {
  // The report has to exist before the responders open their inboxes. Jonas gets a page from the
  // browser itself, with its own cookies, so that two people can be signed in at once.
  const mara = await reporter(browser);
  const id = await mara.report(words);
  const helen = await responder(page, "manager");
  const jonas = await responder(await browser.newPage(), "teamlead");
  return { mara, id, helen, jonas };
}

/** The page does not look for news meanwhile, as when somebody decides at once. */
const unaware = (page: Page) =>
  page.route("**/loadVoxtrelVersion", (route) => route.fulfill({ json: { responseCode: 100, version: 0 } }));

/** Both halves of the case: a decision on one alone is refused. */
async function seeNews(responder: Page) {
  // Both waits are set up before the return is triggered, since an answer that came earlier would
  // be missed. The answers having come does not mean they are drawn, so callers go on with checks
  // that retry.
  const halves = ["loadVoxtrelDetailsByVoxtrelId", "loadTeacherResponses"];
  await Promise.all([...halves.map((half) => responder.waitForResponse(`**/${half}`)), returnTo(responder)]);
}

/**
 * Fits an open case under New. In a Pending case, the field is #pendingrequestdetails instead,
 * which a test below fills by itself.
 */
async function askReporter(page: Page, question: string) {
  await page.getByRole("button", { name: "Request more info" }).click();
  await page.locator("#requestdetails").fill(question);
  await page.getByRole("button", { name: "Send", exact: true }).click();
}

/**
 * Finds the conversation by words that its row shows, so they have to be part of the preview in
 * the list.
 */
const messages = async (page: Page, words: string) => {
  await page.goto("/CVoxtrelApp/pages/messages");
  await page.locator(".inbox-row", { hasText: words }).click();
};

// One case goes through four clashes: two first answers at once, a draft over a response that gets
// corrected, a closing with outdated words, and a deletion while the reporter has the page open.
test("two responders on one case see and never undo each other's work", async ({ page, browser }) => {
  const { mara, id, helen, jonas } = await twoOnOneReport(page, browser, "Smoke on the stairs.");
  await openCase(helen, "New", id);
  await openCase(jonas, "New", id);

  // With the version fixed at 0, Helen's page does not learn of Jonas's answer by itself, so it
  // takes her own attempt to save to reveal it.
  await unaware(helen);
  await addResponse(jonas, "Investigation started", "Please use the stairs.");
  await expect(jonas.getByText(`#${id} → Pending`)).toBeVisible();
  // The news takes its time: until Helen has it in view, she decides nothing.
  let arrive = () => {};
  // The executor runs at once, so arrive is the real resolver before the route is set. Requests
  // wait until it is called, and later ones pass without delay.
  const arrival = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await helen.route("**/loadTeacherResponses", (route) => arrival.then(() => route.continue()));
  await addResponse(helen, "No action needed", "It is the kitchen.");
  const refusal = helen.getByText("Something new was written in the meantime.");
  await expect(refusal).toBeVisible();
  // Saving again while the news is still held back must be refused with 409 once more: a first
  // refusal does not count as having seen it.
  const second = helen.waitForResponse("**/saveTeacherReplyOnVoxtrel");
  await helen.getByRole("button", { name: "Save" }).click();
  expect((await (await second).json()).responseCode).toBe(409);
  arrive();
  await expect(refusal).toBeVisible();
  await expect(helen.locator(".response-list")).toContainText("Please use the stairs.");
  // The refused words stay in the form, beside the colleague's response that has now arrived.
  await expect(helen.getByLabel("Additional Comments")).toHaveValue("It is the kitchen.");
  // Gives up the draft, so that the next part starts from the stored response.
  await helen.getByRole("button", { name: "Cancel" }).click();

  // What was begun over a response stays when a colleague corrects that, and says what it will replace.
  await openCase(jonas, "Pending", id);
  // A locator is looked up anew at each use, so this one also finds the field after the form was
  // closed and opened again.
  const edited = jonas.getByLabel("Additional Comments");
  await jonas.getByRole("button", { name: "Edit Responses" }).click();
  await edited.fill("Please use the lift.");
  // Leaves the case without saving or cancelling; this is the draft that is expected back after
  // Helen's correction.
  await tab(jonas, "Pending").click();
  await helen.getByRole("button", { name: "Edit Responses" }).click();
  // The curly apostrophe and the line break have to come back unchanged when Jonas's field is
  // compared with this text.
  const corrected = "It’s safer this way:\nplease use the back stairs.";
  await helen.getByLabel("Additional Comments").fill(corrected);
  await helen.getByRole("button", { name: "Update" }).click();
  await expect(helen.locator(".response-list")).toContainText("please use the back stairs.");
  await openCase(jonas, "Pending", id);
  await jonas.getByRole("button", { name: "Edit Responses" }).click();
  await expect(edited).toHaveValue("Please use the lift.");
  const isOvertaken = "A colleague has changed this response since you began.";
  await expect(edited).toHaveAccessibleDescription(new RegExp(isOvertaken));
  // Cancelling drops the draft, so opening the form again shows what is stored now, which is
  // Helen's text.
  await jonas.getByRole("button", { name: "Cancel" }).click();
  await jonas.getByRole("button", { name: "Edit Responses" }).click();
  await expect(edited).toHaveValue(corrected);

  // Helen's page shows the old words when she closes the case with them.
  await helen.getByRole("button", { name: "Edit Responses" }).click();
  await openCase(jonas, "Pending", id);
  await jonas.getByRole("button", { name: "Edit Responses" }).click();
  await jonas.getByLabel("Additional Comments").fill("Do NOT use the stairs.");
  await jonas.getByRole("button", { name: "Update" }).click();
  await expect(jonas.locator(".response-list")).toContainText("Do NOT use the stairs.");
  await helen.getByLabel("Close Incident Now").selectOption({ label: "Yes" });
  await helen.getByRole("button", { name: "Update" }).click();
  await expect(helen.getByText("Something new was written in the meantime.")).toBeVisible();
  await expect(helen.locator(".response-list")).toContainText("Do NOT use the stairs.");
  // The same click that was refused goes through now, because Jonas's words are in her view by
  // this time.
  await helen.getByRole("button", { name: "Update" }).click();
  await expect(helen.getByText(`#${id} → Closed`)).toBeVisible();

  await messages(mara.page, "Do NOT use the stairs.");
  // The fixed version has to go, or the page would not notice the escalation that follows.
  await helen.unroute("**/loadVoxtrelVersion");
  await openCase(helen, "Closed", id);
  await mara.page.getByRole("button", { name: "Escalate" }).click();
  await expect(mara.page.locator("#lblMsgSend")).toHaveText("Escalation done successfully");
  await seeNews(helen);
  await expect(helen.getByText("A higher level was asked for.")).toBeVisible();
  await expect(helen.locator("dt", { hasText: "Escalated" })).toBeVisible();

  // What is deleted leaves the reporter's open page, too.
  await helen.getByRole("button", { name: "Edit Responses" }).click();
  await helen.getByRole("button", { name: "Delete Response" }).click();
  await helen.getByRole("button", { name: "Yes" }).click();
  await expect(helen.getByText("deleted successfully")).toBeVisible();
  await mara.page.keyboard.press("Escape");
  await returnTo(mara.page);
  await expect(mara.page.getByText("Do NOT use the stairs.")).toHaveCount(0);
});

test.describe("on a bad line", () => {
  // Answers that are lost on purpose show up as failed requests, so this group declares that error
  // as expected.
  test.use({ expectedErrors: [/ERR_FAILED/] });

  test("an edit that was stored without an answer replaces a colleague's later correction as announced", async ({
    page,
    browser,
  }) => {
    const { id, helen, jonas } = await twoOnOneReport(page, browser, "The ladder is broken.");
    await openCase(helen, "New", id);
    await addResponse(helen, "Investigation started", "It will be mended.");
    await expect(helen.getByText(`#${id} → Pending`)).toBeVisible();
    // Ends with the click and checks nothing, because the answer to it may be lost.
    const edit = async (who: Page, words: string) => {
      await openCase(who, "Pending", id);
      await who.getByRole("button", { name: "Edit Responses" }).click();
      await who.getByLabel("Additional Comments").fill(words);
      await who.getByRole("button", { name: "Update" }).click();
    };
    // The loss is arranged before the edit. The change is stored all the same, so after the
    // message is closed and the news loaded, the list has to show the new words.
    const editWithoutAnswer = async (words: string) => {
      await loseAnswer(helen, "updateTeacherResponse");
      await edit(helen, words);
      await dismiss(helen, "Nothing is lost.");
      await seeNews(helen);
      await expect(helen.locator(".response-list")).toContainText(words);
    };
    const field = helen.getByLabel("Additional Comments");
    const remark = /A colleague has changed this response since you began/;

    await editWithoutAnswer("It is mended.");
    // Jonas writes over a text whose receipt Helen never got. Her page has to tell the two apart:
    // "It is mended." is her own, "A new one is ordered." is a colleague's.
    await edit(jonas, "A new one is ordered.");
    await expect(jonas.locator(".response-list")).toContainText("A new one is ordered.");
    await seeNews(helen);
    await expect(field).toHaveAccessibleDescription(remark);
    // One click is enough here, unlike after a refusal, since the remark has already told her what
    // she will replace.
    await helen.getByRole("button", { name: "Update" }).click();
    await expect(field).toBeHidden();
    await expect(helen.locator(".response-list")).toContainText("It is mended.");

    await editWithoutAnswer("It is in the yard.");
    await field.fill("It is in the yard again.");
    // This time nobody else has written, so her own stored text, though unconfirmed, must not be
    // taken for a colleague's change.
    await expect(field).not.toHaveAccessibleDescription(remark);
  });
});

test("what colleagues write while a case loads, or cannot be translated, is in view before it is decided on", async ({
  page,
  browser,
}) => {
  const { mara, id, helen, jonas } = await twoOnOneReport(page, browser, "Hola. ¿Cuándo ocurrió esto?");
  let arrive = () => {};
  const arrival = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  // Holds back the details alone. The responses load at once and are therefore older than the
  // answer that Jonas is about to write.
  await helen.route("**/loadVoxtrelDetailsByVoxtrelId", (route) => arrival.then(() => route.continue()));
  const responses = helen.waitForResponse("**/loadTeacherResponses");
  await openCase(helen, "New", id);
  // Jonas must not write before these have arrived, or Helen's first load would already contain
  // his answer.
  await responses;
  await openCase(jonas, "New", id);
  await addResponse(jonas, "Investigation started", "Do NOT use the stairs.");
  await expect(jonas.getByText(`#${id} → Pending`)).toBeVisible();
  // As long as half of the case is missing, it cannot be decided on.
  for (const name of ["Mark as Junk", "Add Responses"])
    await expect(helen.getByRole("button", { name })).toBeDisabled();
  arrive();
  await expect(helen.getByRole("button", { name: "Add Responses" })).toBeEnabled();
  await seeNews(helen);
  await expect(helen.locator(".response-list")).toContainText("Do NOT use the stairs.");

  await helen.getByLabel("Change Language").selectOption("en");
  await expect(helen.getByText("Hello. When did this happen?")).toBeVisible();
  await openCase(jonas, "Pending", id);
  await jonas.getByRole("button", { name: "Request more info" }).click();
  // The new question is in another language than the report. It has to appear as written, while
  // the translation already shown stays in place.
  await jonas.locator("#pendingrequestdetails").fill("Wer ist verletzt?");
  await jonas.getByRole("button", { name: "Send", exact: true }).click();
  await expect(jonas.getByText(/^YOU, /)).toBeVisible();
  await seeNews(helen);
  await expect(helen.getByText("Wer ist verletzt?")).toBeVisible();
  await expect(helen.getByText("Hello. When did this happen?")).toBeVisible();
  // Goes back to the original words before the next part edits a response.
  await helen.getByLabel("Change Language").selectOption("");

  // Jonas takes back what Helen is correcting: her words become a response of their own.
  await helen.getByRole("button", { name: "Edit Responses" }).click();
  await helen.getByLabel("Additional Comments").fill("I was there: they are closed.");
  await jonas.getByRole("button", { name: "Edit Responses" }).click();
  await jonas.getByRole("button", { name: "Delete Response" }).click();
  await jonas.getByRole("button", { name: "Yes" }).click();
  await expect(jonas.getByText("deleted successfully")).toBeVisible();
  await seeNews(helen);
  // The deleted response is gone from the list, but the form with Helen's words must still be open
  // for the next steps.
  await expect(helen.locator(".response-list")).toHaveCount(0);
  // The button is Save and no longer Update, and an action has to be chosen, because there is no
  // stored response left to change.
  await helen.getByRole("combobox", { name: "Action" }).selectOption({ label: "Investigation started" });
  await helen.getByRole("button", { name: "Save" }).click();
  await expect(helen.getByText(`#${id} → Pending`)).toBeVisible();
  // Reads the case from the reporter's side, to be sure that the rescued words were really sent.
  expect(await mara.read(id)).toContain("I was there: they are closed.");
});

test("a report about a team lead comes back from junk, and stays", async ({ page, browser }) => {
  const mara = await reporter(browser);
  const id = await mara.report("My team lead takes money from the till.", true);
  const jonas = await responder(page, "teamlead");
  await openCase(jonas, "New", id);
  await jonas.getByRole("button", { name: "Mark as Junk" }).click();
  await jonas.getByRole("button", { name: "Yes" }).click();
  await expect(jonas.getByText(`#${id} → Junk`)).toBeVisible();

  // The notice that a report was set aside is itself a message, so the reporter's list can be
  // searched for it.
  await messages(mara.page, "This report was set aside, and nobody is working on it.");
  await expect(mara.page.getByText("This report was set aside, and nobody is working on it.")).toBeVisible();
  // The receipt is lost, and the page finds out by itself that it has arrived.
  const escalated = mara.page.getByText("A higher level was asked for.");
  // The loss has to be arranged before the click. The escalation is stored, although the page is
  // not told so.
  await loseAnswer(mara.page, "escalateIncidentReport");
  await mara.page.getByRole("button", { name: "Escalate" }).click();
  await mara.page.getByRole("button", { name: "OK" }).click();
  await returnTo(mara.page);
  // The count matters: the note must appear once, neither missing nor doubled after the lost
  // answer.
  await expect(escalated).toHaveCount(1);

  const helen = await responder(await browser.newPage(), "manager");
  // Finding the case under New shows that the escalation has brought it back from Junk.
  await openCase(helen, "New", id);
  await expect(helen.locator(".conversation")).toContainText(
    "This report was set aside, and nobody is working on it.",
  );
  await expect(helen.locator(".conversation")).toContainText("Jonas Petrov");
  await tab(jonas, "New").click();
  await openCase(jonas, "New", id);
  await jonas.getByRole("button", { name: "Mark as Junk" }).click();
  await jonas.getByRole("button", { name: "Yes" }).click();
  // The step that worked at the start of this test is refused now, because the reporter has asked
  // for a higher level.
  await expect(jonas.getByText("asked for a higher level, so you cannot mark it as Junk")).toBeVisible();

  // A response may go without words; the action by itself moves the case to Closed.
  await addResponse(jonas, "No action needed", "");
  await expect(jonas.getByText(`#${id} → Closed`)).toBeVisible();
  await returnTo(mara.page);
  await mara.page.getByRole("button", { name: "Escalate" }).click();
  await expect(mara.page.locator("#lblMsgSend")).toHaveText("Escalation done successfully");
  // One note for each of the two escalations.
  await expect(escalated).toHaveCount(2);
  // What was escalated stands: there is no pencil that would refuse.
  await openCase(jonas, "Pending", id);
  await expect(jonas.locator(".response-list")).toContainText("No action needed");
  await expect(jonas.getByRole("button", { name: "Edit Responses" })).toHaveCount(0);
});

// The draft over the first response is begun before the escalation and finished after it, when
// that response can no longer be changed.
test("a correction that comes after an escalation is saved as a response of its own", async ({
  page: jonas,
  browser,
}) => {
  const mara = await reporter(browser);
  const id = await mara.report("The brakes of the van are worn.");
  await responder(jonas, "teamlead");
  await openCase(jonas, "New", id);
  await addResponse(jonas, "Investigation started", "The garage looks at them.");
  await openCase(jonas, "Pending", id);
  await jonas.getByRole("button", { name: "Edit Responses" }).click();
  await jonas.getByLabel("Additional Comments").fill("The garage has changed them.");

  await messages(mara.page, "The garage looks at them.");
  await mara.page.getByRole("button", { name: "Escalate" }).click();
  await expect(mara.page.locator("#lblMsgSend")).toHaveText("Escalation done successfully");
  // From here the same words stand in a form for a new response, which is why the next steps
  // choose an action and press Save.
  await seeNews(jonas);
  await jonas.getByRole("combobox", { name: "Action" }).selectOption({ label: "Resolved" });
  await jonas.getByRole("button", { name: "Save" }).click();
  await expect(jonas.getByText(`#${id} → Closed`)).toBeVisible();
  expect(await mara.read(id)).toContain("The garage has changed them.");
});

test("nobody is skipped in a list that a colleague works through as well", async ({ page, browser }) => {
  const mara = await reporter(browser);
  const ids: number[] = [];
  // Adding at the front puts the newest first, as the list does: ids[0] is floor 4 and ids[3] is
  // floor 1.
  for (const floor of [1, 2, 3, 4]) ids.unshift(await mara.report(`The lift stops at floor ${floor}.`));
  // The zeros satisfy the type of an indexed read; four reports were filed, so they are not used.
  const [first = 0, second = 0, third = 0] = ids;
  const helen = await responder(page, "manager");
  const jonas = await responder(await browser.newPage(), "teamlead");
  await openCase(helen, "New", first);
  const next = async (id: number) => {
    await helen.getByRole("button", { name: "Next" }).click();
    await expect(helen.getByRole("heading", { name: `(#${id})` })).toBeVisible();
  };
  await next(second);
  // Helen stands on floor 3, the second of four. Once Jonas has answered floors 4 and 3, New holds
  // just floors 2 and 1, so counting on from the old position would miss floor 2.
  for (const id of [first, second]) {
    await openCase(jonas, "New", id);
    await addResponse(jonas, "Investigation started", "");
    await expect(jonas.getByText(`#${id} → Pending`)).toBeVisible();
  }
  await next(third);
  // A new report at the top shifts the rest down by one. From floor 2, the next must still be
  // floor 1, and not floor 2 again.
  await mara.report("The lift stops at floor 5.");
  await next(ids[3] ?? 0);
});

test("an open inbox shows new reports, and the last case of a list keeps its place when a colleague answers it", async ({
  page: helen,
  browser,
}) => {
  const daniel = await reporter(browser, "reporter.k");
  await responder(helen, "manager.k");
  // The list has to be loaded before the report is filed, or its appearance later would prove
  // nothing.
  await expect(helen.locator(".inbox-row").first()).toBeVisible();
  const id = await daniel.report("The heating is off.");
  await returnTo(helen);
  await expect(helen.locator(`#STUD${id}`)).toBeVisible();

  // No row moves under the pointer of somebody who ticks one while the list is asked for.
  const later = await daniel.report("The heating is off again.");
  // The list is asked for and its answer held, so that the tick falls between the question and the
  // answer.
  const release = await holdBack(helen, "loadTeacherWorkList");
  const isAsked = helen.waitForRequest("**/loadTeacherWorkList");
  await returnTo(helen);
  await isAsked;
  const tick = helen.locator(`#STUD${id} input`);
  await tick.check();
  const hasCome = helen.waitForResponse("**/loadTeacherWorkList");
  release();
  await (await hasCome).finished();
  // By the end of a later exchange, the page has dealt with that answer.
  await helen.evaluate(() => fetch(location.href).then((answer) => answer.text()));
  // A check for absence passes at once on an unchanged page, so it counts only after the answer
  // has been dealt with.
  await expect(helen.locator(`#STUD${later}`)).toHaveCount(0);
  // Without a tick, the next return may put the new row in.
  await tick.uncheck();
  await returnTo(helen);
  await expect(helen.locator(`#STUD${later}`)).toBeVisible();

  await helen.locator(".inbox-open").last().click();
  const pager = helen.locator(".pager");
  // The \1 repeats the first number, so "7 of 7" fits and "6 of 7" does not: this is the last
  // case.
  await expect(pager).toHaveText(/^(\d+) of \1$/);
  const place = (await pager.textContent()) ?? "";
  const colleague = await responder(await browser.newPage(), "manager.k");
  await colleague.locator(".inbox-open").last().click();
  // The answer takes the case out of New while Helen still has it open.
  await addResponse(colleague, "Investigation started", "");
  await expect(colleague.getByText("→ Pending")).toBeVisible();
  await returnTo(helen);
  await expect(helen.getByText("RESPONSE DETAILS")).toBeVisible();
  // Pressing Next at the end asks for the list again; the checks below wait for that, so they see
  // the page after the new count.
  const isCounted = helen.waitForResponse("**/loadTeacherWorkList");
  await helen.getByRole("button", { name: "Next" }).click();
  await isCounted;
  await expect(helen.getByRole("button", { name: "Next" })).toHaveAttribute("aria-disabled", "true");
  // The pager keeps its old text, say "7 of 7", although one case fewer is left under New.
  await expect(pager).toHaveText(place);

  // While a case is open, the tabs go on counting.
  const total = Number(place.split(" of ")[1]);
  // With "7 of 7" the total is 7, so the tab shows (6) after the colleague's answer, and (7) again
  // after one more report.
  await expect(tab(helen, "New")).toContainText(`(${total - 1})`);
  await daniel.report("The heating is off once more.");
  await returnTo(helen);
  await expect(tab(helen, "New")).toContainText(`(${total})`);
  await expect(pager).toHaveText(place);
});

test("a case that is left while it loads anew holds up neither the next one nor the list", async ({
  page: helen,
  browser,
}) => {
  const mara = await reporter(browser);
  // Filed one after the other, so second is the newer and stands first in the list; Next leads
  // from it to first.
  const [first, second] = [await mara.report("The gate is stuck."), await mara.report("The gate is open.")];
  await responder(helen, "manager");
  await openCase(helen, "New", second);
  const junk = helen.getByRole("button", { name: "Mark as Junk" });
  await expect(junk).toBeEnabled();
  // Kept as a function so that the wait starts when it is called, just before the step that
  // triggers the request.
  const loadsAnew = () => helen.waitForRequest("**/loadVoxtrelDetailsByVoxtrelId");

  const jonas = await responder(await browser.newPage(), "teamlead");
  await openCase(jonas, "New", second);
  await askReporter(jonas, "Since when?");
  const news = await holdBack(helen, "loadVoxtrelDetailsByVoxtrelId");
  // The request must be under way before Helen moves on, or there would be no late answer to get
  // in the way.
  await Promise.all([loadsAnew(), returnTo(helen)]);
  await helen.getByRole("button", { name: "Next" }).click();
  await expect(helen.getByRole("heading", { name: `(#${first})` })).toBeVisible();
  await expect(junk).toBeEnabled();
  // The answer for the case she has left arrives while the other one is open.
  news();

  const own = await holdBack(helen, "loadVoxtrelDetailsByVoxtrelId");
  // This time her own question causes the loading, and she goes back to the list instead of on to
  // another case.
  await Promise.all([loadsAnew(), askReporter(helen, "Which one?")]);
  await goBack(helen);
  own();
  // The list still has to open a case after the late answer was let go.
  await openCase(helen, "New", second);
});

test("reports that are ticked together are judged one by one, also after a reload", async ({
  page: helen,
  browser,
}) => {
  const mara = await reporter(browser);
  const [prize, lottery] = [await mara.report("Win a prize."), await mara.report("Win the lottery.")];
  const id = await mara.report("Something fell from the roof.");
  await responder(helen, "manager");
  const row = (id: number) => helen.locator(`#STUD${id}`);
  for (const each of [prize, lottery, id]) await row(each).getByRole("checkbox").check();
  const jonas = await responder(await browser.newPage(), "teamlead");
  await openCase(jonas, "New", id);
  // Helen's list was loaded before this question, so of her three ticked reports this one holds
  // something she has not seen.
  await askReporter(jonas, "Is anybody hurt?");
  await expect(jonas.getByText(/^YOU, /)).toBeVisible();

  // The number in the button's label also checks how many rows are ticked, since no button would
  // match otherwise.
  const junk = async (count: number) => {
    await helen.getByRole("button", { name: `Mark as Junk (${count})` }).click();
    await helen.getByRole("button", { name: "Yes" }).click();
  };
  const result = helen.locator("#undoJunkMessageWarning");
  await junk(3);
  await expect(result).toContainText("2 report(s) has been marked as Junk.");
  // Two of the three go to Junk; the third is refused by number and stays, with its tick removed.
  await expect(result).toContainText(`#${id}: Something new was written`);
  await expect(row(id).getByRole("checkbox")).not.toBeChecked();
  await expect(row(prize)).toHaveCount(0);

  // Jonas takes up one of them before Helen takes both back.
  await openCase(jonas, "Junk", prize);
  await jonas.getByRole("button", { name: "Undo" }).click();
  await jonas.getByRole("button", { name: "Yes" }).click();
  await openCase(jonas, "New", prize);
  await addResponse(jonas, "Resolved", "");
  await expect(jonas.getByText(`#${prize} → Closed`)).toBeVisible();
  await helen.getByRole("button", { name: "Undo" }).click();
  await helen.getByRole("button", { name: "Yes" }).click();
  // The undo is judged one by one as well: prize is Closed by now and stays there, while lottery
  // comes back.
  await expect(result).toContainText(`#${prize}: Somebody else has moved this report`);
  await expect(row(lottery).getByRole("img", { name: "Unread message" })).toHaveCount(0);

  await helen.reload();
  await expect(row(id).getByRole("img", { name: "Unread message" })).toBeVisible();
  await row(id).getByRole("checkbox").check();
  // A reload shows the row as unread but does not count as reading it, so this attempt is refused
  // and the result links to the case.
  await junk(1);
  await result.getByRole("button", { name: `#${id}` }).click();
  await expect(helen.getByText("Is anybody hurt?")).toBeVisible();
  await goBack(helen);
  await row(id).getByRole("checkbox").check();
  // Same tick and same button as before, but the question has been opened in between, so the
  // report now goes to Junk.
  await junk(1);
  await expect(row(id)).toHaveCount(0);
});
