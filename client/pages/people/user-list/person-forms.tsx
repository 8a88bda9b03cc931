/*
 * Holds the forms for adding a person and for changing one, which share their fields, their check
 * by `faultsOf` and the rules that tie login type and administrator flag to the user type. Each
 * passes its values to a save request and closes only when that succeeds, so after a failure the
 * form is still open.
 */
import { type UseFormReturnType, useForm } from "@mantine/form";
import { IconFileImport } from "@tabler/icons-react";
import type { PersonRecord } from "../../../../contract/people";
import { showError } from "../../../common/screen/dialogs";
import { isAdminUser } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import { labelOf } from "../../../parts/form/options";
import { RecordForm } from "../../../parts/form/record-form";
import { PlainButton } from "../../../parts/plain-button";
import { managerType } from "../captions";
import { PersonFields } from "../person-fields";
import { saveEditRecord, saveRecord } from "../person-requests";
import { blankPerson, faultsOf, type PersonValues, valuesOf } from "../person-rules";
import { listsFor, onlySuperior, type PickLists } from "../pick-lists";

interface AddProps {
  /** The company that the person comes to. */
  projectId: string;
  lists: PickLists;
  onImport(): void;
  onClose(): void;
}

/**
 * The login type follows the user type, and another than a manager's takes the administrator's flag away. Tells whether the
 * chosen one allows it.
 */
function useUserType(form: UseFormReturnType<PersonValues>, lists: PickLists) {
  const mayBeAdmin = (grade: string) => ["0", managerType].includes(grade);
  // Runs when the user type changes, not when the form is first filled, so a loaded login type
  // that differs from the user type is left alone at the start.
  form.watch("grade", ({ value }) => {
    // The login type follows only if one with the same value is offered; otherwise the earlier
    // choice stays.
    if (labelOf(lists.loginTypes, value)) form.setFieldValue("loginTypeId", value);
    // The flag is cleared, not just locked, so that it is not saved with a type that excludes it.
    // Going back to a manager restores it only if the form started with it: a loaded administrator
    // switched to another type and back is one again, while a flag ticked by hand is lost.
    if (!mayBeAdmin(value)) form.setFieldValue("isAdmin", false);
    else if (form.getInitialValues().isAdmin) form.setFieldValue("isAdmin", true);
  });
  return mayBeAdmin(form.values.grade);
}

export function AddForm({ projectId, lists, onImport, onClose }: AddProps) {
  // The first login type on offer is chosen beforehand, or an empty string if there is none.
  const form = useForm<PersonValues>({
    initialValues: {
      ...blankPerson,
      loginTypeId: lists.loginTypes[0]?.value ?? "",
      reportTo: onlySuperior(lists),
    },
    validate: (values) => faultsOf(values),
  });
  const mayBeAdmin = useUserType(form, lists);
  // The faults are worked out anew from the current values, so that one dialog shows all of them,
  // each on its own line.
  const showFaults = () => showError(Object.values(faultsOf(form.getValues())).join("\n"));
  return (
    <>
      <PlainButton
        mb={8}
        leftSection={<IconFileImport size={18} />}
        data-button-name="userSetUpPageBulkUserImport"
        onClick={onImport}
      >
        {text("default_bulkuserimportlink", "Bulk User Import")}
      </PlainButton>
      <RecordForm
        form={form}
        onSave={async (values) => (await saveRecord(values, projectId)) && onClose()}
        onCancel={onClose}
        faultInDialog={showFaults}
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
  // The user type rule and the fields both get the lists made for this record, not those passed
  // in, so they agree on what is offered.
  const lists = listsFor(offered, record);
  const form = useForm<PersonValues>({
    initialValues: loaded,
    // The loaded values go along so that the check can compare with them; a new person has none.
    // The form takes `initialValues` only on its first render, so another record needs a newly
    // mounted form.
    validate: (values) => faultsOf(values, loaded),
  });
  const mayBeAdmin = useUserType(form, lists);
  return (
    <RecordForm form={form} onSave={async (values) => (await saveEditRecord(values, record)) && onClose()}>
      <PersonFields
        form={form}
        lists={lists}
        isStakeholder={record.isStakeholder}
        isEmailLocked={record.passwordChangedStatus === "N"}
        canSetAdmin={isAdminUser() && mayBeAdmin}
      />
    </RecordForm>
  );
}
