/*
 * Runs the sign-up endpoints against one started service and its database, first with invite codes
 * and then without. Most checks compare the number of accounts and the uses of a code before and
 * after, so they show what was stored as well as what was answered. The tests share that database
 * and leave their rows behind, which is why codes and login names are mostly random. Parallel
 * requests are sent on purpose where uses, retries or two ways of adding a person could collide.
 */
import { eq, inArray, sql } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { isMailbox } from "../../contract/contact-rules";
import { endpointPath } from "../../contract/roots";
import { randomCode } from "../core/secrets";
import { inviteCode, project } from "../tables/clients";
import { account, person, reportsTo } from "../tables/people";
import { openBrowser } from "../testing/browser";
import { addReporter, chooseByLink, mailsTo, proveMailbox } from "../testing/credentials";
import { peopleTools } from "../testing/people";
import { portalKey, portalToken } from "../testing/portal";
import { startTestService, type TestService } from "../testing/service";

let service: TestService;
/**
 * peopleTools gets a function, because service is still unset when this line runs and is filled in
 * only by beforeAll.
 */
const { add } = peopleTools(() => service);
beforeAll(async () => {
  service = await startTestService({ HR_PORTAL_KEY: portalKey });
});
afterAll(() => service.close());

/**
 * Opens a new browser for each request, so it suits calls that need neither an earlier proof nor a
 * sign-in.
 */
const call = (endpoint: string, body: Record<string, unknown>) => openBrowser(service.app)(endpoint, body);
/** As whoever has typed in the code that was mailed to the address. */
async function register(endpoint: string, body: Record<string, unknown>) {
  // The proof and the request must go through the same browser, or the endpoint would not find the
  // proof.
  const browser = openBrowser(service.app);
  // Something that is not one mailbox cannot be proved, so it goes straight to the endpoint, which
  // has to refuse it itself.
  if (isMailbox(String(body.email))) await proveMailbox(service, browser, String(body.email));
  return browser(endpoint, body);
}
/**
 * Tests compare this with an earlier count, since the database already holds accounts, those of
 * other tests among them.
 */
const accounts = () => service.db.$count(account);

/**
 * The defaults make a valid code for five reporters in project 21. Whatever is in more wins, as it
 * is spread last.
 */
async function newCode(more: Partial<typeof inviteCode.$inferInsert> = {}) {
  const code = randomCode();
  await service.db
    .insert(inviteCode)
    .values({ projectId: 21, code, userTypeCode: "ST", maxUses: 5, expiresOn: "2999-01-01", ...more });
  return code;
}
/**
 * Gives undefined, not 0, for a code that is not in the table.
 */
const usesOf = async (code: string) =>
  (await service.db.select().from(inviteCode).where(eq(inviteCode.code, code)))[0]?.uses;

/**
 * The address is built from the random login name before more is applied. Overriding loginName
 * alone therefore leaves the two different, and overriding questionAnswerList replaces all the
 * answers at once.
 */
function invitee(code: string, more = {}) {
  const loginName = randomCode();
  const names = {
    loginName,
    email: `${loginName}@mail.example`,
    firstName: "Ada",
    lastName: "Quinn",
    gender: "F",
  };
  const questionAnswerList = { questionId1: "1", answer1: "Rex", questionId2: "2", answer2: "Kim" };
  return {
    inviteCode: code,
    ...names,
    newPassword: "one-secret",
    confirmPassword: "one-secret",
    questionAnswerList,
    ...more,
  };
}

describe("by invite code", () => {
  test.each([
    [true, [103]],
    [false, [103, 105]],
  ])(
    "the code alone decides type, project and superiors (single reporting: %s)",
    async (isSingleReporting, managers) => {
      // Sets the reporting mode before the code is used, since the superiors are expected to
      // follow it: 103 alone for single reporting, 103 and 105 otherwise.
      await service.db.update(project).set({ isSingleReporting }).where(eq(project.id, 22));
      // The body states another grade, organisation and an unknown language. The sign-in below
      // must show ST, 11 and language 1 instead.
      const body = invitee(await newCode({ projectId: 22 }), {
        gradeId: "3",
        clientId: 12,
        languageId: "999",
      });
      expect((await register("changePassword", body)).responseCode).toBe(100);
      expect((await mailsTo(service, body.email))[0]).toContain("/CVoxtrelApp/index");
      // Signs in with the address although a separate login name was registered, so this also
      // shows that the address works.
      const { user } = await call("authenticate", { loginName: body.email, password: "one-secret" });
      expect(user).toMatchObject({
        userTypeCode: "ST",
        adminFlag: "N",
        clientId: 11,
        projectId: 22,
        languageId: 1,
        isPassResetQueSubmitted: "Y",
      });
      const superiors = await service.db.select().from(reportsTo).where(eq(reportsTo.accountId, user.userId));
      expect(superiors.map((row) => row.managerId).sort()).toEqual(managers);
    },
  );

  // The second case uses the address itself as login name, which is allowed because it is the
  // person's own.
  test.each([
    ["a login name", {}],
    ["the address", { loginName: "twice@mail.example", email: "twice@mail.example" }],
  ])("a retry while the first try is under way makes no second account: by %s", async (_case, names) => {
    const [code, before] = [await newCode(), await accounts()];
    const body = invitee(code, names);
    // Both requests carry the same idempotency key. That marks the second as a retry, so it is
    // answered with 100 instead of being refused for a taken name.
    const browser = openBrowser(service.app, undefined, { "idempotency-key": code });
    await proveMailbox(service, browser, body.email);
    const answers = await Promise.all([1, 2].map(() => browser("changePassword", body)));
    expect(answers.map(({ responseCode }) => responseCode)).toEqual([100, 100]);
    // One new account and one use, although two requests were answered with success.
    expect([(await accounts()) - before, await usesOf(code)]).toEqual([1, 1]);
  });

  test("of six who register at once, only as many pass as the code has uses", async () => {
    const [code, before] = [await newCode({ maxUses: 2 }), await accounts()];
    const answers = await Promise.all(
      Array.from({ length: 6 }, () => register("changePassword", invitee(code))),
    );
    // Without a compare function sort orders numbers as text, so 100 comes before 2. The four
    // refusals carry 2, the status of a used-up code.
    expect(answers.map((answer) => answer.responseCode).sort()).toEqual([100, 100, 2, 2, 2, 2]);
    expect([await usesOf(code), await accounts()]).toEqual([2, before + 2]);
  });

  test("whoever an administrator adds at the same moment gets one account", async () => {
    // Ten uses for ten people, so that a refusal cannot come from the code running out.
    const [admin, code] = [await service.as("admin"), await newCode({ maxUses: 10 })];
    const people = await Promise.all(
      Array.from({ length: 10 }, async () => {
        // The mailboxes are proved beforehand, so that the race below is between registering and
        // adding alone.
        const [body, browser] = [invitee(code), openBrowser(service.app)];
        await proveMailbox(service, browser, body.email);
        return { email: body.email, register: () => browser("changePasswordExcludeQuestion", body) };
      }),
    );
    // Starts all twenty requests together. Their answers are not checked, as either side may come
    // first; what counts is one account for each address.
    await Promise.all(
      people.flatMap(({ email, register }) => [
        register(),
        add(admin, email, { firstName: "Ada", lastName: "Quinn" }),
      ]),
    );
    const addresses = people.map(({ email }) => email);
    expect(await service.db.$count(account, inArray(account.emailId, addresses))).toBe(people.length);
  });

  // The default code allows five uses, so uses: 5 makes it used up. The last column is the status
  // that the endpoints must report.
  test.each([
    ["past its date", { expiresOn: "2020-01-01" }, 1],
    ["used up", { uses: 5 }, 2],
    ["switched off", { active: false }, -1],
  ])("a code that is %s opens none of the ways", async (_case, more, status) => {
    const [code, before] = [await newCode(more), await accounts()];
    // toEqual also fails on extra fields, so this shows that nothing about the organisation or
    // user type comes along.
    expect(await call("validateInviteCodeNew", { inviteCode: code })).toEqual({
      responseCode: 100,
      responseMessage: "Success",
      expStatus: String(status),
    });
    const refused = { responseCode: status, responseMessage: "InviteCode" };
    const ways = ["changePasswordExcludeQuestion", "onBoardUser", "onBoardUserNew"];
    // The requests come without a mailbox proof, yet the answer is the code's status: the code is
    // checked first. The answers are an empty text because onBoardUser reads them as text and
    // skips an empty one.
    for (const endpoint of ["validateInviteCode", "getGradesByInviteCode", ...ways])
      expect(await call(endpoint, invitee(code, { questionAnswerList: "" })), endpoint).toEqual(refused);
    expect(await accounts()).toBe(before);
  });

  test("without a password, a link to choose one is mailed, and the answer tells nothing about the address", async () => {
    const [code, before] = [await newCode({ userTypeCode: "TH" }), await accounts()];
    expect((await call("validateInviteCode", { inviteCode: code })).responseCode).toBe(0);
    const { loginName, email, ...others } = invitee(code);
    const join = async (more = {}) =>
      (await call("onBoardUserNew", { ...others, loginName, email, ...more })).responseCode;
    // This answer comes before there is an account. The account appears when chooseByLink opens
    // the mailed link and sets the password.
    expect(await join()).toBe(100);
    await chooseByLink(service, email, "own-secret");
    expect(await call("authenticate", { loginName, password: "own-secret" })).toMatchObject({
      responseCode: 100,
      user: { userTypeCode: "TH", projectId: 21 },
    });
    const strangers = [email, "nobody@mail.example"];
    // The login name is taken by now. The refusal is the same for an address with an account and
    // for one without, so it gives neither away.
    expect(await Promise.all(strangers.map((address) => join({ email: address })))).toEqual([204, 204]);
    // A free name with the address that already has an account is still answered with 100. The
    // counts below show that this made no second account and spent no further use.
    expect(await join({ loginName: randomCode() })).toBe(100);
    expect([await usesOf(code), await accounts()]).toEqual([1, before + 1]);
  });

  // The first pair differs in capitals and in the kind of apostrophe, the second in a zero-width
  // non-joiner. Each pair must count as one name, both at sign-in and when asked whether it is
  // free.
  test.each([
    ["seán.o’brien", "Seán.O'Brien"],
    ["علی\u200cرضا", "علیرضا"],
  ])("a user name opens the account from every keyboard: %s", async (onPhone, onComputer) => {
    const code = await newCode();
    expect((await register("changePassword", invitee(code, { loginName: onPhone }))).responseCode).toBe(100);
    for (const loginName of [onPhone, onComputer]) {
      expect((await call("authenticate", { loginName, password: "one-secret" })).responseCode).toBe(100);
      expect((await call("validateLoginName", { loginName })).responseCode).toBe(-1);
    }
  });

  // "Hassan" and "B." contradict the entered "Ali", so the owner's name is given and registering
  // is refused. "ali", "A." and a blank fit it, and a blank entry fits "Hassan"; there the person
  // gets into the entered account.
  test.each([
    ["Ali", "Hassan", "Ada Ali Quinn"],
    ["Ali", "B.", "Ada Ali Quinn"],
    ["Ali", "ali", undefined],
    ["Ali", "A.", undefined],
    ["Ali", "", undefined],
    ["", "Hassan", undefined],
  ])(
    "entered with the middle name %j, one who registers with %j reads whose address it is: %s",
    async (entered, middleName, owner) => {
      const { accountId, emailId } = await addReporter(service, { passwordHash: null, provedEmail: null });
      await service.db.update(person).set({ middleName: entered }).where(eq(person.accountId, accountId));
      const body = invitee(await newCode(), { email: emailId, middleName });
      const refusal = { responseCode: 200, messageValues: { name: owner } };
      // validateEmail reports the refusal as -1 with the owner's name, while the registration
      // below answers with the refusal's own code 200.
      expect(await register("validateEmail", body)).toMatchObject(
        owner ? { ...refusal, responseCode: -1 } : { responseCode: 0 },
      );
      expect(await register("changePasswordExcludeQuestion", body)).toMatchObject(
        owner ? refusal : { responseCode: 100 },
      );
    },
  );

  test("taking a colleague's name does not lead the colleague from the HR portal into that account", async () => {
    const body = invitee(await newCode());
    expect((await register("changePassword", body)).responseCode).toBe(100);
    // The token names the colleague by the login name that somebody else has just registered. The
    // portal sign-in must not take that for a match.
    const hcmToken = await portalToken({ sub: body.loginName });
    expect((await call("authenticateWithHcm", { hcmToken })).responseCode).toBe(297);
  });

  test("the last valid day is that of the project's time zone", async () => {
    const statusIn = async (timeZone: string) => {
      await service.db.update(project).set({ timeZone }).where(eq(project.id, 22));
      // This is today's date at eleven hours behind UTC, which is the time in Pago Pago.
      // Kiritimati is 25 hours ahead of that, so its date is later at any hour. At 05:00 UTC on a
      // Tuesday the code ends on Monday: still Monday in Pago Pago, status 0, but Tuesday in
      // Kiritimati, status 1.
      const expiresOn = sql`(now() at time zone 'UTC' - interval '11 hours')::date` as unknown as string;
      return (
        await call("validateInviteCodeNew", { inviteCode: await newCode({ projectId: 22, expiresOn }) })
      ).expStatus;
    };
    expect([await statusIn("Pacific/Pago_Pago"), await statusIn("Pacific/Kiritimati")]).toEqual(["0", "1"]);
  });

  // The first question is fixed as "1", so passing "1" again gives the same question twice.
  const answers = (questionId2: string, answer2: string) => ({
    questionAnswerList: { questionId1: "1", answer1: "Rex", questionId2, answer2 },
  });
  // The capitals and the leading blank in the first two rows must not hide that the address is
  // somebody's. The confirmation in the eighth row differs from the password by one capital
  // letter.
  test.each([
    ["somebody's address as login name", { loginName: " Manager@Norvale.example" }, 204],
    ["somebody's address", { email: "REPORTER@norvale.example" }, 200],
    ["two mailboxes", { email: "a@mail.example,b@mail.example" }, 400],
    ["a blank login name", { loginName: "  " }, 400],
    ["a short password", { newPassword: "short", confirmPassword: "short" }, 400],
    ["a password with a blank", { newPassword: "a secret", confirmPassword: "a secret" }, 400],
    ["a common password", { newPassword: "Password1!", confirmPassword: "Password1!" }, 400],
    ["another confirmation", { confirmPassword: "One-secret" }, 400],
    ["one question twice", answers("1", "Kim"), 400],
    ["a blank answer", answers("2", " "), 400],
  ])("%s is refused with a reason, and nothing is stored", async (_case, more, responseCode) => {
    const [code, before] = [await newCode(), await accounts()];
    expect(await register("changePassword", invitee(code, more))).toMatchObject({
      responseCode,
      messageKey: expect.any(String),
    });
    // Uses are still 0, so a refusal does not spend the code either.
    expect([await usesOf(code), await accounts()]).toEqual([0, before]);
  });
});

describe("without a code", () => {
  const configuration = (name: string, body: Record<string, unknown>) =>
    call(endpointPath("restConfigurationWsUrl", name), body);
  // Fields in more go into poi, while place sets the organisation and project beside it. The
  // department key is fetched from the service, so by default the form holds one that was offered.
  async function register(more = {}, place = { clientId: 12, projectId: 23 }) {
    const [department] = (await configuration("getClass", { clientId: 12, languageId: " 1" })).poiLists;
    const names = {
      firstName: "Anna",
      middleName: "",
      lastName: "Berg",
      gender: "F",
      address1: "",
      employeeCode: "",
    };
    const poi = {
      ...names,
      cellPhone: "12345",
      email: "anna@mail.example",
      classId: department.key,
      grade: "1",
      reportToStr: "111",
      ...more,
    };
    return (await configuration("registerUser", { ...place, poi })).responseCode;
  }

  test("strangers see only the organisations that allow it", async () => {
    const clientsIn = async (continent: string) =>
      new Set(
        (await call("getAllProjectNames", { continent })).projects.map(
          (p: { clientId: number }) => p.clientId,
        ),
      );
    // "%" would match every time zone if it reached the LIKE pattern, so it must give an empty
    // list like a region without open projects.
    expect([await clientsIn("Europe"), await clientsIn("America"), await clientsIn("%")]).toEqual([
      new Set([12]),
      new Set(),
      new Set(),
    ]);
    for (const list of ["getClass", "getGrade", "getLoginType", "getReportTo"])
      expect((await configuration(list, { clientId: 11 })).responseCode, list).toBe(401);
  });

  test("only a reporter of such an organisation is made, once, with a link to choose a password", async () => {
    const before = await accounts();
    // In order: an organisation that is not open, a project that is not this organisation's, a
    // grade other than reporter, a department that was not offered, and a second superior who was
    // not offered.
    expect([
      await register({}, { clientId: 11, projectId: 21 }),
      await register({}, { clientId: 12, projectId: 21 }),
      await register({ grade: "3" }),
      await register({ classId: "1" }),
      await register({ reportToStr: "111,103" }),
    ]).toEqual([404, 404, 203, 203, 400]);
    expect(await accounts()).toBe(before);
    // The same address may send the form twice, as neither form makes an account yet.
    expect([await register({ employeeCode: "K-77" }), await register()]).toEqual([100, 100]);
    // Nor does a stated code stand in anybody's way.
    expect(await register({ email: "other@mail.example", employeeCode: "k-77" })).toBe(100);
    await chooseByLink(service, "anna@mail.example", "own-secret");
    expect(
      await call("authenticate", { loginName: "anna@mail.example", password: "own-secret" }),
    ).toMatchObject({
      responseCode: 100,
      user: { userTypeCode: "ST", projectId: 23 },
    });
    // Three forms were accepted but one link was opened, so there is one new account.
    expect(await accounts()).toBe(before + 1);
  });
});
