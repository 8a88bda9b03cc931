import { and, asc, eq, ne, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import type { Call } from "../core/endpoints";
import { administeredClient } from "../core/scope";
import { screenText } from "../core/screen-texts";
import { shownLabel } from "../lookup-lists/shared";
import { department } from "../tables/lookup-lists";
import { account, userType } from "../tables/people";
import { userTypeIds } from "./members";

export const userTypeChoices = (db: Db) =>
  db
    .select({ key: sql<string>`${userType.id}::text`, value: userType.name })
    .from(userType)
    .orderBy(asc(userType.id));

export async function departmentChoices(db: Db, clientId: number, languageId: number) {
  const found = await db
    .select({
      key: sql<string>`${department.id}::text`,
      value: shownLabel("department", department, languageId),
    })
    .from(department)
    .where(and(eq(department.clientId, clientId), eq(department.active, true)));
  return found.sort((a, b) => a.value.localeCompare(b.value));
}

/** A condition on `account`: those whom the people of a client can report to. */
export const isSuperiorIn = (clientId: number) =>
  and(eq(account.clientId, clientId), eq(account.active, true), ne(account.userTypeId, userTypeIds.ST));

export const superiorChoices = (db: Db, clientId: number) =>
  db
    .select({ key: sql<string>`${account.id}::text`, value: account.userName })
    .from(account)
    .where(isSuperiorIn(clientId))
    .orderBy(asc(account.searchName), asc(account.id));

type PickCall = Call<{ clientId: number; languageId?: number }>;

const userTypes = async ({ db }: PickCall) => ({ poiLists: await userTypeChoices(db) });

export const pickListHandlers = {
  getGrade: userTypes,
  getLoginType: userTypes,
  getClass: async ({ db, caller, body }: PickCall) => {
    const clientId = await administeredClient(db, caller, body.clientId);
    const poiLists = await departmentChoices(db, clientId, body.languageId ?? caller.languageId);
    return poiLists.length > 0
      ? { poiLists }
      : { poiLists, responseCode: 200, responseMessage: "Record Not Found" };
  },
  getReportTo: async ({ db, caller, body }: PickCall) => ({
    poiLists: await superiorChoices(db, await administeredClient(db, caller, body.clientId)),
  }),
  getLoginStatus: async ({ db, caller, body: { languageId = caller.languageId } }: PickCall) => ({
    poiLists: [
      { key: "Y", value: await screenText(db, languageId, "default_active", "Active") },
      { key: "N", value: await screenText(db, languageId, "default_inactive", "Inactive") },
    ],
  }),
};
