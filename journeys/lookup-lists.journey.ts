import { readFileSync } from "node:fs";
import { read, utils, write } from "@e965/xlsx";
import type { Browser, Locator, Page } from "@playwright/test";
import { expect, signIn, test } from "./people";

// In KESTRIN, because other journeys compare Norvale's lists whole.
async function open(page: Page, name: string) {
  await signIn(page, "admin.k");
  await page.waitForURL(/pages\/(?!landing)/);
  await page.goto(`/CVoxtrelApp/pages/${name}`);
}
const button = (within: Page | Locator, name: string) => within.getByRole("button", { name, exact: true });
const search = (page: Page, words: string) => page.getByRole("searchbox").fill(words);

async function answer(page: Page, question: string, choice = "Yes") {
  await button(page.getByRole("dialog").filter({ hasText: question }), choice).click();
}
async function dismiss(page: Page, message: string) {
  await expect(page.locator(".message-dialog")).toContainText(message);
  await page.keyboard.press("Escape");
  await expect(page.locator(".message-dialog")).toBeHidden();
}

async function reportScreenInGerman(browser: Browser, name: string) {
  const page = await (await browser.newContext()).newPage();
  await page.goto("/CVoxtrelApp/index");
  await page.getByLabel("Language").selectOption("Deutsch");
  await expect(page.locator("html")).toHaveAttribute("lang", "de");
  await signIn(page, name);
  await page.waitForURL(/pages\/(?!landing)/);
  await page.goto("/CVoxtrelApp/pages/voxtrel");
  await expect(page.locator("#selCategory")).toContainText("Diskriminierung");
  return page;
}

test("a category in two languages reaches its user type alone, and keeps its German when another is ticked", async ({
  page,
  browser,
}) => {
  test.slow();
  await open(page, "category");
  await button(page, "Add Category").click();
  const add = page.locator("#new-category");
  await button(add, "Save").click();
  await dismiss(page, "Category name is mandatory.");
  await add.getByLabel("Category Name").fill("Night <work> 100%");
  await button(add, "Save").click();
  await dismiss(page, "Please select user Type.");
  await add.getByRole("combobox", { name: "User Type" }).click();
  await page.getByRole("option", { name: "Employee" }).click();
  await add.getByRole("heading").click();
  await add.getByLabel("German").fill("Nachtarbeit ~ spät");
  await button(add, "Save").click();
  await answer(page, "Do you want to add new category?");
  await expect(page.locator("#CategoryConfirm_Alert")).toContainText("Category saved successfully.");
  await expect(page.locator("#CategoryConfirm_Alert")).toBeHidden();

  const reporter = await reportScreenInGerman(browser, "reporter.k");
  await expect(reporter.locator("#selCategory")).toContainText("Nachtarbeit ~ spät");
  const manager = await reportScreenInGerman(browser, "manager.k");
  await expect(manager.locator("#selCategory")).not.toContainText("Nacht");

  await page.goto("/CVoxtrelApp/pages/administration");
  await search(page, "night <");
  await button(page, "Edit: Night <work> 100%").click();
  const edit = page.locator("#edit-category");
  await edit.getByText("User Type").click();
  await page.getByRole("option", { name: "Manager" }).click();
  await edit.getByRole("heading").click();
  await button(edit, "Save").click();
  await answer(page, "Do you want to edit category?");
  await dismiss(page, "Category updated successfully.");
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

test("a downloaded template is filled in and imported", async ({ page }) => {
  await open(page, "administration");
  await page.getByRole("tab", { name: "Location" }).click();
  await button(page, "Add Location").click();
  await page.getByLabel("Bulk Upload").check();
  await button(page, "Upload").click();
  await dismiss(page, "Please Upload a File.");
  await button(page, "Download Template").click();
  const saving = page.waitForEvent("download");
  await button(page, "Download Result").click();
  const download = await saving;
  expect(download.suggestedFilename()).toBe("Location.xlsx");
  await button(page.locator("#download-template"), "Close").click();

  const book = read(readFileSync(await download.path()));
  utils.sheet_add_aoa(book.Sheets.Data ?? {}, [["Pier 1"], ["Pier 2"], ["canteen"]], { origin: "A2" });
  const buffer = write(book, { type: "buffer" });
  await page
    .getByLabel("Import File")
    .setInputFiles({ name: "Location.xlsx", mimeType: "application/vnd.ms-excel", buffer });
  await button(page, "Upload").click();
  await answer(page, "Do you want to upload the selected file?");
  await dismiss(page, "File upload is in progress");
  await search(page, "pier");
  await expect(page.locator("#example_loc tbody tr")).toHaveText(["1Pier 1", "2Pier 2"]);
});

test("an upload on the incident page needs addresses, and leads on to the history", async ({ page }) => {
  await open(page, "manageIncidentReport");
  await button(page, "Add Category").click();
  await page.getByLabel("Bulk Upload").check();
  await page.getByLabel("Import File").setInputFiles("service/lookup-lists/workbooks/categories.xls");
  await button(page, "Upload").click();
  await dismiss(page, "Please enter a valid Email Id");
  await page
    .getByLabel("Please Enter Valid Email Id")
    .pressSequentially("a@example.org,b@example.org c@example.org");
  await button(page, "Remove: b@example.org").click();
  await button(page, "Upload").click();
  const sending = page.waitForRequest("**/categoryBulkUpload");
  await answer(page, "Do you want to upload the selected file?");
  expect((await sending).postDataJSON()).toMatchObject({ emailList: "a@example.org,c@example.org" });
  await expect(page.getByText("File upload is in progress")).toBeVisible({ timeout: 30_000 });
  await page.waitForURL("**/pages/bulkUpload");
});

test("an action is added, refused a second time, given its place and switched off", async ({ page }) => {
  await open(page, "reportactions");
  for (const result of ["Action saved successfully.", "Action name is already exist."]) {
    await button(page, "Add Action").click();
    await page.getByRole("textbox", { name: "New Report Action" }).fill("Mediation");
    await page.getByLabel("Is Closed").selectOption("Yes");
    await button(page, "Save").click();
    await answer(page, "Do you want to add new action?");
    await dismiss(page, result);
  }
  await expect(page.getByRole("textbox", { name: "New Report Action" })).toHaveValue("Mediation");
  await button(page, "Cancel").click();

  await button(page, "Manage Sequence").click();
  const box = page.getByRole("textbox", { name: "Mediation" });
  await box.fill("0x2");
  await page.keyboard.press("Shift+Tab");
  await dismiss(page, "Sequence number is already exist");
  await expect(box).toHaveValue("02");
  await box.fill("");
  await button(page, "Save").click();
  await answer(page, "Do you want to change Action's Sequence?");
  await dismiss(page, "Sequence updated successfully.");
  await button(page, "Deactivate: Mediation").click();
  await answer(page, "Do you want to deactivate action?");
  await dismiss(page, "Report action deactivated successfully");
  await expect(button(page, "Activate: Mediation")).toBeVisible();
  await expect(button(page, "Edit: Mediation")).toBeHidden();
  await button(page, "Manage Sequence").click();
  await expect(box).toHaveValue("7");
});

test("a resolution option is added, changed and switched off", async ({ page }) => {
  await open(page, "resolution-option-type");
  await button(page, "Save").click();
  await answer(page, "Please enter resolution option type.", "OK");
  await page.locator("#resolutionOptName").fill("On my way");
  await button(page, "Save").click();
  await answer(page, "Do you want to insert new resolution option On my way ?");
  const row = page.getByRole("row", { name: "On my way" });
  await expect(row).toContainText("Record the answer");
  await expect(page.locator("#resolutionOptName")).toHaveValue("");
  await button(row, "Edit: On my way").click();
  await page.locator("#resolutionAction").selectOption("Call back");
  await button(page, "Save").click();
  await answer(page, "Do you want to update resolution option On my way ?");
  await expect(row).toContainText("Call back");
  await button(row, "Active: On my way").click();
  await answer(page, "Do you want to deactivate resolution option On my way ?");
  await expect(row).toBeHidden();
  await page.locator("#isActiveResolutionOption").check();
  await expect(button(row, "Inactive: On my way")).toBeVisible();
});

test("a manager gets a note in place of the lists", async ({ page }) => {
  await signIn(page, "manager.k");
  await page.waitForURL(/pages\/(?!landing)/);
  await page.goto("/CVoxtrelApp/pages/administration");
  await expect(page.locator("#page")).toHaveText("You have no permission to access this page.");
});
