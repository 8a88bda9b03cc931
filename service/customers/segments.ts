import { and, asc, eq } from "drizzle-orm";
import type { customers } from "../../contract/customers";
import { brokenUniqueConstraint } from "../core/database";
import type { Handlers } from "../core/endpoints";
import { Refusal } from "../core/refusal";
import { clientScope, ownRow } from "../core/scope";
import { flag, oneLine } from "../core/text";
import { customerSegment } from "../tables/customers";

export const segmentHandlers = {
  getCustomerGroupList: async ({ db, caller, body }) => {
    const ofClient = eq(customerSegment.clientId, clientScope(caller, body.clientId));
    const rows = await db
      .select()
      .from(customerSegment)
      .where(and(ofClient, body.active === "Y" ? eq(customerSegment.active, true) : undefined))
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
    const values = { name: oneLine(customerGroupName), active: active === "Y" };
    if (!values.name || values.name.length > 200) throw new Refusal(204, "A name needs 1 to 200 characters.");
    if (id !== 0) await ownRow(db, customerSegment, id, clientId);
    try {
      await (id === 0
        ? db.insert(customerSegment).values({ ...values, clientId })
        : db.update(customerSegment).set(values).where(eq(customerSegment.id, id)));
    } catch (error) {
      throw brokenUniqueConstraint(error) ? new Refusal(297, "This customer segment exists already.") : error;
    }
    return {};
  },
  statusUpdateCustomerGroup: async ({ db, caller, body }) => {
    const { id } = await ownRow(
      db,
      customerSegment,
      body.customerGroupId,
      clientScope(caller, body.clientId),
    );
    await db
      .update(customerSegment)
      .set({ active: body.active === "N" })
      .where(eq(customerSegment.id, id));
    return {};
  },
} satisfies Partial<Handlers<typeof customers>["restConfigurationWsUrl"]>;
