/*
 * Reads and writes the rows behind the shell: a person's own details, the label set of a language
 * and feedback. Each function takes the database and runs one statement or hands it to a shared
 * reader.
 */
import { eq, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { readLabelSet } from "../reference/languages";
import { labelSet } from "../tables/languages";
import { feedback } from "../tables/menus";
import { account } from "../tables/people";

/**
 * Comparing with a null address gives null in SQL, so coalesce turns that into false. Of the
 * password it reads whether a hash exists, not the hash.
 */
export async function ownDetails(db: Db, accountId: number) {
  const [found] = await db
    .select({
      userName: account.userName,
      loginName: account.loginName,
      emailId: account.emailId,
      isEmailProved: sql<boolean>`coalesce(lower(${account.emailId}) = lower(${account.provedEmail}), false)`,
      hasPassword: sql<boolean>`${account.passwordHash} is not null`,
      notificationMobile: account.notificationMobile,
      poiimagepath: account.picture,
    })
    .from(account)
    .where(eq(account.id, accountId));
  // Undefined when no account has this id.
  return found;
}

/**
 * A language without a set gives an empty object.
 */
export const labelsOf = async (db: Db, languageId: number) =>
  (await readLabelSet(db, languageId, sql<Record<string, unknown>>`${labelSet.labels}`)) ?? {};

export const saveFeedback = (db: Db, values: typeof feedback.$inferInsert) =>
  db.insert(feedback).values(values);

/** False for a language that the service does not have. */
export async function replaceLabels(db: Db, languageId: number, labels: Record<string, unknown>) {
  const replaced = await db
    .update(labelSet)
    .set({ labels })
    .where(eq(labelSet.languageId, languageId))
    .returning({ id: labelSet.languageId });
  // No row comes back when none matched.
  return replaced.length > 0;
}
