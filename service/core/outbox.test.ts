import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { outbox } from "../tables/outbox";
import { startTestService, type TestService } from "../testing/service";
import { readConfig } from "./config";
import { type Message, post, sendWaiting, startMailer } from "./outbox";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
beforeEach(() => service.db.delete(outbox));

const mail: Message = { channel: "email", recipient: "a@example.org", subject: "Hello", body: "Text" };
const kept = () => service.db.select().from(outbox).orderBy(outbox.id);

test("a mail that fails is tried again later, and the next one does not wait for it", async () => {
  await post(service.db, mail);
  await post(service.db, { ...mail, recipient: "b@example.org" });
  const send = vi.fn(async ({ recipient }: { recipient: string }) => {
    if (recipient === "a@example.org") throw new Error("no such box");
  });
  await sendWaiting(service.db, { email: send });
  expect(await kept()).toMatchObject([
    { sentAt: null, attempts: 1, lastError: "no such box" },
    { sentAt: expect.any(Date), body: "Text" },
  ]);
  await sendWaiting(service.db, { email: send });
  expect(send).toHaveBeenCalledTimes(2);
  await service.db.update(outbox).set({ createdAt: new Date(Date.now() - 60_000) });
  await sendWaiting(service.db, { email: send });
  expect(send).toHaveBeenCalledTimes(3);
});

test("a code is not kept once it is sent, nor sent once it has expired", async () => {
  const expiresAt = new Date(Date.now() + 60_000);
  await post(service.db, { ...mail, expiresAt });
  await post(service.db, { ...mail, recipient: "late@example.org", expiresAt: new Date(Date.now() - 1) });
  const send = vi.fn(async () => {});
  await sendWaiting(service.db, { email: send });
  expect(send).toHaveBeenCalledOnce();
  expect(await kept()).toMatchObject([
    { body: "", sentAt: expect.any(Date) },
    { body: "Text", sentAt: null },
  ]);
});

test("text messages go to the gateway that is set, with its token and a plain number", async () => {
  const received: unknown[] = [];
  const gateway = createServer(async (request, response) => {
    const chunks = await request.toArray();
    received.push([request.headers.authorization, JSON.parse(Buffer.concat(chunks).toString())]);
    response.end();
  }).listen(0, "127.0.0.1");
  await new Promise((listening) => gateway.once("listening", listening));
  const url = `http://127.0.0.1:${(gateway.address() as AddressInfo).port}/send`;
  await post(service.db, { channel: "sms", recipient: "+44 (20) 7946-0958", body: "Text" });
  const config = readConfig({ SMS_URL: url, SMS_TOKEN: "secret" });
  const stop = startMailer(config, service.db, service.app.log);
  await vi.waitFor(() => expect(received).toHaveLength(1), { timeout: 5000 });
  stop();
  gateway.close();
  expect(received).toEqual([["Bearer secret", { to: "+442079460958", text: "Text" }]]);
  await vi.waitFor(async () =>
    expect(await service.db.select().from(outbox).where(eq(outbox.channel, "sms"))).toMatchObject([
      { sentAt: expect.any(Date) },
    ]),
  );
});
