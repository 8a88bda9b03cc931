/*
 * Walks the report form, the message list and its search through a browser, with a fresh sign-in
 * at the start of the journeys. What one step stores is what a later step looks for: a report has
 * to be sent before the list can show it or the search can narrow to it. Waits for a request are
 * set up before the action that sends it and awaited afterwards. The pictures and long texts are
 * made in the code, so the limits they touch can be worked out from it.
 */
import { expect, signIn, test } from "./people";
import { goBack } from "./screen";

test("a stakeholder praises under the own name and finds it again", async ({ page }) => {
  await signIn(page, "stakeholder");
  await page.goto("/CVoxtrelApp/pages/voxtrel?first");
  await expect(page.locator(".report header")).toContainText("Report FeedbackNorvale Stakeholder");
  await expect(page.locator("#selCategory option")).toHaveText([
    "Select category",
    "Great teamwork",
    "Idea for improvement",
    "Thank a colleague",
  ]);
  await page.locator("#selCategory").selectOption("Great teamwork");
  await page.locator("#saveDetails").click();
  await expect(page.locator("#lblMsgSendError")).toHaveText("Please select location");
  await page.getByRole("button", { name: "OK" }).click();
  await page.locator("#selIncidentLocationId").selectOption("Canteen");
  // The quotes and tags have to come back as plain characters. If the list took them for markup,
  // the tags would vanish from the text compared further down.
  await page.locator("#commentText").fill('Lunch was "great" <b>today</b>.');
  // Not awaited here on purpose: the wait has to be listening before the click, or a quick request
  // would be missed.
  const sending = page.waitForRequest("**/savePoiComment");
  await page.locator("#saveDetails").click();
  // "O" goes with a report under the own name. An anonymous one carries "A", as the phone journeys
  // expect.
  expect((await sending).postDataJSON()).toMatchObject({ anonymusFlag: "O", latitude: "0", longitude: "0" });
  await expect(page.locator("#lblMsgSendErrorSuccess")).toContainText("Thank you");
  await page.keyboard.press("Escape");
  await expect(page.locator("#commentText")).toHaveValue("");

  await page.goto("/CVoxtrelApp/pages/messages");
  await expect(page.locator(".inbox-text").first()).toHaveText('Lunch was "great" <b>today</b>.');
  const search = page.locator("#txtSearchWord");
  // Typing key by key lets the field judge the semicolon as it arrives. The refusal takes away
  // that one character and leaves "lunch".
  await search.pressSequentially("lunch;");
  await expect(page.locator("#lblMsgSend")).toHaveText("Please Enter Valid Characters.");
  // Escape is released 50 ms after it went down, when the message may already be gone. The search
  // has to survive the late release.
  await page.keyboard.press("Escape", { delay: 50 });
  await expect(search).toHaveValue("lunch");
  await expect(page.locator(".inbox-row")).toHaveCount(1);
  // A mouse pastes without releasing a key.
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  await search.selectText();
  await page.evaluate(() => navigator.clipboard.writeText('"great" was LUNCH zz'));
  // The result is awaited while the keys are still down, so a search that started on key release
  // would not pass.
  await page.keyboard.down("ControlOrMeta");
  await page.keyboard.down("v");
  await expect(page.getByText("No Records Found")).toBeVisible();
  await page.keyboard.up("v");
  await page.keyboard.up("ControlOrMeta");
  await page.getByRole("button", { name: "Clear the search" }).press("Enter");
  await expect(search).toBeFocused();
  // A third row shows that the list is whole again, as the search for "lunch" had left one.
  await expect(page.locator(".inbox-row").nth(2)).toBeVisible();

  await page.locator(".inbox-row", { hasText: "Who reads what you write" }).click();
  await expect(page.locator(".conversation")).toContainText("ADMINISTRATOR");
  await expect(page.getByRole("button", { name: "Delete" })).toBeHidden();
  await goBack(page);
  await expect(page.locator("#studentInboxHeading")).toHaveText("Messages");
});

test("an opened picture is whole, or wide enough to be read", async ({ page }) => {
  await signIn(page, "reporter");
  await page.locator("#selCategory").selectOption({ index: 1 });
  await page.locator("#selIncidentLocationId").selectOption({ index: 1 });
  const buffer = await page.screenshot();
  await page.locator("#fileInput").setInputFiles({ name: "a.png", mimeType: "image/png", buffer });
  await page.locator("#saveDetails").click();
  await expect(page.locator("#lblMsgSendErrorSuccess")).toContainText("Thank you");
  // Each call adds a route, and the newest matching one answers first, so the last size given is
  // the one served. Loading the page anew makes it ask for the picture again.
  const open = async (width: number, height: number) => {
    const body = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"/>`;
    await page.route("**/*_attachment_*", (route) => route.fulfill({ contentType: "image/svg+xml", body }));
    await page.goto("/CVoxtrelApp/pages/messages");
    await page.locator(".inbox-row").first().click();
    await page.locator(".attachment-picture").click();
    return page.locator("#displayVoxtrelImageMax");
  };
  await expect(await open(3024, 4032)).toBeInViewport({ ratio: 1 });
  // These are too tall to be read when shrunk to the window. At 640 wide, the second is about
  // 4,741 high and has to be scrolled.
  for (const [width, height] of [
    [2480, 3508],
    [1080, 8000],
  ] as const)
    await expect(await open(width, height)).toHaveJSProperty("clientWidth", 640);
});

test("a text that is too long stays whole, and the field says how much fits", async ({ page }) => {
  await signIn(page, "reporter");
  await page.locator("#selCategory").selectOption({ index: 1 });
  await page.locator("#selIncidentLocationId").selectOption({ index: 1 });
  const details = page.locator("#commentText");
  // The sentence has 15 characters with its blank: 1,400 of them make 21,000, over the limit, and
  // 1,300 make the 19,500 that the counter shows below.
  await details.fill("The door jams. ".repeat(1400));
  await page.locator("#saveDetails").click();
  await expect(page.locator("#lblMsgSendError")).toContainText("up to 20,000 characters fit");
  await page.getByRole("button", { name: "OK" }).click();
  await expect(details).toHaveValue("The door jams. ".repeat(1400));
  await details.fill("The door jams. ".repeat(1300));
  await expect(page.getByText("19,500 of 20,000 characters")).toBeVisible();
  await page.locator("#saveDetails").click();
  await expect(page.locator("#lblMsgSendErrorSuccess")).toContainText("Thank you");
});

test("a field that cuts a pasted text says so once, and the rest can be searched for", async ({
  page,
  context,
}) => {
  await context.grantPermissions(["clipboard-read", "clipboard-write"]);
  await signIn(page, "manager");
  await page.goto("/CVoxtrelApp/pages/inbox");
  const search = page.locator("#txtSearchWord");
  // Thirteen sentences make 195 characters and "Ah " brings them to 198. The family is one sign of
  // 11 code units, so a cut at 200 falls inside it.
  await page.evaluate(() =>
    navigator.clipboard.writeText(`${"The door jams. ".repeat(13)}Ah 👨‍👩‍👧‍👦 and on`),
  );
  await search.press("ControlOrMeta+V");
  const complaint = () => search.evaluate((field: HTMLInputElement) => field.validationMessage);
  await expect.poll(complaint).toBe("No more than 200 characters fit here. Please check the end.");
  const searching = page.waitForRequest("**/getWorklistSearch");
  await search.press("Enter");
  // The term has to keep everything up to "Ah". What remains of the divided sign is left open.
  expect((await searching).postDataJSON().simpleSearchTerm).toMatch(/^(The door jams. ){13}Ah/);
});
