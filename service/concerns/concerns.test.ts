/*
 * Drives reports, replies, searches, escalations and attachments through the same requests that
 * the pages send, and checks the answers and the stored rows. One service is started for the whole
 * run, so concerns, mails and changed accounts stay for the tests that follow. Tests therefore
 * compare with a count taken before, look for the id of their own concern, or restore what they
 * changed. The helpers build full request bodies from a signed-in person, and each test overrides
 * just the fields that matter to it.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from "vitest";
import type { Request } from "../../contract/subjects";
import { project } from "../tables/clients";
import { concern, concernEntry, holidayNotice } from "../tables/concerns";
import { category, incidentLocation } from "../tables/lookup-lists";
import { outbox } from "../tables/outbox";
import { account, userTypeIds } from "../tables/people";
import { addConcern } from "../testing/concerns";
import { pdfWith } from "../testing/documents";
import { type Person, startTestService, type TestService } from "../testing/service";

let service: TestService;
/**
 * The keys are the parts that people play in the tests, and the login names behind them stand in
 * logins. The person called foreign has no access to project 21, which makes that login the
 * outsider among the managers.
 */
let people: Record<"mara" | "tobias" | "manager" | "teamlead" | "admin" | "foreign", Person>;
/**
 * Filled in beforeAll, so reportOf may be called inside tests but not while the file is being
 * loaded.
 */
let lists: { categoryId: number; incidentLocationId: number };

const logins = {
  mara: "reporter",
  tobias: "reporter2",
  manager: "manager",
  teamlead: "teamlead",
  admin: "admin",
  foreign: "manager.k",
};
beforeAll(async () => {
  service = await startTestService();
  // The logins run side by side, and each keeps its key, so that fromEntries can put the sessions
  // back under the right names.
  const opened = Object.entries(logins).map(async ([key, login]) => [key, await service.as(login)]);
  people = Object.fromEntries(await Promise.all(opened));
  const [kind] = await service.db.select().from(category).where(eq(category.clientId, 11)).limit(1);
  const [place] = await service.db
    .select()
    .from(incidentLocation)
    .where(eq(incidentLocation.clientId, 11))
    .limit(1);
  // A missing row leaves the id 0, so the lack shows when a test sends its first report and not
  // here.
  lists = { categoryId: kind?.id ?? 0, incidentLocationId: place?.id ?? 0 };
});
afterAll(() => service.close());

const pdf = (properties?: string) => pdfWith(properties).toString("base64");
/**
 * The content itself has to pass as a picture: the cases with 415 further down show that a fitting
 * file name is not enough.
 */
const jpeg = Buffer.concat([
  Buffer.from("ffd8ffdb0043000101", "hex"),
  Buffer.alloc(63, 1),
  Buffer.from("ffda0003010203ffd9", "hex"),
]).toString("base64");

/**
 * The fields that name the sender in a request body. They are a mere claim, as the signed-in
 * session counts: several tests send them with the id of somebody else and expect a refusal.
 */
const asker = (who: Person) => ({ projectId: "21", userId: who.userId, clientId: 11, languageId: "1" });

type Report = Request<"restVoxtrelWsUrl", "savePoiComment">;
/**
 * An anonymous report ("A"; "O" is an open one) with valid lists and no attachment. The text
 * travels URL-encoded. The spread of more comes last, so a test can override any field, including
 * the ones from asker and lists.
 */
const reportOf = (who: Person, more: Partial<Report> = {}): Report => ({
  poiId: "",
  appCommentId: "0",
  commentText: encodeURIComponent("The door is locked from outside."),
  imageData: "",
  imageFileName: "",
  anonymusFlag: "A",
  ...asker(who),
  ...lists,
  latitude: "51.50071",
  longitude: "-0.12463",
  regType: "I",
  ...more,
});

/**
 * Sends a report that must succeed and returns its id. The id is taken as the highest one in the
 * table, so reports must be raised one after another, and only on the shared service, whose
 * database is read here.
 */
async function raise(who: Person, more?: Partial<Report>): Promise<number> {
  const answer = await who.call("restVoxtrelWsUrl", "savePoiComment", reportOf(who, more));
  expect(answer.responseCode).toBe(100);
  const rows = await service.db.select({ id: concern.id }).from(concern);
  return Math.max(...rows.map((row) => row.id));
}

const open = (who: Person, voxtrelId: number) =>
  who.call("restVoxtrelWorkListWsUrl", "loadVoxtrelDetailsByVoxtrelId", {
    ...asker(who),
    status: "New",
    translateLanguage: "en",
    userTypeCode: "ST",
    voxtrelId,
    regType: "I",
  });
/**
 * The reporter's answer to a question. The encoded space in front of the comment is there on
 * purpose: the first test expects the stored text without it.
 */
const reply = (who: Person, workListId: number, more: { imageData?: string; imageFileName?: string } = {}) =>
  who.call("restVoxtrelWorkListWsUrl", "saveStudentReplyOnVoxtrel", {
    workListId,
    ...asker(who),
    status: "New",
    replyAction: "TeacherRequest",
    replyComment: "%20Since%20Monday",
    poiId: "101",
    imageData: "",
    imageFileName: "",
    ...more,
  });
/**
 * A responder's question. It puts the concern back to the reporter, who cannot reply before it:
 * the first test gets 409 when it tries.
 */
const ask = (who: Person, workListId: number) =>
  who.call("restVoxtrelWorkListWsUrl", "saveTeacherReplyOnVoxtrel", {
    workListId: String(workListId),
    ...asker(who),
    status: "New",
    replyAction: "TeacherRequest",
    replyComment: "Since%20when%3F",
  });
/**
 * Returns the ids of the own concerns in the order of the list. The search text "-1" stands for no
 * search, and a refused request counts as an empty inbox because its list is missing.
 */
const inbox = async (who: Person, searchText = "-1") =>
  (
    await who.call("restVoxtrelWorkListWsUrl", "loadStudentVoxtrelWorklist", { ...asker(who), searchText })
  ).studentVoxtrelWorklist?.map((row) => row.voxtrelId) ?? [];
const unread = async (who: Person) =>
  (await who.call("restVoxtrelWorkListWsUrl", "loadStudentInboxUnreadCount", asker(who))).unreadCount;
/**
 * Attachment addresses come as full URLs, while inject calls the app directly, so just the path is
 * used. The cookie decides who is asking.
 */
const download = (who: Person, address = "") =>
  service.app.inject({ url: new URL(address).pathname, headers: { cookie: who.cookie } });

test("a concern goes to a manager, comes back with a question, and is answered with a document", async () => {
  const { mara, manager } = people;
  const id = await raise(mara);
  const before = await unread(mara);
  // Nobody has asked anything yet, so there is nothing to reply to.
  expect((await reply(mara, id)).responseCode).toBe(409);
  const speak = (languageId: number) =>
    service.db.update(account).set({ languageId }).where(eq(account.id, mara.userId));
  // The reporter's language is 7 only while the question is asked and 1 again before the message
  // is fetched. The German text shows that the message is worded when it is created, in the
  // language of the recipient at that moment.
  await speak(7);
  await ask(manager, id);
  await speak(1);
  const { messages } = await mara.call("restConfigurationWsUrl", "takePushMessages", {});
  expect(messages).toEqual(["Sie haben eine neue Nachricht."]);
  expect(await unread(mara)).toBe((before ?? 0) + 1);
  // The concern with news stands at the top of the list.
  expect((await inbox(mara))[0]).toBe(id);

  const opened = await open(mara, id);
  // The first entry is the report itself, with id 0, and the question follows it. An eStatus of
  // "TRUE" marks what the reporter may escalate, which a responder's question never is here.
  expect(opened.teacherDetailedEnquiry).toMatchObject([
    { id: 0, responseBy: "I", replyComment: "The door is locked from outside.", eStatus: "TRUE" },
    { responseBy: "R", replyComment: "Since when?", userName: "Helen Brandt", eStatus: "FALSE" },
  ]);
  // Opening the conversation has marked it as read, which takes the count back to where it was.
  expect(await unread(mara)).toBe(before);

  // The manager reads first, so that readByResponder being false below comes from the reply and
  // not from a concern that was unread all along.
  await open(manager, id);
  const sent = await reply(mara, id, { imageData: pdf(), imageFileName: "Rota of May.pdf" });
  expect(sent.responseCode).toBe(100);
  const [row] = await service.db.select().from(concern).where(eq(concern.id, id));
  expect(row).toMatchObject({ readByResponder: false, readByReporter: true });
  // The manager sees the answer decoded and trimmed, with the reporter still unnamed and the
  // document attached to that same entry.
  expect((await open(manager, id)).teacherDetailedEnquiry?.at(-1)).toMatchObject({
    responseBy: "I",
    replyComment: "Since Monday",
    userName: "Anonymous",
    replyImage: expect.stringMatching(/pdf$/),
  });
});

test("the older inbox pages get the codes that they know, and nobody is asked about the own concern", async () => {
  const { teamlead, manager } = people;
  const id = await raise(teamlead);
  await ask(manager, id);
  const read = async (who: Person) => {
    // Unlike open, this body has no userTypeCode and no translateLanguage. The entries then come
    // as "S" and "H" where open gets "I" and "R".
    const body = { ...asker(who), status: "New", voxtrelId: id, regType: "I" };
    const answer = await who.call("restVoxtrelWorkListWsUrl", "loadVoxtrelDetailsByVoxtrelId", body);
    return answer.teacherDetailedEnquiry?.map((entry) => [entry.responseBy, entry.assignToTeacherId]);
  };
  // The concern is anonymous, so the manager gets null where the reporter's id would stand.
  expect(await read(manager)).toEqual([
    ["S", null],
    ["H", null],
  ]);
  // The reporter gets the own id, by which a page can tell that the concern is the reader's own.
  expect((await read(teamlead))?.[0]).toEqual(["S", teamlead.userId]);
});

describe("what belongs to somebody else", () => {
  test("is out of reach by every request", async () => {
    const { mara, tobias, manager, foreign } = people;
    const id = await raise(mara, { imageData: jpeg, imageFileName: "1.jpeg" });
    await ask(manager, id);
    const [first] = (await open(mara, id)).teacherDetailedEnquiry ?? [];
    for (const stranger of [tobias, foreign]) {
      const root = "restVoxtrelWorkListWsUrl";
      // These bodies carry the id of the real reporter, so a stranger passes only if the service
      // believes the body instead of the session.
      const own = { ...asker(mara), voxtrelId: id };
      const answers = [
        await open(stranger, id),
        await reply(stranger, id),
        await stranger.call(root, "loadVoxtrelDetailsByVoxtrelIdTranslate", {
          ...own,
          translateLanguage: "nl",
        }),
        await stranger.call(root, "loadPushNotificationDetailsById", own),
        await stranger.call(root, "escalateIncidentReport", {
          ...own,
          escalateStatus: "Y",
          poiCommentId: 0,
        }),
        await stranger.call(root, "deleteIncidentReport", { voxtrelId: id, messageStatus: "N" }),
        await stranger.call(root, "deleteIncidentReport", { voxtrelId: id, messageStatus: "Y" }),
      ];
      // Either code will do, as long as nothing was carried out and, as the next line checks, no
      // word of the report comes back with the refusal.
      for (const answer of answers) expect([403, 404]).toContain(answer.responseCode);
      expect(JSON.stringify(answers)).not.toContain("door");
      // An empty list proves something only because neither stranger has reported anything up to
      // here. A report raised for one of them in an earlier test would break this.
      expect(await inbox(stranger, "The door is locked")).toEqual([]);
      expect((await download(stranger, first?.replyImage)).statusCode).toBe(404);
    }
    // The same address works for the reporter and for the manager, so the 404 above is a refusal
    // and not a broken link.
    expect((await download(mara, first?.replyImage)).statusCode).toBe(200);
    expect((await download(manager, first?.replyImage)).statusCode).toBe(200);
    expect((await download(service.stranger, first?.replyImage)).statusCode).toBe(404);
  });

  test("a reporter's own removed concern stays with the responders, who can put it back", async () => {
    const { mara, manager } = people;
    const id = await raise(mara);
    // The status "N" removes the concern for its reporter and "Y" puts it back.
    const change = { voxtrelId: id, messageStatus: "N" } as const;
    const root = "restVoxtrelWorkListWsUrl";
    // A manager who may open the concern still cannot remove it for the reporter. The 404 comes
    // before the reporter removes anything, so it is not a result of the removal.
    expect((await manager.call(root, "deleteIncidentReport", change)).responseCode).toBe(404);
    expect((await mara.call(root, "deleteIncidentReport", change)).responseCode).toBe(100);
    expect(await inbox(mara)).not.toContain(id);
    expect((await open(manager, id)).responseCode).toBe(100);
    await manager.call(root, "deleteIncidentReport", { ...change, messageStatus: "Y" });
    expect(await inbox(mara)).toContain(id);
  });
});

test("nothing that a responder is answered names an anonymous reporter", async () => {
  const { mara, manager, teamlead, admin } = people;
  // The name is planted in three places: in the properties of the document, in the name of the
  // first file and in that of the second. Each of them has to be gone from whatever a responder
  // receives.
  const imageData = pdf("/Author (Mara Lindqvist)/Title (reporter.pdf)");
  const id = await raise(mara, { imageData, imageFileName: "Letter of Mara Lindqvist.pdf" });
  await ask(manager, id);
  await reply(mara, id, { imageData, imageFileName: "Lindqvist (reporter).pdf" });
  const root = "restVoxtrelWorkListWsUrl";
  // Gathers whatever the three responders are sent, including file contents and headers, so that
  // one pattern at the end covers it all.
  const told: string[] = [];
  for (const who of [manager, teamlead, admin]) {
    // The wide page range keeps the new concern from falling off the list that is searched for it.
    const base = { ...asker(who), fromPageNumber: 1, toPageNumber: 500 };
    const list = await who.call(root, "loadTeacherWorkList", { ...base, status: "New" });
    const conversation = await open(who, id);
    const translated = await who.call(root, "loadVoxtrelDetailsByVoxtrelIdTranslate", {
      ...asker(who),
      translateLanguage: "en",
      voxtrelId: id,
    });
    told.push(JSON.stringify(list.students?.filter((row) => row.voxtrelId === id)));
    told.push(JSON.stringify([conversation, translated]));
    for (const { replyImage } of conversation.teacherDetailedEnquiry ?? []) {
      if (!replyImage) continue;
      const file = await download(who, replyImage);
      expect(file.statusCode).toBe(200);
      // The moment of the upload would do, beside a log of who was online.
      const [first] = replyImage.split("/").at(-1)?.split("_") ?? [];
      expect(Math.abs(Number(first) - Date.now())).toBeGreaterThan(60_000);
      told.push(file.body, JSON.stringify(file.headers));
    }
    // A hit would confirm who wrote the concern even if no name were printed, so searching by name
    // must not find it.
    for (const search of [{ simpleSearchTerm: "Lindqvist" }, { reporterName: "Mara" }]) {
      const found = await who.call(root, "getWorklistSearch", { ...base, ...search });
      expect(found.searchedComments?.map((row) => row.voxtrelId) ?? []).not.toContain(id);
    }
  }
  // Shows that the collected text does hold the conversation. Without this, the check for names
  // would also pass on empty answers.
  expect(told.join()).toContain("The door is locked");
  expect(told.join()).not.toMatch(/Mara|Lindqvist|reporter@|reporter\.pdf|\(reporter\)|"userId":101/);
  const [row] = await service.db.select().from(concern).where(eq(concern.id, id));
  // The place is stored with two decimals: 51.50071 becomes 51.50 and -0.12463 becomes -0.12. A
  // hundredth of a degree of latitude is about a kilometre, too coarse to point to one building.
  expect(row).toMatchObject({ latitude: "51.50", longitude: "-0.12" });
});

// Only a pasted table is rewritten. Its cells are joined by " | " and the outer blanks go: the
// empty first cell of the first row leaves "| Mon | Tue", and the two empty cells after Mara leave
// "Mara |  |". Aligned phone numbers and indented lists keep their tabs. In the last case the
// blank lines around the text go, but the tab that indents its first line stays.
test.each([
  ["\tMon\tTue\r\nJonas\t7\t8\r\nMara\t\t\r\n", "| Mon | Tue\r\nJonas | 7 | 8\r\nMara |  |"],
  [
    "Tel.:\t\t+47 22\nFax:\t\t+47 23\n\nA\tB\n\t\tif (so)\n\n1.\tHe\n\t1.1.\tshouts\n\t(a)\tat us",
    "Tel.:\t\t+47 22\nFax:\t\t+47 23\n\nA\tB\n\t\tif (so)\n\n1.\tHe\n\t1.1.\tshouts\n\t(a)\tat us",
  ],
  ["\n \n \t✓\tkeys missing\n\t⁃\tno lock\n", "\t✓\tkeys missing\n\t⁃\tno lock"],
])("the columns of %j", async (pasted, kept) => {
  const id = await raise(people.mara, { commentText: encodeURIComponent(pasted) });
  const [row] = await service.db.select().from(concern).where(eq(concern.id, id));
  expect(row?.text).toBe(kept);
});

test("a stakeholder's report is positive and under the own name, whatever the body says", async () => {
  const erik = await service.as("stakeholder");
  const { categoryList = [] } = await erik.call("restVoxtrelWsUrl", "loadCategoriesList", asker(erik));
  expect(new Set(categoryList.map((one) => one.categoryType))).toEqual(new Set(["Positive"]));
  const praise = categoryList[0]?.id ?? 0;
  const send = async (more: Partial<Report>) =>
    (await erik.call("restVoxtrelWsUrl", "savePoiComment", reportOf(erik, more))).responseCode;
  // Each of the two refusals breaks one condition: first a positive category sent anonymously,
  // then an open report with the category from lists. Only the report that meets both is taken.
  expect(await send({ categoryId: praise, anonymusFlag: "A" })).toBe(204);
  expect(await send({ anonymusFlag: "O" })).toBe(204);
  // Nothing of the refused reports was stored. This must come before the last send, which would be
  // found.
  expect(await inbox(erik, "locked from outside")).toEqual([]);
  expect(await send({ categoryId: praise, anonymusFlag: "O" })).toBe(100);
});

// The first two have names of pictures but other content, so the content decides. The limit is
// 10.5 × 1,048,576 = 11,010,048: a document of exactly that size is refused, and one byte less
// passes.
test.each([
  ["a page", Buffer.from("<script>alert(1)</script><p>long enough</p>"), "x.jpeg", 415],
  ["a drawing with a script", Buffer.from("<svg xmlns='http://www.w3.org/2000/svg'/>"), "x.png", 415],
  ["a document over the limit", pdfWith("", 11_010_048), "x.pdf", 413],
  ["a document at the limit", pdfWith("", 11_010_047), "x.pdf", 100],
])("%s as an attachment", async (_what, content, imageFileName, code) => {
  const { mara } = people;
  const count = async () => (await inbox(mara)).length;
  const before = await count();
  const imageData = content.toString("base64");
  // The comment is empty, so the accepted case also shows that an attachment alone makes a report.
  const report = reportOf(mara, { commentText: "", imageData, imageFileName });
  expect((await mara.call("restVoxtrelWsUrl", "savePoiComment", report)).responseCode).toBe(code);
  // Only the accepted file adds a concern. After a refusal the report is not stored without its
  // attachment either.
  expect(await count()).toBe(before + (code === 100 ? 1 : 0));
});

test("a name cannot lead out of the folder, stays readable, and nothing is opened on our site", async () => {
  const { mara } = people;
  const imageFileName = "../../_etc_/Plan_B & 日本語 மதுரை हिन्दी ❤️‍🔥.PDF";
  const id = await raise(mara, { anonymusFlag: "O", imageData: pdf(), imageFileName });
  const [first] = (await open(mara, id)).teacherDetailedEnquiry ?? [];
  // The last part of the address is the stored name, whose parts are separated by underscores.
  const stored = decodeURIComponent(first?.replyImage.split("/").at(-1) ?? "");
  // The folders are dropped, and the underscore in Plan_B becomes a space because it would
  // otherwise look like a separator. The ampersand and the emoji go, while letters of other
  // scripts stay together with their vowel signs.
  expect(stored.split("_")[1]).toBe("Plan B 日本語 மதுரை हिन्दी");
  const { headers } = await download(mara, first?.replyImage);
  // The browser has to save the file instead of showing it, and may not guess another type from
  // its content.
  expect(headers).toMatchObject({
    "content-type": "application/pdf",
    "content-disposition": "attachment",
    "x-content-type-options": "nosniff",
  });
});

test("a tab that still shows somebody else writes and shows nothing for who has signed in since", async () => {
  const { mara, tobias } = people;
  const before = (await inbox(tobias)).length;
  // Holds the session of tobias but the user id of mara, as a page does that was opened before
  // somebody else signed in.
  const stale = { ...tobias, userId: mara.userId };
  expect((await stale.call("restVoxtrelWsUrl", "savePoiComment", reportOf(stale))).responseCode).toBe(401);
  expect(await inbox(stale)).toEqual([]);
  // The refused report was not filed under the person who is signed in now, either.
  expect((await inbox(tobias)).length).toBe(before);
});

test("a report goes to the company that its page names, or nowhere", async () => {
  const { mara, manager } = people;
  const sentTo = async (projectId: number) => {
    const id = await raise(manager, { projectId });
    const [row] = await service.db.select().from(concern).where(eq(concern.id, id));
    return row?.projectId;
  };
  // The calls are awaited one by one, which raise needs to find the right id. The id -1 names no
  // project, and that report goes to 21.
  expect([await sentTo(22), await sentTo(21), await sentTo(-1)]).toEqual([22, 21, 21]);
  // As for whoever was taken out of it while the page was open.
  const closed = reportOf(mara, { projectId: 22 });
  // The manager could send to 22, but mara may not. The pattern allows no braces after the name,
  // so a placeholder left unfilled in the message fails the test.
  expect(await mara.call("restVoxtrelWsUrl", "savePoiComment", closed)).toMatchObject({
    responseCode: 401,
    responseMessage: expect.stringMatching(/ goes to Norvale[^{}]*\.$/),
  });
});

describe("sent again because the answer was lost", () => {
  /** The person's page, which repeats the idempotency key when it retries. */
  const under = (mark: string, who: Person): Person => ({
    ...who,
    // Adds the key to each call, so two calls through the same wrapped person count as one attempt
    // and its retry.
    call: (root, name, body) => who.call(root, name, body, { "idempotency-key": mark }),
  });
  const send = async (who: Person, more?: Partial<Report>) =>
    (await who.call("restVoxtrelWsUrl", "savePoiComment", reportOf(who, more))).responseCode;

  test("a report is stored once, and the same words sent anew are another report", async () => {
    const { mara, tobias } = people;
    const before = [(await inbox(mara)).length, (await inbox(tobias)).length];
    const [first, second, third] = ["1", "2", "3"].map((mark) => under(mark, mara)) as [
      Person,
      Person,
      Person,
    ];
    // Both go out at once, so the second may arrive before the first is stored. Both still have to
    // answer 100, with one report between them.
    expect(await Promise.all([send(first), send(first)])).toEqual([100, 100]);
    expect(await send(first)).toBe(100);
    expect(await send(second)).toBe(100);
    // What was refused has not been done, and a key belongs to one person.
    expect(await send(third, { categoryId: 1 })).toBe(204);
    // The same key as in the refused attempt just before, now with valid content. If a refusal
    // used up its key, this report would be lost.
    expect(await send(third)).toBe(100);
    expect(await send(under("1", tobias))).toBe(100);
    const after = [(await inbox(mara)).length, (await inbox(tobias)).length];
    // For mara the keys "1", "2" and "3" make three reports out of five accepted sends. For tobias
    // the key "1" makes one, although mara has used it.
    expect(after.map((count, i) => count - (before[i] ?? 0))).toEqual([3, 1]);
  });

  test("beyond the limit nothing more is stored, but a retry of what was stored is still answered with success", async () => {
    // A service of its own, as the limit of two would hinder the other tests. The ids in lists
    // come from the shared service, so both have to start with the same lists.
    const limited = await startTestService({ REPORTS_PER_HOUR: "2" });
    onTestFinished(() => limited.close());
    const [mara, tobias] = [await limited.as("reporter"), await limited.as("reporter2")];
    // A refused report does not count: two more are accepted right after it, which is the full
    // limit.
    expect(await send(mara, { categoryId: 1 })).toBe(204);
    const codes = await Promise.all(["1", "2", "3", "4"].map((mark) => send(under(mark, mara))));
    // Which two get through depends on timing, so the codes are sorted before they are compared.
    expect(codes.toSorted()).toEqual([100, 100, 429, 429]);
    const again = await Promise.all(["1", "2", "3", "4"].map((mark) => send(under(mark, mara))));
    // Unsorted this time: each key has to get its own first answer again, success for what was
    // stored and 429 for the rest.
    expect(again).toEqual(codes);
    expect(await send(tobias)).toBe(100);
    // The limit is asked first: this file would take long, and be refused as one that names somebody.
    const crafted = { imageData: Buffer.from("%PDF-1.7 and no document").toString("base64") };
    // The same file gets 422 from tobias, who has sent one report of two, and 429 from mara, who
    // has none left. Her answer shows that the file was not looked at.
    expect([await send(tobias, crafted), await send(mara, crafted)]).toEqual([422, 429]);
    const { responseMessage } = await mara.call("restVoxtrelWsUrl", "savePoiComment", reportOf(mara));
    expect(responseMessage).toMatch(/you can send it from .+ \d+:\d\d [AP]M on\.$/);
  });

  test("a question and its answer stand in the conversation once", async () => {
    const { mara, manager } = people;
    const id = await raise(mara);
    // Each is sent twice under one key, and the question has to come first because a reply needs
    // one. The conversation then has three entries: report, question and answer.
    for (const write of [() => ask(under("q", manager), id), () => reply(under("a", mara), id)])
      expect([(await write()).responseCode, (await write()).responseCode]).toEqual([100, 100]);
    expect((await open(mara, id)).teacherDetailedEnquiry).toHaveLength(3);
  });
});

describe("escalation", () => {
  // The poiCommentId says which of the reporter's texts is escalated, and 0 means the report
  // itself.
  const escalate = (who: Person, voxtrelId: number, poiCommentId: number) =>
    who.call("restVoxtrelWorkListWsUrl", "escalateIncidentReport", {
      escalateStatus: "Y",
      ...asker(who),
      poiCommentId,
      voxtrelId,
    });

  // Reads the whole outbox, including the mails of earlier tests. A test has to filter by its
  // concern or compare with an earlier count, unless it is the first to cause mail.
  const mails = () => service.db.select().from(outbox).where(eq(outbox.channel, "email"));

  // Ends the conversation as the manager does, without a comment.
  const answerAs = (status: "Closed" | "Junk", id: number) =>
    people.manager.call("restVoxtrelWorkListWsUrl", "saveTeacherReplyOnVoxtrel", {
      workListId: String(id),
      ...asker(people.manager),
      status,
      replyAction: "closeConversation2",
      replyComment: "",
    });

  test("goes to the higher level once for each thing that the reporter wrote", async () => {
    const { mara, manager } = people;
    const id = await raise(mara);
    expect((await escalate(mara, id, 0)).responseCode).toBe(100);
    // The report has been escalated and nothing was written since, so there is nothing new to pass
    // on.
    expect((await escalate(mara, id, 0)).responseCode).toBe(409);
    const sent = await mails();
    // This is the complete outbox, so the check holds only while no earlier test in the file sends
    // mail.
    expect(sent.map((mail) => mail.recipient).toSorted()).toEqual([
      "admin@norvale.example",
      "manager@norvale.example",
    ]);
    for (const { body } of sent) expect(body).toContain(`/pages/inbox?concern=${id}`);
    expect(JSON.stringify(sent)).not.toMatch(/Mara|Lindqvist/);

    await ask(manager, id);
    await reply(mara, id);
    // Takes a reporter's entry from the whole table, not from this concern. It is meant to be one
    // that an earlier test left behind, so this test relies on those having run before it.
    const [entry] = await service.db.select().from(concernEntry).where(eq(concernEntry.side, "reporter"));
    const { teacherDetailedEnquiry = [] } = await open(mara, id);
    const marked = teacherDetailedEnquiry.filter((e) => e.eStatus === "TRUE");
    expect(marked).toHaveLength(1);
    expect(marked[0]?.replyComment).toBe("Since Monday");
    // An entry of another concern is refused, while the entry marked in this conversation is
    // accepted on the next line.
    expect((await escalate(mara, id, entry?.id ?? 0)).responseCode).toBe(409);
    expect((await escalate(mara, id, marked[0]?.poiCommentId ?? 0)).responseCode).toBe(100);
  });

  test("asks nobody who was a manager before", async () => {
    const { mara, manager } = people;
    const become = (userTypeId: number) =>
      service.db.update(account).set({ userTypeId }).where(eq(account.id, manager.userId));
    // Registered before the change, so the manager gets the role back even if the test fails. The
    // tests after this one need that role.
    onTestFinished(async () => void (await become(userTypeIds.HM)));
    await become(userTypeIds.ST);
    const id = await raise(mara);
    await escalate(mara, id, 0);
    const asked = (await mails()).filter(({ body }) => body.includes(`concern=${id}`));
    // The manager account still exists and still has its address, but the current role decides who
    // is asked.
    expect(asked.map(({ recipient }) => recipient)).toEqual(["admin@norvale.example"]);
  });

  test("is not told as mailed where nobody could be", async () => {
    const silent = await startTestService({
      PUBLIC_URL: "https://own.example/",
      DEMO_PASSWORD: "another-one",
    });
    onTestFinished(() => silent.close());
    const mara = await silent.as("reporter");
    // Here raise would not do, because it looks for the new id in the database of the shared
    // service.
    const id = await addConcern(silent.db);
    // The escalation itself succeeds. Only the claim that somebody was mailed must be false, so
    // that the reporter does not wait for a person who never heard of it.
    expect(await escalate(mara, id, 0)).toMatchObject({ responseCode: 100, isToldByMail: false });
    expect((await escalate(people.mara, await raise(people.mara), 0)).isToldByMail).toBe(true);
  });

  test("takes up a closed concern once, for whoever was asked to find", async () => {
    const { mara, admin, manager, foreign } = people;
    const id = await raise(mara);
    expect((await escalate(mara, id, 0)).responseCode).toBe(100);
    await answerAs("Closed", id);
    const entries = (await open(mara, id)).teacherDetailedEnquiry ?? [];
    // Closing makes the report open to escalation again, although it was escalated before and
    // nothing new was written.
    expect(entries.filter((entry) => entry.eStatus === "TRUE")).toMatchObject([{ poiCommentId: 0 }]);
    expect((await escalate(mara, id, 0)).responseCode).toBe(100);

    const find = async (who: Person) => {
      // Whatever the page is narrowed to.
      const narrowed = { ...asker(who), projectId: 22, fromPageNumber: 1, toPageNumber: 10, voxtrelId: id };
      const found = await who.call("restVoxtrelWorkListWsUrl", "getWorklistSearch", narrowed);
      return found.searchedComments?.map(({ wlStatus, escalatedOn }) => [wlStatus, escalatedOn !== ""]);
    };
    // The second escalation has taken the concern from Closed back to Pending.
    expect(await find(admin)).toEqual([["Pending", true]]);
    expect(await find(manager)).toEqual([["Pending", true]]);
    expect(await find(foreign)).toEqual([]);

    await answerAs("Closed", id);
    // Closed a second time it stays closed, so reporter and manager cannot go on reopening and
    // closing it in turn.
    expect((await escalate(mara, id, 0)).responseCode).toBe(409);
  });

  test("stays possible where a project mails no alerts, in the language of whoever gets them", async () => {
    const { db } = service;
    const { mara, admin } = people;
    await db.update(account).set({ languageId: 7 }).where(eq(account.id, admin.userId));
    await escalate(mara, await raise(mara), 0);
    const before = await mails();
    // Of all mails so far, just the one to the admin has a German subject, since the manager's
    // language was not changed. The admin keeps language 7 after this test.
    expect(before.filter((mail) => /höhere Stelle weitergegeben/.test(mail.subject ?? ""))).toHaveLength(1);

    onTestFinished(async () => void (await db.update(project).set({ mailsEscalations: true })));
    // There is no condition, so this switches the mails off for each project, and the hook above
    // switches them on again for all.
    await db.update(project).set({ mailsEscalations: false });
    const id = await raise(mara);
    expect((await open(mara, id)).teacherDetailedEnquiry?.[0]?.eStatus).toBe("TRUE");
    expect((await escalate(mara, id, 0)).responseCode).toBe(100);
    // The escalation was accepted, yet the outbox has not grown.
    expect(await mails()).toHaveLength(before.length);
  });
});

test("a search finds words in any order, in every part of the own threads", async () => {
  const { mara, manager } = people;
  // The text holds the wildcards of SQL, a curly apostrophe and a trailing null character, none of
  // which may spoil storing or finding it.
  const id = await raise(mara, { commentText: encodeURIComponent("100%_sure, says O’Brien\0") });
  await ask(manager, id);
  expect(await inbox(mara, "0%_s")).toEqual([id]);
  // Read as wildcards, this pattern would fit any text of two characters or more. Taken literally,
  // it fits none.
  expect(await inbox(mara, "%_%_%")).toEqual([]);
  // A straight apostrophe and small letters find the curly one and the capitals.
  expect(await inbox(mara, "says o'brien")).toEqual([id]);
  // The first word stands in the report and the second in the manager's question, so the whole
  // thread is searched. The comma and the double space only separate the words.
  expect(await inbox(mara, "o'brien,  since")).toEqual([id]);
  // One word that is missing from the thread is enough to rule it out.
  expect(await inbox(mara, "o'brien until")).toEqual([]);
  expect(await inbox(mara, "since WHEN")).toContain(id);
  expect(await inbox(mara, "who reads")).toHaveLength(1);
  expect((await inbox(mara, "")).length).toBe((await inbox(mara)).length);
});

test("the notice of the day is shown in its project, while it is active", async () => {
  const notice = async (who: Person) =>
    who.call("restHolidayNoticeWsUrl", "getHolidayMessageDetail", {
      projectId: 21,
      languageId: 1,
      userId: who.userId,
    });
  // The code 201 means that there is no notice to show.
  expect((await notice(people.mara)).responseCode).toBe(201);
  await service.db
    .insert(holidayNotice)
    .values({ projectId: 21, startDate: "2020-01-01", endDate: "2099-01-01", message: "Closed" });
  expect((await notice(people.mara)).holidayMessage?.message).toBe("Closed");
  // This request also names project 21, but the person asking does not belong to it.
  expect((await notice(people.foreign)).responseCode).toBe(201);
  // The dates still include today, so only the active flag can hide the notice now.
  await service.db.update(holidayNotice).set({ active: false }).where(eq(holidayNotice.message, "Closed"));
  expect((await notice(people.mara)).responseCode).toBe(201);
});

test("what cannot be translated leaves the rest of a conversation translated", async () => {
  const { mara, manager } = people;
  const voxtrelId = await raise(mara, { commentText: "Somebody%20will%20lose%20a%20finger." });
  const translate = (id: number) =>
    manager.call("restVoxtrelWorkListWsUrl", "loadVoxtrelDetailsByVoxtrelIdTranslate", {
      ...asker(manager),
      translateLanguage: "es",
      voxtrelId: id,
    });
  await ask(manager, voxtrelId);
  const { teacherDetailedEnquiry = [] } = await translate(voxtrelId);
  // The report comes back in Spanish, and the question, which could not be translated, keeps its
  // own words at its place in the conversation.
  expect(teacherDetailedEnquiry.map(({ replyComment }) => replyComment)).toEqual([
    "Alguien va a perder un dedo.",
    "Since when?",
  ]);
  const unknown = await raise(mara, { commentText: "Zzyzx%20qwrtp." });
  // The report is the only text here, so nothing at all was translated. That is answered as a
  // failure, not as a success with unchanged text.
  expect(await translate(unknown)).toMatchObject({ responseCode: 502, messageKey: "refusal_untranslated" });
});

test("a reporter finds a concern by the title of its row", async () => {
  const { mara } = people;
  const id = await raise(mara);
  const { studentVoxtrelWorklist = [] } = await mara.call(
    "restVoxtrelWorkListWsUrl",
    "loadStudentVoxtrelWorklist",
    {
      ...asker(mara),
      searchText: "-1",
    },
  );
  const row = studentVoxtrelWorklist.find(({ voxtrelId }) => voxtrelId === id);
  // The words come from the names of the place and the category, not from the text of the report.
  // If the row were missing, the search would be for "undefined, undefined" and the test would
  // fail.
  expect(await inbox(mara, `${row?.incidentLocationName}, ${row?.categoryName}`)).toContain(id);
});
