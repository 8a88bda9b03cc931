import { and, asc, desc, eq, isNotNull, isNull, ne, not, or, type SQL, sql } from "drizzle-orm";
import type { PgColumn } from "drizzle-orm/pg-core";
import { type Db, single } from "../core/database";
import { nameKey, plainName } from "../core/text";
import { client } from "../tables/clients";
import { account, accountName } from "../tables/people";

/** Nobody has been in yet: the first password goes to the address on record, and so proves it. */
export const isInvited = isNull(account.confirmedEmail);

/** The owner has typed the address and chosen the password, and has not shown to read mail there. */
export const hasUnprovedAddress = sql<boolean>`(${account.isSelfRegistered} and coalesce(${account.confirmedEmail} = '', false))`;

/**
 * What screens call a login name. One that is an address may change with the first sign-in, which no colleague is to see,
 * so the address on record stands for it.
 */
export const shownLoginName = sql<string>`case when position('@' in ${account.loginName}) > 0
  then coalesce(${account.emailId}, ${account.loginName}) else ${account.loginName} end`;

const isTheirs = (column: PgColumn) => sql`lower(trim(${column})) = ${accountName.name}`;

/** Nobody but the owner of the name can know the password. */
const isOwners = sql`(${accountName.isProved} or coalesce(${isTheirs(account.passwordMailedTo)}, false))`;

/**
 * What makes a login name or address count for an account that holds it. Anybody can type anybody's, so holding it
 * alone opens nothing, and several accounts may hold the same.
 */
export const countsFor = {
  /** A password that is still to be checked. */
  password: and(isNotNull(account.passwordHash), isOwners),
  /** The same, where whoever chose the password may have typed anybody's address. */
  claimedPassword: and(isNotNull(account.passwordHash), not(isOwners)),
  /** Whoever has shown to be the owner of the address. */
  owner: isTheirs(account.confirmedEmail),
  /** Who owns the address, and whom an organisation has added without anybody having been in. */
  ownerOrInvited: or(isTheirs(account.confirmedEmail), and(isInvited, isTheirs(account.emailId))),
  /** An address that a directory has verified. An organisation that a stranger may have founded gets nobody by it. */
  verified: or(
    isTheirs(account.confirmedEmail),
    and(isInvited, isTheirs(account.emailId), eq(client.isReleased, true)),
  ),
  /**
   * Somebody whom a directory has signed in by login name, which may be an address. Whoever took a colleague's name, or
   * founded an organisation with it, would read what that colleague reports.
   */
  directory: and(
    eq(client.isReleased, true),
    or(
      isTheirs(account.confirmedEmail),
      and(isTheirs(account.loginName), eq(account.hasChosenName, false), not(account.isSelfRegistered)),
    ),
  ),
  /**
   * A forgotten password, once its mailbox is proved. The first one goes to the address on record: by the link that names
   * the account, or where the operator has released the organisation, to which strangers cannot add other people.
   */
  recovery: (invitedId: number) =>
    or(
      and(accountName.isProved, ne(account.confirmedEmail, "")),
      and(
        isInvited,
        or(accountName.isProved, isTheirs(account.emailId)),
        or(client.isReleased, eq(account.id, invitedId)),
      ),
    ),
};

/**
 * The one way to find accounts by a login name or address from outside. The best comes first: the one that a link names,
 * those whose owners have proved the name, the active ones, those of released organisations, those whom an organisation
 * has added. Of equals it is the oldest: whoever types a name that is in use must not come between.
 */
export const accountsNamed = (db: Db, name: string, counts: SQL | undefined, linkedId = 0) =>
  db
    .select({ account, client, isProved: accountName.isProved })
    .from(accountName)
    .innerJoin(account, eq(account.id, accountName.accountId))
    .innerJoin(client, eq(client.id, account.clientId))
    .where(and(or(...[name, plainName(name)].map((typed) => eq(accountName.name, nameKey(typed)))), counts))
    .orderBy(
      desc(eq(account.id, linkedId)),
      desc(accountName.isProved),
      desc(account.active),
      desc(client.isReleased),
      asc(account.isSelfRegistered),
      asc(account.id),
    )
    .limit(5);

/**
 * Whether a login name is taken, or an organisation has itself entered this address: the one of `within`, else any that
 * the operator has released. People who came by themselves do not count, nor addresses that their owners have put in, or
 * strangers would see when they come. The lists of an organisation show these, so its own forms count them.
 */
export async function isEntered(
  db: Db,
  name: string,
  { within = 0, except = 0, isListed = false } = {},
): Promise<boolean> {
  const isOwnersChoice = sql`(${account.hasOwnEmail} and ${isTheirs(account.emailId)})`;
  const byOrganisation = and(
    not(account.isSelfRegistered),
    or(isTheirs(account.emailId), accountName.isProved),
    isListed ? undefined : not(isOwnersChoice),
    within ? eq(account.clientId, within) : eq(client.isReleased, true),
  );
  const counts = and(ne(account.id, except), name.includes("@") ? byOrganisation : undefined);
  return (await accountsNamed(db, name, counts)).length > 0;
}

/** A name as the database compares it: JavaScript folds some letters differently, and would count them as others. */
export async function foldedName(db: Db, name: string): Promise<string> {
  const { rows } = (await db.execute(sql`select ${nameKey(plainName(name))} as name`)) as {
    rows: { name: string }[];
  };
  return single(rows).name;
}
