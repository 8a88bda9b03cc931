import { and, asc, eq } from "drizzle-orm";
import type { lookupLists } from "../../contract/lookup-lists";
import { activeFilter, changedFields, checkedName, unlessDuplicate } from "../core/records";
import { Refusal } from "../core/refusal";
import { flag } from "../core/text";
import { assertSamePerson } from "../requests/caller";
import type { Call, Handlers } from "../requests/endpoints";
import { clientScope, ownRow } from "../requests/scope";
import { resolutionOption, riskType } from "../tables/lookup-lists";
import { maxEntryNameLength } from "./names";
import { resolutionActions } from "./resolution-actions";

type Table = typeof riskType | typeof resolutionOption;
type Asker = { userId: number; clientId: number };

const listed = ({ caller, body }: Call<Asker & { active: string }>, table: Table) =>
  and(eq(table.clientId, clientScope(caller, body.clientId)), activeFilter(table, body.active));

async function update(
  { db, caller, body }: Call<Asker>,
  table: Table,
  id: number,
  change: { active?: boolean },
) {
  assertSamePerson(caller, body.userId);
  await ownRow(db, table, id, clientScope(caller, body.clientId));
  await db
    .update(table)
    .set({ ...change, updatedAt: new Date() })
    .where(eq(table.id, id));
  return {};
}

interface Entry {
  name: string;
  actionId?: number;
}

/** A saved entry is active, whatever it was when the form got it. */
async function save(
  call: Call<Asker>,
  table: Table,
  id: number,
  sent: Entry,
  loaded?: Entry & { active: boolean },
) {
  const { db, caller, body } = call;
  assertSamePerson(caller, body.userId);
  const values = {
    ...sent,
    name: checkedName(sent.name, { maxLength: maxEntryNameLength, code: 204 }),
    active: true,
  };
  await unlessDuplicate<unknown>(
    id === 0
      ? db.insert(table).values({ ...values, clientId: clientScope(caller, body.clientId) })
      : update(call, table, id, changedFields(values, loaded)),
    { code: 297 },
  );
  return {};
}

const actionOf = (id: number) => resolutionActions.find(({ actionId }) => actionId === id);

/** Risk types and resolution options: one name each, in one language. */
export const singleNameHandlers: Handlers<typeof lookupLists>["restConfigurationWsUrl"] = {
  getRiskTypeList: async (call) => {
    const rows = await call.db
      .select()
      .from(riskType)
      .where(listed(call, riskType))
      .orderBy(asc(riskType.id));
    return { riskTypes: rows.map((row) => ({ ...row, active: flag(row.active) })) };
  },
  saveRiskType: (call) => save(call, riskType, call.body.riskType.id, { name: call.body.riskType.name }),
  statusUpdateRiskType: (call) =>
    update(call, riskType, call.body.riskTypeId, { active: call.body.active === "N" }),

  getResolutionActionDataList: async () => ({ resolutionAction: resolutionActions }),
  getResolutionOptionList: async (call) => {
    const rows = await call.db
      .select()
      .from(resolutionOption)
      .where(listed(call, resolutionOption))
      .orderBy(asc(resolutionOption.id));
    return {
      resolutionOption: rows.map(({ id, name, active, actionId }) => ({
        resolutionId: id,
        resolutionName: name,
        active: flag(active),
        resolutionAction: actionOf(actionId) ?? { actionId, actionName: "" },
      })),
    };
  },
  saveResolutionOption: async (call) => {
    const { resolutionOption: sent, loaded } = call.body;
    const { actionId } = sent.resolutionAction;
    if (!actionOf(actionId)) throw new Refusal(204, "Please select resolution action.");
    const before = loaded && {
      name: loaded.resolutionName,
      actionId: loaded.resolutionAction.actionId,
      active: loaded.active === "Y",
    };
    return save(call, resolutionOption, sent.resolutionId, { name: sent.resolutionName, actionId }, before);
  },
  statusUpdateResolutionOption: (call) =>
    update(call, resolutionOption, call.body.resolutionOptionId, { active: call.body.active === "N" }),
};
