import { and, eq, inArray, or, sql } from "drizzle-orm";
import { type Db, single } from "../core/database";
import { notFound } from "../core/refusal";
import { account, accountProject, person, reportsTo } from "../tables/people";
import { ofItsAccount } from "./list";
import { addresses, lockAddresses } from "./matching";
import { assertTouchable, isEnterable, isReached, isSeen, type Reach } from "./reach";

const memberColumns = {
  id: account.id,
  active: account.active,
  userName: account.userName,
  personId: person.id,
  clientId: account.clientId,
  projectId: account.projectId,
  userTypeId: account.userTypeId,
  isAdmin: account.isAdmin,
  isOperator: account.isOperator,
  isStakeholder: account.isStakeholder,
  emailId: account.emailId,
  notificationMobile: account.notificationMobile,
  provedEmail: account.provedEmail,
  departmentId: person.departmentId,
};

export const memberOfAccount = async (db: Db, accountId: number) =>
  single(
    await db
      .select(memberColumns)
      .from(person)
      .innerJoin(account, ofItsAccount)
      .where(eq(account.id, accountId)),
  );
export type Member = Awaited<ReturnType<typeof memberOfAccount>>;

/** The people of these record ids. One whom the caller does not see refuses them all. */
export async function membersOf(db: Db, reach: Reach, poiIds: number[]) {
  const found = await db
    .select({ ...memberColumns, isReached: sql<boolean>`${isReached(reach)}` })
    .from(person)
    .innerJoin(account, ofItsAccount)
    .where(and(inArray(person.id, poiIds), isSeen(reach)));
  if (found.length === 0 || found.length < poiIds.length) throw notFound();
  return found;
}

export async function membersToChange(db: Db, reach: Reach, poiIds: number[]) {
  const found = await membersOf(db, reach, poiIds);
  // One of them may be registering, and come out of that with another account.
  await lockAddresses(
    db,
    reach.clientId,
    found.flatMap(({ emailId }) => emailId ?? []),
  );
  const members = await membersOf(db, reach, poiIds);
  for (const member of members) assertTouchable(reach.caller, member);
  return members;
}

/** The people whom a list or a form has named. Those whom the caller may enter count as reached. */
export const knownMembers = (db: Db, reach: Reach, ids: number[]) =>
  db
    .select({
      ...memberColumns,
      onRecord: addresses.onRecord,
      isReached: sql<boolean>`${or(isReached(reach), isEnterable(reach))}`,
      record: person,
      projectIds: sql<
        number[]
      >`array(select project_id from ${accountProject} where account_id = ${account.id})`,
      superiorIds: sql<number[]>`array(select manager_id from ${reportsTo} where account_id = ${account.id})`,
    })
    .from(person)
    .innerJoin(account, ofItsAccount)
    .where(inArray(account.id, ids));
export type KnownMember = Awaited<ReturnType<typeof knownMembers>>[number];
