/*
 * Checks the grouping of points and the summaries of clusters. Hand-made rows pin down the
 * grouping rules, and seeded random sets then compare the cell-based search with a plain
 * implementation. The last tests cover how keys are matched and flags are summed.
 */
import { describe, expect, test } from "vitest";
import { clusterEditions, makeTopicDetail } from "./cluster-editions";
import { type ClusterPoint, group } from "./grouping";
import { groupPlainly } from "./plain-grouping";

const at = (x: number, y = 0): ClusterPoint => ({ x, y, attributes: {} });

// Positions are in pixels, with a reach of 50. In the first row 0 and 40 join, the centre moves to
// 20, and 80 is then 60 away and founds cluster 2. In the last row the centre goes from 99 to 124,
// past the cell edge at 100.05, yet 174 is still found exactly 50 away.
test.each([
  ["the centre moves as points join", [0, 40, 80], [1, 1, 2]],
  ["the first cluster in reach wins, not the nearest", [0, 60, 35], [1, 2, 1]],
  ["the bound is included", [0, 50, 200, 250.01], [1, 1, 2, 3]],
  ["a centre is found after it has left its cell", [99, 149, 174, 190], [1, 1, 1, 1]],
])("%s", (_rule, pixels, ids) => {
  const points = pixels.map((x) => at(x * 2));
  group(points, 2, 50);
  expect(points.map(({ clusterId }) => clusterId)).toEqual(ids);
});

test("the cells give exactly the groups of the plain rule", () => {
  let seed = 7;
  const random = () => {
    // The product stays below 2 ** 53, so it is exact and the fixed seed gives the same sets on
    // each run.
    seed = (seed * 48271) % 2147483647;
    return seed / 2147483647;
  };
  for (let round = 0; round < 400; round++) {
    const resolution = 2 ** (random() * 17);
    const tolerance = round % 2 ? 50 : 30;
    // Some sets lie on whole pixels, so that bounds are hit exactly; some drift; some lie far apart.
    const place = (i: number) => {
      const pixels = (random() - 0.5) * (100 + round * 4) + (round % 3 === 0 ? i * 3 : 0);
      // Shifts a point by 32768 cell widths, which tests that keys of distant columns and rows do
      // not collide.
      const far = round % 5 === 0 && random() < 0.3 ? 0x8000 * tolerance * 2.001 : 0;
      return ((round % 4 === 0 ? Math.round(pixels / 10) * 10 : pixels) + far) * resolution;
    };
    const points = Array.from({ length: 250 }, (_, i) => at(place(i), place(0)));
    const plain = groupPlainly(points, resolution, tolerance);
    const clusters = group(points, resolution, tolerance);
    expect(points.map(({ clusterId }) => clusterId)).toEqual(plain.ids);
    // Compared without a tolerance, so both versions must compute their running means with the
    // same rounding.
    expect(clusters.map(({ x, y }) => x + y)).toEqual(plain.clusters.map(({ x, y }) => x + y));
  }
});

describe("summaries", () => {
  const {
    ClusterLayer_Water: water,
    ClusterLayer_Fm: applicants,
    ClusterLayer_Dunmere: utility,
  } = clusterEditions;

  test("a number and its text are one key; missing keys are counted together; stages are compared as texts", () => {
    // Null becomes 0 under Number, yet it must not join the 0 here: "None" counts two and "0" one.
    const keys = [7, "7", "07", null, undefined, 0, "Farm"];
    expect(water.summarize(keys.map((Group) => ({ Group })))).toEqual([
      ["7", 3],
      ["None", 2],
      ["0", 1],
      ["Farm", 1],
    ]);
    expect(applicants.summarize([7, "7", "07"].map((STAGE) => ({ STAGE })))).toEqual([
      ["7", 2],
      ["07", 1],
    ]);
  });

  test("flags are summed as whole numbers, an empty one spoils only its own sum, and the member carries the sums", () => {
    // 2.9 is cut to 2, so DIRECTPAY gives 2 + 1 = 3.
    const members = [
      { CITY: "Bellport", ELERT: "1", DIRECTPAY: 2.9, BALANCEDBILLING: "", WEBCUSTOMERFLAG: 0 },
      { CITY: "Albertson", ELERT: "1", DIRECTPAY: 1, BALANCEDBILLING: 1, WEBCUSTOMERFLAG: 0 },
    ];
    expect(makeTopicDetail(members[1] ?? {}, utility.summarize(members))).toEqual({
      CITY: "Albertson",
      ELERT: 2,
      DIRECTPAY: 3,
      BALANCEDBILLING: Number.NaN,
      WEBCUSTOMERFLAG: 0,
      Summary: "ELERT [2], DIRECTPAY [3], BALANCEDBILLING [unknown], WEBCUSTOMERFLAG [0]",
    });
  });
});
