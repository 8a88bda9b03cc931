/*
 * Tests the one-time code as a second step of signing in, through browsers that each hold their
 * own session. A test signs in by password, has a code sent, reads it from the outbox table
 * instead of a mailbox, and enters it; a harmless call such as loadClients then shows whether the
 * session is open. All tests share one service and its accounts, so codes are deleted before each
 * test, and changes to the shared account are put back.
 */
import { desc, eq, like } from "drizzle-orm";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { codeDue, codeOver, codeWrong } from "../../contract/code-step";
import { servicesPath } from "../../contract/roots";
import { daysAgo } from "../core/days";
import { deleteOldCodes } from "../identity/one-time-codes";
import { project } from "../tables/clients";
import { outbox } from "../tables/outbox";
import { account } from "../tables/people";
import { oneTimeCode } from "../tables/sign-in";
import { openBrowser } from "../testing/browser";
import { addReporter, mailedPassword, proveMailbox, registrationPath } from "../testing/credentials";
import { publicEndpoints } from "../testing/public-endpoints";
import { startTestService, type TestService } from "../testing/service";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
// Only so many are sent to one person.
beforeEach(() => service.db.delete(oneTimeCode));

/** Signs somebody in by password, from a browser of its own. */
async function signedIn(loginName: string) {
  // A new browser each time means a new session, which matters because a code belongs to one
  // session.
  const call = openBrowser(service.app);
  const answer = await call("authenticate", { loginName, password: "Concern-2026" });
  return { call, answer };
}

/**
 * The highest id is the latest message. Without a message, or without six digits in it, the result
 * is a text that no code equals.
 */
async function newestCode(recipient: string) {
  const [message] = await service.db
    .select()
    .from(outbox)
    .where(eq(outbox.recipient, recipient))
    .orderBy(desc(outbox.id))
    .limit(1);
  return /\d{6}/.exec(message?.body ?? "")?.[0] ?? "no code";
}

const mail = "code.k@kestrin.example";
const byMail = { loginName: "code.k", emailId: mail, otpSendType: "email" };

describe("a session that owes its code", () => {
  test("is answered by nothing but the step's own calls", async () => {
    const { call, answer } = await signedIn("code.k");
    expect(answer).toMatchObject({ responseCode: 100, user: { isOtp: "Y" } });
    const answered: string[] = [];
    for (const url of service.app.postRoutes) {
      // Routes outside the services path are not part of this promise.
      if (!url.startsWith(`/${servicesPath}`)) continue;
      // An empty body is enough: any answer other than codeDue means that the session's debt did
      // not stop the call.
      if ((await call(url, {})).responseCode !== codeDue) answered.push(url.split("/").at(-1) ?? "");
    }
    // Calls that need no session answer anyway and are left out of the comparison. A new call that
    // answers without the code makes the list below differ.
    const open = Object.values(publicEndpoints).flat();
    expect(answered.filter((name) => !open.includes(name)).sort()).toEqual([
      "getSchoolSurveydetails",
      "multifactorAuthenticate",
      "saveSurveyAnswers",
      "sendOTPByType",
      "updateSession",
    ]);
    expect((await call("loadClients", {})).responseCode).toBe(codeDue);
  });

  test("opens with the code that was sent, also with a second try after a lost answer", async () => {
    const { call } = await signedIn("code.k");
    expect((await call("sendOTPByType", byMail)).responseCode).toBe(100);
    // The code travels in the password field.
    const enter = (typed: string) =>
      call("multifactorAuthenticate", { loginName: "code.k", password: typed });
    const code = await newestCode(mail);
    // Picks another wrong code in the case that the real one is 111111.
    expect((await enter(code === "111111" ? "222222" : "111111")).responseCode).toBe(codeWrong);
    expect((await call("loadClients", {})).responseCode).toBe(codeDue);
    // Moves each digit to its full-width form: 7 becomes U+FF17.
    const wideDigits = code.replace(/\d/g, (digit) => String.fromCodePoint(0xff10 + Number(digit)));
    // A direction mark in front, a hyphen in the middle and a blank at the end must not spoil a
    // right code.
    expect((await enter(`\u202a${wideDigits.slice(0, 3)}-${wideDigits.slice(3)} `)).responseCode).toBe(200);
    expect((await call("loadClients", {})).responseCode).toBe(100);
    // The same code once more, as when the first answer never reached the page.
    expect((await enter(code)).responseCode).toBe(200);
  });
});

test("a stranger who types what an account's codes count for neither sees them nor uses them up", async () => {
  const { call, answer } = await signedIn("code.k");
  expect((await call("sendOTPByType", byMail)).responseCode).toBe(100);
  const flags = [];
  for (let i = 0; i < 10; i++) {
    // This is the very text under which the account's codes are counted. Ten more under it would
    // pass the limit of ten if both were counted together.
    const asked = { emailId: `account ${answer.user.userId}` };
    flags.push((await openBrowser(service.app)(`${registrationPath}sendotpservice`, asked)).otpDetails.flag);
  }
  expect(flags).toEqual(Array(10).fill(true));
  // The account can still get a code after the stranger's ten.
  expect((await call("sendOTPByType", byMail)).responseCode).toBe(100);
});

describe("a code", () => {
  const enter = (call: ReturnType<typeof openBrowser>, typed: string) =>
    call("multifactorAuthenticate", { loginName: "code.k", password: typed }).then((a) => a.responseCode);

  test("goes to what is on record, whatever the page says, and is kept as a hash", async () => {
    const { call } = await signedIn("code.k");
    // The request names a number of its own, which must be ignored in favour of the stored one.
    const elsewhere = { loginName: "code.k", notificationMobile: "+1 555 0100", otpSendType: "phone" };
    expect((await call("sendOTPByType", elsewhere)).responseCode).toBe(100);
    expect(await service.db.select().from(outbox).where(like(outbox.recipient, "%555%"))).toEqual([]);
    const code = await newestCode("+44 (20) 7946-0958");
    const [kept] = await service.db.select().from(oneTimeCode);
    // The prefix of an Argon2 hash.
    expect(kept?.codeHash).toMatch(/^\$argon2/);
    expect(await enter(call, code)).toBe(200);
  });

  test("ends with its time, with a newer one, with the fifth wrong try, and in another session", async () => {
    const { call } = await signedIn("code.k");
    await call("sendOTPByType", byMail);
    const first = await newestCode(mail);
    await call("sendOTPByType", byMail);
    const second = await newestCode(mail);
    // Two random codes can be equal, and then the first one would be right.
    if (first !== second) expect(await enter(call, first)).toBe(codeWrong);
    const other = await signedIn("code.k");
    // The purpose contains the session, so the other session finds no code of its own and gets
    // "over" instead of "wrong".
    expect(await enter(other.call, second)).toBe(codeOver);

    // Moves the end into the past instead of waiting for it.
    await service.db.update(oneTimeCode).set({ expiresAt: new Date(Date.now() - 1000) });
    expect(await enter(call, second)).toBe(codeOver);

    await call("sendOTPByType", byMail);
    const third = await newestCode(mail);
    const tries = await Promise.all(Array.from({ length: 8 }, () => enter(call, "no code")));
    // Of eight wrong tries at once four are called wrong; the fifth ends the code, and the rest
    // find it over.
    expect(tries.filter((result) => result === codeWrong)).toHaveLength(4);
    // Even the right code no longer helps.
    expect(await enter(call, third)).toBe(codeOver);
  });

  test("is not sent without end, from however many sessions", async () => {
    const sessions = await Promise.all([signedIn("code.k"), signedIn("code.k")]);
    // Six requests go to one session and five to the other. Neither reaches ten alone, so the
    // eleventh is refused only if the account is counted as a whole.
    const answers = await Promise.all(
      Array.from({ length: 11 }, (_, i) => sessions[i % 2]?.call("sendOTPByType", byMail)),
    );
    expect(answers.map((a) => a.responseCode).sort()).toEqual([...Array(10).fill(100), 296]);
  });
});

test("a mailed code spares the sign-in's own one only once a password was chosen by it", async () => {
  const { loginName, emailId } = await addReporter(service, {}, { clientId: 12, projectId: 24 });
  // Switched on after the reporter was added to this project, so that the sign-ins below owe a
  // code.
  await service.db.update(project).set({ asksOneTimeCode: true }).where(eq(project.id, 24));
  const browser = openBrowser(service.app);
  const enter = async (password?: string) =>
    (await browser("authenticate", { loginName, password })).user.isOtp;
  await proveMailbox(service, browser, loginName, emailId);
  // A proved mailbox alone does not spare the code.
  expect(await enter("first-secret")).toBe("Y");
  await browser("forgotPassword", { loginName });
  const password = await mailedPassword(service, emailId);
  // The password from the mail shows access to the mailbox and spares the code once; the second
  // sign-in with it owes the code again.
  expect([await enter(password), await enter(password)]).toEqual(["N", "Y"]);
});

describe("nobody is locked out by a code that the pages do not ask for", () => {
  const isOpenFor = async (loginName: string) =>
    (await (await signedIn(loginName)).call("loadClients", {})).responseCode === 100;

  test("without an address or number to send it to", async () => {
    const isPerson = eq(account.loginName, "code.k");
    const [{ emailId, notificationMobile } = {}] = await service.db.select().from(account).where(isPerson);
    await service.db.update(account).set({ emailId: null }).where(isPerson);
    // The number is still there, so the code can be sent and stays due.
    expect(await isOpenFor("code.k")).toBe(false);
    await service.db.update(account).set({ notificationMobile: "" }).where(isPerson);
    // Now neither way is left, and the session opens without a code.
    expect(await isOpenFor("code.k")).toBe(true);
    // Puts the shared account back as it was.
    await service.db.update(account).set({ emailId, notificationMobile }).where(isPerson);
  });
});

test("a due survey can be answered, and the code is still owed", async () => {
  // Set here as well, so that the test does not depend on the one above that sets it.
  await service.db.update(project).set({ asksOneTimeCode: true }).where(eq(project.id, 24));
  const { call, answer } = await signedIn("survey");
  const asked = { ...answer.user, surveyDetailId: "1", surveyAnswers: "", surveySubAnswers: "" };
  expect((await call("loadClients", {})).responseCode).toBe(codeDue);
  expect((await call("getSchoolSurveydetails", asked)).responseCode).toBe(100);
  expect((await call("saveSurveyAnswers", asked)).responseCode).toBe(100);
  // Answering the survey settles one debt and leaves the other.
  expect((await call("loadClients", {})).responseCode).toBe(codeDue);
});

test("the clean-up deletes old codes, and keeps those that still count towards the limit", async () => {
  // Both rows have expired and have no tries left, so their age alone decides which one goes.
  const code = { purpose: "test", codeHash: "", attemptsLeft: 0, expiresAt: new Date() };
  await service.db.insert(oneTimeCode).values([
    { ...code, owner: "old", createdAt: daysAgo(1) },
    { ...code, owner: "recent" },
  ]);
  await deleteOldCodes(service.db);
  expect(await service.db.select().from(oneTimeCode)).toMatchObject([{ owner: "recent" }]);
});
