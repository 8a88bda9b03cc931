/*
 * Checks the table that each graph type makes of the same figures, and the range of the year in
 * review. `shape` rearranges the figures, and `lines` joins each row with ";" so that whole tables
 * can be compared at a glance.
 */
import { expect, test } from "vitest";
import { yearInReview } from "./calendar";
import { type Figures, shape } from "./shape";

/**
 * Theft adds up to 1201, Safety to 0 and Thanks to 3, so the whole is 1204.
 */
const figures: Figures = {
  heading: "Month",
  seriesHeading: "Category",
  isTimeline: true,
  series: [
    { label: "Theft", type: "Negative" },
    { label: "Safety", type: "Negative" },
    { label: "Thanks", type: "Positive" },
  ],
  rows: [
    { label: "Jan", values: [1, 0, 0] },
    { label: "Feb", values: [1200, 0, 3] },
  ],
};
const lines = (type: string, given = figures) => shape(given, type)?.map((row) => row.join(";"));

// Shares are of the whole: 1201 / 1204 is 99.8% and 3 / 1204 is 0.2%. As the rows are months, pies
// and gauges turn the table round and show categories. `PIVOT` leaves out zeros.
test.each([
  ["LINE", ["Month;Theft;Safety;Thanks", "Jan;1;0;0", "Feb;1200;0;3"]],
  [
    "STACKBAR",
    ["Positive|Month;Negative|Theft;Negative|Safety;Positive|Thanks", "Jan;1;0;0", "Feb;1200;0;3"],
  ],
  ["PIE", ["Category;Total", "Theft;1201", "Safety;0", "Thanks;3"]],
  ["FDONUT", ["Category;Total;Jan;Feb", "Theft;1201;1;1200", "Safety;0;0;0", "Thanks;3;0;3"]],
  ["BUBBLE", ["Month;1 Theft;2 Safety;3 Thanks", "Jan;1;0;0", "Feb;1200;0;3"]],
  ["GAUGE", ["Category;Share", "Theft;99.8%", "Safety;0%", "Thanks;0.2%"]],
  ["COMBO", ["Month;Theft;Safety;Thanks;Total", "Jan;1;0;0;1", "Feb;1200;0;3;1203"]],
  ["DUALAXISBAR", ["Month;Negative;Positive", "Jan;1;0", "Feb;1200;3"]],
  ["PIVOT", ["Month;Category;Total", "Jan;Theft;1", "Feb;Theft;1200", "Feb;Thanks;3"]],
])("%s gets the table that it needs", (type, expected) => {
  expect(lines(type)).toEqual(expected);
});

test("a share is written as in the reader's language", () => {
  const german = { total: "Gesamt", share: "Anteil", Positive: "", Negative: "", languageTag: "de" };
  expect(shape(figures, "GAUGE", german)?.map((row) => row.join(";"))[1]).toBe("Theft;99,8\u00a0%");
});

test("every node of a tree is named once and has its parent", () => {
  const nodes =
    shape(figures, "TREE")
      ?.slice(1)
      .map((row) => row.map(String)) ?? [];
  const names = nodes.map(([name]) => name);
  // The root, two months and three leaves: one for January and two for February, as zeros get
  // none.
  expect(new Set(names).size).toBe(6);
  expect(nodes.filter(([, parent]) => !names.includes(parent))).toEqual([["Total: 1204", "", "100%"]]);
});

test("a series that holds the others is not added to them", () => {
  // With its own total, the table is not turned round either: months stay the rows, and only the
  // first series is drawn.
  expect(lines("PIE", { ...figures, hasOwnTotal: true })).toEqual(["Month;Theft", "Jan;1", "Feb;1200"]);
});

test("a room named 0 does not pass for the mark of no data, and nothing counted gives no table", () => {
  const rooms = { heading: "Room", series: [{ label: "Total" }], rows: [{ label: "0", values: [2] }] };
  // `shape` puts a label that reads as zero in quotes.
  expect(lines("GRID", rooms)).toEqual(["Room;Total;Share", '"0";2;100%']);
  expect(lines("BAR", { ...rooms, rows: [{ label: "1", values: [0] }] })).toBeUndefined();
});

// In January it is still the whole previous year; from February on, the twelve months that end
// with the current one.
test.each([
  ["2026-01-31", "2025-01-01", "2025-12-31"],
  ["2026-02-01", "2025-03-01", "2026-02-01"],
  ["2025-12-31", "2025-01-01", "2025-12-31"],
])("on %s, the year in review goes from %s to %s", (today, ...range) => {
  expect(yearInReview(today)).toEqual(range);
});
