import { eq, type SQL, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { categoryUserType } from "../tables/category-user-types";
import { category } from "../tables/lookup-lists";
import { userType } from "../tables/people";

/** A condition on `category`: people of this user type are offered it. */
export const isMeantFor = (userTypeCode: string): SQL => sql`exists (
  select from ${categoryUserType} meant join ${userType} t on t.id = meant.user_type_id
  where meant.category_id = category.id and t.code = ${userTypeCode})`;

/** A column of `category`: the ids of its user types, joined by ",". */
export const gradeIds = sql<string>`coalesce((
  select string_agg(meant.user_type_id::text, ',' order by meant.user_type_id)
  from ${categoryUserType} meant where meant.category_id = category.id), '')`;

export const userTypes = (db: Db) => db.select().from(userType).orderBy(userType.id);

/** A category without any user type gets all of them. */
export const giveAllUserTypes = (db: Db, clientId?: number) =>
  db.execute(sql`
    insert into ${categoryUserType} (category_id, user_type_id)
    select category.id, t.id from ${category}, ${userType} t
    where ${clientId ? eq(category.clientId, clientId) : sql`true`}
      and not exists (select from ${categoryUserType} meant where meant.category_id = category.id)`);

export async function setUserTypes(tx: Db, categoryId: number, userTypeIds: number[]) {
  await tx.delete(categoryUserType).where(eq(categoryUserType.categoryId, categoryId));
  await tx.insert(categoryUserType).values(userTypeIds.map((userTypeId) => ({ categoryId, userTypeId })));
}
