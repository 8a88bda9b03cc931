import { asOperation } from "../../common/request/answer-texts";
import { save } from "../../common/request/save";
import { useService } from "../../common/request/use-service";
import { requestContext } from "../../common/user";
import { openInnerPage } from "../../frame/inner-page";
import { SingleNameList } from "./single-name-list";

const root = "restConfigurationWsUrl";

function RiskTypes() {
  const { userId, clientId } = requestContext();
  const list = useService(
    root,
    "getRiskTypeList",
    { userId: -1, clientId, projectId: -1, active: "-1" },
    asOperation("getRiskTypesList"),
  );
  return (
    <SingleNameList
      ids={{ name: "riskTypeName", showInactive: "isActiveRisk" }}
      texts={{
        title: "Risk Type",
        crumb: "Risk Type",
        noun: "risk type",
        list: "Type List",
        showInactive: "Show Inactive Type",
        add: "Add New Risk Type",
        form: "Type Details",
        name: "Type Name",
        nameMissing: "Please enter risk type.",
      }}
      query={list}
      rows={(answer) => answer.riskTypes}
      keepsSavedName
      onSave={({ id, name }, ask) =>
        save(
          root,
          "saveRiskType",
          { userId, clientId, riskType: { id, name, active: "Y" } },
          { ask, ...asOperation("onSaveRiskTypes") },
        )
      }
      onToggle={({ id, active }, ask) =>
        save(
          root,
          "statusUpdateRiskType",
          { userId, clientId, riskTypeId: id, active },
          { ask, ...asOperation("statusChangeRiskType") },
        )
      }
    />
  );
}

openInnerPage(<RiskTypes />, "Orvix - Type");
