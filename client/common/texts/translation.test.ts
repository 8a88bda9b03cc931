/*
 * Runs `translateTyped` against a stubbed `fetch` and checks which answers give a translation and
 * which a notice.
 */
import { afterEach, expect, test, vi } from "vitest";
import { translateTyped } from "./translation";

const answerWith = (responseCode: number, more = {}) =>
  vi.stubGlobal(
    "fetch",
    vi.fn(async () => Response.json({ responseCode, responseMessage: "", ...more })),
  );
afterEach(() => vi.unstubAllGlobals());

test("blanks are not sent", async () => {
  answerWith(100);
  expect(await translateTyped(" \n", "nl")).toEqual({ notice: "Please Enter Text to Translate" });
  expect(fetch).not.toHaveBeenCalled();
});

test("a translation comes as it is", async () => {
  answerWith(100, { translated: "<b>&amp;", source: "en" });
  // The text is passed on unescaped, since callers get plain text, and `source` is dropped.
  expect(await translateTyped(" hello ", "nl")).toEqual({ translated: "<b>&amp;" });
});

test("an unknown language, a text that is too long, a failed translation and a broken exchange are said", async () => {
  // Code 422 is not among the explained ones, so this built-in notice stands in for the answer's
  // own message.
  const notice = "Enter the valid text only in English / Spanish / Dutch / Japanese.";
  answerWith(422);
  expect(await translateTyped("xyz", "nl")).toEqual({ notice });
  for (const code of [400, 502]) {
    answerWith(code, { responseMessage: "The reason." });
    expect(await translateTyped("hello", "nl")).toEqual({ notice: "The reason." });
  }
  // A rejected request counts as no answer, which ends in the same notice as 422.
  vi.stubGlobal("fetch", () => Promise.reject(new Error("offline")));
  expect(await translateTyped("hello", "nl")).toEqual({ notice });
});
