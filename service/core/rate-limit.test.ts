/*
 * Checks against one started service who counts as the same sender, which uses are counted and
 * when a refusal comes. The tests share that service and its log, while the counters are emptied
 * before each test. Limits in the thousands are not filled by requests: a first request creates
 * the counter rows, an update then writes `used` close to or at the maximum, and the next few
 * answers show the edge.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { endpointPath } from "../../contract/roots";
import { rateCounter } from "../tables/rate-limits";
import { mailedCode } from "../testing/credentials";
import { type Person, startTestService, type TestService } from "../testing/service";
import { tryConsume } from "./rate-limit";

let service: TestService;
const log: string[] = [];
beforeAll(async () => {
  const env = {
    PUBLIC_URL: "https://speak.example.org/",
    DEMO_PASSWORD: "one of our own",
    SMTP_URL: "smtp://localhost",
    UNLIMITED_ADDRESSES: "127.0.0.1, 198.51.100.64/26 2001:db8:7::/48",
  };
  service = await startTestService(env, (line) => log.push(line));
});
afterAll(() => service.close());
beforeEach(() => service.db.delete(rateCounter));

interface Sender {
  remoteAddress?: string;
  /**
   * Counts only when the request comes from the proxy's address.
   */
  forwardedFor?: string;
}

/**
 * Gives the code in the body: 100 for a success, 297 for a wrong name or password, 296 for a
 * locked name, 429 for a sender with no failures left.
 */
async function signIn({ remoteAddress, forwardedFor }: Sender, loginName: string, password = "Concern-2026") {
  const answer = await service.app.inject({
    method: "POST",
    url: endpointPath("restAdminWsUrl", "authenticate"),
    remoteAddress,
    headers: forwardedFor ? { "x-forwarded-for": forwardedFor } : {},
    payload: { loginName, password },
  });
  return answer.json().responseCode;
}

/** Leaves so many failures to a sender, by way of one with an unknown name. */
async function leave(sender: Sender, failures: number) {
  // The failed try creates the row that the update needs. The update has no condition, so the
  // random name keeps a counter that hangs on it away from later sign-ins.
  await signIn(sender, `nobody ${Math.random()}`, "wrong");
  await service.db.update(rateCounter).set({ used: 3000 - failures });
}

test("uses that arrive together all count, each key by itself, until the window ends", async () => {
  const limit = { name: "test", max: 3, minutes: 5 };
  const results = await Promise.all(Array.from({ length: 8 }, () => tryConsume(service.db, "a", limit)));
  expect(results.filter(Boolean)).toHaveLength(3);
  expect(await tryConsume(service.db, "b", limit)).toBe(true);
  // Moves the end of the window into the past. The next use then starts from 0: 0 + 3 fits into 3,
  // and one more would make 4.
  await service.db.update(rateCounter).set({ resetsAt: new Date(Date.now() - 1000) });
  expect([await tryConsume(service.db, "a", limit, 3), await tryConsume(service.db, "a", limit)]).toEqual([
    true,
    false,
  ]);
});

test("failed sign-ins count and successful ones do not; the refusal is logged without what was typed", async () => {
  const sender = { remoteAddress: "203.0.113.9" };
  // 2999 of 3000 are used. Had either success counted, "guess-one" would get 429 and not 297.
  await leave(sender, 1);
  expect([await signIn(sender, "reporter2"), await signIn(sender, "manager")]).toEqual([100, 100]);
  expect(await signIn(sender, "guess-one", "secret-one")).toBe(297);
  expect(await signIn(sender, "guess-two", "secret-two")).toBe(429);
  expect(await signIn({ remoteAddress: "203.0.113.10" }, "teamlead")).toBe(100);
  expect(await signIn(sender, "guess-two", "secret-two")).toBe(429);
  // Two refusals within a minute leave one line.
  expect(log.filter((line) => /failed sign-ins.*203\.0\.113\.9/.test(line))).toHaveLength(1);
  expect(log.join()).not.toMatch(/guess-|secret-/);
});

// Each row names the sender who uses up the failures, the one who then signs in with the right
// password, and the code expected. Of several forwarded addresses the last counts. IPv6 senders
// are one by their first 56 bits: 0:ff shares them with 2001:db8::1, 0:100 does not.
test.each<[string, Sender, Sender, number]>([
  ["two people behind our proxy", { forwardedFor: "203.0.113.1" }, { forwardedFor: "203.0.113.2" }, 100],
  [
    "a forged hop before the proxy's",
    { forwardedFor: "203.0.113.1" },
    { forwardedFor: "127.0.0.1, 203.0.113.1" },
    429,
  ],
  [
    "a forged header without a proxy",
    { remoteAddress: "203.0.113.1" },
    { remoteAddress: "203.0.113.1", forwardedFor: "10.0.0.1" },
    429,
  ],
  ["another port", { forwardedFor: "203.0.113.1:4000" }, { forwardedFor: "203.0.113.1:4001" }, 429],
  ["one IPv6 network", { remoteAddress: "2001:db8::1" }, { remoteAddress: "2001:db8:0:ff:7::2" }, 429],
  [
    "the IPv6 network beside it",
    { remoteAddress: "2001:db8::1" },
    { remoteAddress: "2001:db8:0:100::1" },
    100,
  ],
  ["an exempt address", {}, {}, 100],
  ["an exempt range", { forwardedFor: "198.51.100.127" }, { forwardedFor: "198.51.100.127" }, 100],
  ["beside an exempt range", { forwardedFor: "198.51.100.63" }, { forwardedFor: "198.51.100.63" }, 429],
  ["an exempt IPv6 range", { forwardedFor: "2001:db8:7:1::1" }, { forwardedFor: "2001:db8:7:1::1" }, 100],
])("the sender: %s", async (_case, first, second, code) => {
  await leave(first, 0);
  expect(await signIn(second, "reporter2")).toBe(code);
});

test("an unknown name is locked after as many tries as a known one, also by many machines", async () => {
  const tries = async (name: string) => {
    const codes = [];
    for (let i = 1; i <= 6; i++) codes.push(await signIn({ remoteAddress: "198.51.100.1" }, name, "wrong"));
    // Far below the 3000 of a sender, so the 296 for the second machine comes from the name.
    await service.db.update(rateCounter).set({ used: 200 });
    codes.push(await signIn({ remoteAddress: "198.51.100.2" }, name, "wrong"));
    // `beforeEach` does not run between the two names, so the second would start with the first
    // one's counts.
    await service.db.delete(rateCounter);
    return codes;
  };
  expect(await tries("nobody.at.all")).toEqual([297, 297, 297, 297, 297, 296, 296]);
  expect(await tries("reporter2")).toEqual([297, 297, 297, 297, 297, 296, 296]);
});

test("a name has five tries, whichever way it is typed", async () => {
  const codes = [];
  // `toLowerCase` alone would not make these equal: "İ" becomes an i with a combining dot, and
  // U+200B stays. Counted apart, the last two would still get 297.
  for (const name of ["admin", "ADMİN", "admİn", "Admin", "ADMIN\u200b", "admİn", "admin"])
    codes.push(await signIn({ remoteAddress: "198.51.100.1" }, name, "wrong"));
  expect(codes).toEqual([297, 297, 297, 297, 297, 296, 296]);
});

test("1,000 wrong mailed codes an hour come from one network, also an exempt one, and stop no password; right ones do not count", async () => {
  const emailId = "a@mail.example";
  const exempt = "198.51.100.127";
  const from = { "x-forwarded-for": exempt };
  const { otpDetails } = await service.stranger.call(
    "registrationWsUrl",
    "sendotpservice",
    { emailId },
    from,
  );
  const right = String(await mailedCode(service, emailId));
  const wrong = right === "11111" ? "22222" : "11111";
  const enter = async (otp: string, transactionId = String(otpDetails?.transactionId)) => {
    const typed = { emailOrPhoneNumber: emailId, transactionId, otp };
    const answer = await service.stranger.call("registrationWsUrl", "validateotpservice", typed, from);
    // `??` keeps a flag of false, the answer to a wrong code; a refusal has no flag and gives its
    // code.
    return answer.otpDetails?.flag ?? answer.responseCode;
  };
  expect(await enter(wrong)).toBe(false);
  // Two uses are left of 1,000. If right codes counted, the third would be refused; of the eight
  // parallel guesses just two are then checked.
  await service.db.update(rateCounter).set({ used: 998 });
  expect([await enter(right), await enter(right), await enter(right)]).toEqual([true, true, true]);
  const guesses = await Promise.all(Array.from({ length: 8 }, () => enter(wrong)));
  expect(guesses.filter((result) => result === false)).toHaveLength(2);
  // Once the limit is reached, a right code is refused too.
  expect(await enter(right)).toBe(429);
  expect(await signIn({ forwardedFor: exempt }, "reporter2")).toBe(100);
});

test("codes share one limit, which does not hold for those who are signed in", async () => {
  const from = { "x-forwarded-for": "203.0.113.9" };
  const manager = await service.as("admin.k");
  const ask = async (name: "sendotpservice" | "resendOtpService") =>
    (await service.stranger.call("registrationWsUrl", name, { emailId: "a@mail.example" }, from))
      .responseCode;
  const list = async (person: Person, authorization: string) =>
    (await person.call("restConfigurationWsUrl", "getClass", { clientId: 12 }, { ...from, authorization }))
      .responseCode;
  await ask("sendotpservice");
  // The stranger may read this list, so the 429 below comes from the limit and not from missing
  // rights.
  expect(await list(service.stranger, "")).toBe(100);
  await service.db.update(rateCounter).set({ used: 20_000 });
  expect([
    await ask("resendOtpService"),
    await list(service.stranger, ""),
    await list(manager, "Bearer  null"),
  ]).toEqual([429, 429, 100]);
});
