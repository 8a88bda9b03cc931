import { useKept } from "../../../common/kept";
import { text } from "../../../common/labels";
import { refusalText } from "../../../common/request/answer-texts";
import { keyedOptions, projectOptions } from "../../../parts/form/options";
import {
  confirmRegistration,
  loadList,
  send,
  sessionLanguage,
  showAlert,
  showNotice,
} from "../steps/requests";
import { type Applicant, blankApplicant, personRecord, validateCreateUserAccount } from "./self-registration";
import { useChoices } from "./use-choices";

async function getAllProjectNames(continent: string) {
  const options = { operation: "loadClientLabelById" };
  return (await loadList("restAdminWsUrl", "getAllProjectNames", { continent }, options))?.projects;
}

const clientList =
  (endpoint: "getClass" | "getGrade" | "getReportTo" | "getLoginType") => async (clientId: string) => {
    const request = { clientId, languageId: ` ${sessionLanguage()}` };
    const options = { operation: endpoint.replace("get", "load") };
    const answer = await loadList("restConfigurationWsUrl", endpoint, request, options);
    return answer?.poiLists && keyedOptions(answer.poiLists);
  };
const loadClass = clientList("getClass");
const loadGrade = clientList("getGrade");
const loadReportTo = clientList("getReportTo");
const loadLoginType = clientList("getLoginType");

/** True when the account was made. */
async function saveRecord(clientId: string, typed: Applicant) {
  const request = { clientId, projectId: typed.projectId, poi: personRecord(typed, sessionLanguage()) };
  const answer = await send("restConfigurationWsUrl", "registerUser", request, { operation: "onSavePOI" });
  if (!answer) return false;
  if (Number(answer.responseCode) === 100 && Number(answer.poiID) > 0) {
    void showNotice(
      text("registerSuccessful", "Success! Please check your email to access your login credentials."),
      "done",
    );
    return true;
  }
  const texts = {
    203: text("userlist_classgradeselectvalidatoin", "Please select grade and department."),
    200: text("editaccount_validationemailid", "Email Id already exists."),
    refused: text("notRegisteredSuccessfully", "You have not registered successfully"),
  };
  void showNotice(refusalText(answer, texts));
  return false;
}

export function useSelfRegistration() {
  const [values, setValues] = useKept("typed", blankApplicant);
  const change = (changed: Partial<Applicant>) => setValues((before) => ({ ...before, ...changed }));
  const projects = useChoices(values.continent === "0" ? undefined : values.continent, getAllProjectNames);
  const clientId = projects
    ?.find(({ projectId }) => String(projectId) === values.projectId)
    ?.clientId.toString();
  const lists = {
    projectId: projectOptions(projects),
    classId: useChoices(clientId, loadClass),
    grade: useChoices(clientId, loadGrade),
    reportTo: useChoices(clientId, loadReportTo),
    loginTypeId: useChoices(clientId, loadLoginType),
  };

  async function createUserAccount() {
    // A company without departments has none to choose.
    const typed = { ...values, classId: lists.classId?.length === 0 ? "null" : values.classId };
    const fault = validateCreateUserAccount(typed);
    if (fault) {
      if (fault.empties) change({ [fault.field]: "" });
      await showAlert(fault.message);
      return document.querySelector<HTMLElement>(`[data-field=${fault.field}]`)?.focus();
    }
    if (clientId && (await confirmRegistration()) && (await saveRecord(clientId, typed)))
      setValues(blankApplicant);
  }
  return { values, change, lists, createUserAccount };
}
