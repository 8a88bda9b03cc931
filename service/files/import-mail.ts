import { and, asc, eq, isNotNull, sql } from "drizzle-orm";
import { isMailbox } from "../../contract/contact-rules";
import type { Db } from "../core/database";
import { post } from "../core/outbox";
import { Refusal } from "../core/refusal";
import { type ImportStatus, type importJob, importRow } from "../tables/files";

const maxRecipients = 20;
const maxListedRows = 200;

export function parseRecipients(emailList: string): string[] {
  const addresses = [...new Set(emailList.split(",").map((address) => address.trim()))].filter(Boolean);
  if (!addresses.every(isMailbox)) throw new Refusal(400, "Please enter a valid Email Id");
  if (addresses.length > maxRecipients)
    throw new Refusal(400, `The outcome can be mailed to at most ${maxRecipients} addresses.`);
  return addresses;
}

type Job = typeof importJob.$inferSelect;

/** The rows of one outcome about which there is something to say. */
async function remarks(db: Db, job: Job, status: ImportStatus, limit: number) {
  const rows = await db
    .select({
      rowNumber: importRow.rowNumber,
      reason: importRow.reason,
      total: sql<number>`count(*) over ()::int`,
    })
    .from(importRow)
    .where(and(eq(importRow.jobId, job.id), eq(importRow.status, status), isNotNull(importRow.reason)))
    .orderBy(asc(importRow.rowNumber))
    .limit(limit);
  const lines = rows.map(({ rowNumber, reason }) => `Row ${rowNumber}: ${reason}`);
  const others = (rows[0]?.total ?? 0) - rows.length;
  return others > 0 ? [...lines, `... and ${others} more.`] : lines;
}

export const rejectedLines = (db: Db, job: Job, limit = maxListedRows) => remarks(db, job, "rejected", limit);
export const changedLines = (db: Db, job: Job, limit = maxListedRows) => remarks(db, job, "updated", limit);

/** Counts and row numbers only: the recipients may be anybody, so nothing from the cells goes out. */
export async function mailOutcome(db: Db, job: Job) {
  if (job.recipients.length === 0) return;
  const isDone = job.state === "done";
  const counts = [
    `Rows in the file: ${job.total}`,
    `Added: ${job.inserted}`,
    `Updated: ${job.updated}`,
    `Already there: ${job.unchanged}`,
    `Not imported: ${job.rejected}`,
  ];
  const body = [
    isDone
      ? `The import of ${job.fileName} is finished.`
      : `The import of ${job.fileName} was interrupted. The rows counted below are kept. Please upload the file again: nothing is added twice.`,
    counts.join("\n"),
    (await rejectedLines(db, job)).join("\n"),
    (await changedLines(db, job)).join("\n"),
  ]
    .filter(Boolean)
    .join("\n\n");
  const subject = isDone ? "Your import is finished" : "Your import failed";
  for (const recipient of job.recipients) await post(db, { channel: "email", recipient, subject, body });
}
