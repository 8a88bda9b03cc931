/*
 * Plays through how an administrator, a manager and an operator look after the people of an
 * organisation: adding, importing, changing, deactivating, searching and granting pages by roles.
 * Several tests found an organisation of their own, so that exact row counts hold; others sign in
 * to accounts that exist beforehand. Where an effect has to reach someone else, a second browser
 * page stays signed in as that person while the first makes the change. holdBack delays one call
 * until its release function is called, which lets a test look at the page in between. Waits for
 * requests are set up before the step that sends them.
 */
import {
  addMember,
  choosePassword,
  enterMailedCode,
  newOrganisation,
  ownPassword,
  signInWith,
  uniqueName,
} from "./credentials";
import { call } from "./endpoints";
import { holdBack } from "./interference";
import { addEmployee, fillNewUser, rowsOf, signInAsFounder } from "./members";
import { expect, openAs, password, signIn, signOut, test } from "./people";
import { answer, button, compose, dismiss, open, press } from "./screen";

test("an administrator adds and imports people, one of whom signs in and is deactivated", async ({
  page,
  request,
  browser,
}) => {
  const founder = await signInAsFounder(page, request);
  await page.getByRole("link", { name: "User Setup" }).click();
  await press(page, "Add User");
  await fillNewUser(page, "Newton", founder.email);
  await press(page, "Save");
  await answer(page, "Do you want to add new user?");
  await dismiss(page, "An active user with another name has");
  await page.getByLabel("Email").fill(`${uniqueName()}@mail.example`);
  // Both clicks may add Nina only once: with a second record, four rows instead of three would be
  // left after Ioana is deactivated.
  await button(page, "Save").dblclick();
  await answer(page, "If this person is listed already");
  await dismiss(page, "User saved successfully");

  await press(page, "Add User");
  await press(page, "Bulk User Import");
  await press(page, "Upload");
  await dismiss(page, "Please Upload a File.");
  await page.getByLabel("Import File").setInputFiles("service/people/import/workbooks/members.xlsx");
  // The import call has to be held before Upload is pressed; only while it is under way can the
  // test see that the button is disabled against a second upload.
  const release = await holdBack(page, "importBulkUser");
  await press(page, "Upload");
  await answer(page, "Do you want to upload the selected file?");
  await expect(button(page, "Upload")).toBeDisabled();
  release();
  await expect(page.locator(".message-dialog")).toBeVisible();
  await dismiss(page, "Row 4: Department is unknown.");
  // The order counts here: Åkesson comes first, as if spelt with a plain A, though its code point
  // lies after every unaccented letter.
  await expect(rowsOf(page)).toContainText(["Åkesson", "D'Arcy-Pop", "Newton", "Quinn"]);

  const ioana = await browser.newPage();
  await choosePassword(ioana, "ioana@workbook.example");
  await page.getByRole("button", { name: "Edit: Ioana" }).click();
  await expect(page.locator("#view-user")).toContainText(/447700900123.*Björn Åkesson/);
  await press(page, "Edit");
  await page.locator("#edit-user").getByLabel("Status").selectOption("Inactive");
  await press(page, "Save");
  await answer(page, "Do you want to update");
  await dismiss(page, "User updated successfully");
  // Ioana drops out of the list of four because inactive people are hidden until the box below is
  // ticked. Her own page is still open, and its next load has to find the session ended.
  await expect(rowsOf(page)).toHaveCount(3);
  await open(ioana, "messages");
  await expect(ioana.getByText("Your session has timed out")).toBeVisible();

  await page.getByLabel("Show inactive users").check();
  await expect(rowsOf(page)).toHaveCount(4);
  // Of the four people listed, Björn is unticked by hand and Ada, who is signed in, must not be
  // ticked either, so the change goes to Ioana and Nina.
  await page.locator("#selectall").check();
  await page.getByLabel("Select: Björn").uncheck();
  await press(page, "Multiple User Changes");
  await expect(page.getByLabel("Select: Ada")).not.toBeChecked();
  await page.locator("#change-user").getByLabel("Department").selectOption("Human resources");
  await press(page, "Save");
  const sent = page.waitForRequest("**/getMultuUserChange");
  await answer(page, "Do you want to update");
  // They share this too, but a colleague may have changed it since.
  expect((await sent).postDataJSON().poi).not.toHaveProperty("status");
  await dismiss(page, "Record Saved Successfully");
  await expect(rowsOf(page).filter({ hasText: "Human resources" })).toContainText([
    /Ioana.*Inactive/,
    /Nina.*Active/,
  ]);

  await open(page, "displayFailUserImportDetails");
  await expect(rowsOf(page)).toContainText(["Row 4", "Added", "Added"]);
  await page.getByRole("button", { name: "Details: Added" }).first().click();
  await expect(page.locator("#divGridData dl")).toContainText(/Mar 4, 1991.*01067/);
});

test("whoever adds somebody of another company reads how people move", async ({ page }) => {
  await openAs(page, "admin.k", "poi");
  const email = `${uniqueName()}@mail.example`;
  await addEmployee(page, email);
  await press(page, "Add User");
  await fillNewUser(page, "Newton", email);
  await page.locator("#add-user").getByLabel("User Type").selectOption("Manager");
  await press(page, "Save");
  await answer(page, "Do you want to add new user?");
  await expect(page.locator("#account-modal-error")).toContainText("Email Id already exists.");
  await dismiss(page, "with “Bulk User Import” in this form.");
  // The message names this button, so it has to be on the form that is open.
  await expect(button(page, "Bulk User Import")).toBeVisible();
});

test("a page that is taken from a role refuses its people at once", async ({ page, request }) => {
  await signInAsFounder(page, request);
  await open(page, "manageRole");
  await page.getByLabel("Select Client").selectOption({ index: 1 });
  await press(page, "Edit: Administrator");
  await page.getByRole("checkbox", { name: "Help Desk" }).uncheck();
  await press(page, "Expand: Users");
  // Taking Permissions from the founder's role would leave no active administrator with it, so the
  // save is refused. With the box ticked again, the same form goes through and still takes away
  // Help Desk.
  await page.getByLabel("Permissions").uncheck();
  await press(page, "SaveOrUpdate");
  await dismiss(page, "One active administrator must keep");
  await page.getByLabel("Permissions").check();
  await press(page, "SaveOrUpdate");
  await dismiss(page, "Information Updated Successfully");
  // No new sign-in lies between the save and this page, so the open session itself must lose the
  // right.
  await open(page, "helpdesk");
  await expect(page.getByText("You have no permission to do this.")).toBeVisible();

  await open(page, "poi");
  await press(page, "Add User");
  await fillNewUser(page, "Newton", `${uniqueName()}@mail.example`);
  await press(page, "Save");
  await answer(page, "Do you want to add new user?");
  await dismiss(page, "User saved successfully");
  await open(page, "manageRole");
  await page.getByLabel("Select Client").selectOption({ index: 1 });
  await press(page, "Add New Role");
  await page.getByLabel("Role Name").fill("Safety");
  await page.getByLabel("Select Module").selectOption({ index: 1 });
  await page.getByRole("checkbox", { name: "Report Feedback" }).check();
  await page.getByLabel("isActive").check();
  await press(page, "SaveOrUpdate");
  await dismiss(page, "Information Updated Successfully");

  await open(page, "manageUserPermission");
  await page.getByLabel("Select Client").selectOption({ index: 1 });
  const releaseHolders = await holdBack(page, "loadUsers");
  await page.getByLabel("Select Role").selectOption("Safety");
  await expect(button(page, "Assign the selected user")).toBeDisabled();
  releaseHolders();
  // The search leaves one person in the list, and "Assign all users" may move only those it shows,
  // so Nina alone arrives on the other side.
  await page.getByLabel("Search: Current Users List").fill("newton");
  const current = page.getByRole("listbox", { name: "Current Users List" });
  const assigned = page.getByRole("listbox", { name: "Assigned Users List" });
  await expect(current.getByRole("option")).toHaveCount(1);
  await press(page, "Assign all users");
  await expect(assigned.getByRole("option")).toHaveText([/Nina Newton/]);
  await assigned.selectOption({ index: 0 });
  await press(page, "Remove the selected user");
  // Nina has been moved and moved back, and selecting her again moves nothing, so Assign has no
  // difference to save and says so.
  await current.selectOption({ index: 0 });
  await press(page, "Assign");
  await dismiss(page, "Nobody was moved.");
  await press(page, "Assign the selected user");
  await expect(assigned).toContainText("Nina Newton");
  await press(page, "Assign");
  await dismiss(page, "Roles Updated Successfully");
  await page.getByLabel("By Menu").check();
  // In the first pass Report Feedback is ticked because the role Safety brings it, and the test
  // takes it from Nina alone. The second pass chooses her afresh and must find it unticked, while
  // Messages stays ticked in both. Unticking it once more changes nothing.
  for (const expected of [true, false]) {
    await page.getByLabel("Select Module").selectOption({ index: 1 });
    await page.getByRole("combobox", { name: "Select User" }).fill("Newton");
    await page.getByRole("option", { name: "Nina Newton" }).click();
    await expect(page.getByRole("checkbox", { name: "Messages" })).toBeChecked();
    await expect(page.getByRole("checkbox", { name: "Report Feedback" })).toBeChecked({ checked: expected });
    await page.getByRole("checkbox", { name: "Report Feedback" }).uncheck();
    await press(page, "Assign");
    await dismiss(page, "Assign Roles Successfully");
  }

  await open(page, "manageRole");
  await page.getByLabel("Select Client").selectOption({ index: 1 });
  await press(page, "Edit: Safety");
  await page.getByLabel("isActive").uncheck();
  // After "No" the form keeps the unticked box, so the second SaveOrUpdate asks the same question,
  // and "Yes" saves. The one person counted is Nina, who was assigned above.
  for (const choice of ["No", "Yes"]) {
    await press(page, "SaveOrUpdate");
    await answer(page, "Switch off the role “Safety”? People who have it: 1.", choice);
  }
  await dismiss(page, "Information Updated Successfully");
});

test("whoever loses the only role is told so, and no role is taken from everybody", async ({
  page,
  request,
  browser,
}) => {
  const codeFor = await newOrganisation(request);
  const founder = await addMember(request, codeFor("Manager"), { newPassword: password });
  // Two employees join, though only the first is used by name: the role needs a second holder, or
  // taking it from one would empty it and be refused like the attempt below.
  const [employee] = [await addMember(request, codeFor()), await addMember(request, codeFor())];
  const member = await browser.newPage();
  await member.goto("/CVoxtrelApp/index");
  await signInWith(member, employee.loginName, ownPassword);
  await member.waitForURL("**/pages/voxtrel");

  await openAs(page, founder.loginName, "manageUserPermission");
  await page.getByLabel("Select Client").selectOption({ index: 1 });
  await page.getByLabel("Select Role").selectOption("Reporter");
  const assigned = page.getByRole("listbox", { name: "Assigned Users List" });
  await expect(assigned.getByRole("option")).toHaveCount(2);
  await press(page, "Remove all users");
  await press(page, "Assign");
  await dismiss(page, "You con't move all user");
  await page.getByLabel("Select Role").selectOption("Reporter");
  await assigned.selectOption({ label: `Ada Quinn (${employee.loginName})` });
  await press(page, "Remove the selected user");
  await press(page, "Assign");
  await answer(page, "Take this role from 1 user?");
  await dismiss(page, "Roles Updated Successfully");

  // The member's page was signed in before the change: there the call is refused and the page
  // offers a refresh. After signing in again without any role, the sign-in itself ends in a
  // refusal.
  await open(member, "messages");
  await dismiss(member, "You have no permission to do this.");
  await expect(member.locator(".not-loaded")).toHaveText("This could not be loaded.Refresh");
  await signOut(member);
  await signInWith(member, employee.loginName, ownPassword);
  await dismiss(member, "Permission Denied");
});

test("a change of several people starts from what they share, however late the lists arrive, and keeps the rest", async ({
  page,
}) => {
  await signIn(page, "admin");
  // With the list of superiors held back, the dialog has to open all the same. Its fields are
  // checked after the release: Helen is a manager and Chloe an employee, so User Type is empty,
  // and Report To shows "Unchanged".
  const release = await holdBack(page, "getReportTo");
  await open(page, "poi");
  const change = async (...names: string[]) => {
    // Ten rows are awaited first, so that the ticks go into a list that has loaded, also right
    // after a save.
    await expect(rowsOf(page)).toHaveCount(10);
    for (const name of names) await page.getByLabel(`Select: ${name}`).check();
    await press(page, "Multiple User Changes");
  };
  const dialog = page.locator("#change-user");
  await change("Helen", "Chloe");
  await expect(dialog).toBeVisible();
  release();
  await expect(dialog.getByLabel("User Type")).toHaveValue("");
  await expect(dialog.getByRole("combobox", { name: "Report To" })).toHaveAttribute(
    "placeholder",
    "Unchanged",
  );
  await dialog.getByLabel("Department").selectOption("Logistics");
  await press(page, "Save");
  await answer(page, "Do you want to update");
  await dismiss(page, "Record Saved Successfully");
  await expect(rowsOf(page).filter({ hasText: "Helen" })).toContainText(/Logistics.*Manager/);
  await expect(rowsOf(page).filter({ hasText: "Chloe" })).toContainText(/Logistics.*Employee/);

  // A refusal loads the lists again, and leaves the ticks and what was typed, even where a load fails.
  await change("Helen", "Chloe");
  // Helen is among the two ticked, so making her the superior of both would have her report to
  // herself, which is refused.
  await dialog.getByRole("combobox", { name: "Report To" }).fill("Helen");
  await page.getByRole("option", { name: "Helen Brandt" }).click();
  await expect(dialog.getByRole("combobox", { name: "Report To Helen Brandt" })).toBeFocused();
  // The open options cover the button.
  await page.keyboard.press("Tab");
  // One answer of getReportTo is replaced by a failure, for the load that follows the refusal;
  // later calls are not intercepted. The waits for both lists are begun before Save, as the
  // answers could otherwise pass unnoticed.
  await page.route("**/getReportTo", (route) => route.fulfill({ json: { responseCode: 300 } }), { times: 1 });
  const reloaded = Promise.all(["getPois", "getReportTo"].map((name) => page.waitForResponse(`**/${name}`)));
  await press(page, "Save");
  await answer(page, "Do you want to update");
  await reloaded;
  await dismiss(page, "Nobody can report to themselves");
  await expect(dialog.getByText("Helen Brandt", { exact: true }).first()).toBeVisible();
  await press(dialog, "Close");
  for (const name of ["Helen", "Chloe"]) await expect(page.getByLabel(`Select: ${name}`)).toBeChecked();
  await press(page, "Multiple User Changes");
  await dialog.getByLabel("Status").selectOption("Inactive");
  await press(page, "Save");
  await answer(page, "Helen Brandt: Where nobody else answers reports", "No");
  await press(dialog, "Close");

  await page.getByRole("button", { name: "Edit: Helen" }).click();
  await expect(page.locator("#view-user")).toContainText("Priya Nair");
});

test("whoever is entered comes to the company that the list shows", async ({ page }) => {
  await openAs(page, "manager", "poi");
  await press(page, "Advanced search");
  await page.getByLabel("First Name").fill("Nina");
  // Project 21 is the one chosen before anything is searched. Picking another and searching makes
  // that the list's company, and Add User must take it over.
  await expect(page.getByLabel("Project")).toHaveValue("21");
  await page.getByLabel("Project").selectOption("Norvale Harbour Plant");
  await page.locator("form").getByRole("button", { name: "Search" }).click();
  await expect(rowsOf(page)).toHaveCount(0);
  await press(page, "Add User");
  await expect(page.getByRole("dialog")).toContainText("Norvale Harbour Plant");
  await fillNewUser(page, "Newton", `${uniqueName()}@mail.example`);
  await page.getByRole("combobox", { name: "Report To" }).fill("Helen");
  await page.getByRole("option", { name: "Helen Brandt" }).click();
  await press(page, "Save");
  await answer(page, "Do you want to add new user?");
  await dismiss(page, "User saved successfully");
  await expect(rowsOf(page)).toContainText(["Newton"]);
  // Without the criterion the list falls back to project 21, where the first name Nina, still in
  // force, finds nobody. The new person is thus shown to be in the other company only.
  await press(page, "Remove: Project");
  await expect(rowsOf(page)).toHaveCount(0);
  // "Send Login Credentials" goes by it, too.
  await press(page, "Advanced search");
  await expect(page.getByLabel("Project")).toHaveValue("21");
});

test("a search keeps its criteria from page to page", async ({ page }) => {
  await signIn(page, "manager");
  await open(page, "poi");
  await press(page, "Advanced search");
  await page.getByLabel("First Name").fill("a");
  const search = page.locator("form").getByRole("button", { name: "Search" });
  // February has no 30th, so the pattern fits but the date is refused. The full-width digits and
  // slashes after it must be read as 01/05/2026.
  await page.getByLabel("Created On").fill("02/30/2026");
  await search.click();
  await expect(page.getByText("Please Enter Valid Date.")).toBeVisible();
  await page.getByLabel("Created On").fill("０１／０５／２０２６");
  await search.click();
  await expect(page.getByText("Created On: 01/05/2026")).toBeVisible();
  await press(page, "Remove: Created On");
  await expect(page.getByText("First Name: a")).toBeVisible();
  const asked = page.waitForRequest(
    (request) => request.postData()?.includes('"fromPageNumber":11') ?? false,
  );
  await press(page, "Next");
  expect((await asked).postDataJSON()).toMatchObject({ firstName: "a", toPageNumber: 20 });
  await expect(page.getByText(/^11–\d+ of/)).toBeVisible();
  await page.getByPlaceholder("Search").focus();
  // The first getPois after this is the one looked at. If the Enter that ends the composition of
  // "lin" already searched, that request would lack "lindq" and the check would fail.
  const searched = page.waitForRequest("**/getPois");
  await (await compose(page, "lin")).endWithEnter();
  await page.keyboard.type("dq");
  await page.keyboard.press("Enter");
  expect((await searched).postData()).toContain("lindq");
  await expect(rowsOf(page)).toContainText(["Lindqvist"]);
  await page.getByPlaceholder("Search").fill("priya");
  await page.keyboard.press("Enter");
  await press(page, "Edit: Priya Nair");
  await expect(page.locator("#view-user")).toContainText("Only an operator can change");
  await expect(button(page, "Edit")).toHaveCount(0);
});

test("the operator corrects a member of another client, and writes to its administrator", async ({
  page,
  request,
  browser,
}) => {
  const theirs = await browser.newPage();
  const founder = await signInAsFounder(theirs, request);
  // The founder's own session asks for the clients, so the first one is the organisation just
  // made, and its id picks it from the operator's lists.
  const clientId = String((await call(theirs, "restAdminWsUrl", "loadClients", {})).clients?.[0]?.clientId);
  await signIn(page, "admin");
  await open(page, "manageUser");
  await press(page, "Search");
  await dismiss(page, "Please select search Client & School.");
  await page.getByLabel("Select Client").selectOption(clientId);
  await expect(page.getByLabel("Select School")).not.toBeEmpty();
  await press(page, "Search");
  await press(page, "Edit: Ada Quinn");
  await press(page, "Valid");
  await dismiss(page, "User is Already Used");
  await page.getByLabel("Last Name").last().fill("Quinn-Lee");
  await page.getByLabel("Class").selectOption("Logistics");
  await press(page, "Update");
  await answer(page, "Do you want to update");
  await dismiss(page, "Information Updated Successfully");
  await expect(rowsOf(page)).toContainText(["Quinn-Lee"]);

  await open(page, "helpdesk");
  await page.getByLabel("Search Criteria").selectOption("4");
  await press(page, "Search");
  await dismiss(page, "Please select client first.");
  await page.getByLabel("Select Client").selectOption(clientId);
  await press(page, "Search");
  await press(page, "Send credentials");
  await answer(page, "Do you want to send credentials to selected Client?");
  await dismiss(page, "Support credentials sent successfully");
  expect(await (await page.request.get("/outbox")).text()).toContain(`Your user name: ${founder.loginName}`);
});

test("who corrects an address says whose the earlier one was, and finds the superiors again", async ({
  page,
  request,
}) => {
  await signInAsFounder(page, request);
  const typo = `${uniqueName()}@mail.example`;
  // The founder's id is read from the session storage, so that Nina reports to Ada Quinn and the
  // edit form has a superior to show.
  const reportToStr = await page.evaluate(() =>
    String(JSON.parse(sessionStorage.getItem("USERINFO") ?? "").userId),
  );
  await addEmployee(page, typo, { reportToStr });
  await open(page, "poi");
  const edit = page.locator("#edit-user");
  const correct = async (address: string) => {
    await press(page, "Edit: Nina Newton");
    await press(page, "Edit");
    await edit.getByLabel("Email").fill(address);
    await press(page, "Save");
  };
  await correct(`right.${typo}`);
  const question = page.getByRole("dialog").filter({ hasText: "belong to Nina Newton?" });
  await expect(question).toContainText(`Did ${typo} belong`);
  // Cancel leaves the edit form open with the new address in it. Login Type is then switched to
  // Manager and back, because Ada vanishes as superior for a manager and must return for an
  // employee.
  await press(question, "Cancel");
  await edit.getByLabel("Login Type").selectOption("Manager");
  await expect(edit.getByText("Ada Quinn")).toHaveCount(0);
  await edit.getByLabel("Login Type").selectOption("Employee");
  await expect(edit.getByText("Ada Quinn").first()).toBeVisible();
  await press(page, "Save");
  // "No" means the earlier address was somebody else's: that record becomes inactive and a new one
  // is active, hence two Newtons.
  await press(question, "No");
  await dismiss(page, "User updated successfully");
  await page.getByLabel("Show inactive users").check();
  await expect(rowsOf(page).filter({ hasText: "Newton" })).toContainText([/Inactive/, /Active/]);

  await page.getByLabel("Show inactive users").uncheck();
  await correct(typo.replace("@", ".own@"));
  await press(question, "Yes");
  await dismiss(page, "User updated successfully");
  await expect(rowsOf(page).filter({ hasText: "Newton" })).toHaveCount(1);
});

test("whose address was corrected is led from the messages to confirm it", async ({
  page,
  request,
  browser,
}) => {
  await signInAsFounder(page, request);
  const address = `${uniqueName()}@mail.example`;
  await addEmployee(page, address);
  const nina = await browser.newPage();
  await choosePassword(nina, address);
  // The notice must be absent before the correction, or its appearance later would prove nothing.
  // The empty-list text is awaited first, as a page still loading lacks the notice too.
  await open(nina, "messages");
  await expect(nina.getByText("You do not have any messages.")).toBeVisible();
  await expect(nina.getByText("If this address is yours alone")).toHaveCount(0);

  await open(page, "poi");
  await press(page, "Edit: Nina Newton");
  await press(page, "Edit");
  await page.locator("#edit-user").getByLabel("Email").fill(`new.${address}`);
  await press(page, "Save");
  await answer(page, "belong to Nina Newton?");
  await dismiss(page, "User updated successfully");

  // Nina's session goes on after the correction. To confirm, she needs her password and the code
  // mailed to the new address, and afterwards the notice is gone.
  await nina.reload();
  await expect(nina.getByText("If this address is yours alone")).toContainText(`new.${address}:`);
  await nina.getByRole("link", { name: "Confirm address" }).click();
  await nina.locator("#txtOldPassword").fill(ownPassword);
  await press(nina, "Confirm address");
  await enterMailedCode(nina, `new.${address}`);
  await dismiss(nina, "Changes saved successfully!");
  await open(nina, "messages");
  await expect(nina.getByText("You do not have any messages.")).toBeVisible();
  await expect(nina.getByText("If this address is yours alone")).toHaveCount(0);
});

test("a list breaks no word while it has room", async ({ page }) => {
  await openAs(page, "admin", "bulkUpload");
  const name = page.getByRole("cell", { name: "Employee_Norvale.xlsx" });
  // A range over the cell's contents yields one rectangle for each line of its text, so a name
  // broken after "Employee_" would give 2.
  const lines = await name.evaluate((cell) => {
    const words = document.createRange();
    words.selectNodeContents(cell);
    return words.getClientRects().length;
  });
  expect(lines).toBe(1);
});
