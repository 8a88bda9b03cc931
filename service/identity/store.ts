/*
 * Backs the oidc-provider library with one database table that its models share. The class
 * returned by `storeIn` is bound to one database and realm, and an instance stands for one model
 * name, so rows are told apart by realm, model and id together. Lookups treat an expired row as
 * absent, which is why expired rows may lie in the table until the clean-up at the end deletes
 * them.
 */
import { and, eq, isNull, lt } from "drizzle-orm";
import { type Adapter, type AdapterPayload, errors } from "oidc-provider";
import { storable } from "../core/bodies";
import type { Db } from "../core/database";
import { identityRecord as record } from "../tables/identity";

/** Stores the identity server's sessions, grants and codes in the database, so that a restart signs nobody out. */
export function storeIn(db: Db, realm: string) {
  return class Store implements Adapter {
    private readonly model: string;
    constructor(name: string) {
      this.model = `${realm}/${name}`;
    }
    private is(id: string) {
      return and(eq(record.model, this.model), eq(record.id, storable(id)));
    }
    /**
     * `expiresIn` is in seconds: 3600 gives an expiry one hour ahead, and none gives null, a
     * record that does not expire. Writing an id again replaces these four values but leaves
     * `consumedAt` as it was.
     */
    async upsert(id: string, payload: AdapterPayload, expiresIn?: number) {
      const values = {
        payload: payload as Record<string, unknown>,
        uid: payload.uid ?? null,
        grantId: payload.grantId ?? null,
        expiresAt: expiresIn ? new Date(Date.now() + expiresIn * 1000) : null,
      };
      await db
        .insert(record)
        .values({ model: this.model, id, ...values })
        .onConflictDoUpdate({ target: [record.model, record.id], set: values });
    }
    private async first(where: ReturnType<typeof and>): Promise<AdapterPayload | undefined> {
      const [found] = await db.select().from(record).where(where).limit(1);
      if (!found || (found.expiresAt && found.expiresAt < new Date())) return undefined;
      // The library expects the moment of use in whole seconds within the payload: 5999
      // milliseconds become 5.
      const consumed = found.consumedAt ? { consumed: Math.floor(found.consumedAt.getTime() / 1000) } : {};
      return { ...found.payload, ...consumed };
    }
    find(id: string) {
      return this.first(this.is(id));
    }
    findByUid(uid: string) {
      return this.first(and(eq(record.model, this.model), eq(record.uid, uid)));
    }
    async findByUserCode() {
      return undefined;
    }
    async consume(id: string) {
      // The library checks before it consumes, so two requests at once would both pass.
      const consumed = await db
        .update(record)
        .set({ consumedAt: new Date() })
        .where(and(this.is(id), isNull(record.consumedAt)))
        .returning({ id: record.id });
      // The condition on `consumedAt` lets one update win; a later one changes no row and ends
      // here, as does an unknown id.
      if (consumed.length === 0) throw new errors.InvalidGrant("authorization code already consumed");
    }
    async destroy(id: string) {
      await db.delete(record).where(this.is(id));
    }
    /**
     * Reaches the rows of this model alone; those of other models under the same grant stay.
     */
    async revokeByGrantId(grantId: string) {
      await db.delete(record).where(and(eq(record.model, this.model), eq(record.grantId, grantId)));
    }
  };
}

export async function deleteExpiredIdentityRecords(db: Db) {
  // A null expiry is not less than any date in SQL, so records without one are kept.
  await db.delete(record).where(lt(record.expiresAt, new Date()));
}
