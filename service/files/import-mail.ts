import { and, eq, inArray, isNotNull, min, sql } from "drizzle-orm";
import { isMailbox } from "../../contract/contact-rules";
import { type Db, single } from "../core/database";
import { shownMoment } from "../core/dates";
import { post } from "../core/outbox";
import { Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { project } from "../tables/clients";
import { type ImportJob, type ImportStatus, importRow } from "../tables/files";
import { account } from "../tables/people";

const maxRecipients = 20;
const maxListedRows = 200;

export function parseRecipients(emailList: string): string[] {
  const addresses = [...new Set(emailList.split(",").map((address) => address.trim()))].filter(Boolean);
  if (!addresses.every(isMailbox)) throw new Refusal(400, "Please enter a valid Email Id");
  if (addresses.length > maxRecipients)
    throw new Refusal(400, `The outcome can be mailed to at most ${maxRecipients} addresses.`);
  return addresses;
}

/** What there is to say about the rows of one outcome. Rows with the same reason share a line. */
async function remarks(db: Db, job: ImportJob, statuses: ImportStatus[], limit: number) {
  const reasons = await db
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
  const lines = reasons.map(({ reason, rows }) => {
    const others = rows.length - limit;
    const listed = rows.slice(0, limit).join(", ") + (others > 0 ? ` and ${others} more` : "");
    return `${rows.length > 1 ? "Rows" : "Row"} ${listed}: ${reason}`;
  });
  const others = (reasons[0]?.total ?? 0) - reasons.flatMap(({ rows }) => rows).length;
  return others > 0 ? [...lines, `... and ${others} more.`] : lines;
}

export const rejectedLines = (db: Db, job: ImportJob, limit = maxListedRows) =>
  remarks(db, job, ["rejected"], limit);
/** What is to be known of rows that went in. */
export const remarkLines = (db: Db, job: ImportJob, limit = maxListedRows) =>
  remarks(db, job, ["inserted", "updated", "unchanged"], limit);

/** The language of whoever has this address in the organisation, and the uploader's for others. */
async function languageOf(db: Db, address: string, uploader: typeof account.$inferSelect) {
  const isReader = and(
    eq(account.clientId, uploader.clientId),
    sql`lower(${account.emailId}) = ${address.toLowerCase()}`,
  );
  const [reader] = await db.select({ languageId: account.languageId }).from(account).where(isReader).limit(1);
  return (reader ?? uploader).languageId;
}

/**
 * Counts and row numbers only: the recipients may be anybody, so nothing that the uploader wrote goes out, neither cells
 * nor the file's name.
 */
export async function mailOutcome(db: Db, job: ImportJob) {
  if (job.recipients.length === 0) return;
  const { uploader, timeZone } = single(
    await db
      .select({ uploader: account, timeZone: project.timeZone })
      .from(account)
      .innerJoin(project, eq(project.id, account.projectId))
      .where(eq(account.id, job.accountId)),
  );
  const remarks = [await rejectedLines(db, job), await remarkLines(db, job)].map((lines) => lines.join("\n"));
  const { total, inserted, updated, unchanged, rejected } = job;
  for (const recipient of job.recipients) {
    const languageId = await languageOf(db, recipient, uploader);
    const values = {
      ...{ total, inserted, updated, unchanged, rejected },
      time: shownMoment(job.createdAt, "both", { languageId, timeZone }),
    };
    const text = (key: string) => screenText(db, languageId, `import_${key}`, "", values);
    const outcome = job.state === "done" ? "finished" : "failed";
    const subject = await text(outcome);
    const body = [await text(`${outcome}Mail`), await text("counts"), ...remarks]
      .filter(Boolean)
      .join("\n\n");
    await post(db, { channel: "email", recipient, subject, body }, { from: uploader.clientId });
  }
}
