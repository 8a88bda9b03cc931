import { and, desc, eq, inArray, or, sql } from "drizzle-orm";
import type { PgColumn } from "drizzle-orm/pg-core";
import type { Db } from "../../core/database";
import { account, accountProject, person, reportsTo } from "../../tables/people";
import { memberColumns } from "../changes";
import { isSuperiorIn } from "../pick-lists";
import { isEnterable, isReached, type Reach } from "../reach";
import type { Wanted } from "./plan";

const folded = (column: PgColumn) => sql<string | null>`lower(${column})`;
const keys = {
  code: folded(person.employeeCode),
  address: folded(account.emailId),
  provedAddress: folded(account.provedEmail),
  loginName: folded(account.loginName),
};

type Keys = { [Key in keyof typeof keys]: string | null };

/** Finds somebody by an address: on record, else proved, else as login name. */
function finder<Row extends Keys>(rows: Row[]) {
  const by = (key: keyof Keys) => new Map(rows.toReversed().map((row) => [row[key], row]));
  const [code, ...names] = (["code", "address", "provedAddress", "loginName"] as const).map(by);
  return {
    byCode: (typed: string | undefined) => (typed ? code?.get(typed.toLowerCase()) : undefined),
    byAddress: (address: string) => names.map((name) => name.get(address)).find(Boolean),
  };
}

/** The stored people whom some rows name: by employee code or address, and as superiors. */
export async function knownPeople(db: Db, reach: Reach, rows: Wanted[]) {
  const isNamed = (addresses: string[]) =>
    or(
      ...[keys.address, keys.provedAddress, keys.loginName].map((key) =>
        inArray(key, [...new Set(addresses)]),
      ),
    );
  const codes = rows.flatMap((row) => row.person.employeeCode?.toLowerCase() ?? []);
  const members = await db
    .select({
      ...memberColumns,
      ...keys,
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
    .where(
      and(
        eq(account.clientId, reach.clientId),
        or(isNamed(rows.map(({ address }) => address)), inArray(keys.code, codes)),
      ),
    )
    .orderBy(desc(account.active), account.id);
  const superiors = await db
    .select({ ...keys, id: account.id, isOffered: sql<boolean>`${isSuperiorIn(reach.clientId)}` })
    .from(account)
    .innerJoin(person, eq(person.accountId, account.id))
    .where(and(eq(account.clientId, reach.clientId), isNamed(rows.flatMap((row) => row.superiors))))
    .orderBy(desc(account.active), account.id);
  const [found, above] = [finder(members), finder(superiors)];
  return {
    byCode: (wanted: Wanted) => found.byCode(wanted.person.employeeCode),
    byAddress: (wanted: Wanted) => found.byAddress(wanted.address),
    superior: (address: string) => above.byAddress(address),
  };
}

export type Known = Awaited<ReturnType<typeof knownPeople>>;
export type KnownMember = NonNullable<ReturnType<Known["byAddress"]>>;
