import { readFile } from "node:fs/promises";
import { expect, type Locator, type Page } from "@playwright/test";

export const open = (page: Page, name: string) => page.goto(`/CVoxtrelApp/pages/${name}`);

export const button = (within: Page | Locator, name: string) =>
  within.getByRole("button", { name, exact: true });

export const press = (within: Page | Locator, name: string) => button(within, name).click();

/** Types as Japanese keyboards do: until the word is ended, each sign sends the whole of it anew. */
export async function compose(page: Page, word: string) {
  const keyboard = await page.context().newCDPSession(page);
  for (let length = 1; length <= word.length; length++) {
    const composed = { text: word.slice(0, length), selectionStart: length, selectionEnd: length };
    await keyboard.send("Input.imeSetComposition", composed);
  }
  return {
    async endWithEnter() {
      const key = { type: "rawKeyDown", key: "Enter", code: "Enter", windowsVirtualKeyCode: 229 } as const;
      await keyboard.send("Input.dispatchKeyEvent", key);
      await keyboard.send("Input.insertText", { text: word });
    },
  };
}

/** Until the page takes keys, and events of a test's own. Clicks wait for that by themselves. */
export const ready = (page: Page) => expect(page.locator("#divOverLay")).toBeHidden();

/** To another page. The driver would wait for a load, which a page that the browser shows as it was left does not have. */
export const goBack = (page: Page) => page.goBack({ waitUntil: "commit" });

/** Waits for the dialog with these words and presses one of its buttons. */
export const answer = (page: Page, words: string, choice = "Yes") =>
  press(page.getByRole("dialog").filter({ hasText: words }).last(), choice);

/** Reads a message and closes it, unless it has closed by itself. */
export async function dismiss(page: Page, words: string) {
  const dialog = page.locator(".message-dialog", { hasText: words });
  await expect(dialog).toBeVisible();
  await dialog.evaluateAll((found: HTMLDialogElement[]) => found[0]?.querySelector("button")?.click());
  await expect(dialog).toHaveCount(0);
}

/** The file that an action makes the browser save. */
export async function downloaded(page: Page, action: () => Promise<unknown>) {
  const [download] = await Promise.all([page.waitForEvent("download"), action()]);
  const path = await download.path();
  return { name: download.suggestedFilename(), path, bytes: await readFile(path) };
}
