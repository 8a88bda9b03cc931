import { expect, type Page } from "@playwright/test";

/** The newest code that the demo's outbox page holds for an address or number. */
export async function codeSentTo(page: Page, recipient: string): Promise<string> {
  const outbox = await (await page.request.get("/outbox")).text();
  const message = outbox.split("<article ").find((part) => part.startsWith(`data-recipient="${recipient}"`));
  const code = /\b\d{6}\b/.exec(message ?? "")?.[0];
  expect(code, `a code for ${recipient}`).toBeTruthy();
  return code ?? "";
}

export async function enterCode(page: Page, code: string) {
  await page.locator("#txtOtp").fill(code);
  await page.keyboard.press("Enter");
}
