/*
 * Gives the journeys their organisations, members, mailed secrets and shared sign-in steps. One
 * part talks to the services directly through post, which fails the test on a refused call; the
 * other works on an open page. newestMail serves both, reading codes, passwords and links from the
 * outbox page. An organisation comes first, its invite code admits a member, and a mailbox is
 * proved before the services are asked to register somebody or to mail a password.
 */
import { randomBytes } from "node:crypto";
import { type APIRequestContext, expect, type Page } from "@playwright/test";
import { serviceRoots, servicesPath } from "../contract/roots";
import { password } from "./people";
import { dismiss, press, ready } from "./screen";

/**
 * Five random bytes give p and ten hex digits, so the name starts with a letter and journeys do
 * not collide in practice. Lookups by name or address rest on that.
 */
export const uniqueName = () => `p${randomBytes(5).toString("hex")}`;

/**
 * Sends one call to a service and hands back its parsed answer. Success is judged by a
 * responseCode of 100 in the body, not by the HTTP status, and a failure names the endpoint and
 * the message received.
 */
async function post(
  request: APIRequestContext,
  endpoint: string,
  data: object,
  root: keyof typeof serviceRoots = "restAdminWsUrl",
) {
  const headers = { authorization: "Bearer null" };
  const answer = await request.post(`/${servicesPath}${serviceRoots[root]}${endpoint}`, { data, headers });
  const body = await answer.json();
  expect(body.responseCode, `${endpoint}: ${body.responseMessage}`).toBe(100);
  return body;
}

/** The operator founds an organisation for one journey. Gives the invite code of each user type. */
export async function newOrganisation(request: APIRequestContext, { questions = false, code = false } = {}) {
  const name = uniqueName();
  // Signs in before the calls that follow. The answer is dropped and the header stays the same, so
  // the session has to live in the request context, which keeps cookies.
  await post(request, "authenticate", { loginName: "admin", password });
  await post(request, "saveInviteCodeClientProject", {
    mode: 8,
    isSingleReporting: "Y",
    country: (await post(request, "countryForVoxtrel", {})).countryList[0].countryId,
    language: 1,
    clientcode: name,
    clientname: name,
    projectcode: name,
    projectname: name,
    emergencyContactNumber: "12345678",
    timeZoneId: "Europe/London",
    otpAuthFlag: "N",
    escaltionFlag: "Y",
    surveyFlag: "N",
    junkEmailFlag: "Y",
  });
  // The new client is looked up by its name, which is why that must be unique. If none matched,
  // taking clientId out of undefined would throw.
  const { clients } = await post(request, "getClientByRegType", { imode: 6, registerType: "INV" });
  const { clientId } = clients.find((client: { clientName: string }) => client.clientName === name);
  const [{ projectId }] = (
    await post(request, "loadUserProjectsAscOrder", { clientId, userId: -1, projectId: -1 })
  ).projects;
  if (questions)
    await post(request, "setPassResQueActivation", {
      clientId,
      isPassResetQue: "Y",
      clientActivationFlag: "Y",
    });
  if (code)
    await post(request, "setProjectTimeZone", { projectId, timeZoneId: "Europe/London", otpAuthFlag: "Y" });
  const { inviteCode } = await post(request, "loadInviteCodeList", { projectId });
  const codeFor = (userType = "Employee"): string =>
    inviteCode.find((entry: { userType: string }) => entry.userType === userType).inviteCode;
  // The result is a function that also carries the id: call it with a user type for a code, with
  // nothing for the Employee's, or hand its clientId to enterPerson.
  return Object.assign(codeFor, { clientId: Number(clientId) });
}

/** Enters somebody into the user list, as the operator who has just founded the organisation. A link is mailed. */
export async function enterPerson(request: APIRequestContext, clientId: number, email: string) {
  const root = "restConfigurationWsUrl";
  const [department] = (await post(request, "getClass", { clientId }, root)).poiLists;
  const names = { firstName: "Ada", lastName: "Quinn", gender: "F", cellPhone: "" };
  const place = { classId: department.key, grade: 1, loginTypeId: "", reportToStr: null };
  // An id of 0 enters a new person, and the id returned for it turns the same call into a
  // correction, as correct does with a changed address.
  const enter = (poiId: number, email: string) => {
    const poi = { poiId, active: "Y", isAdmin: false, ...names, email, ...place };
    return post(request, "savePoi", { clientId, userId: -1, projectId: -1, poi }, root);
  };
  const { poiID } = await enter(0, email);
  const ticked = { poiId: 0, clientId, projectId: -1, languageId: 1, poiStrId: String(poiID) };
  return {
    mailAgain: () => post(request, "sendCredentialsToUser", { clientId, poi: ticked }, root),
    correct: (address: string) => enter(Number(poiID), address),
  };
}

/**
 * With no user type, undefined reaches codeFor and its default picks Employee.
 */
export const newInviteCode = async (
  request: APIRequestContext,
  more: { questions?: boolean; code?: boolean; userType?: string } = {},
) => (await newOrganisation(request, more))(more.userType);

export const ownPassword = "my-own-secret";

async function proveMailbox(request: APIRequestContext, emailId: string) {
  const { otpDetails } = await post(request, "sendotpservice", { emailId }, "registrationWsUrl");
  if (otpDetails.isProved) return;
  const otp = await newestMail(request, emailId, "code");
  const typed = { emailOrPhoneNumber: emailId, transactionId: otpDetails.transactionId, otp };
  await post(request, "validateotpservice", typed, "registrationWsUrl");
}

/** Registers somebody without the pages. */
export async function addMember(
  request: APIRequestContext,
  inviteCode: string,
  more: { loginName?: string; newPassword?: string; answers?: object } = {},
) {
  const { loginName = uniqueName() } = more;
  const person = {
    loginName,
    email: `${loginName}@mail.example`,
    firstName: "Ada",
    lastName: "Quinn",
    gender: "F",
  };
  const { newPassword = ownPassword, answers } = more;
  await proveMailbox(request, person.email);
  await post(request, "onBoardUser", {
    ...person,
    inviteCode,
    newPassword,
    confirmPassword: newPassword,
    questionAnswerList: answers ? JSON.stringify(answers) : "",
  });
  return person;
}

/** Has a password mailed that must be changed at once, as somebody does who has forgotten hers. */
export async function expiredPassword(
  request: APIRequestContext,
  { loginName, email }: { loginName: string; email: string },
) {
  await proveMailbox(request, email);
  await post(request, "forgotPassword", { loginName });
  return newestMail(request, email, "password");
}

/**
 * What to look for in a mail's text: five digits standing alone, a line of exactly twelve word
 * characters, or a web address. The link's pattern expects the ampersand in its HTML-escaped form,
 * which newestMail turns back.
 */
const secrets = {
  code: /\b\d{5}\b/,
  password: /^\w{12}$/m,
  link: /http[^\s"]+verify=[\w-]+&#38;language=\d+/,
  invitation: /http[^\s"]+invitation=[\w-]+/,
};

/** What the newest mail to an address holds, on the demo's outbox page. */
async function newestMail(request: APIRequestContext, address: string, what: keyof typeof secrets) {
  // Cuts the page at its articles and takes the first one for the address, so the outbox must list
  // the newest mail first. The text searched lies between the first paragraph tag and the next;
  // without a mail it is empty, and the expect below fails, saying what was wanted and for whom.
  const outbox = await (await request.get("/outbox")).text();
  const mail = outbox.split("<article ").find((part) => part.startsWith(`data-recipient="${address}"`));
  const found = secrets[what].exec(mail?.split("<p>")[1] ?? "")?.[0];
  expect(found, `a ${what} for ${address}`).toBeTruthy();
  return (found ?? "").replaceAll("&#38;", "&");
}

export const mailed = (page: Page, address: string, what: keyof typeof secrets) =>
  newestMail(page.request, address, what);

/** The five digits that have just been mailed. Whoever has typed a name is not told the address on record. */
export async function enterMailedCode(page: Page, address: string) {
  await expect(page.locator("#otpemail")).toHaveText(
    new RegExp(`^(${address}|the email address on record)$`),
  );
  await page.locator("#otptextone").pressSequentially(await mailed(page, address, "code"));
  await press(page, "Verify");
  await dismiss(page, "OTP Verified Successfully");
}

/** From the entry page, which the journey has reached by itself. */
export async function signInWith(page: Page, name: string, typed: string) {
  await page.waitForURL("**/index");
  await page.locator("#txtLoginName").fill(name);
  await ready(page);
  // Enter confirms the name, and the password is typed after that; fill waits until its field can
  // be edited.
  await page.keyboard.press("Enter");
  await page.locator("#password").fill(typed);
  await page.keyboard.press("Enter");
}

export async function fillPasswords(page: Page, old: string | undefined, next: string) {
  if (old) await page.locator("#txtOldPassword").fill(old);
  await page.locator("#txtNewPassword").fill(next);
  await page.locator("#txtConfirmPassword").fill(next);
}

/** Follows the link of the welcome mail, as far as the first screen. */
export async function choosePassword(page: Page, address: string) {
  await page.goto(await mailed(page, address, "invitation"));
  await fillPasswords(page, undefined, ownPassword);
  await press(page, "Save");
  await expect(page.locator("#selCategory")).toBeVisible();
}

export async function answerQuestions(page: Page) {
  await page.locator("#questionList1").selectOption("1");
  // A question chosen in the first list must be barred from the second. Waiting for that also
  // makes sure the page has taken in the first choice.
  await expect(page.locator("#questionList2 option[value='1']")).toBeDisabled();
  await page.locator("#txtQuestionAnswerPlaceholder1").fill(" Rex ");
  await page.locator("#questionList2").selectOption("3");
  await page.locator("#txtQuestionAnswerPlaceholder2").fill("Elm Street");
}
