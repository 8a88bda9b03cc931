/*
 * Reads mail templates, picks their text by language and lays out the built-in one. A template is
 * visible to a client if it is the client's own or belongs to no client, and `templatesOf` and
 * `templateFor` both apply that one condition. Texts are stored by language id, so choosing a
 * language is a lookup with fallbacks in `textFor`.
 */
import { and, asc, eq, isNull, or, sql } from "drizzle-orm";
import type { eventTemplates } from "../../contract/notices/events";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { notFound } from "../core/refusal";
import { escapeMarkup } from "../core/text";
import type { HandlersOf } from "../requests/endpoints";
import { clientScope } from "../requests/scope";
import { mailTemplate, type TemplateText } from "../tables/notices";
import speakUp from "./speak-up-template.json";

/**
 * A template without a client is shared by the clients; one with a client is visible to that
 * client alone.
 */
const isOpenTo = (clientId: number) => or(isNull(mailTemplate.clientId), eq(mailTemplate.clientId, clientId));

export const templatesOf = (db: Db, clientId: number) =>
  db.select().from(mailTemplate).where(isOpenTo(clientId)).orderBy(asc(mailTemplate.id));

export async function templateFor(db: Db, clientId: number, id: number) {
  const [found] = await db
    .select()
    .from(mailTemplate)
    .where(and(eq(mailTemplate.id, id), isOpenTo(clientId)));
  // Another client's template gives the same answer as an id that does not exist.
  if (!found) throw notFound();
  return found;
}

/** Events have no language of their own, so their template goes out in the sender's, else in English. */
export const textFor = ({ texts }: typeof mailTemplate.$inferSelect, languageId: number) =>
  texts[languageId] ?? texts[1] ?? Object.values(texts)[0];

/** A mail of a heading and paragraphs. Mail programs read inline styles only. */
export function layOut(subject: string, ...paragraphs: string[]): TemplateText {
  // Escaping has to come first, or the inserted tags would be escaped too. It also turns "&" in an
  // address into "&amp;", which is the right form inside the attribute.
  const linked = (paragraph: string) =>
    escapeMarkup(paragraph).replace(/https?:\/\/\S+/g, '<a href="$&">$&</a>');
  const content = paragraphs.map((paragraph) => `<p>${linked(paragraph)}</p>`).join("");
  const heading = `<h2 style="color:#0f6478">${escapeMarkup(subject)}</h2>`;
  return {
    subject,
    markup: `<div style="max-width:560px;font:16px/1.5 sans-serif;overflow-wrap:anywhere">${heading}${content}</div>`,
  };
}

/** What a mail program without HTML shows of a template. */
export const plainText = (markup: string) =>
  markup
    .replace(/<\/(p|h\d|li)>|<br\s*\/?>/gi, "\n\n")
    .replace(/<[^<>]*>/g, "")
    .replace(/&#(\d+);/g, (_, code) => String.fromCharCode(Number(code)))
    .replaceAll("&amp;", "&")
    .trim();

export async function addBuiltInTemplates(db: Db, { publicUrl }: Pick<Config, "publicUrl">) {
  // The first string of a language becomes the subject and the rest its paragraphs, with the link
  // as the last one. `publicUrl` must end in a slash, as the path is appended directly.
  const texts = Object.fromEntries(
    Object.entries(speakUp).map(([languageId, [subject = "", ...paragraphs]]) => [
      languageId,
      layOut(subject, ...paragraphs, `${publicUrl}CVoxtrelApp/pages/voxtrel?first`),
    ]),
  );
  // The fixed id makes this repeatable: a later start updates the texts of row 1 instead of adding
  // a second row, and leaves its name alone.
  await db
    .insert(mailTemplate)
    .values({ id: 1, name: "Speak-up reminder", texts })
    .onConflictDoUpdate({ target: mailTemplate.id, set: { texts: sql`excluded.texts` } });
}

export const templateHandlers: HandlersOf<typeof eventTemplates> = {
  getRechoutTemplates: async ({ db, caller, body }) => ({
    reachoutTemplates: (await templatesOf(db, clientScope(caller, body.clientId))).map(({ id, name }) => ({
      reachoutTemplateId: id,
      reachoutTemplateName: name,
    })),
  }),
  getTemplateContent: async ({ db, caller, body }) => {
    const template = await templateFor(db, clientScope(caller, body.clientId), body.templateId);
    // A template without texts gives an empty string rather than an error.
    return { templateContent: textFor(template, body.languageId ?? caller.languageId)?.markup ?? "" };
  },
};
