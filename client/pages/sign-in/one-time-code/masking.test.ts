/*
 * Pins how much of an address or number transformEntry leaves readable.
 */
import { expect, test } from "vitest";
import { transformEntry } from "./masking";

// The first phone number has 11 digits: 1 and 3 stay, so 7 become stars. "ab" and "1234" have no
// middle left to hide.
test.each([
  ["email", "jane.doe@example.org", "j******e@example.org"],
  ["email", "aaab@example.org", "a**b@example.org"],
  ["email", "ab@example.org", "ab@example.org"],
  ["email", "a@example.org", "a@example.org"],
  ["email", "first@second@example.org", "f***t@second@example.org"],
  ["email", "no-address", "n********s"],
  ["phone", "+1 (555) 010-4321", "1*******321"],
  ["phone", "1234", "1234"],
] as const)("%s %s is shown as %s", (type, item, shown) => expect(transformEntry(item, type)).toBe(shown));
