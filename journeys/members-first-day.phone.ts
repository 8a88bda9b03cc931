/*
 * Takes a new school through its first day in one run: the founder signs up, meets the invite
 * codes, adds a teacher by the form and imports 120 pupils from a workbook. The steps build on one
 * another, since the pupils name the teacher's address and the department chosen for her.
 * importPeople fills the template that the page itself offers, so it follows the page's own
 * headings. The import runs twice, to show what a second upload of the same people does.
 */
import { read as readBook, utils, write } from "@e965/xlsx";
import type { Page } from "@playwright/test";
import { enterMailedCode, signInWith, uniqueName } from "./credentials";
import { rowsOf } from "./members";
import { expect, test } from "./people";
import { answer, button, dismiss, downloaded, open, press } from "./screen";
import { chosenPassword, fillWizard } from "./sign-up";

type Cells = Record<string, string>;

/** Fills the template that the page offers, and uploads it. */
async function importPeople(page: Page, people: Cells[]) {
  await press(page, "Add User");
  await press(page, "Bulk User Import");
  await press(page, "Download Import Template");
  const template = await downloaded(page, () => press(page, "Download Result"));
  await page.locator("#download-template").getByLabel("Close").click();
  const book = readBook(template.bytes);
  const sheet = book.Sheets.Data ?? {};
  // The first row gives the headings, and each person's cells are looked up by them; a heading
  // without a cell becomes an empty string, so the columns stay aligned. The rows start at A2,
  // below the headings.
  const [headings = []] = utils.sheet_to_json<string[]>(sheet, { header: 1 });
  const rows = people.map((cells) => headings.map((heading) => cells[heading] ?? ""));
  utils.sheet_add_aoa(sheet, rows, { origin: "A2" });
  const buffer = write(book, { type: "buffer" });
  await page
    .getByLabel("Import File")
    .setInputFiles({ name: "Employee.xlsx", mimeType: "application/vnd.ms-excel", buffer });
  await press(page, "Upload");
  await answer(page, "Do you want to upload the selected file?");
}

test("a school that nobody has released gets its codes, a teacher and 120 pupils in on its first day", async ({
  page,
}) => {
  const school = uniqueName();
  const founder = `${school}@mail.test.org`;
  await page.goto("/CVoxtrelApp/onboarding?RegType=S");
  await fillWizard(page, "Mary", founder, school);
  await press(page, "CREATE ACCOUNT");
  await enterMailedCode(page, founder);
  await page.getByRole("link", { name: "Invite Codes" }).click();
  await signInWith(page, founder, chosenPassword);
  await page.waitForURL("**/manageInviteCode?first");
  await page.reload();
  await expect(rowsOf(page)).toHaveCount(3);

  await open(page, "poi");
  await press(page, "Add User");
  await press(page, "Save");
  await dismiss(page, "Please enter last name. Please select user Type. Please select Department.");
  const form = page.locator("#add-user");
  for (const [label, value] of Object.entries({ "First Name": "Nina", "Last Name": "Newton" }))
    await form.getByLabel(label).fill(value);
  await form.getByLabel("Email").fill(`nina.${school}@mail.example`);
  await form.getByLabel("User Type").selectOption("Team Lead");
  await expect(form.getByLabel("Login Type").locator("option:checked")).toHaveText("Team Lead");
  await expect(form.getByText("Mary Müller").first()).toBeVisible();
  await form.getByLabel("Department").selectOption({ index: 1 });
  const department = await form.getByLabel("Department").locator("option:checked").innerText();
  await press(page, "Save");
  await answer(page, "Do you want to add new user?");
  await dismiss(page, "User saved successfully");

  const pupils = Array.from({ length: 120 }, (_, i) => ({
    "First Name": "Pia",
    "Last Name": "Pupil",
    "User Type": i === 119 ? "Team Lead" : "Employee",
    Department: department,
    Email: `pupil${i}.${school}@mail.example`,
    "Cell Phone": i === 0 ? "n/a" : "",
    "Report to emailId": `nina.${school}@mail.example`,
  }));
  // Width and height are swapped to make the screen low: the message must show its first line
  // while OK lies below the edge. The size is put back before the dialog is dismissed.
  const upright = page.viewportSize() ?? { width: 0, height: 0 };
  await page.setViewportSize({ width: upright.height, height: upright.width });
  // The faulty row comes after 120 pupils that fill rows 2 to 121, so it is row 122. The first
  // pupil's phone number "n/a" is only left out, and the pupil still counts: founder, teacher and
  // 120 pupils make 122.
  await importPeople(page, [...pupils, { ...pupils[0], Email: "pupil", "Last Name": "" }]);
  const result = page.locator(".message-dialog");
  await expect(result.getByText("File uploaded successfully.")).toBeInViewport();
  await expect(button(result, "OK")).not.toBeInViewport();
  await page.setViewportSize(upright);
  await expect(result).toContainText(/Row 122: .*last name.*Email is no valid address/);
  await expect(result).toContainText("Row 2: Left out, as not valid here: Cell Phone");
  await expect(result).not.toContainText("Reads the reports");
  await expect(result).toContainText(/The others go out by themselves, the last ones on \w+ \d+, \d{4}/);
  await dismiss(page, "File uploaded successfully.");
  await expect(page.getByText("of 122")).toBeVisible();

  await page.reload();
  // The same addresses again add nobody, so the total stays at 122.
  await importPeople(page, pupils);
  await expect(result).toContainText("File uploaded successfully.");
  await expect(result).not.toContainText("by themselves");
  await dismiss(page, "File uploaded successfully.");
  await expect(page.getByText("of 122")).toBeVisible();
});
