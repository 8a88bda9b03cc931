/*
 * Adds and renames a department by touch, with the answer for its labels arriving only after the
 * rename.
 */
import { holdBack } from "./interference";
import { expect, openAs, test } from "./people";

test("a department is added and renamed on a phone", async ({ page }) => {
  const tap = (name: string) => page.getByRole("button", { name, exact: true }).tap();
  // Waits until the message has gone, so that it cannot cover what is tapped next.
  const save = async (name: string, result: string) => {
    await page.getByRole("textbox", { name: "Department Name" }).fill(name);
    await tap("Save");
    await tap("Yes");
    await expect(page.locator("#ReportActionConfirm_Alert")).toContainText(result);
    await expect(page.locator("#ReportActionConfirm_Alert")).toBeHidden();
  };
  await openAs(page, "admin.k", "administration");
  await page.getByRole("tab", { name: "Department" }).tap();
  await tap("Add Department");
  await save(" Field  service ", "Department saved successfully.");
  await page.getByRole("searchbox").fill("field");
  // The form has to refuse an empty name and save a new one without waiting for the labels.
  const labelsArrive = await holdBack(page, "loadDepartmentClientLabelById");
  await tap("Edit: Field service");
  await page.getByRole("textbox", { name: "Department Name" }).fill(" ");
  await tap("Save");
  await expect(page.locator("#Error_Alert")).toContainText("Department name is mandatory.");
  await tap("OK");
  await save("Field & workshop", "Department updated successfully.");
  // The late answer must not disturb the saved name, and the button has to fit on the narrow
  // screen completely.
  labelsArrive();
  await expect(page.getByRole("button", { name: "Deactivate: Field & workshop" })).toBeInViewport({
    ratio: 1,
  });
});
