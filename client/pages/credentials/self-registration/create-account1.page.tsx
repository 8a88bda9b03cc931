import { Button, Divider, MultiSelect, NativeSelect, TextInput } from "@mantine/core";
import type { ChangeEvent } from "react";
import { text } from "../../../common/labels";
import type { Option } from "../../../parts/form/options";
import { openEntryPage } from "../steps/requests";
import { asTyped, Step, StepButtons } from "../steps/step";
import { ifKeptHere, openFirstStep } from "../steps/visitor-page";
import { type Applicant, noChoices } from "./self-registration";
import { useSelfRegistration } from "./self-registration-form";

type TextField = Exclude<keyof Applicant, "reportTo">;
/** What no longer holds when a choice above it changes. */
const dependents: Partial<Record<TextField, Partial<Applicant>>> = {
  continent: { projectId: "0", ...noChoices },
  projectId: noChoices,
};

const captionIds: Record<keyof Applicant, string> = {
  continent: "labelRegionName",
  projectId: "labelSchoolName",
  firstName: "lblFirstName",
  middleName: "lblMiddleName",
  lastName: "lblLastName",
  gender: "lblGender",
  grade: "lblGrade",
  classId: "lblClass",
  loginTypeId: "lblLoginType",
  reportTo: "lblReportTo",
  address1: "lblAddress",
  cellPhone: "lblCellPhone",
  employeeCode: "lblEmployeeCode",
  email: "lblEmail",
};

const autoComplete: Partial<Record<TextField, string>> = {
  firstName: "given-name",
  middleName: "additional-name",
  lastName: "family-name",
  address1: "street-address",
  cellPhone: "tel",
  employeeCode: "off",
  email: "email",
};

interface Props {
  form: ReturnType<typeof useSelfRegistration>;
}

/** The props of a text field and of a drop-down of the form. */
function bindings({ values, change }: Props["form"]) {
  const select = text("default_selectcombo", "Select");
  const field = (name: TextField, label: string) => ({
    label,
    labelProps: { id: captionIds[name] },
    value: values[name],
    onChange: (event: ChangeEvent<HTMLInputElement | HTMLSelectElement>) =>
      change({ ...dependents[name], [name]: event.currentTarget.value }),
    "data-field": name,
    size: "md",
  });
  const typed = (name: TextField, label: string, maxLength = 100) => ({
    ...field(name, label),
    placeholder: label,
    autoComplete: autoComplete[name],
    maxLength,
  });
  const chosen = (name: TextField, label: string, choices: Option[] = []) => ({
    ...field(name, label),
    data: [{ value: "0", label: select }, ...choices],
    required: true,
  });
  return { select, typed, chosen };
}

function CompanyFields({ form }: Props) {
  const { chosen } = bindings(form);
  const regions = [
    { value: "Europe", label: text("default_eu", "Europe") },
    { value: "America", label: text("default_us", "America") },
  ];
  return (
    <>
      <NativeSelect
        id="selSchoolContinent"
        {...chosen("continent", text("default_ClientRegionName", "Region"), regions)}
      />
      <NativeSelect
        id="selSchoolName"
        {...chosen("projectId", text("default_ClientRealName", "Company Name"), form.lists.projectId)}
      />
    </>
  );
}

function NameFields({ form }: Props) {
  const { typed, chosen } = bindings(form);
  const genders = [
    { value: "M", label: text("default_boy", "Male") },
    { value: "F", label: text("default_girl", "Female") },
  ];
  return (
    <>
      <TextInput
        id="txtFirstName"
        required
        {...typed("firstName", text("default_firstname", "First Name"))}
      />
      <TextInput id="txtMiddleName" {...typed("middleName", text("default_middelname", "Middle Name"))} />
      <TextInput id="txtLastName" required {...typed("lastName", text("default_lastname", "Last Name"))} />
      <NativeSelect id="selGenderNewUSer" {...chosen("gender", text("default_gender", "Gender"), genders)} />
    </>
  );
}

function PositionFields({ form }: Props) {
  const { values, change, lists } = form;
  const { select, chosen } = bindings(form);
  return (
    <>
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
        labelProps={{ id: captionIds.reportTo }}
        placeholder={select}
        data={lists.reportTo}
        value={values.reportTo}
        onChange={(reportTo) => change({ reportTo })}
        data-field="reportTo"
        required
        searchable
        limit={50}
        size="md"
      />
    </>
  );
}

function ContactFields({ form }: Props) {
  const { typed } = bindings(form);
  return (
    <>
      <TextInput id="txtAddress" {...typed("address1", text("default_address", "Address"), 500)} />
      <TextInput
        id="txtCellPhoneNmuber"
        type="tel"
        required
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
        required
        {...asTyped}
        {...typed("email", text("default_email", "Email"), 200)}
      />
    </>
  );
}

function SelfRegistration() {
  const form = useSelfRegistration();

  return (
    <Step
      title={text("registerAccount", "Register")}
      titleId="lblSelfRegisteration"
      onBack={openEntryPage}
      onSubmit={form.createUserAccount}
    >
      <CompanyFields form={form} />
      <NameFields form={form} />
      <PositionFields form={form} />
      <ContactFields form={form} />
      <StepButtons>
        <Button id="lblCreateAccountBtn" type="submit" size="md">
          {text("default_btncloseconversation", "Save")}
        </Button>
      </StepButtons>
    </Step>
  );
}

openFirstStep(ifKeptHere(SelfRegistration));
