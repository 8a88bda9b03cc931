/*
 * Takes the import template from the page, adds one person, uploads it for the background import
 * and follows it in the history, in the list of imported people and in the downloads. The workbook
 * is filled in memory and handed to the file input as a buffer. The upload goes ahead only after
 * an address for the outcome is entered and the question is answered.
 */
import { read as readBook, utils, write } from "@e965/xlsx";
import { uniqueName } from "./credentials";
import { rowsOf, signInAsFounder } from "./members";
import { expect, test } from "./people";
import { answer, dismiss, downloaded, press } from "./screen";

test("a filled-in template goes in by the background import, and the history follows it", async ({
  page,
  request,
}) => {
  await signInAsFounder(page, request);
  await page.goto("/CVoxtrelApp/pages/bulkUpload");
  await expect(page.getByText("No data available in table")).toBeVisible();
  await press(page, "Import File");
  await press(page, "Download Import Template(s)");
  const template = await downloaded(page, () => press(page, "Download Result"));
  const book = readBook(template.bytes);
  await page.locator("#download-template").getByLabel("Close").click();
  // The cells go in by position, from A2 under the headings, so blanks hold the places of columns
  // that stay empty.
  const row = ["", "Tom", "", "Template", "M", "Employee", "Logistics", "", `${uniqueName()}@mail.example`];
  utils.sheet_add_aoa(book.Sheets.Data ?? {}, [row], { origin: "A2" });
  const file = {
    name: "Employee_Data.xlsx",
    mimeType: "application/vnd.ms-excel",
    buffer: write(book, { type: "buffer" }),
  };
  await page.locator("#bulkfileInput").setInputFiles(file);
  await press(page, "Upload");
  await dismiss(page, "Please enter a valid Email Id");
  await page.getByLabel("Please Enter Valid Email Id").fill("outcome@mail.example");
  await press(page, "Upload");
  // Escape closes the question without an upload, so Upload has to be pressed again.
  await page.locator("#confirmModel").press("Escape");
  await press(page, "Upload");
  await answer(page, "Do you want to upload the selected file?");
  await expect(page.getByText("File upload is in progress")).toBeVisible();
  await press(page, "Details: Employee_Data.xlsx");
  await expect(page.locator("tbody dl")).toContainText(/ sTotal Records Inserted1/);
  await page.goto("/CVoxtrelApp/pages/displaySuccessUserImportDetails");
  await expect(rowsOf(page)).toContainText(["Template"]);

  await page.goto("/CVoxtrelApp/pages/clientfiledownload");
  const report = await downloaded(page, () => press(page, "Download Cash Report Treasury."));
  expect(readBook(report.bytes).SheetNames).toEqual(["Cash Report"]);
});
