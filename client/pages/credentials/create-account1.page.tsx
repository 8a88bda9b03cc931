/*
 * Registers a new user through a form whose lists depend on each other: the region decides the
 * projects, and the chosen project yields the client id with which the department, user type,
 * report-to and login type lists are fetched. One Applicant record holds the field values, and the
 * helpers in the form read and change it by field name. Submitting runs the check, then a
 * confirmation, then the request; an account that was made empties the form.
 */
import { Button, Divider, MultiSelect, NativeSelect, TextInput } from "@mantine/core";
import { type ChangeEvent, useState } from "react";
import { text } from "../../common/labels";
import { refusalText } from "../../common/request/answer-texts";
import type { Choice } from "../../parts/form/multi-choice";
import { confirmRegistration, openEntryPage, send, sessionLanguage, showAlert, showNotice } from "./requests";
import {
  type Applicant,
  blankApplicant,
  noChoices,
  personRecord,
  validateCreateUserAccount,
} from "./self-registration";
import { asTyped, Step, StepButtons } from "./step";
import { useChoices } from "./use-choices";
import { openFirstStep } from "./visitor-page";

/**
 * The region is the only filter sent. Without an answer the result is undefined, not an empty
 * list.
 */
async function getAllProjectNames(continent: string) {
  const options = { inBackground: true, operation: "loadClientLabelById" };
  return (await send("restAdminWsUrl", "getAllProjectNames", { continent }, options))?.projects;
}

/**
 * Builds the loader for one endpoint and derives the operation name from it, so getGrade is sent
 * as loadGrade. Without an answer a loader gives undefined instead of [], and createUserAccount
 * relies on that difference: only a list known to be empty means that there are no departments.
 */
const clientList =
  (endpoint: "getClass" | "getGrade" | "getReportTo" | "getLoginType") => async (clientId: string) => {
    const request = { clientId, languageId: ` ${sessionLanguage()}` };
    const options = { inBackground: true, operation: endpoint.replace("get", "load") };
    const answer = await send("restConfigurationWsUrl", endpoint, request, options);
    return answer?.poiLists?.map(({ key, value }): Choice => ({ value: key, label: value }));
  };
/**
 * Made once here and not inside the component, so that each render hands useChoices the same
 * functions.
 */
const loadClass = clientList("getClass");
const loadGrade = clientList("getGrade");
const loadReportTo = clientList("getReportTo");
const loadLoginType = clientList("getLoginType");

/** True when the account was made. */
async function saveRecord(clientId: string, typed: Applicant) {
  const request = { clientId, projectId: typed.projectId, poi: personRecord(typed, sessionLanguage()) };
  const answer = await send("restConfigurationWsUrl", "registerUser", request, { operation: "onSavePOI" });
  if (!answer) return false;
  // Success needs both the code and a positive poiID: a 100 with a poiID of 0, or with none, goes
  // on to the refusal below.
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
  // Not awaited, so the caller gets its false at once. It then leaves the typed values alone, and
  // the person can correct them and send again.
  void showNotice(refusalText(answer, texts));
  return false;
}

function useSelfRegistration() {
  const [values, setValues] = useState(blankApplicant);
  // Merges into the latest state, not the one of this render, so two changes in a row both hold.
  const change = (changed: Partial<Applicant>) => setValues((before) => ({ ...before, ...changed }));
  // "0" is the value of the Select entry that chosen() puts on top of each list, so it means that
  // no region is picked and is passed on as undefined.
  const projects = useChoices(values.continent === "0" ? undefined : values.continent, getAllProjectNames);
  // The select holds strings, so the id is compared as text: a projectId of 12 matches "12". While
  // no project matches, clientId is undefined and the four lists below have no client to load for.
  const clientId = projects
    ?.find(({ projectId }) => String(projectId) === values.projectId)
    ?.clientId.toString();
  const lists = {
    projectId: projects?.map(({ projectId, projectName }) => ({
      value: String(projectId),
      label: projectName,
    })),
    classId: useChoices(clientId, loadClass),
    grade: useChoices(clientId, loadGrade),
    reportTo: useChoices(clientId, loadReportTo),
    loginTypeId: useChoices(clientId, loadLoginType),
  };

  async function createUserAccount() {
    // A company without departments has none to choose.
    const typed = { ...values, classId: lists.classId?.length === 0 ? "null" : values.classId };
    // The check and the request both take this copy, so the substituted classId does not reach the
    // form's state.
    const fault = validateCreateUserAccount(typed);
    if (fault) {
      if (fault.empties) change({ [fault.field]: "" });
      // The focus is set only once showAlert has resolved. The field is found by its data-field
      // attribute, which has to equal the name that the check reports as the fault's field.
      await showAlert(fault.message);
      return document.querySelector<HTMLElement>(`[data-field=${fault.field}]`)?.focus();
    }
    // The order counts: without a client nobody is asked, without a confirmation nothing is sent,
    // and the form is emptied only when the account was made.
    if (clientId && (await confirmRegistration()) && (await saveRecord(clientId, typed)))
      setValues(blankApplicant);
  }
  return { values, change, lists, createUserAccount };
}

/**
 * reportTo is a list and not a string, so it has no place in the helpers below; the MultiSelect
 * changes it with its own handler.
 */
type TextField = Exclude<keyof Applicant, "reportTo">;
/** What no longer holds when a choice above it changes. */
const dependents: Partial<Record<TextField, Partial<Applicant>>> = {
  continent: { projectId: "0", ...noChoices },
  projectId: noChoices,
};

function SelfRegistration() {
  const { values, change, lists, createUserAccount } = useSelfRegistration();
  const select = text("default_selectcombo", "Select");
  const field = (name: TextField, label: string) => ({
    label,
    value: values[name],
    // The new value is spread after the dependents, so it wins. Picking another region stores that
    // region and sets projectId back to "0" along with the choices under it; otherwise a project
    // of the former region would stay in the record.
    onChange: (event: ChangeEvent<HTMLInputElement | HTMLSelectElement>) =>
      change({ ...dependents[name], [name]: event.currentTarget.value }),
    "data-field": name,
    size: "md",
  });
  // The length limit is 100 unless a field brings its own, such as 500 for the address, 200 for
  // the email and 40 for the phone.
  const typed = (name: TextField, label: string, maxLength = 100) => ({
    ...field(name, label),
    placeholder: label,
    maxLength,
  });
  // A list that has not loaded yet falls back to [], so the select shows its "0" entry alone.
  const chosen = (name: TextField, label: string, choices: Choice[] = []) => ({
    ...field(name, label),
    data: [{ value: "0", label: select }, ...choices],
    withAsterisk: true,
  });
  const regions = [
    { value: "Europe", label: text("default_eu", "Europe") },
    { value: "America", label: text("default_us", "America") },
  ];
  const genders = [
    { value: "M", label: text("default_boy", "Male") },
    { value: "F", label: text("default_girl", "Female") },
  ];
  return (
    <Step
      title={text("registerAccount", "Register")}
      titleId="lblSelfRegisteration"
      onBack={openEntryPage}
      onSubmit={createUserAccount}
    >
      <NativeSelect
        id="selSchoolContinent"
        {...chosen("continent", text("default_ClientRegionName", "Region"), regions)}
      />
      <NativeSelect
        id="selSchoolName"
        {...chosen("projectId", text("default_ClientRealName", "Company Name"), lists.projectId)}
      />
      <TextInput
        id="txtFirstName"
        withAsterisk
        {...typed("firstName", text("default_firstname", "First Name"))}
      />
      <TextInput id="txtMiddleName" {...typed("middleName", text("default_middelname", "Middle Name"))} />
      <TextInput
        id="txtLastName"
        withAsterisk
        {...typed("lastName", text("default_lastname", "Last Name"))}
      />
      <NativeSelect id="selGenderNewUSer" {...chosen("gender", text("default_gender", "Gender"), genders)} />
      <NativeSelect
        id="selGradeNewUSer"
        {...chosen("grade", text("default_grade", "User Type"), lists.grade)}
      />
      <NativeSelect
        id="selClassforNewUSer"
        {...chosen("classId", text("default_class", "Department"), lists.classId)}
      />
      <NativeSelect
        id="selNewUserLogintype"
        {...chosen("loginTypeId", text("default_logintype", "Login Type"), lists.loginTypeId)}
      />
      <MultiSelect
        id="selReportTo1NewUSer"
        label={text("default_reportto1", "Report To")}
        placeholder={select}
        data={lists.reportTo}
        value={values.reportTo}
        onChange={(reportTo) => change({ reportTo })}
        data-field="reportTo"
        withAsterisk
        searchable
        limit={50}
        size="md"
      />
      <TextInput id="txtAddress" {...typed("address1", text("default_address", "Address"), 500)} />
      <TextInput
        id="txtCellPhoneNmuber"
        type="tel"
        withAsterisk
        {...typed("cellPhone", text("default_cellphone", "Cell Phone"), 40)}
      />
      <TextInput
        id="registertxtEmployeeCode"
        {...asTyped}
        {...typed("employeeCode", text("employeeCode", "Employee Code"))}
      />
      <Divider id="lblEmployeeCodeOrEmail" label={text("orLabel", "OR")} />
      <TextInput
        id="registertxtEmailId"
        type="email"
        withAsterisk
        {...asTyped}
        {...typed("email", text("default_email", "Email"), 200)}
      />
      <StepButtons>
        <Button id="lblCreateAccountBtn" type="submit" size="md">
          {text("default_btncloseconversation", "Save")}
        </Button>
      </StepButtons>
    </Step>
  );
}

openFirstStep(SelfRegistration);
