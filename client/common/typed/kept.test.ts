/*
 * Checks that values stored with keep come back through kept until a sign-in, a sign-out or a new
 * account ends them.
 */
import { expect, test } from "vitest";
import {
  forgetSession,
  hasLeftElsewhere,
  noteAccount,
  noteSignIn,
  type SignedInUser,
} from "../signed-in/user";
import { session } from "../stores";
import { keep, kept } from "./kept";

test("what was typed before a sign-in outlasts a reload, and is not shown to whoever goes back after a sign-out", async () => {
  keep("name", "Annabel");
  // keep writes to the history in a microtask, which this lets run.
  await Promise.resolve();
  expect(kept("name")).toBe("Annabel");

  forgetSession();
  expect(kept("name")).toBeUndefined();
  keep("email", "b@mail.example");
  await Promise.resolve();
  expect([kept("name"), kept("email")]).toEqual([undefined, "b@mail.example"]);
});

test("a new account ends what was typed for it, but no session in another tab", async () => {
  const user = { userId: 12, sessionId: 34 } as unknown as SignedInUser;
  session.write("USERINFO", user);
  noteSignIn(user);
  // The second round shows that noteAccount outdates the values every time, not just at first.
  for (const name of ["Annabel", "Björn"]) {
    keep("name", name);
    noteAccount();
    expect(kept("name")).toBeUndefined();
  }
  expect(hasLeftElsewhere()).toBe(false);
});
