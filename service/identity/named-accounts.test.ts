/*
 * Checks what happens when one address or login name belongs to several accounts, some of them
 * made by strangers. Two organisations stand against each other: Norvale Stakeholder, where admin
 * works, and Strange Ltd, which founder registers before the tests. Accounts are often told apart
 * by their passwords, and clientOf shows which organisation a sign-in has opened. The tests share
 * one service and its database, so new addresses keep them out of each other's way, and switches
 * set on shared rows must be set back.
 */
import { and, eq } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { endpointPath } from "../../contract/roots";
import { operatorCommand } from "../sign-up/operator";
import { client, inviteCode, project } from "../tables/clients";
import { securityAnswer } from "../tables/credentials";
import { account } from "../tables/people";
import { rateCounter } from "../tables/rate-limits";
import { openBrowser } from "../testing/browser";
import {
  addReporter,
  mailsTo,
  proveMailbox,
  recoverPassword,
  registrationPath,
} from "../testing/credentials";
import { administration, configuration, pagesOf, peopleTools } from "../testing/people";
import { portalKey, portalToken } from "../testing/portal";
import { type Person, startTestService, type TestService } from "../testing/service";
import { hashPassword } from "./passwords";

let service: TestService;
/**
 * Both are undefined until beforeAll has signed them in; the cast only gives them their type.
 */
let [admin, founder] = [] as unknown as [Person, Person];
/**
 * Takes a function because service is not assigned yet when the module loads.
 */
const { add, edit, record, stored } = peopleTools(() => service);
const newBrowser = () => openBrowser(service.app);

beforeAll(async () => {
  service = await startTestService({ HR_PORTAL_KEY: portalKey });
  admin = await service.as("admin");
  const [emailId, browser] = ["stranger@mail.example", newBrowser()];
  await proveMailbox(service, browser, emailId);
  const names = {
    firstName: "Sam",
    lastName: "Strange",
    mobileNumber: 8888888888,
    companyName: "Strange Ltd",
  };
  const form = { ...names, emailId, password: "a-secret", country: "USA", registerType: "S" };
  expect((await browser(`${registrationPath}register`, form)).responseCode).toBe(201);
  founder = await service.as(emailId);
});
afterAll(() => service.close());

/**
 * No order is given, so a test that reads the first row counts on a single account with the
 * address.
 */
const accountsOf = (address: string) => service.db.select().from(account).where(eq(account.emailId, address));
const clientOf = async (loginName: string, password = "") =>
  (await newBrowser()("authenticate", { loginName, password })).user?.clientName;

/** The public forms for stakeholders: the first has no password. */
const join = async (email: string, more = {}, vclientCode = "Norvale Stakeholder") => {
  const poi = {
    firstName: "Ida",
    middleName: "",
    lastName: "Falk",
    gender: "F",
    cellPhone: "",
    email,
    ...more,
  };
  return newBrowser()(endpointPath(configuration, "savePoiStakeHolder"), { vclientCode, poi });
};
/** The link in the welcome mail names the account. */
const linkedId = async (address: string) =>
  /\?account=(\d+)/.exec(
    (await mailsTo(service, address)).find((text) => text.includes("?account=")) ?? "",
  )?.[1];

describe("the operator's command", () => {
  const run = (...args: string[]) => operatorCommand(service.db, service.app.service.config, args);
  // sort without a comparator orders the numbers as text, which serves here because both sides of
  // a comparison are sorted the same way.
  const operators = async () =>
    (await service.db.select().from(account).where(eq(account.isOperator, true))).map(({ id }) => id).sort();

  test("takes no stranger for the colleague whose address they have typed", async () => {
    const [bob, theirs] = ["bob@norvale.example", "boss@mail.example"];
    const before = await operators();
    await add(founder, bob, { grade: 3, isAdmin: true });
    await edit(founder, bob, { email: theirs }, -1);
    await expect(run(bob)).rejects.toThrow(/Nobody has proved.*\n.*of Strange Ltd/);

    await add(admin, bob, { grade: 3, isAdmin: true });
    await expect(run(bob)).rejects.toThrow(/of Strange Ltd\n.*of Norvale|of Norvale.*\n.*of Strange Ltd/);
    expect(await operators()).toEqual(before);

    // Signing in with the mailed password proves the address for the Norvale account, after which
    // the command prefers it to the unproved one of Strange Ltd.
    await clientOf(bob, (await recoverPassword(service, bob, bob)).password);
    expect(await run(bob)).toMatch(/\(bob@norvale.example\) of Norvale Stakeholder is now an operator/);
    // Only one account has this address by now, as the one of Strange Ltd was given another.
    const [promoted] = await accountsOf(bob);
    expect(await operators()).toEqual([...before, promoted?.id].sort());
  });

  test("asks for the organisation where an address is an administrator's in several", async () => {
    const address = "both@mail.example";
    for (const [owner, password] of [
      [admin, "first-of-two"],
      [founder, "second-of-two"],
    ] as const) {
      await add(owner, address, { grade: 3, isAdmin: true });
      // The link must belong to the account just added, so in the second round this needs the
      // newest mail to come first.
      const accountId = await linkedId(address);
      const recovered = await recoverPassword(service, address, address, { accountId });
      const passwords = { newPassword: password, confirmPassword: password };
      const change = { loginName: address, oldPassword: recovered.password, ...passwords };
      expect((await newBrowser()("changePasswordOld", change)).responseCode).toBe(100);
    }
    expect(await clientOf(address, "first-of-two")).toBe("Norvale Stakeholder");
    expect(await clientOf(address, "second-of-two")).toBe("Strange Ltd");
    await expect(run(address)).rejects.toThrow("several organisations");
    expect(await run(address, "--organisation", "norvale stakeholder")).toContain("of Norvale Stakeholder");
  });

  test("gives back the pages, which no colleague can take with the role", async () => {
    await add(admin, "kim@norvale.example", { grade: 3, isAdmin: true });
    const colleague = await service.as("kim@norvale.example");
    const roles = (await colleague.call(administration, "manageRole", { clientId: 11 })).manageRole ?? [];
    const held = roles.find(({ role }) => role.roleName === "Administrator");
    if (!held) throw new Error("There is no role of administrators.");
    // The role goes back as it was loaded, with only active changed.
    const off = { userId: 0, role: { ...held.role, active: "N" } };
    expect((await colleague.call(administration, "saveOrUpdateRole", off)).responseCode).toBe(203);
    const stripped = { userId: 0, assignedMenus: "65", roleId: held.role.roleId, managerId: 1 };
    expect((await colleague.call(administration, "assignMenuPermissions", stripped)).responseCode).toBe(203);

    const before = await pagesOf(admin);
    // Goes past the calls refused above, straight to the database, and switches off every role of
    // client 11, so that admin is left without pages for the command to give back.
    await service.db.execute(`update role set active = false where client_id = 11`);
    expect(await pagesOf(admin)).toEqual([]);
    await run("admin");
    // Both lists are sorted because only the set of pages counts, not their order.
    expect((await pagesOf(admin)).sort()).toEqual(before.sort());
    // Sets all roles of client 11 active again for the tests that follow, not just what the
    // command has restored.
    await service.db.execute(`update role set active = true where client_id = 11`);
  });
});

describe("a stranger is told the same before and after somebody's first sign-in", () => {
  /** Everything that a stranger, also one with an organisation, can ask about an address. */
  async function answersAbout(email: string) {
    // Keeps only the parts of an answer that could give an address away, with the path first so
    // that a difference names its question.
    const ask = async (path: string, body: object) => {
      const { responseCode, validCompEmailDetails, validUser } = await newBrowser()(path, { ...body });
      return [path, responseCode, validCompEmailDetails?.emailid, validUser];
    };
    const wrong = { loginName: email, password: "wrong-guess", oldPassword: "wrong-guess" };
    // Guesses counted earlier would otherwise carry over, and the second run could differ for that
    // reason alone.
    await service.db.delete(rateCounter);
    // The entries are evaluated one after the other, and some of them try to add accounts. Both
    // runs must therefore ask in the same order, or the comparison means nothing.
    return [
      await ask("validateEmail", { email }),
      await ask("validateLoginName", { loginName: email }),
      await ask(`${registrationPath}validforcompnameemail`, { emailId: email, companyName: "New" }),
      await ask("forgotLoginName", { email }),
      await ask("checkUsernameAndOldPasswordMatch", wrong),
      await ask("authenticate", wrong),
      (await join(email)).responseCode,
      (await join(email, { userLoginPassword: "squatter" })).responseCode,
      await ask("authenticate", { loginName: email, password: "squatter" }),
      await ask("authenticate", { loginName: email, password: "claimed-1" }),
      await ask("authenticate", { loginName: email, password: "claimed-2" }),
      await ask("authenticate", { loginName: email, password: "claimed-3" }),
      (await add(founder, email)).responseCode,
    ];
  }
  /** Registers a few people of the stranger's own under the address. */
  async function claim(emailId: string) {
    // Hides the imported table of the same name: here it is the founder's account, whose place the
    // new ones take.
    const { account } = await stored("stranger@mail.example");
    // Three accounts with different passwords, so that answersAbout can compare how each of these
    // sign-ins is answered before and after the owner's first one.
    for (const password of ["claimed-1", "claimed-2", "claimed-3"]) {
      const passwordHash = await hashPassword(password);
      const own = { emailId, confirmedEmail: "", isSelfRegistered: true, passwordHash };
      await addReporter(service, own, account);
    }
  }

  test.each([
    ["whom the organisation has entered", "entered@norvale.example", (email: string) => add(admin, email)],
    ["who came by a public link", "joined@norvale.example", (email: string) => join(email)],
  ])("%s", async (_case, email, enter) => {
    await enter(email);
    await add(founder, email);
    await claim(email);
    const before = await answersAbout(email);
    // Others hold the address by now, too: founder has entered it and claim has added three
    // accounts. The mailed password must still open the organisation's own.
    const password = (await recoverPassword(service, email, email)).password;
    expect(await clientOf(email, password)).toBe("Norvale Stakeholder");
    expect(await answersAbout(email)).toEqual(before);
  });
});

test.each([
  ["came by a public link", "lea", "Available", (email: string) => join(email)],
  ["was entered by the organisation", "leo", "In use", (email: string) => add(admin, email)],
])("nor are they told of an address that somebody puts in who %s", async (_case, name, told, enter) => {
  const [first, own] = [`${name}@mail.example`, `${name}.new@mail.example`];
  await enter(first);
  const [browser, password] = [newBrowser(), (await recoverPassword(service, first, first)).password];
  const passwords = { newPassword: "own-secret", confirmPassword: "own-secret" };
  // The mailed password is replaced first. Then the same browser signs in, proves the second
  // mailbox and moves the account to it, since updateUserDetails needs that session.
  await browser("changePasswordOld", { loginName: first, oldPassword: password, ...passwords });
  const { user } = await browser("authenticate", { loginName: first, password: "own-secret" });
  await proveMailbox(service, browser, own);
  const change = { userId: user.userId, emailId: own, notificationMobile: "", password: "own-secret" };
  expect((await browser("updateUserDetails", change)).updateResult).toBe(true);
  expect(await accountsOf(own)).toHaveLength(1);
  const answerTo = async (email: string) => (await newBrowser()("validateEmail", { email })).responseMessage;
  // The answers must not show the move: the old address is answered as told says, and the new one
  // still as Available.
  expect([await answerTo(first), await answerTo(own)]).toEqual([told, "Available"]);
  // The organisation's list shows the address. Whoever came by a public link is entered with it.
  const isListed = told === "In use";
  // For leo it answers 200, as the address is on the list already, and it stays Available to
  // strangers. For lea it answers 100, and from then on the address is In use.
  expect((await add(admin, own)).responseCode).toBe(isListed ? 200 : 100);
  expect(await answerTo(own)).toBe(isListed ? "Available" : "In use");
});

test("nor does a colleague see it, by a login name that ends with the first sign-in", async () => {
  const [mistyped, email] = ["mistyped@norvale.example", "corrected@norvale.example"];
  await add(admin, mistyped);
  // Only the address is corrected. The login name follows at the first sign-in, as the check on
  // loginName below shows.
  await edit(admin, mistyped, { email });
  const search = { imode: 1, clientId: -1, projectId: -1, userId: 0 };
  const found = async (loginname: string) => {
    const criteria = { ...search, firstname: "", lastname: "", email: "", loginname };
    return (await admin.call(administration, "getHelpDeskSearchResult", criteria)).row?.length;
  };
  // Counts are compared: the search must find as many rows under the old name and under the new
  // one as before, though the stored login name has changed.
  const answers = async () => [await found("mistyped"), await found("corrected")];
  const before = await answers();
  await clientOf(email, (await recoverPassword(service, email, email)).password);
  expect((await accountsOf(email))[0]?.loginName).toBe(email);
  expect(await answers()).toEqual(before);
});

describe("whoever is entered as an employee is one from then on", () => {
  // One pair for each account, so a single pair also proves that no second account was made.
  const stakeholderIn = async (address: string) =>
    (await accountsOf(address)).map(({ isStakeholder, userTypeId }) => [isStakeholder, userTypeId]);

  test.each([
    ["after a stranger has made a stakeholder of her", false],
    ["after she came by the link, and has been in", true],
  ])("by Add User, %s", async (_case, hasBeenIn) => {
    const email = `nia${hasBeenIn}@norvale.example`;
    // Two at once make one.
    expect((await Promise.all([join(email), join(email)])).map(({ responseCode }) => responseCode)).toEqual([
      100, 100,
    ]);
    // The password stands on a line of its own in the mail: exactly twelve word characters. It
    // matters only where hasBeenIn is true.
    const own = (await mailsTo(service, email)).join("\n").match(/^\w{12}$/m)?.[0];
    if (hasBeenIn) expect(await clientOf(email, own)).toBe("Norvale Stakeholder");
    expect(await stakeholderIn(email)).toEqual([[true, 1]]);
    // 100 means that the entry has been made, here by changing the account that exists. The 200
    // further down means that the person is entered already.
    expect((await add(admin, email)).responseCode).toBe(100);
    expect(await stakeholderIn(email)).toEqual([[false, 1]]);
    expect(await pagesOf(await service.as(email))).toEqual(["voxtrel", "messages"]);
    expect((await add(admin, email)).responseCode).toBe(200);
  });

  test("by a manager of another company than the link led to", async () => {
    const [boss, email] = ["plant.boss@norvale.example", "ria@norvale.example"];
    await add(admin, boss, { grade: 3 }, 22);
    await join(email);
    expect((await add(await service.as(boss), email)).responseCode).toBe(100);
    expect(await stakeholderIn(email)).toEqual([[false, 1]]);
  });

  test("and gets the new password for this account, not for an older one elsewhere", async () => {
    const email = "two.jobs@mail.example";
    const own = { loginName: email, emailId: email };
    // Two accounts share the name and the address before admin enters the person: one in client 12
    // and a self-registered stakeholder. The name alone cannot tell whose password is to be
    // replaced, so the account number from the mailed link decides.
    await addReporter(service, own, { clientId: 12, projectId: 23 });
    await addReporter(service, { ...own, isSelfRegistered: true, isStakeholder: true });
    expect((await add(admin, email)).responseCode).toBe(100);
    const { password } = await recoverPassword(service, email, email, { accountId: await linkedId(email) });
    expect(await clientOf(email, password)).toBe("Norvale Stakeholder");
  });

  test("and comes from the HR portal, whatever login name a stranger has chosen for them", async () => {
    const [code] = await service.db
      .select({ inviteCode: inviteCode.code })
      .from(inviteCode)
      .where(and(eq(inviteCode.projectId, 21), eq(inviteCode.userTypeCode, "ST")));
    const email = "rosa@norvale.example";
    const chosen = { ...code, loginName: "rosa", email, firstName: "Rosa", gender: "F" };
    expect((await newBrowser()("onBoardUserNew", chosen)).responseCode).toBe(100);
    await add(admin, email);
    // The token names the person by address, while the chosen login name is only rosa, so the
    // account must be found without it.
    const hcmToken = await portalToken({ sub: email, jti: "rosa" });
    expect((await newBrowser()("authenticateWithHcm", { hcmToken })).responseCode).toBe(100);
  });

  test("by an edit of one or of several, but not by one that leaves the type", async () => {
    const [one, two] = ["uno@norvale.example", "due@norvale.example"];
    for (const email of [one, two]) await join(email);
    const poi = await record(admin, one);
    const loaded = { grade: -1, loginTypeId: "-1" };
    const classId = (await record(admin, "reporter"))?.classId;
    // The grade sent equals the loaded one, -1, so only the city changes and the type stays. The
    // next edit sends 1 against a loaded -1, which makes an employee.
    await edit(admin, one, { ...loaded, classId, city: "York", loaded: { ...loaded, classId } });
    expect(await stakeholderIn(one)).toEqual([[true, 1]]);
    await edit(admin, one, { grade: 1, classId, loaded: { ...loaded, classId } });
    expect(await stakeholderIn(one)).toEqual([[false, 1]]);

    const place = { poiId: 0, clientId: -1, projectId: -1, languageId: 1, loginTypeId: "", reportTo2: "-1" };
    const poiStrId = String((await record(admin, two))?.poiId);
    // In spite of its name this call writes: it gives grade 1 to whoever is listed in poiStrId,
    // here a single person.
    await admin.call(configuration, "getMultuUserChange", {
      clientId: -1,
      poi: { ...place, poiStrId, gradeId: 1 },
    });
    expect(await stakeholderIn(two)).toEqual([[false, 1]]);
    for (const sub of [one, two]) {
      const hcmToken = await portalToken({ sub, jti: sub });
      expect((await newBrowser()("authenticateWithHcm", { hcmToken })).responseCode).toBe(100);
    }
    expect(poi?.isStakeholder).toBe(true);
  });
});

test.each([
  ["an employee by an edit", 1, false],
  ["a team lead by an edit", 2, false],
  ["an employee by an edit of several", 1, true],
])(
  "a stakeholder who becomes %s chooses the password anew, since a stranger may have chosen it",
  async (_case, grade, ofSeveral) => {
    const { accountId, loginName, emailId } = await addReporter(service, {
      isSelfRegistered: true,
      isStakeholder: true,
    });
    expect(await clientOf(loginName, "first-secret")).toBe("Norvale Stakeholder");
    // The stranger has chosen these, too.
    const asks = (asksSecurityQuestions: boolean) =>
      service.db.update(client).set({ asksSecurityQuestions }).where(eq(client.id, 11));
    await asks(true);
    // Runs also when the test fails, so that no later test meets the questions. void drops the
    // result of the update.
    onTestFinished(async () => void (await asks(false)));
    await service.db.insert(securityAnswer).values({ accountId, position: 0, questionId: 1, answerHash: "" });
    const loaded = await record(admin, loginName);
    const place = { poiId: 0, clientId: -1, projectId: -1, languageId: 1, loginTypeId: "", reportTo2: "-1" };
    const poi = { ...place, poiStrId: String(loaded?.poiId), gradeId: grade };
    if (ofSeveral) await admin.call(configuration, "getMultuUserChange", { clientId: -1, poi });
    else {
      // classId is borrowed from another person's record and sent as loaded too, so that the grade
      // is the only change.
      const classId = (await record(admin, "reporter"))?.classId;
      const changes = { grade, classId, loaded: { grade: -1, loginTypeId: "-1", classId } };
      expect(await edit(admin, loginName, changes)).toMatchObject({ responseCode: 100 });
    }
    // Nor do codes go to the number from then.
    const changed = { id: accountId, userTypeId: grade, hasOthersMobile: true };
    expect((await accountsOf(emailId))[0]).toMatchObject(changed);
    // The old password ends with the change, and the first mail listed names the login name with
    // which a new one can be had.
    expect(await clientOf(loginName, "first-secret")).toBeUndefined();
    expect((await mailsTo(service, emailId))[0]).toContain(loginName);
    expect(await clientOf(loginName, (await recoverPassword(service, loginName, emailId)).password)).toBe(
      "Norvale Stakeholder",
    );
  },
);

test("a sign-in code goes to no number that somebody else has put in", async () => {
  const change = { cellPhone: "+44 20 7946 0999" };
  // The number comes from admin, not from the owner, so the sign-in must neither show it nor send
  // a code to it.
  await edit(admin, "code.k", change, 12);
  const browser = newBrowser();
  const { user } = await browser("authenticate", { loginName: "code.k", password: "Concern-2026" });
  expect(user).toMatchObject({ emailId: "code.k@kestrin.example", notificationMobile: null });
  const send = (otpSendType: string) => browser("sendOTPByType", { loginName: "code.k", otpSendType });
  expect((await send("phone")).responseCode).toBe(503);
  // The address is changed while this sign-in still waits for its code. Sending succeeds, but no
  // code may reach the new address.
  await edit(admin, "code.k", { email: "spy@mail.example" }, 12);
  expect((await send("email")).responseCode).toBe(100);
  expect((await mailsTo(service, "spy@mail.example")).join()).not.toMatch(/\d{6}/);
});

test.each([
  ["an administrator", (email: string, cellPhone: string) => add(admin, email, { cellPhone })],
  ["a stranger", (email: string, cellPhone: string) => join(email, { cellPhone })],
])("nor to the first one, where %s has entered the person", async (who, enter) => {
  const [email, number] = [`${who.split(" ")[1]}s@mail.example`, "+442079460998"];
  await enter(email, number);
  const { password } = await recoverPassword(service, email, email);
  const isTheirs = eq(project.id, (await accountsOf(email))[0]?.projectId ?? 0);
  const asks = (asksOneTimeCode: boolean) =>
    service.db.update(project).set({ asksOneTimeCode }).where(isTheirs);
  await asks(true);
  // The switch belongs to the whole project, so it is set back even after a failure, or others
  // there would be asked for codes.
  onTestFinished(async () => void (await asks(false)));
  const { user } = await newBrowser()("authenticate", { loginName: email, password });
  expect(user).toMatchObject({ emailId: email, notificationMobile: null });
});

test("nor to an address, though the owner has confirmed none", async () => {
  const place = (await stored("code.k")).account;
  const own = await addReporter(service, { confirmedEmail: "" }, place);
  // The owner signs in once before the edit by admin. The address of that time is the one that
  // must go on getting the codes.
  await service.as(own.loginName);
  const classId = (await record(admin, "code.k", 12))?.classId;
  const change = { email: "boss@kestrin.example", classId };
  // The edit is accepted with 100, yet the sign-in below still shows the old address and sends the
  // code there, and the new one gets no mail at all.
  expect((await edit(admin, own.loginName, change, 12)).responseCode).toBe(100);
  const browser = newBrowser();
  const { user } = await browser("authenticate", { loginName: own.loginName, password: "first-secret" });
  expect(user?.emailId).toBe(own.emailId);
  await browser("sendOTPByType", { loginName: own.loginName, otpSendType: "email" });
  expect((await mailsTo(service, own.emailId))[0]).toMatch(/\d{6}/);
  expect(await mailsTo(service, "boss@kestrin.example")).toEqual([]);
});

describe("whoever types a name that somebody uses does not come between", () => {
  test("the owner and the own password", async () => {
    const loginName = "uma@mail.example";
    const mine = { loginName, emailId: loginName, confirmedEmail: "", isSelfRegistered: true };
    await addReporter(service, mine);
    const [{ clientId = 0, projectId = 0 } = {}] = await accountsOf("stranger@mail.example");
    const passwordHash = await hashPassword("squatter");
    // Three accounts with the same name and address stand beside the owner's, in another
    // organisation and with another password. The password first-secret must still lead to the
    // owner's.
    for (let i = 0; i < 3; i++)
      await addReporter(service, { ...mine, passwordHash }, { clientId, projectId });
    expect(await clientOf(loginName, "first-secret")).toBe("Norvale Stakeholder");
  });

  test("the HR portal and its organisation", async () => {
    const sub = "ben@norvale.example";
    const open = async (jti: string) =>
      (await newBrowser()("authenticateWithHcm", { hcmToken: await portalToken({ sub, jti }) })).user
        ?.clientName;
    await add(admin, sub);
    expect(await open("before")).toBe("Norvale Stakeholder");
    // The same address is now entered a second time, by the administrator of another organisation.
    // The portal must still lead to the first.
    await add(await service.as("admin.k"), sub);
    expect(await open("after")).toBe("Norvale Stakeholder");
    // Nor does the own account as a stakeholder elsewhere, though its address is confirmed.
    const joined = { loginName: sub, emailId: sub, isSelfRegistered: true, isStakeholder: true };
    await addReporter(service, joined, { clientId: 12, projectId: 23 });
    expect(await open("joined")).toBe("Norvale Stakeholder");
  });
});
