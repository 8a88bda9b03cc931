/*
 * Checks that page state can be read back until the sign-in state changes, and that a new account
 * outdates it without counting as having left in another tab.
 */
import { expect, test } from "vitest";
import { hasLeftElsewhere, noteSignIn, outdatePages } from "../signed-in/across-tabs";
import { forgetSession, type SignedInUser } from "../signed-in/user";
import { session } from "../stores";
import { readPageState, writePageState } from "./page-state";

test("what was typed before a sign-in outlasts a reload, and is not shown to whoever goes back after a sign-out", async () => {
  writePageState("name", "Annabel");
  // The history entry is written in a microtask; waiting here lets that happen before the
  // sign-out.
  await Promise.resolve();
  expect(readPageState("name")).toBe("Annabel");

  forgetSession();
  expect(readPageState("name")).toBeUndefined();
  // This starts a fresh set of values, so the name must not return with it.
  writePageState("email", "b@mail.example");
  await Promise.resolve();
  expect([readPageState("name"), readPageState("email")]).toEqual([undefined, "b@mail.example"]);
});

test("a new account ends what was typed for it, but no session in another tab", async () => {
  const user = { userId: 12, sessionId: 34 } as unknown as SignedInUser;
  session.write("USERINFO", user);
  noteSignIn(user);
  for (const name of ["Annabel", "Björn"]) {
    writePageState("name", name);
    outdatePages();
    expect(readPageState("name")).toBeUndefined();
  }
  expect(hasLeftElsewhere()).toBe(false);
});
