/*
 * Drives password changes, security answers and the own profile through the endpoints of one
 * running test service, then checks response codes and stored rows. The service starts before the
 * first test and closes after the last, so the tests share its database, and each adds the
 * accounts it changes. A browser keeps its session between calls, which lets a test watch what
 * that session may do before and after a change. `loadClients` serves as the probe: 100 means the
 * session is free, 401 or 428 that something is still due.
 */
import { eq, like } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { logIn } from "../sign-in/login";
import { memberBy } from "../sign-in/queries";
import { client } from "../tables/clients";
import { outbox } from "../tables/outbox";
import { account } from "../tables/people";
import { openBrowser } from "../testing/browser";
import { addReporter, proveMailbox } from "../testing/credentials";
import { pdfWith } from "../testing/documents";
import { peopleTools } from "../testing/people";
import { type Person, startTestService, type TestService } from "../testing/service";
import { storedAnswers } from "./questions";

let service: TestService;
/**
 * Takes a function, not the service itself, because `service` is only assigned once `beforeAll`
 * has run.
 */
const { add, edit } = peopleTools(() => service);
beforeAll(async () => {
  // Client 12 has to ask for security questions before anybody signs in there; the tests that
  // place people in it rely on the questions being due.
  service = await startTestService();
  await service.db.update(client).set({ asksSecurityQuestions: true }).where(eq(client.id, 12));
});
afterAll(() => service.close());

/**
 * An expiry at the epoch is always past, so whoever signs in with it must change the password
 * first.
 */
const expired = { passwordExpiresAt: new Date(0) };
/**
 * The old password is the one `signedIn` uses. Tests spread their own values after this object, so
 * the later ones win.
 */
const change = {
  oldPassword: "first-secret",
  newPassword: "second-secret",
  confirmPassword: "second-secret",
};
const questionAnswerList = { questionId1: "1", answer1: "Rex", questionId2: "2", answer2: "Kim" };

/**
 * Signs in and hands back `code`, which sends further calls from the same browser and so in the
 * same session. `user` is undefined where the sign-in fails, which one test uses as its proof.
 */
async function signedIn(loginName: string) {
  const browser = openBrowser(service.app);
  const { user } = await browser("authenticate", { loginName, password: "first-secret" });
  const code = async (endpoint: string, body = {}) => (await browser(endpoint, body)).responseCode;
  return { user, code };
}

describe("a password change", () => {
  test("frees this browser's session and ends the others", async () => {
    const { loginName } = await addReporter(service, expired);
    // Two sessions of one person: the change is made in the first, and the second shows what
    // happens to the others.
    const [here, elsewhere] = [await signedIn(loginName), await service.as(loginName)];
    const same = { newPassword: "first-secret", confirmPassword: "first-secret" };
    expect(await here.code("changePasswordOld", { loginName, ...change, ...same })).toBe(400);
    // A password made of the login name and one more sign is refused too.
    const ownName = { newPassword: `${loginName}!`, confirmPassword: `${loginName}!` };
    expect(await here.code("changePasswordOld", { loginName, ...change, ...ownName })).toBe(400);
    // Two refused changes have lifted nothing: the session still owes its password.
    expect(await here.code("loadClients")).toBe(401);
    // Null answers are allowed and store nothing; the change itself goes through.
    expect(await here.code("changePasswordOld", { loginName, ...change, questionAnswerList: null })).toBe(
      100,
    );
    expect(await here.code("loadClients")).toBe(100);
    expect((await elsewhere.call("restAdminWsUrl", "loadClients", {})).responseCode).toBe(401);
  });

  test("of somebody else frees nothing, and the own one leaves questions and code due", async () => {
    const { loginName, accountId } = await addReporter(service, expired, { clientId: 12, projectId: 25 });
    const [other, { code }] = [await addReporter(service), await signedIn(loginName)];
    // Name and password prove the other account, so the change succeeds, but the session belongs
    // to somebody else and still owes its own password: hence the 401 next.
    expect(await code("changePasswordOld", { loginName: other.loginName, ...change })).toBe(100);
    expect(await code("loadClients")).toBe(401);
    await code("changePasswordOld", { loginName, ...change });
    // The own change carried no answers, so they are saved separately. After that 428 takes the
    // place of 401: password and questions are settled, the code is not.
    expect(await code("saveUserQueAnswers", { userId: accountId, loginName, questionAnswerList })).toBe(100);
    expect(await code("loadClients")).toBe(428);
  });

  test("shares the lock of the sign-in, by whichever request the password is tried", async () => {
    const { loginName } = await addReporter(service);
    const browser = openBrowser(service.app);
    const endpoints = ["checkUsernameAndOldPasswordMatch", "generatePassword", "changePasswordOld"];
    // Three endpoints and then two of them again make five wrong tries, each answered with 297.
    // They count together, whichever endpoint takes them.
    for (const endpoint of [...endpoints, ...endpoints.slice(1)])
      expect((await browser(endpoint, { loginName, ...change, oldPassword: "guess" })).responseCode).toBe(
        297,
      );
    // From the sixth try on the answer is 296, at the sign-in as well, and even though the
    // password sent there is the right one.
    for (const endpoint of [...endpoints, "authenticate"])
      expect((await browser(endpoint, { loginName, ...change, password: "first-secret" })).responseCode).toBe(
        296,
      );
  });

  test("by a signed-in person is always of the own password", async () => {
    const [own, other] = [await addReporter(service), await addReporter(service)];
    const { code } = await signedIn(own.loginName);
    expect(await code("changeAcPwd", { ...change, loginName: other.loginName })).toBe(401);
    // An empty login name passes and means the caller's own account.
    expect(await code("changeAcPwd", { ...change, loginName: "" })).toBe(100);
    // The old password no longer signs the caller in, while the other person still gets in with
    // hers: only the caller's account was changed.
    expect([(await signedIn(own.loginName)).user, (await signedIn(other.loginName)).user?.userId]).toEqual([
      undefined,
      other.accountId,
    ]);
  });

  test("is not asked of somebody who has no password", async () => {
    const { accountId } = await addReporter(service, {
      ...expired,
      passwordHash: null,
      mustChangePassword: true,
    });
    // `logIn` is called directly here, so this stands in for the reply with just a header function
    // and empty request headers.
    const reply = { header: () => {}, request: { headers: {} } } as never;
    const answer = await logIn(
      service.db,
      service.app.service.config,
      reply,
      await memberBy(service.db, accountId),
    );
    // No refusal, and no change asked for, although the account is both expired and marked as
    // having to change its password.
    expect([answer.responseCode, answer.user.changePwd]).toEqual([undefined, "N"]);
  });
});

test("security answers are saved for the session's person, once", async () => {
  const place = { clientId: 12, projectId: 23 };
  const [own, other] = [await addReporter(service, {}, place), await addReporter(service, {}, place)];
  const { code } = await signedIn(own.loginName);
  // Builds a request for the given person; `answers` replaces single fields, such as the second
  // question's id.
  const of = ({ accountId, loginName }: typeof own, answers = {}) => ({
    userId: accountId,
    loginName,
    questionAnswerList: { ...questionAnswerList, ...answers },
  });
  // Refused without a session, then with a session of another person. The unknown question 99 is
  // refused with 400 and must not use up the one chance to save.
  expect((await openBrowser(service.app)("saveUserQueAnswers", of(other))).responseCode).toBe(401);
  expect(await code("saveUserQueAnswers", of(other))).toBe(401);
  expect(await code("saveUserQueAnswers", of(own, { questionId2: "99" }))).toBe(400);
  // The array is filled in order: questions due, answers saved, session free.
  expect([
    await code("loadClients"),
    await code("saveUserQueAnswers", of(own)),
    await code("loadClients"),
  ]).toEqual([401, 100, 100]);
  // The second save is refused, and the stored questions are still 1 and 2, not 1 and 3.
  expect(await code("saveUserQueAnswers", of(own, { questionId2: "3" }))).toBe(204);
  expect((await storedAnswers(service.db, own.accountId)).map((row) => row.questionId)).toEqual([1, 2]);
  expect(await storedAnswers(service.db, other.accountId)).toEqual([]);
});

describe("the own profile", () => {
  const gif = "R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";
  // Reads the row afresh, so a test sees what was stored and not what a response claims.
  const stored = async (id: number) => (await service.db.select().from(account).where(eq(account.id, id)))[0];
  // Makes a new person for each test. `update` sends her unchanged details with `more` laid over
  // them, so a test names only what it alters.
  async function owner() {
    const added = await addReporter(service);
    const person = await service.as(added.loginName);
    const details = { userId: person.userId, emailId: added.emailId, notificationMobile: "(202) 555-0143" };
    const update = (more = {}) => person.call("restAdminWsUrl", "updateUserDetails", { ...details, ...more });
    return { ...added, person, update };
  }

  test("changes the caller's number only, never the name", async () => {
    const { accountId, update } = await owner();
    // Somebody else's id gives 401 and a line break in the address 400. The number that came with
    // both requests must not have been stored.
    expect((await update({ userId: 101 })).responseCode).toBe(401);
    expect((await update({ emailId: "a@mail.example\nBcc: b@mail.example" })).responseCode).toBe(400);
    expect((await stored(accountId))?.notificationMobile).toBeNull();
    // The new name is ignored without a refusal: the update reports success and stores the number
    // alone.
    expect((await update({ userName: "Helen Brandt", changeUserName: "Y" })).updateResult).toBe(true);
    expect(await stored(accountId)).toMatchObject({
      userName: "Ada Quinn",
      notificationMobile: "(202) 555-0143",
    });
  });

  test("saves a number without the password, also where the browser has just proved the address", async () => {
    const { loginName, emailId, accountId } = await addReporter(service, {
      provedEmail: "earlier@mail.example",
    });
    const browser = openBrowser(service.app);
    // The proof comes before the sign-in, and the address sent is the one already on the account.
    // Only the number changes, so no password is needed.
    await proveMailbox(service, browser, emailId);
    await browser("authenticate", { loginName, password: "first-secret" });
    const details = { userId: accountId, emailId, notificationMobile: "(202) 555-0143" };
    expect((await browser("updateUserDetails", details)).updateResult).toBe(true);
  });

  test("is asked again where an administrator changes the number at the same moment", async () => {
    const [admin, emailId] = [await service.as("admin"), "at.once@norvale.example"];
    await add(admin, emailId);
    const [person, { files }] = [await service.as(emailId), service.app.service];
    // Bound before the spy takes its place, so the replacement can still run the real method on
    // its own object.
    const during = files.during.bind(files);
    // Slips the administrator's edit into the middle of the person's request, once. That makes the
    // race happen the same way on each run.
    vi.spyOn(files, "during").mockImplementationOnce(async (...request) => {
      await edit(admin, emailId, { cellPhone: "+1 202 555 0111" });
      return during(...request);
    });
    // What the page had loaded: no number yet. By the time the update is decided the
    // administrator's number is there, so the request gets 412 and that number stays.
    const loaded = { emailId, notificationMobile: "" };
    const own = { userId: person.userId, emailId, notificationMobile: "+1 202 555 0122", loaded };
    expect((await person.call("restAdminWsUrl", "updateUserDetails", own)).responseCode).toBe(412);
    expect((await stored(person.userId))?.notificationMobile).toBe("+12025550111");
  });

  test("gives an address that two have proved to the first one", async () => {
    const emailId = "shared@mail.example";
    // Both people sign in and prove the same mailbox first; each gets back a function that sends
    // the update. Neither is sent before both are ready.
    const changes = [await addReporter(service), await addReporter(service)].map(
      async ({ loginName, accountId }) => {
        const browser = openBrowser(service.app);
        await browser("authenticate", { loginName, password: "first-secret" });
        await proveMailbox(service, browser, emailId);
        return () =>
          browser("updateUserDetails", {
            userId: accountId,
            emailId,
            notificationMobile: "",
            password: "first-secret",
          });
      },
    );
    // The inner `Promise.all` waits for the preparations, the outer one starts both updates
    // together.
    await Promise.all((await Promise.all(changes)).map((change) => change()));
    expect(await service.db.$count(account, eq(account.emailId, emailId))).toBe(1);
    const told = service.db
      .select()
      .from(outbox)
      .where(like(outbox.body, `%is now ${emailId}.%`));
    // The one-element list checks two things: exactly one mail tells of the new address, and it
    // does not contain “Confirm address”.
    expect((await told).map(({ body }) => body.includes("“Confirm address”"))).toEqual([false]);
  });

  test("takes pictures only, keeps one, and shows it within the organisation", async () => {
    const { accountId, person, update } = await owner();
    const status = async (url: unknown, { cookie }: Person) =>
      (await service.app.inject({ url: String(url), headers: { cookie } })).statusCode;
    // Both files are called 1.png, so the refusal must come from their content.
    for (const file of [pdfWith("", 400), Buffer.from("<svg onload='alert(1)'></svg>")])
      expect(
        (await update({ imageData: file.toString("base64"), imageFileName: "1.png" })).responseCode,
      ).toBe(415);
    // The second upload replaces the first, and the empty one after it leaves the picture in
    // place. So the current link answers and the first one gives 404.
    await update({ imageData: gif });
    const first = (await stored(accountId))?.picture;
    await update({ imageData: gif });
    await update({ imageData: "" });
    const picture = (await stored(accountId))?.picture;
    // The owner and a manager see the picture; for `manager.k` and a stranger it does not exist.
    const viewers = [person, await service.as("manager"), await service.as("manager.k"), service.stranger];
    expect(await Promise.all(viewers.map((viewer) => status(picture, viewer)))).toEqual([200, 200, 404, 404]);
    expect(await status(first, person)).toBe(404);
  });
});
