import { accepted, callRestWebService } from "../request";
import { onShowMsgDialog } from "../screen/dialogs";
import { text as label } from "./labels";

export type Language = readonly [code: string, name: string];

const everyLanguage = ["en", "ja", "nl", "es", "sv", "de", "no", "fr", "da"];

/** The target languages, named in the reader's language. */
export function translationLanguages(codes = everyLanguage): Language[] {
  const { lang } = document.documentElement;
  const names = new Intl.DisplayNames(lang || "en", { type: "language" });
  return codes.map((code) => {
    const name = names.of(code) ?? code;
    return [code, name.charAt(0).toLocaleUpperCase(lang || "en") + name.slice(1)];
  });
}

/** The entries of a language drop-down. The first, "", stands for the original. */
export const translationChoices = () => [
  { value: "", label: label("msg_translate", "Translate") },
  ...translationLanguages().map(([value, name]) => ({ value, label: name })),
];

/** The codes of refusals that say themselves what is wrong: a text too long, not translated, and too much for one day. */
const explained = [400, 502, 429];

const ask = (text: string, target: string) =>
  callRestWebService("restAdminWsUrl", "translateText", { text, target }, { onLoss: "stay" }).catch(
    () => undefined,
  );

/**
 * What a translation dialog shows after its Translate button: a new text for its output, or a notice.
 * Both are plain text, never markup.
 */
export async function translateTyped(
  typed: string,
  target: string,
): Promise<{ translated?: string; notice?: string }> {
  const text = typed.trim();
  if (!text) return { notice: label("translate_empty_Text", "Please Enter Text to Translate") };
  const answer = await ask(text, target);
  if (answer && accepted(answer)) return { translated: answer.translated };
  if (answer && explained.includes(answer.responseCode)) return { notice: answer.responseMessage };
  const languages = "Enter the valid text only in English / Spanish / Dutch / Japanese.";
  return { notice: label("translate_validText", languages) };
}

/** The translation to copy into the page's field. Shows a message when there is none. */
export function translationToSave(shown: string): string | undefined {
  const text = shown.trim();
  if (!text) void onShowMsgDialog(label("msg_enterText", "Enter Text"));
  return text || undefined;
}
