/*
 * Wraps the shared person fields in two forms, one to add a person and one to edit a loaded
 * record. Both validate through firstFault and tie the administrator's flag to the chosen user
 * type. Saving is left to the request functions, and a form closes only when their result is
 * truthy.
 */
import { Button, Input } from "@mantine/core";
import { type UseFormReturnType, useForm } from "@mantine/form";
import { IconFileImport } from "@tabler/icons-react";
import type { PersonRecord } from "../../../contract/people";
import { text } from "../../common/labels";
import { isAdminUser } from "../../common/user";
import { labelOf } from "../../parts/form/options";
import { RecordForm } from "../../parts/form/record-form";
import { showError } from "./messages";
import { PersonFields } from "./person-fields";
import { saveEditRecord, saveRecord } from "./person-requests";
import { blankPerson, firstFault, type PersonValues, valuesOf } from "./person-rules";
import { listsFor, type PickLists } from "./pick-lists";

interface AddProps {
  lists: PickLists;
  onImport(): void;
  onClose(): void;
}

/** Another user type takes the administrator's flag away. Tells whether the chosen one allows it. */
function useAdminFlag(form: UseFormReturnType<PersonValues>, lists: PickLists) {
  // "0" is the placeholder, so the flag stays available until a type is chosen. Otherwise the
  // label decides, not the id: the entry must read exactly “Manager”.
  const mayBeAdmin = (grade: string) => grade === "0" || labelOf(lists.grades, grade) === "Manager";
  // Runs on each change of the type. An administrator who is switched from manager to another type
  // loses the flag, and gets it back on returning to manager because the initial values still have
  // it.
  form.watch("grade", ({ value }) => {
    if (!mayBeAdmin(value)) form.setFieldValue("isAdmin", false);
    else if (form.getInitialValues().isAdmin) form.setFieldValue("isAdmin", true);
  });
  // Taken from the rendered values, so the checkbox opens or closes along with the select.
  return mayBeAdmin(form.values.grade);
}

export function AddForm({ lists, onImport, onClose }: AddProps) {
  // Preselects the first login type, or "" if there are none.
  const form = useForm<PersonValues>({
    initialValues: { ...blankPerson, loginTypeId: lists.loginTypes[0]?.value ?? "" },
    validate: (values) => firstFault(values, lists),
  });
  const mayBeAdmin = useAdminFlag(form, lists);
  // After the message, a faulty name is emptied and the message put at its field. Faults in other
  // fields are left as typed.
  const showFault = async (message: string) => {
    // Validates again, because only the message is passed in and not the field it belongs to.
    const [field] = Object.keys(firstFault(form.getValues(), lists));
    await showError(message);
    if (field !== "firstName" && field !== "lastName") return;
    form.setFieldValue(field, "");
    // A new value clears the message.
    form.setFieldError(field, message);
  };
  return (
    <>
      <Button
        variant="subtle"
        px={8}
        mb={8}
        leftSection={<IconFileImport size={18} />}
        data-button-name="userSetUpPageBulkUserImport"
        onClick={onImport}
      >
        {text("default_bulkuserimportlink", "Bulk User Import")}
      </Button>
      <RecordForm
        form={form}
        onSave={async (values) => (await saveRecord(values)) && onClose()}
        onCancel={onClose}
        faultInDialog={showFault}
        saveEvent="userSetUpPageSaveUser"
        cancelEvent="userSetUpPageCancel"
      >
        <PersonFields form={form} lists={lists} isNew canSetAdmin={isAdminUser() && mayBeAdmin} />
      </RecordForm>
    </>
  );
}

export function EditForm({
  record,
  lists: offered,
  onClose,
}: {
  record: PersonRecord;
  lists: PickLists;
  onClose(): void;
}) {
  const loaded = valuesOf(record);
  // The fields and the validation must use these same lists, or an entry that is offered could be
  // refused.
  const lists = listsFor(offered, record);
  const form = useForm<PersonValues>({
    initialValues: loaded,
    // Also receives the loaded values, which adding a person has no counterpart for.
    validate: (values) => firstFault(values, lists, loaded),
  });
  const mayBeAdmin = useAdminFlag(form, lists);
  return (
    <>
      <RecordForm
        form={form}
        onSave={async (values) => {
          if (await saveEditRecord(values, record, labelOf(lists.grades, values.grade))) onClose();
        }}
      >
        <PersonFields
          form={form}
          lists={lists}
          isEmailLocked={record.passwordChangedStatus === "N"}
          canSetAdmin={isAdminUser() && mayBeAdmin}
        />
      </RecordForm>
      {/* The faults of the fields that are not shown. */}
      <Input.Error role="alert" ta="right">
        {form.errors.dob ?? form.errors.age}
      </Input.Error>
    </>
  );
}
