import { and, asc, eq, sql } from "drizzle-orm";
import type { customers } from "../../contract/customers";
import type { Db } from "../core/database";
import { activeFilter, checkedName, switchFrom, unlessDuplicate } from "../core/records";
import { flag } from "../core/text";
import type { Handlers } from "../requests/endpoints";
import { clientScope, ownRow } from "../requests/scope";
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
  saveCustomerGroup: async ({ db, caller, body }) => {
    const clientId = clientScope(caller, body.clientId);
    const { customerGroupId: id, customerGroupName, active } = body.customerGroup;
    const values = { name: checkedName(customerGroupName, { code: 204 }), active: active === "Y" };
    if (id !== 0) await ownRow(db, customerSegment, id, clientId);
    await unlessDuplicate(
      id === 0
        ? db.insert(customerSegment).values({ ...values, clientId })
        : db.update(customerSegment).set(values).where(eq(customerSegment.id, id)),
      { code: 297, message: "This customer segment exists already." },
    );
    return {};
  },
  statusUpdateCustomerGroup: async ({ db, caller, body }) => {
    const clientId = clientScope(caller, body.clientId);
    const { id } = await ownRow(db, customerSegment, body.customerGroupId, clientId);
    return switchFrom(db, customerSegment, id, body.active);
  },
} satisfies Partial<Handlers<typeof customers>["restConfigurationWsUrl"]>;
