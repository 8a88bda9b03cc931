/*
 * Drives the pages where clients, their companies and their invite codes are set up, as an
 * operator, an administrator and a manager. Where a setting matters to members, two browsers run
 * side by side: page stays with the operator, while nextSignIn opens a separate one for the member
 * and closes the one before. openNewClient prepares both, and switchFlag returns only once the
 * server has confirmed a setting, so the sign-in that follows already meets it. Other tests hold
 * back or refuse a request, to fix the order in which answers reach the page.
 */
import type { Browser, BrowserContext, Page } from "@playwright/test";
import { codeSentTo, enterCode } from "./code";
import { addMember, answerQuestions, newInviteCode, ownPassword, signInWith } from "./credentials";
import { call } from "./endpoints";
import { holdBack, refusal, refuseOnce } from "./interference";
import { signInAsFounder } from "./members";
import { expect, openAs, openUserMenu, signIn, test, typePassword } from "./people";
import { dismiss, open, press } from "./screen";

/**
 * Leaving the field makes the page check the value with the server. The wait starts together with
 * the blur, because a wait started afterwards could miss a quick answer and hang until the
 * timeout. Use it only where leaving the field really sends that check.
 */
async function enter(page: Page, id: string, value: string) {
  await page.locator(id).fill(value);
  await Promise.all([page.waitForResponse("**/validateClientProjectCodeandName"), page.locator(id).blur()]);
}

test("the operator sets up a client with invite codes, and changes a limit and a date", async ({ page }) => {
  await signIn(page, "admin");
  await page.goto("/CVoxtrelApp/pages/createprojectclient");
  await page.getByRole("button", { name: "Add New User" }).click();
  // Filled without enter(), so the test does not depend on a server check here: the hyphen is
  // enough to bring up the message.
  await page.locator("#txtClientCode").fill("AB-1");
  await page.locator("#txtClientCode").blur();
  await expect(page.locator("#ClientCodeError")).toHaveText("Client Code should be alphanumeric");
  // A code that is taken opens a dialog, which has to be closed before the form can be filled
  // further.
  await enter(page, "#txtClientCode", "norvale");
  await expect(page.locator("#account-modal")).toContainText("Client Code Exist.");
  await press(page.locator("#account-modal"), "OK");
  await enter(page, "#txtClientCode", "ZENITH");
  // The space at the end, like the one before the project name below, makes the typed name differ
  // from the plain one by which the client is looked for after saving.
  await enter(page, "#txtClientName", "Zenith ");
  await enter(page, "#txtProjectCode", "ZEN1");
  await enter(page, "#txtProjectName", " ZenithYard");
  await page.locator("#txtEmergencyContactNumber").fill("0123456789");
  await page.locator("#selTimeZone").selectOption({ label: "UTC( +00:00 )" });
  await page.locator("#selCountry").selectOption({ label: "Sweden" });
  await page.locator("#selLanguage").selectOption({ label: "Svenska (Swedish)" });
  await page.locator("#selectAddSFTP").selectOption("INV");
  await page.locator("#selectResponder").selectOption("N");
  await press(page.locator("#addClientProject"), "Save");
  await press(page.locator("#Confirm_saveProjectClient"), "Yes");
  await expect(page.locator("#account-modal")).toContainText("Company/Client saved successfully.");
  await press(page.locator("#account-modal"), "OK");
  // Named as they are stored, or the page would show the codes of another client.
  await expect(page.locator("#clientDiv h2")).toHaveText("Zenith");
  await expect(page.locator("#projectDiv h2")).toHaveText("ZenithYard");
  await expect(page.locator("#selProjectResponder")).toHaveValue("All Reporting");

  // A locator is looked up afresh at each use, so row still finds the Employee code after the
  // table has reloaded, and on manageInviteCode further down. Cells count from 0: cell 3 holds the
  // limit and cell 6 the expiry date.
  const row = page.locator("#invitecodetable tr[data-row]", { hasText: "Employee" });
  // Kept for the comparison at the end: if the old date were a 15th as well, the pattern alone
  // would pass without anything having been saved.
  const before = await row.locator("td").nth(6).innerText();
  await row.getByTitle("Deactivate").click();
  await press(page.locator("#Confirm_msgEdit"), "Yes");
  // A deactivated code is one with a limit of 0, which is why a new limit above 0 opens it again.
  await expect(row.locator("td").nth(3)).toHaveText("0");
  await row.getByTitle("Limit").click();
  await expect(page.locator("#limitError")).toContainText("To open it again, enter a limit above 0.");
  await page.locator("#limitId").fill("100");
  await press(page.locator("#Confirm_msgEdit"), "Yes");
  await expect(row.locator("td").nth(3)).toHaveText("100");
  await row.getByTitle("Edit").click();
  await page.locator("#limit").check();
  // Typed key by key, so that the field handles each character as it comes: the x is dropped and
  // 25x0 becomes the 250 that the message names.
  await page.locator("#limitId").pressSequentially("25x0");
  await expect(page.locator("#limitError")).toHaveText("Register Limit is 250 out of which Used Limit is 0");
  await press(page.locator("#Confirm_msgEdit"), "No");
  await row.getByTitle("Edit").click();
  // What was rejected is not kept for the next code that is opened.
  await expect(page.locator("#limitId")).toHaveValue("");
  await page.locator("#limit").check();
  await page.locator("#limitId").fill("250");
  await page.locator("#expiry").check();
  await page.locator("#txtStartDate").click();
  // Goes to the following month, so the new date is sure to differ from the one shown. The 15th
  // lies too far from either end of a month to appear a second time among the days of a
  // neighbouring month, and the click needs exactly one match.
  await press(page.locator("#Confirm_msgEdit"), "Next");
  await page.locator(".mantine-DateInput-day", { hasText: /^15$/ }).click();
  // Unticked, the field keeps its date, which is saved.
  await page.locator("#expiry").uncheck();
  await press(page.locator("#Confirm_msgEdit"), "Yes");
  await expect(row.locator("td").nth(3)).toHaveText("250");
  // The month comes first, so the chosen day stands in the middle.
  await expect(row.locator("td").nth(6)).toHaveText(/^\d\d\/15\/\d{4}$/);
  await expect(row.locator("td").nth(6)).not.toHaveText(before);

  await page.goto("/CVoxtrelApp/pages/manageInviteCode");
  await page.locator("#selClient").selectOption({ label: "Zenith" });
  // The address for new members is expected to start with the origin the test itself runs on, so
  // it is built from the current page and holds for any host or port.
  await expect(
    page.getByText(`${new URL(page.url()).origin}/CVoxtrelApp/pages/registerInviteCode`),
  ).toBeVisible();
  await expect(row.locator("td").nth(3)).toHaveText("250");
  await row.getByTitle("Deactivate").click();
  await page.locator("#limitId").fill("many");
  await press(page.locator("#Confirm_msgEdit"), "Yes");
  await expect(page.locator("#Error_Alert")).toContainText("whole number");
});

test("the panels stay while the companies of another client load", async ({ page }) => {
  await openAs(page, "admin", "createprojectclient");
  await page.locator("#selectSFTP").selectOption("SFTP");
  const company = page.locator("#projectDiv h2");
  await expect(company).toHaveText("KESTRIN Night Shift");
  // From here the answer with the companies waits for release(), which makes the moment in between
  // last long enough to be checked.
  const release = await holdBack(page, "loadUserProjectsAscOrder");
  await page.locator("#selClient").selectOption("Meridane Insights");
  await expect(page.locator("#clientDiv h2")).toHaveText("Meridane Insights");
  // Only visibility is checked, not the name: the new client's company can appear no sooner than
  // its list arrives.
  await expect(company).toBeVisible();
  await expect(page.locator("#selProject")).toBeVisible();
  release();
  await expect(company).toHaveText("Applicants");
});

test("no other client's invite codes are loaded while the companies of the chosen one still load", async ({
  page,
}) => {
  await openAs(page, "admin", "manageInviteCode");
  const codes = page.locator("#invitecodetable tr[data-row]");
  await expect(codes.first()).toBeVisible();
  // Collects the company of each request for codes. The listener is added after the first table
  // has appeared, so the request that filled that table is not counted.
  const loaded: string[] = [];
  page.on("request", (request) => {
    if (request.url().endsWith("/loadInviteCodeList")) loaded.push(request.postDataJSON().projectId);
  });
  const release = await holdBack(page, "loadUserProjectsAscOrder");
  await page.locator("#selClient").selectOption("KESTRIN Services Ltd");
  // The former client's codes have to go while the companies are still held back, not when the new
  // ones arrive.
  await expect(codes).toHaveCount(0);
  release();
  await expect(page.locator("#selProject option:checked")).toHaveText("KESTRIN Night Shift");
  await expect(page.getByText("No data available in table")).toBeVisible();
  // This comparison does not retry, so it comes after the waits for the company and for the empty
  // table. Exactly one entry is allowed: a request sent too early, with the former client's
  // company, would add a second id and fail here.
  expect(loaded).toEqual([await page.locator("#selProject").inputValue()]);
});

test("in German the buttons of the invite codes lie within their list", async ({ page, request }) => {
  // Without animations nothing is still moving when the position of the button is measured.
  await page.emulateMedia({ reducedMotion: "reduce" });
  await page.goto("/CVoxtrelApp/index");
  await page.getByLabel("Language").selectOption("Deutsch");
  // Waits until the page has really changed its language before the sign-in leaves it.
  await expect(page.locator("html")).toHaveAttribute("lang", "de");
  await signInAsFounder(page, request);
  await open(page, "manageInviteCode");
  // A ratio of 1 asks for the whole button; by default a visible sliver would do.
  await expect(page.getByTitle("Deaktivieren").first()).toBeInViewport({ ratio: 1 });
});

test("an administrator sees what a colleague has set, adds a company and switches to it", async ({
  page,
}) => {
  await openAs(page, "admin.k", "createprojectclient");
  await expect(page.locator(".company-name")).toHaveText("KESTRIN Services");
  await expect(page.locator("#projectDiv h2")).toHaveText("KESTRIN Services");
  await switchFlag(page, "#editEscalation", "Disable", "#Confirm_ResetEscalation");
  const projectId = await page.locator("#selProject").inputValue();
  // Stands for the colleague: the change goes straight to the service, and the open page still
  // shows Disable. When the junk email flag is saved next, that save must not write the old
  // escalation value back, and the page must then show Enable.
  await call(page, "restAdminWsUrl", "setProjectTimeZone", { projectId, escaltionFlag: "Y" });
  await switchFlag(page, "#editJunkEmailFlag", "Disable", "#Confirm_ResetJunkEmail");
  await expect(page.locator("#editEscalation").getByLabel("Enable")).toBeChecked();
  await page.locator("#selectSFTP").selectOption("INV");
  await expect(page.getByText("Client List is Empty")).toBeVisible();
  // The three selectors are counted together, so 0 means that neither the choice of company, nor
  // its panel, nor its codes remain from the client shown before.
  await expect(page.locator("#selProject, #projectDiv, #invitecodetable")).toHaveCount(0);

  await press(page, "Add New User");
  // Only the company's own code and name are typed: the new company goes to the client this
  // administrator already belongs to.
  await enter(page, "#txtProjectCode", "PIER");
  await enter(page, "#txtProjectName", "Pier Seven");
  await page.locator("#txtEmergencyContactNumber").fill("+47 55 55 01 11");
  // The plus sign and the spaces are dropped, which leaves ten digits and no error.
  await expect(page.locator("#txtEmergencyContactNumber")).toHaveValue("4755550111");
  await expect(page.locator("#ContactNoError")).toBeHidden();
  await page.locator("#selTimeZone").selectOption({ index: 1 });
  // The test has touched neither this list nor the next: the form opens with both already chosen.
  await expect(page.locator("#selCountry option:checked")).toHaveText("United Kingdom");
  await expect(page.locator("#selLanguage option:checked")).toHaveText("English (English)");
  await press(page.locator("#addClientProject"), "Save");
  await press(page.locator("#Confirm_saveProjectClient"), "Yes");
  await press(page.locator("#account-modal"), "OK");
  await openUserMenu(page);
  await page.getByText("Switch Company").click();
  await page.getByRole("dialog").getByRole("combobox", { name: "Company Name" }).click();
  // The check accepts a single element, so last() picks one should the name be listed more than
  // once.
  await expect(page.getByRole("option", { name: "Pier Seven" }).last()).toBeVisible();
});

/**
 * The member's current browser, shared by nextSignIn and the hook below, which closes it even when
 * a test fails halfway. It is undefined until the first member signs in.
 */
let memberBrowser: BrowserContext | undefined;
test.afterEach(() => memberBrowser?.close());

/** In a fresh browser, on the page that opens a survey too. */
async function nextSignIn(browser: Browser, loginName: string) {
  // Pages returned by earlier calls close with their context, so a caller has to go on with the
  // page it gets from this call.
  await memberBrowser?.close();
  // A new context has no cookies and no session storage, so nothing from an earlier sign-in can
  // skip a step.
  memberBrowser = await browser.newContext();
  const page = await memberBrowser.newPage();
  await page.goto("/CVoxtrelApp/index1");
  await typePassword(page, loginName, ownPassword);
  // Returned without waiting for the next page, since that depends on the settings: the caller
  // waits for the questions, the code, the survey or the messages, whichever it expects.
  return page;
}

/** The operator's page on a new client, and a member who has registered there by invite code. */
async function openNewClient(page: Page, browser: Browser) {
  const { request } = page;
  const { loginName, email } = await addMember(request, await newInviteCode(request), {
    newPassword: ownPassword,
  });
  const member = await nextSignIn(browser, loginName);
  // The client's name is read from the session storage of the signed-in page, so the sign-in has
  // to be through first.
  await member.waitForURL("**/pages/voxtrel");
  const { clientName } = await member.evaluate(() => JSON.parse(sessionStorage.getItem("USERINFO") ?? ""));
  // page.request shares its cookies with the page's browser. Whatever the registration left there
  // is removed before the operator signs in.
  await page.context().clearCookies();
  await signIn(page, "admin");
  await page.goto("/CVoxtrelApp/pages/createprojectclient");
  await page.locator("#selectSFTP").selectOption("INV");
  await page.locator("#selClient").selectOption({ label: clientName });
  // The new client's company bears the client's own name. Waiting for it makes sure that the
  // switches used next belong to this client and not to the one shown before.
  await expect(page.locator("#projectDiv h2")).toHaveText(clientName);
  return { member, loginName, email };
}

/**
 * Chooses a value, confirms it and checks that the server took it. The id names the switch and
 * dialog the confirmation that belongs to it; a pair that does not match leaves the press waiting
 * for a dialog that is not there.
 */
async function switchFlag(page: Page, id: string, to: "Enable" | "Disable", dialog: string) {
  await page.locator(id).getByLabel(to).click();
  // Not awaited yet, because only the Yes below sends the save. The pattern fits an address ending
  // in /setProjectTimeZone, but not one ending in /loadUserProjectsAscOrder, so a reload of the
  // list is not mistaken for the save.
  const saved = page.waitForResponse(/\/set\w+$/);
  await press(page.locator(dialog), "Yes");
  // The result is read from the body, since a refusal may come with an ordinary HTTP status.
  expect((await (await saved).json()).responseCode).toBe(100);
}

test("security questions, the one-time code and the survey are asked for at the next sign-in", async ({
  page,
  browser,
}) => {
  const { loginName, email } = await openNewClient(page, browser);
  const questions = page.locator("#passResetQueActivation").getByLabel("Enable");
  await questions.click();
  // Answering No has to put the switch back, not only close the dialog.
  await press(page.locator("#Confirm_PassResQueActivation"), "No");
  await expect(questions).not.toBeChecked();
  await switchFlag(page, "#passResetQueActivation", "Enable", "#Confirm_PassResQueActivation");
  let member = await nextSignIn(browser, loginName);
  await answerQuestions(member);
  await press(member, "Save");
  await press(member, "Yes");
  await member.waitForURL("**/pages/voxtrel");

  await switchFlag(page, "#editOTPAuthentication", "Enable", "#Confirm_ResetAuthentication");
  member = await nextSignIn(browser, loginName);
  // The questions were answered at the sign-in before and are not asked again, so this one goes
  // straight to the code.
  await member.waitForURL("**/send-otp");
  await member.getByRole("button", { name: /Send|Submit/ }).click();
  await member.waitForURL("**/otp-page");
  // codeSentTo reads the outbox once and does not retry, so it is called only after the page for
  // entering the code has opened.
  await enterCode(member, await codeSentTo(member, email));
  await member.waitForURL("**/pages/voxtrel");

  // While the list's reload hangs, the second save must not put back what the first one changed.
  await page.route("**/loadUserProjectsAscOrder", () => {});
  // The handler above never answers, so the operator's page keeps its old list, in which the
  // survey is off and the code is on. If the second save sent that old survey value along, the
  // survey would be missing at the sign-in below. The member's browser is a separate context and
  // is not affected.
  await switchFlag(page, "#editSurveyFlag", "Enable", "#Confirm_ResetSurvey");
  await switchFlag(page, "#editOTPAuthentication", "Disable", "#Confirm_ResetAuthentication");
  member = await nextSignIn(browser, loginName);
  await expect(member.getByLabel("Mostly safe")).toBeVisible();
  await switchFlag(page, "#editSurveyFlag", "Disable", "#Confirm_ResetSurvey");
  // With the survey and the code both off, nothing stands between the password and the messages.
  await (await nextSignIn(browser, loginName)).waitForURL("**/pages/voxtrel");
});

test("without escalation alerts a reporter may still escalate, but in an inactive client nobody signs in", async ({
  page,
  browser,
}) => {
  const { member, loginName } = await openNewClient(page, browser);
  await member.locator("#selCategory").selectOption({ index: 1 });
  await member.locator("#selIncidentLocationId").selectOption({ index: 1 });
  await member.locator("#commentText").fill("The gate does not lock.");
  await member.locator("#saveDetails").click();
  await expect(member.locator("#lblMsgSendErrorSuccess")).toContainText("Thank you");
  // Serves a page that is already signed in as well as one on which the password has just been
  // typed, since it first waits for the sign-in to arrive. The click on the row needs exactly one
  // match, which holds because this member has sent a single report.
  const escalateButton = async (reporter: Page) => {
    await reporter.waitForURL("**/pages/voxtrel");
    await reporter.goto("/CVoxtrelApp/pages/messages");
    await reporter.locator(".inbox-row").click();
    await expect(reporter.locator(".conversation li")).toContainText("The gate does not lock.");
    return reporter.getByRole("button", { name: "Escalate" });
  };
  await expect(await escalateButton(member)).toBeVisible();
  await switchFlag(page, "#editEscalation", "Disable", "#Confirm_ResetEscalation");
  // A new sign-in, so that the reporter's page cannot be showing what it loaded before the switch.
  await expect(await escalateButton(await nextSignIn(browser, loginName))).toBeVisible();

  await switchFlag(page, "#editClientActivation", "Disable", "#Confirm_ClientActivation");
  await expect((await nextSignIn(browser, loginName)).getByText(/inactive/i)).toBeVisible();
  await switchFlag(page, "#editClientActivation", "Enable", "#Confirm_ClientActivation");
  // The same account gets in again once the client is active, so the refusal came from the switch
  // alone.
  await (await nextSignIn(browser, loginName)).waitForURL("**/pages/voxtrel");
});

test("a client's first manager administers it, and adds a project with its own codes", async ({
  page,
  request,
}) => {
  const manager = await newInviteCode(request, { userType: "Manager" });
  const { loginName } = await addMember(request, manager, { newPassword: ownPassword });
  await page.goto("/CVoxtrelApp/index");
  await signInWith(page, loginName, ownPassword);
  // Waits for a page other than the landing page: pages/voxtrel fits, pages/landing does not.
  await page.waitForURL(/pages\/(?!landing)/);
  await page.goto("/CVoxtrelApp/pages/createprojectclient");
  await expect(page.locator("#selectSFTP")).toHaveValue("INV");
  // This manager gets her own client and no other to choose from.
  await expect(page.locator("#selClient option")).toHaveCount(1);
  await expect(page.locator("#invitecodetable tr[data-row]", { hasText: "Employee" })).toContainText(
    "Ada Quinn",
  );

  // Somebody registers while the list is open: the code is stopped all the same.
  const employees = page.locator("#invitecodetable tr[data-row]", { hasText: "Employee" });
  // Registers past the open page, whose list still counts nobody for this code.
  await addMember(request, await employees.locator("code").innerText());
  await employees.getByTitle("Deactivate").click();
  // The first Yes asks for a limit of 0 while one person has already registered, and is refused.
  // The dialog then shows the used count of 1 and offers 1 as the limit. The second Yes saves
  // that, and with 1 of 1 used the code admits nobody else.
  await press(page.locator("#Confirm_msgEdit"), "Yes");
  await dismiss(page, "Register Limit cannot be less than Used limit");
  await expect(page.locator("#Confirm_msgEdit")).toContainText("Used Limit1");
  await expect(page.locator("#limitId")).toHaveValue("1");
  await press(page.locator("#Confirm_msgEdit"), "Yes");
  await expect(page.locator("#Confirm_msgEdit")).toBeHidden();
  await expect(employees.locator("td").nth(3)).toHaveText("1");

  // Set before the form opens, so that the first request for the register type is the one refused.
  await refuseOnce(page, "getClientRegisterType");
  await press(page, "Add New User");
  // Built from the login name of the member just registered, so that the code and the name are not
  // already taken.
  await enter(page, "#txtProjectCode", `z${loginName}`);
  await enter(page, "#txtProjectName", `z${loginName}`);
  await page.locator("#txtEmergencyContactNumber").fill("0123456789");
  await page.locator("#selTimeZone").selectOption({ index: 1 });
  // The client's register type has not come: Save asks for it again instead of guessing.
  await press(page.locator("#addClientProject"), "Save");
  await dismiss(page, refusal);
  await page.locator("#selectResponder").selectOption("N");
  // The refusal was good for one request only, so this time Save gets as far as the confirmation.
  await press(page.locator("#addClientProject"), "Save");
  await press(page.locator("#Confirm_saveProjectClient"), "Yes");
  await press(page.locator("#account-modal"), "OK");
  await expect(page.locator("#projectDiv h2")).toHaveText(`z${loginName}`);
  await expect(page.locator("#selProjectResponder")).toHaveValue("All Reporting");
  // An exact count: the new project has three codes of its own, and no rows of the first project
  // stand among them.
  await expect(page.locator("#invitecodetable tr[data-row]")).toHaveCount(3);
});

test("a manager is told that the page is not for her", async ({ page }) => {
  await signIn(page, "manager");
  await page.goto("/CVoxtrelApp/pages/createprojectclient");
  // Compares the whole text of main, so a panel shown beside the message would fail too.
  await expect(page.locator("main")).toHaveText("You have no permission to access this page.");
});
