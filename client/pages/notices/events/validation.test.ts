/*
 * Checks the pure rules behind the event editor: which fault of the IVR rows is reported first,
 * which row takes the first place after a deletion, and how a typed percentage is read. Nothing is
 * rendered or requested.
 */
import { expect, test } from "vitest";
import { readPercentage } from "./event-record";
import { faultOf, type IvrRow, withoutRow } from "./ivr-rows";

/**
 * Follow Up is derived from the parent unless given: option("B", 2, 1) is "Y", option("A", 1) is
 * "N".
 */
const option = (
  resolutionName: string,
  resolutionId = 0,
  parentId = 0,
  followUp = parentId ? "Y" : "N",
): IvrRow => ({
  resolutionName,
  resolutionId,
  parentId,
  followUp,
});

// "ABBA" spreads into four rows. The first A finds its twin at index 3, hence "4 row", before the
// two Bs are compared. "A" and "a" count as different names.
test.each<[IvrRow[], string | undefined]>([
  [[option("A", 1), option("B", 2, 1), option("a", 3, 2)], undefined],
  [[option("A"), option("A"), option("")], "Please insert the IVR options"],
  [[option("A"), option("B", 0, 0, "0")], "Please select the follow up"],
  [[option("A"), option("B", 0, 0, "Y")], "Please select the parent"],
  [[..."ABBA"].map((name) => option(name)), "Duplicate Resolution Option name found on 4 row"],
  [
    [option("A", 1), option("B", 2, 3), option("C", 3, 2)],
    "An option cannot follow itself or one of its own follow-ups.",
  ],
  // A parent that a disabled drop-down still shows does not count.
  [[option("A", 1), option("B", 2, 2, "N")], undefined],
])("the first fault of IVR rows, case %#", (rows, fault) => expect(faultOf(rows)).toBe(fault));

// Without A, the follow-up B can't lead, so C moves ahead of it. Deleting C keeps the order. A
// leftover blank row is reused with "N", and an emptied list gets a new one.
test("the first IVR row that is deleted makes way for a top-level one", () => {
  const [first, child, other] = [option("A", 1), option("B", 2, 3), option("C", 3)];
  const names = (rows: IvrRow[], at: number) => withoutRow(rows, at).map((row) => row.resolutionName);
  expect(names([first, child, other], 0)).toEqual(["C", "B"]);
  expect(names([first, child, other], 2)).toEqual(["A", "B"]);
  expect(withoutRow([first, option("", 0, 0, "0")], 0)).toEqual([option("")]);
  expect(withoutRow([first], 0)).toEqual([option("")]);
});

// Surrounding spaces are ignored and an empty entry means 100, while anything but a plain number
// from 0 to 100 gives NaN.
test("the reach-out percentage", () => {
  expect(["0", "100", " 12.5 ", ""].map(readPercentage)).toEqual([0, 100, 12.5, 100]);
  for (const typed of ["101", "-1", "50%", "0x10", "."]) expect(readPercentage(typed)).toBeNaN();
});
