import { and, eq, inArray, isNotNull, min, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import type { Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { withValues } from "../core/text";
import { type ImportJob, type ImportStatus, importRow } from "../tables/files";

/**
 * Why a row was rejected, or what to know of one that went in. It is mailed, so it names the column and never quotes a
 * cell.
 */
export interface Remark {
  message: string;
  /** The label key of the translated message. */
  messageKey?: string;
  /** For the "{name}"s in the message. */
  messageValues?: Record<string, string | number>;
}

export const hiddenRow = {
  messageKey: "import_rowHidden",
  message: "Hidden in the workbook, for example by a filter. Only rows that are shown go in.",
} satisfies Remark;

export const remarkOf = ({ message, more: { messageKey, messageValues } }: Refusal): Remark => ({
  message,
  messageKey,
  messageValues,
});

/** As the column `reason` holds them: whoever reads them later does so in another language. */
export const storedRemarks = (remarks: Remark[] = []) =>
  remarks.length > 0 ? JSON.stringify(remarks) : undefined;

/** Rows from before remarks had keys hold English text. */
const parsed = (stored: string): Remark[] =>
  stored.startsWith("[{") ? JSON.parse(stored) : [{ message: stored }];

/** What stored remarks say in a reader's language. */
async function textsOf(db: Db, languageId: number, stored: (string | null)[]) {
  const labels = new Map<string, string>();
  const texts = new Map<string | null, string>();
  for (const entry of new Set(stored)) {
    const remarks = entry ? parsed(entry) : [];
    for (const { messageKey, message } of remarks)
      if (messageKey && !labels.has(messageKey))
        labels.set(messageKey, await screenText(db, languageId, messageKey, message));
    const sentences = remarks.map(({ messageKey = "", message, messageValues }) =>
      withValues(labels.get(messageKey) ?? message, messageValues),
    );
    // Japanese has no blank between sentences.
    texts.set(entry, sentences.join(" ").replaceAll("。 ", "。"));
  }
  return texts;
}

const english = {
  import_inserted: "Added",
  import_updated: "Updated",
  import_unchanged: "Unchanged",
  import_remarked: "{status}. {remark}",
  import_row: "Row {rows}: {remark}",
  import_rows: "Rows {rows}: {remark}",
  import_moreRows: "{rows} and {count} more",
  import_others: "... and {count} more.",
};

async function wordsIn(db: Db, languageId: number) {
  const words = { ...english };
  for (const key of Object.keys(english) as (keyof typeof english)[])
    words[key] = await screenText(db, languageId, key, english[key]);
  return words;
}

/** Up to `limit` row numbers with what there is to say of them. */
export function lineOf(rows: number[], remark: string, limit: number, words = english) {
  const [listed, count] = [rows.slice(0, limit).join(", "), rows.length - limit];
  return withValues(rows.length > 1 ? words.import_rows : words.import_row, {
    rows: count > 0 ? withValues(words.import_moreRows, { rows: listed, count }) : listed,
    remark,
  });
}

/** Gives logged rows what became of them, in the reader's language. */
export async function withOutcome(db: Db, languageId: number, rows: (typeof importRow.$inferSelect)[]) {
  const stored = rows.map(({ reason }) => reason);
  const [texts, words] = [await textsOf(db, languageId, stored), await wordsIn(db, languageId)];
  return rows.map((row) => {
    const remark = texts.get(row.reason) ?? "";
    if (row.status === "rejected")
      return { ...row, outcome: withValues(words.import_row, { rows: row.rowNumber, remark }) };
    const status = words[`import_${row.status}`];
    return { ...row, outcome: remark ? withValues(words.import_remarked, { status, remark }) : status };
  });
}

interface Reading {
  languageId: number;
  /** How many lines are wanted, and how many row numbers in each. */
  limit?: number;
}

/** What there is to say about the rows of one outcome. Rows with the same remarks share a line. */
async function linesOf(
  db: Db,
  job: ImportJob,
  statuses: ImportStatus[],
  { languageId, limit = 200 }: Reading,
) {
  const found = await db
    .select({
      reason: importRow.reason,
      rows: sql<number[]>`array_agg(${importRow.rowNumber} order by ${importRow.rowNumber})`,
      total: sql<number>`sum(count(*)) over ()::int`,
    })
    .from(importRow)
    .where(and(eq(importRow.jobId, job.id), inArray(importRow.status, statuses), isNotNull(importRow.reason)))
    .groupBy(importRow.reason)
    .orderBy(min(importRow.rowNumber))
    .limit(limit);
  if (found.length === 0) return [];
  const stored = found.map(({ reason }) => reason);
  const [texts, words] = [await textsOf(db, languageId, stored), await wordsIn(db, languageId)];
  const lines = found.map(({ reason, rows }) => lineOf(rows, texts.get(reason) ?? "", limit, words));
  const count = (found[0]?.total ?? 0) - found.flatMap(({ rows }) => rows).length;
  return count > 0 ? [...lines, withValues(words.import_others, { count })] : lines;
}

export const rejectedLines = (db: Db, job: ImportJob, reading: Reading) =>
  linesOf(db, job, ["rejected"], reading);
/** What is to be known of rows that went in. */
export const importedLines = (db: Db, job: ImportJob, reading: Reading) =>
  linesOf(db, job, ["inserted", "updated", "unchanged"], reading);
