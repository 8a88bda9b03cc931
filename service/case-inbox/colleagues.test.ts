/*
 * Plays a reporter, a manager and a team lead who act on the same concern through the service's
 * requests, and checks what each of them sees, is refused or is told afterwards. The helpers act
 * on the concern in `id`, which is new for each test and which some tests point at another one.
 * The service and its database are shared by all tests, so concerns and outbox rows of earlier
 * tests are still there: counts are compared with a count taken before, or waiting pushes are
 * taken first. Where a request would change what is being checked, the tables are read directly.
 */
import { and, eq, isNull } from "drizzle-orm";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { maxResponses } from "../../contract/response-limit";
import type { Request } from "../../contract/subjects";
import { concern } from "../tables/concerns";
import { reportAction } from "../tables/lookup-lists";
import { outbox } from "../tables/outbox";
import { accountProject } from "../tables/people";
import { addConcern } from "../testing/concerns";
import { type Person, startTestService, type TestService } from "../testing/service";

const root = "restVoxtrelWorkListWsUrl";

let service: TestService;
let mara: Person;
let manager: Person;
let teamlead: Person;
/**
 * The concern that the helpers read at the moment they are called. Assigning another one redirects
 * them all.
 */
let id: number;
beforeAll(async () => {
  service = await startTestService();
  [mara, manager, teamlead] = [
    await service.as("reporter"),
    await service.as("manager"),
    await service.as("teamlead"),
  ];
});
afterAll(() => service.close());
beforeEach(async () => {
  id = await addConcern(service.db);
});

const asker = (who: Person) => ({ projectId: "21", userId: who.userId, clientId: 11, languageId: 1 });

/**
 * Loading the details also marks the concern as read for `who`, so opening is a step of a test and
 * not just a look. `said` leaves out the first entry and joins type and comment: "Investigation
 * started" and "We look into it." become "Investigation started: We look into it.", and an empty
 * part is dropped. `escalatable` is undefined where no entry can be escalated.
 */
const open = async (who: Person) => {
  const answer = await who.call(root, "loadVoxtrelDetailsByVoxtrelId", {
    ...asker(who),
    translateLanguage: "en",
    voxtrelId: id,
  });
  const entries = answer.teacherDetailedEnquiry ?? [];
  return {
    ...answer,
    entries,
    said: entries.slice(1).map((entry) => [entry.replyType, entry.replyComment].filter(Boolean).join(": ")),
    escalatable: entries.find((entry) => entry.eStatus === "TRUE")?.poiCommentId,
  };
};
/**
 * Opens the concern to learn its version, so `who` has read everything up to that version.
 */
const versionFor = async (who: Person) => String((await open(who)).version);

type Reply = Request<typeof root, "saveTeacherReplyOnVoxtrel">;
/**
 * By default a Pending response without a comment and without `shownVersions`. `more` overrides
 * any field, so the same request also asks questions, closes, sets aside, or takes a list of ids
 * in `workListId`.
 */
const reply = (who: Person, more: Partial<Reply> = {}, headers?: Record<string, string>) =>
  who.call(
    root,
    "saveTeacherReplyOnVoxtrel",
    {
      workListId: String(id),
      ...asker(who),
      status: "Pending",
      replyAction: "Investigation started",
      replyComment: "",
      ...more,
    },
    headers,
  );
const junk = { status: "Junk", replyAction: "fwdHeadmaster", replyComment: "Spam" } as const;
/**
 * Opens first, because Junk is refused while the concern holds something that `who` has not read.
 */
const junkOpened = async (who: Person) => reply(who, { ...junk, shownVersions: await versionFor(who) });
const closing = { status: "Closed", replyAction: "closeConversation2" } as const;
/**
 * The comment travels percent-encoded: the reporter's list shows it as "Where?".
 */
const question = { status: "New", replyAction: "TeacherRequest", replyComment: "Where%3F" } as const;

const responses = async (who = manager) => {
  const request = { workListId: id, ...asker(who), status: "Pending" } as const;
  const answer = await who.call(root, "loadTeacherResponses", {
    ...request,
    fromPageNumber: 1,
    toPageNumber: 20,
  });
  return answer.students ?? [];
};
/**
 * The last response in the manager's list, whoever is going to change it, or 0 where there is
 * none. It is looked up at each call, so after a deletion it falls on the response before.
 */
const recorded = async () => (await responses()).at(-1)?.voxtrelHirachyId ?? 0;
const edit = async (
  who: Person,
  replyComment: string,
  more: { status?: "Pending" | "Closed"; shownVersions?: string } = {},
  headers?: Record<string, string>,
) =>
  who.call(
    root,
    "updateTeacherResponse",
    {
      voxtrelHirarchyId: await recorded(),
      ...asker(who),
      status: "Pending",
      replyAction: "Investigation started",
      replyComment,
      ...more,
    },
    headers,
  );
const remove = async (who: Person, shownVersions?: string) =>
  who.call(root, "deleteTeacherResponse", {
    voxtrelHirarchyId: await recorded(),
    ...asker(who),
    status: "Pending",
    shownVersions,
  });
const moveBack = (who: Person, status: "New" | "Pending", shownVersions?: string) =>
  who.call(root, "updateVoxtrelStatus", { workListId: String(id), ...asker(who), status, shownVersions });

/**
 * Opens the concern as the reporter's page would and escalates the entry offered there. Where none
 * is offered it sends 0 and leaves the refusal to the service, so a test can expect the code 409.
 */
const escalate = async () => {
  const body = { escalateStatus: "Y", ...asker(mara), poiCommentId: (await open(mara)).escalatable ?? 0 };
  return (await mara.call(root, "escalateIncidentReport", { ...body, voxtrelId: id } as never)).responseCode;
};
const answer = (text: string) =>
  mara.call(root, "saveStudentReplyOnVoxtrel", {
    workListId: id,
    ...asker(mara),
    status: "New",
    replyAction: "TeacherRequest",
    replyComment: text,
    poiId: "101",
    imageData: "",
    imageFileName: "",
  });
/**
 * Reads the table, because opening the concern as its reporter would clear the very mark that is
 * asked for.
 */
const isUnread = async () => {
  const [row] = await service.db.select().from(concern).where(eq(concern.id, id));
  return !row?.readByReporter;
};
/**
 * Taking the messages uses them up: a second call returns only what has come since. Tests also
 * call it just to get rid of what is waiting.
 */
const pushes = async () => (await mara.call("restConfigurationWsUrl", "takePushMessages", {})).messages;
/** The reporter's list. */
const inbox = async () => {
  const answer = await mara.call(root, "loadStudentVoxtrelWorklist", { ...asker(mara), searchText: "-1" });
  return answer.studentVoxtrelWorklist ?? [];
};
/** What stands there. */
const latest = async () => (await inbox()).find((row) => row.voxtrelId === id)?.lastCommentOnStudentInbox;

describe("no decision is taken over something that its page did not show", () => {
  test.each<[string, () => Promise<unknown>]>([
    ["a reporter's answer", () => answer("12 degrees")],
    ["an escalation", escalate],
    ["a colleague's question", () => reply(teamlead, question)],
    ["a colleague's response", () => reply(teamlead)],
    ["a colleague's correction", () => edit(teamlead, "Do NOT use the stairs")],
    ["a deletion", () => remove(teamlead)],
  ])("%s", async (_news, happens) => {
    // Gives each kind of news something to act on: the reporter's answer needs a question, and a
    // correction or deletion needs a response.
    await reply(manager, question);
    await reply(manager, { replyComment: "Please use the stairs" });
    const shownVersions = await versionFor(manager);
    await happens();
    // This opens the concern again, so the manager has now read the news. The decisions below are
    // still refused, because they carry the version from before it.
    const current = await versionFor(manager);
    for (const decision of [
      () => reply(manager, { ...closing, shownVersions }),
      () => reply(manager, { ...junk, shownVersions }),
      () => reply(manager, { ...question, shownVersions }),
      () => edit(manager, "Please use the stairs", { status: "Closed", shownVersions }),
      () => remove(manager, shownVersions),
    ]) {
      const refused = await decision();
      // A deletion leaves `recorded` with no response to find, so the edit and the removal send 0
      // and are answered with 404. A decision on an outdated version gets 409.
      expect([404, 409]).toContain(refused.responseCode);
    }
    // The refused decisions have written nothing, or the version would have moved on.
    expect(await versionFor(manager)).toBe(current);
    // The same decision passes with the current version. The closing then outdates that version in
    // turn, so moving back with it is refused.
    expect((await reply(manager, { ...closing, shownVersions: current })).responseCode).toBe(100);
    expect((await moveBack(manager, "Pending", current)).responseCode).toBe(409);
  });

  test("an open page learns of each, and reading is no news", async () => {
    // This request returns the version alone. It must stay equal after both sides have opened the
    // concern, and grow with the response.
    const { version = 0 } = await mara.call(root, "loadVoxtrelVersion", { voxtrelId: id });
    await open(mara);
    await open(manager);
    expect((await mara.call(root, "loadVoxtrelVersion", { voxtrelId: id })).version).toBe(version);
    await reply(manager);
    expect((await mara.call(root, "loadVoxtrelVersion", { voxtrelId: id })).version).toBeGreaterThan(version);
  });

  test("nor a question asked about a report that has gone to Junk meanwhile", async () => {
    await junkOpened(teamlead);
    // The manager's version is up to date here, so the refusal comes from the status: a question
    // can be asked only while the concern is being worked on.
    const late = { ...question, status: "Junk", shownVersions: await versionFor(manager) } as const;
    expect((await reply(manager, late)).responseCode).toBe(409);
  });

  test("a retry after a lost answer is no decision on something older", async () => {
    await reply(manager, { replyComment: "First" });
    const shownVersions = await versionFor(manager);
    // Sends the same request two times in a row, as a client does that never received the first
    // answer.
    const twice = async (send: () => Promise<{ responseCode: number }>) => [
      (await send()).responseCode,
      (await send()).responseCode,
    ];
    const again = { "idempotency-key": "an edit" };
    // The first edit outdates `shownVersions`, so the second would be refused on its version. The
    // shared idempotency key has it answered like the first.
    expect(await twice(() => edit(manager, "Second", { shownVersions }, again))).toEqual([100, 100]);
    const later = await versionFor(manager);
    // `later` is read once outside the function, so that both requests carry the same version.
    const junked = () => reply(manager, { ...junk, shownVersions: later }, { "idempotency-key": "junk" });
    expect(await twice(junked)).toEqual([100, 100]);
  });
});

describe("each responder has read a concern or not", () => {
  /** The marks of a row, as somebody's list shows them. */
  const marks = async (who: Person, status: "New" | "Pending" = "New") => {
    const list = { ...asker(who), status, fromPageNumber: 1, toPageNumber: 100 } as const;
    const { students = [] } = await who.call(root, "loadTeacherWorkList", list);
    const row = students.find(({ voxtrelId }) => voxtrelId === id);
    // `noMessage` is looked at first, so "none" wins over the read mark. The result is undefined
    // where the concern is not in the list of that status.
    return row && (row.noMessage === "N" ? "none" : row.readByTeacher === "N" ? "unread" : "read");
  };
  const junkFromList = async (who: Person, ids: number[]) => {
    // No `shownVersions` is sent from a list, so here the read marks decide. `stays` names those
    // that were not moved, each with its reason.
    const { responseCode, stays = [] } = await reply(who, { ...junk, workListId: ids.join() });
    return { responseCode, stays: stays.map(({ voxtrelId, messageKey }) => [voxtrelId, messageKey]) };
  };
  const undo = async (who: Person, ids: number[]) => {
    const request = { workListId: ids.join(), ...asker(who), status: "New" } as const;
    const { responseCode, stays = [] } = await who.call(root, "updateVoxtrelStatus", request);
    return { responseCode, stays: stays.map(({ voxtrelId, messageKey }) => [voxtrelId, messageKey]) };
  };
  const others = () => Promise.all([addConcern(service.db), addConcern(service.db)]);

  test.each<[string, () => Promise<unknown>]>([
    ["a reporter's answer", () => answer("12 degrees")],
    ["an escalation", escalate],
    ["a colleague's question", () => reply(teamlead, question)],
  ])("%s is unread until she opens it herself", async (_news, happens) => {
    await reply(manager, question);
    expect(await marks(manager)).toBe("read");
    await happens();
    // A colleague's reading must not clear the manager's own mark.
    await open(teamlead);
    expect(await marks(manager)).toBe("unread");
    const [one, other] = await others();
    const rest = [[id, "refusal_newEntry"]];
    // The unread one stands between two others, to show that it stays behind alone: the two are
    // moved and the request succeeds. Sent by itself in the next line, it leaves nothing to move
    // and gives 409.
    expect(await junkFromList(manager, [one, id, other])).toEqual({ responseCode: 100, stays: rest });
    expect(await junkFromList(manager, [id])).toEqual({ responseCode: 409, stays: rest });
    await open(manager);
    expect(await marks(manager)).toBe("read");
    expect(await junkFromList(manager, [id])).toEqual({ responseCode: 100, stays: [] });
  });

  test("a case that a colleague works on is unread for her only once it is escalated, until she opens it", async () => {
    await open(teamlead);
    await reply(teamlead);
    // The team lead's response alone does not make the case unread for the manager; the escalation
    // below does.
    expect(await marks(manager, "Pending")).toBe("read");
    await escalate();
    await open(teamlead);
    expect(await marks(manager, "Pending")).toBe("unread");
    await open(manager);
    expect(await marks(manager, "Pending")).not.toBe("unread");
  });

  test("a change of status is no news, and nothing has to be read to come back from Junk", async () => {
    const ids = [id, ...(await others())];
    expect(await junkFromList(teamlead, ids)).toEqual({ responseCode: 100, stays: [] });
    expect(await undo(teamlead, ids)).toEqual({ responseCode: 100, stays: [] });
    expect(await marks(manager)).toBe("none");
    // The manager has opened none of the three. That they were set aside and taken back by a
    // colleague does not count as something unread, so all of them can go to Junk from her list.
    expect(await junkFromList(manager, ids)).toEqual({ responseCode: 100, stays: [] });
    // A colleague has taken one up meanwhile.
    await moveBack(teamlead, "New");
    // Of the manager's three in Junk, this one is now closed. Her undo leaves it as it is and
    // brings back the other two.
    await reply(teamlead, closing);
    expect(await undo(manager, ids)).toEqual({ responseCode: 100, stays: [[id, "refusal_moved"]] });
  });

  test("an escalated one among others stays for its team lead", async () => {
    await escalate();
    // Without this the refusal could also come from the unread escalation. Once it is read, only
    // the rule for escalated concerns is left to hold it back.
    await open(teamlead);
    const rest = [[id, "refusal_escalatedJunk"]];
    expect(await junkFromList(teamlead, [id, ...(await others())])).toEqual({
      responseCode: 100,
      stays: rest,
    });
  });
});

describe("whoever is accused cannot bury the report", () => {
  test("its reporter sees that it was set aside, and asks once for each message", async () => {
    // She keeps no trace of it on her phone.
    await mara.call(root, "deleteIncidentReport", { voxtrelId: id, messageStatus: "N" });
    const toMara = and(eq(outbox.channel, "push"), eq(outbox.recipient, String(mara.userId)));
    // Earlier tests have queued pushes for the same reporter, so only the difference counts:
    // setting the concern aside adds exactly one.
    const before = await service.db.$count(outbox, toMara);
    await junkOpened(teamlead);
    expect(await isUnread()).toBe(true);
    expect(await service.db.$count(outbox, toMara)).toBe(before + 1);
    expect(await latest()).toBe("This report was set aside, and nobody is working on it.");
    // The reporter reads only the fixed sentence. The comment "Spam" appears further down, in what
    // the manager sees.
    expect((await open(mara)).said).toEqual(["This report was set aside, and nobody is working on it."]);
    expect(await escalate()).toBe(100);
    const mails = await service.db.select().from(outbox).where(eq(outbox.channel, "email"));
    expect(mails.at(-1)?.body).toContain("It had been marked as Junk.");
    expect(await open(manager)).toMatchObject({
      wlStatus: "New",
      said: ["This report was set aside, and nobody is working on it. Spam", "A higher level was asked for."],
      entries: [{}, { responderName: "Jonas Petrov" }, { userName: "Anonymous" }],
    });

    // After the escalation the team lead can no longer set it aside, but the manager can. The
    // reporter has then used her one way out of Junk, and a further escalation is refused.
    expect((await junkOpened(teamlead)).messageKey).toBe("refusal_escalatedJunk");
    expect((await junkOpened(manager)).responseCode).toBe(100);
    expect(await escalate()).toBe(409);
  });

  test("also where the accused is asked, and after it was escalated before", async () => {
    // This escalation comes before any Junk, so the one out of Junk is still open to the reporter
    // afterwards.
    expect(await escalate()).toBe(100);
    expect((await junkOpened(manager)).responseCode).toBe(100);
    expect(await escalate()).toBe(100);
    // It was the manager's own Junk that was escalated, so she cannot set the concern aside again.
    // Closing it with a response stays possible, and that can be escalated too.
    expect((await junkOpened(manager)).messageKey).toBe("refusal_escalatedJunk");
    expect((await reply(manager, closing)).responseCode).toBe(100);
    expect(await escalate()).toBe(100);
  });

  test("a mistake that is taken back leaves no trace", async () => {
    await reply(manager, { replyComment: "We look into it." });
    await open(mara);
    // Takes the push about the response, so that the empty list further down speaks for the Junk
    // alone.
    expect(await pushes()).toContain("You have a new message.");
    const place = async () =>
      (await service.db.select().from(concern).where(eq(concern.id, id)))[0]?.lastEntryAt;
    const before = (await place()) ?? new Date(0);
    await junkOpened(manager);
    await moveBack(manager, "New");
    // Setting aside and taking back must not move the concern forward in time: its last entry is
    // no later than before.
    expect((await place())?.getTime()).toBeLessThanOrEqual(before.getTime());
    expect([await isUnread(), await pushes()]).toEqual([false, []]);
    expect((await open(mara)).said).toEqual(["Investigation started: We look into it."]);
    expect(await responses()).toHaveLength(1);
  });

  // In the embedded database, every request waits for an open transaction.
  test.skipIf(!process.env.TEST_DATABASE_URL)(
    "a mistake is taken back while the reporter's page takes the push",
    () =>
      service.db.transaction(async (page) => {
        await junkOpened(manager);
        // Locks the reporter's outbox rows until this transaction ends, as her page does while it
        // takes the push.
        await page
          .select()
          .from(outbox)
          .where(eq(outbox.recipient, String(mara.userId)))
          .for("update");
        // This runs outside the transaction that holds the locks. If it waited for the locked
        // rows, neither could finish, because the transaction ends only after this call has
        // returned.
        expect((await moveBack(manager, "New")).responseCode).toBe(100);
      }),
  );

  test("a higher level's answer to an escalation stands", async () => {
    await escalate();
    await reply(manager, { replyComment: "I'll look myself." });
    const mayChange = async (who: Person) => (await responses(who)).map((response) => response.mayChange);
    expect([await mayChange(manager), await mayChange(teamlead)]).toEqual([[true], [false]]);
    expect((await edit(teamlead, "No action needed")).messageKey).toBe("refusal_higherLevel");
    expect((await remove(teamlead)).messageKey).toBe("refusal_higherLevel");
    expect((await edit(manager, "I was there.")).responseCode).toBe(100);
    // Also after its reporter has asked again.
    await reply(teamlead, closing);
    await escalate();
    // The list now ends with the team lead's closing response, which `recorded` would pick. The
    // manager's answer is the first one, so its id is taken from there.
    const { voxtrelHirachyId = 0 } = (await responses())[0] ?? {};
    const removal = { voxtrelHirarchyId: voxtrelHirachyId, ...asker(teamlead), status: "Pending" } as const;
    expect((await teamlead.call(root, "deleteTeacherResponse", removal)).messageKey).toBe(
      "refusal_higherLevel",
    );
  });

  test("nor change the answer that its reporter has escalated", async () => {
    await reply(teamlead, { ...closing, replyComment: "Keep quiet about it." });
    await escalate();
    expect((await edit(teamlead, "Thank you for telling us.")).messageKey).toBe("refusal_higherLevel");
    expect((await remove(teamlead)).messageKey).toBe("refusal_higherLevel");
    expect(await responses()).toMatchObject([{ replyComment: "Keep quiet about it." }]);
    // A response that the team lead gives after the escalation is his own to correct; only the one
    // that was escalated is fixed.
    await reply(teamlead, { replyComment: "Please cal me." });
    expect((await edit(teamlead, "Please call me.")).responseCode).toBe(100);
  });

  test("nor close it for good: its reporter can ask until the higher level has settled it", async () => {
    // Several rounds, because the reporter's right to ask must not be used up by closings of the
    // team lead. Only the manager's closing ends it.
    for (let i = 0; i < 3; i++) {
      expect((await reply(teamlead, closing)).responseCode).toBe(100);
      expect(await escalate()).toBe(100);
    }
    expect((await reply(manager, closing)).responseCode).toBe(100);
    expect(await escalate()).toBe(409);
  });

  test("nor fill it up and set it aside", async () => {
    // With `maxResponses` recorded, the limit also hits the manager's response below. The
    // escalation is no response and still passes, and deleting one response makes room for hers.
    for (let i = 0; i < maxResponses; i++) await reply(teamlead);
    await junkOpened(teamlead);
    expect(await escalate()).toBe(100);
    expect((await reply(manager)).responseCode).toBe(409);
    expect((await remove(manager)).responseCode).toBe(100);
    expect((await reply(manager, { replyComment: "I'll look myself." })).responseCode).toBe(100);
  });
});

describe("whoever has learned that a report is settled", () => {
  const again = "This report is being worked on again.";
  const close = () => reply(manager, { ...closing, replyComment: "It is repaired." });
  const setAside = () => junkOpened(manager);

  // Each row names how the concern is settled, how the reporter learns of it, and the status it is
  // moved back to. In the first row she has read nothing, and in the last she has only taken the
  // push.
  test.each([
    ["by a response that waits to be read", close, async () => {}, "Pending"],
    ["by a response that was read", close, () => open(mara), "Pending"],
    ["from the conversation", setAside, () => open(mara), "New"],
    ["from the list, where the page has taken the push", setAside, pushes, "New"],
  ] as const)("%s, learns that it is taken up again", async (_how, settle, learn, status) => {
    // Removes pushes left by earlier tests, since the whole list is compared below.
    await pushes();
    await settle();
    await learn();
    expect((await moveBack(manager, status)).responseCode).toBe(100);
    expect([await isUnread(), await latest(), await pushes()]).toEqual([
      true,
      again,
      ["You have a new message."],
    ]);
    // A second click, or a colleague's.
    await moveBack(teamlead, status);
    // Goes through Junk and back once more. The conversation must still hold one notice of the new
    // start, and no longer the sentence about setting aside.
    if (settle === setAside) {
      await setAside();
      await open(mara);
      await moveBack(manager, status);
      await pushes();
    }
    const told = status === "Pending" ? ["Resolved: It is repaired.", again] : [again];
    // The second move back has changed nothing, so it has left no further notice and no push.
    expect([(await open(mara)).said, await pushes()]).toEqual([told, []]);

    // It stays news until it is read, whatever else is taken back, and the end of the next answer follows it.
    await close();
    // The new closing adds its response and its end after the notice, so the conversation reads in
    // the order in which things happened.
    expect((await open(mara)).said).toEqual([...told, "Resolved: It is repaired.", "This report is closed."]);
  });

  test("still reads it where the response is corrected or deleted that had closed it", async () => {
    await close();
    await open(mara);
    await moveBack(manager, "Pending");
    // The response that closed the concern is changed after the notice was written. Neither the
    // correction nor the deletion may take the notice's place in the reporter's list, and it still
    // counts as unread.
    await edit(manager, "It was repaired.");
    expect(await latest()).toBe(again);
    await remove(manager);
    expect([await isUnread(), await latest()]).toEqual([true, again]);
  });
});

describe("after the reporter's answer, the own list shows", () => {
  const asLookedInto = "Investigation started: We look into it.";
  // Sends the recorded action and comment again, so closing is the only thing that changes.
  const closeUnchanged = () => edit(manager, "We look into it.", { status: "Closed" });

  test.each<[string, () => Promise<unknown>, string]>([
    [
      "what was done, where a recorded response closes it",
      closeUnchanged,
      `This report is closed. ${asLookedInto}`,
    ],
    [
      "the action, where it is closed without a comment",
      () => reply(manager, closing),
      "This report is closed. Resolved",
    ],
    [
      "a corrected response",
      () => edit(manager, "It is repaired."),
      "Investigation started: It is repaired.",
    ],
    [
      "the next question, where the closing was escalated",
      async () => {
        await closeUnchanged();
        await escalate();
        expect(await latest()).toBe("A higher level was asked for.");
        await reply(manager, question);
      },
      "Where?",
    ],
    [
      "the response that has closed it last",
      async () => {
        // The closing response is deleted after the concern was taken up again, so `recorded`
        // falls back on the first response, and that one closes the concern now.
        await reply(manager, closing);
        await moveBack(manager, "Pending");
        await remove(manager);
        await closeUnchanged();
      },
      `This report is closed. ${asLookedInto}`,
    ],
  ])("%s", async (_what, act, shown) => {
    // The response is older than the reporter's answer, so the list shows the answer first. Each
    // act then has to bring the right text forward, even where it reuses that older response.
    await reply(manager, { replyComment: "We look into it." });
    await reply(manager, question);
    await answer("Since Monday, I think.");
    expect(await latest()).toBe("Since Monday, I think.");
    await act();
    expect(await latest()).toBe(shown);
  });

  test("that it is closed, also where the response has the time of the closing, as in the demo", async () => {
    const texts = (await inbox()).map((row) => row.lastCommentOnStudentInbox);
    expect(texts).toContain("This report is closed. No action needed: We told Jonas. He was very pleased.");
  });
});

test("a response takes the push about it along when it is changed or deleted", async () => {
  await pushes();
  await reply(manager, question);
  await reply(manager, { replyComment: "Wrong window" });
  await edit(manager, "Wrong door");
  const waiting = and(eq(outbox.recipient, String(mara.userId)), isNull(outbox.sentAt));
  // The question has one push and the response another. The correction withdrew the response's
  // first push before adding its own, so two are waiting and not three. The deletion then leaves
  // the question's.
  expect(await service.db.$count(outbox, waiting)).toBe(2);
  await remove(manager);
  expect(await pushes()).toHaveLength(1);
});

test("nobody escalates over an answer that the page did not show", async () => {
  const { version: shownVersion, escalatable = -1 } = await open(mara);
  await reply(manager, { replyComment: "The locksmith comes today." });
  const body = { escalateStatus: "Y", ...asker(mara), poiCommentId: escalatable, voxtrelId: id } as const;
  const ask = (shown?: number) => mara.call(root, "escalateIncidentReport", { ...body, shownVersion: shown });
  // The version was taken before the response came, so the escalation is refused although the
  // entry it names could be escalated. Opening again gives a version with which the same request
  // passes.
  expect((await ask(shownVersion)).messageKey).toBe("refusal_newEntry");
  expect((await ask((await open(mara)).version)).responseCode).toBe(100);
  expect(await latest()).toBe("A higher level was asked for.");
});

test("an answer that somebody else edits names the editor", async () => {
  await reply(manager, { replyComment: "I'll look myself." });
  await edit(teamlead, "No action needed");
  // The author's name stays with the entry, and the editor is given beside it, to the reporter as
  // well as to the responders.
  expect((await open(mara)).entries.at(-1)).toMatchObject({
    userName: "Helen Brandt",
    replyUpdateBy: "Jonas Petrov",
  });
  expect(await responses()).toMatchObject([{ replyUpdateBy: "Jonas Petrov" }]);
});

test("a mark of unread messages stands only where there is something to read", async () => {
  await reply(manager, { replyComment: "Wrong window" });
  expect(await isUnread()).toBe(true);
  await remove(manager);
  expect(await isUnread()).toBe(false);

  await reply(manager, { replyComment: "It is repaired." });
  await open(mara);
  // The comment and action stay as they were, yet the closing alone makes the concern unread. What
  // she finds at the end is the sentence that it is closed.
  await edit(manager, "It is repaired.", { status: "Closed" });
  expect(await isUnread()).toBe(true);
  expect((await open(mara)).said.at(-1)).toBe("This report is closed.");
});

test("a reporter removes nothing that holds an unread question", async () => {
  const removal = { voxtrelId: id, messageStatus: "N" } as const;
  // This version is from before the question. It is used further down for a page that has not yet
  // shown what the service already counts as read.
  const { version: shownVersion = 0 } = await open(mara);
  await reply(manager, question);
  expect((await mara.call(root, "deleteIncidentReport", removal)).messageKey).toBe("refusal_newEntry");
  await open(mara);
  // Nor while it is on its way to her page.
  expect((await mara.call(root, "deleteIncidentReport", { ...removal, shownVersion })).messageKey).toBe(
    "refusal_newEntry",
  );
  // Without a version the read mark decides, and the question has been read by now.
  expect((await mara.call(root, "deleteIncidentReport", removal)).responseCode).toBe(100);
});

test("both sides read one order, also of what waited for others", async () => {
  await reply(manager, question);
  // The four requests are sent at once, so their order is not known beforehand. The test only asks
  // that both sides are shown the same one.
  await Promise.all([answer("a"), reply(teamlead, question), answer("b"), reply(manager, question)]);
  const order = async (who: Person) => (await open(who)).entries.map((entry) => entry.id);
  expect(await order(manager)).toEqual(await order(mara));
});

test("an action that is gone is told as such", async () => {
  const gone = { active: false };
  await service.db.update(reportAction).set(gone).where(eq(reportAction.name, "Investigation started"));
  expect((await reply(manager)).messageKey).toBe("refusal_actionGone");
  // Puts the action back, because `reply` uses it by default in the tests that follow.
  await service.db
    .update(reportAction)
    .set({ active: true })
    .where(eq(reportAction.name, "Investigation started"));
});

describe("working through a list while a colleague works there too", () => {
  // A page holds two rows. `place` and `side` ask for the rows behind or before a given row
  // instead of counting from the start of the list.
  const page = async (more: object) => {
    const answer = await manager.call(root, "loadTeacherWorkList", {
      ...asker(manager),
      projectId: -1,
      fromPageNumber: 1,
      toPageNumber: 2,
      status: "New",
      ...more,
    });
    const { students: rows = [], firstPosition = 0 } = answer;
    return { rows, firstPosition, ids: rows.map((row) => row.voxtrelId) };
  };

  test("nothing is left out and nothing comes twice", async () => {
    const ids = [id];
    // The list shows the newest first, so each new concern goes to the front of `ids`.
    for (let i = 0; i < 6; i++) ids.unshift(await addConcern(service.db));
    const { rows } = await page({});
    expect(rows.map((row) => row.voxtrelId)).toEqual(ids.slice(0, 2));
    const { place = "" } = rows[1] ?? {};
    // A colleague answers both, and something new is reported.
    for (const done of ids.slice(0, 2)) await reply(teamlead, { workListId: String(done) });
    const newest = await addConcern(service.db);
    // The first two have left New, and counting from the start would now skip rows. Going by
    // `place`, the page goes on with the third and fourth. Only the newest concern is still ahead
    // of them, so the first row stands at position 2.
    expect(await page({ place, side: "behind" })).toMatchObject({ ids: ids.slice(2, 4), firstPosition: 2 });
    expect((await page({ place, side: "before" })).ids).toEqual([newest]);
    const search = await manager.call(root, "getWorklistSearch", {
      ...asker(manager),
      projectId: -1,
      simpleSearchTerm: "locked",
      voxtrelStatus: "New",
      fromPageNumber: 1,
      toPageNumber: 2,
      place,
      side: "behind",
    });
    expect(search.searchedComments?.map((row) => row.voxtrelId)).toEqual(ids.slice(2, 4));

    // The reporter of the last one shown has written again: it has moved up, and what was behind it has not.
    const [third] = (await page({ place, side: "behind" })).rows;
    id = third?.voxtrelId ?? 0;
    await reply(manager, question);
    // Puts the reporter's last act two minutes ahead, which moves the row up the list. Its `place`
    // was taken before that and must still lead to the row that was behind it.
    await service.db
      .update(concern)
      .set({ reporterActedAt: new Date(Date.now() + 120_000) })
      .where(eq(concern.id, id));
    expect((await page({ place: third?.place, side: "behind" })).ids).toContain(ids[3]);
  });
});

test("a manager keeps what was escalated to her from a company of her team leads", async () => {
  const lists = async () => {
    const own = { ...asker(manager), fromPageNumber: 1, toPageNumber: 100 };
    const list = await manager.call(root, "loadTeacherWorkList", { ...own, status: "Closed" });
    const found = await manager.call(root, "getWorklistSearch", {
      ...own,
      projectId: -1,
      simpleSearchTerm: `#${id}`,
    });
    return {
      listed: list.students?.some((row) => row.voxtrelId === id),
      counted: list.closedCount,
      found: found.searchedComments?.length,
    };
  };
  // Leaves the manager with project 22 only, while the concern belongs to 21, so she can see it
  // only through an escalation.
  await service.db.delete(accountProject).where(eq(accountProject.accountId, manager.userId));
  await service.db.insert(accountProject).values({ accountId: manager.userId, projectId: 22 });
  await reply(teamlead, closing);
  // Earlier tests have closed concerns too, so the count is kept here and expected to grow by one.
  const before = await lists();
  expect(before).toMatchObject({ listed: false, found: 0 });
  await escalate();
  await reply(manager, closing);
  expect(await lists()).toEqual({ listed: true, counted: (before.counted ?? 0) + 1, found: 1 });
  const own = { userId: manager.userId, clientId: 11, projectId: -1 };
  const { projects } = await manager.call("restAdminWsUrl", "loadUserProjects", own);
  // Project 21 is still offered to her, but marked as there for escalated concerns only.
  expect(projects?.map((project) => [project.projectId, project.isOnlyEscalated])).toEqual([
    [22, false],
    [21, true],
  ]);
});

test("a team lead's own anonymous concern is read in the shared inbox like all others", async () => {
  const own = await addConcern(service.db, { by: "teamlead" });
  // Hides the outer `isUnread` within this test and asks for the responders' mark instead of the
  // reporter's.
  const isUnread = async (voxtrelId: number) => {
    const [found] = await service.db.select().from(concern).where(eq(concern.id, voxtrelId));
    return !found?.readByResponder;
  };
  const read = (voxtrelId: number, more = {}) =>
    teamlead.call(root, "loadVoxtrelDetailsByVoxtrelId", { ...asker(teamlead), voxtrelId, ...more });
  // Without `isResponding` he reads it as its reporter, and the shared inbox keeps it unread.
  await read(own);
  expect(await isUnread(own)).toBe(true);
  for (const one of [id, own]) await read(one, { isResponding: true });
  expect([await isUnread(id), await isUnread(own)]).toEqual([false, false]);
  // `isResponding` alone opens nothing: a reporter who sends it is told that there is no such
  // concern.
  expect(
    (
      await mara.call(root, "loadVoxtrelDetailsByVoxtrelId", {
        ...asker(mara),
        voxtrelId: id,
        isResponding: true,
      })
    ).responseCode,
  ).toBe(404);

  // Junk by "Anonymous" would tell that a responder has reported it.
  id = own;
  await junkOpened(teamlead);
  expect((await open(manager)).entries.at(-1)).toMatchObject({ responderName: "Jonas Petrov" });
  // Nor does what he prints or exports there.
  await teamlead.call(root, "updateVoxtrelStatus", {
    workListId: String(own),
    ...asker(teamlead),
    status: "New",
  });
  await reply(teamlead, closing);
  const shown = async (who: Person) => {
    const answer = await who.call(root, "loadVoxtrelDetailsByVoxtrelId", {
      ...asker(who),
      voxtrelId: own,
      isResponding: true,
    });
    return answer.teacherDetailedEnquiry?.map(({ assignToTeacherId: _, ...entry }) => entry);
  };
  // Both must be shown the same, or the difference would give away that the team lead is the
  // reporter.
  expect(await shown(teamlead)).toEqual(await shown(manager));
});
