/*
 * Runs translateTyped and translateText against a fetch that is replaced for each case, so no
 * request leaves the test. A case sets the answer with answerWith, then compares what the two
 * functions make of it.
 */
import { afterEach, expect, test, vi } from "vitest";
import { translateText, translateTyped } from "./translation";

/**
 * The failure codes stand in the JSON body alone; the HTTP status stays 200. So 422 and 502 below
 * test how the body is read.
 */
const answerWith = (responseCode: number, more = {}) =>
  vi.stubGlobal(
    "fetch",
    vi.fn(async () => Response.json({ responseCode, responseMessage: "", ...more })),
  );
// The stub is global: left in place, it would also answer the next test.
afterEach(() => vi.unstubAllGlobals());

test("blanks are not sent", async () => {
  answerWith(100);
  expect(await translateTyped(" \n", "nl")).toEqual({ notice: "Please Enter Text to Translate" });
  expect(fetch).not.toHaveBeenCalled();
});

test("a translation comes as it is, and tells the language it was made from", async () => {
  // Markup and entity must come through neither decoded nor escaped.
  answerWith(100, { translated: "<b>&amp;", source: "en" });
  expect(await translateTyped(" hello ", "nl")).toEqual({ translated: "<b>&amp;" });
  expect(await translateText("hello", "nl")).toMatchObject({ translated: "<b>&amp;", source: "en" });
});

test("an unknown language or a broken exchange is said, a failed translation leaves the output alone", async () => {
  const notice = "Enter the valid text only in English / Spanish / Dutch / Japanese.";
  answerWith(422);
  expect(await translateTyped("xyz", "nl")).toEqual({ notice });
  answerWith(502);
  expect(await translateTyped("hello", "nl")).toEqual({});
  expect(await translateText("hello", "nl")).toBeUndefined();
  vi.stubGlobal("fetch", () => Promise.reject(new Error("offline")));
  expect(await translateTyped("hello", "nl")).toEqual({ notice });
});
