import { single } from "../../core/database";
import { formCase } from "./form-case";

const root = "restConfigurationWsUrl";
const all = { userId: -1, clientId: -1, projectId: -1, active: "-1" };

export const lookupListForms = [
  formCase(root, "saveRiskType", {
    async load(who) {
      const { riskTypes = [] } = await who.call(root, "getRiskTypeList", all);
      return { userId: who.userId, clientId: -1, riskType: single(riskTypes) };
    },
    theirs: ({ riskType, ...body }) => ({ ...body, riskType: { ...riskType, active: "N" as const } }),
    own: ({ riskType, ...body }) => ({ ...body, riskType: { ...riskType, name: "Flood" } }),
  }),
  formCase(root, "saveResolutionOption", {
    async load(who) {
      const { resolutionOption = [] } = await who.call(root, "getResolutionOptionList", all);
      return { userId: who.userId, clientId: -1, resolutionOption: single(resolutionOption) };
    },
    theirs: (body) => ({
      ...body,
      resolutionOption: { ...body.resolutionOption, resolutionName: "Mediation" },
    }),
    own: (body) => ({ ...body, resolutionOption: { ...body.resolutionOption, active: "N" as const } }),
  }),
];
