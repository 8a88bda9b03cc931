/*
 * Looks up, in one go for a batch of import rows, the stored member behind each row and the
 * accounts that the rows name as superiors. Matching yields an account, a refusal or nothing per
 * row; the accounts found are then loaded as members. The result is two lookups that the storing
 * code queries row by row.
 */
import { and, asc, desc, eq, sql } from "drizzle-orm";
import type { Db } from "../../core/database";
import { Refusal } from "../../core/refusal";
import { account, person } from "../../tables/people";
import { knownMembers } from "../load-members";
import { addresses, isAtOneOf, matchPeople } from "../matching";
import type { Reach } from "../reach";
import { isSuperiorIn } from "../superiors";
import { accountFor } from "../ways-in";
import type { Wanted } from "./plan";

/** The superiors of some rows, by an address: on record, else an earlier one. */
async function superiorsNamed(db: Db, { clientId }: Reach, names: string[]) {
  const found = await db
    .select({ ...addresses, id: account.id, isOffered: sql<boolean>`${isSuperiorIn(clientId)}` })
    .from(account)
    .innerJoin(person, eq(person.accountId, account.id))
    .where(and(eq(account.clientId, clientId), isAtOneOf(names)))
    .orderBy(desc(account.active), asc(account.id));
  const keys = ["onRecord", "proved", "login", "former"] as const;
  // A later entry overwrites an earlier one in a Map, so the reversal lets the first row of the
  // query win: active before inactive, then the lowest id.
  const byKey = keys.map((key) => new Map(found.toReversed().map((row) => [row[key], row])));
  return (address: string) => byKey.map((known) => known.get(address)).find(Boolean);
}

/** The stored people whom some rows name, or why a row cannot go in, and their superiors. */
export async function knownPeople(db: Db, reach: Reach, rows: Wanted[]) {
  const named = rows.map(({ address, person }) => ({ ...person, address }));
  const accounts = (await matchPeople(db, reach.clientId, named)).map((match) =>
    accountFor("importing", match),
  );
  const ids = accounts.flatMap((found) => (found && !(found instanceof Refusal) ? found.id : []));
  const members = new Map((await knownMembers(db, reach, ids)).map((member) => [member.id, member]));
  // Keyed by the row object itself, so a copy of a row finds nothing. Matches are paired with rows
  // by index.
  const byRow = new Map(
    rows.map((row, i) => {
      const found = accounts[i];
      return [row, found instanceof Refusal ? found : members.get(found?.id ?? 0)];
    }),
  );
  const superiors = rows.flatMap((row) => row.superiors);
  return {
    member: (row: Wanted) => byRow.get(row),
    superior: await superiorsNamed(db, reach, superiors),
  };
}
export type Known = Awaited<ReturnType<typeof knownPeople>>;
