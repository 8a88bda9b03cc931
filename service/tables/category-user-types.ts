import { pgTable, primaryKey } from "drizzle-orm/pg-core";
import { owned } from "./columns";
import { category } from "./lookup-lists";
import { userType } from "./people";

/** Who is offered a category. In a file of its own, because the people's tables import the lookup lists. */
export const categoryUserType = pgTable(
  "category_user_type",
  { categoryId: owned(() => category.id), userTypeId: owned(() => userType.id) },
  (t) => [primaryKey({ columns: [t.categoryId, t.userTypeId] })],
);
