import type { lookupLists } from "../../contract/lookup-lists";
import { brokenUniqueConstraint } from "../core/database";
import type { Handlers } from "../core/endpoints";
import { Refusal } from "../core/refusal";
import { clientScope, ownRow } from "../core/scope";
import { flag } from "../core/text";
import { templateFile } from "../files/templates";
import { riskType } from "../tables/lookup-lists";
import * as queries from "./queries";

export const lookupListHandlers: Handlers<typeof lookupLists> = {
  restDtsUtilityWsUrl: {
    downloadTemplate: ({ service, caller, body }) => templateFile(service, caller, body.dtsTemplateName),
  },
  restConfigurationWsUrl: {
    getRiskTypeList: async ({ db, caller, body }) => {
      const rows = await queries.riskTypes(db, clientScope(caller, body.clientId), body.active === "Y");
      return { riskTypes: rows.map((row) => ({ ...row, active: flag(row.active) })) };
    },
    saveRiskType: async ({ db, caller, body }) => {
      const clientId = clientScope(caller, body.clientId);
      const { id } = body.riskType;
      const name = body.riskType.name.trim();
      if (!name || name.length > 500) throw new Refusal(204, "A name needs 1 to 500 characters.");
      if (id !== 0) await ownRow(db, riskType, id, clientId);
      try {
        await (id === 0
          ? queries.addRiskType(db, clientId, name)
          : queries.updateRiskType(db, id, { name, active: true }));
      } catch (error) {
        throw brokenUniqueConstraint(error) ? new Refusal(297, "This name exists already.") : error;
      }
      return {};
    },
    statusUpdateRiskType: async ({ db, caller, body }) => {
      const { id } = await ownRow(db, riskType, body.riskTypeId, clientScope(caller, body.clientId));
      await queries.updateRiskType(db, id, { active: body.active === "N" });
      return {};
    },
  },
};
