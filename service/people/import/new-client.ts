import { and, eq, inArray, sql } from "drizzle-orm";
import type { Db } from "../../core/database";
import type { SheetRow } from "../../files/spreadsheets";
import type { Caller } from "../../requests/caller";
import { project } from "../../tables/clients";
import { account } from "../../tables/people";
import type { MemberKey } from "./columns";

/**
 * The client that the operator has just set up, where a workbook names its projects: the pages send the own client
 * only. One that has an administrator never counts, since anybody can found one and give a project any name.
 */
export async function newClientNamed(db: Db, caller: Caller, sheet: SheetRow<MemberKey>[]) {
  if (!caller.isOperator) return undefined;
  const names = [...new Set(sheet.map(({ cells }) => cells.schoolName.trim().toLowerCase()))].filter(Boolean);
  const administrators = db.$count(account, and(eq(account.clientId, project.clientId), account.isAdmin));
  const found = await db
    .selectDistinct({ clientId: project.clientId })
    .from(project)
    .where(
      and(
        inArray(sql`lower(${project.name})`, names),
        sql`(${project.clientId} = ${caller.clientId} or ${administrators} = 0)`,
      ),
    );
  const [only, ...others] = found.map(({ clientId }) => clientId);
  return others.length === 0 && only !== caller.clientId ? only : undefined;
}
