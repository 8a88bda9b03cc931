import { and, eq, isNotNull, ne, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { screenText } from "../core/screen-texts";
import { sendNotice } from "../notices/shared";
import { changeOwn } from "../requests/scope";
import { project } from "../tables/clients";
import { account, accountProject, person } from "../tables/people";
import { userTypeIds } from "./members";

type Employed = Pick<typeof account.$inferSelect, "id" | "clientId" | "projectId">;

/**
 * Replaces the companies that are open to somebody, since the user type counts in all of them. The own one stays the first
 * if it is among them; else the person moves. True when that happened.
 */
export async function setCompanies(tx: Db, member: Employed, named: [number, ...number[]]) {
  const { id, projectId: own } = member;
  const isMove = !named.includes(own);
  const projectId = isMove ? named[0] : own;
  const all = [...new Set([projectId, ...named])];
  await tx.delete(accountProject).where(eq(accountProject.accountId, id));
  await tx
    .insert(accountProject)
    .values(all.map((open, position) => ({ accountId: id, projectId: open, position })));
  if (!isMove) return false;
  await changeOwn(tx, account, member, { projectId });
  await tx.update(person).set({ projectId }).where(eq(person.accountId, id));
  await tellOfMove(tx, id, projectId);
  return true;
}

/**
 * Whoever moves there may be a responder, but does not count as the reader of the own reports. Stakeholders read praise
 * alone.
 */
const hasOtherResponder = async (tx: Db, projectId: number, accountId: number) =>
  (await tx.$count(
    accountProject,
    and(
      eq(accountProject.projectId, projectId),
      ne(accountProject.accountId, accountId),
      sql`exists (select from ${account} where ${account.id} = ${accountProject.accountId} and ${account.active}
        and not ${account.isStakeholder} and ${account.userTypeId} <> ${userTypeIds.ST})`,
    ),
  )) > 0;

/** Nobody who has been in changes company unnoticed: others read what this person reports from now on. */
async function tellOfMove(tx: Db, accountId: number, projectId: number) {
  const [moved] = await tx
    .select({ clientId: account.clientId, languageId: account.languageId, company: project.name })
    .from(account)
    .innerJoin(project, eq(project.id, projectId))
    .where(and(eq(account.id, accountId), isNotNull(account.firstSignInAt)));
  if (!moved) return;
  const { clientId, languageId, company } = moved;
  const title = await screenText(tx, languageId, "people_moved", "You are now in another company");
  const text = (await hasOtherResponder(tx, projectId, accountId))
    ? await screenText(
        tx,
        languageId,
        "people_movedText",
        "You were moved to {company}. Its managers read what you report from now on.",
        { company },
      )
    : await screenText(
        tx,
        languageId,
        "people_movedToNobody",
        "You were moved to {company}, which has no managers yet. Only the administrators of your organization can read what you report.",
        { company },
      );
  await sendNotice(tx, { clientId, title, text }, eq(account.id, accountId));
}
