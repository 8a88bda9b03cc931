import { expect, signIn, test } from "./people";
import { inPhoneShell } from "./phone";

type Files = { document: { mimeType: string; data: string }; saved: { path: string }[] };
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
  await save.click();
  await expect(page.locator("#responseMsgDisplay")).toHaveText("Enter Text");
  await page.getByRole("button", { name: "OK" }).click();
  await page.locator("#translateTextSelect1").selectOption("nl");
  await page.getByRole("button", { name: "Translate" }).click();
  await expect(page.locator("#lblDestText1")).toHaveText("Dank je wel.");
  await save.click();
  await expect(page.locator("#studentReplyText")).toHaveValue("Dank je wel.");

  const send = async () => {
    const sending = page.waitForRequest("**/saveStudentReplyOnVoxtrel");
    await page.getByRole("button", { name: "Send", exact: true }).click();
    return (await sending).postDataJSON();
  };
  const control = page.locator("#captureImageFromCamera");
  await control.click();
  await page.getByRole("button", { name: "Take Photo" }).click();
  await expect(page.locator("#previewImage")).toBeVisible();
  const withPhoto = await send();
  expect(withPhoto.imageFileName).toMatch(/^\d{13}\.png$/);
  expect(withPhoto).not.toHaveProperty("regType");
  await expect(conversation.last().getByRole("img")).toBeVisible();

  await page.evaluate(() => {
    (window as unknown as Shell).phoneFiles.document.mimeType = "text/plain";
  });
  await control.click();
  await page.getByRole("button", { name: "Choose PDF" }).click();
  await expect(page.locator("#lblMsgSend")).toHaveText("Choose Pdf");
  await page.getByRole("button", { name: "OK" }).click();
  await page.evaluate(() => {
    (window as unknown as Shell).phoneFiles.document.mimeType = "application/pdf";
  });
  await page.getByRole("button", { name: "Choose PDF" }).click();
  await expect(page.locator("#lblMsgSend")).toHaveText("PDF Uploaded Successfully");
  await page.getByRole("button", { name: "OK" }).click();
  expect((await send()).imageFileName).toMatch(/^\d{13}\.pdf$/);

  // The first tap only asks whether the phone's storage may be used.
  const document = conversation.last().getByRole("link");
  const saved = () => page.evaluate(() => (window as unknown as Shell).phoneFiles.saved.map((f) => f.path));
  await document.click();
  await expect.poll(saved).toEqual([]);
  await document.click();
  await expect(page.locator("#lblMsgSend")).toHaveText("File Downloaded successfully");
  expect(await saved()).toEqual(["Download/attachment.pdf"]);
});
