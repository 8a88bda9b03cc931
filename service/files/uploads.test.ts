/*
 * Checks the limit on one person's parallel uploads, and the size limit for a caller without a
 * session, against a running service. `stall` needs real connections, because a request through
 * `inject` arrives whole and cannot hang. Its sockets are kept in `open`, to be destroyed before
 * the service closes.
 */
import { once } from "node:events";
import { type AddressInfo, connect, type Socket } from "node:net";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Person, startTestService, type TestService } from "../testing/service";

let service: TestService;
let mara: Person;
const open: Socket[] = [];
beforeAll(async () => {
  service = await startTestService();
  await service.app.listen({ port: 0, host: "127.0.0.1" });
  mara = await service.as("reporter");
});
afterAll(async () => {
  for (const socket of open) socket.destroy();
  await service.close();
});

const path = "/ZEdevavara/services/restapi/orvix/Voxtrel/savePoiComment";

/** Sends the beginning of a report, and then nothing more. */
async function stall({ cookie }: Person) {
  const { port } = service.app.server.address() as AddressInfo;
  const socket = connect(port, "127.0.0.1");
  open.push(socket);
  // An error on a cut connection would be thrown if nobody listened for it.
  socket.on("error", () => {});
  const head = [
    "Host: localhost",
    `Cookie: ${cookie}`,
    "Content-Type: application/json",
    "Content-Length: 30000000",
  ];
  socket.write(`POST ${path} HTTP/1.1\r\n${head.join("\r\n")}\r\n\r\n{`);
  const [request] = await once(service.app.server, "request");
  // An upload is counted before its body is read.
  await expect.poll(() => request.readableDidRead).toBe(true);
  return socket;
}

test("reports that got stuck on a poor line make room for the next try", async () => {
  // Started one after the other, so that the first is the oldest in the set, where the search for
  // a stalled upload begins.
  const [first, ...others] = [await stall(mara), await stall(mara), await stall(mara)];
  // The body has 1,000,016 bytes, just over the size from which uploads count, so this is a fourth
  // where three may run.
  const answer = await service.app.inject({
    method: "POST",
    url: path,
    headers: { cookie: mara.cookie },
    payload: { imageData: "a".repeat(1_000_000) },
  });
  // The body was read and refused.
  expect(answer.json().responseCode).toBe(400);
  await expect.poll(() => first?.destroyed).toBe(true);
  expect(others.some((socket) => socket.destroyed)).toBe(false);
});

test("a stranger's large request is not taken in", async () => {
  const url = "/ZEdevavara/services/restapi/Administration/authenticate";
  const payload = { loginName: "a", password: "a".repeat(20_000) };
  expect((await service.app.inject({ method: "POST", url, payload })).json().responseCode).toBe(413);
});
