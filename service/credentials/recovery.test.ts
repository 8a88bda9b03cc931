/*
 * Drives the recovery endpoints over a running test service: proving a mailbox by a mailed code,
 * replacing a forgotten password with and without security questions, and mailing a forgotten
 * login name. One service and its database are shared from `beforeAll` to `afterAll`, so the tests
 * keep apart by adding reporters and using addresses of their own. A proof belongs to the browser
 * that earned it, so the steps of one recovery go through one browser, while `signIn`, `send` and
 * `check` each open a new one. The last table of cases starts services of its own, because it
 * needs other settings.
 */
import * as argon2 from "@node-rs/argon2";
import { eq, gt } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { firstPasswordDue } from "../../contract/code-step";
import { client } from "../tables/clients";
import { mailboxProof } from "../tables/credentials";
import { account } from "../tables/people";
import { rateCounter } from "../tables/rate-limits";
import { openBrowser } from "../testing/browser";
import {
  addReporter,
  mailedCode,
  mailedPassword,
  mailsTo,
  proveMailbox,
  registrationPath,
} from "../testing/credentials";
import { startTestService, type TestService } from "../testing/service";
import { hashAnswers, storeAnswers } from "./questions";

let service: TestService;
// Client 12 is made to ask security questions before any test runs; `withQuestions` puts its
// person there.
beforeAll(async () => {
  service = await startTestService();
  await service.db.update(client).set({ asksSecurityQuestions: true }).where(eq(client.id, 12));
});
afterAll(() => service.close());

const newBrowser = () => openBrowser(service.app);
/**
 * The codes seen below are 100 for a sign-in, 295 for a right password that has expired, 296 while
 * there were too many tries, and 297 for a wrong password.
 */
const signIn = async (loginName: string, password = "") =>
  (await newBrowser()("authenticate", { loginName, password })).responseCode;
const send = (emailId: string, endpoint = "sendotpservice") =>
  newBrowser()(registrationPath + endpoint, { emailId });
/**
 * Asks from another browser than `send` did, so what counts is the address, the transaction and
 * the code together.
 */
const check = async (emailOrPhoneNumber: string, transactionId: string, otp = "") =>
  (await newBrowser()(`${registrationPath}validateotpservice`, { emailOrPhoneNumber, transactionId, otp }))
    .otpDetails.flag;

describe("the proof of a mailbox", () => {
  test("an unknown name is answered like a known one; only one mailbox gets mail", async () => {
    const { loginName, emailId } = await addReporter(service);
    const closed = await addReporter(service, { active: false });
    const sent = { responseCode: 100, otpDetails: { flag: true, transactionId: expect.any(String) } };
    const two = "a@mail.example,b@mail.example";
    // The answers must not differ between an active account, a closed one, a name that is no
    // address, a new address and two addresses in one string.
    for (const name of [loginName, closed.loginName, "nobody-at-all", " New@Mail.example ", two])
      expect(await send(name)).toMatchObject(sent);
    const counts = [emailId, closed.emailId, "nobody-at-all", "new@mail.example", two].map(
      async (to) => (await mailsTo(service, to)).length,
    );
    // In the order above: the reporter gets one mail, the closed account and the mere name none,
    // the new address one after blanks and capitals are evened out, and the pair of addresses
    // none.
    expect(await Promise.all(counts)).toEqual([1, 0, 0, 1, 0]);
  });

  test("a code works for its own transaction, also after a lost answer, until it is tried five times", async () => {
    const address = "once@mail.example";
    const ask = async (endpoint?: string) => {
      const { transactionId } = (await send(address, endpoint)).otpDetails;
      return [transactionId, await mailedCode(service, address)] as const;
    };
    // One after the other, because each `ask` reads the mailed code before the next mail to the
    // same address goes out.
    const [first, second] = [await ask(), await ask("resendOtpService")];
    // Two codes can be equal by chance, and then the first one rightly works for the second
    // transaction too. A plain `false` would fail now and then.
    expect(await check(address, second[0], first[1])).toBe(first[1] === second[1]);
    // The same code is accepted twice, so somebody whose first answer got lost can send it again.
    expect([await check(address, ...first), await check(address, ...first)]).toEqual([true, true]);
    const guessed = await ask();
    // Five wrong tries use the transaction up; the right code comes sixth and is refused.
    for (let i = 0; i < 5; i++) await check(address, guessed[0], "wrong");
    expect(await check(address, ...guessed)).toBe(false);
  });

  test("a name gets ten codes an hour, whichever way it is typed", async () => {
    const { emailId } = await addReporter(service, { loginName: "ian" });
    const spellings = ["ian", "ian\u200b", "İan", "IAN"];
    const flags = [];
    // Eleven requests take the spellings in turn, so none is used more than three times. The
    // eleventh fails only if they share one counter.
    for (let i = 0; i < 11; i++) flags.push((await send(spellings[i % 4] ?? "")).otpDetails.flag);
    expect(flags).toEqual([...Array(10).fill(true), false]);
    // The address of the same account is counted apart from its login name, so it still gets a
    // code.
    expect((await send(emailId)).otpDetails.flag).toBe(true);
  });

  test("leaves nothing at a shared computer that tells whose mailbox it was", async () => {
    const proofs = [await addReporter(service), await addReporter(service)].map(async ({ emailId }) => {
      const { transactionId } = (await send(emailId)).otpDetails;
      const payload = { emailOrPhoneNumber: emailId, transactionId, otp: await mailedCode(service, emailId) };
      const url = `${registrationPath}validateotpservice`;
      // Injected directly, since the test needs the raw header of the answer.
      const answer = await service.app.inject({ method: "POST", url, payload });
      // Cuts out the cookie's value only: "name=value; rest" becomes "name; rest". What remains
      // must be the same for two different people.
      return String(answer.headers["set-cookie"]).replace(/=[^;]+/, "");
    });
    const [first, second] = await Promise.all(proofs);
    expect(first).toMatch(/^voxtrel_mailbox;/);
    expect(first).toBe(second);
  });
});

describe("a forgotten password", () => {
  test("is replaced by a mailed one that is expired; the proof is spent and the sessions end", async () => {
    const { loginName, emailId } = await addReporter(service);
    // `before` is signed in ahead of the recovery, so that the end of the test can show that this
    // session is over.
    const [browser, before] = [newBrowser(), await service.as(loginName)];
    const enter = async (password = "") =>
      (await browser("authenticate", { loginName, password })).responseCode;
    for (let i = 0; i < 6; i++) await enter("forgotten");
    // As if others had tried it from many networks, too: that is counted for an hour.
    const isLong = gt(rateCounter.resetsAt, new Date(Date.now() + 30 * 60_000));
    await service.db.update(rateCounter).set({ used: 200 }).where(isLong);
    // Even the right password is refused by now. The mailed one gives 295 further down only
    // because the recovery has cleared these tries.
    expect(await enter("first-secret")).toBe(296);
    await proveMailbox(service, browser, loginName, emailId);
    expect((await browser("forgotPassword", { loginName })).responseCode).toBe(100);
    // The first call has spent the proof, so the same browser is refused the second time.
    expect((await browser("forgotPassword", { loginName })).responseCode).toBe(403);
    // The elements are awaited in order: the old password no longer works, and the mailed one is
    // right but expired.
    expect([await enter("first-secret"), await enter(await mailedPassword(service, emailId))]).toEqual([
      297, 295,
    ]);
    expect((await before.call("restAdminWsUrl", "loadClients", {})).responseCode).toBe(401);
  });

  // Each row holds what differs from an ordinary reporter and the code expected. The closed
  // account gives 297 rather than 403, because the browser has proved that very address and may be
  // told.
  test.each([
    ["somebody without a password yet", { passwordHash: null, provedEmail: null }, firstPasswordDue],
    ["a single sign-on", { singleSignOn: true }, 1002],
    ["a closed account", { active: false }, 297],
  ])("of %s", async (_case, more, code) => {
    const { emailId } = await addReporter(service, more);
    const browser = newBrowser();
    await proveMailbox(service, browser, emailId);
    expect((await browser("forgotPassword", { loginName: emailId })).responseCode).toBe(code);
    // A password may be in the mailbox only where the answer was 100.
    expect(Boolean(await mailedPassword(service, emailId))).toBe(code === 100);
  });
});

/** The office corrects an entry while a password is made for it. */
function correctDuringHash(accountId: number, changes: Partial<typeof account.$inferInsert>) {
  // Taken before the spy is set; a call to `argon2.hash` inside the mock would reach the spy
  // again.
  const { hash } = argon2;
  // Works for the next hash only, so call it right before the request under test. The change then
  // falls between reading the account and the transaction that compares it again.
  vi.spyOn(argon2, "hash").mockImplementationOnce(async (...request) => {
    await service.db.update(account).set(changes).where(eq(account.id, accountId));
    return hash(...request);
  });
}

// Both columns are among those that `assertUnchanged` compares, so either change must stop the
// recovery.
test.each([
  ["address", { emailId: "corrected@mail.example" }],
  ["name", { provedEmail: null }],
])("no password is mailed where the %s is corrected meanwhile", async (_case, changes) => {
  const { accountId, loginName, emailId } = await addReporter(service);
  const browser = newBrowser();
  await proveMailbox(service, browser, emailId);
  correctDuringHash(accountId, changes);
  expect((await browser("forgotPassword", { loginName })).responseCode).toBe(403);
  expect(await mailedPassword(service, emailId)).toBeUndefined();
  // The refusal comes before anything is stored, so the old password still works.
  expect(await signIn(loginName, "first-secret")).toBe(100);
});

describe("with security questions", () => {
  async function withQuestions() {
    const person = await addReporter(service, {}, { clientId: 12, projectId: 23 });
    // Stored with outer blanks and a curly apostrophe, while `answer` sends neither by default:
    // the comparison has to even that out.
    const stored = { questionId1: 3, answer1: " Elm Street ", questionId2: 1, answer2: "D’Artagnan" };
    await storeAnswers(service.db, person.accountId, await hashAnswers(stored));
    const browser = newBrowser();
    // The defaults are the right answers, so a test names only what it wants to be different.
    const answer = (id1 = 3, answer1 = "Elm Street", id2 = 1, answer2 = "D'Artagnan") =>
      browser("validateForKBASecurity", {
        loginName: person.loginName,
        selectedKBAQuestionId1: id1,
        selectedKBAAnswer1: answer1,
        selectedKBAQuestionId2: id2,
        selectedKBAAnswer2: answer2,
      });
    return { ...person, browser, answer, prove: () => proveMailbox(service, browser, person.emailId) };
  }

  test("right answers open nothing where the address is corrected meanwhile", async () => {
    const { accountId, loginName, answer, prove } = await withQuestions();
    await prove();
    correctDuringHash(accountId, { emailId: "corrected.too@mail.example" });
    expect(await answer()).toMatchObject({ responseCode: 403 });
    expect(await signIn(loginName, "first-secret")).toBe(100);
  });

  test("both stored questions must be answered; the password shown is a fresh, expired one", async () => {
    const { loginName, emailId, browser, answer, prove } = await withQuestions();
    await prove();
    // Code 101 sends the person to the questions instead of mailing a password.
    expect((await browser("forgotPassword", { loginName })).responseCode).toBe(101);
    const asked = await browser("getKBAQuestionListByUserName", { loginName, languageId: 7 });
    // The labels keep the order in which the questions were stored, 3 and then 1, so index 1 is
    // the first pet, here in German.
    expect(Object.values(JSON.parse(asked.secQuestionLabels))[1]).toBe("Wie hieß Ihr erstes Haustier?");
    expect((await answer(3, "Elm Street", 1, "Tom")).result).toBe(false);
    // Question 1 is sent twice, because the second id keeps its default. Question 3 stays
    // unanswered, and a right answer to the other does not make up for it.
    expect((await answer(1, "D'Artagnan")).result).toBe(false);
    // Case and blanks do not matter: " elm  STREET" is compared as "elm street". This is the third
    // of five tries.
    const { password } = await answer(3, " elm  STREET", 1, "d'artagnan");
    expect([await signIn(loginName, password), await signIn(loginName, "first-secret")]).toEqual([295, 297]);
    // The password was shown in the browser, so none may be mailed as well.
    expect(await mailedPassword(service, emailId)).toBeUndefined();
    expect((await answer()).responseCode).toBe(403);
  });

  test("guesses that arrive together get five tries in all", async () => {
    const { answer, prove } = await withQuestions();
    await prove();
    const guesses = await Promise.all(Array.from({ length: 8 }, () => answer(3, "Oak Lane")));
    // A counted wrong guess is answered with 100 and a `false` result; the other three of the
    // eight get 403.
    expect(guesses.filter((guess) => guess.responseCode === 100)).toHaveLength(5);
    // With no tries left, even the right answers are refused.
    expect(await answer()).toMatchObject({ responseCode: 403 });
  });

  test.each(["none", "another mailbox's", "an expired one"])(
    "no step works with this proof: %s",
    async (proof) => {
      const { loginName, browser, answer, prove } = await withQuestions();
      if (proof === "another mailbox's") await proveMailbox(service, browser, "thief@mail.example");
      if (proof === "an expired one") {
        await prove();
        // Sets back all proofs in the table, which does no harm to other tests, as they earn their
        // own.
        await service.db.update(mailboxProof).set({ expiresAt: new Date(Date.now() - 1000) });
      }
      const answers = [
        await browser("forgotPassword", { loginName }),
        await browser("forgotPassword", { loginName: "nobody-at-all" }),
        await browser("getKBAQuestionListByUserName", { loginName }),
        await answer(),
      ];
      // Compared with each other in full, so that a known name cannot be told from an unknown one
      // by any field.
      expect(answers).toEqual(Array(4).fill({ ...answers[0], responseCode: 403 }));
      expect(await signIn(loginName, "first-secret")).toBe(100);
    },
  );
});

test("a forgotten user name is mailed to the account's address, asked for by that address only", async () => {
  const { loginName, emailId } = await addReporter(service);
  const ask = async (email: string) => (await newBrowser()("forgotLoginName", { email })).responseCode;
  // A login name is no mailbox, so it is refused before any search.
  expect(await ask(loginName)).toBe(400);
  // An unknown address gets the same answer as a known one, and a leading blank does not matter.
  for (const address of ["none@mail.example", ` ${emailId}`]) expect(await ask(address)).toBe(100);
  expect(await mailsTo(service, "none@mail.example")).toEqual([]);
  // The flag lets the dot match line breaks, since the name and the link may stand on different
  // lines of the mail.
  const withWayIn = new RegExp(`${loginName}.*/CVoxtrelApp/index`, "s");
  expect(await mailsTo(service, emailId)).toEqual([expect.stringMatching(withWayIn)]);
  // With the request above these make thirteen for one address. Ten are mailed, and the others
  // change nothing in the mailbox.
  for (let i = 0; i < 12; i++) await ask(emailId);
  expect(await mailsTo(service, emailId)).toHaveLength(10);
});

// The codes stand in the order of the five requests below. In the first row `forgotPassword` gives
// 403, because nothing was proved; in the second, the identity server is checked before the proof.
test.each([
  [
    "no mail can go",
    { PUBLIC_URL: "https://speak.example.org/", DEMO_PASSWORD: "one of our own" },
    [205, 403, 205, 297, -1],
  ],
  [
    "another identity server serves",
    { IDENTITY_URL: "https://id.example.org/" },
    [100, 1002, 1002, 1002, 1002],
  ],
])("where %s, people are told", async (_case, env, codes) => {
  const other = await startTestService(env);
  const browser = openBrowser(other.app);
  const passwords = { oldPassword: "wrong", newPassword: "second-secret", confirmPassword: "second-secret" };
  const invitee = { inviteCode: "NONE", email: "a@mail.example", firstName: "A", gender: "F" };
  const answers = [
    await browser(`${registrationPath}sendotpservice`, { emailId: "reporter" }),
    await browser("forgotPassword", { loginName: "reporter" }),
    await browser("forgotLoginName", { email: "reporter@norvale.example" }),
    await browser("changePasswordOld", { loginName: "reporter", ...passwords }),
    await browser("changePasswordExcludeQuestion", { loginName: "new", ...invitee, ...passwords }),
  ];
  // Closed before the comparison, so that a failed expectation leaves no service running.
  await other.close();
  expect(answers.map((answer) => answer.responseCode)).toEqual(codes);
});
