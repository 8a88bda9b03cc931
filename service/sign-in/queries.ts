/*
 * Reads and writes the database for signing in, for sessions, menus and push devices. A login
 * loads its member, looks for a session of the same token and for the previous one, then renews or
 * opens a session and notes the first sign-in. Several updates carry their condition in the
 * `where` clause, so a repeated call finds no row to change and needs no read beforehand.
 */
import { and, asc, desc, eq, exists, inArray, isNull, ne, sql } from "drizzle-orm";
import { type Db, single } from "../core/database";
import { isClosedSince } from "../identity/sessions";
import { readLabelSet } from "../reference/languages";
import { isHeldBy, pagesFor } from "../requests/access";
import type { Caller } from "../requests/caller";
import { client, project } from "../tables/clients";
import { labelSet, language } from "../tables/languages";
import { menuEntry, module } from "../tables/menus";
import { account, person, userType } from "../tables/people";
import { loginSession, menuVisit, pushDevice } from "../tables/sign-in";

/** A language's labels as JSON text. */
export const labelsAsText = async (db: Db, languageId: number) =>
  (await readLabelSet(db, languageId, sql<string>`${labelSet.labels}::text`)) ?? "";

export const languages = (db: Db) => db.select().from(language).orderBy(asc(language.position));

/** An unknown language changes nothing. */
export const saveLanguage = (db: Db, accountId: number, languageId: number) =>
  db
    .update(account)
    .set({ languageId })
    .where(
      and(
        eq(account.id, accountId),
        ne(account.languageId, languageId),
        exists(db.select({ id: language.id }).from(language).where(eq(language.id, languageId))),
      ),
    );

/**
 * The person is fetched by a subquery because a join would repeat the account for each of its
 * persons. The lowest id wins, and an account without a person gets null.
 */
const memberColumns = {
  account,
  userType,
  client,
  project,
  personId: sql<
    number | null
  >`(select min(${person.id}) from ${person} where ${person.accountId} = ${account.id})`,
};

/** The records that a login answer is built from. */
export async function memberBy(db: Db, id: number) {
  // These are inner joins: an account that lacks its user type, client or project is not found at
  // all, just like an unknown id.
  const [found] = await db
    .select(memberColumns)
    .from(account)
    .innerJoin(userType, eq(userType.id, account.userTypeId))
    .innerJoin(client, eq(client.id, account.clientId))
    .innerJoin(project, eq(project.id, account.projectId))
    .where(eq(account.id, id));
  return found;
}
export type Member = NonNullable<Awaited<ReturnType<typeof memberBy>>>;

/** Records that a code has proved the address to which it was mailed, unless that has changed since. */
export const proveAddress = (db: Db, { id, emailId }: Member["account"]) =>
  db
    .update(account)
    .set({ provedEmail: emailId })
    .where(and(eq(account.id, id), eq(account.emailId, String(emailId)), isNull(account.provedEmail)));

/** From now on somebody comes in who has been in before: see identity/arrivals.ts. */
export const noteSignIn = (db: Db, accountId: number) =>
  db
    .update(account)
    .set({ firstSignInAt: sql`now()` })
    .where(and(eq(account.id, accountId), isNull(account.firstSignInAt)));

/**
 * Returns ended sessions as well. `logIn` must see them in order to refuse a token whose session
 * was closed, rather than open a new one for it.
 */
export async function sessionOfToken(db: Db, tokenId: string) {
  const [found] = await db.select().from(loginSession).where(eq(loginSession.tokenId, tokenId));
  return found;
}

/**
 * `before` is the id of a session to leave out, not a point in time. `logIn` passes the session it
 * is about to renew, which would otherwise be reported as the person's previous login. Without an
 * id the condition is undefined, and `and` ignores it.
 */
export async function lastSession(db: Db, accountId: number, before?: number) {
  const [found] = await db
    .select({ openedAt: loginSession.openedAt })
    .from(loginSession)
    .where(and(eq(loginSession.accountId, accountId), before ? ne(loginSession.id, before) : undefined))
    .orderBy(desc(loginSession.openedAt))
    .limit(1);
  return found?.openedAt;
}

/** Opens none where the account's sessions were closed after `provedAt`, or are being closed now. */
export const openSession = (db: Db, session: typeof loginSession.$inferInsert, provedAt?: Date) =>
  db.transaction(async (tx) => {
    // The check and the insert share one transaction. `logIn` turns the undefined result into a
    // lost session.
    if (await isClosedSince(tx, session.accountId, provedAt, "share")) return undefined;
    // When the token already has a row, only its cookie hash is replaced, so the later arrival's
    // cookie is the one that counts. The update also makes `returning` yield the existing id,
    // where doing nothing on conflict would yield no row.
    const opened = await tx
      .insert(loginSession)
      .values(session)
      // The same token may arrive twice at once.
      .onConflictDoUpdate({ target: loginSession.tokenId, set: { cookieHash: session.cookieHash } })
      .returning({ id: loginSession.id });
    return single(opened).id;
  });

/**
 * Fields that are undefined or absent stay as they are, while null is written. `logIn` leaves out
 * `expiresAt`, so renewing a session does not prolong its life.
 */
export async function renewSession(
  db: Db,
  sessionId: number,
  change: Partial<typeof loginSession.$inferInsert>,
) {
  await db.update(loginSession).set(change).where(eq(loginSession.id, sessionId));
}

/**
 * A second call keeps the first closing time. The row itself stays, which is how `sessionOfToken`
 * can still recognize a token that was signed out.
 */
export async function closeSession(db: Db, sessionId: number) {
  await db
    .update(loginSession)
    .set({ closedAt: new Date() })
    .where(and(eq(loginSession.id, sessionId), isNull(loginSession.closedAt)));
}

export async function logVisit(db: Db, sessionId: number, menuId: string) {
  await db.insert(menuVisit).values({ sessionId, menuId });
}

/** The modules in which a person has anything to open. */
export const modulesOf = (db: Db, caller: Caller) =>
  db
    .select()
    .from(module)
    .where(
      inArray(
        module.id,
        db
          .select({ id: menuEntry.moduleId })
          .from(menuEntry)
          .where(and(inArray(menuEntry.pageName, pagesFor(caller)), isHeldBy(caller.userId))),
      ),
    )
    .orderBy(asc(module.position));

/** The entries that work for this person, and all held folders, which have no page. */
export const menuEntriesOf = (db: Db, caller: Caller, moduleId: number) =>
  db
    .select({ entry: menuEntry, module })
    .from(menuEntry)
    .innerJoin(module, eq(module.id, menuEntry.moduleId))
    .where(
      and(
        eq(menuEntry.moduleId, moduleId),
        inArray(menuEntry.pageName, ["", ...pagesFor(caller)]),
        isHeldBy(caller.userId),
      ),
    )
    .orderBy(asc(menuEntry.position), asc(menuEntry.id));

export async function saveDevice(db: Db, device: typeof pushDevice.$inferInsert) {
  const { accountId, firstSeenOn, token } = pushDevice;
  const today = sql`current_date`;
  // Evaluated against the stored row during the conflict update. If the token is stored for
  // account 7, saving it again for 7 keeps its first day, while saving it for 8 starts again
  // today.
  const sinceWhen = sql`case when ${eq(accountId, device.accountId)} then ${firstSeenOn} else ${today} end`;
  // `firstSeenOn` follows the spread in both places, so a value that the caller supplies does not
  // count.
  await db
    .insert(pushDevice)
    .values({ ...device, firstSeenOn: today })
    .onConflictDoUpdate({ target: token, set: { ...device, firstSeenOn: sinceWhen } });
}
