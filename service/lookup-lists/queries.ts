import { and, asc, eq } from "drizzle-orm";
import type { Db } from "../core/database";
import { riskType } from "../tables/lookup-lists";

export const riskTypes = (db: Db, clientId: number, activeOnly: boolean) =>
  db
    .select()
    .from(riskType)
    .where(and(eq(riskType.clientId, clientId), activeOnly ? eq(riskType.active, true) : undefined))
    .orderBy(asc(riskType.id));

export const addRiskType = (db: Db, clientId: number, name: string) =>
  db.insert(riskType).values({ clientId, name });

export const updateRiskType = (db: Db, id: number, change: { name?: string; active: boolean }) =>
  db
    .update(riskType)
    .set({ ...change, updatedAt: new Date() })
    .where(eq(riskType.id, id));
