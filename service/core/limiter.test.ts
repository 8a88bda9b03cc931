import { expect, test } from "vitest";
import { inTurn } from "./limiter";

test("one person's files wait for each other, nobody else's do, and a broken one lets the next go on", async () => {
  const done: string[] = [];
  let fail = () => {};
  const crafted = inTurn(
    { userId: 1 },
    () => new Promise((_, reject) => (fail = () => reject(new Error("crafted")))),
  );
  const next = inTurn({ userId: 1 }, async () => done.push("next"));
  await inTurn({ userId: 2 }, async () => done.push("other"));
  expect(done).toEqual(["other"]);
  fail();
  await expect(crafted).rejects.toThrow("crafted");
  await next;
  expect(done).toEqual(["other", "next"]);
});
