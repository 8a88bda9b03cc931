/*
 * Tests what responders can do with a case: ask back, respond, edit, delete, close, junk and
 * reopen. Requests go through a test service as signed-in persons, and the stored rows are then
 * read straight from the database. The service and two persons are shared, while each test that
 * changes a case adds its own concerns. In the answers to these acts, 100 means done.
 */
import { and, asc, eq, inArray } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import type { Request } from "../../contract/subjects";
import { concern, concernEntry, concernMove, concernResponse } from "../tables/concerns";
import { outbox } from "../tables/outbox";
import { addConcern } from "../testing/concerns";
import { type Person, startTestService, type TestService } from "../testing/service";

const root = "restVoxtrelWorkListWsUrl";
type Reply = Request<typeof root, "saveTeacherReplyOnVoxtrel">;

let service: TestService;
let manager: Person;
let teamlead: Person;
beforeAll(async () => {
  service = await startTestService();
  [manager, teamlead] = [await service.as("manager"), await service.as("teamlead")];
});
afterAll(() => service.close());

/**
 * What a client claims about itself in a request. Only the userId depends on the person.
 */
const asker = (who: Person) => ({ projectId: "21", userId: who.userId, clientId: 11, languageId: "1" });

/**
 * Sends one act for one case or several: 5 goes out as "5" and [5, 6] as "5,6". What is in more
 * overrides the defaults, which is how toJunk, question and closing turn the same call into
 * different acts.
 */
async function reply(who: Person, ids: number | number[], more: Partial<Reply>) {
  const { responseCode } = await who.call(root, "saveTeacherReplyOnVoxtrel", {
    workListId: [ids].flat().join(),
    ...asker(who),
    status: "Pending",
    replyAction: "Investigation started",
    replyComment: "",
    ...more,
  });
  return responseCode;
}
/**
 * Comments travel percent-encoded; this one is stored as "This is junk."
 */
const toJunk = { status: "Junk", replyAction: "fwdHeadmaster", replyComment: "This%20is%20junk." } as const;
const question = { status: "New", replyAction: "TeacherRequest", replyComment: "Which%20door%3F" } as const;
const closing = { status: "Closed", replyAction: "closeConversation2" } as const;

/**
 * Takes a closed or junked case back by an endpoint of its own, without an action or a comment.
 */
async function moveBack(who: Person, ids: number[], status: "New" | "Pending") {
  const request = { workListId: ids.join(), ...asker(who), status };
  return (await who.call(root, "updateVoxtrelStatus", request)).responseCode;
}

/**
 * Asks as the manager, whoever acted before. One page of 20 is enough, as a case takes no more
 * responses than that.
 */
async function responses(workListId: number) {
  const range = { fromPageNumber: "1", toPageNumber: "20" };
  const request = { workListId, ...asker(manager), status: "Pending", ...range } as const;
  return (await manager.call(root, "loadTeacherResponses", request)).students ?? [];
}

/**
 * The statuses come in the order of the ids, not of the arguments.
 */
async function statusOf(...ids: number[]) {
  const rows = await service.db
    .select()
    .from(concern)
    .where(inArray(concern.id, ids))
    .orderBy(asc(concern.id));
  return rows.map((row) => row.status);
}
const movesOf = (id: number) =>
  service.db.select().from(concernMove).where(eq(concernMove.concernId, id)).orderBy(asc(concernMove.id));

test("a question waits in the reporter's inbox as unread, also when it had been removed there", async () => {
  const id = await addConcern(service.db, { inReporterInbox: false });
  const status = { workListId: id, ...asker(manager) };
  expect(await manager.call(root, "getMessageDeleteStatus", status)).toMatchObject({
    responseCode: 204,
    messageStatus: "N",
  });
  // This decodes to a single blank, which does not count as a question.
  expect(await reply(manager, id, { ...question, replyComment: "%20" })).toBe(204);
  expect(await reply(manager, id, question)).toBe(100);

  const mara = await service.as("reporter");
  const inbox = await mara.call(root, "loadStudentVoxtrelWorklist", { ...asker(mara), searchText: "-1" });
  // The status is still New: unlike a response, a question does not move the case to Pending.
  expect(inbox.studentVoxtrelWorklist?.find((row) => row.voxtrelId === id)).toMatchObject({
    lastCommentOnStudentInbox: "Which door?",
    readByStudent: "N",
    noMessage: "Y",
    wlStatus: "New",
  });
  // Questions are kept apart from responses, so this list stays empty.
  expect(await responses(id)).toEqual([]);
});

test("the reporter reads each response as news, and never what was noted for responders alone", async () => {
  const id = await addConcern(service.db, { inReporterInbox: false });
  const mara = await service.as("reporter");
  // Action names and the service's own sentences come in German below, while typed comments stay
  // as written.
  const inGerman = { ...asker(mara), languageId: "7", translateLanguage: "de" };
  const row = async () => {
    const inbox = await mara.call(root, "loadStudentVoxtrelWorklist", { ...inGerman, searchText: "-1" });
    return inbox.studentVoxtrelWorklist?.find(({ voxtrelId }) => voxtrelId === id);
  };
  const read = async (who = mara) => {
    const request = { ...inGerman, userId: who.userId, voxtrelId: id };
    const { teacherDetailedEnquiry = [] } = await who.call(root, "loadVoxtrelDetailsByVoxtrelId", request);
    return teacherDetailedEnquiry.map(
      (entry) => `${entry.responseBy} ${entry.replyType}|${entry.replyComment}`,
    );
  };
  // Counts all pushes to this reporter, other tests' included, so only the difference to an
  // earlier count says anything.
  const pushes = () =>
    service.db.$count(outbox, and(eq(outbox.channel, "push"), eq(outbox.recipient, String(mara.userId))));
  const report = "I |The door is locked.";
  const before = await pushes();

  expect(await reply(manager, id, { replyComment: "The%20locksmith%20comes." })).toBe(100);
  expect(await reply(manager, id, question)).toBe(100);
  expect(await reply(manager, id, closing)).toBe(100);
  // The preview puts the closing sentence before the action's name; the history below has them as
  // two entries, the other way round.
  expect(await row()).toMatchObject({
    readByStudent: "N",
    lastCommentOnStudentInbox: "Diese Meldung ist abgeschlossen. Gelöst",
  });
  const whole = [
    report,
    "R Untersuchung begonnen|The locksmith comes.",
    "R |Which door?",
    "R Gelöst|",
    "R |Diese Meldung ist abgeschlossen.",
  ];
  expect(await read()).toEqual(whole);
  expect(await row()).toMatchObject({ readByStudent: "Y", wlStatus: "Closed" });
  // One push each for the response, the question and the closing. Reading adds none.
  expect(await pushes()).toBe(before + 3);
  // Responders find their responses in a list of their own.
  expect(await read(manager)).toEqual([report, "R |Which door?"]);

  expect(await moveBack(manager, [id], "Pending")).toBe(100);
  const again = "R |Diese Meldung wird wieder bearbeitet.";
  // The reopening sentence takes the place of the closing one, which slice drops from the end. The
  // closing response itself stays.
  expect(await read()).toEqual([...whole.slice(0, -1), again]);
  // The oldest response comes first, so this is the one about the locksmith.
  const voxtrelHirarchyId = (await responses(id))[0]?.voxtrelHirachyId ?? 0;
  const first = { voxtrelHirarchyId, ...asker(manager), status: "Pending" } as const;
  const edit = (replyComment: string) =>
    manager.call(root, "updateTeacherResponse", {
      ...first,
      replyAction: "Investigation started",
      replyComment,
    });
  // The text is the same as before, so the case must not become unread again.
  await edit("The%20locksmith%20comes.");
  expect(await row()).toMatchObject({ readByStudent: "Y" });
  // %09 is a tab, and each one comes back as a bar between blanks. This edit does change the text,
  // so the case is unread again, though the preview keeps the newer sentence.
  await edit("Mon%09Tue%09Wed");
  expect((await responses(id))[0]).toMatchObject({ replyComment: "Mon | Tue | Wed" });
  expect(await row()).toMatchObject({
    readByStudent: "N",
    lastCommentOnStudentInbox: "Diese Meldung wird wieder bearbeitet.",
  });
  await manager.call(root, "deleteTeacherResponse", first);
  expect(await read()).toEqual([report, "R |Which door?", "R Gelöst|", again]);

  // As from before reporters read responses.
  await service.db
    .update(concernResponse)
    .set({ deletedAt: null, comment: "She is probably from the night shift.", commentShared: false })
    .where(eq(concernResponse.id, voxtrelHirarchyId));
  // The reporter still sees the action, but nothing after the bar, since this comment is not
  // shared.
  expect(await read()).toContain("R Untersuchung begonnen|");
  expect(await reply(manager, id, toJunk)).toBe(100);
  // Neither the junking nor its comment may show up in the reporter's history.
  expect((await read()).join()).not.toMatch(/junk/i);
});

test("responses keep a case, close it, are edited and deleted, and the log says who moved it and why", async () => {
  const id = await addConcern(service.db);
  // Decodes to "50% done: Müller", which shows that a percent sign and an umlaut survive.
  expect(await reply(manager, id, { replyComment: "50%25%20done%3A%20M%C3%BCller" })).toBe(100);
  // An unknown action is refused and leaves no response behind.
  expect(await reply(manager, id, { replyAction: "nothing of the kind" })).toBe(204);
  const [first] = await responses(id);
  expect(first).toMatchObject({
    replyKey: "Investigation started",
    replyType: "Investigation started",
    replyComment: "50% done: Müller",
    teacherFullName: "Helen Brandt",
    replyUpdateOn: "",
    id: 0,
  });

  // The teamlead edits the manager's response and turns it into a closing one, which closes the
  // case as well.
  const edit = { voxtrelHirarchyId: first?.voxtrelHirachyId ?? 0, ...asker(teamlead), ...closing };
  const change = (more: object) =>
    teamlead.call(root, "updateTeacherResponse", { ...edit, replyComment: "All%20is%20well", ...more });
  expect((await change({ replyAction: "-1" })).responseCode).toBe(204);
  expect((await change({})).responseCode).toBe(100);
  // The author stays the same, and the editor is named beside her. The id is no row number: it is
  // 1 on the response that closed the case.
  expect(await responses(id)).toMatchObject([
    { replyComment: "All is well", replyUpdateBy: "Jonas Petrov", teacherFullName: "Helen Brandt", id: 1 },
  ]);
  // Closed now: only a reopened case can be changed.
  expect((await change({ status: "Pending" })).responseCode).toBe(409);
  expect(await moveBack(manager, [id], "Pending")).toBe(100);
  expect(await reply(manager, id, closing)).toBe(100);
  // Only the later response, which closed the case this time, has 1. The first one went back to 0
  // when the case was reopened.
  expect((await responses(id)).map((row) => row.id)).toEqual([0, 1]);

  expect(await moveBack(manager, [id], "Pending")).toBe(100);
  const removal = {
    voxtrelHirarchyId: edit.voxtrelHirarchyId,
    ...asker(manager),
    status: "Pending",
  } as const;
  expect((await manager.call(root, "deleteTeacherResponse", removal)).responseCode).toBe(100);
  // The case is open again, so the answer is 404 for the deleted response and not 409 for a closed
  // case.
  expect((await change({ status: "Pending" })).responseCode).toBe(404);
  expect(await responses(id)).toMatchObject([{ replyKey: "closeConversation2", id: 0 }]);
  // Five moves in the order they happened. The refused calls and the deletion leave none.
  expect((await movesOf(id)).map((move) => [move.byId, move.to, move.reason])).toEqual([
    [manager.userId, "Pending", "Investigation started"],
    [teamlead.userId, "Closed", "closeConversation2"],
    [manager.userId, "Pending", "reopened"],
    [manager.userId, "Closed", "closeConversation2"],
    [manager.userId, "Pending", "reopened"],
  ]);
});

test("a case takes twenty responses", async () => {
  const id = await addConcern(service.db);
  for (let i = 0; i < 20; i++) expect(await reply(manager, id, {})).toBe(100);
  // The twenty-first is refused even though it would close the case, which therefore stays
  // Pending.
  expect(await reply(manager, id, closing)).toBe(409);
  expect(await statusOf(id)).toEqual(["Pending"]);
});

describe("many concerns move in one step", () => {
  test("to Junk and back", async () => {
    const ids = [await addConcern(service.db), await addConcern(service.db, { status: "Pending" })];
    expect(await reply(manager, ids, toJunk)).toBe(100);
    // A second click, or a colleague who was quicker.
    expect(await reply(teamlead, ids, { ...toJunk, replyAction: "closeConversation3" })).toBe(100);
    expect(await statusOf(...ids)).toEqual(["Junk", "Junk"]);
    // There is one move although both calls answered 100: junking again succeeds without a new
    // entry, and the manager remains the one who did it.
    expect(await movesOf(ids[1] ?? 0)).toMatchObject([
      { from: "Pending", to: "Junk", byId: manager.userId, comment: "This is junk." },
    ]);
    expect(await moveBack(manager, ids, "New")).toBe(100);
    // The case that was Pending before also becomes New: the requested status counts, not the
    // earlier one.
    expect(await statusOf(...ids)).toEqual(["New", "New"]);
  });

  test.each([
    ["another organisation's", { by: "reporter.k" }],
    ["another site's", { projectId: 22 }],
  ] as const)("none where one is %s", async (_case, other) => {
    const ids = [await addConcern(service.db), await addConcern(service.db, other)];
    const before = await statusOf(...ids);
    expect(await reply(teamlead, ids, toJunk)).toBe(404);
    // An id that does not exist gets the same answer as somebody else's concern.
    expect(await reply(teamlead, [ids[0] ?? 0, 999_999], toJunk)).toBe(404);
    expect(await statusOf(...ids)).toEqual(before);
    // The first concern could have moved on its own, but one bad id stops the whole list.
    expect(await movesOf(ids[0] ?? 0)).toEqual([]);
  });
});

test("of two managers who decide at once, one decides and the other one is told", async () => {
  // Timing decides who wins, so a single round would prove little.
  for (let round = 0; round < 5; round++) {
    const id = await addConcern(service.db);
    const codes = await Promise.all([reply(manager, id, closing), reply(teamlead, id, toJunk)]);
    expect(codes.toSorted()).toEqual([100, 409]);
    // The first code belongs to the manager's closing: 100 there means Closed, otherwise the
    // teamlead's junking won.
    expect(await statusOf(id)).toEqual([codes[0] === 100 ? "Closed" : "Junk"]);
    expect(await movesOf(id)).toHaveLength(1);
    // Closing is stored as a response, junking is not.
    expect(await responses(id)).toHaveLength(codes[0] === 100 ? 1 : 0);
  }
});

test("nobody else changes or reads a case, whatever ids are sent", async () => {
  const { db } = service;
  const id = await addConcern(db, { status: "Pending" });
  await reply(manager, id, { replyComment: "Kept" });
  const [response] = await responses(id);
  const before = await db.select().from(concern).where(eq(concern.id, id));
  // The two reporters are refused with 403. For manager.k the case does not seem to exist, hence
  // 404.
  for (const [login, code] of [
    ["reporter", 403],
    ["reporter2", 403],
    ["manager.k", 404],
  ] as const) {
    const who = await service.as(login);
    // The manager's own claims: only the session is somebody else's.
    const claims = asker(manager);
    const one = { workListId: id, ...claims };
    const row = { voxtrelHirarchyId: response?.voxtrelHirachyId ?? 0, ...claims, status: "Pending" } as const;
    const range = { fromPageNumber: 1, toPageNumber: 20 };
    const texts = { replyAction: "Investigation started", replyComment: "x" };
    // Eight calls, one after another. In the third, texts comes after closing and overrides its
    // action, so the status Closed goes out with "Investigation started".
    const answers = [
      await who.call(root, "saveTeacherReplyOnVoxtrel", { ...one, workListId: `${id}`, ...toJunk }),
      await who.call(root, "saveTeacherReplyOnVoxtrel", { ...one, workListId: `${id}`, ...question }),
      await who.call(root, "saveTeacherReplyOnVoxtrel", {
        ...one,
        workListId: `${id}`,
        ...closing,
        ...texts,
      }),
      await who.call(root, "updateVoxtrelStatus", { ...one, workListId: `${id}`, status: "New" }),
      await who.call(root, "getMessageDeleteStatus", one),
      await who.call(root, "loadTeacherResponses", { ...one, ...range, status: "Pending" }),
      await who.call(root, "updateTeacherResponse", { ...row, ...texts }),
      await who.call(root, "deleteTeacherResponse", row),
    ];
    // A refusal has these three keys and no others, so it carries nothing of the case.
    for (const answer of answers)
      expect(Object.keys(answer)).toEqual(["responseCode", "responseMessage", "messageKey"]);
    expect(answers.map((answer) => answer.responseCode)).toEqual(answers.map(() => code));
  }
  expect(await db.select().from(concern).where(eq(concern.id, id))).toEqual(before);
  expect(await db.select().from(concernEntry).where(eq(concernEntry.concernId, id))).toEqual([]);
  const kept = await db.select().from(concernResponse).where(eq(concernResponse.concernId, id));
  // Still exactly one response: none was added, edited or deleted.
  expect(kept).toMatchObject([{ comment: "Kept", deletedAt: null, updatedAt: null }]);
});

test("the lists for choosing come in the page's language, and only the own organisation's", async () => {
  const german = { ...asker(manager), languageId: 7 };
  const { teacherResponseActions } = await manager.call(root, "loadTeacherResponseActions", german);
  // The name stays the key that requests send back; only aliaseName is translated.
  expect(teacherResponseActions?.at(0)).toEqual({
    name: "Talked to the reporter",
    aliaseName: "Mit der meldenden Person gesprochen",
    isClosed: "N",
  });
  expect(teacherResponseActions?.filter((action) => action.isClosed === "Y").map((a) => a.name)).toEqual([
    "closeConversation2",
    "closeConversation3",
  ]);
  const { categoryList } = await manager.call("restVoxtrelWsUrl", "loadSearchCategoriesList", german);
  expect(categoryList?.map((entry) => entry.name)).toContain("Arbeitsschutz");
  // The claimed client is 12 and no project is named, yet the answer holds the manager's own
  // sites, 21 and 22.
  const all = { userId: -1, clientId: 12, projectId: -1 };
  const { projects } = await manager.call("restAdminWsUrl", "loadUserProjects", all);
  expect(projects?.map((project) => project.projectId).toSorted()).toEqual([21, 22]);
  expect(projects?.[0]?.voxtrelCount).toBeGreaterThan(0);
});
