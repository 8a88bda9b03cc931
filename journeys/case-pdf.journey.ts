/*
 * Follows a case into its PDF file and on to the print window. The first test raises the case over
 * the endpoints, with a screenshot as its picture, then has a manager download it and searches the
 * raw bytes. The second makes a request for case-document fail once and expects the open case to
 * recover through a reload.
 */
import { call } from "./endpoints";
import { expect, openAs, signIn, test } from "./people";
import { answer, downloaded } from "./screen";

test("a manager saves and prints a case with its picture", async ({ page, browser }) => {
  const reporter = await browser.newPage();
  await signIn(reporter, "reporter2");
  const picture = await reporter.screenshot({ type: "jpeg" });
  const text = "夜勤のあと、出口が閉まっていました。 The exit was locked after the night shift.";
  const asker = { userId: 102, projectId: 21, clientId: 11, languageId: 1 };
  const kinds = await call(reporter, "restVoxtrelWsUrl", "loadCategoriesList", asker);
  const places = await call(reporter, "restVoxtrelWsUrl", "loadIncidentLocationList", asker);
  const sent = await call(reporter, "restVoxtrelWsUrl", "savePoiComment", {
    poiId: "",
    appCommentId: "",
    commentText: encodeURIComponent(text),
    imageData: picture.toString("base64"),
    imageFileName: "Tobias Okafor.jpeg",
    ...asker,
    anonymusFlag: "A",
    categoryId: kinds.categoryList?.[0]?.id ?? 0,
    incidentLocationId: places.incidentLocations?.[0]?.id ?? 0,
    latitude: "0",
    longitude: "0",
  });
  expect(sent.responseCode).toBe(100);
  await reporter.close();

  await signIn(page, "manager");
  await page.goto("/CVoxtrelApp/pages/inbox?tab=New");
  await page.getByText("夜勤のあと").first().click();
  const id = await page.locator("h2 span:last-child").textContent();
  const file = await downloaded(page, () => page.getByRole("button", { name: "Download" }).click());
  expect(file.name).toBe(`Incident Report(#${id}).pdf`);
  // latin1 turns each byte into one character, so the file can be searched as text. DCTDecode is
  // the PDF filter for JPEG data, which is why the screenshot was taken as a JPEG.
  const bytes = file.bytes.toString("latin1");
  expect(bytes).toContain("/DCTDecode");
  expect(bytes).toContain("NotoSerifJP");
  // The picture was uploaded under a file name made of a person's name, and neither part of it may
  // reach the PDF.
  expect(bytes).not.toMatch(/Tobias|Okafor/);

  // The wait for the popup starts before the click, so a window that opens at once is not missed.
  const [printed] = await Promise.all([
    page.waitForEvent("popup"),
    page.getByRole("button", { name: "Print" }).click(),
  ]);
  await printed.waitForURL(/^blob:/, { waitUntil: "commit" });
});

test.describe("when an upgrade has replaced the writer of PDF files", () => {
  test.use({ expectedErrors: [/case-document|status of 404/] });
  test("an open case offers to be loaded again, and is there afterwards", async ({ page }) => {
    // Just the first request gets the 404, so the one after the reload goes through.
    await page.route("**/case-document*", (route) => route.fulfill({ status: 404 }), { times: 1 });
    await openAs(page, "manager", "inbox?tab=Closed");
    await page.locator(".inbox-open").first().click();
    const save = () => page.getByRole("button", { name: "Download" }).click();
    await save();
    await Promise.all([page.waitForEvent("load"), answer(page, "Please load it again.", "Refresh")]);
    // No row is opened again here, so the reload itself must have brought the case back.
    expect((await downloaded(page, save)).name).toMatch(/^Incident Report/);
  });
});
