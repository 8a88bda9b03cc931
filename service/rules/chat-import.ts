/*
 * Imports categories, subjects, actions and synonyms from a spreadsheet, and hands out the
 * template for it. An import reads the rows, sets hidden ones aside, turns the others into checked
 * terms and adds what the project lacks in one transaction. The limit on words is applied twice:
 * to the synonyms while cells are split, and to everything stored once the rows are added. A
 * refusal at either point leaves nothing stored. Reading and template share one column list, so
 * their headings agree.
 */
import { eq, inArray, sql } from "drizzle-orm";
import type { FastifyInstance } from "fastify";
import { rules } from "../../contract/rules";
import type { Db } from "../core/database";
import { maxNameLength } from "../core/records";
import { notFound, Refusal } from "../core/refusal";
import { oneLine } from "../core/text";
import { hiddenRow, lineOf } from "../files/import-remarks";
import { cellSeparator, readSpreadsheet, type SheetRow, writeTemplate } from "../files/spreadsheets";
import { findCaller } from "../requests/access";
import type { Handlers, Service } from "../requests/endpoints";
import { claimedProject } from "../requests/scope";
import { chatCategory, chatSynonym, chatTerm } from "../tables/rules";

const definition = { id: 1, displayName: "Subjects and actions with their synonyms" };

const columns = [
  { key: "category", heading: "Category", required: true, hint: "One that does not exist yet is added." },
  { key: "kind", heading: "Kind", required: true, hint: "Subject or Action." },
  {
    key: "name",
    heading: "Name",
    required: true,
    hint: "One that the category has already stays as it is.",
  },
  { key: "synonyms", heading: "Synonyms", hint: "Other words for it, separated by semicolons or commas." },
] as const;

/**
 * Cells in the order of `columns`. In an empty project they would add one category, two terms and
 * four synonyms, which is six words towards the limit.
 */
const examples = [
  ["Delivery", "Subject", "Parcel", "package; shipment"],
  ["Delivery", "Action", "Track", "follow; locate"],
];

type Row = SheetRow<(typeof columns)[number]["key"]>;

export interface Term {
  category: string;
  kind: typeof chatTerm.$inferSelect.kind;
  name: string;
  synonyms: string[];
}

/** The most subjects, actions and synonyms of an organisation together. */
const maxWords = 10_000;

const tooManyWords = () =>
  new Refusal(
    400,
    `An organization can have ${maxWords} subjects, actions and synonyms together, including inactive ones.`,
  );

/**
 * Goes by the client, so the words of all its projects count together, inactive ones too.
 * Categories themselves are not counted.
 */
async function countWords(db: Db, clientId: number) {
  const categories = db
    .select({ id: chatCategory.id })
    .from(chatCategory)
    .where(eq(chatCategory.clientId, clientId));
  const terms = db.select({ id: chatTerm.id }).from(chatTerm).where(inArray(chatTerm.categoryId, categories));
  return (
    (await db.$count(chatTerm, inArray(chatTerm.categoryId, categories))) +
    (await db.$count(chatSynonym, inArray(chatSynonym.termId, terms)))
  );
}

/** Call it before a subject, an action or a synonym is added. */
export async function assertRoomForWord(db: Db, clientId: number) {
  // The new word is not stored yet, so 10,000 is already full, while at 9,999 one more fits. The
  // import counts after adding and therefore compares with `>`.
  if ((await countWords(db, clientId)) >= maxWords) throw tooManyWords();
}

function termOf({ rowNumber, cells }: Row, words: string[]): Term {
  const refuse = (reason: string) => new Refusal(400, `Row ${rowNumber}: ${reason} Nothing was imported.`);
  const [category, name] = [oneLine(cells.category), oneLine(cells.name)];
  // The match ignores letter case and outer spaces, but the result is the listed spelling: "
  // ACTION " becomes "Action".
  const kind = (["Subject", "Action"] as const).find(
    (one) => one.toLowerCase() === cells.kind.trim().toLowerCase(),
  );
  const synonyms = words.flatMap((word) => oneLine(word) || []);
  if (!category) throw refuse('"Category" is empty.');
  if (!kind) throw refuse('"Kind" must be Subject or Action.');
  if (!name) throw refuse('"Name" is empty.');
  if ([category, name, ...synonyms].some(({ length }) => length > maxNameLength))
    throw refuse(`A name is longer than ${maxNameLength} characters.`);
  return { category, kind, name, synonyms };
}

/** A small file can hold millions of synonyms, so they are counted while the cells are split. */
function termsOf(rows: Row[]): Term[] {
  let room = maxWords;
  return rows.map((row) => {
    // One piece more than there is room for is enough to notice the excess. With 3 left, a cell of
    // a million gives 4 pieces, `room` falls to -1 and the file is refused. Blank and repeated
    // pieces use up room too.
    const words = row.cells.synonyms.split(cellSeparator, room + 1);
    room -= words.length;
    if (room < 0) throw tooManyWords();
    return termOf(row, words);
  });
}

/** Adds the categories, terms and synonyms that the project lacks, in any letter case, and counts them. */
export async function addTerms(tx: Db, place: { clientId: number; projectId: number }, terms: Term[]) {
  // The whole list travels as one JSON parameter. `position` is a term's place in it, and lets the
  // inserts keep the file's order.
  const sent = sql`rows from (jsonb_to_recordset(${JSON.stringify(terms)}::text::jsonb)
    as (category text, kind text, name text, synonyms jsonb)) with ordinality as sent(category, kind, name, synonyms, position)`;
  const withCategory = sql`${sent}
    join ${chatCategory} c on c.project_id = ${place.projectId} and lower(c.name) = lower(sent.category)`;
  // A row that conflicts with a stored one is skipped and not returned, so the count holds only
  // what was added.
  const countOf = async (insert: ReturnType<typeof sql>) => {
    const result = await tx.execute(
      sql`with added as (${insert} on conflict do nothing returning id) select count(*)::integer from added`,
    );
    return (result as { rows: [{ count: number }] }).rows[0].count;
  };
  // The order matters: terms find their category by a join, and synonyms their term, so each
  // statement needs the rows of the one before. The joins find older rows as well, so a new
  // synonym reaches a term that was there already.
  return {
    categories: await countOf(sql`insert into ${chatCategory} (client_id, project_id, name)
      select ${place.clientId}, ${place.projectId}, category from ${sent} group by category order by min(position)`),
    terms: await countOf(sql`insert into ${chatTerm} (category_id, kind, name)
      select c.id, sent.kind, sent.name from ${withCategory} order by position`),
    synonyms: await countOf(sql`insert into ${chatSynonym} (term_id, name)
      select t.id, word from ${withCategory}
      join ${chatTerm} t on t.category_id = c.id and t.kind = sent.kind and lower(t.name) = lower(sent.name)
      cross join jsonb_array_elements_text(sent.synonyms) with ordinality as words(word, place)
      order by position, place`),
  };
}

export const importHandlers: Handlers<typeof rules>["restDtsUtilityWsUrl"] = {
  loadDTSList: async ({ body }) => ({ dtsList: body.dtsCode === "IMPSUBJECTACTION" ? [definition] : [] }),
  importDataWithDts: async (call) => {
    const { id: projectId, clientId } = await claimedProject(call.db, call.caller, call.body);
    if (call.body.dtsId !== definition.id) throw notFound();
    const rows = await readSpreadsheet(call.body.importFileData, columns, call.caller);
    const hidden = rows.flatMap(({ rowNumber, isHidden }) => (isHidden ? rowNumber : []));
    const leftOut = hidden.length > 0 ? `\n${lineOf(hidden, hiddenRow.message, 10)}` : "";
    if (hidden.length === rows.length) throw new Refusal(400, `Nothing was imported.${leftOut}`);
    const sheet = termsOf(rows.filter(({ isHidden }) => !isHidden));
    const { categories, terms, synonyms } = await call.db.transaction(async (tx) => {
      const added = await addTerms(tx, { clientId, projectId }, sheet);
      // Throwing rolls the additions back. Counting afterwards spares words that exist already:
      // with 9,990 stored, a file of 50 words, 45 of them known, ends at 9,995 and passes.
      if ((await countWords(tx, clientId)) > maxWords) throw tooManyWords();
      return added;
    });
    return {
      responseMessage:
        (categories + terms + synonyms > 0
          ? `Added: categories ${categories}, subjects and actions ${terms}, synonyms ${synonyms}.`
          : "Nothing was added: everything in the file exists already.") + leftOut,
    };
  },
};

export function serveTemplate(app: FastifyInstance, service: Service) {
  app.get("/CVoxtrelApp/datafile/SubjectAction_Template.xls", async (request, reply) => {
    const { access } = rules.restDtsUtilityWsUrl.importDataWithDts;
    // This route is no endpoint, so it looks for the caller itself, by the access rule of the
    // import. Anybody else gets the answer of an unknown address.
    if (!(await findCaller(service, request, access))) return reply.code(404).send();
    return reply
      .type("application/vnd.ms-excel")
      .header("Content-Disposition", "attachment")
      .send(await writeTemplate(columns, examples, "xls"));
  });
}
