/*
 * Works through the screens on which an administrator keeps categories, locations, departments,
 * report actions and resolution options. Each test signs in for itself with `openAs`, and a save
 * mostly runs through the same steps: press the button, answer the question, dismiss the message.
 * Where a test needs a refusal, a delay or a colleague's change, it arranges that from outside the
 * page, through a route or a direct call to the service. The tests write to the service, so within
 * a test the order of the steps matters.
 */
import { read, utils, write } from "@e965/xlsx";
import type { Browser, Page } from "@playwright/test";
import { call } from "./endpoints";
import { holdBack, refusal, refuseOnce } from "./interference";
import { expect, openAs, test } from "./people";
import { answer, button, compose, dismiss, downloaded, press, ready } from "./screen";

const search = (page: Page, words: string) => page.getByRole("searchbox").fill(words);

/**
 * Opens a page with a session of its own, since `browser.newPage` makes a new context, so the
 * administrator's page stays signed in beside it. The language is chosen before the sign-in. The
 * wait for a German category means that the list is filled on return: without it, a caller's check
 * that a category is absent could pass on an empty list.
 */
async function reportScreenInGerman(browser: Browser, name: string) {
  const page = await browser.newPage();
  await page.goto("/CVoxtrelApp/index");
  await page.getByLabel("Language").selectOption("Deutsch");
  await expect(page.locator("html")).toHaveAttribute("lang", "de");
  await openAs(page, name, "voxtrel");
  await expect(page.locator("#selCategory")).toContainText("Diskriminierung");
  return page;
}

test("a category in two languages reaches its user type alone, and keeps its German when another is ticked", async ({
  page,
  browser,
}) => {
  await openAs(page, "admin.k", "category");
  await expect(page.getByText("All companies of your organization share this list.")).toBeVisible();
  await press(page, "Add Category");
  const add = page.locator("#new-category");
  await press(add, "Save");
  await dismiss(page, "Category name is mandatory.");
  await add.getByLabel("Category Name").fill("Night <work> 100%");
  await press(add, "Save");
  await dismiss(page, "Please select user Type.");
  await add.getByRole("combobox", { name: "User Type" }).click();
  await page.getByRole("option", { name: "Employee" }).click();
  // A click elsewhere in the dialog leaves the list of user types before the next field is used.
  await add.getByRole("heading").click();
  await expect(add.getByRole("combobox", { name: "User Type Employee" })).toBeVisible();
  await add.getByLabel("German").fill("Nachtarbeit ~ spät");
  await press(add, "Save");
  await answer(page, "Do you want to add new category?");
  await expect(page.locator("#CategoryConfirm_Alert")).toContainText("Category saved successfully.");
  await expect(page.locator("#CategoryConfirm_Alert")).toBeHidden();

  const reporter = await reportScreenInGerman(browser, "reporter.k");
  await expect(reporter.locator("#selCategory")).toContainText("Nachtarbeit ~ spät");
  const manager = await reportScreenInGerman(browser, "manager.k");
  // So far only Employee is ticked, so the manager must not find the category, even under its
  // German name.
  await expect(manager.locator("#selCategory")).not.toContainText("Nacht");

  await page.goto("/CVoxtrelApp/pages/administration");
  await search(page, "night <");
  await press(page, "Edit: Night <work> 100%");
  const edit = page.locator("#edit-category");
  await edit.getByText("User Type").click();
  // This adds Manager to Employee and does not replace it, as the row below shows. The German name
  // is not touched in this edit, so finding it on the manager's screen afterwards shows that the
  // save has kept it.
  await page.getByRole("option", { name: "Manager" }).click();
  await edit.getByRole("heading").click();
  await press(edit, "Save");
  await answer(page, "Do you want to edit category?");
  await dismiss(page, "Category updated successfully.");
  // A list of texts must match in number too, so these five cells also show that the search, with
  // its special character, leaves a single row.
  await expect(page.locator("#example tbody td")).toHaveText([
    "1",
    "Night <work> 100%",
    "Negative",
    "Employee,Manager,",
    "",
  ]);
  await manager.reload();
  await expect(manager.locator("#selCategory")).toContainText("Nachtarbeit ~ spät");
});

test("who renames a location in English is told which languages keep their name", async ({ page }) => {
  await openAs(page, "admin.k", "incidentlocation");
  await press(page, "Edit: Workshop");
  const edit = page.locator("#edit-location");
  const names = { English: "Playground", "English (UK)": "Playground", German: "Spielplatz" };
  // The exact match is needed because "English" is also part of the label "English (UK)". Three
  // languages get a new name here, and the six that are left out are the ones the question names.
  for (const [language, name] of Object.entries(names))
    await edit.getByLabel(language, { exact: true }).fill(name);
  await press(edit, "Save");
  const kept =
    "The name stays as it is in these languages: Dutch, French, Spanish, Swedish, Danish, Norwegian";
  await answer(page, kept);
  await dismiss(page, "Incident Location updated successfully.");
  await expect(button(page, "Edit: Playground")).toBeVisible();
});

test("who makes a category positive is told how many reports that opens", async ({ page }) => {
  await openAs(page, "admin", "category");
  await search(page, "theft");
  await press(page, "Edit: Theft or fraud");
  const edit = page.locator("#edit-category");
  // The number must begin with 1 to 9, so a hint about 0 reports would fail. For "Negative" the
  // expected list is empty, which means that no hint stands there at all. Answering "No" saves
  // nothing and leaves the form open for the next round.
  for (const [type, hint] of [
    ["Positive", /Past reports that they can then read, too: [1-9]\d*\.$/],
    ["Negative", ""],
  ] as const) {
    await edit.getByLabel("Positive/Negative Category").selectOption(type);
    await press(edit, "Save");
    await expect(page.locator("#confirmModel .dialog-hint")).toHaveText(hint ? [hint] : []);
    await answer(page, "Do you want to edit category?", "No");
  }
});

test("a refusal that comes before a department's dialog stands above it", async ({ page }) => {
  await openAs(page, "admin.k", "administration");
  await page.getByRole("tab", { name: "Department" }).click();
  // Both routes must be in place before "Edit" is pressed. The code of the form is held back while
  // the refusal goes through, so the error is on the screen before the dialog that it belongs to.
  const formArrives = await holdBack(page, "entry-form-*.js");
  await refuseOnce(page, "loadDepartmentClientLabelById");
  await press(page, "Edit: Production");
  await expect(page.locator("#Error_Alert")).toBeVisible();
  formArrives();
  const name = page.getByRole("textbox", { name: "Department Name" });
  await expect(name).toHaveValue("Production");
  // The press reaches "OK" only if the error lies above the dialog that opened after it. Closing
  // it has to hand the focus to the name field.
  await answer(page, refusal, "OK");
  await expect(name).toBeFocused();
});

test("a downloaded template is filled in and imported", async ({ page }) => {
  await openAs(page, "admin.k", "administration");
  await page.getByRole("tab", { name: "Location" }).click();
  await press(page, "Add Location");
  // This page has the choice, but does not show it.
  const bulk = page.getByLabel("Bulk Upload");
  await expect(bulk).toBeAttached();
  await expect(bulk).toBeHidden();
  await ready(page);
  // An ordinary click would wait for the box to become visible, which it does not, so the event is
  // sent to it directly.
  await bulk.dispatchEvent("click");
  await press(page, "Upload");
  await dismiss(page, "Please Upload a File.");
  await press(page, "Download Template");
  const download = await downloaded(page, () => press(page, "Download Result"));
  expect(download.name).toBe("Location.xlsx");
  await press(page.locator("#download-template"), "Close");

  const book = read(download.bytes);
  // Writing starts at A2, so the first row of the template stays as it is and the names land in A2
  // to A4.
  utils.sheet_add_aoa(book.Sheets.Data ?? {}, [["Pier 1"], ["Pier 2"], ["canteen"]], { origin: "A2" });
  const buffer = write(book, { type: "buffer" });
  await page
    .getByLabel("Import File")
    .setInputFiles({ name: "Location.xlsx", mimeType: "application/vnd.ms-excel", buffer });
  await press(page, "Upload");
  await answer(page, "Do you want to upload the selected file?");
  await dismiss(page, "File upload is in progress");
  await search(page, "pier");
  // The text of a row joins its cells: "1Pier 1" is the number 1 followed by the name "Pier 1".
  await expect(page.locator("#example_loc tbody tr")).toHaveText(["1Pier 1", "2Pier 2"]);
});

test("an upload on the incident page needs addresses, and leads on to the history", async ({ page }) => {
  // The clock has to be installed before the page loads, so that the page's timers run on it and
  // can be stopped further down.
  await page.clock.install();
  await openAs(page, "admin.k", "manageIncidentReport");
  await press(page, "Add Category");
  await page.getByLabel("Bulk Upload").check();
  await page.getByLabel("Import File").setInputFiles("service/lookup-lists/workbooks/categories.xls");
  await press(page, "Upload");
  await dismiss(page, "Please enter a valid Email Id");
  const addresses = page.getByLabel("Please Enter Valid Email Id");
  await addresses.pressSequentially("a@example.org, b@example.org ");
  await (await compose(page, "c@example")).endWithEnter();
  await addresses.pressSequentially(".org");
  await press(page, "Remove: b@example.org");
  await press(page, "Upload");
  // The wait begins before the answer that sets off the request, and is awaited only later. Begun
  // afterwards, it could miss a quick request.
  const sending = page.waitForRequest("**/categoryBulkUpload");
  await answer(page, "Do you want to upload the selected file?");
  expect((await sending).postDataJSON()).toMatchObject({ emailList: "a@example.org,c@example.org" });
  await expect(page.getByText("File upload is in progress")).toBeVisible();
  // Later, it would take away what is typed by then.
  await page.clock.pauseAt(Date.now() + 1000);
  await dismiss(page, "File upload is in progress");
  await page.waitForURL("**/pages/bulkUpload");
});

test("an action is added, refused a second time, given its place and switched off", async ({ page }) => {
  await openAs(page, "admin.k", "reportactions");
  await expect(button(page, "Edit: Talked to the reporter")).toBeVisible();
  // Both rounds enter the same name: the first saves it, the second is refused as a duplicate and
  // leaves the form open with the name still in it.
  for (const result of ["Action saved successfully.", "Action name is already exist."]) {
    await press(page, "Add Action");
    await page.getByRole("textbox", { name: "New Report Action" }).fill("Mediation");
    await page.getByLabel("Is Closed").selectOption("Yes");
    await press(page, "Save");
    await answer(page, "Do you want to add new action?");
    await dismiss(page, result);
  }
  await expect(page.getByRole("textbox", { name: "New Report Action" })).toHaveValue("Mediation");
  await press(page, "Cancel");

  await press(page, "Manage Sequence");
  const box = page.getByRole("textbox", { name: "Mediation" });
  await box.fill("0x2");
  // Two numbers that are swapped are equal for a moment.
  await page.keyboard.press("Shift+Tab");
  await press(page, "Save");
  await dismiss(page, "Sequence number is already exist");
  // Only the digits of "0x2" are left, and "02" still counts as a number that is taken.
  await expect(box).toHaveValue("02");
  // A zero is emptied at once, and an empty box may be saved. When the sequence is opened again,
  // the action has the number 7.
  await box.fill("0");
  await expect(box).toHaveValue("");
  await press(page, "Save");
  await answer(page, "Do you want to change Action's Sequence?");
  await dismiss(page, "Sequence updated successfully.");
  await expect(button(page, "Manage Sequence")).toBeFocused();
  await press(page, "Deactivate: Mediation");
  await answer(page, "Do you want to deactivate action?");
  await dismiss(page, "Report action deactivated successfully");
  await expect(button(page, "Activate: Mediation")).toBeVisible();
  await expect(button(page, "Edit: Mediation")).toBeHidden();
  await press(page, "Manage Sequence");
  await expect(box).toHaveValue("7");

  // A colleague takes the number that is typed here.
  const root = "restVoxtrelWsUrl";
  // These calls go past the open form, which therefore still holds the old numbers, just as if
  // somebody else had saved in between.
  const { teacherResponseActions = [] } = await call(page, root, "loadAdminReportsActionsList", {
    clientId: -1,
  });
  const [first] = teacherResponseActions;
  // The parts are joined by "~": first the action's id, then its new number, here 9.
  const taken = { clientLabel: `${first?.labelId}~9~1` };
  expect((await call(page, root, "saveOrUpdateReportActionSequence", taken)).responseCode).toBe(100);
  await box.fill("9");
  await press(page, "Save");
  // The form does not know of the other 9 yet, so it asks its usual question, and the refusal
  // comes only after that. Then the first action shows its new number, while the 9 typed for
  // "Mediation" stays to be corrected.
  await answer(page, "Do you want to change Action's Sequence?");
  await dismiss(page, "Sequence number is already exist");
  await expect(page.getByRole("textbox", { name: first?.aliaseName, exact: true })).toHaveValue("9");
  await expect(box).toHaveValue("9");

  // A colleague has numbered the same action: after a "No" that is still asked about.
  const mediation = teacherResponseActions.find(({ name }) => name === "Mediation");
  const other = { clientLabel: `${mediation?.labelId}~11~1` };
  expect((await call(page, root, "saveOrUpdateReportActionSequence", other)).responseCode).toBe(100);
  await box.fill("12");
  // The box was opened with 7, the colleague saved 11, and 12 is typed. "No" must not count as
  // having accepted the 11, so the second save asks both questions again, and only "Yes" lets the
  // 12 through.
  for (const choice of ["No", "Yes"]) {
    await press(page, "Save");
    await answer(page, "Do you want to change Action's Sequence?");
    await answer(page, "A colleague has changed this to “11” in the meantime.", choice);
  }
  await dismiss(page, "Sequence updated successfully.");
});

test("a resolution option is added, changed and switched off", async ({ page }) => {
  await openAs(page, "admin.k", "resolution-option-type");
  // The first save below leaves this choice alone, so the new row has to carry it.
  await expect(page.locator("#resolutionAction :checked")).toHaveText("Record the answer");
  await press(page, "Save");
  await dismiss(page, "Please enter resolution option type.");
  await page.locator("#resolutionOptName").fill("On my way");
  await press(page, "Save");
  await answer(page, "Do you want to insert new resolution option On my way ?");
  const row = page.getByRole("row", { name: "On my way" });
  await expect(row).toContainText("Record the answer");
  await expect(page.locator("#resolutionOptName")).toHaveValue("");
  await press(row, "Edit: On my way");
  // Switching to the inactive options and back in the middle of an edit must not end it: the save
  // still asks about an update, not about a new option.
  await page.locator("#isActiveResolutionOption").check();
  await page.locator("#isActiveResolutionOption").uncheck();
  await page.locator("#resolutionAction").selectOption("Call back");
  await press(page, "Save");
  await answer(page, "Do you want to update resolution option On my way ?");
  await expect(row).toContainText("Call back");
  await press(row, "Active: On my way");
  await answer(page, "Do you want to deactivate resolution option On my way ?");
  await expect(row).toBeHidden();
  // The deactivated option has left the list of active ones and is found again under the inactive
  // ones.
  await page.locator("#isActiveResolutionOption").check();
  await expect(button(row, "Inactive: On my way")).toBeVisible();
});

test("a manager gets a note in place of the lists", async ({ page }) => {
  await openAs(page, "manager.k", "administration");
  // The whole text of the page is compared, so a list beside the note would fail the test.
  await expect(page.locator("#page")).toHaveText("You have no permission to access this page.");
});
