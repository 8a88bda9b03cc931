import { expect, test } from "vitest";
import { inTurn } from "./limiter";

test.each([
  ["one person's files", { userId: 1, isReleased: true }, { userId: 1, isReleased: true }],
  ["those of strangers' organisations", { userId: 2, isReleased: false }, { userId: 3, isReleased: false }],
])("%s wait for each other, nobody else's do, and a broken one lets the next go on", async (_case, a, b) => {
  const done: string[] = [];
  let fail = () => {};
  const crafted = inTurn(a, () => new Promise((_, reject) => (fail = () => reject(new Error("crafted")))));
  const next = inTurn(b, async () => done.push("next"));
  await inTurn({ userId: 4, isReleased: true }, async () => done.push("other"));
  expect(done).toEqual(["other"]);
  fail();
  await expect(crafted).rejects.toThrow("crafted");
  await next;
  expect(done).toEqual(["other", "next"]);
});
