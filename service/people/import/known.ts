import { and, desc, eq, inArray, or, sql } from "drizzle-orm";
import type { PgColumn } from "drizzle-orm/pg-core";
import { foldWords, wordsOf } from "../../../contract/without-accents";
import type { Db } from "../../core/database";
import { Refusal } from "../../core/refusal";
import { holdsAddress } from "../../identity/named-accounts";
import { account, accountProject, person, reportsTo } from "../../tables/people";
import { addressOfOther } from "../address";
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

/** Finds a superior by an address: on record, else an earlier one. */
function finder<Row extends Keys>(rows: Row[]) {
  const keys = ["onRecord", "proved", "login", "former"] as const;
  const found = keys.map((key) => firstBy(rows, (row) => row[key]));
  return (address: string) => found.map((byKey) => byKey.get(address)).find(Boolean);
}

type Names = { firstName: string; lastName: string };

const isSame = (one: Names, other: Names, name: keyof Names) =>
  foldWords(one[name]) === foldWords(other[name]);

/** "Dan" is "Daniel", but "Jan" and "Jana" are brother and sister. */
const isShortFor = (short: string, long: string) => long.startsWith(short) && long.length > short.length + 2;

/** Whether two first names may be one person's. Last names change. */
const isCalledAlike = (one: string, other: string) =>
  wordsOf(one).some((word) =>
    wordsOf(other).some((called) => word === called || isShortFor(word, called) || isShortFor(called, word)),
  );

const isAtOneOf = (names: string[]) =>
  or(...Object.values(addresses).map((key) => inArray(key, [...new Set(names)])));

const ownerFirst = [desc(holdsAddress), account.id];

async function membersNamed(db: Db, reach: Reach, rows: Named[]) {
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
      isOwner: holdsAddress,
      hasPassword: sql<boolean>`${account.passwordHash} is not null`,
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
    .orderBy(...ownerFirst);
}

const codeOfOther = () =>
  new Refusal(200, "Emp ID belongs to somebody else.", { messageKey: "people_codeOfOther" });

/** What tells who somebody is. */
type Named = Pick<Wanted, "address" | "superiors"> & {
  person: Pick<Wanted["person"], "firstName" | "lastName" | "employeeCode">;
};

/** The stored people whom some rows name, and their superiors. */
export async function knownPeople(db: Db, reach: Reach, rows: Named[]) {
  const members = await membersNamed(db, reach, rows);
  const superiors = await db
    .select({ ...addresses, id: account.id, isOffered: sql<boolean>`${isSuperiorIn(reach.clientId)}` })
    .from(account)
    .innerJoin(person, eq(person.accountId, account.id))
    .where(and(eq(account.clientId, reach.clientId), isAtOneOf(rows.flatMap((row) => row.superiors))))
    .orderBy(...ownerFirst);
  const codes = firstBy(members, (member) => member.code);
  const owners = firstBy(
    members.filter((member) => member.isOwner),
    (member) => member.onRecord,
  );
  return {
    /** By employee code, by address, and by one that was the person's once. */
    member({ address, person: wanted }: Named) {
      const coded = wanted.employeeCode && codes.get(wanted.employeeCode.toLowerCase());
      const owner = owners.get(address);
      const isTheirCode =
        coded && (isSame(coded.record, wanted, "firstName") || isSame(coded.record, wanted, "lastName"));
      if (coded && (!isTheirCode || (owner && owner !== coded))) return codeOfOther();
      if (coded) return coded;
      if (owner) return isCalledAlike(owner.record.firstName, wanted.firstName) ? owner : addressOfOther();
      return members.find(
        (member) =>
          [member.onRecord, member.proved, member.login, member.former].includes(address) &&
          isSame(member.record, wanted, "firstName") &&
          isSame(member.record, wanted, "lastName"),
      );
    },
    superior: finder(superiors),
  };
}

export type Known = Awaited<ReturnType<typeof knownPeople>>;
export type KnownMember = Exclude<NonNullable<ReturnType<Known["member"]>>, Refusal>;
