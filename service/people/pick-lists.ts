/*
 * Supplies the pick lists of the forms for people: user types, departments, superiors and the two
 * login states. Apart from the login states, a request first passes through scopeOf, which settles
 * client and language before a list is read. A signed-in caller's client comes from
 * administeredClient, a stranger's has to be open to self-registration. Database ids are cast to
 * text, so keys are strings throughout. Without a caller the answers shrink to one user type and
 * to superiors by bare user name.
 */
import { and, asc, eq, inArray, sql } from "drizzle-orm";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { lostSession } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { distinctName } from "../identity/shown-names";
import { shownLabel } from "../lookup-lists/shared";
import { userTypeName } from "../reference/user-types";
import { isResponder } from "../requests/caller";
import type { Call, MixedCall } from "../requests/endpoints";
import { administeredClient } from "../requests/scope";
import { client } from "../tables/clients";
import { department } from "../tables/lookup-lists";
import { account, userType } from "../tables/people";
import { userTypeIds } from "./members";
import { isSuperiorIn } from "./superiors";

const userTypeChoices = (db: Db, languageId: number) =>
  db
    .select({ key: sql<string>`${userType.id}::text`, value: userTypeName(languageId) })
    .from(userType)
    .orderBy(asc(userType.id));

/**
 * Inactive departments are left out here, although assertDepartment still accepts one for people
 * who are already in it.
 */
export async function departmentChoices(db: Db, clientId: number, languageId: number) {
  const found = await db
    .select({
      key: sql<string>`${department.id}::text`,
      value: shownLabel("department", department, languageId),
    })
    .from(department)
    .where(and(eq(department.clientId, clientId), eq(department.active, true)));
  // Sorting waits until the rows are here, because the order follows the label as shown in the
  // chosen language.
  return found.sort((a, b) => a.value.localeCompare(b.value));
}

/** Strangers learn no login name, which may be an address. */
export const superiorChoices = (db: Db, clientId: number, isForStranger = false) =>
  db
    .select({ key: sql<string>`${account.id}::text`, value: isForStranger ? account.userName : distinctName })
    .from(account)
    .where(isSuperiorIn(clientId))
    .orderBy(asc(account.searchName), asc(account.id));

/** A condition on `client`: anybody may register there. */
export const isOpenToStrangers = ({ selfRegistration }: Config) =>
  and(inArray(sql`lower(${client.code})`, selfRegistration), eq(client.active, true));

type PickBody = { clientId: number; languageId?: number };
type PickCall = MixedCall<PickBody>;

/** The client of a stranger's self-registration form. */
async function openClient({ db, body, service }: PickCall): Promise<number> {
  // Id and openness are tested on the same row, so an inactive client, or one whose lower-case
  // code is not configured, is refused just like an unknown id.
  const isOpen = and(eq(client.id, body.clientId), isOpenToStrangers(service.config));
  if ((await db.$count(client, isOpen)) === 0) throw lostSession();
  return body.clientId;
}

/**
 * The language is the body's, else the caller's, else 1: a caller with language 2 who sends 3 gets
 * 3, and a stranger who sends none gets 1.
 */
async function scopeOf(call: PickCall) {
  const { db, body, caller } = call;
  return {
    clientId: await (caller ? administeredClient(db, caller, body.clientId) : openClient(call)),
    languageId: body.languageId ?? caller?.languageId ?? 1,
  };
}

/** Strangers can become reporters only. */
async function userTypes(call: PickCall) {
  // Only the language is used, yet a stranger who names a closed client is refused here too.
  const { languageId } = await scopeOf(call);
  const all = await userTypeChoices(call.db, languageId);
  return { poiLists: call.caller ? all : all.filter(({ key }) => key === String(userTypeIds.ST)) };
}

export const pickListHandlers = {
  getGrade: userTypes,
  getLoginType: userTypes,
  getClass: async (call: PickCall) => {
    const { clientId, languageId } = await scopeOf(call);
    const poiLists = await departmentChoices(call.db, clientId, languageId);
    return poiLists.length > 0
      ? { poiLists }
      : { poiLists, responseCode: 200, responseMessage: "Record Not Found" };
  },
  // Stakeholders who are no responders get an empty list, but only after their scope was settled.
  getReportTo: async (call: PickCall) => {
    const { clientId } = await scopeOf(call);
    const hasMerelyJoined = call.caller?.isStakeholder && !isResponder(call.caller);
    return { poiLists: hasMerelyJoined ? [] : await superiorChoices(call.db, clientId, !call.caller) };
  },
  getLoginStatus: async ({ db, caller, body: { languageId = caller.languageId } }: Call<PickBody>) => ({
    poiLists: [
      { key: "Y", value: await screenText(db, languageId, "default_active", "Active") },
      { key: "N", value: await screenText(db, languageId, "default_inactive", "Inactive") },
    ],
  }),
};
