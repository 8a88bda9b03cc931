/*
 * Fills offline.html with the application's name, the server's address and, under each phone
 * language code, four texts in fixed order: offline, silent, failed and refresh. The first three
 * come from files keyed by language, the last from a file per language.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";

const messages = join(import.meta.dirname, "../client/messages");
const read = (file: string) => JSON.parse(readFileSync(join(messages, file), "utf8"));

/** The codes of phones, and ours. */
const languages = {
  en: "en_uk",
  de: "de",
  nl: "nl",
  fr: "fr",
  es: "sp",
  sv: "sv",
  da: "da",
  nb: "nb",
  no: "nb",
  ja: "jp",
};

/** What the application shows while its server cannot be reached: all other pages are there. */
export function offlinePage({ server, name }: { server: string; name: string }) {
  const { network_lost: offline, labels_noAnswer: silent } = read("added/shell.json");
  const { load_failed: failed } = read("added/kit.json");
  const texts = Object.entries(languages).map(([code, own]) => [
    code,
    [offline, silent, failed].map((text) => text[own]).concat(read(`messages_${own}.json`).default_refresh),
  ]);
  const escaped = name.replace(/[&<]/g, (sign) => `&#${sign.charCodeAt(0)};`);
  // Functions supply the replacements, so that a dollar sign in a value stays literal. The quotes
  // around the last two marks go too, since JSON.stringify brings its own.
  return readFileSync(join(import.meta.dirname, "offline.html"), "utf8")
    .replaceAll("%NAME%", () => escaped)
    .replace('"%SERVER%"', () => JSON.stringify(server))
    .replace('"%TEXTS%"', () => JSON.stringify(Object.fromEntries(texts)));
}
