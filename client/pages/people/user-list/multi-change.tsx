/*
 * Changes user type, department, status and superiors of several people in one form. The form
 * starts from what the people have in common, with a neutral value where they differ. On saving,
 * the entries are compared with the loaded values, and only fields that differ are given a value
 * in the request. When it is uncertain what a save has stored, the loaded values are replaced by
 * markers, so the next comparison does not take a field for unchanged by mistake.
 */
import { NativeSelect } from "@mantine/core";
import { useForm } from "@mantine/form";
import type { ReactNode } from "react";
import type { ListedPerson } from "../../../../contract/people";
import { save } from "../../../common/request/save";
import { showError } from "../../../common/screen/dialogs";
import { text } from "../../../common/texts/labels";
import type { Option } from "../../../parts/form/options";
import { labelOf, withPlaceholder } from "../../../parts/form/options";
import { RecordForm } from "../../../parts/form/record-form";
import { Note } from "../../../parts/note";
import { caption, managerType, nameOf, typeOf } from "../captions";
import { configuration, saveOptions, updateQuestion } from "../messages";
import { ReportToField, userTypeNote } from "../person-fields";
import type { PickLists } from "../pick-lists";
import { tickedBody } from "./send-credentials";

interface Props {
  people: ListedPerson[];
  /** Says who was ticked and stays as they are. */
  leftOut: ReactNode;
  lists: PickLists;
  statuses: Option[];
  onClose(): void;
}

/** The value of a field on which the people differ, or whose common value is not offered. It is not sent. */
const unchanged = "";

/**
 * The set leaves one entry if all values are equal. "Y" and "Y" give "Y" if that is offered; "Y"
 * and "N" give `unchanged`, as does a shared value that has no option.
 */
function common(values: string[], options: Option[]): string {
  const [only = "", ...others] = new Set(values);
  return others.length === 0 && labelOf(options, only) !== undefined ? only : unchanged;
}

function sharedValues(people: ListedPerson[], lists: PickLists, departments: Option[], statuses: Option[]) {
  // The ids are compared as whole strings, so "4,7" and "7,4" count as different superiors.
  const [superiors = "", ...others] = new Set(people.map(({ reportToId }) => reportToId));
  const reportTo = superiors.split(",").filter(Boolean);
  // One superior who is not offered is enough to show none of them, since a partial list would
  // look like the full one. People who all report to nobody pass this test with an empty list.
  const isShared = others.length === 0 && reportTo.every((id) => labelOf(lists.superiors, id));
  // `mayStayEmpty` says that an empty superior field is the starting state: the superiors differ,
  // are not all offered, or there are none. Leaving it empty then changes nothing.
  return {
    gradeId: common(people.map(typeOf), lists.grades),
    classId: common(
      people.map(({ classId }) => classId || "0"),
      departments,
    ),
    status: common(
      people.map(({ active }) => active),
      statuses,
    ),
    reportTo: isShared ? reportTo : [],
    mayStayEmpty: !isShared || reportTo.length === 0,
  };
}
type Values = ReturnType<typeof sharedValues>;

/** In place of a loaded value that a save may have changed: whatever is chosen then is sent, also where it is set back. */
const unsure = "?";

/**
 * A field that was sent as loaded keeps its loaded value, and any other becomes `unsure`. If
 * status was loaded as "Y" and sent as "N", its new baseline is `unsure`, so both "Y" and "N"
 * differ from it and go out with the next save.
 */
function unsureAbout(people: ListedPerson[], sent: Values, loaded: Values): Values {
  const known = (field: "gradeId" | "classId" | "status") =>
    sent[field] === loaded[field] ? loaded[field] : unsure;
  const fields = { gradeId: known("gradeId"), classId: known("classId"), status: known("status") };
  // If the superiors were not changed, their loaded value and `mayStayEmpty` stay valid together.
  if (sent.reportTo.join() === loaded.reportTo.join()) return { ...loaded, ...fields };
  // With `unsure` as the baseline, an empty field no longer means unchanged but is sent as an
  // empty value. That is allowed only where none of these people had a superior to begin with.
  const mayStayEmpty = people.every(({ reportToId }) => !reportToId);
  return { ...fields, reportTo: [unsure], mayStayEmpty };
}

/** Whether these are managers who report to nobody, and get a user type whose people do. */
const stepDownFromTop = (people: ListedPerson[], grade: string) =>
  ![unchanged, managerType].includes(grade) &&
  people.every((one) => typeOf(one) === managerType && !one.reportToId);

function updatePOI(
  people: ListedPerson[],
  values: Values,
  loaded: Values,
  onUnsure: (loaded: Values) => void,
) {
  // Each id is followed by a comma, the last one too: 3 and 8 become "3,8,".
  const { clientId, poi } = tickedBody(people.map(({ poiId }) => `${poiId},`).join(""));
  /** A colleague may have changed what this form left as it was. */
  const changed = (field: "gradeId" | "classId" | "status") =>
    values[field] === loaded[field] ? undefined : values[field];
  // Superiors are compared as joined text, as in `unsureAbout`, because two arrays with the same
  // ids are not equal by `===`.
  const [gradeId, reportTo] = [changed("gradeId"), values.reportTo.join()];
  const status = changed("status") as "Y" | "N" | undefined;
  // `poi` is spread first, so that the fields below replace those of the same name in it.
  const change = {
    ...poi,
    gradeId,
    classId: changed("classId"),
    loginTypeId: "",
    reportTo1: reportTo === loaded.reportTo.join() ? undefined : reportTo,
    reportTo2: "-1",
    status,
  };
  // Keyed by response code. For 203 the service's own message is shown in place of a fixed text.
  const texts = {
    100: text("default_bulkuserupdate", "Record Saved Successfully"),
    203: ({ responseMessage }: { responseMessage: string }) => responseMessage,
    refused: "Record is not  saved successfully",
  };
  return save(
    configuration,
    "getMultuUserChange",
    { clientId, poi: change },
    {
      ...saveOptions("updatePOI", texts),
      ask: updateQuestion(people, { grade: gradeId, active: status }),
      // Without an answer it is open whether anything was stored, so the baseline cannot be kept.
      onSettled(answer) {
        // Code 203 also says that somebody stays inactive, where all else is stored.
        if (!answer || answer.responseCode === 203) onUnsure(unsureAbout(people, values, loaded));
      },
    },
  );
}

export function MultiChange({ people, leftOut, lists, statuses, onClose }: Props) {
  // The placeholder "0" belongs to the options here, so people who all lack a department have "0"
  // in common and do not fall back to `unchanged`.
  const departments = withPlaceholder(caption("select"), lists.classes, "0");
  const unchangedLabel = text("people_unchanged", "Unchanged");
  const shared = sharedValues(people, lists, departments, statuses);
  const form = useForm({
    initialValues: shared,
    validate: {
      // Superiors may be left empty only if they started so and the new user type does not call
      // for one. Managers who report to nobody must get a superior as soon as another type than
      // the manager's is chosen for them.
      reportTo: (ids, { gradeId, mayStayEmpty }) =>
        ids.length > 0 || (mayStayEmpty && !stepDownFromTop(people, gradeId))
          ? null
          : text("select_report_to", "Please select Report To"),
      // A department that all of them share cannot be taken away, but people who had none may stay
      // without.
      classId: (id) =>
        id === "0" && shared.classId !== "0"
          ? text("voxtrel_classvalidationmsg", "Please select department")
          : null,
    },
  });
  // The baseline is read here, not the current values. Otherwise the option to leave a field
  // unchanged would vanish as soon as something else is chosen.
  const { gradeId, classId, status, mayStayEmpty } = form.getInitialValues();
  const onUnsure = (loaded: Values) => {
    // `resetDirty` replaces only the baseline. The validation reads `mayStayEmpty` from the
    // current values, so it is set there as well, while the user's own entries stay.
    form.setValues({ mayStayEmpty: loaded.mayStayEmpty });
    form.resetDirty(loaded);
  };
  // Only a field that starts as `unchanged` gets an option for it. Where all share a value,
  // keeping that value has the same effect.
  const offered = (options: Option[], initial: string) =>
    initial === unchanged ? withPlaceholder(unchangedLabel, options, unchanged) : options;
  return (
    <RecordForm
      form={form}
      onSave={async (values, before) => (await updatePOI(people, values, before, onUnsure)) && onClose()}
      faultInDialog={showError}
    >
      <Note>{people.map(nameOf).join(", ")}</Note>
      {leftOut && <Note>{leftOut}</Note>}
      <NativeSelect
        label={caption("grade")}
        data={offered(lists.grades, gradeId)}
        {...userTypeNote(people.some(({ isStakeholder }) => isStakeholder))}
        {...form.getInputProps("gradeId")}
      />
      <NativeSelect
        label={caption("classId")}
        required
        data={offered(classId === unchanged ? lists.classes : departments, classId)}
        {...form.getInputProps("classId")}
      />
      <NativeSelect
        label={caption("active")}
        data={offered(statuses, status)}
        {...form.getInputProps("status")}
      />
      <ReportToField
        data={lists.superiors}
        {...(mayStayEmpty &&
          !stepDownFromTop(people, form.values.gradeId) && {
            placeholder: form.values.reportTo.length > 0 ? undefined : unchangedLabel,
          })}
        {...form.getInputProps("reportTo")}
      />
    </RecordForm>
  );
}
