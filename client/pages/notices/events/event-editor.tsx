import { Anchor, Checkbox, NativeSelect, Textarea, TextInput } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { IconEye } from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import { maxMessageLength } from "../../../../contract/notices/constants";
import { operationFailed } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { DialogFrame } from "../../../parts/dialog-frame";
import { MultiChoice } from "../../../parts/form/multi-choice";
import { RecordForm } from "../../../parts/form/record-form";
import { IconButton } from "../../../parts/icon-button";
import { Loaded } from "../../../parts/loaded";
import classes from "../notices.module.css";
import { confirmation, context, firstFault, named } from "../requests";
import { TemplatePreview } from "../template-preview";
import { type EventValues, newEvent, type PickListName, readPercentage, saveRequest } from "./event-record";
import { IvrOptions } from "./ivr-options";
import { offered, type PickLists } from "./pick-lists";
import { SmsOptions } from "./sms-options";

export function validateEvent(values: EventValues, lists: PickLists) {
  const picks = offered(values.picks, lists);
  const isPercentage = !Number.isNaN(readPercentage(values.reachoutPercentage));
  return firstFault(
    ["picks.selCustomerGroup", picks.selCustomerGroup.length === 0, "Please select Customer Segment"],
    ["picks.riskId", picks.riskId.length === 0, "Please enter Type"],
    ["picks.selRule", picks.selRule.length === 0, "Please enter Rule"],
    ["eventName", values.eventName === "", "Please enter Event"],
    ["reachoutPercentage", !isPercentage, "Please enter valid reachout percentage (0 to 100)."],
  );
}

const submitForm = (values: EventValues) =>
  save("restEventNotifyWsUrl", "saveEventNotification", saveRequest(values, context()), {
    ask: confirmation(
      "saveEventConfirmMsg",
      values.eventId ? "Do you want to update the selected Event" : "Do you want to add new Event",
    ),
    isSuccess: (answer) => answer.modifyStatus === true,
    texts: {
      100: "Data updated successfully",
      refused: "Data not updated.",
      failure: operationFailed("saveEventNotification"),
    },
  });

function EmailTemplate({ templateId }: { templateId: string | undefined }) {
  const body = templateId ? { ...context(), templateId: Number(templateId) } : undefined;
  const query = useService("restOstrelWsUrl", "getTemplateContent", body, named("getTemplateContent"));
  if (!templateId) return <p className={classes.note}>No template is chosen.</p>;
  return (
    <Loaded query={query}>
      {({ templateContent }) => (
        <TemplatePreview id="templateData" title="Email Template" markup={templateContent} />
      )}
    </Loaded>
  );
}

interface Props {
  form: UseFormReturnType<EventValues>;
  lists: PickLists;
}

function Pick({
  form,
  lists,
  name,
  label,
  isSingle,
  required,
}: Props & { name: PickListName; label: string; isSingle?: boolean; required?: boolean }) {
  const path = `picks.${name}` as const;
  const value = offered(form.values.picks, lists)[name];
  const options = lists[name].data ?? [];
  const choose = (ids: string[]) => form.setFieldValue(path, ids);
  const field = {
    id: name,
    label,
    withAsterisk: required,
    error: lists[name].error ?? form.errors[path],
    "data-path": path,
  };
  return isSingle ? (
    <NativeSelect
      {...field}
      data={[{ value: "", label: "None" }, ...options]}
      value={value[0] ?? ""}
      onChange={({ currentTarget: { value } }) => choose(value ? [value] : [])}
    />
  ) : (
    <MultiChoice {...field} {...{ options, value }} onChange={choose} />
  );
}

const WithView = ({
  children,
  subject,
  onView,
}: {
  children: ReactNode;
  subject: string;
  onView(): void;
}) => (
  <div className={classes.withAction}>
    {children}
    <IconButton icon={IconEye} label="View Rule" subject={subject} onClick={onView} />
  </div>
);

const WithLink = ({ children, link, onClick }: { children: ReactNode; link: string; onClick(): void }) => (
  <div className={classes.withLink}>
    {children}
    <Anchor component="button" type="button" size="sm" underline="always" onClick={onClick}>
      {link}
    </Anchor>
  </div>
);

type Dialog = "sms" | "ivr" | "template";

function EventFields({ open, ...props }: Props & { open(dialog: Dialog): void }) {
  const { form } = props;
  const viewRules = () => location.assign("rule");
  const message = (name: "message" | "message2" | "message3", label: string) => (
    <Textarea id={name} label={label} rows={4} maxLength={maxMessageLength} {...form.getInputProps(name)} />
  );
  return (
    <div className={classes.thirds}>
      <Pick {...props} name="riskId" label="Type" isSingle required />
      <Pick {...props} name="selCustomerGroup" label="Customer Segment" required />
      <WithView subject="Rule" onView={viewRules}>
        <Pick {...props} name="selRule" label="Rule" required />
      </WithView>
      <TextInput
        id="eventName"
        label="Event"
        withAsterisk
        maxLength={200}
        {...form.getInputProps("eventName")}
      />
      <TextInput
        id="reachoutPercentage"
        label="Reachout"
        inputMode="decimal"
        rightSection="%"
        {...form.getInputProps("reachoutPercentage")}
      />
      <Pick {...props} name="escalationHeaderId" label="Escalation Method" isSingle />
      <WithLink link="SMS Options" onClick={() => open("sms")}>
        {message("message", "SMS")}
      </WithLink>
      {message("message2", "Email")}
      <WithLink link="IVR Options" onClick={() => open("ivr")}>
        {message("message3", "IVR")}
      </WithLink>
      <WithView subject="Exclude Rule" onView={viewRules}>
        <Pick {...props} name="excludeRule" label="Exclude Rule" />
      </WithView>
      <WithView subject="Email Templates" onView={() => open("template")}>
        <Pick {...props} name="emailTemplates" label="Email Templates" isSingle />
      </WithView>
      <Pick {...props} name="selResolutions" label="Resolution Options" />
      <Textarea
        id="limit"
        label="Tweet"
        description="Not saved with the event."
        inputWrapperOrder={["label", "input", "description"]}
        placeholder="Thanks for the message, one of our team members will get back to you ASAP."
        rows={3}
      />
      <Pick {...props} name="surveyList" label="Recent Surveys" />
      <Checkbox
        id="isClamoro"
        label="Clamoro"
        mt={{ sm: 33 }}
        {...form.getInputProps("isClamoro", { type: "checkbox" })}
      />
    </div>
  );
}

export function EventEditor({ form, lists }: Props) {
  const [dialog, setDialog] = useState<Dialog>();
  const frame = (name: Dialog) => ({
    opened: dialog === name,
    onClose: () => setDialog(undefined),
    size: "md" as const,
  });
  const { eventId, eventName, picks } = form.values;
  return (
    <>
      <RecordForm
        form={form}
        onSave={(values) => submitForm({ ...values, picks: offered(values.picks, lists) })}
        onCancel={() => form.setValues(newEvent())}
        faultInDialog
      >
        <EventFields {...{ form, lists }} open={setDialog} />
      </RecordForm>
      <DialogFrame id="templateDataDiv" title="Email Template" {...frame("template")}>
        <EmailTemplate templateId={picks.emailTemplates[0]} />
      </DialogFrame>
      <DialogFrame id="sms-options" title="SMS Options" persistent {...frame("sms")}>
        <SmsOptions {...{ eventId, eventName }} onClose={() => setDialog(undefined)} />
      </DialogFrame>
      <DialogFrame id="IVR-options" title="IVR Options" persistent {...frame("ivr")}>
        <IvrOptions eventId={eventId} onClose={() => setDialog(undefined)} />
      </DialogFrame>
    </>
  );
}
