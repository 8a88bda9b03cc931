/*
 * Tests the pool and the wait at start through a small TCP relay in front of a real database, so
 * that the database can seem to vanish and return at the same port. Without TEST_DATABASE_URL they
 * are skipped.
 */
import { once } from "node:events";
import { type AddressInfo, connect, createServer, type Socket } from "node:net";
import { afterEach, expect, test, vi } from "vitest";
import { openPool, waitForServer } from "./server-database";

const server = process.env.TEST_DATABASE_URL ?? "";
afterEach(() => vi.restoreAllMocks());

/** Stands for the database's machine. When it dies, open connections stay open and nothing comes back. */
async function startMachine(port = 0) {
  const { hostname, port: target } = new URL(server);
  const open: Socket[] = [];
  const machine = createServer((near) => {
    const far = connect(Number(target), hostname);
    for (const socket of [near, far]) open.push(socket.on("error", () => {}));
    near.pipe(far).pipe(near);
  }).listen(port, "127.0.0.1");
  // With port 0 the system chooses a free one, known only once the relay listens.
  await once(machine, "listening");
  const url = new URL(server);
  url.host = `127.0.0.1:${(machine.address() as AddressInfo).port}`;
  return {
    url: url.href,
    // New connections are refused, while open ones are neither read nor closed, so the pool's side
    // gets no error by itself.
    die() {
      machine.close();
      for (const socket of open) socket.unpipe().pause();
    },
    end() {
      machine.close();
      for (const socket of open) socket.destroy();
    },
  };
}

test.skipIf(!server)(
  "queries that wait on a dead machine fail, and the pool works once it is back",
  async () => {
    const machine = await startMachine();
    // 200 ms of silence start the probe, instead of 10 seconds.
    const pool = openPool(machine.url, 200);
    // As many as the pool's `max`; the sleep makes them overlap, so each needs its own connection.
    const tenQueries = () => Array.from({ length: 10 }, () => pool.query("select pg_sleep(0.1)"));
    await Promise.all(tenQueries());
    const waiting = tenQueries();
    machine.die();
    for (const { status } of await Promise.allSettled(waiting)) expect(status).toBe("rejected");
    // The pool keeps its first address, so the relay must return at the same port.
    const again = await startMachine(Number(new URL(machine.url).port));
    expect((await pool.query("select 1 as one")).rows).toEqual([{ one: 1 }]);
    await pool.end();
    machine.end();
    again.end();
  },
);

test.skipIf(!server)("a start waits for a database that is not up yet, and says so once", async () => {
  const machine = await startMachine();
  // Closed at once, so that its port is known but refuses connections.
  machine.end();
  const said = vi.spyOn(console, "log").mockReturnValue();
  const pool = openPool(machine.url);
  const connected = waitForServer(pool);
  // The relay may return only after the first failure was reported, or nothing would be logged.
  await expect.poll(() => said).toHaveBeenCalled();
  const again = await startMachine(Number(new URL(machine.url).port));
  // `pool.end()` waits for clients that are still out.
  (await connected).release();
  expect(said.mock.calls).toEqual([
    [expect.stringContaining("Waiting for the database: connect ECONNREFUSED")],
  ]);
  await pool.end();
  again.end();
  // The server answers with a code that begins with 3D, which ends the wait at once.
  const wrong = new URL("/missing", server).href;
  await expect(waitForServer(openPool(wrong))).rejects.toThrow('database "missing" does not exist');
});

test.skipIf(!server)("what a frozen process has locked is free again after some seconds", async () => {
  const pool = openPool(server);
  const frozen = await pool.connect();
  const lock = "select pg_advisory_xact_lock(1)";
  await frozen.query(`begin; ${lock}`);
  // Waits on a second connection until the server ends the idle transaction after 15 seconds. The
  // probe after 10 silent seconds succeeds, so this query is not cut off.
  await pool.query(lock);
  await expect(frozen.query("commit")).rejects.toThrow();
  // `true` closes the dead connection instead of returning it to the pool.
  frozen.release(true);
  await pool.end();
});
