/*
 * Serves the lists whose entries have a single name and no labels: risk types and resolution
 * options. Both go through the same helpers for filtering, switching and saving, and each handler
 * only translates between its own field names and the common ones. Writes first check that the
 * sent user id is the caller's, then narrow the entry to what the caller's organisation owns. The
 * actions behind resolution options are a constant in the code, not a table, so their ids are
 * checked here.
 */
import { and, asc, eq } from "drizzle-orm";
import type { lookupLists } from "../../contract/lookup-lists";
import { activeFilter, checkName } from "../core/records";
import { Refusal } from "../core/refusal";
import { flag, oneLine } from "../core/text";
import { assertSamePerson } from "../requests/caller";
import type { Call, Handlers } from "../requests/endpoints";
import { type FormOf, type SentForm, saveForm } from "../requests/forms";
import { claimedOwn, clientScope, switchOwn } from "../requests/scope";
import { resolutionOption, riskType } from "../tables/lookup-lists";
import { maxEntryNameLength, unlessNameExists } from "./names";
import { resolutionActions } from "./resolution-actions";

type Table = typeof riskType | typeof resolutionOption;
type Asker = { userId: number; clientId: number };

/**
 * The client id is taken from the scope check and not straight from the body, so a list stays
 * within what the caller may see.
 */
const listed = ({ caller, body }: Call<Asker & { active: string }>, table: Table) =>
  and(eq(table.clientId, clientScope(caller, body.clientId)), activeFilter(table, body.active));

/**
 * The sent state goes to switchOwn unchanged; it is the state the entry had when the user clicked.
 */
async function switchEntry(call: Call<Asker & { active: "Y" | "N" }>, table: Table, id: number) {
  assertSamePerson(call.caller, call.body.userId);
  return switchOwn(call.db, table, claimedOwn(call, id), call.body.active);
}

/** A saved entry is active, whatever it was when the form got it. */
async function save<
  Body extends Asker & SentForm,
  Values extends { name: string; actionId: number } | { name: string },
>(call: Call<Body>, table: Table, id: number, valuesOf: FormOf<Body, Values>["valuesOf"]) {
  assertSamePerson(call.caller, call.body.userId);
  const check = ({ name }: Partial<Values>) => checkName(name, { maxLength: maxEntryNameLength, code: 204 });
  const own = claimedOwn(call, id);
  // The promise is passed on without being awaited, so that unlessNameExists can deal with a save
  // that fails. Awaiting it here would let the error escape first.
  const saved = saveForm(call.db, table, own, call.body, { valuesOf, check });
  // The name is derived again through valuesOf, so the lookup uses the cleaned text that was saved
  // and not the raw input.
  await unlessNameExists(saved, call.db, table, { clientId: own.clientId, name: valuesOf(call.body).name });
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
  saveRiskType: (call) =>
    save(call, riskType, call.body.riskType.id, ({ riskType: { name, active } }) => ({
      name: oneLine(name),
      active: active === "Y",
    })),
  statusUpdateRiskType: (call) => switchEntry(call, riskType, call.body.riskTypeId),

  getResolutionActionDataList: async () => ({ resolutionAction: resolutionActions }),
  getResolutionOptionList: async (call) => {
    const rows = await call.db
      .select()
      .from(resolutionOption)
      .where(listed(call, resolutionOption))
      .orderBy(asc(resolutionOption.id));
    // A stored action id that the catalogue no longer has keeps its number and gets an empty name,
    // so one such row does not break the list.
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
    const { resolutionId, resolutionAction } = call.body.resolutionOption;
    // Refused before anything is written. An id of 99, for example, finds no action.
    if (!actionOf(resolutionAction.actionId)) throw new Refusal(204, "Please select resolution action.");
    return save(call, resolutionOption, resolutionId, ({ resolutionOption: sent }) => ({
      name: oneLine(sent.resolutionName),
      actionId: sent.resolutionAction.actionId,
      active: sent.active === "Y",
    }));
  },
  statusUpdateResolutionOption: (call) => switchEntry(call, resolutionOption, call.body.resolutionOptionId),
};
