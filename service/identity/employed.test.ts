/*
 * Follows people who come in by a public page and are entered by their organisation, and checks
 * that the HR portal and the directory then lead them to one and the same employee account. Two
 * apps work on one database and data directory: one has the portal key, the other a separate
 * identity server. The table test goes through a door, perhaps a first sign-in, then an
 * employment, and only then the portal; the last test turns this round and employs first. Accounts
 * pile up in the shared database, so each story needs an address of its own.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { endpointPath } from "../../contract/roots";
import { buildApp } from "../app";
import { readConfig } from "../core/config";
import { importsFinished } from "../files/imports";
import { writeTemplate } from "../files/spreadsheets";
import { memberSheet } from "../people/import/columns";
import { inviteCode } from "../tables/clients";
import { category, incidentLocation } from "../tables/lookup-lists";
import { openBrowser } from "../testing/browser";
import { mailedPassword, mailsTo, registrationPath } from "../testing/credentials";
import { type IdentityServer, startIdentityServer } from "../testing/identity";
import { administration, configuration, peopleTools } from "../testing/people";
import { portalKey, portalToken } from "../testing/portal";
import { type Person, startTestService, type TestService } from "../testing/service";

let service: TestService;
let elsewhere: IdentityServer;
/** The same service with another identity server. */
let switched: TestService["app"];
/**
 * Empty until beforeAll has run. The doors and employments below may name these two only inside
 * functions, which run later.
 */
let [admin, manager] = [] as unknown as [Person, Person];
let lists: object;
/**
 * Takes a function, because the service does not exist yet when this line runs.
 */
const { add, edit } = peopleTools(() => service);
const newBrowser = () => openBrowser(service.app);

beforeAll(async () => {
  service = await startTestService({ HR_PORTAL_KEY: portalKey });
  elsewhere = await startIdentityServer();
  const settings = { DATA_DIR: service.dataDir, IDENTITY_URL: elsewhere.issuer };
  // Built on the first service's database, so an account changed through one app is seen by the
  // other at once.
  switched = await buildApp(readConfig(settings), service.db);
  [admin, manager] = [await service.as("admin.k"), await service.as("manager.k")];
  // Two doors use this code in several rows, hence the generous number of uses and the distant
  // end.
  const invite = { projectId: 23, code: "STORIES", userTypeCode: "ST", maxUses: 99, expiresOn: "2999-01-01" };
  await service.db.insert(inviteCode).values(invite as typeof inviteCode.$inferInsert);
  // A report needs a category and a place of the reporter's own client, here 12.
  const [kind] = await service.db.select().from(category).where(eq(category.clientId, 12));
  const [place] = await service.db.select().from(incidentLocation).where(eq(incidentLocation.clientId, 12));
  lists = { categoryId: kind?.id, incidentLocationId: place?.id };
});
afterAll(async () => {
  // Closed before the service whose database it borrows.
  await switched.close();
  await service.close();
  elsewhere.close();
});

const names = { firstName: "Ida", middleName: "", lastName: "Falk", gender: "F" };
/**
 * Stands for what anybody could type on a public page. The table test signs in with it at the end
 * and must not reach the employee's account.
 */
const passwords = { newPassword: "typed-by-anybody", confirmPassword: "typed-by-anybody" };
const nameIn = (email: string) => email.split("@")[0] ?? "";
const publicForm = async (name: string, body: object) =>
  (await newBrowser()(endpointPath(configuration, name), { ...body })).responseCode;
const joinAs = (poi: object) =>
  publicForm("savePoiStakeHolder", { vclientCode: "KESTRIN Services Ltd", poi: { ...names, ...poi } });

/** The public pages by which she comes herself, or a stranger with her address. */
const doors = {
  "an invite code and an own password": async (email: string) => {
    const form = { ...names, ...passwords, email, loginName: email, inviteCode: "STORIES" };
    return (await newBrowser()("changePasswordExcludeQuestion", form)).responseCode;
  },
  "an invite code and a mailed password": async (email: string) => {
    const form = { ...names, email, loginName: nameIn(email), inviteCode: "STORIES" };
    return (await newBrowser()("onBoardUserNew", form)).responseCode;
  },
  "the stakeholders' link": (email: string) => joinAs({ email, cellPhone: "" }),
  "the stakeholders' mailed link": async (email: string) => {
    // The form's code is the door's result; the activation that follows is not checked. Where no
    // mail holds a link, as may happen when the form is refused, the payload is undefined and the
    // request goes out without a body.
    const code = await joinAs({ email, cellPhone: "", userLoginPassword: passwords.newPassword });
    const payload = /\?verify=(\w+)/.exec((await mailsTo(service, email))[0] ?? "")?.[1];
    const [url, headers] = [`${registrationPath}activateAccount`, { "content-type": "application/json" }];
    await service.app.inject({ method: "POST", url, headers, payload });
    return code;
  },
  "the page for new employees": async (email: string) => {
    const { poiLists } = await admin.call(configuration, "getClass", { clientId: -1 });
    const place = { classId: poiLists?.[0]?.key, grade: "1", reportToStr: "111" };
    const poi = { ...names, ...place, address1: "", employeeCode: "", cellPhone: "12345", email };
    return publicForm("registerUser", { clientId: 12, projectId: 23, poi });
  },
};

const employments = {
  added: (email: string) => add(admin, email),
  imported: async (email: string) => {
    const row: Record<string, string> = { ...names, email, gradeName: "Employee", className: "Logistics" };
    // Cells follow the order of memberSheet, looked up by key. A column that the row does not name
    // is left undefined.
    const file = await writeTemplate(memberSheet, [memberSheet.map(({ key }) => row[key])]);
    await admin.call(administration, "importBulkUser", {
      ...{ importFileData: file.toString("base64"), fileName: "people.xlsx", uploadType: "BulkUpload" },
      ...{
        dtsId: 0,
        userId: 0,
        clientId: -1,
        projectId: -1,
        languageId: 1,
        clientName: "",
        projectName: null,
      },
      emailList: "outcome@example.org",
    });
    // The import can still be running when the call has answered. Without this wait the portal
    // sign-in might come before the person is entered.
    await importsFinished();
  },
  edited: async (email: string) => {
    const { poiLists } = await admin.call(configuration, "getClass", { clientId: -1 });
    const classId = poiLists?.[0]?.key ?? "";
    // The class is the same in both, so between the loaded and the new values it is the grade that
    // changes, from -1 to 1.
    await edit(admin, email, { grade: 1, classId, loaded: { grade: -1, loginTypeId: "-1", classId } });
  },
};

/**
 * Shared by the addresses and both kinds of token, so neither an address nor a token id comes
 * twice in this file.
 */
let tokens = 0;
async function fromPortal(email: string) {
  const browser = newBrowser();
  const hcmToken = await portalToken({ sub: email, jti: `story ${++tokens}` });
  // Hands back the browser along with the answer, because the report and the worklist are then
  // called in the same signed-in session.
  return { browser, ...(await browser("authenticateWithHcm", { hcmToken })) };
}
/**
 * Goes to the switched app, the only one here that is set up for the separate identity server. The
 * address serves as the user name, and no email claim is sent.
 */
async function fromDirectory(email: string) {
  const claims = { jti: `story ${++tokens}`, azp: "quorvane", preferred_username: email };
  const answer = await switched.inject({
    method: "POST",
    url: endpointPath(administration, "authenticateByUsername"),
    headers: { authorization: `Bearer  ${await elsewhere.sign(claims)}`, realm: "norvale" },
    payload: { loginName: email },
  });
  return answer.json();
}
const signIn = (loginName: string, password = "") => newBrowser()("authenticate", { loginName, password });

// Ten of the thirty possible combinations. Each door comes twice, once with a sign-in before the
// employment and once without, since an account already in use may be treated differently from an
// untouched one.
test.each<[keyof typeof doors, keyof typeof employments, boolean]>([
  ["an invite code and an own password", "added", true],
  ["an invite code and an own password", "imported", false],
  ["an invite code and a mailed password", "added", true],
  ["an invite code and a mailed password", "imported", false],
  ["the stakeholders' link", "edited", false],
  ["the stakeholders' link", "imported", true],
  ["the stakeholders' mailed link", "added", false],
  ["the stakeholders' mailed link", "edited", true],
  ["the page for new employees", "added", true],
  ["the page for new employees", "imported", false],
])(
  "who came by %s and is %s then (has been in: %s) reports as an employee and reads the answer",
  async (door, employment, hasBeenIn) => {
    const email = `story${++tokens}@mail.example`;
    expect(await doors[door](email)).toBe(100);
    // Doors with an own password mail none, so the typed one is used for them.
    const first = (await mailedPassword(service, email)) ?? passwords.newPassword;
    // This has to come before the employment, as it makes the account one that somebody has
    // already been in.
    if (hasBeenIn) expect([100, 295]).toContain((await signIn(email, first)).responseCode);
    await employments[employment](email);

    const { browser, responseCode, user } = await fromPortal(email);
    expect(responseCode).toBe(100);
    expect(user).toMatchObject({ clientId: 12, userTypeCode: "ST", stackHolderuser: false });
    const asker = { projectId: String(user.projectId), userId: user.userId, clientId: 12, languageId: "1" };
    const report = { poiId: "", appCommentId: "0", commentText: "Locked", imageData: "", imageFileName: "" };
    const where = { ...lists, latitude: "", longitude: "", regType: "I" };
    const sent = { ...report, ...where, ...asker, anonymusFlag: "A" };
    expect((await browser(endpointPath("restVoxtrelWsUrl", "savePoiComment"), sent)).responseCode).toBe(100);
    const worklist = (name: string) => endpointPath("restVoxtrelWorkListWsUrl", name);
    // The address is new in each row, so the first entry is the report just sent. An empty list
    // would fail on the next line.
    const inbox = await browser(worklist("loadStudentVoxtrelWorklist"), { ...asker, searchText: "-1" });
    const { voxtrelId } = inbox.studentVoxtrelWorklist[0];
    // The reply travels percent-encoded and is expected back decoded: "Since%20when%3F" is read as
    // "Since when?".
    const answer = { status: "New" as const, replyAction: "TeacherRequest", replyComment: "Since%20when%3F" };
    // The manager's id has to follow the spread, or the reply would go out under the asker's id.
    const ids = { ...asker, userId: manager.userId, workListId: String(voxtrelId) };
    await manager.call("restVoxtrelWorkListWsUrl", "saveTeacherReplyOnVoxtrel", { ...ids, ...answer });
    const opened = {
      ...asker,
      voxtrelId,
      status: "New",
      translateLanguage: "en",
      userTypeCode: "ST",
      regType: "I",
    };
    const { teacherDetailedEnquiry } = await browser(worklist("loadVoxtrelDetailsByVoxtrelId"), opened);
    expect(teacherDetailedEnquiry.at(-1)).toMatchObject({ replyComment: "Since when?" });

    // What a stranger could have typed opens none of it; her other ways in do.
    expect((await signIn(email, passwords.newPassword)).user?.userId).not.toBe(user.userId);
    // The directory knows her only by the address, and must still reach the account that the
    // portal opened.
    expect((await fromDirectory(email)).user?.userId).toBe(user.userId);
  },
);

test("whom the organisation has entered comes as an employee, whatever public page is tried afterwards", async () => {
  const email = "ida@mail.example";
  await add(admin, email);
  // Every door gets the same address in turn and must answer 200, not the 100 of a registration
  // that went through. The door's name is the message, so a failure shows which one let her in.
  for (const [door, enter] of Object.entries(doors)) expect(await enter(email), door).toBe(200);
  const { user } = await fromPortal(email);
  expect(user).toMatchObject({ clientId: 12, stackHolderuser: false });
  expect((await fromDirectory(email)).user?.userId).toBe(user.userId);
});
