/*
 * Checks rules that are easy to break unnoticed: the where clauses built from filter choices, the
 * monthly stops of the time slider with their labels, and the storing of bookmarks. The current
 * time is passed in as a fixed date, so the results don't depend on the day of the run.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { labelledStops, monthLabel, monthlyStops, stopsSince } from "./layers/months";
import { readBookmarks, refreshBookmarks, toBookmark } from "./screen/stored-bookmarks";
import { ofProject, satisfactionClause } from "./where";

// "All" wins over any range chosen beside it, and an empty choice means the same. Several ranges
// are joined with OR inside one pair of brackets, so that the AND applies to all of them.
test.each([
  [["All", "300-400"], "(1=1) AND CSITYPE='Business'"],
  [[], "(1=1) AND CSITYPE='Business'"],
  [
    ["200-300", "900-1000"],
    "((OVERALLCSI >=200 AND OVERALLCSI<=300) OR (OVERALLCSI >=900 AND OVERALLCSI<=1000)) AND CSITYPE='Business'",
  ],
])("the satisfaction ranges %j", (ranges, clause) =>
  expect(satisfactionClause("Business", ranges)).toBe(clause),
);

test("a topic cannot end its own quotation", () => {
  expect(ofProject("7", "x' OR 'a'='a")).toBe("PROJECTID = 7 AND TOPIC='x'' OR ''a''=''a'");
});

test("the slider's stops are a month apart and reach to the end of today; labels stand on odd ones", () => {
  // The next monthly step, 7 March, would lie after the given day, so the list closes with the
  // last hour of 20 February.
  const stops = monthlyStops("2013-12-07", new Date("2014-02-20T10:00Z"));
  expect(stops.map((stop) => new Date(stop).toISOString().slice(0, 13))).toEqual([
    "2013-12-07T00",
    "2014-01-07T00",
    "2014-02-07T00",
    "2014-02-20T23",
  ]);
  expect([labelledStops(7, 20), labelledStops(40, 4)]).toEqual([
    [1, 3, 5],
    [1, 13, 25, 37],
  ]);
});

// A row on 7 May at 01:00 begins at the stop of April, one before the latest stop it has passed. A
// recent first row still leaves a year to slide over, and one older than all stops begins at the
// first stop.
test.each([
  ["2024-05-07T01:00Z", "2024-04-07"],
  ["2026-02-01T00:00Z", "2025-02-07"],
  ["2001-01-01T00:00Z", "2013-12-07"],
])("with a first row at %s the slider begins at %s", (first, start) => {
  const stops = monthlyStops("2013-12-07", new Date("2026-02-20T10:00Z"));
  // The later row stands first on purpose: the start must come from the earliest row, not from the
  // first in the list.
  const [from = 0] = stopsSince(stops, [Date.parse("2026-02-19"), Date.parse(first)]);
  expect(new Date(from).toISOString().slice(0, 10)).toBe(start);
});

test("a stop at the start of a year is called by its month, also on a device in America", () => {
  // Midnight UTC on 1 January is still 31 December in New York, so a label made in local time
  // would read "Dec 2013".
  vi.stubEnv("TZ", "America/New_York");
  expect(monthLabel(Date.parse("2014-01-01"))).toBe("Jan 2014");
  vi.unstubAllEnvs();
});

describe("bookmarks", () => {
  afterEach(() => vi.restoreAllMocks());

  test.each(["null", "[]", "{broken", '"a long text"', '[{"name":"No extent"}]', "[null]"])(
    "%s gives the seven defaults",
    (stored) => {
      localStorage.setItem("esrijsapi_mapmarks", stored);
      expect(readBookmarks()).toHaveLength(7);
    },
  );

  test("without a local store they are stored in a cookie", () => {
    // The getter itself throws, as in a browser that denies storage, so merely touching
    // `localStorage` fails.
    vi.spyOn(window, "localStorage", "get").mockImplementation(() => {
      throw new Error("Denied");
    });
    // A semicolon and an equals sign have a meaning in cookies, so this name survives only if it's
    // encoded.
    const own = [toBookmark("Home; sweet=home", [1, 2, 3, 4])];
    refreshBookmarks(own);
    expect(readBookmarks()).toEqual(own);
    refreshBookmarks([]);
    expect(readBookmarks()).toHaveLength(7);
  });
});
