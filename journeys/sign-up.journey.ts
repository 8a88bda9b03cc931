/*
 * Takes newcomers through the ways to an account: the wizard for an organisation, the
 * stakeholder's form, the simple form and the enquiry to the operator. Each test fills a form,
 * looks at the message or the request that results, and where mail is involved reads it back
 * through mailed or enterMailedCode. Names and addresses come from uniqueName, because what is
 * registered once is refused or treated differently the second time. Some requests are made to
 * fail once, to show that a second attempt succeeds.
 */
import { enterMailedCode, mailed, signInWith, uniqueName } from "./credentials";
import { loseAnswer } from "./interference";
import { expect, test } from "./people";
import { answer, compose, dismiss, goBack, press } from "./screen";
import { chosenPassword, fill, fillWizard, passwords } from "./sign-up";

// The time zone set here is the one that the wizard's register request has to carry, along with
// the country NO.
test.use({ expectedErrors: [/ERR_FAILED/], timezoneId: "Europe/Oslo" });
const newAddress = () => `${uniqueName()}@mail.test.org`;

test("the wizard tells what is taken, and a lost answer is made up for by the next try", async ({ page }) => {
  const address = newAddress();
  await page.goto("/CVoxtrelApp/onboarding?RegType=S");
  await expect(page.locator("#next-step")).toBeDisabled();
  await fillWizard(page, "Nora", address, "KESTRIN Services Ltd");
  await press(page, "CREATE ACCOUNT");
  await expect(page.locator(".comp-error")).toHaveText("Company Name Already Exists!");

  await loseAnswer(page, "register");
  await fill(page, { txtCompanyName: uniqueName() });
  await press(page, "CREATE ACCOUNT");
  await enterMailedCode(page, address);
  await dismiss(page, "Network Connectivity");
  // The second try asks for no new code and has to end at the welcome, although the first ended in
  // a network message.
  const sent = page.waitForRequest("**/register");
  await press(page, "CREATE ACCOUNT");
  expect((await sent).postDataJSON()).toMatchObject({
    registerType: "S",
    country: "NO",
    timeZone: "Europe/Oslo",
    mobileNumber: 8888888888,
  });
  await expect(page.getByRole("heading", { name: "Welcome" })).toBeVisible();

  await page.goto("/CVoxtrelApp/onboarding");
  // The address is the same and the company new, so it is the address that gets refused, and only
  // after the mailed code has been entered.
  await fillWizard(page, "Nora", address, uniqueName());
  await press(page, "CREATE ACCOUNT");
  await enterMailedCode(page, address);
  await answer(page, "Email Id already exists.", "Login");
  await page.waitForURL("**/index");
});

test("a link that could not be checked founds no organisation", async ({ page }) => {
  // Only the first check is aborted. The one after Refresh reaches the service, which then reports
  // the code as unknown.
  await page.route("**/validateClientCode", (route) => route.abort(), { times: 1 });
  await page.goto("/CVoxtrelApp/onboarding?clientcd=Nobody");
  await expect(page.getByText("Your link could not be checked.")).toBeVisible();
  await page.locator("#chkagree").check();
  // Agreeing to the terms is not enough to go on while the link is unchecked.
  await expect(page.locator("#next-step")).toBeDisabled();
  await press(page, "Refresh");
  await expect(page.locator("#ClientCode-error")).toContainText("URL does not exists!");
  await page.locator("#clientCodeNotVerified").click();
  await page.waitForURL("**/index");
});

test("a stakeholder signs up in one step, and the mailed link opens the account", async ({
  page,
  browser,
}) => {
  // The variable bears the id of its field, because fill takes ids as keys.
  const txtMailId = newAddress();
  await page.goto("/CVoxtrelApp/stkholdersnuplink");
  await press(page, "Click to Sign Up");
  await expect(page.locator("#selCountry")).toHaveValue("91");
  await page.locator("#selCountry").selectOption({ label: "Canada (+1)" });
  // Key by key, the hyphen has to pass whatever the field does on each stroke.
  await page.locator("#txtFirstName").pressSequentially("Anna-Lena");
  await page.locator("#txtContactNumber").fill("(604) ");
  // The rest of the number arrives as composed text in full-width digits. With Canada's 1 in
  // front, "(604) " and these seven digits have to become +16045550111, without brackets, space or
  // dash.
  await compose(page, "５５５ー０１１１");
  await fill(page, { txtLastName: "O'Neil", txtMailId, ...passwords });
  await expect(page.locator("#selCountry option:checked")).toHaveText("Canada (+1)");
  await page.locator("#chktermscond").check();
  // A number that is kept over a reload keeps its country.
  await page.reload();
  // Only the passwords are typed again after the reload; the other fields and the tick have to
  // come back by themselves.
  await fill(page, passwords);
  const sent = page.waitForRequest("**/savePoiStakeHolder");
  await press(page, "Sign Up");
  expect((await sent).postDataJSON()).toMatchObject({
    vclientCode: "KESTRIN Services Ltd",
    poi: { firstName: "Anna-Lena", lastName: "O'Neil", cellPhone: "+16045550111" },
  });
  await expect(page.getByText("We have emailed you a link.")).toBeVisible();
  await expect(page.getByText("You will find the answers")).toBeVisible();
  await goBack(page);
  await expect(page.locator("#txtFirstName")).toHaveValue("");

  const link = await mailed(page, txtMailId, "link");
  // The first activation is lost on the way, and the reload below tries it again with the same
  // link.
  await page.route("**/activateAccount", (route) => route.abort(), { times: 1 });
  await page.goto(link);
  await expect(page.locator("#activationStatus")).toContainText("The server did not answer.");
  await page.reload();
  await expect(page.locator("#activationStatus")).toHaveText("Your account has been activated.");
  // A reload after the success shows no message, whereas opening the link anew reports the
  // activation again instead of an error.
  await page.reload();
  await expect(page.locator("#activationStatus")).toBeHidden();
  await page.goto(link);
  await expect(page.locator("#activationStatus")).toHaveText("Your account has been activated.");
  // On another device it speaks the language of the mail.
  const phone = await browser.newPage();
  // Replacing the language number in the link is enough to get the French text, in a context that
  // has no earlier choice stored.
  await phone.goto(link.replace(/language=\d+/, "language=14"));
  await expect(phone.locator("#activationStatus")).toHaveText("Votre compte a été activé.");
  await signInWith(page, txtMailId, chosenPassword);
  await expect(page.getByRole("heading", { name: "Report Feedback" })).toBeVisible();
});

test("the simple form has a link to choose a password mailed, and tells nobody who has registered", async ({
  page,
}) => {
  const txtMailId = newAddress();
  await page.goto("/CVoxtrelApp/signup?verify=unknown");
  await expect(page.locator("#activationStatus")).toHaveText(
    "Account activation link is invalid or expired.",
  );
  await expect(page.locator("#languages")).toBeDisabled();
  await fill(page, {
    txtFirstName: "Al",
    txtMiddleName: "B",
    txtLastName: "Cole",
    txtContactNumber: "1",
    txtMailId,
  });
  await press(page, "Sign Up");
  await dismiss(page, "Thank You For Registration");
  await mailed(page, txtMailId, "invitation");
  // Only the mailbox is told that there is an account.
  await press(page, "Sign Up");
  // The answer on the screen is the same as for a new address, so it does not give away that the
  // account exists.
  await dismiss(page, "Thank You For Registration");
});

test("an enquiry from a bookmark reaches the operator", async ({ page }) => {
  const txtSchoolName = uniqueName();
  await page.goto("/CVoxtrelApp/pages/create-account");
  // Sent empty, the form asks for the name first and stays open for the entries below.
  await press(page, "Send");
  await expect(page.getByRole("alert")).toHaveText("Please enter your name.");
  await fill(page, {
    txtUserName: "Kim",
    txtPosition: "CEO",
    txtEmailId: newAddress(),
    txtSchoolName,
    txtSchoolLocation: "Oslo",
  });
  await press(page, "Send");
  await dismiss(page, "We received your request");
  await expect(page.locator("#txtUserName")).toHaveValue("");
  // The unique company name picks this enquiry out from other mail in the outbox.
  expect(await (await page.request.get("/outbox")).text()).toContain(`company: ${txtSchoolName}`);
});
