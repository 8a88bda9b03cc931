import { expect, test } from "vitest";
import { inTurn } from "./limiter";

const [released, other] = [
  { clientId: 1, isReleased: true },
  { clientId: 2, isReleased: false },
];

test.each([
  ["one person's files", { userId: 1, ...released }, { userId: 1, ...released }],
  ["those of strangers' organisations", { userId: 2, ...other }, { userId: 3, ...other, clientId: 3 }],
])("%s wait for each other, nobody else's do, and a broken one lets the next go on", async (_case, a, b) => {
  const done: string[] = [];
  let fail = () => {};
  const crafted = inTurn(a, () => new Promise((_, reject) => (fail = () => reject(new Error("crafted")))));
  const next = inTurn(b, async () => done.push("next"));
  await inTurn({ userId: 4, ...released }, async () => done.push("other"));
  expect(done).toEqual(["other"]);
  fail();
  await expect(crafted).rejects.toThrow("crafted");
  await next;
  expect(done).toEqual(["other", "next"]);
});

test("a new organisation's file waits for one of each other, however many people send some there", async () => {
  const done: string[] = [];
  const send = (userId: number, clientId: number, name: string) =>
    inTurn({ userId, clientId, isReleased: false }, async () => done.push(name));
  await Promise.all([...[1, 2, 3].map((id) => send(id, 1, "crafted")), send(4, 2, "honest")]);
  expect(done.indexOf("honest")).toBe(1);
});
