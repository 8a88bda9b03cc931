/*
 * Runs the people endpoints on a started test service, mostly as signed-in callers, and checks the
 * answers, the stored rows and the mails. One service lasts for the whole run and nothing is
 * rolled back between tests: whoever one test adds or changes is still there for the next. New
 * tests therefore need addresses and names of their own, and some tests rely on their place in the
 * order. The helpers from `peopleTools` add, edit and read people, while a few tests call the
 * functions behind the endpoints directly.
 */
import { eq, sql } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import type { Loose } from "../../contract/endpoint";
import { foldWords, holdsWords } from "../../contract/fold-words";
import type { Criteria, SentPerson } from "../../contract/people";
import { isQuiteOther } from "../../contract/same-person";
import { accountsNamed, hasProved } from "../identity/named-accounts";
import type { Caller } from "../requests/caller";
import { department } from "../tables/lookup-lists";
import { account, person } from "../tables/people";
import { pushDevice } from "../tables/sign-in";
import { addReporter } from "../testing/credentials";
import {
  administration,
  anyCriteria,
  configuration,
  lastNames,
  pagesOf,
  peopleTools,
} from "../testing/people";
import { type Person, startTestService, type TestService } from "../testing/service";
import { membersToChange } from "./load-members";
import { setSuperiors } from "./superiors";

let service: TestService;
/**
 * All three are undefined until `beforeAll` has run; the cast only spares the tests a check. The
 * tables of `test.each` are built before that, so they cannot use these people.
 */
let [operator, kestrin, manager] = [] as unknown as [Person, Person, Person];
/**
 * Takes a function instead of the service itself, which does not exist yet when this line runs.
 */
const { add, edit, record, stored, mailsTo } = peopleTools(() => service);
beforeAll(async () => {
  service = await startTestService();
  [operator, kestrin, manager] = [
    await service.as("admin"),
    await service.as("admin.k"),
    await service.as("manager"),
  ];
});
afterAll(() => service.close());
/**
 * Takes the promise of an answer, not the answer, so that a call can be wrapped without an await
 * of its own. A refusal arrives as an answer with a code; it does not throw.
 */
const codeOf = async (answer: Promise<{ responseCode: number }>) => (await answer).responseCode;

describe("the list", () => {
  // Search words come wrapped in percent signs. In "%%%" the middle one is the word itself and is
  // taken literally; as a wildcard it would find everybody. Grades are a comma-separated list of
  // names in the language of the criteria, and a comma at the end does no harm.
  test.each<[Partial<Criteria>, string[]]>([
    [{ searchWord: "%elodie c%" }, ["Caron"]],
    [{ searchWord: "%TEAMLEAD@%" }, ["Petrov"]],
    [{ searchWord: "%%%" }, []],
    [{ lastName: "o'b", projectId: 22 }, ["O'Brien"]],
    [{ firstName: "el", gender: "M" }, ["Bauer"]],
    [{ grade: "Team Lead,Manager,", gender: "F" }, ["Brandt", "Jensen", "Nair"]],
    [{ grade: "Teamleitung,Führungskraft", languageId: 7, gender: "F" }, ["Brandt", "Jensen", "Nair"]],
    [{ grade: "Employee", searchWord: "%stakeholder%" }, []],
    [{ classText: "Logistik", languageId: 7, firstName: "ingrid" }, ["Berg"]],
    [{ classText: "Production", lastName: "berg", firstName: "ingrid" }, []],
  ])("%o finds %o", async (criteria, names) => {
    expect(await lastNames(operator, criteria)).toEqual(names);
  });

  test("is cut into pages by last name, and counts over all of them", async () => {
    const all = (await lastNames(operator)) ?? [];
    expect(all.slice(0, 3)).toEqual(["Abbott", "Alvarez", "Bauer"]);
    // Rows count from 1 and both ends belong to the page, so rows 11 to 20 are `slice(10, 20)` of
    // the whole list.
    const body = { ...anyCriteria, fromPageNumber: 11, toPageNumber: 20 };
    const { poi = [] } = await operator.call(configuration, "getPois", body);
    expect(poi.map(({ lastName }) => lastName)).toEqual(all.slice(10, 20));
    expect(poi[0]?.totalCount).toBe(all.length);
  });

  test("finds the day of creation in the project's time zone", async () => {
    // Half past eleven at night on 30 June in UTC is already 1 July in a zone ahead of it. A
    // comparison by the UTC day would miss this account below.
    await service.db
      .update(account)
      .set({ createdAt: new Date("2019-06-30T23:30:00Z") })
      .where(eq(account.id, 101));
    expect(await lastNames(operator, { txtCreatedVal: "07/01/2019" })).toEqual(["Lindqvist"]);
  });

  test("shows another organisation to the operator alone", async () => {
    expect(await lastNames(operator, { clientId: 12, projectId: 23 })).toContain("Weiss");
    // The second claim leaves the client as `anyCriteria` has it and names only the foreign
    // project, which has to be refused by itself. The answer is 404, as for something that does
    // not exist.
    for (const claim of [{ clientId: 11, projectId: 21 }, { projectId: 21 }])
      expect(await codeOf(kestrin.call(configuration, "getPois", { ...anyCriteria, ...claim }))).toBe(404);
    expect(await record(kestrin, "reporter")).toBeUndefined();
    expect(await codeOf(edit(kestrin, "reporter", { lastName: "Taken" }))).toBe(404);
  });
});

describe("a new person", () => {
  test("has no password, but a mail that tells how to get one, and the menus of the user type", async () => {
    // The address is sent with blanks and invisible direction marks around it, as copying from
    // another program can leave them. They must be gone from the stored login name, while its
    // capitals stay, as the mail shows.
    const { poiID } = await add(operator, " \u202aNina@Norvale.example\u202c ", {
      firstName: "美咲",
      reportToStr: "104,103",
    });
    const made = await stored("Nina@Norvale.example");
    // The display name is put together by `fullName` from the first and the last name. The
    // password stays null until the person follows the link in the mail.
    expect([made.person.id, made.account.passwordHash, made.account.userName]).toEqual([
      poiID,
      null,
      "美咲 Newton",
    ]);
    const [mail] = await mailsTo("Nina@Norvale.example");
    expect(mail?.subject).toBe("Your account at Norvale Stakeholder");
    expect(mail?.body).toMatch(/user name: Nina@Norvale.example\n.*\/pages\/createPassword\?invitation=\S+/s);
    // Nobody has ticked a menu for her. The pages come from the built-in role that `createMembers`
    // links to each new account.
    expect(await pagesOf(await service.as("Nina@Norvale.example"))).toEqual(["voxtrel", "messages"]);
    // The form sends superiors as ids, and the entry gives them back as names in alphabetical
    // order, whatever the order of the ids.
    expect((await record(operator, "Nina@Norvale.example"))?.reportToStr).toBe("Helen Brandt, Jonas Petrov");
    // As in the form's list, also where the other one of the name is not her superior.
    await add(operator, "other.jonas@norvale.example", { firstName: "Jonas", lastName: "Petrov", grade: 2 });
    expect((await record(operator, "Nina@Norvale.example"))?.reportToStr).toBe(
      "Helen Brandt, Jonas Petrov (teamlead)",
    );
  });

  // Each row spoils one thing in a person who would otherwise be accepted, and the code tells
  // which kind of refusal is meant. "nv-1201" is taken because NV-1201 exists: neither codes nor
  // addresses get by with other capitals.
  test.each([
    ["a colleague's address", { email: "REPORTER@norvale.example" }, 203],
    ["a taken employee code", { employeeCode: "nv-1201" }, 200],
    ["two mailboxes", { email: "a@b.example,c@d.example" }, 400],
    ["an unknown user type", { grade: 9 }, 203],
    ["no department", { classId: 0 }, 203],
    ["a differing login type", { loginTypeId: "3" }, 400],
    ["a foreign superior", { reportToStr: "111" }, 400],
    ["a reporter as superior", { reportToStr: "101" }, 400],
    ["a name of blanks", { firstName: "  " }, 400],
    ["a birthday to come", { dob: "01/01/2999" }, 400],
    ["words for a number", { cellPhone: "at work" }, 400],
  ])("is refused with %s, and nothing stays", async (_, more, code) => {
    expect(await codeOf(add(operator, "refused@norvale.example", more))).toBe(code);
    expect(await lastNames(operator, { searchWord: "refused@" })).toEqual([]);
    // A mail cannot be taken back, so none may leave before every check has passed.
    expect(await mailsTo("refused@norvale.example")).toEqual([]);
  });
});

test("people are found by their names without accents, with any keyboard's signs", async () => {
  // Each key is the last name as stored, each value what somebody types to find it. Letters such
  // as Ł, Ø, Đ and ı have no accent that Unicode could split off, so they need a mapping of their
  // own. The zero-width sign in the Persian name must not count either.
  const names = {
    Şahin: "sahin",
    "Łukasz-Ødegård": "lukasz-odegard",
    Đorđević: "DORDEVIC",
    "Rene\u0301e": "Renée",
    "İpek Işık": "ipek isik",
    が: "が",
    "O’Connor–Ruiz": "o'connor-ruiz",
    "D'Arcy\u00a0Lund": "d’arcy lund",
    "نیک\u200cپور": "نیکپور",
  };
  for (const [i, [lastName, typed]] of Object.entries(names).entries()) {
    await add(kestrin, `accents${i}@kestrin.example`, { lastName });
    // The answer repeats the name exactly as it was entered, combining accent and fixed blank
    // included: folding serves the search and never changes what is stored. Exactly one hit is
    // expected, so no name in the table may match another's search.
    expect(await lastNames(kestrin, { lastName: typed })).toEqual([lastName]);
  }
  // The voicing mark makes another letter, not an accented one. If it were dropped like an accent,
  // か would find が from the table above.
  expect(await lastNames(kestrin, { lastName: "か" })).toEqual([]);
  await add(kestrin, "o'dea@kestrin.example", { lastName: "Dea" });
  // The last name is just "Dea", so only the address can match. The second spelling is typed in
  // full-width signs, including the one for @.
  for (const typed of ["O’Dea@", "ｏ’ｄｅａ＠"])
    expect(await lastNames(kestrin, { searchWord: `%${typed}%` })).toEqual(["Dea"]);
});

test("a Japanese name is found in either order, with a blank or without, wherever people are chosen", async () => {
  await add(kestrin, "taro@kestrin.example", { firstName: "太郎", lastName: "山田" });
  // Asks in three places whether the word finds him: the list of people, the choice of users in
  // the administration, and the function that pages apply to a text they already hold. Each gives
  // 1 or 0, so one comparison shows whether they agree.
  const holding = async (word: string) => [
    (await lastNames(kestrin, { searchWord: `%${word}%` }))?.length,
    (await kestrin.call(administration, "loadUsers", { clientId: 12, word })).total,
    Number(holdsWords("太郎 山田 (taro@kestrin.example)", word)),
  ];
  for (const typed of ["山田 太郎", "太郎\u3000山田", "山田, 太郎", "山田太郎", "太郎山田"])
    expect(await holding(typed), typed).toEqual([1, 1, 1]);
  // One matching half is not enough, and neither are the right characters in the wrong order: 郎太
  // turns the given name round.
  for (const typed of ["山田 花子", "山田花子", "郎太山田"])
    expect(await holding(typed), typed).toEqual([0, 0, 0]);
});

test("pages and database fold words alike", async () => {
  // The folding exists twice, as a database function and in TypeScript. The two are compared with
  // each other here, not with a fixed result, so a change to one has to be made in the other as
  // well. The full-width signs are listed in full, since a gap in either mapping would show only
  // for the sign concerned.
  const words =
    "O’Connor‐Ruiz „İpek” Ødegård\u00a0\u3000\u2009ß نیک\u200cپور がー „a“ «b» −1 Ṣẹ́gun Naz̧ar " +
    "ＡＢＣＤＥＦＧＨＩＪＫＬＭＮＯＰＱＲＳＴＵＶＷＸＹＺａｂｃｄｅｆｇｈｉｊｋｌｍｎｏｐｑｒｓｔｕｖｗｘｙｚ " +
    "！＂＃＄％＆＇（）＊＋，－．／０１２３４５６７８９：；＜＝＞？＠［＼］＾＿｀｛｜｝～ Ｅ\u0301 ｶﾞ";
  const [row] = await service.db.select({ folded: sql`fold_words(${words})` }).from(sql`(select 1) one`);
  expect(row?.folded).toBe(foldWords(words));
});

// A name is quite another only if no real part is shared. A "van" in the middle, a title or an
// initial does not count as shared, but "Van" in front does. Initials may fold to two letters, as
// Æ and Ö do. Other scripts cannot be compared, so 花子 佐藤 and Hanako Sato are not called different.
// "Joerg" equals "Jörg", yet this must not make "Yue" equal to "Yu". Equal names are never other,
// even if they consist of initials.
test.each([
  ["Jan van Dijk", "Piet van Vliet", true],
  ["J. Smith", "J. Brown", true],
  ["Dr. Eva Kern", "Dr. Max Lotz", true],
  ["Van Le", "Van Tran", false],
  ["Anna-Lena Vogt", "Anna Lena Weber", false],
  ["花子 佐藤", "Hanako Sato", false],
  ["花子 佐藤", "太郎 鈴木", true],
  ["Joerg Mueller", "Jörg Müller", false],
  ["Søren Kjær", "Soeren Kjaer", false],
  ["Yue Qian", "Yu Chen", true],
  ["Ö. Kern", "Ö. Lotz", true],
  ["Æ. Kern", "Æ. Lotz", true],
  ["J S", "J S", false],
  ["Ｔａｒｏ Ｙａｍａｄａ", "Taro Yamada", false],
  ["Jan van ’t Hof", "Piet van 't Veer", true],
])("whether %s is quite another name than %s", (before, after, isOther) => {
  // The function takes the new name first, the table lists the old one first.
  expect(isQuiteOther(after, before)).toBe(isOther);
});

describe("a change", () => {
  test("of the address is told, leaves the login name, and opens no way into the account", async () => {
    const isGreta = eq(account.loginName, "greta");
    await service.db.update(account).set({ firstSignInAt: new Date() }).where(isGreta);
    await edit(operator, "greta", { email: "thief@norvale.example" });
    await edit(operator, "greta", { email: "thief2@norvale.example" });
    // Newest first. The second notice goes to the original address too, although the entry already
    // named thief@ by then. Otherwise only the mailbox from the first change would have heard of
    // the second.
    expect(await mailsTo("greta@norvale.example")).toMatchObject([
      { body: expect.stringContaining("now thief2@norvale.example") },
      { body: expect.stringContaining("now thief@norvale.example") },
    ]);
    expect(await mailsTo("thief@norvale.example")).toEqual([]);
    // Even somebody who has proved to own the new mailbox reaches no account through it: a changed
    // address in the entry does not count as a way to sign in.
    expect(
      await accountsNamed(service.db, "thief2@norvale.example", hasProved("thief2@norvale.example")),
    ).toEqual([]);
  });

  test("keeps what the sending form does not show", async () => {
    const login = "chloe.abbott@norvale.example";
    const unshown = { city: "", employeeCode: "" };
    await edit(operator, login, {
      ...unshown,
      isAdmin: undefined,
      address1: "",
      language: "1",
      middleName: "Rose",
    });
    // Sends an empty middle name after the first edit has stored "Rose". The name stays, because
    // an empty text from this form does not erase what is there.
    await edit(operator, login, { ...unshown, middleName: "" });
    // City, code and address keep their old values although they were sent empty, and the language
    // that was sent is not taken over.
    const kept = {
      city: "Leeds",
      employeeCode: "NV-1201",
      address1: "3 Mill Lane",
      language: "",
      middleName: "Rose",
    };
    expect(await record(operator, login)).toMatchObject(kept);
  });

  test("leaves alone what a colleague changed while the form was open, and what nobody filled in", async () => {
    const login = "tom.evans@kestrin.example";
    await add(kestrin, login, { firstName: "Tom", lastName: "Evans", cellPhone: "+44 (0)20 7946 0958" });
    const { person: row } = await stored(login);
    // Empties two fields that a new person could not leave out, as an older entry may have them.
    await service.db.update(person).set({ departmentId: null, gender: null }).where(eq(person.id, row.id));
    const found = await record(kestrin, login);
    // The state that both forms started from. Fields without a value stand in it as a form would
    // send them: 0 for no department, empty texts for the rest.
    const loaded = { ...found, classId: 0, loginTypeId: "", reportToStr: "" } as Partial<Loose<SentPerson>>;
    await edit(
      kestrin,
      login,
      { classId: 0, firstName: "Thomas", grade: 2, address1: "1 Quay" },
      { before: loaded },
    );
    // This form still says "Tom" and has the old address. Both equal `loaded`, so they are no
    // change of the sender and must not undo the colleague's edit. The missing department passes
    // for the same reason, whereas a new person with `classId` 0 is refused.
    expect(await codeOf(edit(kestrin, login, { ...loaded, lastName: "Evans-Roy" }, { before: loaded }))).toBe(
      100,
    );
    const after = await stored(login);
    expect(after.person).toMatchObject({ firstName: "Thomas", lastName: "Evans-Roy", address1: "1 Quay" });
    expect(after.person).toMatchObject({ departmentId: null, gender: null });
    // The display name joins the first name from one form with the last name from the other, so it
    // has to be built from the merged row and not from what was sent.
    expect(after.account).toMatchObject({ userName: "Thomas Evans-Roy", userTypeId: 2 });
    // The number is stored in its international form: blanks go, and so does the "(0)", which is
    // dialled only within the country.
    expect(after.account.notificationMobile).toBe("+442079460958");
  });

  test("adds a superior beside the one whom a colleague has chosen since", async () => {
    const email = "member@norvale.example";
    const own = String(operator.userId);
    await add(operator, email, { reportToStr: "103" });
    const choose = (reportToStr: string) =>
      edit(operator, email, { reportToStr }, { before: { reportToStr: "103" } });
    // Both forms were opened when only 103 was stored. The first adds 104, which makes 103 and
    // 104. The second takes 103 away and adds the operator, which leaves 104 and the operator.
    // Storing the second list as sent would lose 104.
    await choose("103,104");
    await choose(own);
    const { reportToId } = (await record(operator, email)) ?? {};
    expect(reportToId?.split(",").sort()).toEqual(["104", own].sort());
  });

  test("keeps an inactive department and an inactive superior, and gives them to nobody else", async () => {
    const { account: lead, person } = await add(kestrin, "lead@k.example", { grade: 2 }).then(() =>
      stored("lead@k.example"),
    );
    // Has to come before the lead and the department become inactive, since afterwards neither can
    // be given to anybody.
    await add(kestrin, "led@k.example", { reportToStr: String(lead.id) });
    await edit(kestrin, "lead@k.example", { active: "N" });
    expect(await codeOf(add(kestrin, "late@k.example", { reportToStr: String(lead.id) }))).toBe(400);
    await service.db
      .update(department)
      .set({ active: false })
      .where(eq(department.id, person.departmentId ?? 0));
    // An edit that does not touch the superior or the department is not checked against what may
    // be chosen today. Without that exception, nobody could correct the entries of people who
    // still have an inactive one.
    expect(await codeOf(edit(kestrin, "led@k.example", { lastName: "Stays" }))).toBe(100);
    expect(await codeOf(add(kestrin, "late@k.example", { classId: person.departmentId ?? 0 }))).toBe(203);
    expect(await codeOf(add(operator, "late@k.example", { classId: person.departmentId ?? 0 }))).toBe(203);
  });

  test("of type or flag moves the built-in role", async () => {
    const lena = await service.as("lena");
    // The flag wins over the user type in `builtInRoleOf`: type 3 with `isAdmin` gives the
    // administrator's role. Once the flag is gone, the same type gives the manager's, which has
    // the inbox but not the page for roles. Lena's session dates from before both changes and
    // still sees them.
    await edit(operator, "lena", { grade: 3, isAdmin: true });
    expect(await pagesOf(lena)).toContain("manageRole");
    await edit(operator, "lena", { isAdmin: false });
    expect((await pagesOf(lena)).filter((page) => ["inbox", "manageRole"].includes(page))).toEqual(["inbox"]);
  });

  /** `active` is the present flag. */
  const flip = ({ person }: Stored, active: "Y" | "N") =>
    operator.call(configuration, "statusUpdatePoi", { userId: 0, clientId: 11, poiId: person.id, active });

  test("to inactive ends the sessions for good and drops the devices", async () => {
    const tobias = await service.as("reporter2");
    await service.db.insert(pushDevice).values({ token: "t", platform: "android", accountId: 102 });
    // "Y" is what the person is now, so this call makes him inactive.
    expect(await flip(await stored("reporter2"), "Y")).toMatchObject({ modifyStatus: true });
    expect(await lastNames(operator, { lastName: "Okafor" })).toEqual([]);
    expect(await lastNames(operator, { lastName: "Okafor", active: "-1" })).toEqual(["Okafor"]);
    expect(await flip(await stored("reporter2"), "N")).toMatchObject({ modifyStatus: true });
    // The account is active again by now, but the session from before is not revived. He has to
    // sign in anew.
    expect(await codeOf(tobias.call(configuration, "getGrade", { clientId: 11 }))).toBe(401);
    expect(await service.db.select().from(pushDevice).where(eq(pushDevice.accountId, 102))).toEqual([]);
  });

  test("to active tells who stays inactive, since the address has passed on", async () => {
    // An address is free again once its holder is inactive, so the second person below can take
    // it. From then on the first one cannot come back without a clash.
    await add(operator, "desk@norvale.example");
    const former = await stored("desk@norvale.example");
    await flip(former, "Y");
    await add(operator, "desk@norvale.example", { firstName: "Omar" });
    // `status` is the wanted state, while `flip` takes the present one: "Y" here and "N" in the
    // next call both ask for active.
    expect(await changeSeveral([former], { status: "Y" })).toBe(203);
    expect(await flip(former, "N")).toMatchObject({ messageKey: "people_stillInactive" });
    // Both were added with the same last name, so a single hit shows that only the newer one is
    // active.
    expect(await lastNames(operator, { searchWord: "%desk@%" })).toEqual(["Newton"]);
  });

  test("is refused for oneself, a circle, the operator and the last administrator", async () => {
    expect(await codeOf(edit(kestrin, "admin.k", { lastName: "Self" }))).toBe(400);
    expect(await codeOf(edit(operator, "manager", { reportToStr: "104" }))).toBe(400);
    expect(await codeOf(edit(operator, "manager", { reportToStr: "103" }))).toBe(400);
    await add(operator, "second@norvale.example", { grade: 3, isAdmin: true });
    expect(await codeOf(edit(await service.as("second@norvale.example"), "admin", { active: "N" }))).toBe(
      400,
    );
    // Three ways to lose the rights: leaving, giving up the flag, and a user type that cannot have
    // it. The administrators added above do not help, because they belong to client 11 and each
    // client needs one of its own.
    for (const loss of [{ active: "N" as const }, { isAdmin: false }, { grade: 2 }])
      expect(await edit(operator, "admin.k", loss, { clientId: 12 })).toMatchObject({
        responseCode: 400,
        messageKey: "people_lastAdministrator",
      });
  });

  test("puts whoever steps down under a successor who has reported to them", async () => {
    const [founder, successor] = ["founder@norvale.example", "successor@norvale.example"];
    await add(operator, founder, { grade: 3 });
    await add(operator, successor, { grade: 3, reportToStr: String((await stored(founder)).account.id) });
    const reportToStr = String((await stored(successor)).account.id);
    // As a manager the founder is still the successor's superior, so the new link would close a
    // circle.
    expect(await codeOf(edit(operator, founder, { reportToStr }))).toBe(400);
    // With the step down to team lead, the successor's link to the founder is dropped in the same
    // change. That opens the circle, and the founder can then be put under the successor.
    expect(await codeOf(edit(operator, founder, { grade: 2, reportToStr }))).toBe(100);
    expect(await record(operator, successor)).toMatchObject({ reportToId: "" });
  });

  type Stored = Awaited<ReturnType<typeof stored>>;
  // The tests above may call this although it is defined below them: their bodies run only after
  // the whole `describe` block has been read. `values` is spread last and so overrides the fields
  // that stand for no change.
  const changeSeveral = (people: Stored[], values: object) => {
    const place = { clientId: 11, projectId: 21, languageId: 1, loginTypeId: "", reportTo2: "-1" };
    const poi = {
      poiId: 0,
      ...place,
      poiStrId: people.map(({ person }) => `${person.id},`).join(""),
      ...values,
    };
    return codeOf(operator.call(configuration, "getMultuUserChange", { clientId: 11, poi }));
  };

  test("starts from what a registration has made of the entry while the change waited for it", async () => {
    const { accountId, loginName } = await addReporter(service);
    const poiId = (await stored(loginName)).person.id;
    const { db } = service;
    // Only builds the statement. Drizzle sends it when it is awaited, which the mock puts off
    // until the right moment.
    const register = db.update(account).set({ userTypeId: 2 }).where(eq(account.id, accountId));
    // Stands in for the call that locks the rows. As `membersToChange` awaits its lock, the
    // registration's update runs instead, just as if it had finished while the change was waiting.
    // Reading the members before the lock would still give the old user type.
    const locking = vi.spyOn(db, "execute").mockReturnValueOnce(register as never);
    const reach = { caller: { isAdmin: true } as Caller, clientId: 11 };
    expect(await membersToChange(db, reach, [poiId])).toMatchObject([{ userTypeId: 2 }]);
    expect(locking).toHaveBeenCalledOnce();
    // `db` is shared by the whole run, so the spy has to go.
    locking.mockRestore();
  });

  test("of several leaves alone what it does not name", async () => {
    const people = await Promise.all(["samuel", "teamlead"].map(stored));
    await edit(operator, "teamlead", { active: "N" });
    const before = await Promise.all([record(operator, "samuel"), record(operator, "teamlead")]);
    // Either of the two may lack a department, so the first one found is taken for both.
    const classId = Number(before.find((one) => one?.classId)?.classId);
    expect(await changeSeveral(people, { classId })).toBe(100);
    const after = await Promise.all([record(operator, "samuel"), record(operator, "teamlead")]);
    expect(after).toEqual(
      before.map((one) => ({ ...one, classId: String(classId), className: expect.any(String) })),
    );
    // Also makes the team lead active again for the tests that follow.
    expect(await changeSeveral(people, { status: "Y" })).toBe(100);
  });

  test("to another user type ends an administrator's rights", async () => {
    await add(operator, "third@norvale.example", { grade: 3, isAdmin: true });
    const third = await stored("third@norvale.example");
    expect(await changeSeveral([third], { gradeId: 1 })).toBe(100);
    expect(await record(operator, "third@norvale.example")).toMatchObject({
      isAdmin: false,
      gradeName: "Employee",
    });
    // Going back to manager does not bring the flag back: it has been removed from the account,
    // not just hidden by the lower type.
    expect(await codeOf(edit(operator, "third@norvale.example", { grade: 3 }))).toBe(100);
    expect(await record(operator, "third@norvale.example")).toMatchObject({ isAdmin: false });
  });

  test("of several is all or nothing", async () => {
    const [aisha, pavel, foreign] = [
      await stored("aisha"),
      await stored("pavel"),
      await stored("reporter.k"),
    ];
    const classId = aisha.person.departmentId ?? 0;
    const change = (people: Stored[], reportTo1 = "104") =>
      changeSeveral(people, { gradeId: 2, classId, reportTo1, status: "Y" });
    const before = await record(operator, "pavel");
    // The first call fails on a person of another client, the second on a superior of another
    // client. Pavel is a valid target in both, so any change written before the refusal would show
    // in his record.
    expect([await change([pavel, foreign]), await change([aisha, pavel], "111")]).toEqual([404, 400]);
    expect(await record(operator, "pavel")).toEqual(before);
    expect(await change([aisha, pavel])).toBe(100);
    expect(await record(operator, "pavel")).toMatchObject({
      loginName: "Team Lead",
      classId: String(classId),
      reportToId: "104",
    });
  });

  test.each([
    ["Y", 1],
    ["N", 0],
  ])(
    "of several, to more rights and the status %s, mails %i link for a new password",
    async (status, count) => {
      // Starts from the opposite status, so that each row really changes it. A link is mailed only
      // to somebody who can use the account afterwards.
      const { loginName, emailId } = await addReporter(service, {
        active: status === "N",
        hasLinkPassword: true,
      });
      expect(await changeSeveral([await stored(loginName)], { gradeId: 2, status })).toBe(100);
      expect(await mailsTo(emailId)).toHaveLength(count);
    },
  );

  test("is refused for so many people and superiors that others would wait", async () => {
    const people = Array.from({ length: 101 }, (_, id) => ({ person: { id } }) as Stored);
    // 101 people are refused for their number. With 100 the request gets past that limit and fails
    // only because the ids are not all found, which places the limit exactly.
    expect([await changeSeveral(people, {}), await changeSeveral(people.slice(1), {})]).toEqual([400, 404]);
    // Both lists are short, but each person would get each superior: 150 times 150 makes 22500
    // links.
    const ids = Array.from({ length: 150 }, (_, id) => id);
    await expect(setSuperiors(service.db, 11, ids, ids)).rejects.toThrow("too much at once");
  });
});

describe("who is no administrator", () => {
  // A manager of project 21 without the administrator flag. The tests below share this account,
  // and one of them takes its menus away, so whatever needs them has to stand before it.
  beforeAll(() => add(operator, "local@norvale.example", { grade: 3 }, 21));

  test("a manager sees all who work in his company, and is told before whom he cannot change", async () => {
    const local = await service.as("local@norvale.example");
    const entries = async (projectId: number, caller = local) => {
      const { poi = [] } = await caller.call(configuration, "getPois", { ...anyCriteria, projectId });
      return Object.fromEntries(poi.map((entry) => [entry.lastName, entry.isReached]));
    };
    // All three are listed, since they work in this company; `false` marks those whom the manager
    // sees but cannot change.
    expect(await entries(21)).toMatchObject({ Lindqvist: true, Nair: false, Brandt: false });
    // Helen Brandt's own company is the other one.
    expect(await entries(22, operator)).toMatchObject({ Brandt: true });
    const reasons = [];
    // An empty reason means that the entry can be changed. The others are cut to 21 characters,
    // enough to tell them apart.
    for (const login of ["reporter", "manager", "admin", "local@norvale.example"])
      reasons.push((await record(local, login))?.whyUnchangeable.slice(0, 21));
    expect(reasons).toEqual(["", "Only an administrator", "Only an operator can ", "You cannot change you"]);
    expect(await record(local, "aisha")).toBeUndefined();
    // Whoever is visible but out of reach gives 400. Somebody who is not even visible, as in the
    // next line, gives 404, so that the answer does not tell that the entry exists.
    expect(await codeOf(edit(local, "manager", { reportToStr: String(local.userId) }))).toBe(400);
    expect(await codeOf(edit(local, "aisha", { reportToStr: String(local.userId) }))).toBe(404);
    expect(await codeOf(add(local, "plant@norvale.example", {}, 22))).toBe(404);
    expect(await codeOf(edit(manager, "reporter", { isAdmin: true }))).toBe(403);
    expect(await codeOf(edit(manager, "reporter", { cellPhone: "12345" }))).toBe(100);
  });

  test("a manager cannot take over somebody who looks after the inboxes of another project", async () => {
    await add(operator, "peer@norvale.example", { grade: 3 }, 21);
    const reportToStr = String((await stored("peer@norvale.example")).account.id);
    // Makes the peer the superior of somebody in project 22, where the local manager has no say.
    // From then on the peer's address decides over more than the local manager's own project.
    await add(operator, "far@norvale.example", { grade: 2, reportToStr }, 22);
    const local = await service.as("local@norvale.example");
    expect(await record(local, "peer@norvale.example")).toMatchObject({ passwordChangedStatus: "N" });
    // Whoever sets the address could receive the peer's mails, so only harmless fields such as the
    // phone number stay open.
    expect(await codeOf(edit(local, "peer@norvale.example", { email: "own@norvale.example" }))).toBe(400);
    expect(await codeOf(edit(local, "peer@norvale.example", { cellPhone: "12345" }))).toBe(100);
  });

  test("a manager has the user list in the menu, and loses its requests with the entry", async () => {
    const local = await service.as("local@norvale.example");
    expect(await pagesOf(local)).toContain("poi");
    // `managerId` is the id of a module here, as in `modules`. The one ticked entry replaces what
    // the role gave in that module.
    const inboxOnly = { assignedMenus: "256", managerId: 1, userId: local.userId };
    await operator.call(administration, "assignUserPermissions", inboxOnly);
    expect(await codeOf(local.call(configuration, "getPois", anyCriteria))).toBe(403);
    expect(await codeOf(edit(local, "reporter", { cellPhone: "12345" }))).toBe(403);
  });

  test("the menu entry for members leads nobody to concerns", async () => {
    const reporter = await service.as("reporter");
    await operator.call(administration, "assignUserPermissions", {
      assignedMenus: "521",
      managerId: 1,
      userId: 101,
    });
    // Keeps the administrator flag out of the form, because sending it would be refused for that
    // reason alone and hide what is tested here.
    const asMember = { isAdmin: undefined };
    expect(await codeOf(edit(reporter, "stakeholder", { ...asMember, cellPhone: "12345" }))).toBe(100);
    expect(await codeOf(edit(reporter, "stakeholder", { ...asMember, grade: 3 }))).toBe(403);
    const onlyManagers = "Only a manager or an administrator can change the entry of a team lead or manager.";
    expect(await record(reporter, "teamlead")).toMatchObject({ whyUnchangeable: onlyManagers });
    expect(await codeOf(edit(reporter, "teamlead", { ...asMember, grade: 1 }))).toBe(400);
    expect(await codeOf(add(reporter, "mine@norvale.example"))).toBe(403);
  });
});

test("sending credentials repeats the mail and resets nothing", async () => {
  const before = await stored("reporter.k");
  const poi = { poiId: 0, clientId: 12, projectId: 23, languageId: 1, poiStrId: String(before.person.id) };
  expect(await codeOf(manager.call(configuration, "sendCredentialsToUser", { clientId: 11, poi }))).toBe(404);
  await kestrin.call(configuration, "sendCredentialsToUser", { clientId: 12, poi });
  await kestrin.call(configuration, "getPoisSendCreditionals", { ...anyCriteria, lastName: "Weiss" });
  await operator.call(configuration, "sendSupportCredentials", { clientId: 12 });
  const counts = [];
  for (const name of ["reporter.k", "admin.k", "manager.k"])
    counts.push((await mailsTo(`${name}@kestrin.example`)).length);
  // The first call writes to reporter.k alone, the second to everybody named Weiss, who is the
  // same person, and the third to the client's administrator. That makes 2, 1 and 0. The manager's
  // refused attempt adds nothing.
  expect(counts).toEqual([2, 1, 0]);
  // Without the `m` flag, `.*$` reaches only the end of the text, so the hint has to stand in the
  // last line. It names the page that the person's role opens.
  expect((await mailsTo("reporter.k@kestrin.example"))[0]?.body).toMatch(/under “Messages”.*$/);
  expect((await mailsTo("admin.k@kestrin.example"))[0]?.body).toMatch(/under “Inbox”.*$/);
  // Compares the whole rows of account and person, so a new password hash would show as well.
  expect(await stored("reporter.k")).toEqual(before);
});

test("the help desk finds people in every client for the operator, and in the own one for others", async () => {
  // Sends the form with everything left open except what `more` names, and returns one column of
  // each row found. If there are no rows in the answer, the response code comes back instead, so a
  // refusal can be compared in the same way.
  const search = async (caller: Person, imode: number, more: object, column = "USER EMAILID") => {
    const body = {
      imode,
      firstname: "",
      lastname: "",
      email: "",
      clientId: -1,
      projectId: -1,
      loginname: "",
      ...more,
    };
    const { row, responseCode } = await caller.call(administration, "getHelpDeskSearchResult", body);
    return (
      row?.map(({ cell }) => cell.find(({ columnName }) => columnName === column)?.columnData) ?? responseCode
    );
  };
  expect(await search(operator, 1, { firstname: "samuel" })).toEqual([
    "expired.k@kestrin.example",
    "samuel@norvale.example",
  ]);
  // The same search as above without a client: the limit to the own client comes from the caller,
  // not from the form.
  expect(await search(kestrin, 1, { firstname: "samuel" })).toEqual(["expired.k@kestrin.example"]);
  expect(await search(kestrin, 6, { projectId: 23, loginname: "reporter" }, "REPORT TO EMAIL")).toEqual([
    "manager.k@kestrin.example",
  ]);
  expect(await search(kestrin, 3, {}, "CLIENTID")).toEqual(["12"]);
  expect(await search(operator, 4, { clientId: 12 }, "SUPPORT USERS")).toEqual(["admin.k@kestrin.example"]);
  // Naming another client, or in the next line one of its projects, is refused outright and not
  // answered with an empty result.
  expect(await search(kestrin, 4, { clientId: 11 })).toBe(404);
  expect(await search(kestrin, 2, { projectId: 21 })).toBe(404);
});
