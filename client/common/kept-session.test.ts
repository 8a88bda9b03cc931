/*
 * Runs the kept session against real stores and a faked clock. Each test writes drafts, lets
 * keepSession copy the tab's store to the device, clears the tab as a phone would, and looks at
 * what restoreSession brings back.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { keepDraft, readDraft } from "./drafts";
import { followSession, keptName, restoreSession } from "./kept-session";
import { local, session } from "./stores";

const leave = () => window.dispatchEvent(new Event("pagehide"));
/**
 * Moves only the date: a pending setTimeout does not fire, so no delayed copy renews the kept
 * time.
 */
const hours = (count: number) => vi.setSystemTime(Date.now() + count * 3600_000);

// Called once for all tests, since its listeners are never taken off again.
followSession();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] });
  session.clear();
  session.write("USERINFO", { userId: 7, loginName: "ida" });
  keepDraft("report", "The gate");
});

test("the device forgets a report a day after its last word, and everything a day after the last use", () => {
  hours(20);
  // The same words again are expected not to renew the report: at hour 25 it is over a day old,
  // the reply five hours.
  keepDraft("report", "The gate");
  keepDraft("reply", "Since May");
  leave();
  session.clear();
  hours(5);
  expect(restoreSession()).toBe(location.pathname);
  expect([readDraft("report"), readDraft("reply")]).toEqual([undefined, "Since May"]);

  session.clear();
  // The copy still dates from leave() at hour 20, so at hour 45 it is 25 hours old and is dropped.
  hours(20);
  expect(keptName()).toBeUndefined();
  expect(restoreSession()).toBeUndefined();
  expect(readDraft("reply")).toBeUndefined();
});

test("where the device has no room for a picture, it keeps the words", () => {
  keepDraft("report file", "x".repeat(1000));
  // Only the first write fails, so the second one, without the names ending in " file", goes
  // through.
  vi.spyOn(local, "write").mockImplementationOnce(() => {
    throw new DOMException("", "QuotaExceededError");
  });
  leave();
  session.clear();
  restoreSession();
  expect([readDraft("report"), readDraft("report file")]).toEqual(["The gate", undefined]);
});

test("what is written is on the device at once, for an end without a farewell", () => {
  keepDraft("report", "The roof");
  // Reaches the one-second delay after the last draft; no pagehide is sent here.
  vi.advanceTimersByTime(1000);
  session.clear();
  restoreSession();
  expect(readDraft("report")).toBe("The roof");
});
