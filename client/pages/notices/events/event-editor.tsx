/*
 * Edits one event and saves it, with side dialogs for the email template, SMS options and IVR
 * options. Picks are resolved against the loaded lists before they are checked, saved or
 * previewed, because the form may still hold a placeholder for a list's first row. A save goes
 * from the record form through store to submitForm, and the ids of a newly added event then come
 * back into the form. One piece of state names the open dialog.
 */
import { useState } from "react";
import { asOperation, operationFailed } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { confirmation } from "../../../common/screen/dialogs";
import { contextAsNumbers, requestContext } from "../../../common/signed-in/user";
import { DialogFrame } from "../../../parts/dialog-frame";
import { openRecord, RecordForm } from "../../../parts/form/record-form";
import { Loaded } from "../../../parts/loaded";
import { Note } from "../../../parts/note";
import { onDemand } from "../../../parts/on-demand";
import { firstFault } from "../first-fault";
import { type Dialog, type EditorProps, EventFields } from "./event-fields";
import { type EventValues, idsOf, newEvent, readPercentage, saveRequest } from "./event-record";
import { IvrOptions } from "./ivr-options";
import { chosen, type PickLists } from "./pick-lists";
import { SmsOptions } from "./sms-options";

/**
 * The preview module is imported inside the function, so it is not loaded together with the
 * editor.
 */
const TemplatePreview = onDemand(async () => (await import("../template-preview")).TemplatePreview);

/**
 * Each entry holds a field path, whether that field fails, and its message. The paths equal those
 * the fields are bound to, such as "picks.riskId", so a fault can be shown at its field. An empty
 * percentage passes because readPercentage takes it as 100, while "101" gives NaN and fails.
 */
export function validateEvent(values: EventValues, lists: PickLists) {
  const picks = chosen(values.picks, lists);
  const isPercentage = !Number.isNaN(readPercentage(values.reachoutPercentage));
  return firstFault(
    ["picks.selCustomerGroup", picks.selCustomerGroup.length === 0, "Please select Customer Segment"],
    ["picks.riskId", picks.riskId.length === 0, "Please enter Type"],
    ["picks.selRule", picks.selRule.length === 0, "Please enter Rule"],
    ["eventName", values.eventName === "", "Please enter Event"],
    ["reachoutPercentage", !isPercentage, "Please enter valid reachout percentage (0 to 100)."],
  );
}

/**
 * An eventId of 0 marks a new event and selects the wording for adding. The values from before the
 * edit travel along for saveRequest, which sends them only for an event that already exists.
 */
const submitForm = (values: EventValues, before: EventValues) =>
  save("restEventNotifyWsUrl", "saveEventNotification", saveRequest(values, before, contextAsNumbers()), {
    ask: confirmation(
      values.eventId ? "Do you want to update the selected Event" : "Do you want to add new Event",
      "saveEventConfirmMsg",
    ),
    // Only a modifyStatus of exactly true counts as success; a missing one does not.
    isSuccess: (answer) => answer.modifyStatus === true,
    texts: {
      100: "Data updated successfully",
      refused: "Data not updated.",
      failure: operationFailed("saveEventNotification"),
    },
  });

/**
 * Hooks must run in the same order on each render, so a missing template gives the query an
 * undefined body and the early return comes only after the hook.
 */
function EmailTemplate({ templateId }: { templateId: string | undefined }) {
  const { languageId } = requestContext();
  const body = templateId ? { ...contextAsNumbers(), templateId: Number(templateId), languageId } : undefined;
  const query = useService("restOstrelWsUrl", "getTemplateContent", body, asOperation("getTemplateContent"));
  if (!templateId) return <Note>No template is chosen.</Note>;
  return (
    <Loaded query={query}>
      {({ templateContent }) => (
        <TemplatePreview id="templateData" title="Email Template" markup={templateContent} />
      )}
    </Loaded>
  );
}

export function EventEditor({ form, lists }: EditorProps) {
  // A single value means that at most one dialog is open; undefined means none.
  const [dialog, setDialog] = useState<Dialog>();
  const frame = (name: Dialog) => ({
    opened: dialog === name,
    onClose: () => setDialog(undefined),
    size: "md" as const,
  });
  const { eventId, eventName, picks } = form.values;
  // Picks are resolved before sending, since a placeholder left in riskId would become NaN when
  // turned into a number. The result is also what the form gets after an add, so it then holds
  // real ids.
  const store = async (typed: EventValues, before: EventValues) => {
    const values = { ...typed, picks: chosen(typed.picks, lists) };
    const stored = await submitForm(values, before);
    // Before the list is back, another save and the options belong to the new event.
    if (stored && !values.eventId) openRecord(form, { ...values, ...idsOf(stored.eventId) });
    // The outcome is handed back to RecordForm, which called this as its onSave.
    return stored;
  };
  return (
    <>
      <RecordForm form={form} onSave={store} onCancel={() => openRecord(form, newEvent())} faultInDialog>
        <EventFields form={form} lists={lists} open={setDialog} />
      </RecordForm>
      <DialogFrame id="templateDataDiv" title="Email Template" {...frame("template")}>
        <EmailTemplate templateId={chosen(picks, lists).emailTemplates[0]} />
      </DialogFrame>
      <DialogFrame id="sms-options" title="SMS Options" persistent {...frame("sms")}>
        <SmsOptions eventId={eventId} eventName={eventName} onClose={() => setDialog(undefined)} />
      </DialogFrame>
      <DialogFrame id="IVR-options" title="IVR Options" persistent {...frame("ivr")}>
        <IvrOptions eventId={eventId} onClose={() => setDialog(undefined)} />
      </DialogFrame>
    </>
  );
}
