/*
 * Checks the queues of the limiter mostly with promises that a test ends by hand, so that order
 * shows without timers; the last test needs a real socket and a busy loop. Work that finds a free
 * place starts within the call itself, and work that queues starts once an earlier one ends, which
 * the recorded arrays show.
 */
import { once } from "node:events";
import { type AddressInfo, connect, createServer } from "node:net";
import { expect, test } from "vitest";
import { fewRequestsAtATime, oneFileAtATime, oneQueryAtATime } from "./limiter";

test("one person's files wait for each other, nobody else's do, and a broken one lets the next go on", async () => {
  const done: string[] = [];
  // Replaced as soon as the work below starts, which happens within the call, so it rejects that
  // promise by the time it is used.
  let fail = () => {};
  const crafted = oneFileAtATime(
    { userId: 1 },
    () => new Promise((_, reject) => (fail = () => reject(new Error("crafted")))),
  );
  const next = oneFileAtATime({ userId: 1 }, async () => done.push("next"));
  await oneFileAtATime({ userId: 2 }, async () => done.push("other"));
  expect(done).toEqual(["other"]);
  fail();
  await expect(crafted).rejects.toThrow("crafted");
  await next;
  expect(done).toEqual(["other", "next"]);
});

test("an account with many slow requests has a few worked on at once, and holds up nobody else", async () => {
  const started: number[] = [];
  const ends: (() => void)[] = [];
  const slow = Array.from({ length: 12 }, (_, n) =>
    fewRequestsAtATime(1, () => {
      started.push(n);
      return new Promise<void>((end) => ends.push(end));
    }),
  );
  expect(await fewRequestsAtATime(2, async () => "answered")).toBe("answered");
  expect(started).toEqual([0, 1, 2, 3]);
  // Frees one of the four places, which number 4, the first in line, takes.
  ends[2]?.();
  await slow[2];
  expect(started).toEqual([0, 1, 2, 3, 4]);
  // The `await` lets queued work start and add its own end; without it this loop would never
  // finish. Calling the used end of number 2 again does nothing.
  while (started.length < 12 || ends.length > 0) {
    ends.shift()?.();
    await Promise.resolve();
  }
  await Promise.all(slow);
});

test("queries of one account wait for each other, also those of different requests, and nobody else's do", async () => {
  const started: string[] = [];
  const ends: (() => void)[] = [];
  const query = (name: string) => () =>
    oneQueryAtATime(() => {
      started.push(name);
      return new Promise<void>((end) => ends.push(end));
    });
  const slow = [fewRequestsAtATime(1, query("first")), fewRequestsAtATime(1, query("second"))];
  // "stranger" runs outside `fewRequestsAtATime`, so no account is known and it skips the queue.
  const others = [fewRequestsAtATime(2, query("colleague")), query("stranger")()];
  await Promise.resolve();
  expect(started).toEqual(["first", "colleague", "stranger"]);
  // `splice(0)` empties the list first, so the end of "second" lands at index 0.
  for (const end of ends.splice(0)) end();
  await Promise.all([slow[0], ...others]);
  expect(started).toEqual(["first", "colleague", "stranger", "second"]);
  ends[0]?.();
  await slow[1];
});

test("a request that arrives during an account's long query is read before the next query starts", async () => {
  const order: string[] = [];
  const server = createServer((socket) => socket.on("data", () => order.push("request"))).listen(0);
  await once(server, "listening");
  const client = connect((server.address() as AddressInfo).port);
  await Promise.all([once(client, "connect"), once(server, "connection")]);
  const query = () =>
    oneQueryAtATime(async () => {
      order.push("query");
      client.write(".");
      // Blocks the whole process for 50 ms, beyond the 20 ms after which the limiter lets sockets
      // be read.
      for (const end = performance.now() + 50; performance.now() < end; );
    });
  await fewRequestsAtATime(1, () => Promise.all([query(), query()]));
  // The second query's own byte may arrive later, so only three entries are compared.
  expect(order.slice(0, 3)).toEqual(["query", "request", "query"]);
  client.destroy();
  server.close();
});
