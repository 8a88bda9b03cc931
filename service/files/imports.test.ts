/*
 * Runs whole imports of one made-up sheet against a test service, with a `store` that only decides
 * what becomes of each row. The tests share one database, so most give their jobs a kind of their
 * own, which also makes the recipient's address and keeps jobs and mails apart.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { buildApp } from "../app";
import type { Caller } from "../requests/caller";
import { importJob } from "../tables/files";
import { outbox } from "../tables/outbox";
import { account } from "../tables/people";
import { startTestService, type TestService } from "../testing/service";
import { type Import, importHistory, latestImportRows, startImport } from "./imports";
import type { SheetRow } from "./spreadsheets";

let service: TestService;
let caller: Caller;
beforeAll(async () => {
  service = await startTestService();
  caller = { userId: (await service.as("admin")).userId, clientId: 11 } as Caller;
});
afterAll(() => service.close());

type Row = SheetRow<"name">;
/**
 * Numbers start at 2, as below a heading row, and end at 1201. "Secret" marks the cells, so that
 * any trace of them in a mail is found.
 */
const rows = Array.from({ length: 1200 }, (_, i) => ({ rowNumber: i + 2, cells: { name: `Secret ${i}` } }));
const store: Import<Row>["store"] = async (_, batch) =>
  batch.map((row) =>
    row.rowNumber === 700
      ? { ...row, status: "rejected", remarks: [{ message: "Too long." }] }
      : { ...row, status: "inserted" },
  );
/**
 * `more` comes last, so a test can replace the recipients or `store`. The file name has a path, of
 * which the job should keep only "a.xlsx".
 */
const start = (kind: string, more: Partial<Import<Row>> = {}) =>
  startImport(
    { db: service.db, caller, log: service.app.log },
    { kind, fileName: "C:\\x\\a.xlsx", emailList: `${kind}@example.org`, rows, store, ...more },
  );
const jobsOf = async (kind: string) =>
  (await importHistory(service.db, 11)).filter((job) => job.kind === kind);
const mailsTo = (kind: string) =>
  service.db
    .select()
    .from(outbox)
    .where(eq(outbox.recipient, `${kind}@example.org`));

test("an import logs every row, and mails counts and row numbers but nothing from the cells", async () => {
  // The first await ends when the import has started, the second when it is over.
  const job = await (await start("whole")).finished;
  expect(job).toMatchObject({ state: "done", fileName: "a.xlsx", total: 1200, inserted: 1199, rejected: 1 });
  const log = await latestImportRows(service.db, { clientId: 11, languageId: 1 }, "whole");
  expect(log).toHaveLength(1200);
  // Row 700 is at index 698, since the first row has number 2.
  expect(log[698]).toMatchObject({ outcome: "Row 700: Too long.", cells: { name: "Secret 698" } });
  // Another client sees nothing of this import.
  expect(await latestImportRows(service.db, { clientId: 12, languageId: 1 }, "whole")).toEqual([]);
  const [mail] = await mailsTo("whole");
  expect(mail?.body).toMatch(/Added: 1199.*Row 700: Too long\./s);
  expect(mail?.body).not.toMatch(/Secret|a\.xlsx/);
});

test("the outcome comes in the language of whoever reads it", async () => {
  const emailList = "manager@norvale.example";
  // The uploader is the admin, so German can only come from the recipient's own account.
  await service.db.update(account).set({ languageId: 7 }).where(eq(account.emailId, emailList));
  await (await start("german", { emailList })).finished;
  const [mail] = await service.db.select().from(outbox).where(eq(outbox.recipient, emailList));
  expect(mail).toMatchObject({
    subject: "Ihr Import ist abgeschlossen",
    body: expect.stringMatching(/^Die am .* hochgeladene Datei wurde verarbeitet.*Neu: 1199/s),
  });
});

test("a breakdown keeps the batches before it and is told as a failure", async () => {
  // The first batch is known by its first row, and the next one fails. The 25 rows inserted are
  // that first batch, which must outlast the error.
  const { finished } = await start("torn", {
    store: (tx, batch) => (batch[0] === rows[0] ? store(tx, batch) : Promise.reject(new Error("Torn"))),
  });
  expect(await finished).toMatchObject({ state: "failed", inserted: 25 });
  expect(await mailsTo("torn")).toMatchObject([{ subject: "Your import failed" }]);
});

test("an import ends after its batch when the service stops, or when others took it for dead", async () => {
  const app = await buildApp(service.app.service.config, service.db);
  // Resolves once the app begins to close. `store` waits for it, so the first batch is surely
  // under way when the stop comes, and no second may follow.
  const closing = new Promise((begins) => app.addHook("preClose", async () => begins(true)));
  const stopping = await start("stopping", { store: (tx, batch) => closing.then(() => store(tx, batch)) });
  // As a request does that waits for its import.
  app.addHook("preClose", async () => void (await stopping.finished));
  await app.close();
  expect(await stopping.finished).toMatchObject({ state: "failed", inserted: 25 });
  expect(await mailsTo("stopping")).toMatchObject([{ body: expect.stringContaining("was interrupted") }]);
  const frozen = await start("frozen", {
    store: async (tx, batch) => {
      // Does what another process would that took this job for dead. The second batch finds the
      // job failed, so its rows must not be counted and the total stays at 25.
      if (batch[0] !== rows[0]) await tx.update(importJob).set({ state: "failed" });
      return store(tx, batch);
    },
  });
  await frozen.finished;
  expect(await jobsOf("frozen")).toMatchObject([{ inserted: 25 }]);
});

test("a list of recipients with anything but addresses is refused before a job exists", async () => {
  await expect(start("bad", { emailList: "a@example.org,Bob <b@example.org>" })).rejects.toThrow(/valid/);
  // The refusal must come before anything is written, or a job would be left that nobody runs.
  expect(await jobsOf("bad")).toEqual([]);
});

test("a start fails the jobs of a dead process, and on a shared server leaves those of a living one", async () => {
  const job = { clientId: 11, accountId: caller.userId, fileName: "a.xlsx", total: 1 };
  // One job has been silent for ten minutes, the other gets the default heartbeat of a new row.
  // Both are still running as far as the table tells.
  await service.db.insert(importJob).values([
    { ...job, kind: "dead", recipients: ["dead@example.org"], heartbeatAt: new Date(Date.now() - 600_000) },
    { ...job, kind: "recent", recipients: [] },
  ]);
  // Building the app is the start that is tested, and it is closed at once. The history gives the
  // newest job first, so these two lead it.
  const restart = async (databaseUrl?: string) => {
    await (await buildApp({ ...service.app.service.config, databaseUrl }, service.db)).close();
    const [last, before] = await importHistory(service.db, 11);
    return [last, before].map((job) => `${job?.kind} ${job?.state}`);
  };
  // With a database address others may be at work, so only the silent job fails. Without one, the
  // recent job must fail as well.
  expect(await restart("postgres://shared")).toEqual(["recent running", "dead failed"]);
  expect(await restart()).toEqual(["recent failed", "dead failed"]);
  // Two starts saw this job, but only the one that failed it may send a mail.
  expect(await mailsTo("dead")).toHaveLength(1);
});
