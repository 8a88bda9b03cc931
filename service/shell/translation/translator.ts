/*
 * Builds the function that translates a text for a person, with Cloud Translation when it is
 * configured and with the built-in phrases otherwise. Each call first books the characters against
 * the person's daily allowance, then detects the language, and asks for a translation only when
 * that differs from the target. Failed requests become undefined on the way, and the result tells
 * an unrecognised language from a missing translation.
 */
import type { FastifyBaseLogger } from "fastify";
import type { Config } from "../../core/config";
import type { Db } from "../../core/database";
import { type Limit, RateLimited, tryConsume } from "../../core/rate-limit";
import type { Translate } from "../../requests/endpoints";
import { standIn } from "./stand-in";

/** The parts that are read of the answers of Cloud Translation, version 2. */
export interface TranslationAnswer {
  /**
   * Every level is optional because the JSON is not checked; readers go through it with optional
   * chaining.
   */
  data?: {
    detections?: { language?: string }[][];
    translations?: { translatedText?: string }[];
  };
}
export type TranslationRequest = { q: string; source?: string; target?: string; format?: "text" };
export type Operation = "detect" | "translate";
type Ask = (operation: Operation, request: TranslationRequest) => Promise<TranslationAnswer>;

/**
 * Appended to the configured address as they are, without a slash in front, so that address must
 * end in one.
 */
const paths = { detect: "language/translate/v2/detect", translate: "language/translate/v2" };

/** Text and key travel in body and header: addresses end up in the logs of everything on the way. */
function cloud({ url, key }: NonNullable<Config["translation"]>): Ask {
  return async (operation, request) => {
    const response = await fetch(url + paths[operation], {
      method: "POST",
      headers: { "Content-Type": "application/json; charset=utf-8", "X-Goog-Api-Key": key },
      body: JSON.stringify(request),
      signal: AbortSignal.timeout(10_000),
    });
    // Only the status goes into the message, because the message is logged.
    if (!response.ok) throw new Error(`The translation service answered ${response.status}.`);
    // Replaces the parser's own error, which may quote the answer.
    return response.json().catch(() => {
      throw new Error("The translation service did not answer in JSON.");
    });
  };
}

/**
 * One pass decodes each reference once: "&#38;#39;" becomes "&#39;" and not a quote.
 */
const characters: Record<string, string> = { "&quot;": '"', "&#34;": '"', "&#39;": "'", "&#38;": "&" };
const withoutReferences = (text: string) =>
  text.replace(/&(?:quot|#34|#39|#38);/g, (r) => characters[r] ?? r);

/** What is sent to the translation service costs money. A manager may open a hundred long reports a day. */
const dailyCharacters: Limit = { name: "translated characters", max: 300_000, minutes: 24 * 60 };

export function createTranslator({ translation }: Config, db: Db, log: FastifyBaseLogger): Translate {
  const ask = translation ? cloud(translation) : standIn;
  // Turns a failure into undefined. The log gets the operation and the reason, never the text.
  const quietly = (
    operation: Operation,
    request: TranslationRequest,
  ): Promise<TranslationAnswer | undefined> =>
    ask(operation, request).catch((error: Error) => {
      if (translation) log.warn({ operation, reason: error.message }, "A translation failed");
      return undefined;
    });

  return async (userId, text, target) => {
    // Booked once per text and before detection, so a text that needs no translation counts too.
    // Without a configured service nothing is counted.
    if (translation && !(await tryConsume(db, userId, dailyCharacters, text.length)))
      throw new RateLimited(
        dailyCharacters,
        "You have translated a lot today. Please try again tomorrow.",
        "refusal_translations",
      );
    const detected = await quietly("detect", { q: text });
    const source = detected?.data?.detections?.[0]?.[0]?.language;
    // A failed detection and the code "und" both count as not recognised.
    if (!detected || source === "und") return { recognised: false };
    // The service answered but named no language, so there is nothing to translate from.
    if (!source) return { recognised: true };
    if (source === target) return { recognised: true, source, translated: text };
    const answer = await quietly("translate", { q: text, source, target, format: "text" });
    const translated = answer?.data?.translations?.[0]?.translatedText;
    // With a failed request this stays undefined beside a known source, which tells the caller
    // that only the translation is missing.
    return { recognised: true, source, translated: translated && withoutReferences(translated) };
  };
}
