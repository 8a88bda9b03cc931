/*
 * Sends alerts, notifications, events and messages through the screens of those who manage them,
 * then checks what arrives with the receivers; the last test does the same for a picture on a
 * dashboard. One mail server runs per worker and its address goes into the service's settings, so
 * tests find the mails that arrived in smtp.mails. Where timing matters, an answer is held back
 * until its release function is called, and the test types or clicks in between. Screens are often
 * opened anew to tell a saved value from one that merely still stands in the form.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "@playwright/test";
import { startSmtpServer } from "../service/testing/smtp";
import { holdBack } from "./interference";
import { test as base, expect, openAs, openUserMenu, signIn } from "./people";
import { answer, button, dismiss, open, press } from "./screen";

// Here the service really sends its mails.
const test = base.extend<object, { smtp: Awaited<ReturnType<typeof startSmtpServer>> }>({
  smtp: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixtures from this pattern.
    async ({}, use) => {
      // What stands before use runs once per worker, and the close only when the worker ends. The
      // list of mails can therefore hold some from earlier tests: look for a mail by its words,
      // not by its position.
      const smtp = await startSmtpServer();
      await use(smtp);
      smtp.close();
    },
    { scope: "worker" },
  ],
  // Because the settings ask for smtp, Playwright starts the mail server before it builds them,
  // and the url is known by then.
  serviceSettings: ({ smtp }, use) => use({ SMTP_URL: smtp.url }),
});

async function tick(page: Page, field: string, entry: string) {
  await page.locator(field).click();
  // The name matches as a part of the label and without regard to case, so several boxes can fit.
  // The topmost is taken.
  const box = page.getByRole("checkbox", { name: entry }).first();
  // Unlike a click, check leaves a box ticked that is ticked already.
  await box.check();
  await page.keyboard.press("Escape");
  // While it closes, the next list may have an entry of the same name.
  await expect(box).toBeHidden();
}

test("an alert shows after a concern is sent", async ({ page, browser }) => {
  await openAs(page, "manager", "holiday-message");
  const write = async () => {
    await press(page, "Add Message");
    await press(page, "Save");
    await expect(page.locator(".holidayAddError-message1234")).toHaveText("Please enter start date.");
    const today = page.locator("[data-today]");
    for (const field of ["#startDate", "#endDate"]) {
      await page.locator(field).click();
      await expect(today).toBeVisible();
      // Leaving the field by keyboard has to close the calendar without a choice. Only then is it
      // opened again and today picked.
      await page.keyboard.press("Tab");
      await expect(today).toHaveCount(0);
      await page.locator(field).click();
      await today.last().click();
      await expect(today).toHaveCount(0);
    }
    // The text mixes real tags, an entity, an address with an ampersand and words in angle
    // brackets that are no tags. In the reporter's dialog the bold word stays bold, the link loses
    // its tag but keeps its word, and the entity becomes a dash. <staff> stays as typed, and
    // "&reg" in the address must not turn into a sign.
    await page
      .locator("#holidayMessage")
      .fill(
        "Closed today.\nWe answer <b>tomorrow</b> &ndash; <a onclick='x'>urgent</a>? <hr@norvale.example>, <staff>, <Title>, <Table 4> R&D\nhttps://a.example/?id=5&registration=open",
      );
    await press(page, "Save");
    await answer(page, "Do you want to insert new message?");
  };
  await write();
  await dismiss(page, "Message has been saved successfully.");
  // Each round is refused at first, since the first message already covers today. The form keeps
  // its text, and another company is chosen: the first round saves there, and the second meets the
  // message that the first has saved.
  for (const outcome of ["Message has been saved successfully.", "Selected date range already exists."]) {
    await write();
    await dismiss(page, "Selected date range already exists.");
    await expect(page.locator("#holidayMessage")).toHaveValue(/Closed today/);
    await page.getByLabel("Company", { exact: true }).selectOption("Norvale Harbour Plant");
    await press(page, "Save");
    await answer(page, "Do you want to insert new message?");
    await expect(page.locator(".message-dialog", { hasText: outcome })).toContainText(
      "To see it in the list, choose Norvale Harbour Plant under “Switch Company”.",
    );
    await dismiss(page, outcome);
  }
  await press(page, "Cancel");

  // On a slow line the alert arrives after the thanks.
  const reporter = await browser.newPage();
  // The hold is set before the sign-in, so that it also catches a request that the first page
  // sends while loading.
  const releaseAlert = await holdBack(reporter, "getHolidayMessageDetail");
  await signIn(reporter, "reporter");
  await reporter.locator("#selCategory").selectOption({ label: "Health and safety" });
  await reporter.locator("#selIncidentLocationId").selectOption({ label: "Workshop" });
  await reporter.locator("#commentText").fill("The door does not close.");
  await reporter.locator("#saveDetails").click();
  await expect(reporter.getByRole("dialog")).toContainText("Thank you");
  releaseAlert();
  const alert = reporter.getByRole("dialog").locator(".notice-of-the-day");
  await expect(alert.locator("b")).toHaveText("tomorrow");
  // innerText is read once, without retries, so the wait for the bold word has to come before it.
  expect(await alert.innerText()).toBe(
    "Closed today.\nWe answer tomorrow – urgent? <hr@norvale.example>, <staff>, <Title>, <Table 4> R&D\nhttps://a.example/?id=5&registration=open",
  );
  await expect(alert.locator("a")).toHaveCount(0);

  const row = page.getByRole("row", { name: /Closed today/ });
  await row.getByRole("button", { name: /^Edit/ }).click();
  await expect(page.locator("#holidayMessage")).toHaveValue(/Closed today/);
  await press(page, "Cancel");
  await row.getByTitle("Active").click();
  await answer(page, "Do you want to deactivate message.");
  await expect(row).toHaveCount(0);
  // The list leaves out inactive messages until this box is ticked. The row is looked up anew at
  // each use, so the same locator then finds it again.
  await page.locator("#isActiveHolidayMessage").check();
  await row.getByRole("button", { name: /^Edit/ }).click();
  await press(page, "Save");
  // Saving an inactive message brings up this question. After No it has to stay inactive, as the
  // row's title shows.
  await answer(page, "Do you want to activate message?", "No");
  await press(page, "Cancel");
  await expect(row.getByTitle("InActive")).toBeVisible();
});

test("a notice reaches just its audience", async ({ page, browser }) => {
  await openAs(page, "manager", "pushnotification");
  await press(page, "Add Notification");
  await press(page, "Send");
  await expect(page.locator(".schoolselection-error")).toHaveText("Please select company");
  await tick(page, "#companies", "Norvale Harbour Plant");
  await tick(page, "#userTypes", "Employee");
  // The tag in the subject is meant to be shown as typed: the member's entry is looked up below by
  // a name that contains <b>.
  await page.locator("#notificationSubjectId").fill(" Crane <b>check</b> ");
  await page.locator("#notificationMessageId").fill("100% of the cranes rest on Friday.");
  // The pattern below wants a total that begins with 1 to 9, so at least one receiver, while
  // either of the two device counts may be 0.
  await press(page, "Send");
  await expect(page.locator("#Confirm_msg")).toContainText(
    /Norvale Harbour Plant.*Employee \(without stakeholders\).*Ios:\d+Android:\d+Total user count:[1-9]/,
  );
  await expect(page.getByRole("dialog", { name: "Do you want to send notification?" })).toBeFocused();
  await press(page, "Yes");
  await expect(page.locator("#Confirm_Alert")).toContainText("Send successfully");

  const member = await openAs(await browser.newPage(), "aisha", "pushnotification");
  const entry = member.getByRole("button", { name: /Crane <b>check/ });
  await expect(entry.getByTitle("Unread")).toBeVisible();
  await expect(button(member, "Add Notification")).toHaveCount(0);
  await entry.click();
  // Message and sender run together in the pattern, because the text of neighbouring elements is
  // joined without a blank. The end has to be a time, such as 09:05.
  await expect(member.locator(".conversation")).toContainText(
    /rest on Friday\.Administrator, .* \d\d:\d\d *$/,
  );
  await press(member, "back");
  await expect(entry).toBeVisible();
  await expect(entry.getByTitle("Unread")).toHaveCount(0);
  await member.goto("/CVoxtrelApp/pages/messages");
  await expect(entry).toBeVisible();

  const other = await openAs(await browser.newPage(), "reporter", "pushnotification");
  // An entry has to be there before the absence of the notice means anything: a count of zero also
  // passes on a list that has not loaded.
  await expect(other.locator("main li").first()).toBeVisible();
  await expect(other.getByText("Crane")).toHaveCount(0);
});

test("an event is made with its options, its mail arrives, and a click on its link moves a chart", async ({
  baseURL,
  smtp,
  page,
}) => {
  await openAs(page, "admin", "eventnotification");
  // Waits until an existing event has filled the form, so that the new event is begun on a form
  // that has settled.
  await expect(page.locator("#eventName")).toHaveValue("Loyalty offer");
  await press(page, "Add New Event");
  await press(page, "Save");
  await dismiss(page, "Please select Customer Segment");
  await page.locator("#riskId").selectOption({ label: "Site closure" });
  await tick(page, "#selCustomerGroup", "Deal Chaser");
  await tick(page, "#selRule", "Valuable and about to leave");
  await page.locator("#eventName").fill("Open week");
  // The full stop belongs to the sentence. The redirect is later expected to go to the address
  // without it.
  await page.locator("#message2").fill("Come and see us: https://fair.example/stand.");

  await press(page, "IVR Options");
  await page.locator("#resOptions0").fill("Opening hours");
  await press(page.locator("#IVR-options"), "Add");
  await page.locator("#resOptions1").fill("Weekend");
  // The second option becomes a follow-up, and the next line picks the first option as its parent.
  await page.locator("#followUp1").selectOption("Y");
  await page.locator("#parent1").selectOption({ label: "Opening hours" });
  await press(page.locator("#IVR-options"), "Save");
  await answer(page, "Do you want to update the IVR Options");
  await expect(page.getByText("All options are saved.")).toBeVisible();
  await press(page.locator("#IVR-options"), "Cancel");
  await press(page, "SMS Options");
  await press(page, "Add: Root");
  await page.locator("#optionName").fill("Directions");
  await page.locator("#prefixMessage").fill("Reply 1 & wait");
  await press(page, "OK");
  await answer(page, "Do you want to update the SMS Options");
  await expect(page.locator("#sms-options")).toBeHidden();
  // The new event does not match this search, which is left standing. Its row is nevertheless
  // expected after the save.
  await press(page, "Search rule");
  await page.getByRole("searchbox", { name: "Event" }).fill("Loyalty");
  await press(page, "Search");
  // A save loads the active events, and then all of them.
  const lists = [1, 2].map(() => holdBack(page, "getEventNotificationList"));
  // Both holds have to be in place before Save is pressed, or the requests that it sets off would
  // get through.
  const releases = await Promise.all(lists);
  await press(page, "Save");
  await answer(page, "Do you want to add new Event");
  await dismiss(page, "Data updated successfully");
  // The form still holds the event just made, so this save changes it: the question now speaks of
  // the selected event, not of a new one.
  await page.locator("#eventName").fill("Open day");
  await press(page, "Save");
  await answer(page, "Do you want to update the selected Event");
  await dismiss(page, "Data updated successfully");
  // The lists come only after the event has been renamed. They must not bring its first name back,
  // so one row is expected and the other must be missing.
  for (const release of releases) release();
  await expect(page.getByRole("row", { name: /Open day/ })).toBeVisible();
  await expect(page.getByRole("row", { name: /Open week/ })).toHaveCount(0);
  await press(page, "IVR Options");
  // The options were entered before the event was first saved, and have to belong to it still
  // after both saves.
  await expect(page.locator("#resOptions1")).toHaveValue("Weekend");

  await page.goto("/CVoxtrelApp/pages/reachOut");
  await press(page, "Send Notification: Open day");
  await press(page, "Send");
  await dismiss(page, "Message sent successfully.");
  // Searches the mails anew at each call and gives undefined until one fits, which lets the poll
  // below repeat it. The group ends with the word after /v4/, so the sentence's full stop stays
  // out.
  const link = () => /Come and see us: (\S+\/v4\/\w+)\./.exec(smtp.mails.map(({ data }) => data).join())?.[1];
  await expect.poll(link).toContain(baseURL);
  const referer = "http://webmail.example/inbox";
  // With no redirects followed, the answer is the redirect itself, and its location can be read
  // without visiting the other site. The referer is what the chart is later expected to show.
  const click = await page.request.get(link() ?? "", { headers: { referer }, maxRedirects: 0 });
  expect(click.headers().location).toBe("https://fair.example/stand");
  await page.goto("/CVoxtrelApp/pages/reachOut");
  await expect(page.getByText("https://fair.example/stand ·")).toBeVisible();
  await page.locator("#rdoFilteredReferer").check();
  await expect(page.locator("#RCHART3")).toContainText("webmail.example");
});

test("an event keeps its deactivated type, and its exclude rule that has become another one", async ({
  page,
}) => {
  // Loads the screen and picks the event again, so that the checks after it see what was stored.
  const edit = async () => {
    await open(page, "eventnotification");
    await press(page, "Edit: Loyalty offer");
    // Contained text is enough here, as the type's name has "(inactive)" behind it once it is
    // deactivated.
    await expect(page.locator("#riskId option:checked")).toContainText("Overdue payment");
  };
  const saveEvent = async () => {
    await press(page, "Save");
    await answer(page, "Do you want to update the selected Event");
    await dismiss(page, "Data updated successfully");
  };
  await signIn(page, "admin");
  await edit();
  await tick(page, "#excludeRule", "Bakeries and guest houses");
  await saveEvent();
  await open(page, "rule");
  await press(page, "Edit Rule: Bakeries and guest houses");
  // From here on this is no longer an exclude rule, though the event saved before still refers to
  // it.
  await page.getByLabel("Exclude Rule").uncheck();
  await press(page, "Save");
  await dismiss(page, "Rule save successfully.");
  await open(page, "riskType");
  await press(page, "Active: Overdue payment");
  await press(page, "Yes");
  await expect(button(page, "Active: Overdue payment")).toHaveCount(0);
  // The first round saves the event with the deactivated type and the changed rule. The second
  // tells whether that save has kept them.
  for (const _ of ["saved", "and still there"]) {
    await edit();
    await expect(page.locator("#riskId option:checked")).toHaveText("Overdue payment (inactive)");
    await expect(page.locator("#excludeRule")).toHaveText("Bakeries and guest houses");
    await saveEvent();
  }
});

test("IVR options are saved beside one that a colleague has deleted", async ({ page, browser }) => {
  const openOptions = async (by: Page) => {
    await openAs(by, "admin", "eventnotification");
    await press(by, "Edit: Loyalty offer");
    await press(by, "IVR Options");
    await expect(by.locator("#resOptions1")).toHaveValue("Accept it");
  };
  const colleague = await browser.newPage();
  await openOptions(page);
  // Both have the options open before either changes them, so the first page goes on holding the
  // one that the colleague deletes.
  await openOptions(colleague);
  const saveOptions = async (by: Page) => {
    await press(by.locator("#IVR-options"), "Save");
    await answer(by, "Do you want to update the IVR Options");
    await expect(by.getByText("All options are saved.")).toBeVisible();
  };
  await colleague.locator("#resOptions0").fill("Hear it again");
  await colleague.getByRole("radio", { name: "Select row 2" }).check();
  await press(colleague.locator("#IVR-options"), "Delete");
  await answer(colleague, "Are you sure you want to Delete the IVR");
  await expect(colleague.locator("#resOptions1")).toHaveValue("Speak to somebody");
  await saveOptions(colleague);
  await expect(colleague.locator("#resOptions0")).toHaveValue("Hear it again");
  // Nothing has moved on this page: the option that the colleague now sees at index 1 still stands
  // at index 2 here, behind the deleted one.
  await page.locator("#resOptions2").fill("Speak to us");
  await saveOptions(page);
});

test("a late event list and its filter leave what was typed meanwhile", async ({ page }) => {
  const release = await holdBack(page, "getEventNotificationList");
  await openAs(page, "admin", "eventnotification");
  await page.locator("#eventName").fill("Spring fair");
  release();
  // The button belongs to an entry of the list, so pressing it waits until the held list has
  // arrived. The dialog itself is just closed again.
  await press(page, "View Statistics: Loyalty offer");
  await press(page.getByRole("dialog"), "Close");
  await page.getByLabel("Show Inactive Event Notification").check();
  await expect(page.locator("#eventName")).toHaveValue("Spring fair");

  // A step back may load the page anew, too.
  await press(page, "Edit: Help with a high bill");
  await page.reload();
  await expect(page.locator("#eventName")).toHaveValue("Help with a high bill");

  const releaseAgain = await holdBack(page, "getEventNotificationList");
  await page.reload();
  // Pressed while the list is still held: when it arrives, it must not put an event into the
  // emptied form.
  await press(page, "Add New Event");
  releaseAgain();
  await press(page, "View Statistics: Loyalty offer");
  await press(page.getByRole("dialog"), "Close");
  await expect(page.locator("#eventName")).toHaveValue("");
});

test("a message of one's own goes to the picked people, and a template to a company", async ({
  smtp,
  page,
}) => {
  await openAs(page, "admin", "customreachout");
  // The field gets a text of its own first. Typing before that could see the typed words replaced.
  await expect(page.locator("#notificationMessage")).not.toBeEmpty();
  await page.locator("#rdoReachoutListTypePOI").check();
  await page.locator("#notificationMessage").fill("Your locker key was found.");
  await page.locator("#rdoNotificationTypeEmail").check();
  await page.locator("#reachoutGroupList").click();
  const search = page.getByRole("textbox", { name: "Search" });
  const allMembers = page.getByRole("checkbox", { name: "All members" });
  await allMembers.check();
  // With all members ticked, the search must find such people and show none of them ticked. The
  // visible box comes first, as a count of zero would also pass on an empty list.
  for (const outsiders of ["(customer)", "(stakeholder)"]) {
    await search.fill(outsiders);
    await expect(page.getByRole("checkbox").first()).toBeVisible();
    await expect(page.getByRole("checkbox", { checked: true })).toHaveCount(0);
  }
  await search.fill("");
  await allMembers.uncheck();
  await search.fill("greta h");
  await page.getByRole("checkbox", { name: "Greta Holm" }).check();
  await page.keyboard.press("Escape");
  await press(page, "Send");
  await expect(page.locator("#lblAffectedPersonCount")).toHaveText("1");
  await expect(page.locator("#lblRecipients")).toHaveText("Greta Holm");
  // A colleague deactivates her meanwhile.
  await page.route("**/getPoiList", async (route) => {
    const answer = await (await route.fetch()).text();
    // Passes the service's answer on with one change: $1 puts the matched names back, and the Y
    // behind them becomes N. The stored record stays as it is.
    await route.fulfill({
      body: answer.replace(/("firstName":"Greta","lastName":"Holm","active":)"Y"/, '$1"N"'),
    });
  });
  await press(page.locator("#sendnotificationconfirm"), "Send");
  await dismiss(page, "Message sent successfully.");
  // The message still goes to the person picked before, as the mail below shows, but the picker no
  // longer offers her as chosen.
  await expect(page.locator("#reachoutGroupList")).toHaveText("None");
  // Gives a function, since the poll has to look again until the mails are in. The receivers of
  // all fitting mails form one list, so a second mail to the same person would break the exact
  // comparison.
  const receiversOf = (words: string) => () =>
    smtp.mails.filter(({ data }) => data.includes(words)).flatMap(({ to }) => to);
  await expect.poll(receiversOf("locker key")).toEqual(["greta@norvale.example"]);

  // While the templates are held, Send finds a required value missing. The fault has to vanish
  // when they arrive, without another press.
  const releaseTemplates = await holdBack(page, "getUserWiseTemplates");
  await page.goto("/CVoxtrelApp/pages/reachoutNotification");
  await press(page, "Add Notification");
  await tick(page, "#companies", "Norvale Harbour Plant");
  await tick(page, "#userTypes", "Select all");
  await press(page, "Send");
  const fault = page.getByText("Please select the required values.");
  await expect(fault).toBeVisible();
  releaseTemplates();
  await expect(fault).toBeHidden();
  await page.locator("#selLanguageId").selectOption("11");
  await press(page, "View Template");
  await expect(page.frameLocator("#templateFrameId").locator("h2")).toContainText("Klopt er iets niet?");
  await press(page.locator("#viewTemplate"), "Close");
  await press(page, "Send");
  await expect(page.locator("#Confirm_msg")).toContainText("All (without stakeholders)");
  await press(page, "Yes");
  await expect.poll(receiversOf("Laat het ons weten.</h2>")).toContain("aisha@norvale.example");
});

test("a picture in place of a chart is that of the company switched to", async ({ page }) => {
  await openAs(page, "admin", "configpage");
  await openUserMenu(page);
  await page.locator("#switch-company").click();
  await page.locator("#companyName").click();
  await page.getByRole("listbox").getByText("Norvale Harbour Plant").click();
  await press(page.getByRole("dialog"), "Go");
  // Waits for the switch to take effect, so that the chart is configured for the new company and
  // not for the one before.
  await expect(page.locator("#selProjectId")).toHaveValue("22");
  await page.locator("#selPageNames").selectOption("ReachOut");
  await press(page, "Chart 4");
  const form = page.getByRole("region", { name: /^Chart/ });
  // The path is resolved from the directory in which the tests are started.
  const buffer = await readFile("service/dashboards/demo/poster.png");
  await form
    .locator("input[type=file]")
    .setInputFiles({ name: "IMG_0412.PNG", mimeType: "image/png", buffer });
  await form.getByLabel("Graph Type", { exact: true }).selectOption("IMAGE");
  await press(page, "Save");
  await dismiss(page, "Page Configuration updated successfully.");
  await page.goto("/CVoxtrelApp/pages/reachOut");
  // naturalWidth is the width of the picture file and is 0 until it has loaded, so this waits for
  // the uploaded picture itself.
  await expect(page.locator("#RCHART1 img")).toHaveJSProperty("naturalWidth", 840);
});
