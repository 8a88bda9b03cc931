/*
 * Checks who is to hear of an import, then writes and posts the mail about its outcome. Recipients
 * are parsed from the entered list and read back from the job. Each is matched to a language, and
 * the body is put together from the job's counts and the remarks on its rows.
 */
import { and, eq, sql } from "drizzle-orm";
import { isMailbox, plainAddress } from "../../contract/contact-rules";
import { type Db, single } from "../core/database";
import { shownMoment } from "../core/dates";
import { daysToWait, post } from "../core/outbox";
import { Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { project } from "../tables/clients";
import type { ImportJob } from "../tables/files";
import { account } from "../tables/people";
import { importedLines, rejectedLines } from "./import-remarks";

const maxRecipients = 20;

/**
 * Duplicates and blanks are dropped before the check and the count, so an empty list is valid and
 * gives no recipients. One bad address refuses the whole list.
 */
export function parseRecipients(emailList: string): string[] {
  const addresses = [...new Set(emailList.split(",").map(plainAddress))].filter(Boolean);
  if (!addresses.every(isMailbox)) throw new Refusal(400, "Please enter a valid Email Id");
  if (addresses.length > maxRecipients)
    throw new Refusal(400, `The outcome can be mailed to at most ${maxRecipients} addresses.`);
  return addresses;
}

/** The language of whoever has this address in the organisation, and the uploader's for others. */
async function languageOf(db: Db, address: string, uploader: typeof account.$inferSelect) {
  // Only accounts of the uploader's own client count, so an account elsewhere with the same
  // address does not set the language. Case is ignored on both sides.
  const isReader = and(
    eq(account.clientId, uploader.clientId),
    sql`lower(${account.emailId}) = ${address.toLowerCase()}`,
  );
  const [reader] = await db.select({ languageId: account.languageId }).from(account).where(isReader).limit(1);
  return (reader ?? uploader).languageId;
}

/** The kind of the imports whose new people are invited by mail. */
export const peopleImport = "people";

async function bodyOf(
  db: Db,
  job: ImportJob,
  { languageId, timeZone }: { languageId: number; timeZone: string },
) {
  const { total, inserted, updated, unchanged, rejected } = job;
  const counts = { total, inserted, updated, unchanged, rejected };
  const text = (key: string, values = {}) => screenText(db, languageId, key, "", values);
  const shown = (moment: number | Date, form: "both" | "date") =>
    shownMoment(new Date(moment), form, { languageId, timeZone });
  const time = shown(job.createdAt, "both");
  // Without lines this gives false, and the heading is left out together with them.
  const listed = async (heading: string, lines: string[]) =>
    lines.length > 0 && [await text(heading), ...lines].join("\n");
  // The wait matters only where new people went in. In other imports `days` stays 0, which drops
  // the sentence about waiting.
  const invites = job.kind === peopleImport && inserted > 0;
  const days = invites ? await daysToWait(db, job.clientId) : 0;
  // With `days` at 2, this is the date 48 hours from now in the given time zone.
  const day = shown(Date.now() + days * 86_400_000, "date");
  const parts = [
    await text(job.state === "done" ? "import_finishedMail" : "import_failedMail", { time }),
    await text("import_counts", counts),
    days > 0 && (await text("outbox_waiting", { day })),
    await listed("people_notImported", await rejectedLines(db, job, { languageId })),
    await listed("people_importRemarks", await importedLines(db, job, { languageId })),
  ];
  // Parts that do not apply are false and vanish here, so no empty paragraphs remain.
  return parts.filter(Boolean).join("\n\n");
}

/**
 * Counts, row numbers and names of companies only: the recipients may be anybody, so neither cells nor the file's name go
 * out.
 */
export async function mailOutcome(db: Db, job: ImportJob) {
  if (job.recipients.length === 0) return;
  // The time zone is that of the uploader's project, so recipients read the same times whatever
  // their language.
  const { uploader, timeZone } = single(
    await db
      .select({ uploader: account, timeZone: project.timeZone })
      .from(account)
      .innerJoin(project, eq(project.id, account.projectId))
      .where(eq(account.id, job.accountId)),
  );
  // A body depends on the language alone, so twenty recipients with two languages need only two.
  // The loop must go one by one for later recipients to find it.
  const bodies = new Map<number, string>();
  for (const recipient of job.recipients) {
    const languageId = await languageOf(db, recipient, uploader);
    const body = bodies.get(languageId) ?? (await bodyOf(db, job, { languageId, timeZone }));
    bodies.set(languageId, body);
    const key = job.state === "done" ? "import_finished" : "import_failed";
    const subject = await screenText(db, languageId, key, "");
    await post(db, { channel: "email", recipient, subject, body }, { from: uploader.clientId });
  }
}
