import { and, asc, eq, sql } from "drizzle-orm";
import type { customers } from "../../contract/customers";
import type { Db } from "../core/database";
import { activeFilter, checkedName, unlessDuplicate } from "../core/records";
import { flag } from "../core/text";
import type { Handlers } from "../requests/endpoints";
import { claimedOwn, clientScope, saveOwn, switchOwn } from "../requests/scope";
import { client } from "../tables/clients";
import { customerSegment } from "../tables/customers";

/** For each organisation that has no segment: no event can be saved without one. */
export const addFirstSegments = (db: Db) =>
  db.execute(sql`
    insert into ${customerSegment} (client_id, name) select ${client.id}, 'Customers' from ${client}
    where not exists (select from ${customerSegment} where ${customerSegment.clientId} = ${client.id})`);

export const segmentHandlers = {
  getCustomerGroupList: async ({ db, caller, body }) => {
    const ofClient = eq(customerSegment.clientId, clientScope(caller, body.clientId));
    const rows = await db
      .select()
      .from(customerSegment)
      .where(and(ofClient, activeFilter(customerSegment, body.active)))
      .orderBy(asc(customerSegment.id));
    return {
      customerGroup: rows.map(({ id, name, active }) => ({
        customerGroupId: id,
        customerGroupName: name,
        active: flag(active),
      })),
    };
  },
  saveCustomerGroup: async (call) => {
    const { customerGroupId, customerGroupName, active } = call.body.customerGroup;
    const values = { name: checkedName(customerGroupName, { code: 204 }), active: active === "Y" };
    await unlessDuplicate(saveOwn(call.db, customerSegment, claimedOwn(call, customerGroupId), values), {
      code: 297,
      message: "This customer segment exists already.",
    });
    return {};
  },
  statusUpdateCustomerGroup: async (call) =>
    switchOwn(call.db, customerSegment, claimedOwn(call, call.body.customerGroupId), call.body.active),
} satisfies Partial<Handlers<typeof customers>["restConfigurationWsUrl"]>;
