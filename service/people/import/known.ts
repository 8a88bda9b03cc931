import { and, desc, eq, inArray, isNotNull, not, or, sql } from "drizzle-orm";
import type { Db } from "../../core/database";
import { hasUnprovedAddress } from "../../identity/named-accounts";
import { account, accountName, accountProject, person, reportsTo } from "../../tables/people";
import { memberColumns } from "../changes";
import { userTypeIds } from "../members";
import { isSuperiorIn } from "../pick-lists";
import { isEnterable, isReached, type Reach } from "../reach";
import type { Wanted } from "./plan";

/** The stored people whom some rows name: by address or login name, as superiors, and by employee code. */
export async function knownPeople(db: Db, reach: Reach, rows: Wanted[]) {
  // A login name that was mistyped ends with the first sign-in, which no colleague is to see.
  const isOwn = and(
    eq(account.clientId, reach.clientId),
    or(accountName.isProved, eq(sql`lower(trim(${account.emailId}))`, accountName.name)),
  );
  // The last one of a name counts: whom the organisation has entered itself.
  const order = [desc(account.isSelfRegistered), accountName.isProved];
  const members = await db
    .select({
      ...memberColumns,
      name: accountName.name,
      // A lead from another company would come to report to the caller.
      isReached: sql<boolean>`${or(isReached(reach), and(isEnterable(reach), eq(account.userTypeId, userTypeIds.ST)))}`,
      projectId: account.projectId,
      record: person,
      projectIds: sql<
        number[]
      >`array(select project_id from ${accountProject} where account_id = ${account.id})`,
      superiorIds: sql<number[]>`array(select manager_id from ${reportsTo} where account_id = ${account.id})`,
    })
    .from(accountName)
    .innerJoin(account, eq(account.id, accountName.accountId))
    .innerJoin(person, eq(person.accountId, account.id))
    .where(
      and(
        inArray(
          accountName.name,
          rows.map(({ address }) => address),
        ),
        isOwn,
        // Whoever has only typed an address does not stand in the way of its owner.
        or(not(account.isSelfRegistered), and(not(hasUnprovedAddress), isEnterable(reach))),
      ),
    )
    .orderBy(...order);
  const superiors = await db
    .select({
      name: accountName.name,
      id: account.id,
      emailId: account.emailId,
      hasUnprovedAddress,
      isOffered: sql<boolean>`${isSuperiorIn(reach.clientId)}`,
    })
    .from(accountName)
    .innerJoin(account, eq(account.id, accountName.accountId))
    .where(and(inArray(accountName.name, [...new Set(rows.flatMap((row) => row.superiors))]), isOwn))
    .orderBy(...order);
  const code = sql<string>`lower(${person.employeeCode})`;
  const wantedCodes = rows.flatMap((row) => row.person.employeeCode?.toLowerCase() ?? []);
  const codes = await db
    .select({ code, id: person.accountId })
    .from(person)
    .where(
      and(
        eq(person.clientId, reach.clientId),
        isNotNull(person.accountId),
        sql`${person.employeeCode} <> ''`,
        inArray(code, wantedCodes),
      ),
    );
  return {
    members: new Map(members.map((member) => [member.name, member])),
    superiors: new Map(superiors.map((superior) => [superior.name, superior])),
    ownerOfCode: new Map(codes.map((owner) => [owner.code, owner.id])),
  };
}

export type Known = Awaited<ReturnType<typeof knownPeople>>;
export type KnownMember = NonNullable<ReturnType<Known["members"]["get"]>>;
