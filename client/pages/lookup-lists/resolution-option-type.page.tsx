import { asOperation } from "../../common/request/answer-texts";
import { save } from "../../common/request/save";
import { useService } from "../../common/request/use-service";
import { requestContext } from "../../common/user";
import { openInnerPage } from "../../frame/inner-page";
import { SingleNameList } from "./single-name-list";

const root = "restConfigurationWsUrl";

function ResolutionOptions() {
  const { userId, clientId } = requestContext();
  const all = { userId: -1, clientId, projectId: -1 };
  const catalogue = useService(root, "getResolutionActionDataList", all, asOperation("getActions"));
  const list = useService(
    root,
    "getResolutionOptionList",
    { ...all, active: "-1" },
    asOperation("getResolutionOptionTypeList"),
  );
  return (
    <SingleNameList
      ids={{ name: "resolutionOptName", showInactive: "isActiveResolutionOption" }}
      texts={{
        title: "Resolution Option Type List",
        crumb: "Resolution Option Type",
        noun: "resolution option",
        showInactive: "Show Inactive Resolution Option Type",
        add: "Add New Resolution Option Type",
        form: "Resolution Option Type Details",
        name: "Option Name",
        nameMissing: "Please enter resolution option type.",
      }}
      query={list}
      rows={(answer) =>
        answer.resolutionOption.map(
          ({ resolutionId: id, resolutionName: name, active, resolutionAction }) => ({
            id,
            name,
            active,
            ...resolutionAction,
          }),
        )
      }
      catalogue={catalogue}
      onSave={({ id, name, actionId = 0 }, ask) => {
        const resolutionOption = {
          resolutionId: id,
          resolutionName: name,
          active: "Y" as const,
          resolutionAction: { actionId },
        };
        return save(
          root,
          "saveResolutionOption",
          { userId, clientId, resolutionOption },
          { ask, ...asOperation("onSaveResolution") },
        );
      }}
      onToggle={({ id, active }, ask) => {
        const body = { userId, clientId, resolutionOptionId: id, active };
        return save(root, "statusUpdateResolutionOption", body, {
          ask,
          ...asOperation("statusChangeResolutionOption"),
        });
      }}
    />
  );
}

openInnerPage(<ResolutionOptions />, "Orvix - Resolution Option Type");
