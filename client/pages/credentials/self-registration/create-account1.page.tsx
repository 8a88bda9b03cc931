/*
 * Draws the self-registration form from one table of fields, whose order is the order on the page.
 * A row becomes a multi-select, a drop-down or a text box, depending on its name and on the lists
 * that `useSelfRegistration` returns. That hook holds the values, and is called back when a
 * drop-down changes and when the form is submitted.
 */
import { Divider, NativeSelect, TextInput } from "@mantine/core";
import { Fragment } from "react";
import { type LabelKey, text } from "../../../common/texts/labels";
import { MultiSelect } from "../../../parts/form/multi-select";
import { withPlaceholder } from "../../../parts/form/options";
import { QueryError } from "../../../parts/not-loaded";
import { openEntryPage } from "../steps/requests";
import { asTyped, Step, StepButtons } from "../steps/step";
import { openFirstStep } from "../steps/visitor-page";
import { type Applicant, isRequired } from "./self-registration";
import { useSelfRegistration } from "./self-registration-form";

/** By field: the ids of the input and of its caption, the caption, and what browsers may fill in. */
const fields: [keyof Applicant, id: string, captionId: string, LabelKey, english: string, fill?: string][] = [
  ["continent", "selSchoolContinent", "labelRegionName", "default_ClientRegionName", "Region"],
  ["projectId", "selSchoolName", "labelSchoolName", "default_ClientRealName", "Company Name"],
  ["firstName", "txtFirstName", "lblFirstName", "default_firstname", "First Name", "given-name"],
  ["middleName", "txtMiddleName", "lblMiddleName", "default_middelname", "Middle Name", "additional-name"],
  ["lastName", "txtLastName", "lblLastName", "default_lastname", "Last Name", "family-name"],
  ["gender", "selGenderNewUSer", "lblGender", "default_gender", "Gender"],
  ["grade", "selGradeNewUSer", "lblGrade", "default_grade", "User Type"],
  ["classId", "selClassforNewUSer", "lblClass", "default_class", "Department"],
  ["loginTypeId", "selNewUserLogintype", "lblLoginType", "default_logintype", "Login Type"],
  ["reportTo", "selReportTo1NewUSer", "lblReportTo", "default_reportto1", "Report To"],
  ["address1", "txtAddress", "lblAddress", "default_address", "Address", "street-address"],
  ["cellPhone", "txtCellPhoneNmuber", "lblCellPhone", "default_cellphone", "Cell Phone", "tel"],
  ["employeeCode", "registertxtEmployeeCode", "lblEmployeeCode", "employeeCode", "Employee Code", "off"],
  ["email", "registertxtEmailId", "lblEmail", "default_email", "Email", "email"],
];

/**
 * The whole result of the hook is spread into each `Field`, so a field can use whatever the hook
 * returns.
 */
type Form = ReturnType<typeof useSelfRegistration>;

function Field({
  of: [name, id, captionId, key, english, autoComplete],
  form,
  lists,
  choose,
}: Form & { of: (typeof fields)[number] }) {
  const label = text(key, english);
  const select = text("default_selectcombo", "Select");
  // Shared by all three kinds of input. The form's props come last, so they win over a property of
  // the same name above.
  const common = {
    id,
    label,
    labelProps: { id: captionId },
    required: isRequired(name),
    size: "md",
    ...form.getInputProps(name),
  };
  // Its value is a list of ids and its entries are not in `lists.choices`, so without this case it
  // would end up as a text box.
  if (name === "reportTo")
    return <MultiSelect {...common} placeholder={select} data={lists.superiors} searchable limit={50} />;
  // The keys of `lists.choices` decide which fields are drop-downs. Their `onChange` stands after
  // `common` and so replaces the form's own: a new region or company has to pass through `choose`,
  // which also resets what depends on it. The placeholder's value "0" equals the blank value of
  // these fields, so an untouched list counts as missing.
  if (name in lists.choices)
    return (
      <NativeSelect
        {...common}
        data={withPlaceholder(select, lists.choices[name as keyof typeof lists.choices], "0")}
        onChange={(event) => choose(name, event.currentTarget.value)}
      />
    );
  // Names without an entry get 100: `email` may have 200 characters, `lastName` 100. The cast to
  // string allows looking up a name that the object lacks.
  const maxLength = { address1: 500, cellPhone: 40, email: 200 }[name as string] ?? 100;
  return (
    <TextInput
      {...common}
      {...(["employeeCode", "email"].includes(name) && asTyped)}
      type={name === "cellPhone" ? "tel" : undefined}
      inputMode={name === "email" ? "email" : undefined}
      placeholder={label}
      autoComplete={autoComplete}
      maxLength={maxLength}
    />
  );
}

/**
 * Walks the table once and puts the divider in before `email`, so moving that row moves the
 * divider with it.
 */
function SelfRegistration() {
  const registration = useSelfRegistration();
  return (
    <Step
      title={text("registerAccount", "Register")}
      titleId="lblSelfRegisteration"
      onBack={openEntryPage}
      onSubmit={registration.createUserAccount}
    >
      {fields.map((field) => (
        <Fragment key={field[0]}>
          {field[0] === "email" && <Divider id="lblEmployeeCodeOrEmail" label={text("orLabel", "OR")} />}
          <Field of={field} {...registration} />
        </Fragment>
      ))}
      <QueryError of={registration.lists.queries} />
      <StepButtons main={text("default_btncloseconversation", "Save")} id="lblCreateAccountBtn" />
    </Step>
  );
}

// Runs as soon as the module is loaded, so importing it for another purpose would open this step
// too.
openFirstStep(SelfRegistration);
