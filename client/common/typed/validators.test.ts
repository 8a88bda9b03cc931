/*
 * Checks date parsing and comparison, month first.
 */
import { expect, test } from "vitest";
import { dateComparison, IsValidDate } from "./validators";

// The Date constructor would turn 02/30/2020 into March 1; the rule must refuse it.
test.each([
  ["02/29/2020", true],
  ["02/30/2020", false],
  ["13/01/2020", false],
  ["01-31-2020", true],
  ["1/31/2020", false],
  ["01/31/0099", false],
])("IsValidDate %s", (value, expected) => expect(IsValidDate(value)).toBe(expected));

// January 11 precedes November 1, hence -1.
test.each([
  ["01/11/2020", "11/01/2020", -1],
  ["11/01/2020", "01/11/2020", 1],
  ["01/11/2020", "01/11/2020", 0],
  ["01/11/2020", "tomorrow", null],
])("dateComparison %s %s", (start, end, expected) => expect(dateComparison(start, end)).toBe(expected));
