/*
 * Opens a page on which resolution options are listed, added, changed and switched on or off, each
 * with one action from a catalogue. SingleNameList holds the grid and the form; the code here
 * gives it the wording, two queries and two requests. It also translates between the service's
 * field names and the generic id, name, active and actionId: the rows callback flattens the nested
 * action of an answer, and sentOption nests it again for a save.
 */
import { save } from "../../common/request/save";
import { useService } from "../../common/request/use-service";
import { requestContext } from "../../common/signed-in/user";
import { text, textUnlessEnglish } from "../../common/texts/labels";
import { openInnerPage } from "../../frame/inner-page";
import { SingleNameList, type Values } from "./single-name-list";

const root = "restConfigurationWsUrl";

const texts = () => ({
  title: text("resolution_list", "Resolution Option Type List"),
  crumb: text("resolution_title", "Resolution Option Type"),
  showInactive: text("resolution_showInactive", "Show Inactive Resolution Option Type"),
  add: text("resolution_add", "Add New Resolution Option Type"),
  form: text("resolution_details", "Resolution Option Type Details"),
  name: text("resolution_name", "Option Name"),
  nameMissing: text("resolution_nameMissing", "Please enter resolution option type."),
});

const questions = (name: string) => ({
  insert: text("resolution_insert", "Do you want to insert new resolution option {name} ?", { name }),
  update: text("resolution_update", "Do you want to update resolution option {name} ?", { name }),
  activate: text("resolution_activate", "Do you want to activate resolution option {name} ?", { name }),
  deactivate: text("resolution_deactivate", "Do you want to deactivate resolution option {name} ?", { name }),
});

/**
 * Id 7, name "Refund", actionId 3 and active "Y" become resolutionId 7, resolutionName "Refund",
 * active "Y" and resolutionAction { actionId: 3 }. A missing actionId goes out as 0.
 */
const sentOption = ({ id, name, actionId = 0, active }: Values & { active: "Y" | "N" }) => ({
  resolutionId: id,
  resolutionName: name,
  active,
  resolutionAction: { actionId },
});

function ResolutionOptions() {
  const { userId, clientId } = requestContext();
  const all = { userId: -1, clientId, projectId: -1 };
  const catalogue = useService(root, "getResolutionActionDataList", all);
  // The request does not depend on the checkbox for inactive entries: SingleNameList hides those
  // rows itself.
  const list = useService(root, "getResolutionOptionList", { ...all, active: "-1" });
  return (
    <SingleNameList
      ids={{ name: "resolutionOptName", showInactive: "isActiveResolutionOption" }}
      texts={texts()}
      questions={questions}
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
      onSave={({ loaded, ...values }, ask) => {
        const resolutionOption = sentOption({ ...values, active: "Y" });
        // The earlier values go out in the same shape as the new ones. A new entry has no loaded
        // row, so nothing is sent for it here.
        const before = loaded && { resolutionOption: sentOption(loaded) };
        const request = { userId, clientId, resolutionOption, loaded: before };
        return save(root, "saveResolutionOption", request, { ask });
      }}
      onToggle={({ id, active }, ask) =>
        save(
          root,
          "statusUpdateResolutionOption",
          { userId, clientId, resolutionOptionId: id, active },
          { ask },
        )
      }
    />
  );
}

openInnerPage(<ResolutionOptions />, textUnlessEnglish("resolution_title", "Orvix - Resolution Option Type"));
