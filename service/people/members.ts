import { and, eq, inArray, sql } from "drizzle-orm";
import { brokenUniqueConstraint, type Db, single } from "../core/database";
import { accountRole, type BuiltInRole, role } from "../tables/menus";
import { account, accountProject, person, reportsTo, userTypeIds } from "../tables/people";
import { lockRights } from "./last-administrator";

export { userTypeIds };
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
  if (flags.isStakeholder) return userTypeCode === "ST" ? "stakeholder" : "stakeholderRespondent";
  return ({ ST: "reporter", TH: "teamLead", HM: "manager" } as const)[userTypeCode];
}

/** Whether a failed write took a plain login name that somebody else has. */
export const isNameConflict = (error: unknown) => brokenUniqueConstraint(error) === "account_login";

/** Whether a failed write took an employee code that somebody of the same client has. */
export const isCodeConflict = (error: unknown) => brokenUniqueConstraint(error) === "member_code";

/** A client without one gets it with its first manager. Whoever else asks waits until this transaction ends. */
export async function hasAdministrator(tx: Db, clientId: number): Promise<boolean> {
  await lockRights(tx, clientId);
  const isAdministrator = and(eq(account.clientId, clientId), eq(account.isAdmin, true));
  return (await tx.select({ id: account.id }).from(account).where(isAdministrator).limit(1)).length > 0;
}

export const fullName = (name: { firstName: string; lastName: string }) =>
  `${name.firstName} ${name.lastName}`.trim();

/** For whoever is told whose account it is. */
export const wholeName = (name: { firstName: string; middleName: string; lastName: string }) =>
  [name.firstName, name.middleName, name.lastName].filter(Boolean).join(" ");

/** Finds the id of a built-in role of one of these clients. */
export async function builtInRoles(db: Db, clientIds: number[]) {
  const roles = await db
    .select()
    .from(role)
    .where(inArray(role.clientId, [...new Set(clientIds)]));
  return (clientId: number, builtIn: BuiltInRole) =>
    single(roles.filter((found) => found.clientId === clientId && found.builtIn === builtIn)).id;
}

/** As `createMember`, for up to 500 people in the same few statements. */
export async function createMembers(tx: Db, members: NewMember[]) {
  if (members.length === 0) return [];
  const placeOf = ({ clientId, projectIds }: NewMember) => ({ clientId, projectId: projectIds[0] });
  const accounts = await tx
    .insert(account)
    .values(
      members.map((member) => ({
        ...member.account,
        ...placeOf(member),
        userName: fullName(member.person),
        userTypeId: userTypeIds[member.userTypeCode],
      })),
    )
    .returning({ accountId: account.id });
  const made = members.map((member, i) => ({ ...member, ...single(accounts.slice(i, i + 1)) }));
  const people = await tx
    .insert(person)
    .values(made.map((member) => ({ ...member.person, ...placeOf(member), accountId: member.accountId })))
    .returning({ accountId: sql<number>`${person.accountId}`, personId: person.id });
  await addLinks(tx, made);
  return people;
}

async function addLinks(tx: Db, members: (NewMember & { accountId: number })[]) {
  const projects = members.flatMap(({ accountId, projectIds }) =>
    projectIds.map((projectId, position) => ({ accountId, projectId, position })),
  );
  await tx.insert(accountProject).values(projects);
  const roleId = await builtInRoles(
    tx,
    members.map(({ clientId }) => clientId),
  );
  await tx.insert(accountRole).values(
    members.map(({ accountId, clientId, userTypeCode, account: flags }) => ({
      accountId,
      roleId: roleId(clientId, builtInRoleOf(userTypeCode, flags)),
    })),
  );
  const superiors = members.flatMap(({ accountId, reportsTo: ids = [] }) =>
    ids.map((managerId) => ({ managerId, accountId })),
  );
  if (superiors.length > 0) await tx.insert(reportsTo).values(superiors);
}

/** Writes everything that a person needs to sign in. Call it in a transaction; see `isNameConflict`. */
export const createMember = async (tx: Db, member: NewMember) => single(await createMembers(tx, [member]));
