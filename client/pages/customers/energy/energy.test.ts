/*
 * Checks how clusterBoxes groups rows and names and colours their lines, and how inTwoBoxes
 * divides details.
 */
import { expect, test } from "vitest";
import { clusterBoxes } from "./cluster-boxes";
import { inTwoBoxes } from "./layouts";
import { type HourlyLoads, hours } from "./load-chart";

/**
 * The load of an hour is the given load times the hour, so data[23], the value of hour 24,
 * identifies the row: load 3 gives 72.
 */
const row = (cluster: string, load: number, season = 3) => ({
  ...(Object.fromEntries(hours.map((hour) => [`load${hour}`, load * Number(hour)])) as HourlyLoads),
  cluster,
  percentage: load,
  season,
});

// The rows of B are not adjacent, which tests the grouping. A has season 1, yet its line gets the
// colour of season 3, that of the first row.
test("a cluster's number of rows names and colours its lines", () => {
  const boxes = clusterBoxes([
    row("B", 1),
    row("A", 2, 1),
    row("B", 3),
    row("C", 4),
    row("C", 5),
    row("C", 6),
  ]);
  expect(
    boxes.map(({ name, percentage, lines }) => [
      name,
      percentage,
      ...lines.map((line) => `${line.name} ${line.color} ${line.data[23]}`),
    ]),
  ).toEqual([
    ["B", 1, "Residential #FF0000 24", "C&I #006400 72"],
    ["A", 2, "Load #FFA500 48"],
    ["C", 4, "Actual #FF0000 96", "Backcast #006400 120", "Forecast #0000FF 144"],
  ]);
});

// The cases cover an odd and an even count and the short lists, where the left box takes
// everything.
test.each([
  [11, 7, 4],
  [10, 6, 4],
  [1, 1, 0],
  [0, 0, 0],
])("%i details stand as %i and %i", (count, ...sizes) => {
  expect(inTwoBoxes(Array(count).fill("")).map((box) => box.length)).toEqual(sizes);
});
