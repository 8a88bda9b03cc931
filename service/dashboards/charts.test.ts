/*
 * Tests the dashboard charts through the service by comparing them with counts taken directly from
 * the concerns. `load` asks for all panels, `rowsIn` and `panel` pick one as plain rows, and
 * `exported` downloads the same figures as a spreadsheet, so panel, file and table can be held
 * against each other. The first group covers figures, dates and exports, the second what each role
 * may count, and the last test the stored tally behind the charts. One service is shared and
 * several tests change its data, so expected values are mostly counted afresh instead of written
 * down.
 */
import { read, utils } from "@e965/xlsx";
import { eq, sql } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import type { GraphWiseData } from "../../contract/dashboards";
import { datasetNames } from "../../contract/panels";
import type { Request } from "../../contract/subjects";
import { project } from "../tables/clients";
import { concern } from "../tables/concerns";
import { concernTally } from "../tables/dashboards";
import { account } from "../tables/people";
import { triggers } from "../tables/triggers";
import { addConcern } from "../testing/concerns";
import { type Person, startTestService, type TestService } from "../testing/service";
import { changeRow } from "./rows";

const root = "restChartWsUrl";
type Asked = Partial<Request<typeof root, "loadBqThrumwellGraphs">>;

let service: TestService;
let manager: Person;
beforeAll(async () => {
  service = await startTestService();
  manager = await service.as("manager");
});
afterAll(() => service.close());

/**
 * A request that narrows nothing within project 21: "-1" stands for every value of a list, and the
 * text "null" for an open date. Tests override single fields.
 */
const all = {
  clientId: 11,
  projectId: 21,
  projectGroupId: 31,
  parentId: 0,
  userId: 0,
  parameter8: 1,
  fromDate: "null",
  toDate: "null",
  categoryType: "-1" as const,
  text: "-1",
  parameter4: "-1",
  parameter5: "-1",
  parameter6: "-1",
  parameter7: "-1",
};
const load = (person: Person, asked: Asked = {}) =>
  person.call(root, "loadBqThrumwellGraphs", { ...all, ...asked });
/**
 * Gives a row as its cell texts, with the label first. A panel that is missing or has no rows
 * gives an empty list, so the two look the same to a test.
 */
const rowsIn = (data: GraphWiseData | undefined, code: string) =>
  (data?.find(({ titleCode }) => titleCode === code)?.rowItems ?? []).map(({ columnItems }) =>
    columnItems.map((item) => item.graphDataColumnDetail.columnData),
  );
const panel = async (code: string, asked?: Asked, person = manager) =>
  rowsIn((await load(person, asked)).graphWiseData, code);
/**
 * Leaves out the label of each row and adds up all other cells, which arrive as texts. The rows
 * ["May 2019", "0"] and ["Jun 2019", "1"] make 1.
 */
const sumOf = (rows: unknown[][]) =>
  rows.flatMap((row) => row.slice(1)).reduce<number>((a, b) => a + Number(b), 0);
/**
 * An omitted person is passed on as undefined, which makes `panel` fall back to the manager.
 */
const total = async (asked?: Asked, person?: Person) => sumOf(await panel("PCHRT2", asked, person));

/** Straight from the concerns. The demo's projects are in London. */
async function counted(where: string) {
  // The cast to int matters: a plain count is a bigint, which the driver would hand over as text,
  // and comparing it with a number would fail.
  const [row] = await service.db
    .select({ count: sql<number>`count(*)::int` })
    .from(concern)
    .where(sql.raw(where));
  return row?.count;
}
const isPositive = "category_id in (select id from category where type = 'Positive')";

const exportOnly = { parameter3: "-1", filterData: "-1", procedureImode: "1", procedureName: "" };

/**
 * Gives the rows of the first sheet, headings included, or the response code if the answer names
 * no file. Callers that expect rows therefore cast the result.
 */
async function exported(
  person: Person,
  titleValue: string,
  asked: Asked = {},
  {
    name = "exportGraphDataToExcel" as "exportGraphDataToExcel" | "graphDataExport",
    procedureName = "",
  } = {},
) {
  // `exportOnly` and the fields after it win over `asked`. The slash in the file name checks that
  // a name cannot break the path of the download.
  const answer = await person.call(root, name, {
    ...all,
    ...asked,
    ...exportOnly,
    procedureName,
    titleValue,
    exportFileName: "a/b",
  });
  if (!answer.fileName) return answer.responseCode;
  // The file is fetched with the same person's cookie, as a browser would do.
  const file = await service.app.inject({
    url: new URL(answer.fileName).pathname,
    headers: { cookie: person.cookie },
  });
  // A spreadsheet of this kind is a zip archive, and those start with "PK".
  expect(file.rawPayload.toString("latin1", 0, 2)).toBe("PK");
  const { SheetNames, Sheets } = read(file.rawPayload);
  expect(SheetNames).toEqual(asked.parameter8 === 7 ? ["Daten", "Auswahl"] : ["Data", "Selection"]);
  return utils.sheet_to_json<unknown[]>(Sheets[SheetNames[0] ?? ""] ?? {}, { header: 1 });
}

describe("the figures", () => {
  const ago = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString().slice(0, 10);
  // Some 200 days back lies a month that is over, whatever the day on which the tests run.
  const [year, month] = ago(200).split("-");

  // The ranges start and end within months, on their borders and far beyond the data, to catch
  // days lost or counted twice at the edges. The 27th exists in every month.
  test.each([
    [ago(400), ago(37)],
    [ago(45), ago(40)],
    [`${year}-${month}-01`, ago(0)],
    [`${year}-${month}-02`, `${year}-${month}-27`],
    [`${Number(year) - 1}-01-01`, `${Number(year) - 1}-12-31`],
    ["1900-01-01", "9999-12-31"],
  ])("from %s to %s, every panel adds up to the concerns themselves", async (fromDate, toDate) => {
    // A concern belongs to its day in London, so the expected count has to convert the moment
    // before comparing dates.
    const day = "(created_at at time zone 'Europe/London')::date";
    const expected = await counted(`project_id = 21 and ${day} between '${fromDate}' and '${toDate}'`);
    const { graphWiseData } = await load(manager, { fromDate, toDate });
    // Four panels split the same concerns in different ways, so each must add up to the same
    // number.
    expect([1, 2, 3, 4].map((n) => sumOf(rowsIn(graphWiseData, `PCHRT${n}`)))).toEqual(
      Array(4).fill(expected),
    );
  });

  test("each list and the category type narrow them; an empty list or unknown ids select nothing", async () => {
    const inputs = (await manager.call(root, "loadThrumwellInputs", all)).graphWiseData;
    // The first cell of the second row of each input list, used as an id below.
    const [category, location] = ["PINPUT3", "PINPUT4"].map((code) => rowsIn(inputs, code)[1]?.[0]);
    // Each case pairs a request with the SQL condition it should amount to. The "x" beside a real
    // category must be ignored, not spoil the whole list.
    const cases: [Asked, string][] = [
      [{ text: `${category},x` }, `category_id = ${category}`],
      [{ parameter4: String(location) }, `location_id = ${location}`],
      [{ parameter5: "New,Junk" }, "status in ('New', 'Junk')"],
      [{ categoryType: "Positive" }, isPositive],
    ];
    for (const [asked, where] of cases) {
      // Without this, a filter that selects nothing on both sides would pass as 0 = 0.
      expect(await total(asked)).toBeGreaterThan(0);
      expect(await total(asked)).toBe(await counted(`project_id = 21 and ${where}`));
    }
    // None of these may be read as "everything". The second holds a piece of SQL and a number too
    // large for a 32-bit integer, and neither may cause an error.
    for (const asked of [{ text: "" }, { parameter4: "1 or true,99999999999" }, { parameter5: "Lost" }])
      expect(await panel("PCHRT2", asked)).toEqual([]);
  });

  test("what is left after narrowing keeps its place, and so its colour, in every panel", async () => {
    // Maps each name to its place. The first cell of a row is known by its own text and the others
    // by their column, and cells without a place are left out.
    const places = async (asked: Asked) => {
      const { graphWiseData = [] } = await load(manager, asked);
      const cells = graphWiseData.flatMap(({ titleCode, rowItems }) =>
        (rowItems ?? []).flatMap(({ columnItems }) =>
          columnItems.map(({ graphDataColumnDetail: { columnName, columnData, place } }, i) => ({
            name: `${titleCode} ${i === 0 ? columnData : columnName}`,
            place,
          })),
        ),
      );
      return new Map(cells.flatMap(({ name, place }) => (place ? [[name, place]] : [])));
    };
    const whole = await places({});
    const inputs = (await manager.call(root, "loadThrumwellInputs", all)).graphWiseData;
    // The last category would be the one to move if places were numbered only after narrowing.
    const last = rowsIn(inputs, "PINPUT3").at(-1)?.[0];
    for (const asked of [
      { text: String(last) },
      { categoryType: "Positive" as const },
      { parameter5: "Closed" },
    ]) {
      const narrowed = await places(asked);
      // Makes sure that the loop below has something to compare.
      expect(narrowed.size).toBeGreaterThan(3);
      for (const [name, place] of narrowed) expect([name, place]).toEqual([name, whole.get(name)]);
    }
  });

  test("the range bounds the points: every month but for empty years before the first, and the last 31 days", async () => {
    // Any 1,000 days in a row touch at least 33 calendar months.
    expect(await panel("PCHRT1", { fromDate: ago(1000), toDate: ago(0) })).toSatisfy(
      (rows) => rows.length >= 33,
    );
    const whole = await panel("PCHRT1");
    // Moves the start twelve years before the first point. Those years are empty and must add no
    // points.
    const earlier = new Date(`${whole[0]?.[0]} 1 UTC`);
    earlier.setUTCFullYear(earlier.getUTCFullYear() - 12);
    expect(await panel("PCHRT1", { fromDate: earlier.toISOString().slice(0, 10) })).toEqual(whole);
    // The first range has 299 days, of which 31 are kept. The second has 11 - 2 + 1 = 10, and all
    // of them are shown.
    expect(await panel("PCHRT8", { fromDate: ago(300), toDate: ago(2) })).toHaveLength(31);
    expect(await panel("PCHRT8", { fromDate: ago(11), toDate: ago(2) })).toHaveLength(10);
  });

  test("the file of the days has all of them, also those that the panel has no room for", async () => {
    const asked = { fromDate: ago(300), toDate: ago(2) };
    // The first row holds the headings. Both ends count, hence 300 - 2 + 1 = 299 rows.
    const [, ...rows] = (await exported(manager, "PCHRT8", asked)) as unknown[][];
    expect(rows).toHaveLength(299);
    expect(sumOf(rows)).toBe(await total(asked));
    const [, ...ever] = (await exported(manager, "PCHRT8")) as unknown[][];
    expect(sumOf(ever)).toBe(await total());
  });

  test("reports that came in stand beside those closed by now, unless closed ones are left out", async () => {
    // The headings alone show which columns the file has. "New,Junk" leaves closed reports out, so
    // their column would have nothing to show.
    const headings = async (parameter5: string) =>
      ((await exported(manager, "PCHRT5", { parameter5 })) as unknown[][])[0];
    expect(await headings("-1")).toEqual(["Month", "Received", "Closed by now"]);
    expect(await headings("New,Junk")).toEqual(["Month", "Received"]);
  });

  test("an account counts from the day on which it was made in its project", async () => {
    // 23:30 UTC on 31 May is already 00:30 on 1 June in London, where summer time applies.
    const createdAt = new Date("2019-05-31T23:30:00Z");
    await service.db.update(account).set({ createdAt }).where(eq(account.id, 101));
    // May is listed although its count is zero, because the range asks for it.
    expect(await panel("PCHRT6", { fromDate: "05/01/2019", toDate: "06/30/2019" })).toEqual([
      ["May 2019", "0"],
      ["Jun 2019", "1"],
    ]);
    // Above 36 months there are years.
    expect((await panel("PCHRT6"))[0]).toEqual(["2019", "1"]);
  });

  // A day that does not exist, a month 31 and a start after the end. The first two share a
  // message, the last has its own.
  test.each([
    [{ fromDate: "02/30/2026" }, "chart_wrongDate"],
    [{ toDate: "31/12/2026" }, "chart_wrongDate"],
    [{ fromDate: "02/02/2026", toDate: "02/01/2026" }, "chart_reversedDates"],
  ])("%j is refused in words", async (asked, messageKey) => {
    expect(await load(manager, asked)).toMatchObject({ responseCode: 400, messageKey });
  });

  // Two endpoints lead to one table: the first names the panel by its code, the second through its
  // dataset.
  test.each([
    ["exportGraphDataToExcel", "PCHRT1", ""],
    ["graphDataExport", "graph1", "categoryByMonth"],
  ] as const)("%s holds the panel's table, in the reader's language", async (name, title, procedureName) => {
    const asked = { parameter8: 7, categoryType: "Negative" as const, parameter5: "Closed" };
    const [headings, ...rows] = (await exported(manager, title, asked, {
      name,
      procedureName,
    })) as unknown[][];
    expect(headings?.slice(0, 2)).toEqual(["Monat", "Mobbing oder Belästigung"]);
    // The panel writes out the month that the file holds as a date.
    expect(rows.every(([month]) => typeof month === "number")).toBe(true);
    // The file holds numbers where the panel has texts, so both are compared as texts and without
    // the month.
    const figures = (table: unknown[][]) => table.map((row) => row.slice(1).map(String));
    expect(figures(rows)).toEqual(figures(await panel("PCHRT1", asked)));
  });

  // A title that the service knows is translated, one of the reader's own is kept, and a blank one
  // gets a general name.
  test.each([
    ["Message status", "Status der Meldungen.xlsx"],
    ["Our own title", "Our own title.xlsx"],
    [" ", "Diagramm.xlsx"],
  ])("the export of %s is named as a German reader sees its panel", async (exportFileName, name) => {
    const { fileName = "" } = await manager.call(root, "exportGraphDataToExcel", {
      ...all,
      ...exportOnly,
      parameter8: 7,
      titleValue: "PCHRT2",
      exportFileName,
    });
    expect(decodeURIComponent(fileName).split("/").at(-1)).toBe(name);
  });

  test("an unknown dataset empties its own panel only", async () => {
    // Every plain object inherits a "constructor", so a careless lookup by name would find
    // something instead of nothing.
    await changeRow(service.db, 32, "PCHRT1", { procedureName: "constructor" });
    const asked = { projectId: 22, projectGroupId: 32 };
    expect([await panel("PCHRT1", asked), await exported(manager, "PCHRT1", asked)]).toEqual([[], 200]);
    // The remaining panels must still count the whole project.
    expect(await total(asked)).toBe(await counted("project_id = 22"));
  });
});

describe("who counts what", () => {
  // The last entry is the condition on concerns that the person's total should match; "false"
  // means none at all. A project id of -1 asks for everything within reach, which is the whole
  // client for a manager but one project for a team lead.
  test.each<[string, Asked, string]>([
    ["manager", { projectId: -1 }, "client_id = 11"],
    ["admin", { projectId: -1 }, "client_id = 11"],
    ["teamlead", { projectId: -1 }, "project_id = 21"],
    ["teamlead", { projectId: 22 }, "false"],
    ["admin", { projectId: 23 }, "false"],
    ["reporter", {}, "false"],
    ["stakeholder", {}, "false"],
    ["stakeholder.lead", { projectId: -1 }, `project_id = 21 and ${isPositive}`],
  ])("%s with %j: %s", async (login, asked, where) => {
    const person = await service.as(login);
    // Someone who may count nothing still gets a successful answer, only without figures.
    expect((await load(person, asked)).responseCode).toBe(100);
    expect(await total(asked, person)).toBe(await counted(where));
  });

  test("a reporter gets no rows and no file, and nobody the layout of another organisation", async () => {
    const reporter = await service.as("reporter");
    expect((await load(reporter)).graphWiseData).toEqual([]);
    expect([await exported(reporter, "PCHRT1"), await exported(reporter, "PCHRT6")]).toEqual([200, 200]);
    expect((await load(await service.as("admin"), { projectId: 23, projectGroupId: 33 })).responseCode).toBe(
      404,
    );
  });

  test("the cloud holds words of at least three concerns in scope, for responders only", async () => {
    // "quokka" is in all three texts and counts once in each, however often it is repeated.
    // "wombat" is in two and stays out, and so does "https", although it is in all three.
    for (const text of [
      "Quokka wombat https://1",
      "A quokka's quokka, a wombat https://2",
      "QUOKKA! https://3",
    ])
      await addConcern(service.db, { by: "code.k", text });
    const words = async (login: string, asked: Asked) =>
      (await (await service.as(login)).call(root, "loadWordCloud", { ...all, clientId: -1, ...asked })).words;
    const said = [{ word: "quokka", count: 3 }];
    expect(await words("code2.k", { projectId: -1 })).toEqual(said);
    // With more categories and locations than a query takes values.
    const many = sql`generate_series(1, 10000) n`;
    await service.db.execute(
      sql`insert into category (client_id, name, type) select 12, n, 'Negative' from ${many}`,
    );
    await service.db.execute(sql`insert into incident_location (client_id, name) select 12, n from ${many}`);
    expect(await words("code2.k", { projectId: -1 })).toEqual(said);
    // The range ends before the concerns were added.
    expect(await words("code2.k", { projectId: -1, toDate: "01/01/2020" })).toEqual([]);
    expect(await words("manager.k", { projectId: 25 })).toEqual([]);
    expect([await words("stakeholder", {}), await words("reporter", {})]).toEqual([[], []]);
  });

  test("no answer depends on who wrote an anonymous concern", async () => {
    // Collects the inputs, the word cloud and, by placing each dataset in one panel after the
    // other, every table and its file.
    const everything = async () => {
      const answers: unknown[] = [
        await manager.call(root, "loadThrumwellInputs", all),
        await manager.call(root, "loadThrumwellInputsByGraph", { ...all, graphLocation: "graph1" }),
        await manager.call(root, "loadWordCloud", all),
      ];
      for (const procedureName of datasetNames) {
        await changeRow(service.db, 31, "PCHRT7", { procedureName });
        answers.push(await panel("PCHRT7"), await exported(manager, "PCHRT7"));
      }
      return answers;
    };
    const before = await everything();
    // An empty answer would stay the same whatever was changed, and so prove nothing.
    expect(before).not.toContainEqual([]);
    // Gives all anonymous concerns another author and language. Any answer that used either would
    // now differ.
    await service.db
      .update(concern)
      .set({ reporterId: 104, languageId: 5 })
      .where(eq(concern.anonymous, true));
    expect(await everything()).toEqual(before);
  });
});

test("the tally follows moves, deletions and a new time zone, and is rebuilt where it is missing", async () => {
  const { db } = service;
  // In London this is still January, in Tokyo it is 08:30 on 1 February.
  const lateEvening = { createdAt: new Date("2020-01-31T23:30:00Z") };
  const [moved, deleted] = [await addConcern(db, lateEvening), await addConcern(db, lateEvening)];
  await db.update(concern).set({ status: "Closed", projectId: 22 }).where(eq(concern.id, moved));
  await db.delete(concern).where(eq(concern.id, deleted));
  // February 2020 had 29 days. The helper serves these two months only.
  const inMonth = (month: string, projectId: number) =>
    total({ projectId, fromDate: `${month}/01/2020`, toDate: `${month}/${month === "01" ? 31 : 29}/2020` });
  expect([await inMonth("01", 21), await inMonth("01", 22), await inMonth("02", 22)]).toEqual([0, 1, 0]);
  // The moved concern changes month with the time zone of its new project, without being touched
  // itself.
  await db.update(project).set({ timeZone: "Asia/Tokyo" }).where(eq(project.id, 22));
  expect([await inMonth("01", -1), await inMonth("02", -1), await inMonth("02", 22)]).toEqual([0, 1, 1]);

  // Rows that have come down to zero are left out, since a rebuilt tally need not contain them.
  const tally = async () =>
    new Set(
      (await db.select().from(concernTally)).filter(({ count }) => count).map((row) => JSON.stringify(row)),
    );
  const kept = await tally();
  await db.delete(concernTally);
  // The rules run twice over to show that a second run neither fails nor counts anything again.
  for (const rule of [...triggers, ...triggers]) await db.execute(rule);
  expect([...(await tally())].sort()).toEqual([...kept].sort());
});
