import { and, eq, isNotNull } from "drizzle-orm";
import type { Db } from "../core/database";
import { screenText } from "../core/screen-texts";
import { sendNotice } from "../notices/shared";
import { changeOwn } from "../requests/scope";
import { project } from "../tables/clients";
import { account, accountProject, person } from "../tables/people";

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
  const text = await screenText(
    tx,
    languageId,
    "people_movedText",
    "You were moved to {company}. Its team leads and managers, and your organization's administrators, can read what you report from now on.",
    { company },
  );
  await sendNotice(tx, { clientId, title, text }, eq(account.id, accountId));
}
