/*
 * Plays cases that need two screens at once, or a second try after an answer went missing on the
 * way. Mostly a manager's desk and a reporter's phone, or two administrators, act in turn, and the
 * test checks on one screen what was done on the other. The disturbance is set up before the step
 * that it concerns, since it has to be in place when the request leaves. The first group repeats
 * steps after a lost answer and checks that nothing is stored twice or left out; the tests after
 * it let two people change the same thing.
 */
import type { Page } from "@playwright/test";
import { addResponse, openCase, reporter, returnTo } from "./cases";
import { uniqueName } from "./credentials";
import { openCharts } from "./dashboards";
import { holdBack, loseAnswer } from "./interference";
import { fillNewUser, rowsOf, signInAsFounder } from "./members";
import { expect, openAs, signIn, test, typeSignIn } from "./people";
import { answer, button, dismiss, goBack, open, press } from "./screen";

/** An impatient second tap follows, as soon as the page takes one. */
const tapTwice = (page: Page, button: string) =>
  page.evaluate((id) => {
    // The timer lets the page finish its own work on the change before the tap comes. Where the
    // button is not in the page, nothing happens.
    const tap = () => document.getElementById(id)?.click();
    // A change of the hidden attribute anywhere under the body sets off a tap, and the observer is
    // not disconnected, so it stays until the document is left. It has to be in place before the
    // first real click.
    new MutationObserver(() => setTimeout(tap)).observe(document.body, {
      subtree: true,
      attributeFilter: ["hidden"],
    });
  }, button);

test.describe("when the receipts are lost", () => {
  // A request that is cut off is reported by the browser as ERR_FAILED. The option holds for the
  // tests of this group alone.
  test.use({ expectedErrors: [/ERR_FAILED/] });

  test("a question that is sent again arrives once, and the same word to the next question anew", async ({
    page: desk,
    browser,
  }) => {
    const mara = await reporter(browser);
    const id = await mara.report("It smells of gas.");
    await signIn(desk, "manager");
    await desk.goto("/CVoxtrelApp/pages/inbox");
    await openCase(desk, "New", id);
    const ask = async (question: string) => {
      await desk.getByRole("button", { name: "Request more info" }).click();
      await desk.locator("#requestdetails").fill(question);
      await desk.getByRole("button", { name: "Send", exact: true }).click();
    };
    // Set up before the question is sent. The service stores the question all the same, which the
    // conversation shows below as soon as the desk looks again.
    await loseAnswer(desk, "saveTeacherReplyOnVoxtrel");
    await ask("Is it strong?");
    await desk.getByRole("button", { name: "OK" }).click();
    await returnTo(desk);
    await expect(desk.locator(".conversation")).toContainText("Is it strong?");
    // Sends the text that is still in the field. The exact list that follows would have a third
    // entry if this second sending were stored as another question.
    await desk.getByRole("button", { name: "Send", exact: true }).click();
    await expect(desk.locator("#requestdetails")).toBeHidden();
    expect(await mara.read(id)).toEqual(["It smells of gas.", "Is it strong?"]);

    const phone = mara.page;
    const row = phone.locator(".inbox-row", { hasText: "Is it strong?" });
    await phone.goto("/CVoxtrelApp/pages/messages");
    await row.click();
    await phone.locator("#studentReplyText").fill("Yes");
    // The phone is told of a failure although the answer was stored, so “Yes” stays in its field
    // as something unsent.
    await loseAnswer(phone, "saveStudentReplyOnVoxtrel");
    await phone.locator("#btnSaveTeacherReply").click();
    await expect(phone.getByText("Nothing is lost. Please try again.")).toBeVisible();
    await returnTo(desk);
    await expect(desk.getByText("Yes", { exact: true })).toBeVisible();
    // The new question has to come between the two answers: it is what makes the second “Yes” a
    // new answer and not a repetition of the first.
    await ask("Is anybody hurt?");
    await expect(desk.locator("#requestdetails")).toBeHidden();
    await phone.goto("/CVoxtrelApp/pages/messages");
    await phone.locator(".inbox-row", { hasText: "Is anybody hurt?" }).click();
    // The unsent word is still there under the new question, and the test sends it without typing
    // anything.
    await expect(phone.locator("#studentReplyText")).toHaveValue("Yes");
    await tapTwice(phone, "btnSaveTeacherReply");
    await phone.locator("#btnSaveTeacherReply").click();
    await expect(phone.locator("#studentReplyText")).toHaveValue("");
    // One “Yes” is the answer whose receipt was lost, the other belongs to the second question.
    // The second tap must not add a third.
    const all = ["It smells of gas.", "Is it strong?", "Yes", "Is anybody hurt?", "Yes"];
    expect(await mara.read(id)).toEqual(all);

    // Nor is an edit that has closed the case taken for a colleague's.
    await desk.goto("/CVoxtrelApp/pages/inbox");
    await openCase(desk, "New", id);
    await tapTwice(desk, "btnDetailedSave");
    // Counting starts here, after the questions, because they went to the same endpoint. With the
    // second tap under way, the saved response must still make one request.
    let responses = 0;
    desk.on("request", (request) => {
      if (request.url().endsWith("saveTeacherReplyOnVoxtrel")) responses++;
    });
    await addResponse(desk, "Investigation started", "The fitter is coming.");
    // The first response has moved the case from New to Pending, so it is looked for under the
    // other tab.
    await openCase(desk, "Pending", id);
    expect(responses).toBe(1);
    await desk.getByRole("button", { name: "Edit Responses" }).click();
    await desk.getByLabel("Close Incident Now").selectOption({ label: "Yes" });
    await loseAnswer(desk, "updateTeacherResponse");
    await desk.getByRole("button", { name: "Update" }).click();
    await desk.getByRole("button", { name: "OK" }).click();
    // The desk learns here that the case is closed, by its own edit. Pressing Update again must
    // then end the editing, instead of being refused as a change to a closed case.
    await returnTo(desk);
    await expect(desk.locator(".response-list")).toContainText("The case is closed");
    await desk.getByRole("button", { name: "Update" }).click();
    await expect(desk.getByLabel("Close Incident Now")).toBeHidden();
  });

  test("a person and a risk type that have been added already are told as saved", async ({
    page,
    request,
  }) => {
    await signInAsFounder(page, request);
    await page.getByRole("link", { name: "User Setup" }).click();
    await press(page, "Add User");
    // Filled in once, so that both tries send the same person. The unique address keeps this
    // person apart from the others that the tests add.
    await fillNewUser(page, "Newton", `${uniqueName()}@mail.example`);
    const saveUser = async () => {
      await press(page, "Save");
      await answer(page, "Do you want to add new user?");
    };
    await loseAnswer(page, "savePoi");
    await saveUser();
    await dismiss(page, "Network Connectivity");
    // The same form is sent a second time, and the question is asked again. The page must report
    // success, not an address that is taken, and the list must hold one Newton.
    await saveUser();
    await dismiss(page, "User saved successfully");
    await expect(rowsOf(page).filter({ hasText: "Newton" })).toHaveCount(1);

    await open(page, "riskType");
    await page.getByLabel("Type Name").fill("Wet floor");
    const saveType = async () => {
      await press(page, "Save");
      await answer(page, "Do you want to insert new risk type Wet floor ?");
    };
    await loseAnswer(page, "saveRiskType");
    await saveType();
    await dismiss(page, "Network Connectivity");
    // Again the same save twice: the first one was stored although its answer was lost, so the
    // table must show one cell with this name.
    await saveType();
    await expect(page.getByRole("cell", { name: "Wet floor", exact: true })).toHaveCount(1);
  });

  test("whoever looks at a person again sees what a colleague has changed since", async ({
    page,
    browser,
  }) => {
    const colleague = await browser.newPage();
    // Both sign in with the same login name. A page from browser.newPage has a context of its own,
    // so the two sessions do not share cookies or storage.
    for (const on of [page, colleague]) await openAs(on, "admin.k", "poi");
    const look = (on: Page) => on.getByRole("button", { name: "Edit: Samuel" }).click();
    // The first look fails before the colleague changes anything. If the page kept what belonged
    // to that look, the second one would show the old address.
    await loseAnswer(page, "getPoiDetailsByPoiId");
    await look(page);
    await dismiss(page, "Network Connectivity is UnAvailable");

    await look(colleague);
    await press(colleague, "Edit");
    await colleague.locator("#edit-user").getByLabel("Address").fill("4 Harbour Lane");
    await press(colleague, "Save");
    await answer(colleague, "Do you want to update");
    await dismiss(colleague, "User updated successfully");
    await look(page);
    await expect(page.locator("#view-user")).toContainText("4 Harbour Lane");
  });

  test("reports that go to junk again come back again", async ({ page: desk, browser }) => {
    const id = await (await reporter(browser)).report("Win a prize now");
    await signIn(desk, "manager");
    // Loads the inbox anew each time, so the report must really be back there to be ticked. The
    // “(1)” on the button shows that no other report is marked, and the last line waits until the
    // row has gone.
    const junk = async () => {
      await desk.goto("/CVoxtrelApp/pages/inbox");
      await desk.locator(`input[value="${id}"]`).check();
      await desk.getByRole("button", { name: "Mark as Junk (1)" }).click();
      await desk.getByRole("button", { name: "Yes" }).click();
      await expect(desk.locator(`#STUD${id}`)).toHaveCount(0);
    };
    const undo = async () => {
      await desk.getByRole("button", { name: "Undo" }).click();
      await desk.getByRole("button", { name: "Yes" }).click();
    };
    await junk();
    // The undo is carried out, but the desk does not hear of it. The next call of junk finds the
    // report in the inbox again, which proves it.
    await loseAnswer(desk, "updateVoxtrelStatus");
    await undo();
    await desk.getByRole("button", { name: "OK", exact: true }).click();
    await junk();
    // The same request as the undo before, yet with a move to junk in between. It must be carried
    // out anew, not answered as a repetition.
    await undo();
    await expect(desk.locator(`#STUD${id}`)).toBeVisible();
  });

  test("after a lost answer, what is changed back is stored: menus, names and a user type", async ({
    page,
  }) => {
    await signIn(page, "admin.k");
    const openRole = async () => {
      await open(page, "manageRole");
      await page.getByLabel("Select Client").selectOption({ index: 1 });
      await press(page, "Edit: Reporter");
    };
    await openRole();
    const messages = page.getByRole("checkbox", { name: "Messages" });
    // From here the service holds the menu as taken away, while the page was told of a failure.
    await loseAnswer(page, "assignMenuPermissions");
    await messages.uncheck();
    await press(page, "SaveOrUpdate");
    await dismiss(page, "Network Connectivity is UnAvailable");
    // This is the state that the page loaded at first. Comparing with that alone would find
    // nothing to save, and the menu would stay taken away.
    await messages.check();
    await press(page, "SaveOrUpdate");
    await dismiss(page, "Information Updated Successfully");
    await openRole();
    await expect(messages).toBeChecked();

    await open(page, "rule-group");
    const name = page.locator("#ruleGroupName");
    // The name is part of the question and, except after a lost answer, of the message, so the
    // caller gives the whole text that is to be told.
    const save = async (typed: string, told: string) => {
      await name.fill(typed);
      await press(page, "Save");
      await answer(page, `Role Group '${typed}'`);
      await dismiss(page, told);
    };
    await press(page, "Add New Group");
    await save("Yard", "New Role Group 'Yard' is added successfully.");
    await press(page, "Edit Rule Group: Yard");
    await loseAnswer(page, "saveRuleGroup");
    await save("Harbour", "Network Connectivity is UnAvailable");
    // The service has “Harbour” by now, although the page was told of a failure. Going back to
    // “Yard” must be sent, and the reload shows what is stored and not what was typed.
    await save("Yard", "Role Group 'Yard' is updated successfully.");
    await page.reload();
    await expect(button(page, "Edit Rule Group: Yard")).toBeVisible();

    await open(page, "administration");
    await page
      .getByRole("button", { name: /^Edit: / })
      .first()
      .click();
    const category = page.getByRole("textbox", { name: "Category Name" });
    // Read from the page, so that the test does not depend on what the first category is called.
    const before = await category.inputValue();
    const rename = async (typed: string, told: string) => {
      await category.fill(typed);
      await press(page.locator("#edit-category"), "Save");
      await answer(page, "Do you want to edit category?");
      await dismiss(page, told);
    };
    await loseAnswer(page, "saveOrUpdateCategory");
    // This route stays for the rest of the test, so the second rename has to work without that
    // answer, too.
    await page.route("**/languageForVoxtrel", (route) => route.abort());
    // The waiting begins before the rename and is awaited after it; otherwise the failure could
    // pass before anybody listens.
    const failed = page.waitForEvent("requestfailed", (request) =>
      request.url().endsWith("languageForVoxtrel"),
    );
    await rename("Insults", "Network Connectivity is UnAvailable");
    await failed;
    await rename(before, "Category updated successfully.");
    await expect(button(page, `Edit: ${before}`)).toBeVisible();

    await open(page, "poi");
    for (const name of ["Daniel", "Samuel"]) await page.getByLabel(`Select: ${name}`).check();
    await press(page, "Multiple User Changes");
    // The form is opened once, before this is called, so it has to stay open after the lost answer
    // for the second choice.
    const change = async (type: string, told: string) => {
      await page.locator("#change-user").getByLabel("User Type").selectOption(type);
      await press(page, "Save");
      await answer(page, "Do you want to update");
      await dismiss(page, told);
    };
    await loseAnswer(page, "getMultuUserChange");
    await change("Manager", "Network Connectivity is UnAvailable");
    // The list shows what was stored all the same.
    await expect(rowsOf(page).filter({ hasText: "Daniel" })).toContainText("Manager");
    // The stored type is “Manager” here, although the first save looked like a failure. The second
    // one must replace it and not be left out as unchanged.
    await change("Employee", "Record Saved Successfully");
    await expect(rowsOf(page).filter({ hasText: "Daniel" })).toContainText("Employee");
  });
});

test("an answer that arrives while the manager types is read before the case is closed", async ({
  page: desk,
  browser,
}) => {
  const mara = await reporter(browser);
  const id = await mara.report("The heating in room 12 is off.");
  await signIn(desk, "manager");
  await desk.goto("/CVoxtrelApp/pages/inbox");
  await openCase(desk, "New", id);
  await desk.getByRole("button", { name: "Request more info" }).click();
  await desk.locator("#requestdetails").fill("How cold is it?");
  await desk.getByRole("button", { name: "Send", exact: true }).click();
  await expect(desk.getByText(/^YOU, /)).toBeVisible();

  // The page has not looked for news yet when the manager decides.
  await desk.route("**/loadVoxtrelVersion", (route) =>
    route.fulfill({ json: { responseCode: 100, version: 0 } }),
  );
  // With the version held at 0 the desk gets no sign of this answer, so it must be the saving
  // itself that finds out.
  await mara.answer(id, "12 degrees, and Lea fainted.");
  await addResponse(desk, "No action needed", "Please wear a pullover.");
  await expect(desk.getByText("Something new was written in the meantime.")).toBeVisible();
  await expect(desk.getByText("12 degrees, and Lea fainted.")).toBeVisible();
  const comment = desk.getByLabel("Additional Comments");
  // The response was not stored, and the manager's text must survive the loading of the new
  // message.
  await expect(comment).toHaveValue("Please wear a pullover.");

  await desk.unroute("**/loadVoxtrelVersion");
  await comment.fill("The caretaker is on his way.");
  // Taken after the text is in, before the next message arrives. The comparison below with -1
  // digits allows less than 5 pixels of difference: from 400, a field at 404 passes and one at 405
  // does not.
  const before = await comment.boundingBox();
  await mara.answer(id, "She is awake again.");
  await returnTo(desk);
  await expect(desk.getByText("She is awake again.")).toBeVisible();
  // The field stays under the hands that type.
  expect((await comment.boundingBox())?.y).toBeCloseTo(before?.y ?? 0, -1);
  await expect(comment).toHaveValue("The caretaker is on his way.");

  const phone = mara.page;
  await phone.goto("/CVoxtrelApp/pages/messages");
  await phone.locator(".inbox-row", { hasText: "She is awake again." }).click();
  // Back, while the answer is on its way: it is not offered to be sent again.
  await phone.locator("#studentReplyText").fill("She has a blanket.");
  // The request is held from here until release is called, which leaves time to go back while it
  // is on its way.
  const release = await holdBack(phone, "saveStudentReplyOnVoxtrel");
  await phone.locator("#btnSaveTeacherReply").click();
  // The overlay shows that the sending has begun. Going back earlier would test an unsent draft
  // instead.
  await expect(phone.locator("#divOverLay")).toBeVisible();
  await goBack(phone);
  // Either text may stand in the row, depending on whether the list was loaded before or after the
  // held answer was stored.
  const row = phone.locator(".inbox-row", { hasText: /She (is awake again|has a blanket)/ });
  await expect(row).toBeVisible();
  release();
  await expect(phone.locator("#divOverLay")).toBeHidden();
  await row.click();
  await expect(phone.getByText("She has a blanket.")).toBeVisible();
  // Once the answer has come through, its text must no longer wait in the field, though the page
  // was left in between.
  await expect(phone.locator("#studentReplyText")).toHaveValue("");
  await returnTo(desk);
  await expect(desk.getByText("She has a blanket.")).toBeVisible();

  // Typed but not sent: the case is closed on the desk first, so that this answer comes too late.
  await phone.locator("#studentReplyText").fill("We are in room 14 now");
  await desk.getByRole("combobox", { name: "Action" }).selectOption({ label: "Resolved" });
  await desk.getByRole("button", { name: "Save" }).click();
  await expect(desk.getByText(`#${id} → Closed`)).toBeVisible();
  // The phone learns of it by the refusal alone, and shows why.
  await phone.route("**/loadVoxtrelVersion", (route) => route.abort());
  await phone.locator("#btnSaveTeacherReply").click();
  await dismiss(phone, "This report can no longer be answered.");
  await expect(phone.getByText("You can ask for a higher level")).toBeVisible();
  await expect(phone.getByText("The caretaker is on his way.")).toBeVisible();
  // The refused text must outlast leaving the conversation and opening it again. The row is found
  // by the manager's closing words, which are the newest ones now.
  await goBack(phone);
  await phone.locator(".inbox-row", { hasText: "The caretaker is on his way." }).click();
  await expect(phone.locator("#studentReplyText")).toHaveValue("We are in room 14 now");
});

test("a closed concern is escalated, found from the mail, and answered again", async ({
  page: desk,
  browser,
}) => {
  const mara = await reporter(browser);
  const id = await mara.report("My team lead locks the fire door.", true);
  await signIn(desk, "teamlead");
  await desk.goto("/CVoxtrelApp/pages/inbox");
  await openCase(desk, "New", id);
  await addResponse(desk, "No action needed", "It is only a door.");
  await expect(desk.getByText(`#${id} → Closed`)).toBeVisible();

  const phone = mara.page;
  await phone.goto("/CVoxtrelApp/pages/messages");
  await phone.locator(".inbox-row", { hasText: "It is only a door." }).click();
  // Cuts off the first request before it reaches the service, so nothing is stored yet. With times
  // set to 1 the second press goes through.
  await phone.route("**/escalateIncidentReport", (route) => route.abort(), { times: 1 });
  await phone.getByRole("button", { name: "Escalate" }).click();
  await expect(phone.getByText("Nothing is lost. Please try again.")).toBeVisible();
  await phone.getByRole("button", { name: "OK" }).click();
  await phone.getByRole("button", { name: "Escalate" }).click();
  await expect(phone.locator("#lblMsgSend")).toHaveText("Escalation done successfully");
  await phone.keyboard.press("Escape");
  // An escalated concern offers no second escalation. The end of the test checks that this still
  // holds after it has been closed again.
  await expect(phone.getByRole("button", { name: "Escalate" })).toHaveCount(0);

  // The other company was chosen last, and the mail opens in a browser where nobody is signed in.
  const outbox = await (await phone.request.get("/outbox")).text();
  // The doubled backslash leaves an escaped question mark in the pattern. The report's number
  // picks its own link out of the outbox.
  const link = new RegExp(`CVoxtrelApp/pages/inbox\\?concern=${id}`).exec(outbox)?.[0];
  const elsewhere = await browser.newPage();
  await elsewhere.goto(`/${link}`);
  await elsewhere.waitForURL("**/CVoxtrelApp/index");
  await typeSignIn(elsewhere, "admin");
  // The link was opened before signing in, and the concern it names must still open afterwards,
  // without a search in the inbox.
  await expect(elsewhere.getByRole("heading", { name: `(#${id})` })).toBeVisible();
  await expect(elsewhere.getByRole("tab", { name: /^Pending/ })).toHaveAttribute("aria-selected", "true");
  await expect(elsewhere.locator("dt", { hasText: "Escalated" })).toBeVisible();
  await expect(elsewhere.getByText("It is only a door.")).toBeVisible();
  await addResponse(elsewhere, "Resolved", "The door stays open from today.");
  await expect(elsewhere.getByText(`#${id} → Closed`)).toBeVisible();
  await elsewhere.getByRole("tab", { name: /^Closed/ }).click();
  await expect(elsewhere.locator(`#STUDCLOSED${id}`)).toContainText("Escalated: ");

  await returnTo(phone);
  await expect(phone.getByText("The door stays open from today.")).toBeVisible();
  await expect(phone.getByRole("button", { name: "Escalate" })).toHaveCount(0);
});

test("whoever changes what a colleague has changed meanwhile is asked whose change counts", async ({
  page,
  browser,
}) => {
  const colleague = await browser.newPage();
  // Loads the page anew with each call. The third call below therefore reads what is stored, not
  // what was typed.
  const chart = async (on: Page) => {
    await open(on, "configpage");
    return openCharts(on);
  };
  await signIn(colleague, "admin.k");
  await signIn(page, "admin.k");
  // Both forms are loaded before either is changed, so the page still holds the old height when
  // the colleague saves.
  const [theirs, own] = [await chart(colleague), await chart(page)];
  await theirs.getByLabel("Height").fill("411");
  // The page does not touch this box. It must stay unticked in the end, although the page's form
  // was loaded while it was ticked.
  await theirs.getByLabel("Show").uncheck();
  await press(colleague, "Save");
  await dismiss(colleague, "Page Configuration updated successfully.");

  const question = "A colleague has changed this to “411” in the meantime.";
  await own.getByLabel("Height").fill("422");
  await press(page, "Save");
  // “No” stores nothing and leaves 422 in the field, so the next save has to ask the same question
  // again.
  await answer(page, question, "No");
  await expect(own.getByLabel("Height")).toHaveValue("422");
  await press(page, "Save");
  await answer(page, question);
  await dismiss(page, "Page Configuration updated successfully.");
  const stored = await chart(page);
  // The height goes from the colleague's 411 to 422 because the question was answered, while the
  // colleague's other change is kept.
  await expect(stored.getByLabel("Height")).toHaveValue("422");
  await expect(stored.getByLabel("Show")).not.toBeChecked();

  // Renamed after this list was loaded: nobody replaces a name without having seen it.
  for (const on of [colleague, page]) await open(on, "administration");
  // Opens the first category, whatever its name, and stops after the confirmation, because what
  // comes next differs: success for one, a question for the other.
  const rename = async (on: Page, name: string) => {
    await on
      .getByRole("button", { name: /^Edit: / })
      .first()
      .click();
    await on.getByRole("textbox", { name: "Category Name" }).fill(name);
    await press(on.locator("#edit-category"), "Save");
    await answer(on, "Do you want to edit category?");
  };
  await rename(colleague, "Threats");
  await dismiss(colleague, "Category updated successfully.");
  await rename(page, "Insults");
  await answer(page, "changed this to “Threats” in the meantime.", "No");
  // After “No” the typed name is given up. The list must then show the colleague's name, not the
  // one that it was loaded with.
  await press(page, "Cancel");
  await expect(button(page, "Edit: Threats")).toBeVisible();
});
