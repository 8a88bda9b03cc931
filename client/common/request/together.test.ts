/*
 * Runs four overlapping exchanges on a fake clock and notes when `together` passes on each
 * outcome.
 */
import { afterEach, expect, test, vi } from "vitest";
import { together } from "./together";

afterEach(() => void vi.useRealTimers());

test("hands over close answers and failures at one time, and does not wait for a slow one", async () => {
  vi.useFakeTimers({ now: 0 });
  const handedOver: string[] = [];
  const ask = (name: string, takes: number) =>
    together(new Promise((answer, fail) => setTimeout(name === "failed" ? fail : answer, takes, name))).then(
      (answer) => handedOver.push(`${answer} at ${Date.now()}`),
      (error) => handedOver.push(`${error}, thrown at ${Date.now()}`),
    );
  void Promise.all([ask("first", 10), ask("failed", 30), ask("slow", 500), ask("last", 510)]);
  await vi.runAllTimersAsync();
  // The answer at 10 starts the 50 ms wait, and the failure at 30 joins it: both at 60. The one at
  // 500 would wait until 550, but at 510 nothing is under way any more, which releases both.
  expect(handedOver).toEqual(["first at 60", "failed, thrown at 60", "slow at 510", "last at 510"]);
});
