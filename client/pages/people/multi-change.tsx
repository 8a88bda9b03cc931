/*
 * Changes user type, class, status and superiors of several ticked people in one request. The form
 * starts from what these people have in common, and on saving its values are sent for all of them,
 * including those that the user left alone. Once the service has answered, the form closes first
 * and then the saved event is emitted.
 */
import { NativeSelect } from "@mantine/core";
import { useForm } from "@mantine/form";
import type { ListedPerson } from "../../../contract/people";
import { text } from "../../common/labels";
import { save, saved } from "../../common/request/save";
import type { Option } from "../../parts/form/options";
import { labelOf, withPlaceholder } from "../../parts/form/options";
import { RecordForm } from "../../parts/form/record-form";
import { Note } from "../../parts/note";
import { caption } from "./captions";
import { configuration, saveOptions, showError, showNotice, updateQuestion } from "./messages";
import { ReportToField } from "./person-fields";
import type { PickLists } from "./pick-lists";
import { tickedBody } from "./send-credentials";

interface Props {
  people: ListedPerson[];
  lists: PickLists;
  statuses: Option[];
  onClose(): void;
}

/** The value that all of them share, else the first entry. */
function common(values: string[], options: Option[]): string {
  // Blanks are ignored, so ["3", "3", ""] counts as agreement on "3", while ["3", "4"] does not. A
  // shared value that the options lack is not used either, as the select could not show it.
  // Without any options the result is "".
  const [only = "", ...others] = new Set(values.filter(Boolean));
  return others.length === 0 && labelOf(options, only) !== undefined ? only : (options[0]?.value ?? "");
}

function sharedValues(people: ListedPerson[], lists: PickLists, departments: Option[], statuses: Option[]) {
  const valuesOf = (field: "grade" | "classId" | "active") => people.map((person) => person[field]);
  // The union of everybody's superiors, not the intersection: people reporting to "4,7" and "7,9"
  // start with 4, 7 and 9. The set removes duplicates, and ids without an entry among the offered
  // superiors are filtered out below.
  const superiors = new Set(people.flatMap(({ reportToId }) => reportToId.split(",")));
  return {
    gradeId: common(valuesOf("grade"), lists.grades),
    classId: common(valuesOf("classId"), departments),
    status: common(valuesOf("active"), statuses) as "Y" | "N",
    reportTo: [...superiors].filter((id) => labelOf(lists.superiors, id)),
  };
}
type Values = ReturnType<typeof sharedValues>;

function updatePOI(people: ListedPerson[], { reportTo, ...values }: Values, onClose: () => void) {
  // tickedBody is given the ids with a comma after each one, the last included: 12 and 15 become
  // "12,15,".
  const { clientId, poi } = tickedBody(people.map(({ poiId }) => `${poiId},`).join(""));
  // The form's values come after the ticked body and replace keys of the same name. The superiors
  // are taken out of them beforehand, because they travel as one joined string under another key.
  const change = { ...poi, ...values, loginTypeId: "", reportTo1: reportTo.join(), reportTo2: "-1" };
  const texts = {
    100: text("default_bulkuserupdate", "Record Saved Successfully"),
    // Shows the message that came with the answer instead of a fixed text.
    203: ({ responseMessage }: { responseMessage: string }) => responseMessage,
    refused: "Record is not  saved successfully",
  };
  return save(
    configuration,
    "getMultuUserChange",
    { clientId, poi: change },
    {
      ...saveOptions("updatePOI", texts),
      ask: updateQuestion(),
      reload: false,
      // After a refusal too, the list shows what is stored.
      onSettled(answer) {
        // Without an answer the form stays open and keeps what was chosen, so the user can try
        // again.
        if (!answer) return;
        onClose();
        saved.emit();
      },
    },
  );
}

export function MultiChange({ people, lists, statuses, onClose }: Props) {
  // The validator below refuses "0", the value given to the placeholder here, so a class has to be
  // chosen before anything is sent.
  const departments = withPlaceholder(caption("select"), lists.classes, "0");
  const form = useForm({
    initialValues: sharedValues(people, lists, departments, statuses),
    validate: {
      // At least one superior is required, even if none of the people had one.
      reportTo: (ids) => (ids.length > 0 ? null : text("select_report_to", "Please select Report To")),
      classId: (id) => (id === "0" ? text("voxtrel_classvalidationmsg", "Please select department") : null),
    },
  });
  const showFault = (message: string) =>
    form.getValues().reportTo.length > 0 ? showNotice(message, "alert", 1000) : showError(message);
  return (
    <RecordForm form={form} onSave={(values) => updatePOI(people, values, onClose)} faultInDialog={showFault}>
      <Note>{people.map(({ firstName, lastName }) => `${firstName} ${lastName}`).join(", ")}</Note>
      <NativeSelect label={caption("grade")} data={lists.grades} {...form.getInputProps("gradeId")} />
      <NativeSelect
        label={caption("classId")}
        withAsterisk
        data={departments}
        {...form.getInputProps("classId")}
      />
      <NativeSelect label={caption("active")} data={statuses} {...form.getInputProps("status")} />
      <ReportToField data={lists.superiors} {...form.getInputProps("reportTo")} />
    </RecordForm>
  );
}
