/*
 * Checks over real connections that closing the service lets open requests finish and ends idle
 * connections. The order of steps is the test: the promises mark points that must be reached
 * before the next step.
 */
import { once } from "node:events";
import { type AddressInfo, connect } from "node:net";
import { expect, test } from "vitest";
import { createHttp } from "./http";

test("a stop waits for an open request, but not for a connection without one", async () => {
  const app = createHttp({ trustedProxies: [], logger: false });
  // Otherwise Node itself would end the connections some time.
  app.server.headersTimeout = 0;
  app.server.keepAliveTimeout = 0;
  let [arrived, answer] = [() => {}, () => {}];
  const arrival = new Promise<void>((resolve) => (arrived = resolve));
  app.get("/slow", async () => {
    arrived();
    await new Promise<void>((resolve) => (answer = resolve));
    return "done";
  });
  await app.listen({ port: 0, host: "127.0.0.1" });
  const { port } = app.server.address() as AddressInfo;
  const unused = connect({ port, host: "127.0.0.1" });
  await once(unused, "connect");
  const slow = fetch(`http://127.0.0.1:${port}/slow`);
  await arrival;
  const stopped = app.close();
  // The slow answer is still held back here, so this passes only if the idle connection closes
  // without waiting for it. Awaiting `stopped` first would never end.
  await once(unused, "close");
  answer();
  expect(await (await slow).text()).toBe("done");
  await stopped;
});

test("a stop still answers whoever has just connected", async () => {
  const app = createHttp({ trustedProxies: [], logger: false });
  app.get("/", async () => "done");
  await app.listen({ port: 0, host: "127.0.0.1" });
  const { port } = app.server.address() as AddressInfo;
  const socket = connect({ port, host: "127.0.0.1" });
  // HTTP/1.0 needs no Host header, so these few bytes are a whole request.
  socket.write("GET / HTTP/1.0\r\n\r\n");
  const [[answer]] = await Promise.all([once(socket, "data"), app.close()]);
  expect(String(answer)).toMatch(/done$/);
});
