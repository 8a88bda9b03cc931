/*
 * Checks how long after it was left a tab still counts as signed in.
 */
import { expect, test, vi } from "vitest";
import { session } from "../stores";

test.each([
  ["was left for another page", 0, true],
  ["was closed an hour ago", 60, false],
  ["was ended by the browser", undefined, true],
])("a tab that %s", async (_case, minutes, isSignedIn) => {
  session.clear();
  session.write("USERINFO", { userId: 7 });
  if (minutes !== undefined) {
    session.set("leftAt", Date.now() - minutes * 60_000);
  }
  // The age of `leftAt` is judged once, as the module loads, so each case needs a fresh copy.
  vi.resetModules();
  const { signedInUser } = await import("./user");
  expect(signedInUser() !== undefined).toBe(isSignedIn);
});
