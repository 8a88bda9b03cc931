/*
 * Edits one alert, new or existing, and saves it after a confirmation. The values start as the
 * alert that the page hands in, pass validateData, and go to onSaveMessage together with the
 * values from before the edit. From that earlier state come the wording of the question and the
 * loaded copy sent along with an update. The dialog after saving may add a hint when the alert
 * belongs to another company than the one the page is on, because the list would not show it
 * there.
 */
import { NativeSelect } from "@mantine/core";
import { useForm } from "@mantine/form";
import type { ListedAlert } from "../../../../contract/notices";
import { maxMessageLength } from "../../../../contract/notices/constants";
import { trackOutcome } from "../../../common/analytics";
import { operationFailed } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import type { Query } from "../../../common/request/use-service";
import { confirmation, showDialog } from "../../../common/screen/dialogs";
import { companyName } from "../../../common/signed-in/company";
import { contextAsNumbers } from "../../../common/signed-in/user";
import { isoToday } from "../../../common/texts/days";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { dateComparison } from "../../../common/typed/validators";
import { fixedMenuList } from "../../../frame/user-menu-entries";
import { DateField } from "../../../parts/form/date-field";
import { LongText } from "../../../parts/form/long-text";
import { projectOptions } from "../../../parts/form/options";
import { RecordForm } from "../../../parts/form/record-form";
import { QueryError } from "../../../parts/not-loaded";
import { firstFault } from "../first-fault";
import { root } from "./alerts";

/**
 * The list hands over whole rows, which have more fields than these; the form relies on these
 * alone.
 */
export type EditedAlert = Pick<
  ListedAlert,
  "holidayId" | "holidayStartDate" | "holidayEndDate" | "message" | "projectId" | "active"
>;

/**
 * The checks stand in order of importance: missing days come before their comparison, so the order
 * of the days matters only once both are filled in. A message of nothing but spaces counts as
 * empty. A start after the end is reported on the message field, not on a date.
 */
const validateData = ({ holidayStartDate: start, holidayEndDate: end, message }: EditedAlert) =>
  firstFault(
    ["holidayStartDate", !start, text("default_pleaseenterstartdate", "Please enter start date.")],
    ["holidayEndDate", !end, text("default_pleaseenterenddate", "Please enter end date.")],
    ["message", !message.trim(), text("default_pleaseenterthemessage", "Please enter the message.")],
    [
      "message",
      dateComparison(start, end) === 1,
      text("alert_dategreatervalidation", "End Date must be greater than start date"),
    ],
  );

/**
 * Builds the shape that the service takes, for the new values and the loaded ones alike, so that
 * the two can be compared field by field. The fields are named one by one because the values can
 * be a whole list row, whose other properties must not be sent. Ids other than holidayId go out as
 * strings.
 */
const sentAlert = ({ message, projectId, ...alert }: EditedAlert, userId: number) => ({
  holidayMessage: {
    holidayId: alert.holidayId,
    holidayStartDate: alert.holidayStartDate,
    holidayEndDate: alert.holidayEndDate,
    active: alert.active,
    message: message.trim(),
    projectId: String(projectId),
    languageId: "1",
    createdBy: String(userId),
  },
});

/** A saved alert is active, whatever it was when the form got it. */
function questionBefore({ holidayId, active }: EditedAlert) {
  // An id of 0 marks an alert that has not been saved yet, so its active flag does not matter
  // here.
  if (!holidayId) return text("default_doyouwanttoinsertnewmessage", "Do you want to insert new message?");
  return active === "Y"
    ? text("default_doyouwanttoupdatemessage", "Do you want to update message?")
    : text("default_doyouwanttoactivatemessage", "Do you want to activate message?");
}

/** The list shows the alerts of the company that the page is on alone. */
function otherListHint({ projectId }: EditedAlert) {
  // The drop-down yields strings while the context holds numbers, so both are compared as numbers:
  // "7" and 7 are the same company and need no hint.
  if (Number(projectId) === contextAsNumbers().projectId) return undefined;
  const company = companyName(String(projectId));
  // In Dutch and Spanish, the menu has words of its own.
  const menu = fixedMenuList().find(({ key }) => key === "switch-company")?.menuLabel;
  // The sentence needs both names, so without either one there is no hint at all.
  if (!company || !menu) return undefined;
  return text("alert_otherList", "To see it in the list, choose {company} under “{menu}”.", {
    company,
    menu,
  });
}

/**
 * Takes the alert twice: alert holds what the user typed, before what the form started with. The
 * question depends on before, since saving an inactive alert also activates it.
 */
function onSaveMessage(alert: EditedAlert, before: EditedAlert) {
  const { userId, clientId } = contextAsNumbers();
  const { holidayId } = alert;
  // Saving sets the alert active, so the flag is overwritten here and not taken from the form.
  const sent = sentAlert({ ...alert, active: "Y" }, userId);
  // Undefined for a new alert, which has no earlier state to send.
  const loaded = holidayId ? sentAlert(before, userId) : undefined;
  return save(
    root,
    "saveOrUpdate",
    { userId, clientId, ...sent, loaded },
    {
      ask: confirmation(questionBefore(before)),
      texts: {
        100: holidayId
          ? text("default_messageupdate", "Message has been updated successfully.")
          : text("default_messagesave", "Message has been saved successfully."),
        204: text("userlist_daterangealreadyexists", "Selected date range already exists."),
        refused: text("createaccount_enquiryfailmessage", "Record is not save successfully."),
        failure: operationFailed("onSaveMessage"),
      },
      // Without an answer the dialog gets the error id and no hint, as the missing code becomes
      // NaN and matches neither 100 nor 204.
      notify: (message, answer) =>
        showDialog({
          id: answer ? "save_Alert" : "Error_Alert",
          message,
          // Also of the alert that has the same days already.
          hint: [100, 204].includes(Number(answer?.responseCode)) ? otherListHint(alert) : undefined,
        }),
      onSettled: trackOutcome("alertPageSave"),
    },
  );
}

interface Props {
  alert: EditedAlert;
  /**
   * Loaded by the page and not by the form, so reopening the dialog does not start from an empty
   * drop-down once the companies are there.
   */
  projects: Query<{ projects: { projectId: number; projectName: string }[] }>;
  onClose(): void;
}

/**
 * The dialog closes only if onSaveMessage resolves to something truthy; otherwise it stays open
 * with the typed values. Cancelling closes it without saving.
 */
export function AlertForm({ alert, projects, onClose }: Props) {
  // Initial values are read when the form mounts, so a different alert needs a newly mounted form.
  const form = useForm({ initialValues: alert, validate: validateData });
  // Shared by both date fields: each is required and offers no day before today.
  const day = { required: true, minDate: isoToday() };
  const choices = projects.data?.projects ?? [];
  return (
    <RecordForm
      form={form}
      onSave={async (values, before) => (await onSaveMessage(values, before)) && onClose()}
      onCancel={onClose}
      saveEvent="alertPageSave"
      cancelEvent="alertPageCancel"
    >
      <DateField
        id="startDate"
        label={textUnlessEnglish("default_startdate", "Start Date")}
        {...day}
        errorProps={{ className: "holidayAddError-message1234" }}
        {...form.getInputProps("holidayStartDate")}
      />
      <DateField
        id="endDate"
        label={textUnlessEnglish("default_enddate", "End Date")}
        {...day}
        errorProps={{ className: "holidayAddError-message1235" }}
        {...form.getInputProps("holidayEndDate")}
      />
      <NativeSelect
        id="selproject0"
        label={text("default_project", "Company")}
        data={projectOptions(choices)}
        description={text("alert_companyAlone", "Only people of this company see it.")}
        inputWrapperOrder={["label", "input", "description", "error"]}
        {...form.getInputProps("projectId")}
      />
      <QueryError of={projects} />
      <LongText
        id="holidayMessage"
        label={text("default_message", "Message")}
        description={text(
          "alert_whenShown",
          "People see this text only after they have sent a report. To tell everybody something now, use “{push}”: everybody finds it under “{messages}”, and open pages tell of it at once. Administrators write a mail to all under “{mail}”.",
          {
            push: text("menu_push_notification", "Push Notifications"),
            messages: text("menu_messages", "Messages"),
            mail: text("menu_custom_reachout", "Custom Reach Out"),
          },
        )}
        required
        rows={4}
        maxLength={maxMessageLength}
        errorProps={{ className: "holidayAddError-message123" }}
        {...form.getInputProps("message")}
      />
    </RecordForm>
  );
}
