import { and, asc, desc, eq, type SQL } from "drizzle-orm";
import { adoptEarlierMembers, superiorsIn } from "../clients/shared";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { arrive } from "../identity/arrivals";
import {
  accountFor,
  addressTaken,
  createMember,
  hasAdministrator,
  lockAddresses,
  lockRights,
  matchPerson,
  takePosition,
} from "../people/shared";
import { changeOwn } from "../requests/scope";
import { client, project } from "../tables/clients";
import { account } from "../tables/people";
import type { Registration } from "../tables/sign-up";
import { takeUse, validInvite } from "./invite-codes";

/** The company of an active organisation that somebody joins: the wanted one, else the first. */
export async function companyToJoin(db: Db, ofClient: SQL, projectId?: number | null) {
  const [found] = await db
    .select({ project, client })
    .from(client)
    .innerJoin(project, eq(project.clientId, client.id))
    .where(and(ofClient, eq(client.active, true), eq(project.active, true)))
    .orderBy(desc(eq(project.id, projectId ?? 0)), asc(project.id))
    .limit(1);
  return found;
}

export const linkOver = () =>
  new Refusal(205, "This link has been used, or is too old.", { messageKey: "credentials_linkOver" });

async function positionOf(tx: Db, { clientId, projectId, inviteCode }: Registration) {
  if (inviteCode) {
    const { project, code } = await validInvite(tx, inviteCode);
    return { project, userTypeCode: code.userTypeCode };
  }
  const found = await companyToJoin(tx, eq(client.id, clientId), projectId);
  if (!found) throw linkOver();
  return { project: found.project, userTypeCode: "ST" as const };
}

/**
 * Lets somebody in who registers, and has proved the mailbox: into the account that the organisation has entered, or into a
 * new one. Refuses with the way on where the address has an account in use. Call it in a transaction.
 */
export async function admit(tx: Db, form: Registration, { isProved = true } = {}): Promise<number> {
  const { clientId, inviteCode, person } = form;
  const { emailId, loginName, isStakeholder } = form.account;
  const { project, userTypeCode } = await positionOf(tx, form);
  const isManager = userTypeCode === "HM";
  // The first one becomes the administrator. Nobody else who registers waits for the organisation's changes.
  if (isManager) await lockRights(tx, clientId);
  await lockAddresses(tx, clientId, [emailId]);
  const match = await matchPerson(tx, clientId, { ...person, address: emailId });
  const found = accountFor("registering", match, { userTypeCode, isStakeholder });
  if (found instanceof Refusal) throw found;
  const superiorIds = async () => form.reportsTo ?? (await superiorsIn(tx, project)).map(({ id }) => id);
  if (!found) {
    if (inviteCode) await takeUse(tx, inviteCode);
    const { accountId } = await createMember(tx, {
      clientId,
      projectIds: [project.id],
      userTypeCode,
      account: {
        ...form.account,
        provedEmail: isProved ? emailId : null,
        // No screen could name a client's first administrator: it is its first manager.
        isAdmin: isManager && !(await hasAdministrator(tx, clientId)),
      },
      person,
      reportsTo: await superiorIds(),
    });
    if (isManager) await adoptEarlierMembers(tx, project, accountId);
    return accountId;
  }
  if (!isProved) throw addressTaken();
  await arrive(tx, found.id, emailId);
  await changeOwn(tx, account, found, { loginName });
  // Nobody has invited whoever fills in a public form: there the entry counts.
  if (inviteCode && (await takePosition(tx, found, project.id, userTypeCode, await superiorIds()))) {
    await takeUse(tx, inviteCode);
    if (isManager) await adoptEarlierMembers(tx, project, found.id);
  }
  return found.id;
}
