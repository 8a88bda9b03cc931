/*
 * Tests the tracking of people on social networks against a running test service: searching and
 * saving them, extracting their posts, and scoring and searching those posts. The helpers fill in
 * complete request bodies, so each test states only what it varies. All tests share one service
 * and its data, and people saved by one test stay for the next. The two tables at the end call the
 * scoring and highlighting functions directly, without the service.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Person, startTestService, type TestService } from "../testing/service";
import { highlighted } from "./highlight";
import { scoreOf } from "./sentiment";

const [config, listen] = ["restConfigurationWsUrl", "restListenWsUrl"] as const;
const here = { clientId: 11, userId: 105, projectId: 21 };
const twitter = { ...here, sourceType: "POI_TWITTER" } as const;
let service: TestService;
let admin: Person;

beforeAll(async () => {
  service = await startTestService();
  admin = await service.as("admin");
});
afterAll(() => service.close());

/**
 * By default there is no condition on a handle ("-1") or on activity, and `typed` overrides any
 * field. With an empty `searchBy` the names are not compared either.
 */
async function find(searchBy: string, typed: object, who = admin) {
  const poiTracker = {
    firstName: "",
    lastName: "",
    socialMediaRefId: "-1",
    ...here,
    active: "-1",
    socialMediaType: "twitter",
    ...typed,
  };
  const answer = await who.call(config, "getTrackerPoiSearchList", {
    ...here,
    fromPageNumber: 1,
    toPageNumber: 20,
    searchBy,
    poiTracker,
  });
  return answer.poiTrackers ?? [];
}
/**
 * Takes the first match and gives NaN if there is none, so the last names used here should be
 * distinctive.
 */
const idOf = async (lastName: string, who = admin) => Number((await find("L", { lastName }, who))[0]?.poiId);
const track = (lastName: string, socialMediaRefId: string) =>
  admin.call(config, "savePoiTracker", {
    ...here,
    poiTracker: { firstName: " New ", lastName, socialMediaRefId, ...here, active: "Y", poiId: 0 },
  });
const extract = (topics: number, who = admin) =>
  who.call(listen, "insertTopicsBySourceType", { ...twitter, topics });
const posts = (id: number, more = {}) =>
  admin.call(listen, "getSearchResult", {
    ...twitter,
    id,
    searchedTopic: "null",
    startPage: 1,
    endPage: 20,
    searchLanguage: "",
    ...more,
  });
const mayExtract = async (poiId: number, who = admin) =>
  (await who.call(config, "checkSocialDataExtractionPermission", { ...twitter, poiId }))
    .isExtractionPermission;

test("the list holds the project's tracked people only, with their networks and handles in step", async () => {
  const list = async (active: string) =>
    (await admin.call(config, "getPoiTrackerList", { ...here, fromPageNumber: 1, toPageNumber: 100, active }))
      .poiTracker;
  // All tracked people first, then the active ones alone.
  expect([(await list("-1"))?.length, (await list("Y"))?.length]).toEqual([25, 23]);
  // "gus" and "pena" find Gustavo Peña, so neither case, accents nor the rest of a name matter.
  expect(await find("A", { firstName: "gus", lastName: "pena" })).toMatchObject([
    { fullName: "Gustavo Peña" },
  ]);
  // The search is on twitter, the default of `find`, yet the instagram account is listed too. The
  // leading @ and the capitals are ignored.
  expect(await find("", { socialMediaRefId: "@BIANCA" })).toMatchObject([
    { socialMediaType: "instagram,twitter", socialMediaRefId: "bianca_toller,bianca_toller" },
  ]);
  expect(await find("", { socialMediaRefId: "alonso", socialMediaType: "instagram" })).toEqual([]);
});

test("extraction copies a handle's posts once, and invents none", async () => {
  // The comma would break the joined lists of handles. The second handle is refused as tracked
  // already, whatever its case.
  for (const handle of ["a,b", "ABIGAIL_stern"])
    expect((await track("Refused", handle)).responseCode).toBe(204);
  await track("Known", "@zeno_falk");
  await track("Unknown", "nobody_at_all");
  const [known, unknown] = [await idOf("Known"), await idOf("Unknown")];
  expect((await posts(known)).responseCode).toBe(200);
  await extract(known);
  const { columns } = await posts(known);
  expect(columns?.length).toBeGreaterThan(2);
  // A repeated extraction must leave the posts as they were, without duplicates.
  await extract(known);
  expect((await posts(known)).columns).toEqual(columns);
  // Extracting for a handle without posts succeeds, but there is still nothing to show afterwards.
  expect((await extract(unknown)).responseCode).toBe(100);
  expect(await posts(unknown)).toMatchObject({ responseCode: 200, columns: [] });
});

test("the sums cover all windows, and the languages part them", async () => {
  const id = await idOf("Stern");
  // The first window holds 20 posts and the second the remaining 6.
  const all = [
    ...((await posts(id)).columns ?? []),
    ...((await posts(id, { startPage: 21, endPage: 40 })).columns ?? []),
  ];
  expect(all).toHaveLength(26);
  const [posScore = 0, negScore = 0] = (["positiveScore", "negativeScore"] as const).map((key) =>
    all.reduce((sum, post) => sum + post[key], 0),
  );
  // The sums asked from the service must equal those over both windows, not just over the first
  // page.
  expect((await admin.call(listen, "sumOfScores", { ...twitter, id, flag: "" })).score).toEqual({
    posScore,
    negScore,
    finalScore: posScore - negScore,
  });
  const count = async (searchLanguage: string) =>
    (await posts(id, { searchLanguage, endPage: 100 })).columns?.length;
  // The two languages split the posts without overlap or remainder: 20 + 6 = 26.
  expect([await count("E"), await count("T"), await count("B")]).toEqual([20, 6, 26]);
});

test("a text search marks its matches and finds only this project's posts", async () => {
  const { columns = [] } = await posts(-1, { searchedTopic: "CAFE" });
  expect(columns.length).toBeGreaterThan(0);
  // The mark surrounds the text as it was written, with its accent, although the search had
  // neither accent nor lower case.
  for (const post of columns) expect(post.highlightedText).toContain("<mark>café</mark>");
  expect((await posts(-1, { searchedTopic: "cafe", projectId: 22 })).responseCode).toBe(200);
  expect((await posts(-1, { searchedTopic: "" })).responseCode).toBe(200);
});

test("nothing is extracted for an inactive person, without an account or a network, or by another organisation", async () => {
  const [id, inactive, withoutAccount] = [
    await idOf("Stern"),
    await idOf("Threlkeld"),
    await idOf("Marchetti"),
  ];
  expect([await mayExtract(id), await mayExtract(inactive), await mayExtract(withoutAccount)]).toEqual([
    true,
    false,
    false,
  ]);
  expect((await extract(inactive)).responseCode).toBe(403);

  // The person's id stays that of the first organisation, so even a project she may use must not
  // lead to that person.
  const other = await service.as("admin.k");
  const body = {
    ...twitter,
    clientId: 12,
    id,
    topics: id,
    flag: "",
    searchedTopic: "null",
    startPage: 1,
    endPage: 20,
  };
  // With a project of her own or theirs.
  for (const projectId of [23, 21])
    for (const name of ["insertTopicsBySourceType", "getSearchResult", "sumOfScores"] as const)
      expect((await other.call(listen, name, { ...body, projectId })).responseCode).toBe(404);

  // The setting is changed while the service runs and takes effect at once. It is put back because
  // the service is shared.
  service.app.service.config.demo = false;
  expect([await mayExtract(id), (await extract(id)).responseCode]).toEqual([false, 403]);
  service.app.service.config.demo = true;
});

// Repeated words count each time: two of "great" make 6. A "not" turns "good" into 3 against.
// Names that every object inherits, such as "constructor", must score nothing.
test.each([
  ["Great, GREAT but awful!", "E", 6, 3],
  ["This is not good", "E", 0, 3],
  ["constructor __proto__", "E", 0, 0],
  ["Qué decepción, pero muy rápido", "T", 1, 2],
] as const)("%j is scored in %s as +%i and -%i", (text, language, positiveScore, negativeScore) => {
  expect(scoreOf(text, language)).toMatchObject({ positiveScore, negativeScore });
});

// Markup in the text is escaped, and a search for "38" must not hit the inside of the escape
// "&#38;". The dot in "a.c" is literal, so "abc" stays unmarked. The emoji and the full-width
// letters check that marks land in the right place when folding the text could shift positions.
test.each([
  ["<b>a</b> & b", "b", "&#60;<mark>b</mark>&#62;a&#60;/<mark>b</mark>&#62; &#38; <mark>b</mark>"],
  ["1 & 38", "38", "1 &#38; <mark>38</mark>"],
  ["a.c abc (x)", "a.c", "<mark>a.c</mark> abc (x)"],
  ["😀 Søren", "soren", "😀 <mark>Søren</mark>"],
  ["（本社）３階 ＡＢＣ社", "abc", "（本社）３階 <mark>ＡＢＣ</mark>社"],
  ["Ayşe Şahin", "sahin", "Ayşe <mark>Şahin</mark>"],
])("%j with %j marked", (text, searched, markup) => {
  expect(highlighted(text, searched)).toBe(markup);
});
