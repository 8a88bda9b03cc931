/*
 * Takes in workbooks of members and reports on these imports. readImport turns an upload into a
 * planned import: it reads the sheet, settles the client, the reach and the project, and plans the
 * rows. Two handlers pass that plan to startImport: one waits for the end and answers with the
 * faults, the other answers without waiting and tells the days until the last invitation. The
 * import history shows how far a job has come, and the result handlers read the rows of the latest
 * import back.
 */
import { and, eq, sql } from "drizzle-orm";
import { unknownCompany } from "../../../contract/member-rules";
import type { people } from "../../../contract/people";
import type { ImportedRow } from "../../../contract/people/imports";
import type { Db } from "../../core/database";
import { shownDay } from "../../core/dates";
import { parseDay } from "../../core/days";
import { daysToWait } from "../../core/outbox";
import { Refusal } from "../../core/refusal";
import { peopleImport } from "../../files/import-mail";
import { importedLines, rejectedLines } from "../../files/import-remarks";
import {
  hasSucceeded,
  type Import,
  importHistory,
  latestImportRows,
  notImported,
  startImport,
} from "../../files/imports";
import { readSpreadsheet } from "../../files/spreadsheets";
import type { Call, Handlers } from "../../requests/endpoints";
import { ALL, administeredClient } from "../../requests/scope";
import type { ImportJob } from "../../tables/files";
import { account, person } from "../../tables/people";
import { projectIn, reachOf } from "../reach";
import { readRows } from "./cells";
import { memberSheet } from "./columns";
import { newClientNamed } from "./new-client";
import { type PlannedRow, planImport } from "./plan";
import { storeRows, type Target } from "./store";

interface Upload {
  importFileData: string;
  fileName: string;
  emailList: string;
  clientId: number;
  projectId: number;
  languageId: number;
}

type MemberImport = Import<PlannedRow> & { clientId: number };

async function readImport({ db, caller, body, service }: Call<Upload>): Promise<MemberImport> {
  const sheet = await readRows(await readSpreadsheet(body.importFileData, memberSheet, caller, 1000));
  // What newClientNamed gives, if anything, goes before the client of the body. The project is
  // then asked for with ALL, because the body's projectId was not chosen for that client.
  const newClient = await newClientNamed(db, caller, sheet);
  const reach = await reachOf(db, caller, newClient ?? body.clientId);
  const { name: company } = await projectIn(db, reach, newClient ? ALL : body.projectId);
  // One target serves as many calls of store as startImport makes, so what is gathered in named
  // lasts for the whole import.
  const target: Target = {
    reach,
    company,
    languageId: body.languageId,
    config: service.config,
    named: new Set(),
  };
  return {
    kind: peopleImport,
    fileName: body.fileName,
    emailList: body.emailList,
    clientId: reach.clientId,
    rows: await planImport(db, reach, sheet),
    total: sheet.length,
    store: (tx, rows) => storeRows(tx, target, rows),
    // The embedded database gathers no statistics by itself, and the list's plans depend on them.
    async finish(tx) {
      if (!service.config.databaseUrl && sheet.length >= 100)
        await tx.execute(sql`analyze ${account}, ${person}`);
    },
  };
}

/** In how many days the last invitation will go out, told before the rows are in. */
async function daysToInvite(db: Db, { clientId, rows }: MemberImport) {
  const addresses = rows.flatMap(({ wanted }) =>
    // New people without a company or in an inactive department stay out.
    Array.isArray(wanted) || wanted.projectIds.length === 0 || !wanted.isDepartmentActive
      ? []
      : wanted.address,
  );
  const sent = sql`select jsonb_array_elements_text(${JSON.stringify(addresses)}::text::jsonb)`;
  // Just the stored address is lowered, so the planned ones have to be in lower case already. With
  // 30 addresses planned and 12 of them known, 18 are added.
  const known = and(eq(account.clientId, clientId), sql`lower(${account.emailId}) in (${sent})`);
  const added = addresses.length - (await db.$count(account, known));
  return added > 0 ? daysToWait(db, clientId, added) : 0;
}

/**
 * A job that isn't running but has no finishedAt counts as failed, too. 2340 ms between the two
 * times gives "2.3 s".
 */
function processTime({ state, createdAt, finishedAt }: ImportJob) {
  if (state === "running") return "In progress";
  if (state === "failed" || !finishedAt) return "Failed";
  return `${((finishedAt.getTime() - createdAt.getTime()) / 1000).toFixed(1)} s`;
}

async function loggedRows({ db, caller, body }: Call<{ clientId: number }>) {
  const clientId = await administeredClient(db, caller, body.clientId);
  // An administrator's import may hold people of companies that a manager does not look after.
  const by = caller.isAdmin ? undefined : caller.userId;
  const rows = await latestImportRows(db, { clientId, languageId: caller.languageId, by }, peopleImport);
  /** As it was understood: the file may have meant another day. */
  const birthday = (typed = "") => {
    const day = parseDay(typed);
    return day ? shownDay(day, caller.languageId) : typed;
  };
  // The fields after the spread replace cells of the same name. || lets an empty userType fall
  // back to gradeName, where ?? would keep the empty text.
  const shown = rows.map(({ status, outcome, cells }) => ({
    ...(cells as ImportedRow),
    dob: birthday(cells.dob),
    isRejected: status === "rejected",
    userType: cells.userType || (cells.gradeName ?? ""),
    processStatus: outcome,
  }));
  return { failed: shown.filter((row) => row.isRejected), imported: shown.filter((row) => !row.isRejected) };
}

export const uploadHandlers = {
  importBulkUser: async (call) => {
    // Waits for the plan, then for the start, then for the end of the job, because the answer
    // below needs its final counts.
    const job = await (await startImport(call, await readImport(call))).finished;
    const reading = { languageId: call.caller.languageId, limit: 10 };
    return {
      faults: await rejectedLines(call.db, job, reading),
      moves: await importedLines(call.db, job, reading),
      daysToWait: job.inserted > 0 ? await daysToWait(call.db, job.clientId) : 0,
      ...(!hasSucceeded(job) && { responseCode: 204, responseMessage: notImported }),
    };
  },
  sftpBulkUpload: async (call) => {
    // Refusal 1001 has the company's name as its message, so it is replaced by one with a full
    // sentence and the name as a value. Other errors pass unchanged.
    const work = await readImport(call).catch((error) => {
      // This page shows the message alone.
      if (!(error instanceof Refusal) || error.code !== 1001) throw error;
      const messageValues = { company: error.message };
      throw new Refusal(1001, unknownCompany, { messageKey: "people_unknownCompany", messageValues });
    });
    // Must come before startImport: once rows are stored, their addresses count as known, and the
    // answer could fall to 0.
    const days = await daysToInvite(call.db, work);
    await startImport(call, work);
    return { daysToWait: days };
  },
  // An import that added 3 people, updated 2 and left 5 unchanged shows 3 as inserted and 10 as
  // imported. Rejected rows are counted apart, as exceptions.
  bulkUploadDetailsInfo: async ({ db, caller }) => ({
    bulkUploadDetails: (await importHistory(db, caller.clientId)).map((job) => ({
      fileName: job.fileName,
      isRunning: job.state === "running",
      totalProcessTime: processTime(job),
      totalRecInserted: job.inserted,
      totalRecImported: job.inserted + job.updated + job.unchanged,
      totalExceptions: job.rejected,
    })),
  }),
} satisfies Partial<Handlers<typeof people>["restAdminWsUrl"]>;

export const resultHandlers: Handlers<typeof people>["restDtsUtilityWsUrl"] = {
  importUserDetails: async (call) => ({ importedData: (await loggedRows(call)).imported }),
  importUserDetailsWithLog: async (call) => {
    const { failed, imported } = await loggedRows(call);
    // Rejected rows are put ahead of the others, whatever their place in the file.
    return { importedData: [...failed, ...imported] };
  },
};
