/*
 * Checks the label files of ten languages together with the texts added beside them. At load it
 * reads both, regroups the additions by language and merges them into one set per language, and
 * collects every word in the program's sources to tell which keys are used. The tests then compare
 * these collections: key counts, duplicates, unused or unknown keys, gaps between languages,
 * damaged translations, and words written straight into screens.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";

type Labels = Record<string, unknown>;
const read = (name: string): Labels =>
  JSON.parse(readFileSync(join(import.meta.dirname, `${name}.json`), "utf8"));
const codes = ["en_us", "en_uk", "de", "nl", "fr", "sp", "sv", "da", "nb", "jp"];
const files = Object.fromEntries(codes.map((code) => [code, read(`messages_${code}`)]));
const labelsOf = (code: string) => files[code] ?? {};
/**
 * Stays a list of pairs of key and texts by language. An object would silently merge a key that
 * two files add, and the test for duplicates could not see it.
 */
const added = readdirSync(join(import.meta.dirname, "added")).flatMap((file) =>
  Object.entries(read(`added/${file.replace(".json", "")}`) as Record<string, Labels>),
);
const additions: Record<string, Labels> = {};
// Turns key, then language into language, then key: a text at share_title.de ends up at
// additions.de.share_title.
for (const [key, texts] of added)
  for (const [code, text] of Object.entries(texts)) additions[code] = { ...additions[code], [key]: text };
/** As the service holds it. */
const setOf = (code: string) => ({ ...labelsOf(code), ...additions[code] });
/** Every key with its English text; a few keys have none but exist in the Nordic files. */
const english = { ...setOf("en_uk"), ...setOf("en_us") };
/**
 * Looks at the label files alone, without the additions, and takes American English as the
 * measure.
 */
const missing = (code: string) => Object.keys(labelsOf("en_us")).filter((key) => !(key in labelsOf(code)));

test("the files hold the keys that they are known to hold", () => {
  // Fixed numbers make a lost or stray key visible. Danish has 848 against 847 in American
  // English, so it must hold at least one key that the latter lacks.
  expect(Object.fromEntries(codes.map((code) => [code, Object.keys(labelsOf(code)).length]))).toEqual({
    en_us: 847,
    en_uk: 847,
    de: 783,
    nl: 843,
    fr: 783,
    sp: 847,
    sv: 785,
    da: 848,
    nb: 847,
    jp: 793,
  });
  expect(missing("fr")).toEqual(missing("de"));
  // arrayContaining asks for a subset: whatever Japanese lacks, German lacks too. The next two
  // lines read the same way, with one extra key allowed for Swedish.
  expect(missing("de")).toEqual(expect.arrayContaining(missing("jp")));
  expect([...missing("de"), "new_default_stackholderheader"]).toEqual(expect.arrayContaining(missing("sv")));
  expect(missing("nb")).toEqual(expect.arrayContaining(missing("da")));
});

test("no two subjects add the same key", () => {
  const keys = added.map(([key]) => key);
  // Keeps every occurrence after the first, so a failure names the repeated keys.
  expect(keys.filter((key, i) => keys.indexOf(key) !== i)).toEqual([]);
});

/**
 * These folder names are relative to the working directory, so the tests must be started from the
 * folder that holds all three. Test files are left out, since a key named only in a test is not in
 * use.
 */
const sources = ["client", "contract", "service"]
  .flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: "utf8" }).map((file) => join(folder, file)),
  )
  .filter((file) => /(?<!\.test)\.tsx?$/.test(file))
  .map((file) => readFileSync(file, "utf8"));
/**
 * Whole words from anywhere in the sources, comments included. A key therefore counts as used as
 * soon as its name appears, even if no call reads it.
 */
const names = new Set(sources.flatMap((source) => source.match(/\w+/g) ?? []));
/** The sources put these keys together. */
const composed = /^(import|userType|workbook)_|^(questionlable|userlist_bulkinstuction)\d|^default_[a-z]+$/;
const isUsed = (key: string) => names.has(key) || composed.test(key);

test("every added text is used", () => {
  expect(added.map(([key]) => key).filter((key) => !isUsed(key))).toEqual([]);
});

test("the service names no text that does not exist, which would show in English everywhere", () => {
  // Finds a literal key after "messageKey: " or as the third argument of screenText. Keys passed
  // through a variable are not seen.
  const named = /(?:messageKey: |screenText\([\w.]+, [\w.]+, )"(\w+)"/g;
  const keys = sources.flatMap((source) => [...source.matchAll(named)].map(([, key = ""]) => key));
  // Guards the pattern itself: if the calls were written differently and nothing matched, the next
  // check would pass on an empty list.
  expect(keys.length).toBeGreaterThan(50);
  expect(keys.filter((key) => !(key in english))).toEqual([]);
});

test("what one language can say, all can", () => {
  // Badges that pages choose by themselves, and menu names that no page reads.
  const noTexts = ["cssClass", "shortCode", "menus"];
  const everything = [...new Set(codes.flatMap((code) => Object.keys(setOf(code))))].filter(isUsed);
  // Other languages need every used key that any language has. The English sets need only the
  // additions made for either of them, because some label keys have no English text.
  const wanted = (code: string) =>
    code.startsWith("en")
      ? Object.keys({ ...additions.en_us, ...additions.en_uk })
      : everything.filter((key) => !noTexts.includes(key));
  for (const code of codes) {
    const own = setOf(code);
    expect(
      wanted(code).filter((key) => !(key in own)),
      `${code} lacks, most likely in client/messages/added/,`,
    ).toEqual([]);
    // In setOf an addition overrides the label file, so a key present in both would hide the
    // file's text unnoticed.
    const repeated = Object.keys(additions[code] ?? {}).filter((key) => key in labelsOf(code));
    expect(repeated, `${code} has twice`).toEqual([]);
  }
});

/**
 * Collects placeholders, tags and a few entities. Sorting lets a translation change the word
 * order: "<b>{name}</b>" and "{name}<b></b>" give the same marks. A dropped or doubled mark still
 * shows.
 */
const marks = (text: string) => (text.match(/_[A-Z]+_|<[^>]+>|&(?:copy|reg|lt|gt);|\{\w+\}/g) ?? []).sort();

/** Three words and more that are English in every language: the notice of rights and the version. */
const staysEnglish = /^(&copy; 2023 Quorvane.*|All rights reserved\.|Version [\d.]+)$/;

test.each(codes.filter((code) => !code.startsWith("en")))(
  "%s is translated whole, placeholders and markup intact",
  (code) => {
    const faults = Object.entries(setOf(code)).filter(([key, text]) => {
      const original = english[key];
      // Structured values and keys without English text cannot be compared here.
      if (typeof text !== "string" || typeof original !== "string") return false;
      // One or two words may well be the same in both languages; from three words on, an identical
      // text counts as untranslated.
      const isForgotten = text === original && text.split(/\s+/).length > 2 && !staysEnglish.test(text);
      // The middle condition catches an empty translation of a text that is not empty in English.
      return isForgotten || (!text && original) || marks(text).join() !== marks(original).join();
    });
    expect(faults).toEqual([]);
  },
);

test("structured texts have the form that screens read", () => {
  for (const code of codes) {
    const { ADErrorMessage, categoryTypes, chartDisplayTitleArray } = labelsOf(code) as Record<
      string,
      object
    >;
    expect(Object.keys(ADErrorMessage ?? {}), code).toContain("other");
    // A panel whose title is missing here is headed "Graph".
    expect(Object.keys(chartDisplayTitleArray ?? {}).sort(), code).toEqual(
      Object.keys(labelsOf("en_us").chartDisplayTitleArray as object).sort(),
    );
    // toMatchObject permits more fields in an entry but not more entries: exactly two, positive
    // first.
    expect(categoryTypes, code).toMatchObject([
      { key: "Positive", active: "Y" },
      { key: "Negative", active: "Y" },
    ]);
  }
  // A misspelt language code in an added file would create a set that no other test looks at; here
  // it appears as an extra key.
  expect(Object.keys(additions).sort()).toEqual([...codes].sort());
});

/** Screens for administrators and analysts, parts of which exist in English only, and the help, which is English. */
const mayBeEnglish =
  /^(pages\/(lookup-lists|people|clients|notices|dashboards|rules|customers)|parts\/import|ZuvErivozApplication|frame\/help)\/|\/pdf-help-guide\./;

test("screens have no words of their own", () => {
  const client = join(import.meta.dirname, "..");
  // Matches literal attribute values and text directly before a closing tag, if they contain two
  // lowercase letters in a row. Text with braces, parentheses or similar signs is passed over as
  // code.
  const shown =
    /\b(?:aria-label|title|label|placeholder|alt|heading)="([^"]*[a-z]{2}[^"]*)"|>([^<>{}()=;&]*[a-z]{2}[^<>{}()=;&]*)<\//g;
  const screens = readdirSync(client, { recursive: true, encoding: "utf8" }).filter(
    (f) => f.endsWith(".tsx") && !f.includes(".test.") && !mayBeEnglish.test(f),
  );
  // An attribute fills the first group and element text the second, so words falls back to name
  // when the second is absent.
  const fixed = screens.flatMap((file) =>
    [...readFileSync(join(client, file), "utf8").matchAll(shown)].map(
      ([, name, words = name]) => `${file}: ${words?.trim()}`,
    ),
  );
  expect(fixed.filter((found) => !/: (Quorvane®?|Logo)$/.test(found))).toEqual([]);
});
