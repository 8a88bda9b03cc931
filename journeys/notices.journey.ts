import type { Browser, Page } from "@playwright/test";
import { startService } from "../bench/tools";
import { startSmtpServer } from "../service/testing/smtp";
import { expect, signIn, test } from "./people";

// These journeys have a service of their own: it sends its mails, and alerts and notices reach the demo's people.
let service: Awaited<ReturnType<typeof startService>>;
let smtp: Awaited<ReturnType<typeof startSmtpServer>>;
test.describe.configure({ mode: "default", timeout: 180_000 });
test.beforeAll(async () => {
  test.setTimeout(180_000);
  smtp = await startSmtpServer();
  service = await startService(undefined, { SMTP_URL: smtp.url, UNLIMITED_ADDRESSES: "127.0.0.1" });
});
test.afterAll(async () => {
  await service.stop();
  smtp.close();
});
// Also evaluated for the hook above, before there is a service.
test.use({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixtures from this pattern.
  baseURL: async ({}, use) => use(service?.url),
});

async function open(page: Page, name: string, address: string) {
  await signIn(page, name);
  await page.waitForURL(/pages\/(?!landing)/);
  await page.goto(`/CVoxtrelApp/pages/${address}`);
  return page;
}
const openAs = async (browser: Browser, name: string, address: string) =>
  open(await (await browser.newContext({ baseURL: service.url })).newPage(), name, address);

const button = (page: Page, name: string, within = "body") =>
  page.locator(within).getByRole("button", { name, exact: true });
/** Reads the dialog on top and presses one of its buttons. */
async function answer(page: Page, words: string, name: string) {
  const dialog = page.locator("dialog.message-dialog").last();
  await expect(dialog).toContainText(words);
  await dialog.getByRole("button", { name, exact: true }).click();
}
async function tick(page: Page, field: string, entry: string) {
  await page.locator(field).click();
  await page.getByRole("checkbox", { name: entry }).first().check();
  await page.keyboard.press("Escape");
}

test("an alert shows after a concern is sent", async ({ page, browser }) => {
  await open(page, "manager", "holiday-message");
  const write = async () => {
    await button(page, "Add Message").click();
    await button(page, "Save").click();
    await expect(page.locator(".holidayAddError-message1234")).toHaveText("Please enter start date.");
    for (const field of ["#startDate", "#endDate"]) {
      await page.locator(field).click();
      await page.locator("[data-today]").last().click();
      await expect(page.locator("[data-today]")).toHaveCount(0);
    }
    await page.locator("#holidayMessage").fill("Closed today.\nWe answer tomorrow.");
    await button(page, "Save").click();
    await answer(page, "Do you want to insert new message?", "Yes");
  };
  await write();
  await answer(page, "Message has been saved successfully.", "OK");
  await write();
  await answer(page, "Selected date range already exists.", "OK");
  await expect(page.locator("#holidayMessage")).toHaveValue(/Closed today/);
  await button(page, "Cancel").click();

  const reporter = await openAs(browser, "reporter", "voxtrel");
  await reporter.locator("#selCategory").selectOption({ label: "Health and safety" });
  await reporter.locator("#selIncidentLocationId").selectOption({ label: "Workshop" });
  await reporter.locator("#commentText").fill("The door does not close.");
  await reporter.locator("#saveDetails").click();
  await expect(reporter.getByRole("dialog")).toContainText("Closed today. We answer tomorrow.");

  const row = page.getByRole("row", { name: /Closed today/ });
  await row.getByTitle("Active").click();
  await answer(page, "Do you want to deactivate message.", "Yes");
  await expect(row).toHaveCount(0);
});

test("a notice reaches just its audience", async ({ page, browser }) => {
  await open(page, "manager", "pushnotification");
  await button(page, "Add Notification").click();
  await button(page, "Send").click();
  await expect(page.locator(".schoolselection-error")).toHaveText("Please select company");
  await tick(page, "#companies", "Norvale Harbour Plant");
  await tick(page, "#userTypes", "Employee");
  await page.locator("#notificationSubjectId").fill(" Crane <b>check</b> ");
  await page.locator("#notificationMessageId").fill("100% of the cranes rest on Friday.");
  await button(page, "Send").click();
  await expect(page.locator("#Confirm_msg")).toContainText(
    /Norvale Harbour Plant.*Employee.*Total user count:[1-9]/,
  );
  await button(page, "Yes").click();
  await expect(page.locator("#Confirm_Alert")).toContainText("Send successfully");

  const member = await openAs(browser, "aisha", "pushnotification");
  // The push is shown on whichever page asks for it first.
  await member.addLocatorHandler(member.locator("#pushNotifcationModal"), (push) =>
    push.getByRole("button").click(),
  );
  const entry = member.getByRole("button", { name: /Crane <b>check/ });
  await expect(entry.getByTitle("Unread")).toBeVisible();
  await expect(button(member, "Add Notification")).toHaveCount(0);
  await entry.click();
  await expect(member.locator(".conversation")).toContainText(
    /rest on Friday\.Administrator, .* \d\d:\d\d *$/,
  );
  await button(member, "back").click();
  await expect(entry).toBeVisible();
  await expect(entry.getByTitle("Unread")).toHaveCount(0);
  await member.goto("/CVoxtrelApp/pages/messages");
  await expect(entry).toBeVisible();

  const other = await openAs(browser, "reporter", "pushnotification");
  await expect(other.locator("main li").first()).toBeVisible();
  await expect(other.getByText("Crane")).toHaveCount(0);
});

test("an event is made with its options, its mail arrives, and a click on its link moves a chart", async ({
  page,
}) => {
  await open(page, "admin", "eventnotification");
  await expect(page.locator("#eventName")).toHaveValue("Loyalty offer");
  await button(page, "Add New Event").click();
  await button(page, "Save").click();
  await answer(page, "Please select Customer Segment", "OK");
  await page.locator("#riskId").selectOption({ label: "Site closure" });
  await tick(page, "#selCustomerGroup", "Deal Chaser");
  await tick(page, "#selRule", "Valuable and about to leave");
  await page.locator("#eventName").fill("Open day");
  await page.locator("#message2").fill(`Come and see us: ${service.url}hr-portal/.`);

  await button(page, "IVR Options").click();
  await page.locator("#resOptions0").fill("Opening hours");
  await button(page, "Add", "#IVR-options").click();
  await page.locator("#resOptions1").fill("Weekend");
  await page.locator("#followUp1").selectOption("Y");
  await page.locator("#parent1").selectOption({ label: "Opening hours" });
  await button(page, "Save", "#IVR-options").click();
  await answer(page, "Do you want to update the IVR Options", "Yes");
  await expect(page.getByText("All options are saved.")).toBeVisible();
  await button(page, "Cancel", "#IVR-options").click();
  await button(page, "SMS Options").click();
  await button(page, "Add: Root").click();
  await page.locator("#optionName").fill("Directions");
  await page.locator("#prefixMessage").fill("Reply 1 & wait");
  await button(page, "OK").click();
  await answer(page, "Do you want to update the SMS Options", "Yes");
  await expect(page.locator("#sms-options")).toBeHidden();
  await button(page, "Save").click();
  await answer(page, "Do you want to add new Event", "Yes");
  await answer(page, "Data updated successfully", "OK");
  await expect(page.getByRole("row", { name: /Open day/ })).toBeVisible();
  await button(page, "IVR Options").click();
  await expect(page.locator("#resOptions1")).toHaveValue("Weekend");

  await page.goto("/CVoxtrelApp/pages/reachOut");
  await button(page, "Send Notification: Open day").click();
  await button(page, "Send").click();
  await answer(page, "Message sent successfully.", "OK");
  await expect(page.locator("#RCHART3")).toHaveText("No Records Found");
  const link = () =>
    /Come and see us: (\S+\/v4\/\w+)\./.exec(smtp.mails.map(({ data }) => data).join())?.[1] ?? "";
  await expect.poll(link).toContain(service.url);
  await page.goto(link(), { referer: "http://webmail.example/inbox" });
  await expect(page).toHaveURL(/hr-portal\/$/);
  await page.goto("/CVoxtrelApp/pages/reachOut");
  await page.locator("#rdoFilteredReferer").check();
  await expect(page.locator("#RCHART3")).toContainText("webmail.example");
});

test("a message of one's own goes to the picked people, and a template to a company", async ({ page }) => {
  await open(page, "admin", "customreachout");
  await expect(page.locator("#notificationMessage")).not.toBeEmpty();
  await page.locator("#rdoReachoutListTypePOI").check();
  await page.locator("#notificationMessage").fill("Your locker key was found.");
  await page.locator("#rdoNotificationTypeEmail").check();
  await page.locator("#reachoutGroupList").click();
  await page.getByRole("textbox", { name: "Search" }).fill("greta h");
  await page.getByRole("checkbox", { name: "Greta Holm" }).check();
  await page.keyboard.press("Escape");
  await button(page, "Send").click();
  await expect(page.locator("#lblAffectedPersonCount")).toHaveText("1");
  await button(page, "Send", "#sendnotificationconfirm").click();
  await answer(page, "Message sent successfully.", "OK");
  const receiversOf = (words: string) => () =>
    smtp.mails.filter(({ data }) => data.includes(words)).flatMap(({ to }) => to);
  await expect.poll(receiversOf("locker key")).toEqual(["greta@norvale.example"]);

  await page.goto("/CVoxtrelApp/pages/reachoutNotification");
  await button(page, "Add Notification").click();
  await tick(page, "#companies", "Norvale Harbour Plant");
  await page.locator("#selLanguageId").selectOption("11");
  await button(page, "View Template").click();
  await expect(page.frameLocator("#templateFrameId").locator("h2")).toContainText("Klopt er iets niet?");
  await button(page, "Close", "#viewTemplate").click();
  await button(page, "Send").click();
  await button(page, "Yes").click();
  await expect.poll(receiversOf("Laat het ons weten.</h2>")).toContain("aisha@norvale.example");
});
