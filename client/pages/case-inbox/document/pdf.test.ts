/*
 * Checks the choice of fonts and the finished PDF with the real font files, read from disk instead
 * of fetched. Each address that is asked for is noted in a shared list, which typeFor empties
 * first, so a test must call it before looking at the list.
 */
import { readdirSync, readFileSync } from "node:fs";
import { resolve } from "node:path";
import { expect, test } from "vitest";
import { fromRight, loadFonts, Type } from "./type";
import { writePdf } from "./write";

const root = resolve(import.meta.dirname, "../../../..");
const loaded: string[] = [];
async function readFont(address: string) {
  loaded.push(address);
  // Keeps the path from node_modules up to a question mark, since the address may end in a query
  // that no file name has.
  const [, file = ""] = /(node_modules\/[^?]+)/.exec(address) ?? [];
  return new Uint8Array(readFileSync(resolve(root, file)));
}
async function typeFor(text: string) {
  loaded.length = 0;
  return new Type(await loadFonts(text, readFont), (drawn, size) => drawn.length * size);
}

const messages = resolve(root, "client/messages");
const files = readdirSync(messages, { recursive: true, encoding: "utf8" }).filter((f) => f.endsWith(".json"));
test.each(files)("%s: every character of the screen texts has a font", async (file) => {
  // The raw JSON is checked, keys included; its line breaks are not for print and become spaces.
  const texts = readFileSync(resolve(messages, file), "utf8").replaceAll("\n", " ");
  const type = await typeFor(texts);
  expect(type.runs(texts).filter((run) => !run.font)).toEqual([]);
});

test("only what a text needs is loaded", async () => {
  await typeFor("Grüße aus Łódź – “ça va?” 10 €");
  expect(loaded.map((address) => /tinos-[a-z-]+|noto/.exec(address)?.[0]).sort()).toEqual([
    "tinos-latin-",
    "tinos-latin-ext-",
  ]);
  await typeFor("学校で問題がありました。");
  expect(loaded.length).toBeLessThan(10);
});

test("what has no font goes to the browser in one piece, in its own order", async () => {
  const type = await typeFor("See: هذا تقرير (2) في المدرسة 😀 ok\u0007");
  const runs = type.runs("See:\tهذا تقرير (2) في المدرسة, ok\u0007");
  // The tab turns into four spaces and the control character vanishes. Digits and brackets inside
  // the Arabic stay in its run, while the comma after it returns to the font.
  expect(runs.map(({ text, font }) => [text, Boolean(font)])).toEqual([
    ["See:    ", true],
    ["هذا تقرير (2) في المدرسة", false],
    [", ok", true],
  ]);
  // What fromRight has marked goes to the browser whole, Latin letters included.
  expect(type.runs(fromRight("See: هذا ok"))).toEqual([{ text: fromRight("See: هذا ok") }]);
});

test("a file is written with accents, Japanese and what the browser draws, and names nobody", async () => {
  const text = "Grüße, 学校で 😀";
  const type = await typeFor(text);
  const drawn: string[] = [];
  const png =
    "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";
  const drawText = (part: string) => {
    drawn.push(part);
    return { png, width: 10, height: 10, ascent: 8 };
  };
  const mark = { kind: "text" as const, x: 40, y: 30, text, size: 10, color: "#000000" };
  const bytes = await writePdf({
    title: "Report (#1)",
    pages: [[mark], [mark]],
    pictures: new Map(),
    type,
    drawText,
  });
  // Latin-1 turns each byte into one character, so the binary parts do not disturb the search.
  const file = Buffer.concat(bytes).toString("latin1");
  expect(file.startsWith("%PDF-") && file.trimEnd().endsWith("%%EOF")).toBe(true);
  expect(file.match(/\/Type \/Page\b/g)).toHaveLength(2);
  expect(new Set(file.match(/(Tinos|NotoSerifJP)\b/g))).toEqual(new Set(["Tinos", "NotoSerifJP"]));
  // The same text stands on two pages, and its emoji is drawn once for each.
  expect(drawn).toEqual(["😀", "😀"]);
  expect(file).not.toContain("/Author");
});
