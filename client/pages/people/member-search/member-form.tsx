/*
 * Edits one member found by a search and saves the change under the client, user and project of
 * that search. The record becomes form values through valuesOfMember, and editedPerson turns
 * values back into the body of the request. That pair runs twice on a save, once for the edited
 * values and once for the untouched record, so the request carries the new and the loaded state in
 * the same shape. The login name is only checked by a button and is not part of what is saved. The
 * form closes itself only after a save that returned something truthy.
 */
import { Button, NativeSelect, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { useEffect } from "react";
import { plainAddress } from "../../../../contract/contact-rules";
import { unshownFields } from "../../../../contract/member-rules";
import type { PersonRecord } from "../../../../contract/people";
import { loadNow } from "../../../common/request/load-now";
import { save } from "../../../common/request/save";
import { showError } from "../../../common/screen/dialogs";
import { requestContext } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import type { Option } from "../../../parts/form/options";
import { labelOf, withPlaceholder } from "../../../parts/form/options";
import { focusField, RecordForm } from "../../../parts/form/record-form";
import { Panel } from "../../../parts/list-page";
import { QueryError } from "../../../parts/not-loaded";
import { genderOptions, statusOptions } from "../captions";
import { administration, configuration, saveOptions } from "../messages";
import classes from "../people.module.css";
import { lockedAddress, ReportToField, userTypeNote, withNote } from "../person-fields";
import { valuesOf } from "../person-rules";
import { listsFor, type PickLists } from "../pick-lists";
import { confirmChange } from "../same-person";

/** A record, and the client, project and account under which it was found. */
export interface Member {
  record: PersonRecord;
  /**
   * Spread into the save request, so the change goes out under the ids of the search and not under
   * those of the signed-in user. The project also fills the closed “School” field.
   */
  scope: { clientId: string; userId: string; projectId: string };
}

/**
 * Gives both the initial values of the form and, at saving, the loaded state. A field added here
 * reaches the service only if editedPerson names it too: signInName, for one, stays in the form.
 */
const valuesOfMember = (record: PersonRecord) => ({
  ...valuesOf(record),
  middleName: record.middleName,
  signInName: record.signInName,
});
type Values = ReturnType<typeof valuesOfMember>;

/**
 * Keys that editedPerson sends as empty strings because this form has no field for them. The code
 * of the employee is filtered out, so it is not sent as a blank.
 */
const blankFields = [
  ...unshownFields.filter((field) => field !== "employeeCode"),
  ...[
    "userName",
    "address1",
    "customerGroup",
    "imageUpload",
    "poiImage",
    "socialMediaType",
    "parentConcent",
    "accountNumber",
  ],
];

/**
 * The blanks are spread first, so that a field named further down wins over a blank of the same
 * key. Phone and address are normalised here and not in the form, which means the loaded state
 * gets the same treatment and a stray space does not look like an edit. emailChange carries the
 * address of the record, whatever was typed. Superiors ["12", "15"] become "12,15", and none
 * become "".
 */
const editedPerson = (
  record: PersonRecord,
  { active, firstName, middleName, lastName, classId, loginTypeId, gender, grade, ...values }: Values,
) => ({
  ...Object.fromEntries(blankFields.map((field) => [field, ""])),
  poiId: String(record.poiId),
  language: requestContext().languageId,
  emailChange: record.email,
  active,
  firstName,
  middleName,
  lastName,
  classId,
  loginTypeId,
  gender,
  grade,
  cellPhone: values.cellPhone.trim(),
  email: plainAddress(values.email),
  reportToStr: values.reportTo.join(),
});

/**
 * Resolves to undefined when the question is declined, which the form takes as a sign to stay open
 * with its edits.
 */
async function saveEditRecord({ record, scope }: Member, values: Values) {
  const confirmed = await confirmChange(record, values, "Do you want to update  user ?");
  if (!confirmed) return undefined;
  // What the confirmation returns is spread last and so overrides the values of the form. It is
  // added to poi alone, never to loaded.
  const poi = { ...editedPerson(record, values), ...confirmed };
  const loaded = { poi: editedPerson(record, valuesOfMember(record)) };
  return save(
    configuration,
    "savePoi",
    { ...scope, poi, loaded },
    saveOptions("saveEditRecord", {
      100: "Information Updated Successfully",
      200: "Email Id already exists",
    }),
  );
}

/**
 * Compares with the member's own login name first, ignoring case: “ANN” typed for “ann” is
 * answered here without a request. Any other name goes to the service.
 */
function validateUser(loginName: string, { signInName }: PersonRecord) {
  const used = "User is Already Used";
  // The service tells nobody whose an address is.
  if (plainAddress(loginName).toLowerCase() === signInName.toLowerCase()) return showError(used);
  // Texts by response code. The minus sign makes the computed key necessary, as -1 is not a valid
  // plain property name.
  const texts = { 0: "User Name is Available", [-1]: used };
  return loadNow(
    administration,
    "validateLoginName",
    { loginName },
    {
      ...saveOptions("getUser Not Exist", texts),
      // Only code 0 means that the name is free, so this replaces whatever loadNow would otherwise
      // take for a success.
      isSuccess: ({ responseCode }) => responseCode === 0,
    },
  );
}

/**
 * Builds a validator for Mantine, where null means valid and a string is the message to show.
 */
const notNull = (name: string) => (value: string) => (value ? null : `${name} Not Null`);

interface Props {
  member: Member;
  lists: PickLists;
  projects: Option[];
  onClose(): void;
}

export function MemberForm({ member, lists: offered, projects, onClose }: Props) {
  const lists = listsFor(offered, member.record);
  // Mantine reads the initial values on the first render only. If this component stayed mounted
  // while member changed, it would go on showing the previous person.
  const form = useForm({
    initialValues: valuesOfMember(member.record),
    validate: {
      firstName: notNull("First Name"),
      lastName: notNull("Last Name"),
      email: notNull("Email Id"),
    },
  });
  // The login type follows the grade only where the login types have an entry with the same id.
  // With grade “3” and a login type “3”, both become “3”; without such an entry the login type
  // stays as it was. A change of the login type does not touch the grade.
  form.watch("grade", ({ value }) => {
    if (labelOf(lists.loginTypes, value)) form.setFieldValue("loginTypeId", value);
  });
  // Runs once after mounting. The name must match the id of the first name's input below.
  useEffect(() => focusField("memberFirstName"), []);
  const field = (label: string, name: keyof Values) => ({ label, ...form.getInputProps(name) });
  return (
    <Panel title={member.record.userName}>
      <QueryError of={lists.failed} />
      <RecordForm
        form={form}
        columns
        saveLabel="Update"
        cancelLabel="Cancel"
        faultInDialog={showError}
        onSave={async (values) => {
          // A declined question gives undefined, so the form stays open and nothing typed is lost.
          if (await saveEditRecord(member, values)) onClose();
        }}
        onCancel={onClose}
      >
        <NativeSelect
          label="School"
          data={projects}
          defaultValue={member.scope.projectId}
          disabled
          {...withNote(
            text(
              "people_moveByUserSetup",
              "To move this person to another company, import a row that names it under “Company Name”, with “Bulk User Import” under “{menu}”, “{button}”.",
              { menu: text("menu_user_setup", "User Setup"), button: text("people_addUser", "Add User") },
            ),
          )}
        />
        <TextInput id="memberFirstName" required {...field("First Name", "firstName")} />
        <TextInput {...field("Middel Name", "middleName")} />
        <TextInput required {...field("Last Name", "lastName")} />
        <TextInput
          required
          inputMode="email"
          {...field("Email", "email")}
          {...(member.record.passwordChangedStatus === "N" && lockedAddress())}
        />
        <div className={classes.withButton}>
          <TextInput
            required
            placeholder="Login Name"
            {...withNote("Only checked here: a login name never changes.")}
            {...field("Login Name", "signInName")}
          />
          <Button variant="light" onClick={() => validateUser(form.values.signInName, member.record)}>
            Valid
          </Button>
        </div>
        <TextInput inputMode="tel" {...field("Cell Phone", "cellPhone")} />
        <NativeSelect
          data={form.values.gender ? genderOptions() : withPlaceholder("", genderOptions(), "")}
          {...field("Gender", "gender")}
        />
        <NativeSelect
          required
          data={withPlaceholder("Select", lists.grades, "0")}
          {...userTypeNote(member.record.isStakeholder)}
          {...field("Grade", "grade")}
        />
        <NativeSelect
          required
          data={withPlaceholder("--Please select--", lists.classes, "0")}
          {...field("Class", "classId")}
        />
        <ReportToField disabled data={lists.superiors} {...field("Report To", "reportTo")} />
        <NativeSelect data={lists.loginTypes} {...field("Login Type", "loginTypeId")} />
        <NativeSelect disabled data={statusOptions()} {...field("Stutus", "active")} />
      </RecordForm>
    </Panel>
  );
}
