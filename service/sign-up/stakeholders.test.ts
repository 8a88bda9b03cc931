/*
 * Runs the stakeholder sign-up and the enquiry form against one test service, by the same
 * endpoints that a page calls. The usual path is to post the form, take the token out of the mail,
 * activate it, then compare the sign-in and the account rows. The service and its database are
 * shared by these tests, so rows are told apart by mail address. The test that closes client 12
 * has to stay last in its group, because those before it still join that client. Only the test
 * without mail starts a service of its own.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { endpointPath } from "../../contract/roots";
import { client } from "../tables/clients";
import { account } from "../tables/people";
import { enquiry, pendingSignUp } from "../tables/sign-up";
import { openBrowser } from "../testing/browser";
import {
  addReporter,
  chooseByLink,
  invitationTo,
  mailsTo,
  proveMailbox,
  registrationPath,
} from "../testing/credentials";
import { startTestService, type TestService } from "../testing/service";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

const path = endpointPath("restConfigurationWsUrl", "savePoiStakeHolder");
const names = { firstName: "Ravi", middleName: "", lastName: "Menon", gender: "M" };
/**
 * `poi` is spread last, so a test can also take a default away: `{ userLoginPassword: undefined }`
 * gives a form without a password. An undefined client code falls back to the default here, while
 * an empty one is sent as it is.
 */
const form = (email: string, poi = {}, vclientCode = "KESTRIN Services Ltd") => ({
  vclientCode,
  poi: { ...names, email, userLoginPassword: "own-secret-1", cellPhone: "+915550001111", ...poi },
});
/**
 * A proof of the mailbox belongs to a browser. Unless a test passes the one that holds it, each
 * call opens a fresh browser and the sign-up has to wait for its link.
 */
const signUp = async (body: Record<string, unknown>, browser = openBrowser(service.app)) =>
  (await browser(path, body)).responseCode;
const signIn = (loginName: string, password = "own-secret-1") =>
  openBrowser(service.app)("authenticate", { loginName, password });
/**
 * Reads the first mail in the list, which must be the newest: tests call this again after a second
 * form and expect the new token. A mail with `index?verify=ab-1` gives "ab-1"; no mail, or none
 * with such a link, gives undefined.
 */
const tokenFor = async (address: string) =>
  /index\?verify=([\w-]+)/.exec((await mailsTo(service, address))[0] ?? "")?.[1];
/**
 * A list, since one address may have several accounts, such as a closed one beside a new one.
 */
const accountsOf = (address: string) => service.db.select().from(account).where(eq(account.emailId, address));

/**
 * The token is the bare body, without JSON quotes, although the content type says JSON. A missing
 * token is sent as an empty body.
 */
async function answerTo(payload = "") {
  const [url, headers] = [`${registrationPath}activateAccount`, { "content-type": "application/json" }];
  return (await service.app.inject({ method: "POST", url, headers, payload })).json();
}
const activate = async (token?: string) => (await answerTo(token)).responseCode;

describe("a stakeholder", () => {
  test("who has proved the mailbox is a member of the first project at once", async () => {
    const browser = openBrowser(service.app);
    await proveMailbox(service, browser, "at.once@mail.example");
    // The client code is found in lower case too. Asking for `isAdmin` must leave the flag at "N",
    // and this phone number must not end up as the one for notifications.
    const body = form(
      "at.once@mail.example",
      { cellPhone: "9999999999", isAdmin: true },
      "norvale stakeholder",
    );
    expect(await signUp(body, browser)).toBe(100);
    const { user } = await signIn("at.once@mail.example");
    expect(user).toMatchObject({
      clientId: 11,
      projectId: 21,
      userTypeCode: "ST",
      adminFlag: "N",
      stackHolderuser: true,
    });
    expect(await accountsOf("at.once@mail.example")).toMatchObject([{ notificationMobile: null }]);
  });

  test("joins the company of the link, also by the mailed one, and the first for want of a known one", async () => {
    // Pairs of the project asked for and the project joined. 24 belongs to client 12 and is kept;
    // 21 belongs to client 11, so the sign-up falls back to 23, the first project of client 12.
    for (const [projectId, joined] of [
      [24, 24],
      [21, 23],
    ]) {
      const address = `of.${projectId}@mail.example`;
      expect(await signUp({ ...form(address), projectId })).toBe(100);
      expect(await activate(await tokenFor(address))).toBe(100);
      expect(await accountsOf(address)).toMatchObject([{ projectId: joined }]);
    }
  });

  test("without the proof waits for the link, and whatever a stranger has typed before is in nobody's way", async () => {
    const address = "owner@mail.example";
    expect(await signUp(form(address, { userLoginPassword: "squatter-1" }, "Norvale Stakeholder"))).toBe(100);
    const squatters = await tokenFor(address);
    // While a sign-up waits for its link, its own password is answered with 299 and a wrong one
    // with 297. Neither lets anybody in.
    expect((await signIn(address, "squatter-1")).responseCode).toBe(299);
    expect((await signIn(address, "guess")).responseCode).toBe(297);
    expect(await signUp(form(address))).toBe(100);

    const token = await tokenFor(address);
    // Neither the token nor the password may be readable in the table. The token has only word
    // characters and hyphens, so it can stand in the pattern unescaped.
    expect(JSON.stringify(await service.db.select().from(pendingSignUp))).not.toMatch(
      new RegExp(`${token}|own-secret-1`),
    );
    // Whatever a mail program appends after an "&" must not spoil the token.
    expect(await activate(`${token}&utm_source=mail`)).toBe(100);
    // Phones and mail programs open a link in more than one browser.
    expect(await activate(token)).toBe(100);
    expect(await accountsOf(address)).toHaveLength(1);
    expect((await signIn(address)).user).toMatchObject({ clientId: 12, notificationMobile: "+915550001111" });
    // The account has the password from the form whose link was opened, not the one typed first.
    expect((await signIn(address, "squatter-1")).responseCode).not.toBe(100);
    // The other link is for another organisation, and good for its owner only.
    expect(await activate(squatters)).toBe(100);
  });

  test("may send the form again, and every link works until somebody is in", async () => {
    const address = "twice@mail.example";
    const tokens: (string | undefined)[] = [];
    for (const userLoginPassword of ["first-secret-1", "second-secret-2"]) {
      await signUp(form(address, { userLoginPassword }));
      tokens.push(await tokenFor(address));
    }
    // The newer link is opened first, to show that this does not use up the older one.
    expect([await activate(tokens[1]), await activate(tokens[0])]).toEqual([100, 100]);
    await signUp(form(address, { userLoginPassword: undefined }));
    await chooseByLink(service, address, "third-secret-3");
    expect((await signIn(address, "third-secret-3")).responseCode).toBe(100);
    // By now somebody has chosen a password and signed in. Another form still mails a link, but
    // that link answers 200 and adds no account.
    await signUp(form(address));
    expect(await activate(await tokenFor(address))).toBe(200);
    expect(await accountsOf(address)).toHaveLength(1);
  });

  test("reads another's account where a family has one address, and gets neither its password nor its reports", async () => {
    // The account at this address bears another name than the form does, which makes it another
    // person's. Three ways in are tried below: the link with a password, the invitation to choose
    // one, and a proved mailbox. Each must end in the same refusal.
    const { emailId, loginName } = await addReporter(service, {}, { clientId: 12, projectId: 23 });
    const othersAccount = { responseCode: 200, messageKey: "credentials_othersAccount" };
    await signUp(form(emailId));
    expect((await signIn(emailId)).responseCode).toBe(299);
    expect(await answerTo(await tokenFor(emailId))).toMatchObject(othersAccount);
    // The refused link has also ended the waiting sign-up: its password gave 299 before and now
    // counts as wrong.
    expect((await signIn(emailId)).responseCode).toBe(297);
    await signUp(form(emailId, { userLoginPassword: undefined }));
    const opened = { invitation: await invitationTo(service, emailId) };
    expect(await openBrowser(service.app)("openInvitation", opened)).toMatchObject(othersAccount);
    const browser = openBrowser(service.app);
    await proveMailbox(service, browser, emailId);
    const refused = await browser(path, form(emailId));
    // The holder's name is given here because this browser has proved the mailbox.
    expect(refused).toMatchObject({ ...othersAccount, messageValues: { name: "Ada Quinn" } });
    expect(refused.mayRecover).toBeUndefined();
    expect((await signIn(loginName, "first-secret")).responseCode).toBe(100);
  });

  test("is told nothing at the sign-in about who has an account", async () => {
    const { emailId } = await addReporter(service, {}, { clientId: 12, projectId: 23 });
    // One address has an account and the other has none. Both must get the same codes, or the
    // sign-in would tell them apart.
    const addresses = [emailId, "new@mail.example"];
    for (const address of addresses) await signUp(form(address, { userLoginPassword: "strangers-1" }));
    const codes = async (password: string) =>
      Promise.all(addresses.map(async (address) => (await signIn(address, password)).responseCode));
    expect([await codes("strangers-1"), await codes("wrong")]).toEqual([
      [299, 299],
      [297, 297],
    ]);
  });

  test("is led back to the form by a link that is too old, gets a new account beside a closed one, and none that the organisation has entered", async () => {
    // These forms use the name that `addReporter` gives its accounts, so a differing name does not
    // decide the outcome here.
    for (const name of ["late", "closed", "hired"])
      await signUp(form(`${name}@mail.example`, { firstName: "Ada", lastName: "Quinn" }));
    // Only this one sign-up is moved a second into the past; the other two links stay valid.
    await service.db
      .update(pendingSignUp)
      .set({ expiresAt: new Date(Date.now() - 1000) })
      .where(eq(pendingSignUp.mailbox, "late@mail.example"));
    const place = { clientId: 12, projectId: 23 };
    await addReporter(service, { emailId: "closed@mail.example", active: false }, place);
    expect(await answerTo(await tokenFor("late@mail.example"))).toMatchObject({
      responseCode: 205,
      signUpPage: "stkholdersnup?clientcd=KESTRIN%20Services%20Ltd",
    });
    expect(await activate(await tokenFor("closed@mail.example"))).toBe(100);
    // The query promises no order. Sorted by id, the closed account comes first and the new one
    // after it.
    const accounts = (await accountsOf("closed@mail.example")).toSorted((a, b) => a.id - b.id);
    expect(accounts).toMatchObject([{ active: false }, { active: true }]);
    // Somebody the organisation has entered who has neither proved the address nor chosen a
    // password. The row is added after the form was sent, so the clash shows only when the link is
    // opened.
    const invited = { emailId: "hired@mail.example", provedEmail: null, passwordHash: null };
    await addReporter(service, invited, place);
    expect(await activate(await tokenFor("hired@mail.example"))).toBe(200);
    // The entered account must stay as it was: not turned into a stakeholder, given no password,
    // and with no second account beside it.
    const [hired, ...others] = await accountsOf("hired@mail.example");
    expect([hired?.isStakeholder, hired?.passwordHash, others]).toEqual([false, null, []]);
  });

  test("without password and client code is mailed a link to choose one in the default organisation", async () => {
    expect(await signUp({ poi: { ...names, email: "plain@mail.example" } })).toBe(100);
    await chooseByLink(service, "plain@mail.example", "own-secret-1");
    expect((await signIn("plain@mail.example")).user).toMatchObject({ clientId: 11, stackHolderuser: true });
  });

  test.each([
    ["an unknown client code", {}, "Nobody Ltd", 404],
    ["an empty client code", {}, "", 404],
    ["a short password", { userLoginPassword: "abcd" }, undefined, 400],
    ["a common password", { userLoginPassword: "Password123!" }, undefined, 400],
    ["a password without a letter", { userLoginPassword: "1234-5678" }, undefined, 400],
    ["a blank name", { lastName: "    " }, undefined, 400],
    ["letters for a number", { cellPhone: "+44call-me" }, undefined, 400],
  ])("is refused for %s, and nothing is sent", async (_, poi, clientCode, code) => {
    expect(await signUp(form("refused@mail.example", poi, clientCode))).toBe(code);
    expect(await mailsTo(service, "refused@mail.example")).toEqual([]);
  });

  test("cannot flood a mailbox with links", async () => {
    const codes = [];
    // One after the other, so that the order of the codes is certain: five links are sent and the
    // sixth request is refused.
    for (let i = 0; i < 6; i++) codes.push(await signUp(form("flooded@mail.example")));
    expect(codes).toEqual([100, 100, 100, 100, 100, 429]);
  });

  test("cannot join an organisation that was closed, not even by an earlier link", async () => {
    await signUp(form("too.late@mail.example"));
    // Closes client 12 for the whole shared service, so a test that joins it cannot follow this
    // one.
    await service.db.update(client).set({ active: false }).where(eq(client.id, 12));
    expect(await activate(await tokenFor("too.late@mail.example"))).toBe(205);
    const companyName = "KESTRIN Services Ltd";
    expect(
      await service.stranger.call("registrationWsUrl", "validateClientCode", { companyName }),
    ).toMatchObject({
      responseCode: 100,
      result: false,
    });
  });
});

/**
 * Id 0 enters a new enquiry; any other id changes the enquiry that has it.
 */
const enquire = ({ stranger }: TestService, voxtrelEnquiryId: number, schoolName: string) =>
  stranger.call("restAccountWsUrl", "saveUpdateUserAccountDetails", {
    voxtrelEnquiry: {
      voxtrelEnquiryId,
      schoolName,
      schoolAddres: "",
      userPhoneNumber: "",
      userEmailId: "ceo@mail.example",
      userName: "Kim Ito",
      userPosition: "CEO",
    },
  });

test("an enquiry reaches the operator's administrators only, and is changed by its own id only", async () => {
  const addressOf = async (loginName: string) =>
    (await service.db.select().from(account).where(eq(account.loginName, loginName)))[0]?.emailId ?? "";
  // The line break in the company name must reach the mail as a space. Otherwise "Bcc: x" would
  // start a line of its own there.
  const { voxtrelEnquiryId = 0 } = await enquire(service, 0, "Ito\nBcc: x");
  expect(Number.isSafeInteger(voxtrelEnquiryId)).toBe(true);
  expect((await mailsTo(service, await addressOf("admin")))[0]).toContain("company: Ito Bcc: x");
  for (const other of ["admin.k", "manager"])
    expect((await mailsTo(service, await addressOf(other))).join()).not.toContain("Kim Ito");

  // The id next to a real one finds nothing, so counting up or down does not lead to another
  // enquiry.
  expect((await enquire(service, voxtrelEnquiryId - 1, "Guess")).responseCode).toBe(404);
  expect((await enquire(service, 0, " ")).responseCode).toBe(400);
  expect(await enquire(service, voxtrelEnquiryId, "Ito Ltd")).toMatchObject({
    responseCode: 100,
    voxtrelEnquiryId,
  });
  // A single row shows that the last call changed the enquiry instead of adding one.
  expect(await service.db.select().from(enquiry)).toMatchObject([{ company: "Ito Ltd" }]);
});

test("where no mail can go, nothing is promised or stored", async () => {
  const mute = await startTestService({ DEMO: "no" });
  try {
    const email = "mute@mail.example";
    // Both ways are tried, with a password and without, since each depends on a mail being sent.
    for (const body of [form(email), { poi: { ...names, email } }])
      expect(await signUp(body, openBrowser(mute.app))).toBe(205);
    expect((await enquire(mute, 0, "Ito")).responseCode).toBe(205);
    expect(await mute.db.select().from(account).where(eq(account.emailId, email))).toEqual([]);
  } finally {
    await mute.close();
  }
});
