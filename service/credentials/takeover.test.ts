/*
 * Checks who can get hold of an account through its mail address: by a manager's edit, an open
 * session, an invite code, a foreign organisation or a known password. One service runs for the
 * whole suite and keeps what earlier tests stored, so the tests work on addresses of their own. A
 * typical path adds a person, changes the address, and then asks for a recovery: whether a
 * password comes back shows which address the service goes by.
 */
import { and, eq } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { closeSessions } from "../identity/sessions";
import { client, inviteCode, project } from "../tables/clients";
import { account } from "../tables/people";
import { openBrowser } from "../testing/browser";
import {
  addReporter,
  mailsTo,
  proveMailbox,
  recoverPassword,
  registrationPath,
} from "../testing/credentials";
import { peopleTools } from "../testing/people";
import { portalKey, portalToken } from "../testing/portal";
import { type Person, startTestService, type TestService } from "../testing/service";

let service: TestService;
/**
 * The cast only gives the two names their types; both are undefined until beforeAll has run, so
 * they can be used inside tests but not while tests are being declared.
 */
let [admin, manager] = [] as unknown as [Person, Person];
/**
 * Takes a function and not the service itself, which is not assigned yet when this line runs.
 */
const { add, edit } = peopleTools(() => service);
beforeAll(async () => {
  service = await startTestService({ HR_PORTAL_KEY: portalKey });
  [admin, manager] = [await service.as("admin"), await service.as("manager")];
});
afterAll(() => service.close());
const newBrowser = () => openBrowser(service.app);
type Browser = ReturnType<typeof newBrowser>;

const recover = (name: string, mailbox: string, more = {}) => recoverPassword(service, name, mailbox, more);

/**
 * Hands back the browser along with the answer, so that a test can go on in the session it has
 * just opened.
 */
async function enter(loginName: string, password = "", browser = newBrowser()) {
  const { responseCode, user } = await browser("authenticate", { loginName, password });
  return { responseCode, user, browser };
}

async function fromPortal(sub: string) {
  const browser = newBrowser();
  // The random part keeps the jti different when the same person comes twice.
  const hcmToken = await portalToken({ sub, jti: `${sub} ${Math.random()}` });
  return { browser, ...(await browser("authenticateWithHcm", { hcmToken })) };
}

const saveProfile = (browser: Browser, userId: number, emailId: string, more = {}) =>
  browser("updateUserDetails", { userId, emailId, notificationMobile: "(202) 555-0143", ...more });

describe("a manager who puts in an own address", () => {
  // The manager's edit is told to the old address, in a mail that names the new one. Saving the
  // profile with the new address then succeeds, but does not count as proof of it: recovery by
  // that address gives no password, neither alone nor with the login name, while the old address
  // still gets one.
  test("gets no password after the owner has saved the profile, and the old address still does", async () => {
    const [loginName, emailId, theirs] = ["greta", "greta@norvale.example", "boss1@mail.example"];
    await edit(manager, loginName, { email: theirs });
    expect(await mailsTo(service, emailId)).toEqual([expect.stringContaining(theirs)]);
    const { user, browser } = await enter(loginName, "Concern-2026");
    expect((await saveProfile(browser, user.userId, theirs)).updateResult).toBe(true);
    expect((await recover(theirs, theirs)).password).toBeUndefined();
    expect((await recover(loginName, theirs)).password).toBeUndefined();
    expect((await recover(loginName, emailId)).password).toBeDefined();
  });

  test.each([
    ["before the person first comes from the HR portal", false],
    ["and takes the account, before the person first comes from there", true],
  ])("reads nothing: %s", async (_case, takesIt) => {
    const [own, theirs] = [`own${takesIt}@norvale.example`, `boss${takesIt}@mail.example`];
    await add(admin, own);
    await edit(manager, own, { email: theirs });
    if (takesIt) expect((await recover(theirs, theirs)).password).toBeDefined();
    const { responseCode, user, browser } = await fromPortal(own);
    // If a recovery has already gone to the manager's address, the portal sign-in is answered 297
    // and the case ends there. Otherwise the person gets in with 100, and even saving the
    // manager's address in the profile opens no recovery by it.
    expect(responseCode).toBe(takesIt ? 297 : 100);
    if (takesIt) return;
    await saveProfile(browser, user.userId, theirs);
    expect((await recover(theirs, theirs)).password).toBeUndefined();
    expect((await recover(own, theirs)).password).toBeUndefined();
  });
});

test("a session alone changes no address; with password and mailed code it does, and is told", async () => {
  const { accountId, loginName, emailId } = await addReporter(service);
  const { browser } = await enter(loginName, "first-secret");
  const wanted = "moved@mail.example";
  expect((await saveProfile(browser, accountId, wanted)).responseCode).toBe(297);
  const password = "first-secret";
  expect(await saveProfile(browser, accountId, "Manager@norvale.example", { password })).toMatchObject({
    emailIdResult: false,
    updateResult: false,
  });
  // With the password the change is still only pending: the answer asks for a code, and the next
  // line shows that the wanted address does not recover the account yet.
  expect((await saveProfile(browser, accountId, wanted, { password })).awaitsCode).toBe(true);
  expect((await recover(wanted, wanted)).responseCode).toBe(297);
  await proveMailbox(service, browser, wanted);
  // The proved mailbox does not replace the password: leaving it out is still 297, and the change
  // goes through with both.
  expect((await saveProfile(browser, accountId, wanted)).responseCode).toBe(297);
  expect(await saveProfile(browser, accountId, wanted, { password })).not.toHaveProperty("awaitsCode");
  expect(await mailsTo(service, emailId)).toEqual([expect.stringContaining(wanted)]);
  expect((await recover(emailId, emailId)).password).toBeUndefined();
  expect((await recover(wanted, wanted)).password).toBeDefined();
});

test("where there is no password, an address changes only for whoever reads the old one's mail", async () => {
  const [own, wanted] = ["vera@norvale.example", "vera@mail.example"];
  await add(admin, own);
  const { user, browser } = await fromPortal(own);
  // A manager's own, who then finds this browser open.
  await edit(manager, own, { email: "boss@mail.example" });
  await proveMailbox(service, browser, wanted);
  const save = () => saveProfile(browser, user.userId, wanted);
  expect(await save()).toMatchObject({ awaitsCode: true, mailbox: own });
  await proveMailbox(service, browser, own);
  expect(await save()).not.toHaveProperty("awaitsCode");
  const [{ emailId, confirmedEmail } = {}] = await service.db
    .select()
    .from(account)
    .where(eq(account.id, user.userId));
  expect([emailId, confirmedEmail]).toEqual([wanted, wanted]);
});

describe("a stranger with an organisation of their own", () => {
  let founder: Person;
  let codes: string[];
  // Proves the mailbox, registers the company from the same browser, and keeps the founder and the
  // invite codes of the company's projects for the tests of this group.
  beforeAll(async () => {
    const [emailId, companyName] = ["stranger@mail.example", "Strange Ltd"];
    const browser = newBrowser();
    await proveMailbox(service, browser, emailId);
    const names = { firstName: "Sam", lastName: "Strange", mobileNumber: 8888888888 };
    const form = { ...names, emailId, companyName, password: "a-secret", country: "USA", registerType: "S" };
    expect((await browser(`${registrationPath}register`, form)).responseCode).toBe(201);
    founder = await service.as(emailId);
    const found = await service.db
      .select({ code: inviteCode.code })
      .from(inviteCode)
      .innerJoin(project, eq(project.id, inviteCode.projectId))
      .innerJoin(client, eq(client.id, project.clientId))
      .where(and(eq(client.name, companyName), eq(inviteCode.userTypeCode, "ST")));
    codes = found.map(({ code }) => code);
  });
  const organisationOf = async (loginName: string, password = "") =>
    (await enter(loginName, password)).user?.clientName;

  test("reserves a colleague's address neither by invite code nor by adding it", async () => {
    const victim = "ida@norvale.example";
    const passwords = { newPassword: "strange-secret", confirmPassword: "strange-secret" };
    const invitee = { inviteCode: codes[0], firstName: "Ida", lastName: "Falk", gender: "F", ...passwords };
    const register = (loginName: string) =>
      newBrowser()("changePasswordExcludeQuestion", { ...invitee, loginName, email: victim });
    // The attempts by invite code, once with a plain login name and once with the address as login
    // name, and the founder's add all answer 100. Still, no recovery follows from them, the
    // admin's add gets the same 100, and the portal brings the person into Norvale Stakeholder.
    expect((await register("ida")).responseCode).toBe(100);
    expect((await register(victim)).responseCode).toBe(100);
    expect((await add(founder, victim)).responseCode).toBe(100);

    expect((await recover(victim, victim)).password).toBeUndefined();
    expect((await recover("ida", victim)).password).toBeUndefined();
    expect((await add(admin, victim)).responseCode).toBe(100);
    expect((await fromPortal(victim)).user).toMatchObject({ clientName: "Norvale Stakeholder" });
  });

  // The founder adds the address first and the admin second, both with 100. The mailed password
  // then leads into Norvale Stakeholder, so the order of adding does not decide. After that
  // sign-in the founder's next add gets 200 where the first got 100.
  test("loses an address to whoever proves it", async () => {
    const victim = "ole@norvale.example";
    expect((await add(founder, victim)).responseCode).toBe(100);
    expect((await add(admin, victim)).responseCode).toBe(100);
    const { password } = await recover(victim, victim);
    expect((await enter(victim, password)).responseCode).toBe(295);
    expect(await organisationOf(victim, password)).toBe("Norvale Stakeholder");
    expect((await add(founder, victim)).responseCode).toBe(200);
  });

  test("gets no colleague who comes by the own organisation's invite code", async () => {
    const colleague = "per@norvale.example";
    await add(founder, colleague);
    await add(admin, colleague);
    const { password } = await recover(colleague, colleague);
    await enter(colleague, password);
    const [own] = await service.db.select().from(inviteCode).where(eq(inviteCode.projectId, 21));
    const browser = newBrowser();
    await proveMailbox(service, browser, colleague);
    const passwords = { newPassword: "a-secret", confirmPassword: "a-secret" };
    const invitee = { inviteCode: own?.code, loginName: "per", firstName: "Per", gender: "M", ...passwords };
    const answer = await browser("changePasswordExcludeQuestion", { ...invitee, email: colleague });
    expect(answer.responseCode).toBe(200);
  });

  test("gets real people in, by the link that names the organisation", async () => {
    const invited = "uma@mail.example";
    await add(founder, invited);
    // The number is captured only when the link ends the mail, since $ allows nothing after it.
    const link = /\?account=(\d+)$/;
    expect((await mailsTo(service, invited))[0]).toMatch(link);
    // Without it, the link is mailed again, also to whoever comes by invite code.
    const browser = newBrowser();
    await proveMailbox(service, browser, invited);
    const passwords = { newPassword: "a-secret", confirmPassword: "a-secret" };
    const invitee = {
      inviteCode: codes[0],
      loginName: "uma",
      firstName: "Uma",
      lastName: "Berg",
      gender: "F",
    };
    const registered = { ...invitee, ...passwords, email: invited };
    expect((await browser("changePasswordExcludeQuestion", registered)).responseCode).toBe(206);
    expect((await mailsTo(service, invited))[0]).toMatch(link);
    // Recovery by address alone is answered 206 until the account number from the link is sent
    // along. Once the person has signed in that way, the last line gets a password without it.
    expect((await recover(invited, invited)).responseCode).toBe(206);
    const accountId = link.exec((await mailsTo(service, invited))[0] ?? "")?.[1];
    const { password } = await recover(invited, invited, { accountId });
    expect(await organisationOf(invited, password)).toBe("Strange Ltd");
    expect((await recover(invited, invited)).password).toBeDefined();
  });
});

test("a mistyped address is corrected before the first sign-in, and the login name with it", async () => {
  await add(admin, "typo@norvale.example");
  const [wrong, right] = ["typo@norvale.example", "right@norvale.example"];
  await edit(admin, wrong, { email: right });
  const { password } = await recover(right, right);
  expect((await enter(right, password)).responseCode).toBe(295);
  // An array of one element matches only one row, so this also shows that no second account has
  // the corrected login name.
  expect(await service.db.select().from(account).where(eq(account.loginName, right))).toMatchObject([
    { emailId: right, confirmedEmail: right },
  ]);
});

test("a new address can be given up for the earlier one, by which the person still signs in", async () => {
  const [earlier, later] = ["earlier@norvale.example", "later@mail.example"];
  await add(admin, earlier);
  const [{ password }, newPassword] = [await recover(earlier, earlier), "own-secret"];
  const passwords = { oldPassword: password, newPassword, confirmPassword: newPassword };
  await newBrowser()("changePasswordOld", { loginName: earlier, ...passwords });
  const { browser, user } = await enter(earlier, newPassword);
  // Goes to the later address and back. The mailbox is proved anew in each round, also for the
  // earlier address, and the login name stays the same throughout.
  for (const address of [later, earlier]) {
    await proveMailbox(service, browser, address);
    await saveProfile(browser, user.userId, address, { password: newPassword });
    const [stored] = await service.db.select().from(account).where(eq(account.id, user.userId));
    expect(stored).toMatchObject({ loginName: earlier, emailId: address, confirmedEmail: address });
    // Strangers see none of this.
    expect((await newBrowser()("validateEmail", { email: earlier })).responseMessage).toBe("In use");
  }
});

test.each([
  ["the password", 297],
  ["the address", 401],
])(
  "whoever knew the password undoes no recovery by a change of %s that was under way",
  async (what, code) => {
    const { db } = service;
    const { accountId, loginName, emailId } = await addReporter(service);
    const { browser } = await enter(loginName, "first-secret");
    const theirs = `thief-${accountId}@mail.example`;
    // Proved before the spy is set, so that the one intercepted transaction is not used up by this
    // step.
    await proveMailbox(service, browser, theirs);
    // The owner's recovery comes between the check of the password and the change.
    const transaction = db.transaction.bind(db);
    // Steps in once, for the next transaction: closes the account's sessions and then runs the
    // real method, bound beforehand because the spy takes its place. Checks made before the
    // transaction have passed by then, so the change has to notice inside it that the sessions are
    // gone.
    vi.spyOn(db, "transaction").mockImplementationOnce(async (change) => {
      await closeSessions(db, [accountId]);
      return transaction(change);
    });
    const passwords = { newPassword: "thiefs-secret", confirmPassword: "thiefs-secret" };
    const answer =
      what === "the password"
        ? await browser("changePasswordOld", { loginName, oldPassword: "first-secret", ...passwords })
        : await saveProfile(browser, accountId, theirs, { password: "first-secret" });
    expect(answer.responseCode).toBe(code);
    expect((await enter(loginName, "thiefs-secret")).responseCode).toBe(297);
    const [stored] = await db.select().from(account).where(eq(account.id, accountId));
    expect(stored).toMatchObject({ emailId, confirmedEmail: emailId });
  },
);
