/*
 * Sends a photo with a place in its metadata as an anonymous report, from a Firefox that hides
 * canvas contents, and reads the stored picture back from the conversation. The place must be gone
 * and the picture data unchanged.
 */
import { expect, signIn, test } from "./people";

// As in the Tor Browser, which gives pages noise in place of what a canvas holds.
test.use({
  launchOptions: {
    executablePath: process.env.FIREFOX,
    firefoxUserPrefs: { "privacy.resistFingerprinting": true },
  },
});

test("an anonymous photo arrives as it was taken, without its place", async ({ page }) => {
  await signIn(page, "reporter");
  const taken = await page.screenshot({ type: "jpeg" });
  // A metadata segment with a latitude as plain text, easy to search for in the stored bytes.
  const place = Buffer.from("\xff\xe1\0\x11Exif\0\x0051.5007", "latin1");
  await page.locator("#selCategory").selectOption({ label: "Health and safety" });
  await page.locator("#selIncidentLocationId").selectOption({ label: "Workshop" });
  // The segment goes in behind the first two bytes, which mark the start of a JPEG.
  await page.locator("#fileInput").setInputFiles({
    name: "IMG_1.JPG",
    mimeType: "image/jpeg",
    buffer: Buffer.concat([taken.subarray(0, 2), place, taken.subarray(2)]),
  });
  await page.locator("#saveDetails").click();
  await expect(page.locator("#lblMsgSendErrorSuccess")).toContainText("Thank you");

  await page.goto("/CVoxtrelApp/pages/messages");
  await page.locator(".inbox-row").first().click();
  const address = await page.locator(".conversation img").getAttribute("src");
  const stored = await page.evaluate(async (address) => {
    const answer = await fetch(address);
    // A plain array of numbers can be handed from the page to the test.
    return [...new Uint8Array(await answer.arrayBuffer())];
  }, String(address));
  const picture = Buffer.from(stored);
  expect(picture.includes("51.5007")).toBe(false);
  // Equal bytes at the end show that the picture was not drawn on a canvas and encoded again,
  // which would have stored the noise.
  expect(picture.subarray(-5000).equals(taken.subarray(-5000))).toBe(true);
});
