import { eq } from "drizzle-orm";
import type { Db } from "../core/database";
import { labelSet } from "../tables/sessions";

/** False for a language that the service does not have. */
export async function replaceLabels(db: Db, languageId: number, labels: Record<string, unknown>) {
  const replaced = await db
    .update(labelSet)
    .set({ labels })
    .where(eq(labelSet.languageId, languageId))
    .returning({ id: labelSet.languageId });
  return replaced.length > 0;
}
