/*
 * Exercises the map server and the point lists over a started service with its database, asking as
 * different people. It covers the filter language, who gets which rows, concerns on the map, and
 * lists of points. The tests share one database and some change it for good, so their order
 * matters: the operator records are inserted once at the start, and later tests move concerns and
 * take away the projects of `maps`.
 */
import { eq, isNotNull } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { layerPath, type MapFeature, mapServicesPath } from "../../contract/map-services";
import { concern } from "../tables/concerns";
import { account, accountProject } from "../tables/people";
import { type Person, startTestService, type TestService } from "../testing/service";
import { pointLayers, servedLayers } from "./layers";
import { insertRows } from "./queries";

let service: TestService;
let maps: Person;
let manager: Person;
const records = layerPath("operatorRecords");

beforeAll(async () => {
  service = await startTestService();
  [maps, manager] = [await service.as("maps"), await service.as("manager")];
  // `COST` is unknown because one row holds a text in this number field, which no query may
  // stumble over.
  const record = (OPERATOR: string, COST: unknown, time: string, projectId = 21) => ({
    layer: records,
    projectId,
    time: new Date(time),
    attributes: { OPERATOR, COST },
  });
  // The times lie on edges: an hour before the new year, exactly at its start, and exactly at the
  // start of February. The fourth row belongs to another project, so a filter by project has
  // something to leave out.
  await insertRows(service.db, [
    record("O'Neil", 10, "2023-12-31T23:00Z"),
    record("Ada", 9, "2024-01-01T00:00Z"),
    record("Bo", "unknown", "2024-02-01T00:00Z"),
    record("Cy", 200, "2024-02-02T00:00Z", 22),
  ]);
});
afterAll(() => service.close());

/**
 * Sends the query as a form, as `values` may be too long for an address. They are spread last and
 * could replace `f`.
 */
async function query({ cookie }: Person, path: string, values: Record<string, string> = {}) {
  const answer = await service.app.inject({
    method: "POST",
    url: `/${mapServicesPath}${path}/query`,
    headers: { cookie, "content-type": "application/x-www-form-urlencoded" },
    payload: String(new URLSearchParams({ f: "geojson", ...values })),
  });
  // Refusals also arrive with status 200; their code stands in the body under `error`, which the
  // tests read.
  expect(answer.statusCode).toBe(200);
  return answer.json() as { features?: MapFeature[]; error?: { code: number } };
}

/**
 * Gives undefined rather than an empty list when the query was refused, so the two cannot be
 * confused.
 */
const operators = async (person: Person, values: Record<string, string>) =>
  (await query(person, records, values)).features?.map(({ properties }) => properties.OPERATOR);

describe("filters", () => {
  // `COST >=10` must compare numbers: as text, Ada's "9" would come after "10". AND binds closer
  // than OR, so the case with Bo and Ada finds only Bo, since Ada's cost is 9. A doubled quote
  // stays part of the text, so the last case looks for an odd name and finds nobody.
  test.each([
    ["1=1", ["O'Neil", "Ada", "Bo", "Cy"]],
    ["PROJECTID = 22", ["Cy"]],
    ["OPERATOR IN('O''Neil','Bo') AND PROJECTID=21", ["O'Neil", "Bo"]],
    ["COST >=10", ["O'Neil", "Cy"]],
    ["STARTDATE >='12-31-2023' AND STARTDATE <='01-01-2024'", ["O'Neil", "Ada"]],
    ["OPERATOR='Bo' OR OPERATOR='Ada' AND COST=10", ["Bo"]],
    ["((COST >=9 AND COST<=9) OR (COST >=200 AND COST<=300)) and PROJECTID=21", ["Ada"]],
    ["OPERATOR='x'' OR 1=1 --'", []],
  ])("%s", async (where, expected) => expect(await operators(manager, { where })).toEqual(expected));

  // Besides broken syntax, these include values of the wrong type, undeclared fields, the 30th of
  // February, a zero character, deep nesting and great length. The title shows only the index, as
  // some texts are long or unprintable.
  test.each([
    "",
    "PROJECTID = ",
    "()",
    "1=1)",
    "1=1; drop table account",
    "COST > 1",
    "COST='1'",
    "OPERATOR=1",
    "OPERATOR='",
    "OPERATOR IN()",
    "project_id=21",
    "constructor=1",
    "STARTDATE='02-30-2024'",
    "OPERATOR='\0'",
    `${"(".repeat(30)}1=1${")".repeat(30)}`,
    `1=1${" OR 1=1".repeat(2000)}`,
  ])("refuses %#", async (where) => expect((await query(manager, records, { where })).error?.code).toBe(400));

  test("time keeps its start and leaves out its end; outFields cuts; an unknown layer is an error", async () => {
    // Start and end in milliseconds. Ada's record lies exactly on the start and is found; Bo's
    // lies exactly on the end and is not.
    const time = `${Date.parse("2024-01-01")},${Date.parse("2024-02-01")}`;
    const { features } = await query(manager, records, { time, outFields: "COST" });
    // PROJECTID is missing too, so only the fields asked for are returned.
    expect(features?.map(({ properties }) => properties)).toEqual([{ COST: 9 }]);
    expect((await query(manager, records, { outFields: "secret" })).error?.code).toBe(400);
    expect((await query(manager, "No/such/MapServer/0")).error?.code).toBe(404);
  });
});

describe("who gets rows", () => {
  test("every layer: its own manager, but no stranger, reporter or other organisation", async () => {
    const [reporter, foreigner] = [await service.as("elin.maps"), await service.as("admin.k")];
    // Runs over the map itself, so a layer added there is tested without a change here.
    for (const [path, { isOpen }] of servedLayers) {
      const count = async (person: Person) => {
        // The OR checks that the caller's own restriction encloses the whole filter; joined
        // without brackets, the second half would let every row through.
        const { features, error } = await query(person, path, {
          where: "1=1 OR 1=1",
          outFields: "PROJECTID",
        });
        // A project without a map of its own has rows that say so.
        const found = features?.filter(({ properties }) => isOpen || Number(properties.PROJECTID) > 100);
        // Gives the error's code, or else 1 for some rows and 0 for none; -1 shows an answer with
        // neither rows nor error. The exact number of rows does not matter.
        return error?.code ?? Math.sign(found?.length ?? -1);
      };
      // The order matches the expected list below: manager of the data, stranger, reporter, other
      // organisation.
      const found = [
        await count(maps),
        await count(service.stranger),
        await count(reporter),
        await count(foreigner),
      ];
      // This layer has no rows in projects above 100, so even `maps` is expected to get 0.
      const hasDemoRows = path !== layerPath("facilities");
      expect(found, path).toEqual(isOpen ? [1, 1, 1, 1] : [Number(hasDemoRows), 401, 0, 0]);
    }
    // Pins the open layers to exactly two, both showing the rows of `countries`. Opening another
    // one makes this fail.
    expect([...servedLayers.values()].filter(({ isOpen }) => isOpen).map(({ name }) => name)).toEqual(
      Array(2).fill(layerPath("countries")),
    );
  }, 30_000);

  // Cy's record is in project 22, which the team lead does not get even without a filter.
  test("a team lead finds only the own projects, and the operator nothing of another client", async () => {
    expect(await operators(await service.as("teamlead"), {})).toEqual(["O'Neil", "Ada", "Bo"]);
    expect(await operators(await service.as("admin"), { where: "PROJECTID = 110" })).toEqual([]);
  });

  test("the point lists follow the same rule", async () => {
    const ask = async (person: Person, projectId = "112") => {
      const answer = await person.call("restWsUrl", "GeoMapConfiguration/getWaterPointDetailsList", {
        projectId,
        groupName: "-1",
      });
      // A refused call carries a code, a successful one a list, so one value tells both apart.
      return answer.responseCode ?? answer.waterPointsList?.length;
    };
    const others = [service.stranger, await service.as("elin.maps"), manager];
    // The 480 comes first to show that there are rows to withhold. Only the stranger is refused;
    // the others get an empty list.
    expect(await Promise.all([maps, ...others].map((person) => ask(person)))).toEqual([480, 401, 0, 0]);
    // Another project, an empty one and "-1" all give nothing: the word for all in other filters
    // does not open all projects.
    expect([await ask(maps, "107"), await ask(maps, ""), await ask(maps, "-1")]).toEqual([0, 0, 0]);
  });
});

test("a project that nobody has configured shows its concerns in its client's country", async () => {
  const read = async (path: string) =>
    (await query(manager, path, { where: "PROJECTID = 22" })).features?.map(({ properties }) => properties);
  expect(await read(layerPath("projectCountry"))).toEqual([{ PROJECTID: 22, COUNTRY: "United Kingdom" }]);
  // `toMatchObject` also compares the length of the list, so exactly one configured layer is
  // expected.
  expect(await read(layerPath("layerConfiguration", 1))).toMatchObject([
    { LAYERNAME: "socialmedia_voxtrel" },
  ]);
});

describe("located concerns", () => {
  const shown = async (person: Person, values = {}) =>
    (await query(person, layerPath("concerns"), values)).features?.map(({ id }) => id);

  test("no anonymous one, and none without a valid position", async () => {
    const located = await service.db
      .select()
      .from(concern)
      .where(eq(concern.projectId, 138))
      .orderBy(concern.id);
    const named = located.filter(({ anonymous }) => !anonymous).map(({ id }) => id);
    // Without at least one anonymous concern the next comparison would prove nothing.
    expect(named.length).toBeLessThan(located.length);
    expect(await shown(maps)).toEqual(named);
    // Positions are stored as text, so they can be empty or a word. The pair of zeros and a
    // latitude beyond 90 must be left out as well.
    const positions = [
      ["", ""],
      ["0", "0"],
      ["north", "12"],
      ["91", "12"],
      [null, null],
    ];
    for (const [i, [latitude, longitude]] of positions.entries())
      await service.db
        .update(concern)
        .set({ latitude, longitude })
        .where(eq(concern.id, named[i] ?? 0));
    // The first five named concerns now have bad positions, so just the rest may remain, in the
    // same order.
    expect(await shown(maps)).toEqual(named.slice(positions.length));
  });

  test("a slider selects them by time; they carry that of their project, which no device takes for its own", async () => {
    // 23:30 UTC on 30 June is already 00:30 on 1 July in the project's time, so the instant and
    // the shown date fall into different months.
    await service.db
      .update(concern)
      .set({ createdAt: new Date("2026-06-30T23:30Z") })
      .where(eq(concern.projectId, 138));
    const [june, july, august] = ["2026-06-01", "2026-07-01", "2026-08-01"].map((day) => Date.parse(day));
    // The slider goes by the instant, so June finds them all and July none.
    expect(await shown(maps, { time: `${june},${july}` })).toEqual(await shown(maps));
    expect(await shown(maps, { time: `${july},${august}` })).toEqual([]);
    const { features = [] } = await query(maps, layerPath("concerns"));
    // The text has no zone, so a browser has nothing to convert. The set with one entry also
    // proves that the lists compared above were not empty.
    expect(new Set(features.map(({ properties }) => properties.CREATEDON))).toEqual(
      new Set(["2026-07-01T00:30:00"]),
    );
  });

  test("only those of the caller's inbox", async () => {
    // Gives every concern a valid position, so that only the caller's access decides what is
    // shown.
    await service.db
      .update(concern)
      .set({ latitude: "51.5", longitude: "-0.1" })
      .where(isNotNull(concern.id));
    const projectsOf = async (person: Person) => {
      const { features = [] } = await query(person, layerPath("concerns"));
      return [...new Set(features.map(({ properties }) => properties.PROJECTID))].sort();
    };
    expect(await projectsOf(await service.as("teamlead"))).toEqual([21]);
    const [own] = await service.db.select().from(account).where(eq(account.loginName, "maps"));
    // Takes all projects from `maps`, and nothing puts them back; tests that need this person's
    // projects must run before it.
    await service.db.delete(accountProject).where(eq(accountProject.accountId, own?.id ?? 0));
    expect(await projectsOf(maps)).toEqual([]);
  });
});

describe("point lists", () => {
  const geometry = { type: "Point" as const, coordinates: [-2, 52] };
  // The bookings fall on 1 to 4 June at 23:00 UTC. The fourth has no geometry and must not appear
  // in any list, though its date fits.
  beforeAll(() =>
    insertRows(
      service.db,
      ["Bath", "Stoke, North", "Stoke Old", "Nowhere"].map((name, i) => ({
        layer: pointLayers.bookings.name,
        projectId: 21,
        time: new Date(Date.UTC(2014, 5, 1 + i, 23)),
        attributes: { siteName: name, id: name },
        geometry: name === "Nowhere" ? null : geometry,
      })),
    ),
  );

  // Dates are taken with slashes or hyphens. From 2 June on, Bath is left out: its booking at
  // 23:00 on 1 June counts by UTC, though it is already the next day further east.
  test.each([
    ["-1", "06/01/2014", ["Bath", "Stoke, North", "Stoke Old"]],
    ["Bath", "06-01-2014", ["Bath"]],
    ["All,Stoke, North,Bath,", "06-01-2014", ["Bath", "Stoke, North"]],
    ["-1", "06-02-2014", ["Stoke, North", "Stoke Old"]],
  ])("bookings of %s from %s", async (siteName, fromDate, expected) => {
    const request = { projectId: "21", siteName, fromDate, toDate: "06-30-2014" };
    const answer = await manager.call("restWsUrl", "GeoMapConfiguration/getPalliskPointDetailsList", request);
    // Whole objects are compared: `siteName` is stored with the row, but the answer holds only
    // `id` and the position.
    expect(answer.palliskPointsList).toEqual(expected.map((id) => ({ id, lon: -2, lat: 52 })));
  });

  test("more rows than one slice arrive whole and in order; their list of values holds each once", async () => {
    // `toCon` counts upwards, so a lost, doubled or misplaced row shows as a number that differs
    // from its index. `grN` alternates, starting with "B" for meter 0.
    const meter = (i: number) => ({
      layer: pointLayers.meters.name,
      projectId: 21,
      attributes: { toCon: i, grN: i % 2 ? "A" : "B" },
      geometry,
    });
    await insertRows(
      service.db,
      Array.from({ length: 8001 }, (_, i) => meter(i)),
    );
    const { waterPointsList = [] } = await manager.call(
      "restWsUrl",
      "GeoMapConfiguration/getWaterPointDetailsList",
      { projectId: "21", groupName: "-1" },
    );
    expect([waterPointsList.length, waterPointsList.every(({ toCon }, i) => toCon === i)]).toEqual([
      8001,
      true,
    ]);
    const groups = await manager.call("restWsUrl", "GeoMapConfiguration/getWaterGroupNameList", {
      projectId: "21",
    });
    // "B" comes first, as it does in the rows; sorting by name would put "A" there.
    expect(groups).toEqual({ waterGroupNameList: [{ grN: "B" }, { grN: "A" }] });
  });
});
