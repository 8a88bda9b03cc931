import { and, eq, exists, inArray, ne, not, or, sql } from "drizzle-orm";
import { brokenUniqueConstraint, type Db, single } from "../core/database";
import { nameKey } from "../core/text";
import { spareLoginName } from "../identity/proved-address";
import { client } from "../tables/clients";
import { accountRole, type BuiltInRole, role } from "../tables/menus";
import { account, accountName, accountProject, person, reportsTo } from "../tables/people";
import { lockRights } from "./last-administrator";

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
  if (flags.isStakeholder) return userTypeCode === "ST" ? "stakeholder" : "stakeholderRespondent";
  return ({ ST: "reporter", TH: "teamLead", HM: "manager" } as const)[userTypeCode];
}

/** Whether a failed write took a login name or address that is somebody else's. */
export const isNameConflict = (error: unknown) =>
  ["account_name_proved", "account_login"].includes(brokenUniqueConstraint(error) ?? "");

/** Whether a failed write took an employee code that somebody of the same client has. */
export const isCodeConflict = (error: unknown) => brokenUniqueConstraint(error) === "member_code";

/**
 * Whether one of these is somebody's login name or address. An address that nobody has proved counts only for others
 * of its own organisation, `within`.
 */
export async function isNameTaken(
  db: Db,
  names: string[],
  { within = 0, except = 0 } = {},
): Promise<boolean> {
  const isOwn = and(eq(account.clientId, within), eq(account.hasUnprovedAddress, false));
  const found = await db
    .select({ name: accountName.name })
    .from(accountName)
    .innerJoin(account, eq(account.id, accountName.accountId))
    .where(
      and(
        inArray(sql`${accountName.name}`, names.map(nameKey)),
        or(accountName.isProved, isOwn),
        ne(account.id, except),
      ),
    )
    .limit(1);
  return found.length > 0;
}

/** A client without one gets it with its first manager. Whoever else asks waits until this transaction ends. */
export async function hasAdministrator(tx: Db, clientId: number): Promise<boolean> {
  await lockRights(tx, clientId);
  const isAdministrator = and(eq(account.clientId, clientId), eq(account.isAdmin, true));
  return (await tx.select({ id: account.id }).from(account).where(isAdministrator).limit(1)).length > 0;
}

export const fullName = (name: { firstName: string; lastName: string }) =>
  `${name.firstName} ${name.lastName}`.trim();

/** Finds the id of a built-in role of one of these clients. */
export async function builtInRoles(db: Db, clientIds: number[]) {
  const roles = await db
    .select()
    .from(role)
    .where(inArray(role.clientId, [...new Set(clientIds)]));
  return (clientId: number, builtIn: BuiltInRole) =>
    single(roles.filter((found) => found.clientId === clientId && found.builtIn === builtIn)).id;
}

/**
 * An address that is a login name without proof keeps nobody else out. It stays with whoever had it first, unless only
 * the other organisation is one that the operator has released: the HR portal's people are found by login name.
 */
async function withFreeLoginNames(tx: Db, members: NewMember[]): Promise<NewMember[]> {
  const isProved = exists(
    tx
      .select()
      .from(accountName)
      .where(
        and(
          eq(accountName.accountId, account.id),
          accountName.isProved,
          sql`${accountName.name} = lower(${account.loginName})`,
        ),
      ),
  );
  const names = members.map(({ account: { loginName } }) => loginName).filter((name) => name.includes("@"));
  const holders = await tx
    .select({ id: account.id, loginName: account.loginName, isReleased: client.isReleased })
    .from(account)
    .innerJoin(client, eq(client.id, account.clientId))
    .where(and(inArray(sql`lower(${account.loginName})`, names.map(nameKey)), not(isProved)));
  if (holders.length === 0) return members;
  const released = await tx.select({ id: client.id }).from(client).where(eq(client.isReleased, true));
  const holderOf = new Map(holders.map((holder) => [holder.loginName.toLowerCase(), holder]));
  return Promise.all(
    members.map(async (member) => {
      const { loginName, confirmedEmail } = member.account;
      const holder = holderOf.get(loginName.toLowerCase());
      if (!holder) return member;
      const isKnown = released.some(({ id }) => id === member.clientId);
      if (!confirmedEmail && (holder.isReleased || !isKnown))
        return { ...member, account: { ...member.account, loginName: spareLoginName(loginName) } };
      await tx
        .update(account)
        .set({ loginName: spareLoginName(loginName) })
        .where(eq(account.id, holder.id));
      return member;
    }),
  );
}

/** As `createMember`, for up to 500 people in the same few statements. */
export async function createMembers(tx: Db, wanted: NewMember[]) {
  if (wanted.length === 0) return [];
  const members = await withFreeLoginNames(tx, wanted);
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
