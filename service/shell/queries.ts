import { desc, eq, inArray } from "drizzle-orm";
import type { Db } from "../core/database";
import { client } from "../tables/clients";
import { labelSet } from "../tables/languages";
import { feedback } from "../tables/menus";
import { account } from "../tables/people";

export async function ownDetails(db: Db, accountId: number) {
  const [found] = await db
    .select({
      userName: account.userName,
      loginName: account.loginName,
      emailId: account.emailId,
      notificationMobile: account.notificationMobile,
      poiimagepath: account.picture,
    })
    .from(account)
    .where(eq(account.id, accountId));
  return found;
}

/** The screen texts of a language, or the English ones where it has none. */
export async function labelsOf(db: Db, languageId: number): Promise<Record<string, unknown>> {
  const [found] = await db
    .select({ labels: labelSet.labels })
    .from(labelSet)
    .where(inArray(labelSet.languageId, [languageId, 1]))
    .orderBy(desc(eq(labelSet.languageId, languageId)))
    .limit(1);
  return found?.labels ?? {};
}

export const saveFeedback = (db: Db, values: typeof feedback.$inferInsert) =>
  db.insert(feedback).values(values);

/** False for a language that the service does not have. */
export async function replaceLabels(db: Db, languageId: number, labels: Record<string, unknown>) {
  const replaced = await db
    .update(labelSet)
    .set({ labels })
    .where(eq(labelSet.languageId, languageId))
    .returning({ id: labelSet.languageId });
  return replaced.length > 0;
}

export async function logoOf(db: Db, clientId: number) {
  const [found] = await db.select({ logo: client.logo }).from(client).where(eq(client.id, clientId));
  return found?.logo;
}
