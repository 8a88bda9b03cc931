/*
 * Drives the outbox from posting to its end: sent, tried again, given up or expired. Most tests
 * post rows, run `sendWaiting` with a mocked sender and read the rows back; others start the whole
 * mailer against a local SMTP server or HTTP gateway and poll until the result is stored. Time is
 * never waited for: the tests move `dueAt` or set `attempts` in the table instead. All share one
 * database, and the outbox is emptied before each test. A started mailer has to be stopped before
 * its server is closed, since it looks for due rows every second.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { eq, sql } from "drizzle-orm";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { operatorCommand } from "../sign-up/operator";
import { outbox } from "../tables/outbox";
import { account } from "../tables/people";
import { startTestService, type TestService } from "../testing/service";
import { startSmtpServer } from "../testing/smtp";
import { readConfig } from "./config";
import { nextTry } from "./failed-messages";
import { dropExpiredMessages, sendWaiting, startMailer } from "./mailer";
import { type Message, post, postMany } from "./outbox";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
beforeEach(() => service.db.delete(outbox));

const mail: Message = { channel: "email", recipient: "a@example.org", subject: "Hello", body: "Text" };
/**
 * Messages in nobody's name, which no daily limit holds back: 200 of them go out in one run
 * further down.
 */
const own = { from: null };
/**
 * Ordered by id, so that the rows stand in the order in which they were posted.
 */
const kept = () => service.db.select().from(outbox).orderBy(outbox.id);

test("a mail that fails is tried again later, and the next one does not wait for it", async () => {
  await post(service.db, mail, own);
  await post(service.db, { ...mail, recipient: "b@example.org" }, own);
  const send = vi.fn(async ({ recipient }: { recipient: string }) => {
    if (recipient === "a@example.org") throw new Error("no such box");
  });
  await sendWaiting(service.db, "email", send);
  expect(await kept()).toMatchObject([
    { sentAt: null, attempts: 1, lastError: "no such box" },
    { sentAt: expect.any(Date), body: "Text" },
  ]);
  // Nothing is due now: one row is sent and the other waits for its next try, so the count stays
  // at two.
  await sendWaiting(service.db, "email", send);
  expect(send).toHaveBeenCalledTimes(2);
  // Makes both rows due, yet only the failed one is sent again, which brings the calls to three.
  await service.db.update(outbox).set({ dueAt: new Date(Date.now() - 60_000) });
  await sendWaiting(service.db, "email", send);
  expect(send).toHaveBeenCalledTimes(3);
});

test("a code is not kept once it is sent, nor sent once it has expired", async () => {
  const expiresAt = new Date(Date.now() + 60_000);
  await post(service.db, mail, { ...own, expiresAt });
  await post(
    service.db,
    { ...mail, recipient: "late@example.org" },
    { ...own, expiresAt: new Date(Date.now() - 1) },
  );
  const send = vi.fn(async () => {});
  await sendWaiting(service.db, "email", send);
  expect(send).toHaveBeenCalledOnce();
  // The expired row was never claimed, so its text is still there. Only `dropExpiredMessages`
  // erases it.
  expect(await kept()).toMatchObject([
    { body: "", sentAt: expect.any(Date) },
    { body: "Text", sentAt: null },
  ]);
  await dropExpiredMessages(service.db);
  expect((await kept())[1]).toMatchObject({ body: "", dueAt: null });
});

test("a password that could never be delivered is erased too", async () => {
  await post(service.db, mail, { ...own, expiresAt: new Date(Date.now() + 3600_000) });
  // Claiming raises this to 288, the last attempt. No further try follows, and as the row has an
  // expiry, its body is erased with the failure.
  await service.db.update(outbox).set({ attempts: 287 });
  await sendWaiting(service.db, "email", () => Promise.reject(new Error("no such box")));
  expect(await kept()).toMatchObject([{ body: "", dueAt: null, sentAt: null }]);
});

const postMails = (count: number) =>
  postMany(
    service.db,
    sql`select 'email', n || '@example.org', '', 'News' from generate_series(1, ${count}::int) n`,
    { from: null, isReachOut: true },
  );

// The 200 rows make twenty batches of ten. Each sender skips the rows that the other has locked,
// and a row claimed twice would make the list longer than the set.
test("two senders at once send each mail once", async () => {
  await postMails(200);
  const sent: string[] = [];
  const send = async ({ recipient }: { recipient: string }) => sent.push(recipient);
  await Promise.all([sendWaiting(service.db, "email", send), sendWaiting(service.db, "email", send)]);
  expect([sent.length, new Set(sent).size]).toEqual([200, 200]);
});

test("a code and an escalation overtake a reach-out to 50,000", async () => {
  expect(await postMails(50_000)).toBe(50_000);
  await post(service.db, { ...mail, body: "escalated" }, own);
  await post(service.db, { ...mail, body: "123456" }, { ...own, expiresAt: new Date(Date.now() + 60_000) });
  const stop = new AbortController();
  // The first sending stops the loop, but the batch under way is finished. The calls therefore
  // hold the first batch of ten, and both urgent messages must be among them.
  const send = vi.fn(async (_message: { body: string }) => stop.abort());
  await sendWaiting(service.db, "email", send, stop.signal);
  const first = send.mock.calls.map(([{ body }]) => body);
  expect(first).toEqual(expect.arrayContaining(["123456", "escalated"]));
});

test("what a killed process had claimed is sent when its lease ends, and not before", async () => {
  await post(service.db, mail, own);
  // Stands in for a killed process: its sending never ends, so the row stays claimed. The promise
  // resolves once the sender is called, when the claim is already stored. The run itself is not
  // awaited, as it would never return.
  await new Promise((claimed) => {
    void sendWaiting(service.db, "email", () => new Promise(() => claimed(true)));
  });
  const send = vi.fn(async () => {});
  await sendWaiting(service.db, "email", send);
  expect(send).not.toHaveBeenCalled();
  // The claim moved `dueAt` 180 seconds ahead. Five minutes back puts it in the past, as if the
  // lease had run out.
  await service.db.update(outbox).set({ dueAt: sql`${outbox.dueAt} - interval '5 minutes'` });
  await sendWaiting(service.db, "email", send);
  expect(send).toHaveBeenCalledOnce();
});

test("mail goes by SMTP with a Message-ID made of its row, and as a machine's", async () => {
  const server = await startSmtpServer();
  await post(service.db, mail, { ...own, replyTo: "visitor@example.org" });
  const config = readConfig({ SMTP_URL: server.url, PUBLIC_URL: "https://own.example/", DEMO: "no" });
  const stop = startMailer(config, service.db, service.app.log);
  // The row is marked after the server has taken the mail, so polling for `sentAt` covers both.
  await expect.poll(async () => (await kept())[0]?.sentAt).not.toBeNull();
  await stop();
  server.close();
  // The Message-ID is checked up to the dot, because the row's creation time follows it.
  const headers = [
    `Message-ID: <outbox-${(await kept())[0]?.id}.`,
    "From: no-reply@own.example",
    "Reply-To: visitor@example.org",
    "Auto-Submitted: auto-generated",
  ];
  for (const header of headers) expect(server.mails[0]?.data).toContain(header);
});

test("a self-signed certificate is taken on this machine; the log says what is wrong elsewhere", async () => {
  const server = await startSmtpServer(undefined, { encrypts: true });
  // Accepts connections but never greets, as a mail server would have to do first.
  const silent = createServer().listen(0, "127.0.0.1");
  await once(silent, "listening");
  const { port } = silent.address() as AddressInfo;
  const log = { error: vi.fn() };
  // Runs a mailer of its own for each URL, and stops it once the outcome shows. Rows of earlier
  // calls stay in the table, hence the index 1 in the second call.
  const sendBy = async (url: string, outcome: () => Promise<unknown>) => {
    const stop = startMailer(readConfig({ SMTP_URL: url }), service.db, log as never);
    await post(service.db, mail, own);
    await expect.poll(outcome).toBeTruthy();
    await stop();
  };
  // A parameter in the URL wins over the mailer's defaults. This one brings back the certificate
  // check that is switched off for this machine, as for a server elsewhere; the next URL cuts the
  // 15 seconds of waiting for a greeting to 50 milliseconds.
  await sendBy(`${server.url}?tls.rejectUnauthorized=true`, async () => (await kept())[0]?.lastError);
  await sendBy(`smtp://127.0.0.1:${port}?greetingTimeout=50`, async () => (await kept())[1]?.lastError);
  expect(log.error.mock.calls.map(([{ reason }]) => reason)).toEqual([
    "the server's certificate is self-signed",
    "the server does not answer",
  ]);
  await sendBy(server.url, async () => server.mails.length);
  server.close();
  silent.close();
});

test("a refusal is logged once for each reason, without the address, and given-up mails can be sent again", async () => {
  // Read anew at each RCPT command, so assigning it changes how the running server answers.
  let answer: string | undefined = "451 a@example.org: try later";
  const server = await startSmtpServer((command) => (command.startsWith("RCPT") ? answer : undefined));
  const log = { error: vi.fn() };
  const stop = startMailer(readConfig({ SMTP_URL: server.url }), service.db, log as never);
  // `attempts` rises when a row is claimed, before the outcome is known. A row therefore shows
  // false here until its error is stored.
  const attempted = (count: number) =>
    expect
      .poll(async () => (await kept()).map(({ lastError, attempts }) => Boolean(lastError) && attempts))
      .toEqual([count, count]);
  await post(service.db, mail, own);
  await post(service.db, mail, own);
  await attempted(1);
  answer = "550 a@example.org: no such box";
  // The next claim makes it the ninth attempt, the last for a refused address. The old error is
  // cleared so that `attempted` waits for the new one.
  await service.db.update(outbox).set({ dueAt: sql`now()`, attempts: 8, lastError: null });
  await attempted(9);
  const reasons = log.error.mock.calls.map(([{ reason }]) => reason);
  // Two mails failed each time, but each reason is logged once.
  expect(reasons).toEqual([
    "the server refuses the recipient or the sender (451)",
    "the server refuses the recipient or the sender (550)",
  ]);
  expect(JSON.stringify(log.error.mock.calls)).not.toContain("example.org");

  answer = undefined;
  const command = (...args: string[]) => operatorCommand(service.db, service.app.service.config, args);
  expect(await command("--unsent")).toMatch(/email {2}a@example\.org .*no such box/);
  expect(await command("--send-again")).toContain("2");
  await expect.poll(() => server.mails).toHaveLength(2);
  await stop();
  server.close();
  expect(await command("--unsent")).toBe("No message was given up.");
});

test("an invitation that was given up is listed until the person comes in or is invited again", async () => {
  const { db, app } = service;
  const expiresAt = new Date(Date.now() + 300 * 3600_000);
  const invite = (recipient: string) => post(db, { ...mail, recipient }, { ...own, expiresAt });
  const enter = (loginName: string, values: Partial<typeof account.$inferInsert>) =>
    db.update(account).set(values).where(eq(account.loginName, loginName));
  await enter("reporter", { emailId: "in@example.org", firstSignInAt: new Date() });
  await enter("reporter2", { emailId: "new@example.org", firstSignInAt: null });
  // Three invitations are given up, but only one is listed: "in" has signed in since, and
  // "stranger" has no account. "New" is matched to its account although the capital letter
  // differs.
  for (const name of ["in", "New", "stranger"]) await invite(`${name}@example.org`);
  await db.update(outbox).set({ attempts: 287 });
  await sendWaiting(db, "email", () => Promise.reject(new Error("no such box")));
  const unsent = () => operatorCommand(db, app.service.config, ["--unsent"]);
  expect(await unsent()).toMatch(
    /^\S+ {2}email {2}New@example\.org {2}no such box {2}invite this person again$/,
  );
  // A newer invitation to the same mailbox takes the old one off the list, again whatever the
  // capitals.
  await invite("new@example.org");
  expect(await unsent()).toBe("No message was given up.");
});

test("a server that is down is tried every quarter of an hour for three days, a refused address nine times in a day", () => {
  // Walks through the schedule without sending: the number of tries, the days they span and the
  // last wait in seconds. There is one try more than there are waits.
  const tries = (error: object) => {
    const waits = [];
    for (let wait = nextTry(1, error as Error); wait; wait = nextTry(waits.length + 1, error as Error))
      waits.push(wait);
    const days = waits.reduce((sum, wait) => sum + wait, 0) / 86_400;
    return [waits.length + 1, Math.round(days), waits.at(-1)];
  };
  // 287 waits of 900 seconds come to 258,300 seconds, just under three days.
  expect(tries({ code: "ESOCKET" })).toEqual([288, 3, 900]);
  // The last of the eight waits is 65,536 seconds, about 18 hours.
  expect(tries({ code: "EENVELOPE", responseCode: 550 })).toEqual([9, 1, 4 ** 8]);
});

test.each(["sms", "voice"] as const)(
  "%s goes to its own gateway, with its token and a plain number",
  async (channel) => {
    const received: unknown[] = [];
    const gateway = createServer(async (request, response) => {
      const chunks = await request.toArray();
      received.push([request.headers.authorization, JSON.parse(Buffer.concat(chunks).toString())]);
      response.end();
    }).listen(0, "127.0.0.1");
    await new Promise((listening) => gateway.once("listening", listening));
    const url = `http://127.0.0.1:${(gateway.address() as AddressInfo).port}/send`;
    await post(service.db, { channel, recipient: "+44 (20) 7946-0958", body: "Text" }, own);
    const setting = channel.toUpperCase();
    const config = readConfig({ [`${setting}_URL`]: url, [`${setting}_TOKEN`]: "secret" });
    const stop = startMailer(config, service.db, service.app.log);
    await expect.poll(() => received).toHaveLength(1);
    await stop();
    gateway.close();
    // Brackets, spaces and the hyphen are gone from the number; the plus sign stays.
    expect(received).toEqual([["Bearer secret", { to: "+442079460958", text: "Text" }]]);
    // The gateway has the request before the row is marked as sent, so the row is checked on its
    // own.
    await expect
      .poll(async () => service.db.select().from(outbox).where(eq(outbox.channel, channel)))
      .toMatchObject([{ sentAt: expect.any(Date) }]);
  },
);
