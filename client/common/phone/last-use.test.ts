/*
 * Moves a fake clock to see what the phone still remembers of the last use. Each test starts with
 * a signed-in user, one draft and a noted use. Asking lastPage also deletes what has grown too
 * old.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { session } from "../stores";
import { readDraft, writeDraft } from "../typed/drafts";
import { followSession, lastLoginName, lastPage } from "./last-use";

const hours = (count: number) => vi.setSystemTime(Date.now() + count * 3600_000);

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"] });
  session.clear();
  session.write("USERINFO", { userId: 7, loginName: "ida" });
  writeDraft("report", "The gate");
  followSession();
});

test("the device forgets a report a day after its last word, and everything a day after the last use", () => {
  hours(20);
  writeDraft("reply", "Since May");
  document.dispatchEvent(new Event("visibilitychange"));
  hours(5);
  expect(lastPage()).toBe(location.pathname);
  expect([readDraft("report"), readDraft("reply")]).toEqual([undefined, "Since May"]);

  hours(20);
  // This read clears the session, 25 hours after the noted use; lastLoginName alone would still
  // give the name.
  expect(lastPage()).toBeUndefined();
  expect(lastLoginName()).toBeUndefined();
  expect(readDraft("reply")).toBeUndefined();
});

test("a responder comes back to the case that was being answered last", () => {
  history.replaceState(null, "", "/pages/inbox");
  writeDraft("response 9 ", "It is mended");
  hours(1);
  writeDraft("question 7 ", "Since when?");
  // Notes the inbox, which was not yet the page when beforeEach noted a use.
  followSession();
  expect(lastPage()).toBe("/pages/inbox?concern=7");
});
