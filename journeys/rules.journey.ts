/*
 * Journeys through the administration of rules, custom models and chat words, with the browser
 * driven as a person would use it. Each signs in for itself and goes on from what its own earlier
 * steps have saved, so the order of steps inside a journey matters. Most steps press a control,
 * answer the question that follows and dismiss the message with its expected words. The later
 * journeys also hold back or refuse a request, or change a file on disk, to see that typed text,
 * searches and choices survive or are asked for again.
 */
import { utimesSync, writeFileSync } from "node:fs";
import type { Locator, Page } from "@playwright/test";
import { holdBack, refusal, refuseOnce } from "./interference";
import { expect, openAs, signIn, test } from "./people";
import { answer, button, dismiss, downloaded, open, press } from "./screen";

/**
 * The exact name matters: in a rule's row, "Field Name" would otherwise match "Target Field Name"
 * as well, and Playwright refuses to act on two elements.
 */
const choose = (within: Page | Locator, name: string, label: string) =>
  within.getByRole("combobox", { name, exact: true }).selectOption({ label });

async function chooseFile(page: Page, field: Locator, name: string) {
  // The wait starts before the click, or the chooser could open unnoticed. The content is the same
  // for each file, so only the names tell them apart.
  const [chooser] = await Promise.all([page.waitForEvent("filechooser"), field.click()]);
  await chooser.setFiles({ name, mimeType: "text/plain", buffer: Buffer.from("1,2") });
}

test("an administrator builds a rule, reads its statistics and finds the same people in its file", async ({
  page,
}) => {
  await openAs(page, "admin", "rule-group");
  await expect(button(page, "Edit Rule Group: Billing")).toBeVisible();
  await press(page, "Add New Group");
  // Differs from the existing Billing only in case and outer spaces, and still counts as the same
  // name. The space after "Journeys" below is likewise gone from the question.
  await page.locator("#ruleGroupName").fill(" billing ");
  await press(page, "Save");
  await dismiss(page, "Rule Name already exists");
  await page.locator("#ruleGroupName").fill("Journeys ");
  await press(page, "Save");
  await answer(page, "Do you want to add new Role Group 'Journeys'");
  await dismiss(page, "New Role Group 'Journeys' is added successfully.");
  await expect(page.locator("#ruleGroupName")).toHaveValue("");
  await press(page, "Edit Rule Group: Journeys");
  // Renames the group and then back, without opening it again in between, so it must stay in
  // editing after a save. It ends as Journeys, the name that the rule chooses below.
  for (const name of ["Trips", "Journeys"]) {
    await page.locator("#ruleGroupName").fill(name);
    await press(page, "Save");
    await answer(page, `Do you want to update the selected Role Group '${name}'`);
    await dismiss(page, `Role Group '${name}' is updated successfully.`);
    await expect(button(page, `Edit Rule Group: ${name}`)).toBeVisible();
  }

  await page.goto("/CVoxtrelApp/pages/rule");
  await press(page, "Add New Rule");
  await press(page, "View Result");
  await dismiss(page, "Please save the rule first.");
  // Markup and quotes in the name must come back as plain text. The button that opens the rule
  // again is later found by exactly these characters.
  await page.getByLabel("Rule Name").fill('Ohio <b>"big"</b> payers');
  await choose(page, "Rule group", "Journeys");
  await choose(page, "Data Source", "Customers");
  await choose(page, "Target Source", "Payments");
  await press(page, "Save");
  await dismiss(page, "Please , select field name .");
  // Looked up anew at each use, by the current number. Once row 2 is deleted, the former row 3
  // answers to row(2), and the message about "much" names row 2 too.
  const row = (n: number) => page.getByRole("group", { name: `Row ${n}`, exact: true });
  await expect(row(1).getByRole("combobox").first()).toBeFocused();
  await choose(row(1), "Field Name", "State");
  await choose(row(1), "Criteria Operator", "=");
  // Typed in small letters, while the exported rows are expected to hold OH.
  await row(1).getByLabel("Criteria Value").fill("oh");
  await press(row(1), "Add");
  await press(row(1), "Add");
  await choose(row(3), "Field Name", "Current Bill");
  await choose(row(3), "Criteria Operator", ">");
  await choose(row(3), "Target Field Name", "Payment Amount");
  await row(3).getByLabel("Criteria Value").fill("much");
  await press(row(2), "Delete");
  await press(page, "Save");
  await dismiss(page, "Row 2: Payment Amount needs a number.");
  await row(2).getByLabel("Criteria Value").fill("150");
  await press(page, "Save");
  await dismiss(page, "Rule save successfully.");

  await press(page, "View Result");
  const summary = page.locator("#exportSummary");
  const count = Number(await summary.locator("#totalRecords").textContent());
  // The form is as it was saved, so there is no such notice. Further down, a changed weight that
  // is not yet saved brings it up.
  await expect(summary).not.toContainText("last saved");
  await press(summary, "3");
  const bill = await summary.getByRole("row", { name: "Current Bill" }).getByRole("cell").allTextContents();
  const download = await downloaded(page, () => press(summary, "Export"));
  expect(download.name).toBe("RuleData.csv");
  // Trimming keeps the last line break from counting as a record. Cells are split at every comma,
  // so this holds only while no exported value contains one.
  const [head = [], ...lines] = download.bytes
    .toString()
    .trim()
    .split("\n")
    .map((line) => line.split(","));
  // A heading that is not in the file gives undefined for each line, which the comparisons below
  // do not accept.
  const column = (name: string) => lines.map((cells) => cells[head.indexOf(name)]);
  const bills = column("Current Bill").map(Number);
  expect(lines).toHaveLength(count);
  // Comparing sets fails on any other state, and also on a file without records.
  expect(new Set(column("State"))).toEqual(new Set(["OH"]));
  // The second and third cells of the statistics must be the smallest and largest bill, worked out
  // here from the file.
  expect(bill.slice(1, 3).map(Number)).toEqual([Math.min(...bills), Math.max(...bills)]);
  expect(Math.min(...bills)).toBeGreaterThan(125);

  await press(page, "Back");
  await press(page, "Search rule");
  await page.getByRole("searchbox", { name: "Rule Group" }).fill("JOURN");
  await press(page, "Search");
  await press(page, 'Edit Rule: Ohio <b>"big"</b> payers');
  // The condition saved as row 2 comes back in that place with its target field.
  await expect(row(2).getByLabel("Target Field Name")).toHaveValue("401");
  // JavaScript writes this number as 4e-7 by itself. After saving and loading, the field must
  // still show the plain decimals.
  await page.getByLabel("Weight").fill("0.0000004");
  await press(page, "View Result");
  await expect(summary).toContainText("last saved");
  await press(summary, "Cancel");
  await press(page, "Save");
  await dismiss(page, "Rule save successfully.");
  // The load is awaited from before the press. Otherwise the old page's field, which holds the
  // same text, could satisfy the check.
  await Promise.all([page.waitForEvent("load"), press(page, "New")]);
  await expect(page.getByLabel("Weight")).toHaveValue("0.0000004");
});

test("a model is registered, gets a test file, is assigned and switched off", async ({ page }) => {
  await openAs(page, "admin.k", "custom-model");
  await choose(page, "Manager", "ORVIX");
  await choose(page, "Language", "PHP");
  await page.getByRole("textbox", { name: "Model Name" }).fill("Shift risk");
  // Refused for want of a file, but the form keeps its choices: only the file and the description
  // are added before the next try.
  await press(page, "Save");
  await dismiss(page, "Please Select model file.");
  await chooseFile(page, page.locator("[data-path=modelFile]"), "shift.php");
  await page.getByLabel("Model Description").fill("Scores night shifts");
  await press(page, "Save");
  await dismiss(page, "Record has been saved successfull");
  await expect(page.getByRole("row", { name: "Shift risk" })).toContainText("shift.php");
  // An emptied form is compared with the model that it changes, and so asks nothing.
  await press(page, "Cancel");
  await choose(page, "Manager", "ORVIX");
  await choose(page, "Language", "R");
  await page.getByRole("textbox", { name: "Model Name" }).fill("Shift risk");
  await chooseFile(page, page.locator("[data-path=modelFile]"), "shift.r");
  await page.getByLabel("Model Description").fill("Scores night shifts");
  await press(page, "Save");
  await dismiss(page, "Record has been saved successfull");
  // The locator must match a single row, so this also shows that saving the same name with another
  // language and file left no second Shift risk in the list.
  await expect(page.getByRole("row", { name: "Shift risk" })).toContainText("shift.r");
  await press(page, "Download Result: Shift risk");
  // The test file has a field of its own, apart from the modelFile one used above.
  await chooseFile(page, page.locator("[data-path=file]"), "sample.csv");
  await page.getByLabel("Email").fill("oskar@kestrin.example");
  await press(page, "Process");
  await dismiss(page, "The test file sample.csv is stored.");

  await page.goto("/CVoxtrelApp/pages/custommodelassignment");
  await choose(page, "Client", "KESTRIN Services Ltd");
  await choose(page, "Project", "KESTRIN Night Shift");
  await choose(page, "Model", "Shift risk");
  await expect(page.getByText("Scores night shifts")).toBeVisible();
  await press(page, "Assign");
  await dismiss(page, "Model assigned successfully.");
  await press(page, "Active: 'Shift risk' in 'KESTRIN Night Shift'");
  await answer(page, "Do you want to deactivate");
  // A deactivated assignment leaves the list but is not lost: ticking the box for inactive ones
  // brings it back.
  await expect(page.getByRole("row", { name: "Shift risk" })).toBeHidden();
  await page.getByLabel("Show Inactive Custom Model").check();
  await expect(page.getByRole("row", { name: "Shift risk" })).toBeVisible();
});

test("chat words are imported from the template, added to by hand and shown", async ({ page }) => {
  await openAs(page, "admin.k", "subject-action");
  await press(page, "Import Files");
  const template = await downloaded(page, () => press(page, "Download Template"));
  // The template goes back unchanged, so it must itself be a valid import, with one category that
  // is new here.
  await page.locator("#fileInput").setInputFiles(template.path);
  await press(page, "Upload");
  await answer(page, "Do you want to upload file?");
  await dismiss(page, "Added: categories 1");
  await page.keyboard.press("Escape");

  await press(page, "Add New Category");
  await page.locator("#categoryName").fill("Returns");
  await press(page, "Save");
  await answer(page, "Do you want to insert new category Returns ?");
  await expect(button(page, "Edit: Returns")).toBeVisible();
  await press(page, "Subject: Delivery");
  // Opens another category for editing while Delivery's subjects are shown. The questions below
  // must still name Delivery as the one that gets them.
  await press(page, "Edit: Returns");
  // Twice, so that the form must also work right after a subject was added.
  for (const name of ["Courier", "Address"]) {
    await press(page, "Add New Subject");
    await page.locator("#txtSubjectActionName").fill(name);
    await press(page, "Add");
    await answer(page, "Do you want to add new action to Delivery ?");
    await expect(button(page, `Edit Subject: ${name}`)).toBeVisible();
  }
  await press(page, "View and Add Synonyms: Parcel");
  await press(page, "Active: shipment");
  await answer(page, "Do you want to deactivate Synonym shipment");
  await expect(button(page, "Inactive: shipment")).toBeVisible();
  await press(page, "Add New Synonyms");
  await page.locator("#txtSynonyms").fill("box");
  // Set up before the press, so that the first save is the one refused. The word must then still
  // be in its field, and the second save, with the same question, closes the dialog.
  await refuseOnce(page, "saveOrUpdateSynonyms");
  // Looked for inside the dialog, since the page has a Save for categories too.
  await press(page.locator("#maximiseModal"), "Save");
  await answer(page, "Do you want to add new Synonyms to box ?");
  await dismiss(page, refusal);
  await expect(page.locator("#txtSynonyms")).toHaveValue("box");
  await press(page.locator("#maximiseModal"), "Save");
  await answer(page, "Do you want to add new Synonyms to box ?");
  await expect(page.locator("#maximiseModal")).toHaveCount(0);

  await press(page, "AIML Editor: Delivery");
  // The two words stand side by side, so the synonym shipment, switched off above, is not listed
  // between them.
  await expect(page.getByRole("row", { name: "Parcel" })).toContainText("package, box");
});

test("a list that arrives late keeps what was typed or searched for meanwhile", async ({ page }) => {
  await signIn(page, "admin");
  // Must come after signing in and before the page opens, or the request for the list would
  // already be gone. That is why this journey does not use openAs.
  const releaseCategories = await holdBack(page, "loadCategories");
  await open(page, "subject-action");
  await page.locator("#categoryName").fill("Refunds");
  releaseCategories();
  // Waits until the late list is in place. Saving earlier would not show whether its arrival had
  // emptied the field.
  await expect(page.locator("#divGridData [aria-busy=true]")).toHaveCount(0);
  await press(page, "Save");
  await answer(page, "Do you want to insert new category Refunds ?");
  await expect(button(page, "Edit: Refunds")).toBeVisible();

  const releaseModels = await holdBack(page, "loadManagers");
  await open(page, "custom-model");
  await press(page, "Search Custom Model");
  // The search is entered while the models are still on their way, so it has to be applied to the
  // list when that arrives.
  await page.getByRole("searchbox", { name: "Model Name" }).fill("no such model");
  await page.keyboard.press("Enter");
  releaseModels();
  await expect(page.getByText("No Record(s) Found")).toBeVisible();

  // The list also loads again after a refusal.
  await press(page, "Search Custom Model");
  await page.getByRole("searchbox", { name: "Model Name" }).fill("churn");
  await page.keyboard.press("Enter");
  await refuseOnce(page, "activeDeactive", 203);
  // Started before the press and awaited after the answer, so a quick reload is not missed. The
  // search for "churn" must outlive that reload.
  const reloaded = page.waitForResponse("**/loadManagers");
  await press(page, "Active: Churn forecast");
  await answer(page, "Do you want to deactivate");
  await reloaded;
  await dismiss(page, "Record isnot activated");
  await expect(page.getByText("Model Name: churn")).toBeVisible();
});

test.describe("a workbook that is edited after it was chosen", () => {
  // The failed read of the changed file shows up in the console, which would otherwise fail the
  // journey at its end. Only this group expects it.
  test.use({ expectedErrors: [/NotReadableError/] });

  test("is asked for again, and then read", async ({ page }) => {
    const path = test.info().outputPath("words.xls");
    // The same steps for all three uploads; only the closing message differs.
    const upload = async (outcome: string) => {
      await press(page, "Upload");
      await answer(page, "Do you want to upload file?");
      await dismiss(page, outcome);
    };
    await openAs(page, "admin", "subject-action");
    await press(page, "Import Files");
    writeFileSync(path, "no workbook yet");
    // Sets the file's time to 1000 seconds after the start of 1970. The next write is then certain
    // to give it another time, by which the browser notices the change, however quickly it
    // follows.
    utimesSync(path, 1000, 1000);
    await page.locator("#fileInput").setInputFiles(path);
    await upload("The file is not a workbook");
    // Now a proper workbook, but the field still holds the choice made before the change, so the
    // upload cannot read it.
    writeFileSync(path, (await downloaded(page, () => press(page, "Download Template"))).bytes);
    await upload("Please choose it again.");
    // Choosing the same path again gives the browser a fresh hold on the file, and the new content
    // is read.
    await page.locator("#fileInput").setInputFiles(path);
    await upload("Added: categories 1");
  });
});
