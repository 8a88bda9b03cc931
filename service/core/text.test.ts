/*
 * Checks how names are cleaned and how values are filled into texts.
 */
import { expect, test } from "vitest";
import { oneLine, withValues } from "./text";

test.each([
  ["ශ්\u200dරීමාල්", "ශ්\u200dරීමාල්"],
  ["نیک\u200cپور", "نیک\u200cپور"],
  ["Ad\u200dmin\u202e\u200b", "Admin"],
  ["\u200dشاه\u200c \nBcc:", "شاه Bcc:"],
  ["Mu\u0308ller", "M\u00fcller"],
])("the name %j is kept as %j", (typed, kept) => {
  expect(oneLine(typed)).toBe(kept);
});

test("a name that ends with a full stop takes no second one", () => {
  // `nobody` has no value, so its braces stay.
  const text = "You work at {company}. Write to {nobody}.";
  expect(withValues(text, { company: "Ægir & Synir ehf." })).toBe(
    "You work at Ægir & Synir ehf. Write to {nobody}.",
  );
});
