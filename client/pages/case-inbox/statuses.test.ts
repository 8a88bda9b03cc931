/*
 * Checks which conversation sign a row gets under each status, and where comments are cut.
 */
import { expect, test } from "vitest";
import { excerpt, type Status, statuses, type WorklistRow } from "./statuses";

test("the sign of a conversation depends on the tab", () => {
  const signs = (status: Status) =>
    (["YY", "YN", "NY", "NN"] as const).map(([noMessage, readByTeacher]) =>
      statuses[status].marker({ noMessage, readByTeacher } as WorklistRow),
    );
  // There is one and it is read, there is one and it is not; there is none, read or not.
  expect(signs("New")).toEqual(["read", "unread", undefined, undefined]);
  // Here noMessage plays no part: the second letter alone decides, so the first two results
  // repeat.
  expect(signs("Pending")).toEqual(["read", "unread", "read", "unread"]);
  expect(signs("Closed")).toEqual([undefined, "read", undefined, "read"]);
  expect(signs("Junk")).toEqual([undefined, undefined, undefined, undefined]);
});

test("a comment is cut where it is longer than its row", () => {
  // A comment of exactly the limit stays whole. At 42 the last character gives way to the dots,
  // while Closed has room for 42.
  expect(excerpt("x".repeat(41), "New")).toBe("x".repeat(41));
  expect(excerpt("x".repeat(42), "New")).toBe(`${"x".repeat(41)}...`);
  expect(excerpt("x".repeat(42), "Closed")).toBe("x".repeat(42));
  // The emoji takes two code units after the 40 letters, so a cut at 41 leaves its first half.
  // That half is dropped, and 40 letters remain before the dots.
  expect(excerpt(`${"x".repeat(40)}🙂 and more`, "New")).toBe(`${"x".repeat(40)}...`);
});
