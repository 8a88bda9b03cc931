/*
 * Lists, saves and switches the customer segments of an organisation, and gives a first segment to
 * organisations that have none. The requests get their organisation from `clientScope` or
 * `claimedOwn`, and the result of these, not the bare id in the body, goes into the queries.
 */
import { and, asc, eq, sql } from "drizzle-orm";
import type { customers } from "../../contract/customers";
import type { Db } from "../core/database";
import { activeFilter, checkName } from "../core/records";
import { flag, oneLine } from "../core/text";
import { unlessNameExists } from "../lookup-lists/shared";
import type { Handlers } from "../requests/endpoints";
import { saveForm } from "../requests/forms";
import { claimedOwn, clientScope, switchOwn } from "../requests/scope";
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
    const own = claimedOwn(call, call.body.customerGroup.customerGroupId);
    // The save is not awaited here. It is handed on to `unlessNameExists`, so that a failure
    // surfaces there, together with the name and organisation it concerns.
    const saved = saveForm(call.db, customerSegment, own, call.body, {
      valuesOf: ({ customerGroup: { customerGroupName, active } }) => ({
        name: oneLine(customerGroupName),
        active: active === "Y",
      }),
      check: ({ name }) => checkName(name, { code: 204 }),
    });
    // The name is cleaned just as in `valuesOf`, so the one looked up is the one stored: " Night
    // Owls " counts as "Night Owls".
    const name = oneLine(call.body.customerGroup.customerGroupName);
    await unlessNameExists(saved, call.db, customerSegment, { clientId: own.clientId, name });
    return {};
  },
  // `active` is the state to leave, not the one wanted: "Y" switches an active segment off, and a
  // repeated "Y" leaves it off.
  statusUpdateCustomerGroup: async (call) =>
    switchOwn(call.db, customerSegment, claimedOwn(call, call.body.customerGroupId), call.body.active),
} satisfies Partial<Handlers<typeof customers>["restConfigurationWsUrl"]>;
