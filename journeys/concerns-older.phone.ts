/*
 * Takes one conversation on the older messages page through translating a reply, sending a photo
 * and a PDF, and saving that PDF to the phone. The test and the page meet in window.phoneFiles:
 * the test puts there what the file chooser will return, and reads there what has been saved. The
 * steps build on each other, since the document downloaded at the end is the one sent just before.
 */
import { pdfWith } from "../service/testing/documents";
import { expect, signIn, test } from "./people";
import { denyCamera, inPhoneShell } from "./phone";
import { dismiss } from "./screen";

/**
 * Without a document, the chooser behaves as if the person went back without picking one. The data
 * is in base64.
 */
type Files = { document?: { mimeType: string; data: string }; saved: Record<string, string> };
type Shell = Window & { phoneFiles: Files };

test("the older messages page translates, and takes photos and documents from the phone", async ({
  page,
}) => {
  await signIn(page, "aisha");
  await inPhoneShell(page);
  await page.goto("/CVoxtrelApp/pages/inbox-student");
  await page.locator(".inbox-row", { hasText: "Thank you for telling us. Do" }).click();
  const conversation = page.locator(".conversation li");
  await expect(conversation.last()).toContainText(/Helen Brandt, .* \d\d:\d\d\s*$/);

  await page.locator("#studentReplyText").fill("Thank you.");
  await page.getByRole("button", { name: "Change Language" }).click();
  const save = page.getByRole("button", { name: "Save" });
  // Nothing has been translated yet, so there is nothing to save.
  await save.click();
  await expect(page.locator("#responseMsgDisplay")).toHaveText("Enter Text");
  await page.getByRole("button", { name: "OK" }).click();
  await page.locator("#translateTextSelect1").selectOption("nl");
  const translate = page.getByRole("button", { name: "Translate" });
  // Pressed by keyboard, because the focus has to stay on the button after the translation
  // arrives.
  await translate.press("Enter");
  await expect(page.locator("#lblDestText1")).toHaveText("Dank je wel.");
  await expect(translate).toBeFocused();
  await save.click();
  await expect(page.locator("#studentReplyText")).toHaveValue("Dank je wel.");
  await page.locator("#studentReplyText").fill("Please call me.");
  await page.getByRole("button", { name: "Change Language" }).click();
  // Opened again, the dialog takes the reply as it now stands and has dropped the earlier
  // translation.
  await expect(page.locator("#lblSourceText1")).toHaveValue("Please call me.");
  await expect(page.locator("#lblDestText1")).toBeEmpty();
  await page.getByRole("button", { name: "Close" }).click();

  const send = async () => {
    // Starts waiting before the click, so the request cannot slip by. What the page sent is
    // returned for checking.
    const sending = page.waitForRequest("**/saveStudentReplyOnVoxtrel");
    await page.getByRole("button", { name: "Send", exact: true }).click();
    return (await sending).postDataJSON();
  };
  const control = page.locator("#captureImageFromCamera");
  await control.click();
  await denyCamera(page);
  await page.getByRole("button", { name: "Take Photo" }).click();
  await dismiss(page, "it may use the camera");
  // The refusal applied to the first attempt only; the second one gets its picture.
  await page.getByRole("button", { name: "Take Photo" }).click();
  await expect(page.locator("#previewImage")).toBeVisible();
  const withPhoto = await send();
  expect(withPhoto.imageFileName).toMatch(/^\d{13}\.png$/);
  expect(withPhoto).not.toHaveProperty("regType");
  await expect(conversation.last().getByRole("img")).toBeVisible();

  const alerts: string[] = [];
  // push returns the new length, which is at least 1, so dismiss runs each time. With a listener
  // in place, a dialog left open would block the page.
  page.on("dialog", (dialog) => alerts.push(dialog.message()) && dialog.dismiss());
  const data = pdfWith().toString("base64");
  const chooseFile = async (mimeType?: string) => {
    await page.evaluate(
      (document) => {
        (window as unknown as Shell).phoneFiles.document = document;
      },
      mimeType ? { mimeType, data } : undefined,
    );
    await page.getByRole("button", { name: "Choose PDF" }).click();
  };
  await control.click();
  await chooseFile();
  await chooseFile("text/plain");
  await expect(page.locator("#lblMsgSend")).toHaveText("Choose Pdf");
  // Checked after the message about the wrong type, which gives an alert from the first, empty
  // choice time to turn up.
  expect(alerts, "after going back without a file").toEqual([]);
  await page.getByRole("button", { name: "OK" }).click();
  await chooseFile("application/pdf");
  await expect(page.locator("#lblMsgSend")).toHaveText("PDF Uploaded Successfully");
  await page.getByRole("button", { name: "OK" }).click();
  expect((await send()).imageFileName).toMatch(/^\d{13}\.pdf$/);

  // The first tap only asks whether the phone's storage may be used.
  const document = conversation.last().getByRole("link");
  const saved = () => page.evaluate(() => Object.keys((window as unknown as Shell).phoneFiles.saved));
  await document.click();
  await expect.poll(saved).toEqual([]);
  // Saving the same document twice has to leave two files, so the second must not replace the
  // first.
  for (const count of [1, 2]) {
    await document.click();
    await expect(page.locator("#lblMsgSend")).toHaveText("File Downloaded successfully");
    expect(await saved()).toHaveLength(count);
    await page.getByRole("button", { name: "OK" }).click();
  }
});
