import { and, eq, isNotNull, notInArray, or } from "drizzle-orm";
import type { Db } from "../../core/database";
import { Refusal } from "../../core/refusal";
import { entryKey } from "../../core/text";
import type { SheetRow } from "../../files/spreadsheets";
import type { Caller } from "../../requests/caller";
import { projectFor } from "../../requests/scope";
import { client, project } from "../../tables/clients";
import { account } from "../../tables/people";
import type { MemberKey } from "./columns";

const severalClients = (company: string) =>
  new Refusal(
    400,
    "Several organizations have companies with these names. If the list is for a new organization, send its manager an invite code: the manager can then import it. If it is for your own, leave Company Name empty: new people then join {company}.",
    { messageKey: "people_severalClients", messageValues: { company } },
  );

/**
 * The client that the operator has just set up, where a workbook names more of its projects than of any other's, and none of
 * the own client: the pages send the own client only. One whose administrator has come in never counts, since anybody can
 * found one and give a project any name. Nor does one that was switched off.
 */
export async function newClientNamed(
  db: Db,
  caller: Caller,
  sheet: SheetRow<MemberKey>[],
  ownProjectId: number,
) {
  if (!caller.isOperator) return undefined;
  const named = new Set(sheet.map(({ cells }) => entryKey(cells.schoolName)));
  // Founders have proved their address, even before they sign in.
  const hasComeIn = or(isNotNull(account.provedEmail), isNotNull(account.firstSignInAt));
  const administered = db
    .select({ id: account.clientId })
    .from(account)
    .where(and(eq(account.isAdmin, true), hasComeIn));
  const projects = await db
    .select({ clientId: project.clientId, name: project.name })
    .from(project)
    .innerJoin(client, and(eq(client.id, project.clientId), eq(client.active, true)))
    .where(or(eq(client.id, caller.clientId), notInArray(client.id, administered)));
  const matches = new Map<number, number>();
  for (const { clientId, name } of projects)
    if (named.has(entryKey(name))) matches.set(clientId, (matches.get(clientId) ?? 0) + 1);
  const most = Math.max(...matches.values());
  const [found, ...others] = [...matches.keys()].filter((clientId) => matches.get(clientId) === most);
  if (found === caller.clientId && others.length === 0) return undefined;
  // The operator's own list may name a company that is not created yet, and its people must not be invited elsewhere.
  if (others.length > 0 || matches.has(caller.clientId))
    throw severalClients((await projectFor(db, caller, ownProjectId)).name);
  return found;
}
