/*
 * Follows reports and replies through what interrupts them on a phone: a lost network, a session
 * that ends, a reload, or an application closed behind its camera. Helpers make photos and PDFs in
 * memory, fill in the form and act as the manager in a separate browser context. Interruptions
 * come from routes that abort, refuse or delay a request, and they are in place before the tap
 * that sends it. Drafts pass from one page to the next through the browser's storage, so the order
 * of closing, opening and signing in matters within a journey.
 */
import type { Browser, Page } from "@playwright/test";
import { pdfWith } from "../service/testing/documents";
import { returnTo } from "./cases";
import { call } from "./endpoints";
import { holdBack, refusal, refuseOnce } from "./interference";
import { expect, signIn, signOut, test } from "./people";
import { inPhoneShell, openCamera, pressBack, signInOnPhone } from "./phone";
import { dismiss, downloaded, goBack } from "./screen";

// The recorder of failed journeys asks for the previews of pictures, which the page's policy denies it.
test.use({ expectedErrors: [/blob:|ERR_INTERNET_DISCONNECTED|ERR_FAILED/] });

/** A picture as phones make them: large, and with the place where it was taken. */
async function photo(page: Page, name: string, width = 1200, height = width * 0.75) {
  // The page's canvas serves as the JPEG encoder, so the page has to be open still. A data URL has
  // its base64 part after the comma.
  const base64 = await page.evaluate(
    ({ width, height }) => {
      const canvas = Object.assign(document.createElement("canvas"), { width, height });
      const context = canvas.getContext("2d") as CanvasRenderingContext2D;
      context.fillStyle = "#c53";
      context.fillRect(0, 0, width / 2, width / 2);
      return canvas.toDataURL("image/jpeg").split(",")[1] ?? "";
    },
    { width, height },
  );
  const drawn = Buffer.from(base64, "base64");
  const notes = Buffer.from("Exif\0\0MM\0*\0\0\0\x08\0\0\0\0\0\0 51.5007 -0.1246", "latin1");
  // A JPEG begins with a two-byte marker, and the Exif segment goes right behind it. Its length
  // counts its own two bytes: 36 bytes of notes give 38. The high byte is fixed at 0, so the notes
  // may not grow beyond 253 bytes.
  const head = Buffer.from([0xff, 0xe1, 0, notes.length + 2]);
  const buffer = Buffer.concat([drawn.subarray(0, 2), head, notes, drawn.subarray(2)]);
  return { name, mimeType: "image/jpeg", buffer };
}
/**
 * The second argument lets a journey ask for a PDF just at the size limit. The others take the
 * small default.
 */
const pdf = (name: string, bytes = 400) => ({
  name,
  mimeType: "application/pdf",
  buffer: pdfWith("", bytes),
});

/**
 * Leaves the anonymity box and the attachment as they are, so a journey sets those itself, before
 * or after.
 */
async function fill(page: Page, details: string) {
  await page.locator("#selCategory").selectOption({ label: "Health and safety" });
  await page.locator("#selIncidentLocationId").selectOption({ label: "Workshop" });
  await page.locator("#commentText").fill(details);
}

/** The manager asks back about the newest concern that holds these words. */
async function ask(browser: Browser, words: string, question: string) {
  // A page made by the browser itself gets its own context, so the manager's session does not
  // replace that of the reporter.
  const page = await browser.newPage();
  await signIn(page, "manager");
  const who = { projectId: -1, userId: 103, clientId: 11, languageId: 1 };
  const root = "restVoxtrelWorkListWsUrl";
  // Without a list in the answer, the empty default makes the expectation below fail with a
  // readable difference instead of an error on undefined.
  const { searchedComments = [] } = await call(page, root, "getWorklistSearch", {
    ...who,
    fromPageNumber: 1,
    toPageNumber: 10,
    simpleSearchTerm: words,
  });
  // An array has to match in length too, so the words must find exactly one concern. That makes it
  // right to take the first entry below. The name also shows that the manager is not told who
  // wrote it.
  expect(searchedComments).toMatchObject([{ studentFullName: "Anonymous" }]);
  // The question is percent-encoded like the text that the form sends, where a blank becomes %20.
  const { responseCode } = await call(page, root, "saveTeacherReplyOnVoxtrel", {
    workListId: String(searchedComments[0]?.voxtrelId),
    ...who,
    status: "New",
    replyAction: "TeacherRequest",
    replyComment: encodeURIComponent(question),
  });
  expect(responseCode).toBe(100);
  // Closes the whole context, which also ends the page that was opened in it.
  await page.context().close();
}

test("from a report with a photo to the answer, and back with a document", async ({ page, browser }) => {
  await signIn(page, "greta");
  await expect(page.locator("#chkAnonymusValue")).toBeChecked();
  await expect(page.locator("#displayTotalCount")).toHaveText("1");
  await fill(page, "The ladder in bay 7 is broken.");
  // Choosing the picture is expected to start a worker. The listener comes first, as the worker
  // may start before the file input returns.
  const worker = page.waitForEvent("worker");
  await page.locator("#fileInput").setInputFiles(await photo(page, "IMG_1.JPG", 1200, 2400));
  await worker;
  const sending = page.waitForRequest("**/savePoiComment");
  await page.locator("#saveDetails").click();
  const report = (await sending).postDataJSON();
  expect(report).toMatchObject({
    anonymusFlag: "A",
    commentText: "The%20ladder%20in%20bay%207%20is%20broken.",
  });
  // Thirteen digits stand in place of IMG_1.JPG, so the name the file had on the phone does not
  // travel with an anonymous report.
  expect(report.imageFileName).toMatch(/^\d{13}\.jpeg$/);
  // Latin-1 turns each byte into one character, so the notes that photo() put in would be found if
  // they were still in the picture.
  expect(Buffer.from(report.imageData, "base64").toString("latin1")).not.toMatch(/Exif|51\.5007/);
  const sent = page.locator("#lblMsgSendErrorSuccess");
  await expect(sent).toContainText("Thank you for sharing your feedback.");

  await ask(browser, "ladder in bay 7", "Who else knows?");
  await page.getByRole("button", { name: "OK" }).click();
  // The badge stood at 1 after the sign-in, and the manager's question raises it without a reload.
  await expect(page.locator("#displayTotalCount")).toHaveText("2");
  await page.locator(".message-badge").click();
  // One failure only: the route is used up by the first load, and the next attempt reaches the
  // service.
  await page.route("**/*.jpeg", (route) => route.abort(), { times: 1 });
  const broken = page.waitForEvent("requestfailed");
  await page.getByRole("button", { name: "Who else knows?" }).click();
  await broken;
  const conversation = page.locator(".conversation li");
  await expect(conversation).toHaveCount(2);
  await expect(conversation.last()).toContainText("Helen Brandt");
  // The picture whose load broke off comes when the owner looks again.
  await expect(page.locator(".conversation img")).toHaveJSProperty("naturalWidth", 0);
  await returnTo(page);
  await expect(page.locator(".conversation img")).toHaveJSProperty("naturalWidth", 1200);
  await page.locator(".conversation .attachment-picture").click();
  const enlarged = page.locator("#displayVoxtrelImageMax");
  // The angles merely name the two passes. The first looks at the picture as it opens, the second
  // after one click. A photo of 1200 by 2400 has to fit the screen both times, and 0.99 leaves
  // room for rounding.
  for (const _angle of [0, 90]) {
    await expect(enlarged).toBeInViewport({ ratio: 0.99 });
    await enlarged.click();
  }
  await page.keyboard.press("Escape");

  await page.locator("#studentReplyText").fill("Everybody in the early shift.");
  await page.locator("#fileInput").setInputFiles(pdf("Rota of May.pdf"));
  await page.getByRole("button", { name: "Send", exact: true }).click();
  await expect(conversation.last()).toContainText("Everybody in the early shift.");
  await expect(page.locator("#studentReplyText")).toHaveValue("");
  // The link is clicked inside the helper, so that the download is caught as it starts. It arrives
  // under a neutral name, not as "Rota of May.pdf", and the page stays where it was.
  const saved = await downloaded(page, () => conversation.last().getByRole("link").click());
  expect(saved.name).toBe("attachment.pdf");
  await expect(page).toHaveURL(/messages$/);

  // Holding the request back keeps the overlay on screen long enough to be seen. A quick answer
  // could remove it before the check.
  const release = await holdBack(page, "escalateIncidentReport");
  const escalate = page.getByRole("button", { name: "Escalate" });
  // A click scrolls its target into view by itself. Doing that beforehand makes the position
  // measured next the one from which the click really starts.
  await escalate.scrollIntoViewIfNeeded();
  const place = await page.evaluate(() => scrollY);
  await escalate.click();
  await expect(page.locator("#divOverLay")).toBeVisible();
  release();
  await expect(page.locator("#lblMsgSend")).toHaveText("Escalation done successfully");
  await page.getByRole("button", { name: "OK" }).click();
  await expect(escalate).toBeHidden();
  // The button that had the focus is gone, so the heading takes it. The next line makes sure that
  // this does not scroll the page.
  await expect(page.getByRole("heading", { level: 1 })).toBeFocused();
  expect(await page.evaluate(() => scrollY)).toBe(place);
  await goBack(page);
  await page.locator("#txtSearchWord").fill("bay 7");
  await expect(page.locator(".inbox-row")).toHaveCount(1);
  await refuseOnce(page, "loadVoxtrelDetailsByVoxtrelId");
  // The same request is delayed and refused. While it is held, Delete has to be disabled, and once
  // show() lets it go, the refusal appears.
  const show = await holdBack(page, "loadVoxtrelDetailsByVoxtrelId");
  await page.locator(".inbox-row").click();
  await expect(page.getByRole("button", { name: "Delete" })).toBeDisabled();
  show();
  await dismiss(page, refusal);
  // A load that was refused must not pass for an empty list.
  await expect(page.getByText("You do not have any messages.")).toBeHidden();
  await page.getByRole("button", { name: "Refresh" }).click();
  await expect(conversation.first()).toBeVisible();
  await page.getByRole("button", { name: "Delete" }).click();
  await page.getByRole("button", { name: "Yes" }).click();
  await expect(page.locator("#lblMsgSend")).toHaveText("Message has been deleted successfully.");
  // Waits for the list to be there first. The check that follows would also pass on a page that
  // has not drawn its rows yet.
  await expect(page.locator(".inbox-row").first()).toBeVisible();
  await expect(page.locator(".inbox-row", { hasText: "early shift" })).toBeHidden();
  await expect(page.getByRole("heading", { level: 1 })).toBeFocused();
});

test("what was written waits through a wrong tap, a lost network and a session that ran out", async ({
  page,
  context,
}) => {
  await signIn(page, "lena");
  const words = "I have been writing this for half an hour.";
  // Compares the whole draft, not just its text. The width of the preview shows that the picture
  // itself came back, which its name alone would not prove.
  const isThere = async () => {
    await expect(page.locator("#commentText")).toHaveValue(words);
    await expect(page.locator("#selCategory option:checked")).toHaveText("Health and safety");
    await expect(page.locator("#selIncidentLocationId option:checked")).toHaveText("Workshop");
    await expect(page.locator(".attachment-name")).toHaveText("IMG_2.JPG");
    await expect(page.locator("#previewImage")).toHaveJSProperty("naturalWidth", 1200);
    await expect(page.locator("#chkAnonymusValue")).not.toBeChecked();
  };
  await fill(page, words);
  // The box is ticked by default, so a draft that lost this choice would show up as anonymous.
  await page.locator("#chkAnonymusValue").uncheck();
  await page.locator("#fileInput").setInputFiles(await photo(page, "IMG_2.JPG"));
  await expect(page.locator(".attachment-name")).toHaveText("IMG_2.JPG");
  await expect(page.locator("#fileBrowserUpload")).toContainText("Another one replaces it.");
  await page.locator(".message-badge").click();
  await page.waitForURL("**/messages");
  await goBack(page);
  await isThere();

  // The second press meets an empty form. It must not replace what Undo brings back with that
  // emptiness.
  for (let press = 0; press < 2; press++) await page.getByRole("button", { name: "Reset" }).click();
  await expect(page.locator("#commentText")).toHaveValue("");
  await expect(page.locator("#chkAnonymusValue")).toBeChecked();
  await page.locator("#saveDetails").click();
  await dismiss(page, "Please select category");
  // Another kind and another category are chosen before Undo, which has to put the earlier
  // category back over them.
  await page.getByText("Positive", { exact: true }).click();
  await page.locator("#selCategory").selectOption({ label: "Great teamwork" });
  await page.getByRole("button", { name: "Undo" }).click();
  await expect(page.locator("#commentText")).toBeFocused();
  await isThere();

  await context.setOffline(true);
  await page.locator(".toggle-panel").click();
  await page.locator("#menuHolder386 a").click();
  await expect(page.getByRole("dialog")).toContainText("Network Connectivity is UnAvailable");
  await page.getByRole("button", { name: "OK" }).click();
  // The point counts from the button's top left corner, so the tap lands there and not in the
  // middle, where a click goes by default.
  await page.getByRole("button", { name: "Close the menu" }).click({ position: { x: 340, y: 300 } });
  await page.locator("#commentText").press("End");
  // Changes the text while there is no network and takes the change back, so the draft can still
  // be compared with the same words.
  await page.locator("#commentText").pressSequentially("!");
  await page.locator("#commentText").press("Backspace");
  await context.setOffline(false);
  await isThere();

  // The 401 stands in the body while the HTTP status is 200, so the page has to recognise the
  // ended session from the answer's content.
  await page.route("**/savePoiComment", (route) => route.fulfill({ json: { responseCode: 401 } }));
  await page.locator("#saveDetails").click();
  await expect(page.getByRole("dialog")).toContainText("What you have written is kept.");
  await page.getByRole("button", { name: "OK" }).click();
  await page.waitForURL("**/index");
  // The same person comes back after a session that ran out and finds the draft. After the
  // deliberate sign-out below, the same sign-in finds an empty form.
  await signIn(page, "lena");
  await isThere();

  await signOut(page);
  await page.waitForURL("**/index");
  await signIn(page, "lena");
  await expect(page.locator("#commentText")).toHaveValue("");
  await expect(page.locator(".attachment-field")).not.toContainText("IMG_2.JPG");

  await page.locator("#commentText").fill(words);
  await page.getByRole("button", { name: "Reset" }).click();
  await expect(page.getByRole("button", { name: "Undo" })).toBeVisible();
  // New writing withdraws the offer, as an Undo taken now would put the old draft in place of the
  // new text.
  await page.locator("#commentText").fill("Something else.");
  await expect(page.getByRole("button", { name: "Undo" })).toHaveCount(0);
});

test("a reply waits in its conversation after a reload, and for whoever has to sign in again", async ({
  page,
}) => {
  await signIn(page, "reporter");
  await page.locator(".message-badge").click();
  await page.locator(".inbox-row", { hasText: "That helps" }).click();
  const reply = page.locator("#studentReplyText");
  await expect(reply).toHaveAccessibleDescription(/^Your personal information will not be exposed/);
  await reply.fill("I shall be there at noon.");
  // The reply field is looked for straight after the reload, so the open conversation has to come
  // back along with the text.
  await page.reload();
  await expect(reply).toHaveValue("I shall be there at noon.");
  // The menu leads to the list.
  await page.locator(".toggle-panel").click();
  await page.locator("#menuHolder386 a").click();
  await page.locator(".inbox-row", { hasText: "That helps" }).click();
  await expect(reply).toHaveValue("I shall be there at noon.");
  await page.route("**/saveStudentReplyOnVoxtrel", (route) => route.fulfill({ json: { responseCode: 401 } }));
  await page.locator("#btnSaveTeacherReply").click();
  await dismiss(page, "What you have written is kept.");
  await page.waitForURL("**/index");
  await signIn(page, "reporter");
  // No row is clicked after this sign-in: it has to lead back into the conversation, not merely
  // keep the reply.
  await expect(reply).toHaveValue("I shall be there at noon.");
  await goBack(page);
  // One under her own name.
  await page.locator(".inbox-row", { hasText: "Passed on to HR" }).click();
  // The note about personal information belongs to anonymous reports. Under the own name it would
  // promise something untrue.
  await expect(reply).toHaveAccessibleDescription("");
});

test("a page that was opened without a network loads again when that is back", async ({ page }) => {
  await signIn(page, "lena");
  // Runs before the scripts of every document loaded from now on. The page therefore keeps being
  // told that it is offline, even once requests get through.
  await page.addInitScript(() => Object.defineProperty(navigator, "onLine", { value: false }));
  await page.route("**/index", (route) => route.abort("internetdisconnected"));
  await page.goto("/CVoxtrelApp/pages/messages");
  await expect(page.getByRole("dialog")).toContainText("Network Connectivity is UnAvailable");
  // The page is expected to probe the network with HEAD requests. A failed one shows that the
  // probing has begun.
  await page.waitForEvent("requestfailed", (request) => request.method() === "HEAD");
  // The wait for the load is started before the route is lifted. As the browser still reports no
  // network, a probe that succeeds is what can bring the page back.
  await Promise.all([page.waitForEvent("load"), page.unroute("**/index")]);
});

test("in the application a report outlives its end, but neither the sign-out nor a browser's tab", async ({
  page,
  context,
}) => {
  const words = "The guard rail is loose.";
  // The words are handed over as an argument, since the function runs in the page and cannot see
  // this scope. They must hold nothing that JSON escapes, such as quotes, or they would not be
  // found.
  const isOnDevice = (tab: Page) =>
    tab.evaluate((words) => JSON.stringify({ ...localStorage }).includes(words), words);
  // Imitates the moment when the owner switches away: the page reads as hidden and is told of the
  // change.
  const putBehind = (tab: Page) =>
    tab.evaluate(() => {
      Object.defineProperty(document, "hidden", { value: true });
      document.dispatchEvent(new Event("visibilitychange"));
    });
  // Each opening is a new page in the same context, so it shares local storage with the one before
  // but starts with an empty session storage. The shell has to be in place before the first
  // address loads.
  const open = async (latePicture?: string) => {
    const application = await context.newPage();
    const windows = await inPhoneShell(application, { latePicture });
    await application.goto("/");
    return { application, windows };
  };
  const isThere = async (application: Page) => {
    await expect(application.locator("#commentText")).toHaveValue(words);
    await expect(application.locator("#previewImage")).toHaveJSProperty("naturalWidth", 1200);
  };
  await signIn(page, "lena");
  await fill(page, words);
  await putBehind(page);
  // The counterpart to what follows: a tab in an ordinary browser leaves nothing of the report in
  // local storage.
  expect(await isOnDevice(page)).toBe(false);
  // Drawn now because the page is closed next, and photo() needs it open. Just the bytes are used,
  // so the name stays empty.
  const late = (await photo(page, "")).buffer.toString("base64");
  // An application would go on with the session of its own open page.
  await page.close();

  const first = await open();
  await signInOnPhone(first, "lena");
  await fill(first.application, words);
  await first.application.getByRole("button", { name: "Take Photo" }).click();
  // The first picture is one pixel wide. The late one is 1200 wide, so isThere() can tell that it
  // took the place of the first after the restart.
  await expect(first.application.locator("#previewImage")).toHaveJSProperty("naturalWidth", 1);
  // The camera is open when the page goes to the background and closes, so this picture has nobody
  // to receive it yet.
  await openCamera(first.application);
  await putBehind(first.application);
  await first.application.close();

  const second = await open(late);
  await isThere(second.application);
  await second.application.locator(".message-badge").click();
  await second.application.waitForURL("**/messages");
  await pressBack(second.application);
  await isThere(second.application);
  // The first press led from the messages back to the form. On the form there is nothing to go
  // back to, and the application is put away.
  await pressBack(second.application);
  await expect.poll(() => second.application.evaluate("phoneFiles.isPutAway")).toBe(true);
  // The session ends as well: the name and the report are still there.
  await putBehind(second.application);
  // Replaces the stored token with one that cannot be valid, so the next opening has to ask for a
  // sign-in.
  await second.application.evaluate(() => localStorage.setItem("jwtToken", "over"));
  await second.application.close();

  const third = await open();
  await expect(third.application.locator("#txtLoginName")).toHaveValue("lena");
  await signInOnPhone(third, "lena");
  await isThere(third.application);
  // Signing out is what ends the keeping: the login name and the report both leave the device.
  await signOut(third.application);
  await expect(third.application.locator("#txtLoginName")).toHaveValue("");
  expect(await isOnDevice(third.application)).toBe(false);
});

test("a photo for an answer goes nowhere else when Android ends the application behind its camera", async ({
  page,
  context,
}) => {
  const open = async (application: Page, latePicture?: string) => {
    const windows = await inPhoneShell(application, { latePicture });
    await application.goto("/");
    return { application, windows };
  };
  const openConversation = (application: Page) =>
    application.locator(".inbox-row", { hasText: "Thank you for telling us. Do" }).click();
  const first = await open(page);
  await signInOnPhone(first, "aisha");
  await page.locator(".message-badge").click();
  await openConversation(page);
  await openCamera(page);
  // Drawn while the page is still open, then handed to the next opening as the picture that the
  // camera delivers late.
  const taken = (await photo(page, "")).buffer.toString("base64");
  await page.close();

  const { application } = await open(await context.newPage(), taken);
  await application.waitForURL("**/messages");
  await application.goto("/CVoxtrelApp/pages/voxtrel");
  // The form for a new report is looked at first. If the photo had landed there, it would no
  // longer offer to take one.
  await expect(application.getByRole("button", { name: "Take Photo" })).toBeVisible();
  await application.goto("/CVoxtrelApp/pages/messages");
  await openConversation(application);
  await expect(application.locator("#previewImage")).toHaveJSProperty("naturalWidth", 1200);
});

test("what cannot be attached is refused in words, and the text stays", async ({ page }) => {
  await signIn(page, "pavel");
  await fill(page, "See the file.");
  const types = "Please select gif/jpeg/jpg/png/bmp image/pdf formats only.";
  const size = "Can not upload PDF, size should be less than 10MB";
  // Pairs of a file and the message it earns. The third has the name and type of a PNG but other
  // content, so the form has to look into the file. The constant typing keeps the pairs apart for
  // the loop.
  const files = [
    [{ name: "a.txt", mimeType: "text/plain", buffer: Buffer.from("a") }, types],
    [{ name: "a.tiff", mimeType: "image/tiff", buffer: Buffer.from("a") }, types],
    [{ name: "not-a-picture.png", mimeType: "image/png", buffer: Buffer.from("<svg/>") }, types],
    [
      { name: "not-here-yet.pdf", mimeType: "application/pdf", buffer: Buffer.alloc(0) },
      "The file is empty.",
    ],
    [pdf("large.pdf", 11_010_048), size],
  ] as const;
  for (const [file, message] of files) {
    await page.locator("#fileInput").setInputFiles({ ...file });
    await expect(page.locator("#lblMsgSendError")).toHaveText(message);
    await page.getByRole("button", { name: "OK" }).click();
    await expect(page.locator("#previewImage")).toBeHidden();
  }
  // One byte less than the PDF that was just refused, and it is taken.
  const largest = pdf("fits.pdf", 11_010_047);
  await page.locator("#fileInput").setInputFiles(largest);
  await expect(page.getByText("fits.pdf")).toBeVisible();
  // A refused file must not push out the one attached before it.
  await page.locator("#fileInput").setInputFiles({ ...files[1][0] });
  await expect(page.locator("#lblMsgSendError")).toHaveText(types);
  await page.getByRole("button", { name: "OK" }).click();
  await expect(page.getByText("fits.pdf")).toBeVisible();
  // The browser keeps nothing so large through a detour.
  await page.reload();
  await expect(page.getByRole("alert")).toHaveText(
    "fits.pdf This file could not be kept. Please attach it again.",
  );
  // Attaching the file again settles the notice, which then disappears.
  await page.locator("#fileInput").setInputFiles(largest);
  await expect(page.getByRole("alert")).toHaveCount(0);
  await page.getByRole("button", { name: "Remove Image" }).click();
  await expect(page.getByRole("dialog")).toContainText("Are you sure to delete this image?");
  await page.getByRole("button", { name: "Yes" }).click();
  // The button that was pressed is gone with the attachment, so the focus moves to the place where
  // a new one can be chosen.
  await expect(page.locator("#fileBrowserUpload")).toBeFocused();
  // Blanks do not count as text, and the attachment was just removed, so there is nothing to send.
  await page.locator("#commentText").fill("  ");
  await page.locator("#saveDetails").click();
  await expect(page.locator("#lblMsgSendError")).toHaveText("Select the image / pdf or enter comment text");
  await page.getByRole("button", { name: "OK" }).click();

  // Only the service can tell that the author's name would go with it.
  const locked = { name: "locked.pdf", mimeType: "application/pdf", buffer: Buffer.from("%PDF-1.7 locked") };
  await page.locator("#fileInput").setInputFiles(locked);
  await page.locator("#saveDetails").click();
  await expect(page.locator("#lblMsgSendError")).toContainText("Please send it as a picture");
});

test.describe("a report that does not arrive", () => {
  // Replaces the file's list within this group. A message about a disconnected network counts as
  // unexpected here.
  test.use({ expectedErrors: [/ERR_FAILED|blob:/] });

  test("has its lists asked for again where they did not come", async ({ page }) => {
    await signIn(page, "samuel");
    // The reload uses up the first failure and the first Refresh the second, so the second Refresh
    // gets the categories.
    await page.route("**/loadCategoriesList", (route) => route.abort(), { times: 2 });
    await page.reload();
    await dismiss(page, "Network Connectivity is UnAvailable");
    await page.getByRole("button", { name: "Refresh" }).click();
    await dismiss(page, "Network Connectivity is UnAvailable");
    await page.getByRole("button", { name: "Refresh" }).click();
    await page.locator("#selCategory").selectOption("Health and safety");
    await expect(page.getByRole("button", { name: "Refresh" })).toHaveCount(0);
  });

  test("stays on the form, and two taps send one", async ({ page }) => {
    await signIn(page, "samuel");
    await fill(page, "Nothing of this may be lost.");
    await page.locator("#fileInput").setInputFiles(pdf("proof.pdf"));
    // Taken from the front, one per request. A request too many would find the list empty and be
    // refused, besides raising the count.
    const answers = ["lost", "refused", "stored"];
    let requests = 0;
    await page.route("**/savePoiComment", async (route) => {
      requests++;
      const answer = answers.shift();
      if (answer === "lost") return route.abort();
      return route.fulfill({ json: { responseCode: answer === "stored" ? "100" : "300" } });
    });
    // Closes the message first, as it lies over the form, and then looks for the text, the
    // category and the file.
    const isWhole = async () => {
      await page.getByRole("button", { name: "OK" }).click();
      await expect(page.locator("#commentText")).toHaveValue("Nothing of this may be lost.");
      await expect(page.locator("#selCategory option:checked")).toHaveText("Health and safety");
      await expect(page.getByText("proof.pdf")).toBeVisible();
    };
    await page.locator("#saveDetails").click();
    await expect(page.getByRole("dialog")).toContainText("Network Connectivity is UnAvailable");
    await isWhole();
    await page.locator("#saveDetails").click();
    await expect(page.locator("#lblMsgSendError")).toHaveText("The report is not sent");
    await isWhole();
    const release = await holdBack(page, "savePoiComment");
    // Both clicks happen within one task of the page, with no answer or redraw in between. Clicks
    // by the test would wait until the button can be used again.
    await page.locator("#saveDetails").evaluate((button: HTMLElement) => {
      button.click();
      button.click();
    });
    await page.keyboard.press("Enter");
    release();
    await expect(page.locator("#lblMsgSendErrorSuccess")).toBeVisible();
    // One lost, one refused and one stored. The second click and the Enter key added none.
    expect(requests).toBe(3);
  });

  test("arrives once when its page is left while it is sent, and it is sent again", async ({ page }) => {
    await signIn(page, "samuel");
    const words = "The guard rail is loose.";
    await fill(page, words);
    // Hands the promise's resolver to the route below, which calls it once the service has
    // answered.
    let stored = () => {};
    const isStored = new Promise<void>((resolve) => {
      stored = resolve;
    });
    // The answer finds nobody any more.
    await page.route("**/savePoiComment", (route) => route.fetch().then(stored), { times: 1 });
    // The route passes the report on but gives the page no answer, so for the page it remains
    // unsent although the service has it.
    await page.locator("#saveDetails").click();
    await isStored;
    await page.reload();
    await expect(page.locator("#commentText")).toHaveValue(words);
    // The route was good for one request, so this one goes straight through. The service has to
    // recognise the report, as the list may show it once.
    await page.locator("#saveDetails").click();
    await expect(page.locator("#lblMsgSendErrorSuccess")).toBeVisible();
    await page.goto("/CVoxtrelApp/pages/messages");
    await expect(page.locator(".inbox-row", { hasText: words })).toHaveCount(1);
  });
});
