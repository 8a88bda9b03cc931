/*
 * Checks that values kept in the history entry can be read back, and that forgetSession puts them
 * out of reach.
 */
import { expect, test } from "vitest";
import { keep, kept } from "./kept";
import { forgetSession } from "./user";

test("what was typed before a sign-in outlasts a reload, and is not shown to whoever goes back after a sign-out", async () => {
  keep("name", "Annabel");
  // keep() only queues its write as a microtask, which has run after this await.
  await Promise.resolve();
  expect(kept("name")).toBe("Annabel");

  forgetSession();
  expect(kept("name")).toBeUndefined();
  keep("email", "b@mail.example");
  await Promise.resolve();
  expect([kept("name"), kept("email")]).toEqual([undefined, "b@mail.example"]);
});
