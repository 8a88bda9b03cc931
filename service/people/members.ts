import { and, eq, inArray } from "drizzle-orm";
import { brokenUniqueConstraint, type Db, single } from "../core/database";
import { accountRole, type BuiltInRole, role } from "../tables/menus";
import { account, accountName, accountProject, person, reportsTo } from "../tables/people";

export const userTypeIds = { ST: 1, TH: 2, HM: 3 } as const;
export type UserTypeCode = keyof typeof userTypeIds;

type Account = typeof account.$inferInsert;
type Person = typeof person.$inferInsert;

export interface NewMember {
  clientId: number;
  /** The first is the person's own. */
  projectIds: [number, ...number[]];
  userTypeCode: UserTypeCode;
  account: Omit<Account, "clientId" | "projectId" | "userTypeId" | "userName">;
  person: Omit<Person, "clientId" | "projectId" | "accountId" | "email" | "cellPhone" | "active">;
  /** The account ids of the superiors. */
  reportsTo?: number[];
}

export function builtInRoleOf(
  userTypeCode: UserTypeCode,
  flags: Pick<Account, "isAdmin" | "isStakeholder">,
): BuiltInRole {
  if (flags.isAdmin) return "administrator";
  if (flags.isStakeholder) return "stakeholder";
  return ({ ST: "reporter", TH: "teamLead", HM: "manager" } as const)[userTypeCode];
}

/** Whether a failed write took a login name or address that is somebody else's. */
export const isNameConflict = (error: unknown) =>
  ["account_name_pkey", "account_login"].includes(brokenUniqueConstraint(error) ?? "");

/** Whether one of these is somebody's login name or address. */
export async function isNameTaken(db: Db, ...names: string[]): Promise<boolean> {
  const wanted = names.map((name) => name.trim().toLowerCase());
  return (await db.select().from(accountName).where(inArray(accountName.name, wanted)).limit(1)).length > 0;
}

/** Writes everything that a person needs to sign in. Call it in a transaction; see `isNameConflict`. */
export async function createMember(tx: Db, member: NewMember) {
  const { clientId, projectIds, userTypeCode } = member;
  const place = { clientId, projectId: projectIds[0] };
  const userName = `${member.person.firstName} ${member.person.lastName}`.trim();
  const { accountId } = single(
    await tx
      .insert(account)
      .values({ ...member.account, ...place, userName, userTypeId: userTypeIds[userTypeCode] })
      .returning({ accountId: account.id }),
  );
  const { personId } = single(
    await tx
      .insert(person)
      .values({ ...member.person, ...place, accountId })
      .returning({ personId: person.id }),
  );
  await tx
    .insert(accountProject)
    .values(projectIds.map((projectId, position) => ({ accountId, projectId, position })));
  const builtIn = eq(role.builtIn, builtInRoleOf(userTypeCode, member.account));
  const { roleId } = single(
    await tx
      .select({ roleId: role.id })
      .from(role)
      .where(and(eq(role.clientId, clientId), builtIn)),
  );
  await tx.insert(accountRole).values({ accountId, roleId });
  if (member.reportsTo?.length)
    await tx.insert(reportsTo).values(member.reportsTo.map((managerId) => ({ managerId, accountId })));
  return { accountId, personId };
}
