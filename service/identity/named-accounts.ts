import { and, asc, desc, eq, inArray, or, type SQL, type SQLWrapper, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { nameKey, plainName } from "../core/text";
import { client } from "../tables/clients";
import { account, person } from "../tables/people";

const holds = (column: SQLWrapper, name: string) =>
  inArray(
    sql`lower(${column})`,
    [...new Set([name.trim(), plainName(name)])].map((typed) => nameKey(typed)),
  );

/** A condition on `account`: the address is on record there. */
export const isOnRecord = (address: string) => holds(account.emailId, address);

/** A condition on `account`: this address belongs to it. */
export const isAt = (address: string) => and(isOnRecord(address), eq(account.active, true));

/**
 * A condition on `account`: the owner has shown to read this mailbox, and it has not passed on to somebody else of the
 * organisation since.
 */
export const hasProved = (address: string) =>
  and(
    holds(account.provedEmail, address),
    or(
      isAt(address),
      sql`not exists (select from ${account} successor where successor.client_id = ${account.clientId}
        and successor.id <> ${account.id} and successor.active and ${holds(sql`successor.email_id`, address)})`,
    ),
  );

/** By which brothers of one first name differ, too. */
export const nameParts = {
  firstName: person.firstName,
  middleName: person.middleName,
  lastName: person.lastName,
};

/** Accounts with their organisation, and whose they are. */
export const accountsWhere = (db: Db, which: SQL | undefined) =>
  db
    .select({ account, client, person: nameParts })
    .from(account)
    .innerJoin(client, eq(client.id, account.clientId))
    .innerJoin(person, eq(person.accountId, account.id))
    .where(which);

/**
 * The one way to find accounts by a login name or address from outside, earlier addresses included. Several may have one
 * address, in one organisation or in several. Whose owner has proved it comes first, then active ones, then the oldest.
 */
export const accountsNamed = (db: Db, name: string, which?: SQL) =>
  accountsWhere(
    db,
    and(
      or(...[account.loginName, account.emailId, account.provedEmail].map((key) => holds(key, name))),
      which,
    ),
  )
    .orderBy(
      desc(sql`coalesce(${hasProved(name)}, false)`),
      desc(account.active),
      desc(client.isReleased),
      asc(account.id),
    )
    .limit(10);

export type NamedAccount = Awaited<ReturnType<typeof accountsNamed>>[number];

/** Whether an address belongs to somebody else in an organisation. Never tell it to a stranger who has not proved it. */
export const isTaken = async (db: Db, address: string, clientId: number, exceptId = 0) =>
  (await accountsNamed(db, address, and(eq(account.clientId, clientId), isAt(address)))).some(
    ({ account: { id } }) => id !== exceptId,
  );
