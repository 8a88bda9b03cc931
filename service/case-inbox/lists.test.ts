/*
 * Checks on a started test service who sees which concerns, how lists are cut into ranges and
 * counted, what a search finds or must not find, and that the kept tally agrees with the concerns.
 * Small helpers send a request and reduce the answer to ids in their order, which the expectations
 * compare. The tests share one database and run in the order written. Reports, renamed accounts
 * and memberships stay for later tests unless a test takes them back, so an exact expectation
 * needs words or dates that no other report has.
 */
import { and, eq, ne, sql } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { layerPath, mapServicesPath } from "../../contract/map-services";
import type { Request } from "../../contract/subjects";
import { concern } from "../tables/concerns";
import { concernTally } from "../tables/dashboards";
import { account, accountProject, person, reportsTo } from "../tables/people";
import { addConcern } from "../testing/concerns";
import { addReporter } from "../testing/credentials";
import { type Person, startTestService, type TestService } from "../testing/service";

const root = "restVoxtrelWorkListWsUrl";
type List = Request<typeof root, "loadTeacherWorkList">;
type Search = Request<typeof root, "getWorklistSearch">;

let service: TestService;
let manager: Person;
beforeAll(async () => {
  service = await startTestService();
  manager = await service.as("manager");
});
afterAll(() => service.close());

/**
 * The project id -1 narrows nothing. Some ids go as text and some as numbers, and the service
 * takes both.
 */
const asker = (who: Person) => ({ projectId: "-1", userId: who.userId, clientId: 11, languageId: "1" });
/**
 * The range is longer than any list here, so a missing id is really missing and not just on a
 * later page.
 */
const all = { fromPageNumber: "1", toPageNumber: "999999" };

/**
 * What is in more comes last and replaces the defaults, the user id included. An answer without
 * students becomes an empty list, so an expectation of nothing is met by a refusal as well as by
 * an empty inbox.
 */
async function listed(who: Person, more: Partial<List> = {}) {
  const answer = await who.call(root, "loadTeacherWorkList", {
    ...asker(who),
    ...all,
    status: "New",
    categoryType: "-1",
    regType: "I",
    ...more,
  });
  return answer.students?.map((row) => row.voxtrelId) ?? [];
}

async function found(who: Person, more: Partial<Search>) {
  const { searchedComments = [] } = await who.call(root, "getWorklistSearch", {
    ...asker(who),
    ...all,
    ...more,
  });
  return searchedComments.map((row) => row.voxtrelId);
}

describe("an inbox holds the concerns of its owner's projects", () => {
  let office: number;
  let plant: number;
  let kestrin: number;
  // The office report gets the defaults of addConcern, which put it in project 21; the plant one
  // lies in project 22, and the last comes from a reporter whose reports manager.k sees and the
  // manager does not.
  beforeAll(async () => {
    office = await addConcern(service.db);
    plant = await addConcern(service.db, { projectId: 22 });
    kestrin = await addConcern(service.db, { by: "reporter.k" });
  });
  // Looks only for these three ids, so that other reports in the same lists do not disturb the
  // comparison.
  const seen = async (who: Person, more?: Partial<List>) => {
    const ids = await listed(who, more);
    return { office: ids.includes(office), plant: ids.includes(plant), kestrin: ids.includes(kestrin) };
  };

  test.each([
    ["manager", { office: true, plant: true, kestrin: false }],
    ["teamlead", { office: true, plant: false, kestrin: false }],
    ["admin", { office: true, plant: true, kestrin: false }],
    ["manager.k", { office: false, plant: false, kestrin: true }],
    ["reporter", { office: false, plant: false, kestrin: false }],
    ["stakeholder", { office: false, plant: false, kestrin: false }],
  ])("%s", async (login, expected) => {
    const who = await service.as(login);
    expect(await seen(who)).toEqual(expected);
    // Whatever the body claims.
    const claimed = { clientId: login === "manager.k" ? 11 : 12, projectId: login === "manager.k" ? 21 : 23 };
    // Each login claims a client and a project that are not its own. The client is ignored, and
    // the foreign project matches none of the caller's, so even the concerns seen a moment ago are
    // gone.
    expect(Object.values(await seen(who, claimed))).not.toContain(true);
  });

  test("and those who report to a manager share theirs with the manager, down to the single case", async () => {
    const [teamlead, admin] = [await service.as("teamlead"), await service.as("admin")];
    const helens = { userId: manager.userId };
    const single = { ...asker(teamlead), workListId: plant };
    // Without a reporting line the teamlead gets nothing of the manager's inbox, not even the
    // office report that both see in their own.
    expect(await seen(teamlead, helens)).toEqual({ office: false, plant: false, kestrin: false });
    expect((await teamlead.call(root, "getMessageDeleteStatus", single)).responseCode).toBe(404);
    expect(await seen(admin, helens)).toEqual({ office: true, plant: true, kestrin: false });

    await service.db.insert(reportsTo).values({ managerId: teamlead.userId, accountId: manager.userId });
    expect(await seen(teamlead, helens)).toEqual({ office: true, plant: true, kestrin: false });
    // The teamlead's own inbox does not grow with the reporting line. Project 22 is visible now,
    // but it is the manager's alone, and from such projects only escalated concerns join one's own
    // inbox.
    expect(await seen(teamlead)).toEqual({ office: true, plant: false, kestrin: false });
    // The plant report opens although the teamlead's own list lacks it: access to a single case
    // goes by all that the caller may see.
    expect((await teamlead.call(root, "getMessageDeleteStatus", single)).responseCode).toBe(100);
    const offered = await teamlead.call(root, "loadReportoUserList", { ...asker(teamlead) });
    expect(offered.reportToList).toEqual([{ reportToId: manager.userId, reportToName: "Helen Brandt" }]);

    // Also when they share no company, and the page shows the manager's own.
    const helensHere = and(eq(accountProject.accountId, manager.userId), eq(accountProject.projectId, 21));
    await service.db.delete(accountProject).where(helensHere);
    // The page asks for project 21, which the manager has just lost. As nothing of hers is chosen
    // by that, inboxOf falls back on all her projects that the caller sees, here project 22 with
    // the plant report.
    expect(await seen(teamlead, { ...helens, projectId: 21 })).toMatchObject({ office: false, plant: true });
    expect(await teamlead.call(root, "loadReportoUserList", { ...asker(teamlead), projectId: 21 })).toEqual(
      offered,
    );
    // Both rows go back to what they were, because later tests count on the manager having project
    // 21 and on the teamlead not seeing project 22.
    await service.db.insert(accountProject).values({ accountId: manager.userId, projectId: 21 });
    await service.db.delete(reportsTo).where(eq(reportsTo.managerId, teamlead.userId));
  });

  test("a manager sees the one of a stakeholders' lead as the lead does, without complaints", async () => {
    const lead = await service.as("stakeholder.lead");
    await service.db
      .insert(reportsTo)
      .values({ managerId: manager.userId, accountId: lead.userId })
      .onConflictDoNothing();
    const praise = await addConcern(service.db, { category: "Great teamwork" });
    // The owner decides here: inboxOf picks the categories as for a stakeholder as soon as the
    // owner is one, though the caller is a manager.
    const inbox = await listed(manager, { userId: lead.userId });
    expect(inbox).toContain(praise);
    expect(inbox).not.toContain(office);
    expect(inbox).toEqual(await listed(lead));
    // The narrowing belongs to the lead's inbox alone; in her own the manager still has the office
    // report.
    expect(await listed(manager)).toContain(office);
  });
});

test("a page is a range of positions, the counts belong to the same list, and an answer lifts its concern", async () => {
  const { db } = service;
  await db.insert(accountProject).values({ accountId: 111, projectId: 22 });
  const ids: number[] = [];
  // Each id is put in front, so the array runs from day 5 to day 1, the order of the list. Days 2
  // and 4 get the positive category and the odd days the other one.
  for (const day of [1, 2, 3, 4, 5])
    ids.unshift(
      await addConcern(db, {
        by: "reporter.k",
        reporterActedAt: new Date(`2031-01-0${day}`),
        category: day % 2 ? "Something else" : "Great teamwork",
      }),
    );
  const [fifth, fourth, third, second, first] = ids;
  const ines = await service.as("manager.k");
  const page = (fromPageNumber: number, toPageNumber: number, more?: Partial<List>) =>
    listed(ines, { fromPageNumber, toPageNumber, ...more });
  expect(await page(1, 2)).toEqual([fifth, fourth]);
  expect(await page(4, 4)).toEqual([second]);
  // Positions are counted after narrowing. In the full list the reports of days 4 and 2 are second
  // and fourth; among the positive ones they are first and second.
  expect(await page(1, 2, { categoryType: "Positive" })).toEqual([fourth, second]);
  await db
    .update(concern)
    .set({ reporterActedAt: new Date("2031-02-01") })
    .where(eq(concern.id, first ?? 0));
  // A later message of the reporter lifts the oldest report to the top and leaves the order of the
  // others. The sixth is one that was there before this test, so its id is left open.
  expect(await page(1, 6)).toEqual([first, fifth, fourth, third, second, expect.any(Number)]);

  // The request is for Closed, yet the answer has to count the New ones too, and both counts have
  // to keep to the positive category.
  const { inboxCount, closedCount } = await ines.call(root, "loadTeacherWorkList", {
    ...asker(ines),
    ...all,
    status: "Closed",
    categoryType: "Positive",
  });
  // Each count is compared with the length of the list it stands for, so the test needs no fixed
  // numbers.
  expect([inboxCount, closedCount]).toEqual([
    (await page(1, 100, { categoryType: "Positive" })).length,
    (await listed(ines, { status: "Closed", categoryType: "Positive" })).length,
  ]);
});

describe("a search", () => {
  const by = async (term: string, who = manager) => found(who, { simpleSearchTerm: term });
  const encoded = encodeURIComponent;

  test("never leads from a name to what its owner reported anonymously", async () => {
    const text = "Somebody reads our mail.";
    const hidden = await addConcern(service.db, { by: "reporter2", text });
    const open = await addConcern(service.db, { by: "reporter2", text, anonymous: false });
    // These are ways to name the author: parts of the name, the login name, an address and a
    // number.
    const traces = ["Tobias", "Okafor", "Tobias Okafor", "reporter2", "reporter2@norvale.example", "102"];
    // The row itself would say Anonymous, but merely turning up for one of these terms would give
    // the author away. All three search fields are tried, as each could leak by itself.
    for (const trace of traces) {
      expect(await by(trace), trace).not.toContain(hidden);
      expect(await found(manager, { reporterName: encoded(trace) }), trace).not.toContain(hidden);
      expect(await found(manager, { voxtrelComment: encoded(trace) }), trace).not.toContain(hidden);
    }
    // The open report of the same author is found by name, which shows that the misses above are
    // due to anonymity and not to a search that ignores names.
    expect(await by("okafor")).toContain(open);
    // The word that stands in place of the name can be searched together with the text, and it
    // leaves out the open report.
    expect(await by("anonymous reads our mail")).toEqual([hidden]);
    expect(await found(manager, { reporterName: "Anonymous", voxtrelComment: "reads%20our%20mail" })).toEqual(
      [hidden],
    );
    // The last word of a name may be unfinished, and the next search turns the order round with a
    // comma between.
    expect(await found(manager, { reporterName: "tobias%20oka" })).toContain(open);
    expect(await found(manager, { reporterName: encoded("Okafor, Tobias") })).toContain(open);
    const rows = await manager.call(root, "getWorklistSearch", {
      ...asker(manager),
      ...all,
      simpleSearchTerm: "reads our mail",
    });
    expect(rows.searchedComments?.map((row) => [row.voxtrelId, row.studentFullName])).toEqual([
      [open, "Tobias Okafor"],
      [hidden, "Anonymous"],
    ]);
    const german = await manager.call(root, "getWorklistSearch", {
      ...asker(manager),
      ...all,
      languageId: 7,
      simpleSearchTerm: `${hidden}`,
    });
    expect(german.searchedComments?.map((row) => row.studentFullName)).toEqual(["Anonym"]);
    // The whole row is searched as text, so that no other field of the anonymous report carries
    // the author either.
    expect(JSON.stringify(rows.searchedComments?.[1])).not.toMatch(/tobias|okafor|reporter2/i);
  });

  test("tells a stakeholder from the employee of the same name, and finds what stands behind the name", async () => {
    const { db } = service;
    // From here on two accounts have this name, a stakeholder's and an employee's. It is not
    // changed back.
    await db.update(account).set({ userName: "Mara Lindqvist" }).where(eq(account.loginName, "stakeholder"));
    const more = { anonymous: false, text: "Salt in the sugar." };
    const place = { latitude: "51.5", longitude: "-0.1" };
    const employee = await addConcern(db, more);
    const joined = await addConcern(db, { ...more, ...place, by: "stakeholder" });
    const ask = async (simpleSearchTerm: string, languageId = 1) => {
      const request = { ...asker(manager), ...all, simpleSearchTerm, languageId };
      const { searchedComments = [] } = await manager.call(root, "getWorklistSearch", request);
      return searchedComments.map((row) => [row.voxtrelId, row.studentFullName]);
    };
    // Only the stakeholder's name gets an addition; the employee's stays bare, so a namesake of
    // the other kind does not bring in login names.
    expect(await ask("salt")).toEqual([
      [joined, "Mara Lindqvist (Stakeholder)"],
      [employee, "Mara Lindqvist"],
    ]);
    // The addition is put in the language of the request and can be searched as shown, which
    // leaves out the employee's report.
    expect(await ask("Mara Lindqvist (Partie prenante) salt", 14)).toEqual([
      [joined, "Mara Lindqvist (Partie prenante)"],
    ]);
    const conversation = { ...asker(manager), voxtrelId: joined };
    const opened = await manager.call(root, "loadVoxtrelDetailsByVoxtrelId", conversation);
    expect(opened.teacherDetailedEnquiry?.[0]?.userName).toBe("Mara Lindqvist (Stakeholder)");
    const map = await service.app.inject({
      url: `/${mapServicesPath}${layerPath("concerns")}/query`,
      headers: { cookie: manager.cookie },
    });
    // The map gets its names by another way than the lists and must mark a stakeholder too.
    expect(map.body).toMatch(/"LASTNAME":"\w+ \(Stakeholder\)"/);
  });

  test("tells two employees of one name apart by their login names, wherever an open report names its author", async () => {
    const { db } = service;
    // The name differs in capitals and a full stop from the other employee's and must still count
    // as the same.
    const named = { userName: "MARA Lindqvist." };
    const isOther = eq(account.loginName, "reporter2");
    const [{ id: otherId } = { id: 0 }] = await db.update(account).set(named).where(isOther).returning();
    const more = { text: "Pepper in the salt.", latitude: "51.5", longitude: "-0.1" };
    const own = await addConcern(db, { ...more, anonymous: false });
    const others = await addConcern(db, { ...more, anonymous: false, by: "reporter2" });
    const hidden = await addConcern(db, { ...more, by: "reporter2" });
    const ask = async (simpleSearchTerm: string) => {
      const request = { ...asker(manager), ...all, simpleSearchTerm };
      const { searchedComments = [] } = await manager.call(root, "getWorklistSearch", request);
      return searchedComments.map((row) => [row.voxtrelId, row.studentFullName]);
    };
    // Both open reports get the login name, also the one whose account was not touched. The
    // anonymous one shows neither name nor login.
    expect(await ask("pepper")).toEqual([
      [hidden, "Anonymous"],
      [others, "MARA Lindqvist. (reporter2)"],
      [own, "Mara Lindqvist (reporter)"],
    ]);
    // The label can be typed as shown, and the login name in it leaves one report of the two.
    expect(await ask("Mara Lindqvist. (reporter2) pepper")).toEqual([
      [others, "MARA Lindqvist. (reporter2)"],
    ]);
    const conversation = { ...asker(manager), voxtrelId: own };
    const opened = await manager.call(root, "loadVoxtrelDetailsByVoxtrelId", conversation);
    expect(opened.teacherDetailedEnquiry?.[0]?.userName).toBe("Mara Lindqvist (reporter)");
    // Whoever starts anew leaves an account of the same name behind, which is nobody else.
    await db.update(person).set({ accountId: null }).where(eq(person.accountId, otherId));
    // Once the second account has no person, both names lose their login names. The addition is
    // thus worked out at reading and not stored with the report.
    expect(await ask("pepper")).toEqual([
      [hidden, "Anonymous"],
      [others, "MARA Lindqvist."],
      [own, "Mara Lindqvist"],
    ]);
  });

  test("finds what the screen shows: the number of the heading and the title of the row", async () => {
    const id = await addConcern(service.db);
    const request = { ...asker(manager), ...all, simpleSearchTerm: `#${id}` };
    const { searchedComments: [row] = [] } = await manager.call(root, "getWorklistSearch", request);
    expect(row?.voxtrelId).toBe(id);
    // The title is put together from the fields of the row, so it holds whatever category and
    // location addConcern chose.
    const title = `${row?.categoryName}, ${row?.incidentLocationName}`;
    expect(await found(manager, { simpleSearchTerm: title })).toContain(id);
  });

  test("finds nothing of others, not even by the exact words", async () => {
    const id = await addConcern(service.db, { projectId: 22, text: "Quartz in the flour." });
    expect(await by("quartz in the flour")).toEqual([id]);
    // The words are known to find the report for the manager, so an empty answer here is due to
    // the inbox of each login.
    for (const login of ["teamlead", "manager.k", "reporter"])
      expect(await by("quartz", await service.as(login)), login).toEqual([]);
    // The number of a concern outside one's inbox is no way in either.
    expect(await by(String(id), await service.as("teamlead"))).toEqual([]);
  });

  test("takes every sign as it was typed, and decodes once what pages encode", async () => {
    // The text holds signs with a meaning elsewhere: an underscore, a percent sign followed by
    // digits, and a backslash.
    const id = await addConcern(service.db, {
      text: "Zn_5: 50%25 of it, Ängste im Café \\o/",
      location: "Canteen",
    });
    const finds = ["zn_5", "50%25", "%25", "angste CAFÉ", "\\o/", "zn_5 canteen", "zn_5 kantine", `${id}`];
    // Read as patterns, "zn%5" and "zn__" would match "zn_5". The last term has one word that fits
    // and one that does not, and every word has to.
    const misses = ["zn%5", "znx5", "zn__", "50%26", "zn_5 workshop"];
    // The location is searched by its name in the language of the request: with language 7
    // "kantine" finds the report and "canteen" does not.
    for (const term of finds)
      expect(await found(manager, { simpleSearchTerm: term, languageId: 7 }), term).toEqual(
        term === "zn_5 canteen" ? [] : [id],
      );
    for (const term of misses) expect(await by(term), term).toEqual([]);
    // The field arrives as "50%2525%20of". Decoded once it is "50%25 of", which the text holds;
    // decoded twice it would be "50% of", which it does not.
    expect(await found(manager, { voxtrelComment: encoded("50%25 of") })).toEqual([id]);
    expect(await found(manager, { voxtrelComment: encoded("50%26") })).toEqual([]);
  });

  test("finds a report by its own text, copied over a line break and cut at the field's end", async () => {
    const text = "Since Monday the ladder\nhas no rungs.\n\nThe foreman says: “Jump!”";
    const id = await addConcern(service.db, { text });
    // The term has blanks for the line breaks, straight quotes for the curly ones and a last word
    // cut short, and still has to match.
    expect(await by('Since Monday the ladder has no rungs.  The foreman says: "Ju')).toEqual([id]);
    // One wrong word in the middle is enough for a miss, however much of the rest agrees.
    expect(await by("Since Monday the ladder has no handrail. The foreman says")).toEqual([]);
  });

  test("finds words of one and two signs, in every script", async () => {
    const id = await addConcern(service.db, { text: "毎日の残業が5%増えた。Ärger mit Ru, Ａ－１" });
    // The last word is a letter followed by a separate voicing mark, while the text has both as
    // one sign. Words this short may occur in other reports too, so the test asks only that this
    // one is among the results.
    for (const word of ["残業", "業", "%", "5%", "är", "ru", "。ä", "Ａ－", "か\u3099"])
      expect(await found(manager, { voxtrelComment: encodeURIComponent(word) }), word).toContain(id);
    // Apart from the umbrellas these are made of signs that the text holds, but not side by side
    // in this order: it has "残業が5%", so "業残" and "業5" must miss.
    for (const word of ["業残", "日業", "%%", "業5", "☂☂"])
      expect(await found(manager, { voxtrelComment: encodeURIComponent(word) }), word).not.toContain(id);
  });

  test("finds letters, digits and signs that one keyboard types wide and another does not", async () => {
    const ids = [
      await addConcern(service.db, { text: "棚が倒れた ３階（ＡＢＣ社）" }),
      await addConcern(service.db, { text: "棚が倒れた 3階(ABC社)" }),
    ];
    // Whichever width the term has, both reports are found, the later one first.
    for (const term of ["3階", "３階", "abc社", "ＡＢＣ社", "(abc", "３階（ＡＢＣ社）"])
      expect(await by(`棚が ${term}`), term).toEqual(ids.toReversed());
    // Turns the number of the first report into wide digits, 42 into ４２ for instance; with wide
    // brackets and a wide number sign around it, it must still lead to that report alone.
    const number = String(ids[0]).replace(/\d/g, (digit) => "０１２３４５６７８９"[Number(digit)] ?? "");
    for (const term of [number, `（＃${number}）`]) expect(await by(term), term).toEqual([ids[0]]);
  });

  test("finds who has reported by a Japanese name without a blank, unless anonymously", async () => {
    // A reporter of its own, so that the new name touches none of the accounts that other tests
    // use.
    const { accountId, loginName: by } = await addReporter(service);
    await service.db.update(account).set({ userName: "太郎 山田" }).where(eq(account.id, accountId));
    const id = await addConcern(service.db, { by, anonymous: false });
    // The same person's anonymous report; the exact comparison below fails if a name leads to it.
    await addConcern(service.db, { by });
    const named = (name: string) => found(manager, { reporterName: encodeURIComponent(name) });
    // The account has the name with a blank between its parts. Typed without one, either order has
    // to find it.
    for (const name of ["山田太郎", "太郎山田"]) expect(await named(name), name).toEqual([id]);
    // Half of this name agrees with the stored one, which is not enough.
    expect(await named("山田花子")).toEqual([]);
  });

  test("by days counts them in the project's time, both ends included", async () => {
    // Half past eleven at night in UTC is already 15 July in the project's time, so the report
    // belongs to the 15th and not to the 14th.
    const createdAt = new Date("2030-07-14T23:30:00Z");
    const id = await addConcern(service.db, { createdAt, reporterActedAt: createdAt });
    const between = (fromDate: string, toDate: string) =>
      found(manager, { voxtrelStatus: "New", categoryId: null, incidentLocationId: -1, fromDate, toDate });
    expect(await between("07/15/2030", "07/15/2030")).toEqual([id]);
    expect(await between("07/14/2030", "07/14/2030")).toEqual([]);
    // With the ends the wrong way round the search still finds the report instead of coming back
    // empty.
    expect(await between("07/16/2030", "07/15/2030")).toEqual([id]);
    expect(await between("01/01/2030", "12/31/2175")).toContain(id);
    // The row shows the day of the reporter's last message, the case that of the report.
    const reporterActedAt = new Date("2030-07-20T12:00:00Z");
    await service.db.update(concern).set({ reporterActedAt }).where(eq(concern.id, id));
    expect(await between("07/15/2030", "07/15/2030")).toEqual([id]);
    expect(await between("07/20/2030", "07/20/2030")).toEqual([id]);
    // Either of the two days matches, but the days between them do not: they are two single days
    // and not a span.
    expect(await between("07/16/2030", "07/19/2030")).toEqual([]);
    // Neither end is a date, the second because February has no 31st, and such an end does not
    // narrow the search.
    expect(await between("soon", "02/31/2030")).toContain(id);
  });

  test("counts the matches of every status, and pages through all where none is asked for", async () => {
    const texts = { text: "Marble dust" };
    const ids = [
      await addConcern(service.db, { ...texts, status: "Closed" }),
      await addConcern(service.db, { ...texts, projectId: 22, status: "Closed" }),
      await addConcern(service.db, { ...texts, status: "Junk" }),
    ];
    const ask = (more: Partial<Search>) =>
      manager.call(root, "getWorklistSearch", {
        ...asker(manager),
        ...all,
        simpleSearchTerm: "marble",
        ...more,
      });
    // No match is Pending, so there are no rows, but the counts cover the matches of all statuses.
    // The two Closed ones lie in different projects and are added up.
    expect(await ask({ voxtrelStatus: "Pending" })).toMatchObject({
      responseCode: 100,
      searchedComments: [],
      inboxCount: 0,
      pendingCount: 0,
      closedCount: 2,
      junkCount: 1,
    });
    expect(await found(manager, { simpleSearchTerm: "marble" })).toEqual(ids.toReversed());
    const second = { fromPageNumber: 2, toPageNumber: 2 };
    // Without a status the positions run through all matches, newest first, so the second of three
    // is the middle one.
    expect((await ask(second)).searchedComments?.map((row) => row.voxtrelId)).toEqual([ids[1]]);
  });

  test("gives the same for a word that is read for as for one that is looked up", async () => {
    const { db } = service;
    const text = "Wheelbarrow";
    for (const status of ["New", "Closed", "Closed"] as const) await addConcern(db, { text, status });
    const ask = (term: string) =>
      manager.call(root, "getWorklistSearch", {
        ...asker(manager),
        ...all,
        simpleSearchTerm: term,
        voxtrelStatus: "Closed",
      });
    const lookedUp = await ask("wheelbarrow");
    // As if there were millions: then a word in so many of the latest is a common one.
    await db.execute(sql`update pg_class set reltuples = 1e9 where oid = 'concern'::regclass`);
    // The whole answer must agree, with its rows, counts and position, however the search goes
    // about finding the word.
    expect(await ask("wheelbarrow")).toEqual(lookedUp);
    // Makes sure that the two answers do not agree merely by both being empty.
    expect(lookedUp).toMatchObject({ inboxCount: 1, closedCount: 2 });
  });
});

test("the counters follow every change of a concern", async () => {
  const { db } = service;
  const id = await addConcern(db, { status: "Pending" });
  // Status and project change in one update, so the tally has to take the concern out of one place
  // and add it in another; the deletion then has to take it out of the new place.
  await db.update(concern).set({ status: "Closed", projectId: 22 }).where(eq(concern.id, id));
  await db.delete(concern).where(eq(concern.id, id));
  const counted = await db
    .select({ status: concern.status, projectId: concern.projectId, count: sql<number>`count(*)::int` })
    .from(concern)
    .groupBy(concern.status, concern.projectId);
  // The tally can have several rows for a project and status, hence the sum. Rows of project 0
  // stand for all projects together and are left out, as they would count each concern again.
  const kept = await db
    .select({
      status: concernTally.status,
      projectId: concernTally.projectId,
      count: sql<number>`sum(${concernTally.count})::int`,
    })
    .from(concernTally)
    .where(and(eq(concernTally.grain, "all"), ne(concernTally.projectId, 0)))
    .groupBy(concernTally.status, concernTally.projectId);
  // A tally can fall to 0 and keep its row, while counting the concerns gives no row for an empty
  // group. Without dropping the zeros the two would differ.
  const sorted = (rows: typeof kept) =>
    rows
      .filter((row) => row.count !== 0)
      .map((row) => `${row.projectId} ${row.status} ${row.count}`)
      .sort();
  expect(sorted(kept)).toEqual(sorted(counted));
});

test("a word that the names of thousands of members hold is searched like any other", async () => {
  const id = await addConcern(service.db, { text: "The zq valve leaks." });
  // Two thousand accounts now match the word by login and by name, but none of them has reported
  // anything.
  await service.db.execute(sql`
    insert into account (client_id, project_id, user_type_id, login_name, user_name)
    select 11, 21, 1, 'zq' || n, 'Zq Zq' from generate_series(1, 2000) n`);
  // The word is repeated so that the work would multiply if each repetition were matched against
  // all those names.
  const words = "zq zq zq zq zq zq";
  // The names must not crowd out the one report that has the word in its text.
  expect(await found(manager, { simpleSearchTerm: words })).toEqual([id]);
  // Asked for as the reporter's name the word finds nothing, since the author of this report is
  // none of the new members.
  expect(await found(manager, { simpleSearchTerm: words, reporterName: words })).toEqual([]);
});
