/*
 * Holds the state of the self-registration form, loads the lists it offers and sends the finished
 * record. The lists build on each other: the region gives the companies, and the chosen company
 * gives the client id with which its departments, user types, superiors and login types are
 * requested. A submit runs the check first and the request second, and empties the form only after
 * a successful save.
 */
import { asOperation } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { text } from "../../../common/texts/labels";
import { keyedOptions, option, projectOptions } from "../../../parts/form/options";
import { usePageForm } from "../../../parts/form/page-form";
import { registrationQuestion, sessionLanguage, showAlert, showNotice } from "../steps/requests";
import {
  type Applicant,
  blankApplicant,
  noChoices,
  personRecord,
  validateCreateUserAccount,
} from "./self-registration";

function useClientList(
  endpoint: "getClass" | "getGrade" | "getReportTo" | "getLoginType",
  clientId?: number,
) {
  // Hooks must run on each render, so a missing company is expressed by an undefined request and
  // not by skipping the call.
  const request = clientId ? { clientId, languageId: ` ${sessionLanguage()}` } : undefined;
  // The texts go by another name than the endpoint: "getReportTo" becomes "loadReportTo".
  const texts = asOperation(endpoint.replace("get", "load"));
  const query = useService("restConfigurationWsUrl", endpoint, request, {
    ...texts,
    anonymous: true,
    empty: [200],
  });
  return { ...query, options: keyedOptions(query.data?.poiLists) };
}

/** What there is to choose from: it follows the region and the company. */
function useLists({ continent, projectId }: Applicant) {
  const request = continent === "0" ? undefined : { continent };
  const texts = asOperation("loadClientLabelById");
  const companies = useService("restAdminWsUrl", "getAllProjectNames", request, {
    ...texts,
    anonymous: true,
  });
  const projects = companies.data?.projects;
  // The form keeps the project's id as text, while the other lists are requested by client id.
  // Before the companies have arrived, or without a match, this is undefined.
  const clientId = projects?.find((project) => String(project.projectId) === projectId)?.clientId;
  const classes = useClientList("getClass", clientId);
  const grades = useClientList("getGrade", clientId);
  const superiors = useClientList("getReportTo", clientId);
  const loginTypes = useClientList("getLoginType", clientId);
  // `hasNoClasses` asks for `data` as well, because a list that is still loading is just as empty
  // as that of a company without departments.
  return {
    clientId,
    queries: [companies, classes, grades, superiors, loginTypes],
    hasNoClasses: classes.data !== undefined && classes.options.length === 0,
    superiors: superiors.options,
    choices: {
      continent: [
        option("Europe", text("default_eu", "Europe")),
        option("America", text("default_us", "America")),
      ],
      projectId: projectOptions(projects),
      gender: [option("M", text("default_boy", "Male")), option("F", text("default_girl", "Female"))],
      grade: grades.options,
      classId: classes.options,
      loginTypeId: loginTypes.options,
    },
  };
}

function saveRecord(clientId: number, typed: Applicant) {
  const request = { clientId, projectId: typed.projectId, poi: personRecord(typed, sessionLanguage()) };
  const texts = {
    100: text("registerSuccessful", "Success! Please check your email to access your login credentials."),
    203: text("userlist_classgradeselectvalidatoin", "Please select grade and department."),
    200: text("editaccount_validationemailid", "Email Id already exists."),
    refused: text("notRegisteredSuccessfully", "You have not registered successfully"),
  };
  return save("restConfigurationWsUrl", "registerUser", request, {
    ...asOperation("onSavePOI", texts),
    ask: registrationQuestion(),
    anonymous: true,
    reload: false,
    // Code 100 alone is shown as a success; another code, or no answer at all, is shown as an
    // alert.
    notify: (message, answer) => showNotice(message, answer?.responseCode === 100 ? "done" : "alert"),
  });
}

export function useSelfRegistration() {
  const form = usePageForm(blankApplicant);
  const lists = useLists(form.values);

  /** What belongs to another region or company no longer holds. */
  function choose(field: string, value: string) {
    // A new region resets the company and its lists, a new company only its lists. After a change
    // from "Europe" to "America", `projectId` and `grade` are "0" again and `reportTo` is empty.
    if (field === "continent") form.setValues({ projectId: "0", ...noChoices });
    if (field === "projectId") form.setValues(noChoices);
    form.setFieldValue(field as "continent", value);
  }
  async function createUserAccount() {
    // Japanese keyboards type digits of another width.
    const employeeCode = form.values.employeeCode.normalize("NFKC");
    // The text "null" takes the place of "0" where the company has no departments. Otherwise the
    // required department could never be chosen, and the check would refuse the form.
    const typed = { ...form.values, employeeCode, ...(lists.hasNoClasses && { classId: "null" }) };
    const fault = validateCreateUserAccount(typed);
    if (fault) {
      if (fault.empties) form.setFieldValue(fault.field, "");
      await showAlert(fault.message);
      // The focus moves only after the alert has been awaited, as an open dialog would keep it.
      // `data-path` carries the name of the field.
      return document.querySelector<HTMLElement>(`[data-path=${fault.field}]`)?.focus();
    }
    // After a failed save the typed values stay, so they can be corrected and sent again.
    if (lists.clientId && (await saveRecord(lists.clientId, typed))) form.empty();
  }
  return { form, lists, choose, createUserAccount };
}
