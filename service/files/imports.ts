import { performance } from "node:perf_hooks";
import { setTimeout as pause } from "node:timers/promises";
import { and, asc, desc, eq, lt, type SQL, sql } from "drizzle-orm";
import type { FastifyBaseLogger, FastifyInstance } from "fastify";
import { maxLength } from "../../contract/limits";
import { storable } from "../core/bodies";
import type { Config } from "../core/config";
import { type Db, single } from "../core/database";
import { forLog } from "../core/for-log";
import { baseName } from "../core/text";
import { type ImportJob, type ImportStatus, importJob, importRow } from "../tables/files";
import { mailOutcome, parseRecipients } from "./import-mail";
import { type Remark, storedRemarks, withOutcome } from "./import-remarks";
import type { SheetRow } from "./spreadsheets";

/** What became of a row. `cells` may hold more than the sheet did, for the pages that show the log. */
export interface RowResult extends SheetRow<string> {
  status: ImportStatus;
  remarks?: Remark[];
}

export interface Import<Row> {
  kind: string;
  fileName: string;
  /** Addresses joined by ",". With none, no mail is sent. */
  emailList: string;
  /** The client that gets the rows, where it is not the caller's. */
  clientId?: number;
  rows: Row[];
  /** The number of rows in the file, where one of `rows` may stand for several. */
  total?: number;
  /** Stores up to 500 rows in one transaction, and gives a result for each. */
  store(tx: Db, rows: Row[]): Promise<RowResult[]>;
  /** Runs after the last batch. */
  finish?(tx: Db): Promise<void>;
}

const batchSize = { least: 25, most: 500 };
const batchMilliseconds = 60;
const heartbeatInterval = 10_000;
const running = new Map<Promise<unknown>, AbortController>();

interface Importer {
  db: Db;
  caller: { userId: number; clientId: number };
  log: FastifyBaseLogger;
}

/** Records the job and works on it in the background. To answer only when the rows are in, await `finished`. */
export async function startImport<Row>(
  { db, caller, log }: Importer,
  work: Import<Row>,
): Promise<{ finished: Promise<ImportJob> }> {
  const recipients = parseRecipients(work.emailList);
  const job = single(
    await db
      .insert(importJob)
      .values({
        clientId: work.clientId ?? caller.clientId,
        accountId: caller.userId,
        kind: work.kind,
        fileName: baseName(work.fileName).slice(-120),
        recipients,
        total: work.total ?? work.rows.length,
      })
      .returning(),
  );
  const isThis = eq(importJob.id, job.id);
  const logFailure = (error: unknown) => log.error({ err: forLog(error) }, `Import ${job.id} broke down`);
  const heartbeat = setInterval(
    () => db.update(importJob).set({ heartbeatAt: sql`now()` }).where(isThis).catch(logFailure),
    heartbeatInterval,
  );
  const stop = new AbortController();
  const finished = storeAll(db, job.id, work, stop.signal)
    .then(() => endJobs(db, isThis, "done"))
    .catch((error) => {
      if (!stop.signal.aborted) logFailure(error);
      return endJobs(db, isThis, "failed");
    })
    .catch(logFailure)
    .then((ended) => ended?.[0] ?? { ...job, state: "failed" as const })
    .finally(() => {
      clearInterval(heartbeat);
      running.delete(finished);
    });
  running.set(finished, stop);
  return { finished };
}

/** Lets waiting requests run. If there were any, others get as much time as the batch took: a page asks several times. */
async function giveWay(batchTook: number) {
  const before = performance.eventLoopUtilization();
  await pause(5);
  const othersWorked = performance.eventLoopUtilization(before).active > 1;
  if (othersWorked) await pause(batchTook);
}

/** The embedded database serves nobody else during a batch, so batches are sized to stay short. */
async function storeAll<Row>(
  db: Db,
  jobId: number,
  { rows, store, finish }: Import<Row>,
  stopped: AbortSignal,
) {
  let size = batchSize.least;
  for (let from = 0; from < rows.length; ) {
    stopped.throwIfAborted();
    const batch = rows.slice(from, from + size);
    const start = performance.now();
    await db.transaction(async (tx) => logRows(tx, jobId, await store(tx, batch)));
    from += batch.length;
    const took = performance.now() - start;
    const fitting = Math.round((size * batchMilliseconds) / took);
    size = Math.min(Math.max(fitting, batchSize.least), batchSize.most);
    await giveWay(took);
  }
  if (finish) await db.transaction(finish);
}

/** A cell that is longer than any field is rejected; its beginning tells which it was. */
const logged = (cells: Record<string, string>) =>
  Object.fromEntries(
    Object.entries(cells).map(([column, text]) => [column, storable(text.slice(0, 2 * maxLength.line))]),
  );

async function logRows(tx: Db, jobId: number, results: RowResult[]) {
  const rows = results.map(({ rowNumber, status, remarks, cells }) => ({
    rowNumber,
    status,
    cells: logged(cells),
    reason: storedRemarks(remarks),
  }));
  // One JSON parameter is many times quicker than a parameter for each value.
  await tx.execute(sql`
    insert into ${importRow} (job_id, row_number, status, reason, cells)
    select ${jobId}, "rowNumber", status, reason, cells
    from jsonb_to_recordset(${JSON.stringify(rows)}::text::jsonb)
      as sent("rowNumber" integer, status text, reason text, cells jsonb)`);
  const raised = (status: ImportStatus) =>
    sql`${importJob[status]} + ${results.filter((result) => result.status === status).length}`;
  const counted = await tx
    .update(importJob)
    .set({
      inserted: raised("inserted"),
      updated: raised("updated"),
      unchanged: raised("unchanged"),
      rejected: raised("rejected"),
      heartbeatAt: sql`now()`,
    })
    .where(and(eq(importJob.id, jobId), eq(importJob.state, "running")))
    .returning({ id: importJob.id });
  // This process was frozen, and another has told the import as interrupted.
  if (counted.length === 0) throw new Error("The import has been ended.");
}

const endJobs = (db: Db, which: SQL | undefined, state: "done" | "failed") =>
  db.transaction(async (tx) => {
    const ended = await tx
      .update(importJob)
      .set({ state, finishedAt: sql`now()` })
      .where(and(which, eq(importJob.state, "running")))
      .returning();
    for (const job of ended) await mailOutcome(tx, job);
    return ended;
  });

/** It ran to its end, and not every row was rejected. */
export const hasSucceeded = (job: ImportJob) => job.state === "done" && job.rejected < job.total;
export const notImported = "File is not uploaded successfully.";

/** Resolves when this process has no import left to work on. */
export const importsFinished = () => Promise.all(running.keys());

/** Ends the imports after the batches under way; they are told as interrupted. */
function stopImports() {
  for (const stop of running.values()) stop.abort();
}

/**
 * Marks the jobs of a process that died as failed. The embedded database has one process, so at its start that is
 * every running job; on a shared server it is those whose heartbeat has stopped.
 */
export async function watchImports(app: FastifyInstance, { db, config }: { db: Db; config: Config }) {
  const isAbandoned = lt(importJob.heartbeatAt, sql`now() - interval '1 minute'`);
  await endJobs(db, config.databaseUrl ? isAbandoned : undefined, "failed");
  const check = () =>
    endJobs(db, isAbandoned, "failed").catch((error) =>
      app.log.error({ err: forLog(error) }, "Abandoned imports could not be ended"),
    );
  const timer = config.databaseUrl ? setInterval(check, 60_000).unref() : undefined;
  let stopping: NodeJS.Timeout | undefined;
  // Some requests wait for their import, and `onClose` waits for the requests.
  app.addHook("preClose", async () => {
    clearInterval(timer);
    stopImports();
    // An open request may still be reading its file, and start the import only now.
    stopping = setInterval(stopImports, 200);
  });
  app.addHook("onClose", async () => {
    clearInterval(stopping);
    await importsFinished();
  });
}

const newestJobs = (db: Db, which: SQL | undefined, limit: number) =>
  db.select().from(importJob).where(which).orderBy(desc(importJob.id)).limit(limit);

/** A client's uploads, newest first. */
export const importHistory = (db: Db, clientId: number) =>
  newestJobs(db, eq(importJob.clientId, clientId), 500);

/** The logged rows of a client's latest import of a kind, or of the latest one by an account. */
export async function latestImportRows(
  db: Db,
  { clientId, languageId, by }: { clientId: number; languageId: number; by?: number },
  kind: string,
) {
  const ofAccount = by ? eq(importJob.accountId, by) : undefined;
  const wanted = and(eq(importJob.clientId, clientId), eq(importJob.kind, kind), ofAccount);
  const [job] = await newestJobs(db, wanted, 1);
  if (!job) return [];
  const rows = await db
    .select()
    .from(importRow)
    .where(eq(importRow.jobId, job.id))
    .orderBy(asc(importRow.rowNumber));
  return withOutcome(db, languageId, rows);
}
