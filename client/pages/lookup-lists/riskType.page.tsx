/*
 * Opens a page on which risk types are listed, added, renamed and switched on or off.
 * SingleNameList does the work on screen, while RiskTypes supplies the list query and the requests
 * behind onSave and onToggle. The service's rows already have the generic field names, so they
 * pass through unchanged, and without a catalogue the form has a name only.
 */
import { save } from "../../common/request/save";
import { useService } from "../../common/request/use-service";
import { requestContext } from "../../common/signed-in/user";
import { text, textUnlessEnglish } from "../../common/texts/labels";
import { openInnerPage } from "../../frame/inner-page";
import { SingleNameList } from "./single-name-list";

const root = "restConfigurationWsUrl";

const texts = () => ({
  title: text("riskType_title", "Risk Type"),
  list: text("riskType_list", "Type List"),
  showInactive: text("riskType_showInactive", "Show Inactive Type"),
  add: text("riskType_add", "Add New Risk Type"),
  form: text("riskType_details", "Type Details"),
  name: text("riskType_name", "Type Name"),
  nameMissing: text("riskType_nameMissing", "Please enter risk type."),
});

/**
 * SingleNameList calls this with the name of the entry at hand and picks one of the four, so all
 * of them are worded for the same name.
 */
const questions = (name: string) => ({
  insert: text("riskType_insert", "Do you want to insert new risk type {name} ?", { name }),
  update: text("riskType_update", "Do you want to update risk type {name} ?", { name }),
  activate: text("riskType_activate", "Do you want to activate risk type {name} ?", { name }),
  deactivate: text("riskType_deactivate", "Do you want to deactivate risk type {name} ?", { name }),
});

function RiskTypes() {
  // These requests were given with both ids. New ones need neither: the service knows its caller.
  const { userId, clientId } = requestContext();
  const list = useService(root, "getRiskTypeList", { userId: -1, clientId, projectId: -1, active: "-1" });
  return (
    <SingleNameList
      ids={{ name: "riskTypeName", showInactive: "isActiveRisk" }}
      texts={texts()}
      questions={questions}
      query={list}
      rows={(answer) => answer.riskTypes}
      onSave={({ id, name, loaded }, ask) => {
        // The literal type of "Y" is kept by "as const"; otherwise it would widen to string.
        const riskType = { id, name, active: "Y" as const };
        // For a changed entry the whole row goes along as the form got it, under the same key as
        // the new values. For a new one loaded is undefined.
        const request = { userId, clientId, riskType, loaded: loaded && { riskType: loaded } };
        return save(root, "saveRiskType", request, { ask });
      }}
      onToggle={({ id, active }, ask) =>
        save(root, "statusUpdateRiskType", { userId, clientId, riskTypeId: id, active }, { ask })
      }
    />
  );
}

openInnerPage(<RiskTypes />, textUnlessEnglish("riskType_title", "Orvix - Type"));
