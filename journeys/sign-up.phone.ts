/*
 * Takes two people through registration and into one conversation: a founder who names a new
 * organisation, and a second person who joins by the link that the founder's page shares. Either
 * of them passes through signUpAndIn, which goes from the filled wizard over the mailed code to a
 * signed-in page. The two pages then stay open side by side, and a step on one needs what the
 * other has just stored: a report goes from the member to the founder's inbox, and a question
 * comes back. The last checks look for the organisation's name and the single report on further
 * pages.
 */
import type { Page } from "@playwright/test";
import { tab } from "./cases";
import { enterMailedCode, signInWith, uniqueName } from "./credentials";
import { expect, openUserMenu, test } from "./people";
import { goBack, press } from "./screen";
import { chosenPassword, fill, fillWizard, passwords } from "./sign-up";

/**
 * Expects the sign-up form to be open already. Without a company the field is left alone, as for a
 * member whose link has filled it.
 */
async function signUpAndIn(page: Page, firstName: string, company?: string) {
  const address = `${uniqueName()}@mail.test.org`;
  await fillWizard(page, firstName, address, company);
  await press(page, "CREATE ACCOUNT");
  await expect(page.locator("#otpemail")).toHaveText(address);
  // A phone reloads the page while its owner reads the mail. Only the password is asked for again.
  await page.reload();
  await enterMailedCode(page, address);
  await expect(page.getByRole("alert")).toHaveText("Please enter password");
  // The address survives the reload, so something was kept; searching the history entry as one
  // JSON text finds the password at whatever depth it might lie.
  expect(JSON.stringify(await page.evaluate(() => history.state))).not.toContain(chosenPassword);
  await fill(page, passwords);
  await press(page, "CREATE ACCOUNT");
  await expect(page.getByText("Thank you for registering with Quorvane")).toBeVisible();
  await expect(page.getByText("You will find the answers")).toHaveCount(company ? 0 : 1);
  await goBack(page);
  await press(page, "Login");
  await page.waitForURL("**/index");
  // Going back from the entry page must show an emptied form, and going forward returns to where
  // the sign-in can start.
  await goBack(page);
  await expect(page.locator("#txtFirstName")).toHaveValue("");
  await page.goForward();
  await signInWith(page, address, chosenPassword);
  await page.waitForURL(/pages\/(?!landing)/);
}

test("a stranger founds an organisation, and answers somebody who joined by its link", async ({
  page,
  browser,
}) => {
  // The apostrophe, ampersand, percent sign and spaces would each break a link that did not escape
  // them.
  const company = `St Mary's R&D 5% ${uniqueName()}`;
  await page.goto("/CVoxtrelApp/index");
  await page.getByRole("link", { name: "Sign Up" }).click();
  await page.getByRole("link", { name: "I have an invite code" }).click();
  await expect(page.locator("#txtInviteCode")).toBeVisible();
  await goBack(page);
  await signUpAndIn(page, "Nora", company);
  await openUserMenu(page);
  await page.locator("#share-company").click();
  const link = await page.locator("#txtshareurl").inputValue();
  // encodeURIComponent leaves an apostrophe as it is, so %27 shows that the link is escaped
  // further than that.
  expect(link).toContain("St%20Mary%27s");

  // A page made by the browser itself has its own context, so the member does not share the
  // founder's cookies.
  const member = await browser.newPage();
  await member.goto(link);
  await expect(member.locator("#txtCompanyName")).toHaveValue(company);
  await expect(member.locator("#txtCompanyName")).not.toBeEditable();
  await signUpAndIn(member, "Ravi");
  await member.locator("#selCategory").selectOption("Idea for improvement");
  await member.locator("#selIncidentLocationId").selectOption("Car park");
  await member.locator("#commentText").fill("The car park needs lights.");
  await member.locator("#saveDetails").click();
  await expect(member.locator("#lblMsgSendErrorSuccess")).toContainText("Thank you");

  await page.goto("/CVoxtrelApp/pages/inbox");
  await expect(tab(page, "New")).toContainText("1");
  await page.locator(".inbox-open").click();
  await page.getByRole("button", { name: "Request more info" }).click();
  await page.locator("#requestdetails").fill("At which gate?");
  await page.getByRole("button", { name: "Send", exact: true }).click();
  await expect(page.getByText("At which gate?")).toBeVisible();

  await member.goto("/CVoxtrelApp/pages/messages");
  await member.locator(".inbox-text").click();
  await expect(member.getByText("At which gate?")).toBeVisible();

  await page.goto("/CVoxtrelApp/pages/createprojectclient");
  await expect(page.locator("#projectDiv h2")).toHaveText(company);
  await press(page, "Add New User");
  await expect(page.locator("#txtClientName")).toHaveValue(company);

  await page.goto("/CVoxtrelApp/pages/thrumwell");
  await expect(page.locator("#allChartContainer")).toContainText("Idea for improvement");
  // Label and count are read as one text: "New1" is the member's report, still New although a
  // question was asked.
  const statuses = page.locator("#PCHRT2").getByRole("listitem");
  await expect(statuses).toHaveText(["New1", "Pending0", "Closed0", "Junk0"]);
});
