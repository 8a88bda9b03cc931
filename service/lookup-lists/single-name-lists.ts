import { and, asc, eq } from "drizzle-orm";
import type { lookupLists } from "../../contract/lookup-lists";
import { activeFilter, checkedName, unlessDuplicate } from "../core/records";
import { Refusal } from "../core/refusal";
import { flag } from "../core/text";
import { assertSamePerson } from "../requests/caller";
import type { Call, Handlers } from "../requests/endpoints";
import { claimedOwn, clientScope, saveOwn, switchOwn } from "../requests/scope";
import { resolutionOption, riskType } from "../tables/lookup-lists";
import { maxEntryNameLength } from "./names";
import { resolutionActions } from "./resolution-actions";

type Table = typeof riskType | typeof resolutionOption;
type Asker = { userId: number; clientId: number };

const listed = ({ caller, body }: Call<Asker & { active: string }>, table: Table) =>
  and(eq(table.clientId, clientScope(caller, body.clientId)), activeFilter(table, body.active));

async function switchEntry(call: Call<Asker & { active: "Y" | "N" }>, table: Table, id: number) {
  assertSamePerson(call.caller, call.body.userId);
  return switchOwn(call.db, table, claimedOwn(call, id), call.body.active);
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
  assertSamePerson(call.caller, call.body.userId);
  const values = {
    ...sent,
    name: checkedName(sent.name, { maxLength: maxEntryNameLength, code: 204 }),
    active: true,
  };
  await unlessDuplicate(saveOwn(call.db, table, claimedOwn(call, id), values, loaded), { code: 297 });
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
  statusUpdateRiskType: (call) => switchEntry(call, riskType, call.body.riskTypeId),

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
  statusUpdateResolutionOption: (call) => switchEntry(call, resolutionOption, call.body.resolutionOptionId),
};
