/*
 * Detects and translates from a fixed list of phrases instead of asking a service. Each phrase is
 * indexed by language code and normalised text; a translation splits the text into sentences,
 * looks each up under the source language and takes the wanted language from the phrase found.
 * Detection tries the same index first and then counts common words.
 */
import phrases from "./phrases.json";
import type { Operation, TranslationAnswer, TranslationRequest } from "./translator";

type Code = keyof (typeof phrases)[number];

/** Short words that identify a language. */
const commonWords: Partial<Record<string, string>> = {
  en: "the and is are was not with this that have what you they from my there",
  nl: "de het een en is zijn was niet met dit dat wij ik heb wat van mijn er",
  es: "el la los las y es son no con este esta que una un por mi hay del",
  de: "der die das und ist sind war nicht mit ich wir ein eine mein auf im",
  fr: "le la les et est sont pas avec ce cette que une un des je mon il dans",
  sv: "och är var inte med den det som jag vi en ett på har min av",
  da: "og er var ikke med den det som jeg vi en et på har min af",
  no: "og er var ikke med den det som jeg vi en et på har min av",
};

/**
 * Case and closing punctuation do not matter for a match: "Hola. " and "hola" both become "hola".
 */
const normal = (text: string) =>
  text
    .toLowerCase()
    .replace(/[\s.!?。？！]+/g, " ")
    .trim();

/** Sentences with their closing punctuation; a text without any is one sentence. */
const sentences = (text: string) => text.match(/[^.!?。？！\n]+[.!?。？！\s]*/g) ?? [];

/**
 * The code is part of the key, so equal wording in two languages stays apart.
 */
const known = new Map(
  phrases.flatMap((phrase) =>
    Object.entries(phrase).map(([code, text]) => [`${code} ${normal(text)}`, phrase] as const),
  ),
);
const phraseFor = (sentence: string, code: string) => known.get(`${code} ${normal(sentence)}`);

function languageOf(text: string): string | undefined {
  // One kana character is enough; Japanese has no list of common words.
  if (/[\u3040-\u30ff]/.test(text)) return "ja";
  const first = sentences(text)[0] ?? "";
  // The first sentence alone decides here, and on equal wording the language listed first wins.
  const ofPhrase = Object.keys(commonWords).find((code) => phraseFor(first, code));
  if (ofPhrase) return ofPhrase;
  const words = normal(text).split(/[^\p{L}]+/u);
  const counts = Object.entries(commonWords).map(([code, list = ""]) => {
    const ofLanguage = new Set(list.split(" "));
    return { code, count: words.filter((word) => ofLanguage.has(word)).length };
  });
  // A tie keeps the earlier language: "det var ikke" counts 3 for both da and no, and gives da.
  const best = counts.reduce((a, b) => (b.count > a.count ? b : a));
  return best.count > 0 ? best.code : undefined;
}

/** Answers like the translation service, from a few phrases, so that a start without one has something to show. */
export async function standIn(
  operation: Operation,
  { q, source = "", target = "" }: TranslationRequest,
): Promise<TranslationAnswer> {
  if (operation === "detect") return { data: { detections: [[{ language: languageOf(q) ?? "und" }]] } };
  const found: string[] = [];
  for (const sentence of sentences(q)) {
    // One unknown sentence fails the whole text, so no half translation is returned.
    const translated = phraseFor(sentence, source)?.[target as Code];
    if (!translated) throw new Error("These phrases are not known.");
    found.push(translated);
  }
  // Japanese puts no blank between sentences.
  return { data: { translations: [{ translatedText: found.join(target === "ja" ? "" : " ") }] } };
}
