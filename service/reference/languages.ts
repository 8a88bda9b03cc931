import { createHash } from "node:crypto";
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { resolve } from "node:path";
import { desc, eq, inArray, type SQL } from "drizzle-orm";
import type { Db } from "../core/database";
import { labelSet, language } from "../tables/languages";

const messages = resolve(import.meta.dirname, "../../client/messages");

const entry = (id: number, name: string, alias: string, code: string, icon: string) => ({
  id,
  name,
  alias,
  code,
  iconName: `icon_${icon}.png`,
  mobileIcon: `login-bg-image_${icon}.png`,
  loginText: `login-text_${icon}.png`,
});

export const english = 1;

/** The ids are known to pages and stored choices. One must be named exactly "English": edits look for it. */
export const languages = [
  entry(1, "English", "English", "en_us", "us"),
  entry(26, "English (UK)", "English (UK)", "en_uk", "uk"),
  entry(7, "German", "Deutsch", "de", "de"),
  entry(11, "Dutch", "Nederlands", "nl", "nl"),
  entry(14, "French", "Français", "fr", "fr"),
  entry(24, "Spanish", "Español", "sp", "es"),
  entry(8, "Swedish", "Svenska", "sv", "sv"),
  entry(27, "Danish", "Dansk", "da", "da"),
  entry(28, "Norwegian", "Norsk", "nb", "nb"),
  entry(5, "Japanese", "日本語", "jp", "ja"),
];

const read = (file: string) => {
  const path = resolve(messages, file);
  return existsSync(path) ? readFileSync(path, "utf8") : undefined;
};

type Texts = Record<string, Record<string, string>>;
let added: Texts | undefined;

/** What the label sets hold besides their files, by the code of the language. */
export function additions(): Texts {
  if (added) return added;
  const byLanguage: Texts = {};
  for (const file of readdirSync(resolve(messages, "added")).sort())
    for (const [key, texts] of Object.entries<Record<string, string>>(
      JSON.parse(read(`added/${file}`) ?? "{}"),
    ))
      for (const [code, text] of Object.entries(texts)) {
        byLanguage[code] ??= {};
        byLanguage[code][key] = text;
      }
  added = byLanguage;
  return added;
}

/** The screen texts of a language as this version ships them. */
export function shippedLabels(code: string): Record<string, unknown> | undefined {
  const text = read(`messages_${code}.json`);
  return text && { ...JSON.parse(text), ...additions()[code] };
}

const digestOf = (value: unknown) => createHash("sha256").update(JSON.stringify(value)).digest("hex");

let version: string | undefined;
/** Another one wherever a shipped text has changed. */
export function textsVersion(): string {
  version ??= digestOf(languages.map(({ code }) => shippedLabels(code))).slice(0, 12);
  return version;
}

/** The same by the tag that browsers know the language by; nothing for one that is not shipped. */
export function shippedLabelsFor(tag: string) {
  const found = languages.find(({ code }) => (additions()[code]?.lang_meta ?? code) === tag);
  return found && shippedLabels(found.code);
}

/** Fills the label store from the shipped files. A set that was edited since stays until its file changes. */
export async function loadLanguages(db: Db) {
  for (const [position, values] of languages.entries())
    await db
      .insert(language)
      .values({ ...values, position })
      .onConflictDoUpdate({ target: language.id, set: { ...values, position } });

  const known = new Map(
    (await db.select({ id: labelSet.languageId, hash: labelSet.fileHash }).from(labelSet)).map((s) => [
      s.id,
      s.hash,
    ]),
  );
  for (const { id, code } of languages) {
    const labels = shippedLabels(code);
    if (!labels) continue;
    const fileHash = digestOf(labels);
    if (known.get(id) === fileHash) continue;
    if (known.has(id)) await db.update(labelSet).set({ labels, fileHash }).where(eq(labelSet.languageId, id));
    else await db.insert(labelSet).values({ languageId: id, labels, fileHash });
  }
}

/** A value from the label set of a language, or from the English one where it has none. */
export async function readLabelSet<T>(db: Db, languageId: number, value: SQL<T>): Promise<T | undefined> {
  const [found] = await db
    .select({ value })
    .from(labelSet)
    .where(inArray(labelSet.languageId, [languageId, english]))
    .orderBy(desc(eq(labelSet.languageId, languageId)))
    .limit(1);
  return found?.value as T | undefined;
}
