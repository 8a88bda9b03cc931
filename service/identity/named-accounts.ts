import { and, asc, desc, eq, inArray, or, type SQL, sql } from "drizzle-orm";
import type { PgColumn } from "drizzle-orm/pg-core";
import type { Db } from "../core/database";
import { nameKey, plainName } from "../core/text";
import { client } from "../tables/clients";
import { account } from "../tables/people";

const holds = (column: PgColumn, name: string) =>
  inArray(
    sql`lower(${column})`,
    [...new Set([name.trim(), plainName(name)])].map((typed) => nameKey(typed)),
  );

/** A condition on `account`: the owner has shown to read this mailbox. */
export const hasProved = (address: string) => holds(account.provedEmail, address);

/** A condition on `account`: the address on record, or the proved one. */
export const isAt = (address: string) => or(holds(account.emailId, address), hasProved(address));

/** Accounts with their organisation. */
export const accountsWhere = (db: Db, which: SQL | undefined) =>
  db
    .select({ account, client })
    .from(account)
    .innerJoin(client, eq(client.id, account.clientId))
    .where(which);

/**
 * The one way to find accounts by a login name or address from outside. Several may have one address, in one
 * organisation or in several. Whose owner has proved it comes first, then active ones, then the oldest.
 */
export const accountsNamed = (db: Db, name: string, which?: SQL) =>
  accountsWhere(db, and(or(holds(account.loginName, name), isAt(name)), which))
    .orderBy(
      desc(sql`coalesce(${hasProved(name)}, false)`),
      desc(account.active),
      desc(client.isReleased),
      asc(account.id),
    )
    .limit(10);

export type NamedAccount = Awaited<ReturnType<typeof accountsNamed>>[number];

/** Whether somebody in an organisation has this address or login name. Never tell it to a stranger who has not proved it. */
export const isTaken = async (db: Db, name: string, clientId: number, exceptId = 0) =>
  (await accountsNamed(db, name, eq(account.clientId, clientId))).some(
    ({ account: { id } }) => id !== exceptId,
  );
