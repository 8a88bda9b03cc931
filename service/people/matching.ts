import { and, asc, desc, eq, inArray, or, sql } from "drizzle-orm";
import { type PgColumn, union } from "drizzle-orm/pg-core";
import { fitsMiddleName, hasWordOf, isSameFullName } from "../../contract/same-person";
import { type Db, single } from "../core/database";
import { type NamedAccount, nameParts } from "../identity/named-accounts";
import { account, person, userTypeIds } from "../tables/people";

/** Whoever comes with a name and an address, and in an organisation's own list perhaps with an employee code. */
export interface Named {
  address: string;
  firstName: string;
  middleName?: string | null;
  lastName: string;
  employeeCode?: string | null;
}

/**
 * Of two who bring an address at once, the second finds what the first has made. Call it after `lockRights`, if that is needed,
 * and before an account is changed: in another order, two transactions could wait for each other.
 */
export const lockAddresses = (tx: Db, clientId: number, brought: string[]) =>
  tx.execute(sql`select pg_advisory_xact_lock(${clientId}::int, key) from (
    select distinct hashtext(lower(trim(address))) as key
    from jsonb_array_elements_text(${JSON.stringify(brought)}::text::jsonb) address order by key) keys`);

type Account = typeof account.$inferSelect;
type Known = Pick<NamedAccount, "account" | "person">;

/**
 * Who somebody is in an organisation. Of an account that was never used, an "invited" person was entered by the organisation,
 * and a "joining" one is a stakeholder. Whoever has "left" has an inactive one, and "moved" means another address by now.
 * "other": the address or the employee code belongs to somebody else. `ways-in.ts` says what becomes of each.
 */
export type Match =
  | { is: "nobody" }
  | (Known & {
      is: "invited" | "joining" | "member" | "stakeholder" | "left" | "moved" | "other";
      /** For "other", where it is not the address alone that tells so. */
      by?: "employee code" | "former name" | "successor";
    });
export type Standing = Match["is"];

const folded = (column: PgColumn) => sql<string | null>`lower(${column})`;

/** All addresses by which an organisation's list may name somebody. */
export const addresses = {
  onRecord: folded(account.emailId),
  proved: folded(account.provedEmail),
  login: folded(account.loginName),
  former: folded(account.formerEmail),
};
export const isAtOneOf = (typed: string[]) =>
  or(...Object.values(addresses).map((key) => inArray(key, [...new Set(typed)])));

/** Whether nobody has ever been in, and nobody has chosen a password but in a form that anybody may have sent. */
export const isUnused = ({ passwordHash, hasLinkPassword, firstSignInAt }: Account) =>
  firstSignInAt === null && (passwordHash === null || hasLinkPassword);

function standingOf(found: Account) {
  if (!found.active) return "left";
  const isStakeholder = found.isStakeholder && found.userTypeId === userTypeIds.ST;
  if (isUnused(found)) return isStakeholder ? "joining" : "invited";
  return isStakeholder ? "stakeholder" : "member";
}

type Names = Pick<Named, "firstName" | "middleName" | "lastName">;

/** Whether an account has the full name that somebody brings. A middle name that is missing fits any. */
export const isNamed = (
  { account, person }: Known,
  { firstName, middleName, lastName }: Names,
  known = account.userName,
) => isSameFullName(known, `${firstName} ${lastName}`) && fitsMiddleName(person.middleName, middleName ?? "");
const isOrWasNamed = (one: Known, wanted: Names) =>
  isNamed(one, wanted) || isNamed(one, wanted, one.account.formerName ?? "");

const isAmong = (known: Record<keyof typeof addresses, string | null>, address: string) =>
  [known.onRecord, known.proved, known.login, known.former].includes(address);

/**
 * "Who is that here?" is asked here alone. Somebody is recognised by the address on record and the full name. With the employee
 * code either of them is enough. Never guess by less: each guess once let somebody read what another had reported.
 */
export async function matchPeople(db: Db, clientId: number, people: Named[]) {
  const code = folded(person.employeeCode);
  const codes = people.flatMap(({ employeeCode }) => employeeCode?.toLowerCase() || []);
  const ofClient = eq(account.clientId, clientId);
  const typed = people.map(({ address }) => address.toLowerCase());
  // Two searches, each by an index of its own.
  const named = db
    .select({ id: account.id })
    .from(account)
    .where(and(ofClient, isAtOneOf(typed)));
  const coded = db
    .select({ id: sql<number>`${person.accountId}` })
    .from(person)
    .where(and(eq(person.clientId, clientId), inArray(code, codes)));
  const candidates = await db
    .select({ ...addresses, code, account, person: nameParts })
    .from(account)
    .innerJoin(person, eq(person.accountId, account.id))
    .where(inArray(account.id, union(named, coded)))
    // Of several that somebody has left, the last one counts.
    .orderBy(desc(account.active), sql`${account.firstSignInAt} desc nulls last`, asc(account.id));

  return people.map((wanted): Match => {
    const address = wanted.address.toLowerCase();
    const owner = candidates.find((one) => one.account.active && one.onRecord === address);
    const wantedCode = wanted.employeeCode?.toLowerCase();
    const holder = wantedCode ? candidates.find((one) => one.code === wantedCode) : undefined;
    // Two companies may number their people alike, so the code alone is not enough.
    const isTheirs =
      holder &&
      (isOrWasNamed(holder, wanted) ||
        (isAmong(holder, address) &&
          hasWordOf(`${wanted.firstName} ${wanted.lastName}`, holder.account.userName)));
    const isOwners = owner && isNamed(owner, wanted);
    // Whoever has left holds no code any more that somebody else has, or the own new account.
    if (holder && (holder.account.active || (isTheirs && !isOwners))) {
      if (owner && owner !== holder && !isOwners) return { is: "other", ...owner };
      if (!isTheirs || (isOwners && owner !== holder)) return { is: "other", ...holder, by: "employee code" };
      return { is: standingOf(holder.account), ...holder };
    }
    if (isOwners) return { is: standingOf(owner.account), ...owner };
    const earlier = candidates.find(
      (one) =>
        isAmong(one, address) &&
        isOrWasNamed(one, wanted) &&
        // A namesake has another code.
        (!wantedCode || !one.code || one.code === wantedCode),
    );
    if (owner) {
      const by = earlier && (earlier === owner ? "former name" : "successor");
      return { is: "other", ...owner, by };
    }
    if (!earlier) return { is: "nobody" };
    return { is: earlier.account.active ? "moved" : "left", ...earlier };
  });
}

export const matchPerson = async (db: Db, clientId: number, wanted: Named) =>
  single(await matchPeople(db, clientId, [wanted]));
