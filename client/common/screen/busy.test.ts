/*
 * Clicks three buttons before, during and after the work of `whileBusy`, and notes which clicks
 * get past the capturing listener on the document.
 */
import { expect, test, vi } from "vitest";
import { whileBusy } from "./busy";

test("a second tap does nothing until the outcome is drawn, in a form's dialog neither, and a message can be closed", async () => {
  // Button 0 lies on the page, 1 in a form's dialog, 2 in a message.
  document.body.innerHTML = `<button></button><dialog open><button></button></dialog>
    <dialog open class="message-dialog"><button></button></dialog>`;
  const tapped = vi.fn();
  const buttons = [...document.querySelectorAll("button")];
  for (const [i, button] of buttons.entries()) button.addEventListener("click", () => tapped(i));
  const tap = () => {
    tapped.mockClear();
    for (const button of buttons) button.click();
    return tapped.mock.calls.flat();
  };
  let finish = () => {};
  const saved = whileBusy(() => new Promise<void>((resolve) => (finish = resolve)));
  expect(tap()).toEqual([2]);
  finish();
  await saved;
  // The work is done, but its entry stays as "drawing" for two animation frames, so clicks are
  // still refused.
  expect(tap()).toEqual([2]);
  await vi.waitFor(() => expect(tap()).toEqual([0, 1, 2]));
  // Failed work must unlock the page too.
  await expect(whileBusy(() => Promise.reject(new Error("No picture.")))).rejects.toThrow();
  await vi.waitFor(() => expect(tap()).toEqual([0, 1, 2]));
});
