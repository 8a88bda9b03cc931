import { desc, eq, sql } from "drizzle-orm";
import type { Loose } from "../../contract/endpoint";
import type { Criteria, SentPerson } from "../../contract/people";
import { type Db, single } from "../core/database";
import { accountMenu, menuEntry } from "../tables/menus";
import { outbox } from "../tables/outbox";
import { account, person } from "../tables/people";
import type { Person, TestService } from "./service";

export const configuration = "restConfigurationWsUrl";
export const administration = "restAdminWsUrl";

export const anyCriteria = {
  userId: 0,
  clientId: -1,
  projectId: -1,
  fromPageNumber: 1,
  toPageNumber: 100,
  languageId: 1,
  firstName: "-1",
  lastName: "-1",
  gender: "-1",
  classText: "-1",
  searchWord: "-1",
  grade: "-1",
  orderBy: "LASTNAME",
  active: "Y",
};

export async function lastNames(caller: Person, criteria: Partial<Criteria> = {}) {
  const { poi } = await caller.call(configuration, "getPois", { ...anyCriteria, ...criteria });
  return poi?.map(({ lastName }) => lastName);
}

/** What the tests of this subject do again and again. */
export function peopleTools(service: () => TestService) {
  const stored = async (loginName: string) =>
    single(
      await service()
        .db.select({ account, person })
        .from(account)
        .innerJoin(person, eq(person.accountId, account.id))
        .where(eq(account.loginName, loginName)),
    );
  const record = async (caller: Person, loginName: string, clientId = -1) => {
    const poiID = (await stored(loginName)).person.id;
    const body = { userId: 0, clientId, projectId: -1, languageId: 1, poiID };
    return (await caller.call(configuration, "getPoiDetailsByPoiId", body)).poi?.[0];
  };
  type Sent = Loose<SentPerson>;
  const send = (
    caller: Person,
    poi: Sent,
    { clientId = -1, projectId = -1, loaded = undefined as Sent | undefined } = {},
  ) =>
    caller.call(configuration, "savePoi", {
      clientId,
      userId: 0,
      projectId,
      poi,
      loaded: loaded && { poi: loaded },
    });
  return {
    stored,
    record,
    async add(caller: Person, email: string, more: Partial<Loose<SentPerson>> = {}, projectId = -1) {
      const { poiLists } = await caller.call(configuration, "getClass", { clientId: -1 });
      const poi = {
        poiId: 0,
        active: "Y" as const,
        firstName: "Nina",
        lastName: "Newton",
        gender: "F",
        cellPhone: "",
      };
      const place = { classId: poiLists?.[0]?.key ?? "", grade: 1, loginTypeId: "", reportToStr: null };
      return send(caller, { ...poi, ...place, email, isAdmin: false, ...more }, { projectId });
    },
    /** Sends the record as the operator would load it, with changes. `before` is what the form got in place of that. */
    async edit(
      caller: Person,
      loginName: string,
      changes: Partial<Sent>,
      { clientId = -1, before }: { clientId?: number; before?: Partial<Sent> } = {},
    ) {
      const owner = (await stored(loginName)).account.clientId;
      const found = await record(await service().as("admin"), loginName, owner);
      if (!found) throw new Error(`${loginName} was not found.`);
      const shown = { ...found, loginTypeId: "", reportToStr: found.reportToId };
      const loaded = before && { ...shown, ...before };
      return send(caller, { ...shown, ...changes }, { clientId, loaded });
    },
    mailsTo: (recipient: string) =>
      service().db.select().from(outbox).where(eq(outbox.recipient, recipient)).orderBy(desc(outbox.id)),
  };
}

export async function pagesOf(member: Person) {
  const menus = await member.call(administration, "loadMenus", { userId: 0, managerId: 1, isAdmin: "N" });
  return [...(menus.parentMenuList ?? []), ...(menus.childMenuList ?? [])].map((entry) => entry.pageName);
}

export async function grantAllMenus(db: Db, accountId: number) {
  await db.delete(accountMenu).where(eq(accountMenu.accountId, accountId));
  await db.execute(
    sql`insert into ${accountMenu} (account_id, menu_id, granted) select ${accountId}, id, true from ${menuEntry}`,
  );
}
