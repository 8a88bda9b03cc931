import { Type } from "@sinclair/typebox";
import { endpoint, Flag, Id, list, maybe, nullable, Text } from "./endpoint";

const riskType = Type.Object({ id: Id, name: Text(2000), active: Flag });
const keepsRiskTypes = { pages: ["riskType"] };

export const lookupLists = {
  restDtsUtilityWsUrl: {
    downloadTemplate: endpoint(
      "manager",
      { dtsTemplateName: Text(), clientId: Id, userId: Id, regType: maybe(nullable(Text())) },
      { fileName: Text(), fileType: Text(), filesize: Text(), fileContent: Type.String(), fileUrl: Text() },
    ),
  },
  restConfigurationWsUrl: {
    getRiskTypeList: endpoint(
      { pages: ["riskType", "eventnotification"] },
      { userId: Id, clientId: Id, projectId: Id, active: Text(2) },
      { riskTypes: list(riskType) },
    ),
    saveRiskType: endpoint(keepsRiskTypes, { userId: Id, clientId: Id, riskType }, {}),
    /** `active` is the present flag: the entry gets the other one. */
    statusUpdateRiskType: endpoint(
      keepsRiskTypes,
      { userId: Id, clientId: Id, riskTypeId: Id, active: Flag },
      {},
    ),
  },
};
