/*
 * Lists a client's people by role and moves them into or out of one. The listing builds a single
 * condition and uses it for both the rows and the count. A move takes two steps on one database
 * handle: the sent id strings become two arrays, one of which may be filled up with everybody not
 * named, and those arrays are then checked in full before the first write. Inactive accounts are
 * passed over throughout, so they neither show up nor count as holders.
 */
import { and, asc, eq, inArray, not, notInArray, or, sql } from "drizzle-orm";
import { wordsOf } from "../../contract/fold-words";
import { type Db, isOneOf } from "../core/database";
import { parseIds } from "../core/records";
import { notFound, Refusal } from "../core/refusal";
import { contains, containsWords } from "../core/search";
import { loginInBrackets } from "../identity/shown-names";
import type { Caller } from "../requests/caller";
import { folded } from "../tables/columns";
import { accountRole, type role } from "../tables/menus";
import { account, person } from "../tables/people";
import { assertTouchable, whyUntouchable } from "./reach";

/** Who is inactive keeps the role, but does not count. */
const holdersOf = (db: Db, roleId: number) =>
  db
    .select({ id: accountRole.accountId })
    .from(accountRole)
    .innerJoin(account, and(eq(account.id, accountRole.accountId), eq(account.active, true)))
    .where(eq(accountRole.roleId, roleId));

/** Each word is in the name or in the brackets behind it, as in `holdsWords` on the page. */
const nameHolds = (typed: string) =>
  and(
    ...wordsOf(typed).map((word) =>
      or(containsWords(account.searchName, word), contains(folded(loginInBrackets), word)),
    ),
  );

interface Wanted {
  word?: string;
  roleId?: number;
  /** Only those who have the role ("Y") or do not ("N"). */
  holds?: "Y" | "N";
  /**
   * Without a limit, or with 0, the whole list is returned.
   */
  limit?: number;
}

/** A condition on `account`: whose place another one has taken has no person record. */
const isListed = and(
  eq(account.active, true),
  sql`exists (select from ${person} where ${person.accountId} = ${account.id})`,
);

/** The people of a client who match, and how many there are. */
export async function usersOf(db: Db, clientId: number, { word = "", roleId, holds, limit }: Wanted) {
  // Stays undefined unless both a role and a side are asked for, and `and` drops undefined
  // conditions. The holders' query is not awaited, so it becomes a subquery.
  const isHeld = roleId && holds ? inArray(account.id, holdersOf(db, roleId)) : undefined;
  const which = and(
    eq(account.clientId, clientId),
    isListed,
    nameHolds(word),
    isHeld && holds === "N" ? not(isHeld) : isHeld,
  );
  // Not awaited yet, so that a limit can still be added. The id settles the order among equal
  // names.
  const users = db
    .select({ userId: account.id, userName: sql<string>`${account.userName} || ' ' || ${loginInBrackets}` })
    .from(account)
    .where(which)
    .orderBy(asc(account.searchName), asc(account.id));
  // The total needs its own count here: with 40 matches and a limit of 2, it is still 40.
  if (limit) return { users: await users.limit(limit), total: await db.$count(account, which) };
  const all = await users;
  return { users: all, total: all.length };
}

/** Who holds a role and who does not. */
interface Split {
  assigned: number[];
  /**
   * Despite the name, these are the people who are to be without the role afterwards.
   */
  current: number[];
}

/**
 * With others "assigned", 131 sent as current and 111, 112 and 131 listed, the result is assigned
 * 111 and 112, current 131.
 */
export async function splitOf(
  tx: Db,
  clientId: number,
  sent: { assignedUsers: string; currentUsers: string; others?: keyof Split },
): Promise<Split> {
  const split = { assigned: parseIds(sent.assignedUsers), current: parseIds(sent.currentUsers) };
  if (!sent.others) return split;
  const named = new Set([...split.assigned, ...split.current]);
  const everybody = await tx
    .select({ id: account.id })
    .from(account)
    .where(and(eq(account.clientId, clientId), isListed));
  const others = everybody.map(({ id }) => id).filter((id) => !named.has(id));
  return { ...split, [sent.others]: [...split[sent.others], ...others] };
}

/** Changes who has the role. Accounts that the caller may not change keep what they have. */
export async function moveUsers(
  tx: Db,
  caller: Caller,
  { id, clientId }: typeof role.$inferSelect,
  { assigned, current: others }: Split,
) {
  const named = [...new Set([...assigned, ...others])];
  const known = await tx.$count(account, and(isOneOf(account.id, named), eq(account.clientId, clientId)));
  // One id of another client makes the count fall short and refuses the whole request.
  if (known < named.length) throw notFound();
  if (named.length < assigned.length + others.length) throw new Refusal(400, "A user stands in both lists.");
  const holders = await holdersOf(tx, id);
  const held = new Set(holders.map((holder) => holder.id));
  const leaving = others.filter((member) => held.has(member));
  // Only real changes: if 111 holds the role and 111 and 112 are assigned, just 112 is moving.
  const moving = [...leaving, ...assigned.filter((member) => !held.has(member))];
  const guarded = await tx
    .select()
    .from(account)
    .where(and(isOneOf(account.id, moving), or(eq(account.id, caller.userId), account.isOperator)));
  const untouchable = guarded.filter((member) => whyUntouchable(caller, member));
  // If nothing but untouchable accounts would move, the request fails; otherwise they are skipped
  // and counted.
  if (untouchable[0] && untouchable.length === moving.length) assertTouchable(caller, untouchable[0]);
  // A sole holder may still be removed, since the rule starts at two.
  if (leaving.length > 1 && leaving.length === held.size)
    throw new Refusal(203, "A role cannot be taken from all its users at once.");

  const isMoved = notInArray(
    account.id,
    untouchable.map((member) => member.id),
  );
  const chosen = (ids: number[]) =>
    sql`(select id from ${account} where ${and(isOneOf(account.id, ids), isMoved)})`;
  await tx
    .delete(accountRole)
    .where(and(eq(accountRole.roleId, id), sql`${accountRole.accountId} in ${chosen(leaving)}`));
  // Those assigned may hold the role already, hence the conflict clause.
  await tx
    .insert(accountRole)
    .select(sql`select id, ${id}::int from ${chosen(assigned)} as gaining`)
    .onConflictDoNothing();
  return { keptUsers: untouchable.length };
}
