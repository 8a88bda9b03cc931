import { readFileSync } from "node:fs";
import type { Locator, Page } from "@playwright/test";
import { expect, signIn, test } from "./people";

async function open(page: Page, name: string, login = "admin") {
  test.slow();
  await signIn(page, login);
  await page.waitForURL(/pages\/(?!landing)/);
  await page.goto(`/CVoxtrelApp/pages/${name}`);
}
const button = (within: Page | Locator, name: string) => within.getByRole("button", { name, exact: true });
const choose = (within: Page | Locator, name: string, label: string) =>
  within.getByRole("combobox", { name, exact: true }).selectOption({ label });
const answer = (page: Page, message: string, choice = "OK") =>
  button(page.locator(".message-dialog", { hasText: message }), choice).click();

async function chooseFile(page: Page, field: Locator, name: string) {
  const [chooser] = await Promise.all([page.waitForEvent("filechooser"), field.click()]);
  await chooser.setFiles({ name, mimeType: "text/plain", buffer: Buffer.from("1,2") });
}

test("an administrator builds a rule, reads its statistics and finds the same people in its file", async ({
  page,
}) => {
  await open(page, "rule-group");
  await button(page, "Add New Group").click();
  await page.locator("#ruleGroupName").fill(" billing ");
  await button(page, "Save").click();
  await answer(page, "Rule Name already exists");
  await page.locator("#ruleGroupName").fill("Journeys ");
  await button(page, "Save").click();
  await answer(page, "Do you want to add new Role Group 'Journeys'", "Yes");
  await answer(page, "New Role Group 'Journeys' is added successfully.");

  await page.goto("/CVoxtrelApp/pages/rule");
  await button(page, "Add New Rule").click();
  await button(page, "View Result").click();
  await answer(page, "Please save the rule first.");
  await page.getByLabel("Rule Name").fill('Ohio <b>"big"</b> payers');
  await choose(page, "Rule group", "Journeys");
  await choose(page, "Data Source", "Customers");
  await choose(page, "Target Source", "Payments");
  await button(page, "Save").click();
  await answer(page, "Please , select field name .");
  const row = (n: number) => page.getByRole("group", { name: `Row ${n}`, exact: true });
  await expect(row(1).getByRole("combobox").first()).toBeFocused();
  await choose(row(1), "Field Name", "State");
  await choose(row(1), "Criteria Operator", "=");
  await row(1).getByLabel("Criteria Value").fill("oh");
  await button(row(1), "Add").click();
  await button(row(1), "Add").click();
  await choose(row(3), "Field Name", "Current Bill");
  await choose(row(3), "Criteria Operator", ">");
  await choose(row(3), "Target Field Name", "Payment Amount");
  await row(3).getByLabel("Criteria Value").fill("much");
  await button(row(2), "Delete").click();
  await button(page, "Save").click();
  await answer(page, "Row 2: Payment Amount needs a number.");
  await row(2).getByLabel("Criteria Value").fill("150");
  await button(page, "Save").click();
  await answer(page, "Rule save successfully.");

  await button(page, "View Result").click();
  const summary = page.locator("#exportSummary");
  const count = Number(await summary.locator("#totalRecords").textContent());
  await expect(summary).not.toContainText("last saved");
  await button(summary, "3").click();
  const bill = await summary.getByRole("row", { name: "Current Bill" }).getByRole("cell").allTextContents();
  const [download] = await Promise.all([page.waitForEvent("download"), button(summary, "Export").click()]);
  expect(download.suggestedFilename()).toBe("RuleData.csv");
  const [head = [], ...lines] = readFileSync(await download.path(), "utf8")
    .trim()
    .split("\n")
    .map((line) => line.split(","));
  const column = (name: string) => lines.map((cells) => cells[head.indexOf(name)]);
  const bills = column("Current Bill").map(Number);
  expect(lines).toHaveLength(count);
  expect(new Set(column("State"))).toEqual(new Set(["OH"]));
  expect(bill.slice(1, 3).map(Number)).toEqual([Math.min(...bills), Math.max(...bills)]);
  expect(Math.min(...bills)).toBeGreaterThan(125);

  await button(page, "Back").click();
  await button(page, "Search rule").click();
  await page.getByRole("searchbox", { name: "Rule Group" }).fill("JOURN");
  await button(page, "Search").click();
  await button(page, 'Edit Rule: Ohio <b>"big"</b> payers').click();
  await expect(row(2).getByLabel("Target Field Name")).toHaveValue("401");
  await page.getByLabel("Weight").fill("4");
  await button(page, "Save").click();
  await answer(page, "Rule save successfully.");
  await Promise.all([page.waitForEvent("load"), button(page, "New").click()]);
  await expect(page.getByLabel("Weight")).toHaveValue("4");
});

test("a model is registered, gets a test file, is assigned and switched off", async ({ page }) => {
  await open(page, "custom-model", "admin.k");
  await choose(page, "Manager", "ORVIX");
  await choose(page, "Language", "PHP");
  await page.getByRole("textbox", { name: "Model Name" }).fill("Shift risk");
  await button(page, "Save").click();
  await answer(page, "Please Select model file.");
  await chooseFile(page, page.locator("[data-path=modelFile]"), "shift.php");
  await page.getByLabel("Model Description").fill("Scores night shifts");
  await button(page, "Save").click();
  await answer(page, "Record has been saved successfull");
  await expect(page.getByRole("row", { name: "Shift risk" })).toContainText("shift.php");
  await button(page, "Download Result: Shift risk").click();
  await chooseFile(page, page.locator("[data-path=file]"), "sample.csv");
  await page.getByLabel("Email").fill("oskar@kestrin.example");
  await button(page, "Process").click();
  await answer(page, "The test file sample.csv is stored.");

  await page.goto("/CVoxtrelApp/pages/custommodelassignment");
  await choose(page, "Client", "KESTRIN Services Ltd");
  await choose(page, "Project", "KESTRIN Night Shift");
  await choose(page, "Model", "Shift risk");
  await expect(page.getByText("Scores night shifts")).toBeVisible();
  await button(page, "Assign").click();
  await answer(page, "Model assigned successfully.");
  await button(page, "Active: 'Shift risk' in 'KESTRIN Night Shift'").click();
  await answer(page, "Do you want to deactivate", "Yes");
  await expect(page.getByRole("row", { name: "Shift risk" })).toBeHidden();
  await page.getByLabel("Show Inactive Custom Model").check();
  await expect(page.getByRole("row", { name: "Shift risk" })).toBeVisible();
});

test("chat words are imported from the template, added to by hand and shown", async ({ page }) => {
  await open(page, "subject-action", "admin.k");
  await button(page, "Import Files").click();
  const [template] = await Promise.all([
    page.waitForEvent("download"),
    button(page, "Download Template").click(),
  ]);
  await page.locator("#fileInput").setInputFiles(await template.path());
  await button(page, "Upload").click();
  await answer(page, "Do you want to upload file?", "Yes");
  await answer(page, "Added: categories 1");
  await page.keyboard.press("Escape");

  await button(page, "Add New Category").click();
  await page.locator("#categoryName").fill("Returns");
  await button(page, "Save").click();
  await answer(page, "Do you want to insert new category Returns ?", "Yes");
  await expect(button(page, "Edit: Returns")).toBeVisible();
  await button(page, "Subject: Delivery").click();
  for (const name of ["Courier", "Address"]) {
    await button(page, "Add New Subject").click();
    await page.locator("#txtSubjectActionName").fill(name);
    await button(page, "Add").click();
    await answer(page, "Do you want to add new action to Delivery ?", "Yes");
    await expect(button(page, `Edit Subject: ${name}`)).toBeVisible();
  }
  await button(page, "View and Add Synonyms: Parcel").click();
  await button(page, "Active: shipment").click();
  await answer(page, "Do you want to deactivate Synonym shipment", "Yes");
  await expect(button(page, "Inactive: shipment")).toBeVisible();
  await button(page, "Add New Synonyms").click();
  await page.locator("#txtSynonyms").fill("box");
  await button(page.locator("#maximiseModal"), "Save").click();
  await answer(page, "Do you want to add new Synonyms to box ?", "Yes");
  await expect(page.locator("#maximiseModal")).toHaveCount(0);

  await button(page, "AIML Editor: Delivery").click();
  await expect(page.getByRole("row", { name: "Parcel" })).toContainText("package, box");
});
