/*
 * Decides whether a request may go on, and as whom. `authorize` finds the session, then looks at
 * its debts, then at whether the caller has any role, and last at the rules of the endpoint. A
 * rule asks for a role and, where it names pages, also for a menu entry that opens one of them.
 * Pages are first narrowed to those that fit the caller's rank, so a granted entry never lifts
 * anybody above the least role of its page.
 */
import { and, inArray, type SQL, type SQLWrapper, sql } from "drizzle-orm";
import type { FastifyRequest } from "fastify";
import type { EndpointOptions, PageAccess, Rights, Role } from "../../contract/endpoint";
import { type LeastRole, leastRoles, type MenuPage } from "../../contract/pages";
import type { Db } from "../core/database";
import { prepared } from "../core/prepared";
import { codeIsDue, lostSession, notAllowed, Refusal } from "../core/refusal";
import { accountMenu, accountRole, menuEntry, role, roleMenu } from "../tables/menus";
import { type Caller, findSession, isResponder, type Rank, type Sessions } from "./caller";

const fulfils: Record<LeastRole, (person: Rank) => boolean> = {
  signedIn: () => true,
  employee: (person) => !person.isStakeholder,
  responder: isResponder,
  // An administrator passes as a manager whatever the user type says.
  manager: (person) => person.userTypeCode === "HM" || person.isAdmin,
  admin: (person) => person.isAdmin,
};
const hasRole: Record<Role, (caller: Caller) => boolean> = {
  ...fulfils,
  // Kept apart from `fulfils`, so `rolesOf` does not report it and no page can have it as its
  // least role.
  operator: (caller) => caller.isOperator,
};

export const rolesOf = (person: Rank) =>
  (Object.keys(fulfils) as LeastRole[]).filter((role) => fulfils[role](person));

const worksFor = (person: Rank) => (page: MenuPage) => fulfils[leastRoles[page]](person);
export const pagesFor = (person: Rank) => (Object.keys(leastRoles) as MenuPage[]).filter(worksFor(person));

/** A condition on `menuEntry`: the entries of a person's active roles, plus and minus the own differences. */
export const isHeldBy = (accountId: number | SQLWrapper): SQL => sql`(${menuEntry.active} and coalesce(
  (select false from ${accountMenu} own where own.account_id = ${accountId} and own.menu_id = menu_entry.parent_id and not own.granted),
  (select own.granted from ${accountMenu} own where own.account_id = ${accountId} and own.menu_id = menu_entry.id),
  exists (
    select from ${accountRole} held
    join ${role} r on r.id = held.role_id and r.active
    join ${roleMenu} granted on granted.role_id = r.id and granted.menu_id = menu_entry.id
    where held.account_id = ${accountId})))`;

/**
 * In `isHeldBy` the first answer that is not null wins: an own refusal of the parent, then the own
 * difference for the entry, then the roles. An account that is refused 540 so loses 545, even if a
 * role grants it.
 */
const heldPage = prepared((db, pages: readonly MenuPage[]) =>
  db
    .select({ id: menuEntry.id })
    .from(menuEntry)
    .where(and(inArray(menuEntry.pageName, [...pages]), isHeldBy(sql.placeholder("accountId"))))
    .limit(1),
);

async function holdsPage(db: Db, caller: Caller, pages: readonly MenuPage[]) {
  const open = pages.filter(worksFor(caller));
  // With no page left the answer is no, without a query.
  return open.length > 0 && (await heldPage(db, open).execute({ accountId: caller.userId })).length > 0;
}

export async function hasAccess(db: Db, caller: Caller, access: Rights): Promise<boolean> {
  // One fitting rule is enough; an empty list lets nobody in.
  for (const rule of [access].flat() as (Role | PageAccess)[]) {
    const { role = "signedIn", pages } = typeof rule === "string" ? { role: rule, pages: undefined } : rule;
    if (hasRole[role](caller) && (!pages || (await holdsPage(db, caller, pages)))) return true;
  }
  return false;
}

/** The one check of rights, for endpoints and downloads alike. Gives the caller or throws the refusal. */
export async function authorize(
  service: Sessions,
  request: FastifyRequest,
  access: Rights,
  { whileOwing = [], withoutRole }: Pick<EndpointOptions, "whileOwing" | "withoutRole"> = {},
): Promise<Caller> {
  const caller = await findSession(service, request);
  if (!caller) throw lostSession();
  const [first] = caller.debts;
  // The first debt chooses the refusal, but any of them can open the endpoint: with "code" and
  // "password" owed, `whileOwing: ["password"]` lets the caller through.
  if (first && !caller.debts.some((debt) => whileOwing.includes(debt)))
    throw first === "code" ? codeIsDue() : lostSession();
  if (!caller.hasAnyRole && !withoutRole && whileOwing.length === 0) throw notAllowed();
  if (!(await hasAccess(service.db, caller, access))) throw notAllowed();
  return caller;
}

/** As `authorize`, for downloads: they answer 404 to whoever is refused. */
export const findCaller = (service: Sessions, request: FastifyRequest, access: Rights = "signedIn") =>
  authorize(service, request, access).catch((error) => {
    // Only a refusal becomes "nobody"; a failing database, for one, must still surface as an
    // error.
    if (error instanceof Refusal) return undefined;
    throw error;
  });
