import type { Page } from "@playwright/test";
import { openCase, reporter, tab } from "./cases";
import { expect, signIn, test } from "./people";

async function addResponse(page: Page, action: string, comment: string) {
  await page.getByRole("button", { name: "Add Responses" }).click();
  await page.getByLabel("Action").selectOption({ label: action });
  await page.getByLabel("Additional Comments").fill(comment);
  await page.getByRole("button", { name: "Save" }).click();
}

test("a concern is asked about, answered, closed, reopened and closed again", async ({ page, browser }) => {
  const mara = await reporter(browser);
  const id = await mara.report("The fire door on the second floor is locked.\nIt has been so for days.");
  await signIn(page, "manager");
  await page.getByLabel("Main menu").getByRole("link", { name: "Inbox" }).click();

  await openCase(page, "New", id);
  await expect(page.getByText("The fire door on the second floor is locked.")).toBeVisible();
  await page.getByRole("button", { name: "Request more info" }).click();
  await page.getByRole("button", { name: "Send" }).click();
  await expect(page.getByText("Please enter request.")).toBeVisible();
  await page.getByRole("button", { name: "OK" }).click();
  await page.locator("#requestdetails").fill("Which staircase is it?");
  await page.getByRole("button", { name: "Send" }).click();
  await expect(page.getByText(/^YOU, /)).toBeVisible();

  expect(await mara.read(id)).toContain("Which staircase is it?");
  await mara.answer(id, "The one beside the lift.");
  await page.getByRole("button", { name: "back" }).click();
  await openCase(page, "New", id);
  await expect(page.getByText("The one beside the lift.")).toBeVisible();

  await addResponse(page, "Investigation started", "The caretaker is looking for the key.");
  await expect(page.getByText(`#${id} → Pending`)).toBeVisible();
  await expect(tab(page, "New")).toHaveAttribute("aria-selected", "true");
  await expect(page.locator(`#STUD${id}`)).toHaveCount(0);

  await openCase(page, "Pending", id);
  await expect(page.getByText("The caretaker is looking for the key.")).toBeVisible();
  await page.getByRole("button", { name: "Edit Responses" }).click();
  await page.getByLabel("Additional Comments").fill("The key is found.");
  await page.getByRole("button", { name: "Update" }).click();
  await expect(page.getByText(/last edited on .* By Helen Brandt/)).toBeVisible();
  await addResponse(page, "Resolved", "The door is open.");

  await openCase(page, "Closed", id);
  await expect(page.getByText("The case is closed")).toHaveCount(1);
  await page.getByRole("button", { name: "Edit Responses" }).first().click();
  await page.getByRole("button", { name: "Yes" }).click();
  await expect(page.getByText(`#${id} → Pending`)).toBeVisible();

  await openCase(page, "Pending", id);
  await page.getByRole("button", { name: "Edit Responses: Resolved" }).click();
  await page.getByRole("button", { name: "Delete Response" }).click();
  await page.getByRole("button", { name: "Yes" }).click();
  await expect(page.getByText("Action deleted successfully.")).toBeVisible();
  await expect(page.getByText("The door is open.")).toHaveCount(0);
  await addResponse(page, "No action needed", "");
  await openCase(page, "Closed", id);
});
