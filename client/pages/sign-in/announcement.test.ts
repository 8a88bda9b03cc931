/*
 * Runs the notice on fake timers: after nine seconds the countdown reads 1 and the button is
 * hidden, and the tenth second swaps the two.
 */
import { expect, test, vi } from "vitest";
import { showAnnouncement } from "./announcement";

test("the button takes the place of the countdown after ten seconds", () => {
  vi.useFakeTimers();
  HTMLDialogElement.prototype.showModal ??= () => {};
  void showAnnouncement("The mail service moves on Monday.");
  const [timer, button] = ["timer", "okbtn"].map((id) => document.getElementById(id));
  vi.advanceTimersByTime(9000);
  expect([timer?.textContent, button?.hidden]).toEqual(["1", true]);
  vi.advanceTimersByTime(1000);
  expect([timer?.hidden, button?.hidden]).toEqual([true, false]);
  vi.useRealTimers();
});
