import type { AddedKey } from "../../messages/added-keys";
import type danish from "../../messages/messages_da.json";
import type british from "../../messages/messages_en_uk.json";
import type american from "../../messages/messages_en_us.json";
import type spanish from "../../messages/messages_sp.json";
import { local, session } from "../stores";

type Labels = typeof american & typeof british & typeof danish & typeof spanish & Record<AddedKey, string>;
type TextKey<T> = { [K in keyof T]: T[K] extends string ? K : never }[keyof T] & string;
/** The keys of all label files: a misspelt one does not compile. */
export type LabelKey = TextKey<Labels>;

let parsed: { from: string | null; labels: Partial<Labels> } | undefined;

/** The label set that was loaded last; empty while a load runs and after a failed one. */
export function labels(): Partial<Labels> {
  const from = local.get("languageLabelList");
  if (parsed?.from !== from)
    parsed = { from, labels: local.read<Partial<Labels>>("languageLabelList") ?? {} };
  return parsed?.labels ?? {};
}

/** Label texts may carry markup and entities. This gives what a reader sees of them. */
export function plainText(markup: string): string {
  if (!/[<&]/.test(markup)) return markup;
  return new DOMParser().parseFromString(markup, "text/html").body.textContent ?? "";
}

/**
 * The screen text of a key in the language of the session, or the built-in one where the set lacks it.
 * Each "{name}" in it is replaced by its value.
 */
export function text(key: LabelKey, builtIn: string, values?: Record<string, string | number>): string {
  const label = labels()[key];
  const found = typeof label === "string" && label ? plainText(label) : builtIn;
  return values ? found.replace(/\{(\w+)\}/g, (whole, name) => String(values[name] ?? whole)) : found;
}

/** French has a blank before a colon, and Japanese a wide one. */
export const withColon = (label: string) => text("label_colon", "{label}:", { label });

/** For the few texts whose English wording is the page's own: other languages take the label. */
export function textUnlessEnglish(key: LabelKey, english: string): string {
  return ["1", "26"].includes(session.get("sessionLanguageId") ?? "1") ? english : text(key, english);
}
