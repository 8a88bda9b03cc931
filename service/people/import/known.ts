import { and, desc, eq, inArray, or, sql } from "drizzle-orm";
import type { PgColumn } from "drizzle-orm/pg-core";
import { foldWords } from "../../../contract/without-accents";
import type { Db } from "../../core/database";
import { account, accountProject, person, reportsTo } from "../../tables/people";
import { memberColumns } from "../changes";
import { isSuperiorIn } from "../pick-lists";
import { isEnterable, isReached, type Reach } from "../reach";
import type { Wanted } from "./plan";

const folded = (column: PgColumn) => sql<string | null>`lower(${column})`;
const addresses = {
  onRecord: folded(account.emailId),
  proved: folded(account.provedEmail),
  login: folded(account.loginName),
  former: folded(account.formerEmail),
};
type Keys = { [Key in keyof typeof addresses]: string | null };

const firstBy = <Row>(rows: Row[], keyOf: (row: Row) => string | null) =>
  new Map(rows.toReversed().map((row) => [keyOf(row), row]));

/** Finds somebody by an address: on record, else proved. The others may be somebody else's by now. */
function finder<Row extends Keys>(rows: Row[]) {
  const by = (key: keyof Keys) => firstBy(rows, (row) => row[key]);
  const [onRecord, proved, login, former] = [by("onRecord"), by("proved"), by("login"), by("former")];
  return {
    byAddress: (address: string) => onRecord.get(address) ?? proved.get(address),
    byEarlier: (address: string) => login.get(address) ?? former.get(address),
  };
}

type Names = { firstName: string; lastName: string };

/** One of the two names may have changed. */
const sharesName = (one: Names, other: Names) =>
  foldWords(one.firstName) === foldWords(other.firstName) ||
  foldWords(one.lastName) === foldWords(other.lastName);

const isAtOneOf = (names: string[]) =>
  or(...Object.values(addresses).map((key) => inArray(key, [...new Set(names)])));

const newestLast = [desc(account.active), account.id];

async function membersNamed(db: Db, reach: Reach, rows: Wanted[]) {
  const code = folded(person.employeeCode);
  const codes = rows.flatMap((row) => row.person.employeeCode?.toLowerCase() ?? []);
  const ofClient = eq(account.clientId, reach.clientId);
  const ids = [
    db
      .select({ id: account.id })
      .from(account)
      .where(and(ofClient, isAtOneOf(rows.map((row) => row.address)))),
    db
      .select({ id: sql<number>`${person.accountId}` })
      .from(person)
      .where(and(eq(person.clientId, reach.clientId), inArray(code, codes))),
  ];
  return db
    .select({
      ...memberColumns,
      ...addresses,
      code,
      isReached: sql<boolean>`${or(isReached(reach), isEnterable(reach))}`,
      projectId: account.projectId,
      record: person,
      projectIds: sql<
        number[]
      >`array(select project_id from ${accountProject} where account_id = ${account.id})`,
      superiorIds: sql<number[]>`array(select manager_id from ${reportsTo} where account_id = ${account.id})`,
    })
    .from(account)
    .innerJoin(person, eq(person.accountId, account.id))
    .where(and(ofClient, or(...ids.map((found) => inArray(account.id, found)))))
    .orderBy(...newestLast);
}

/** The stored people whom some rows name, and their superiors. */
export async function knownPeople(db: Db, reach: Reach, rows: Wanted[]) {
  const members = await membersNamed(db, reach, rows);
  const superiors = await db
    .select({ ...addresses, id: account.id, isOffered: sql<boolean>`${isSuperiorIn(reach.clientId)}` })
    .from(account)
    .innerJoin(person, eq(person.accountId, account.id))
    .where(and(eq(account.clientId, reach.clientId), isAtOneOf(rows.flatMap((row) => row.superiors))))
    .orderBy(...newestLast);
  const [found, above] = [finder(members), finder(superiors)];
  const codes = firstBy(members, (member) => member.code);
  return {
    /** By employee code, by address, and by one that was the person's once. */
    member({ address, person: wanted }: Wanted) {
      const coded = wanted.employeeCode && codes.get(wanted.employeeCode.toLowerCase());
      const addressed = found.byAddress(address);
      if (coded && (addressed ? addressed.id !== coded.id : !sharesName(coded.record, wanted)))
        return "Emp ID belongs to somebody else.";
      const earlier = found.byEarlier(address);
      return coded || addressed || (earlier && sharesName(earlier.record, wanted) ? earlier : undefined);
    },
    superior: (address: string) => above.byAddress(address) ?? above.byEarlier(address),
  };
}

export type Known = Awaited<ReturnType<typeof knownPeople>>;
export type KnownMember = Exclude<NonNullable<ReturnType<Known["member"]>>, string>;
