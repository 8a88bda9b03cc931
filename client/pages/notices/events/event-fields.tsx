/*
 * Lays out the event's input fields and binds them to the form that the editor passes in. Pick
 * lists go through one component that reads the resolved choice, builds the options and writes ids
 * back as an array, whether the list takes one choice or several. Buttons and links beside some
 * fields either leave for the rules page or ask the parent, through open, to show a dialog. No
 * dialog state is kept here.
 */
import { Anchor, Checkbox, NativeSelect, Textarea, TextInput } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { IconEye } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { maxMessageLength } from "../../../../contract/notices/constants";
import { text } from "../../../common/texts/labels";
import { LongText } from "../../../parts/form/long-text";
import { MultiChoice } from "../../../parts/form/multi-choice";
import { IconButton } from "../../../parts/icon-button";
import classes from "../notices.module.css";
import type { EventValues, PickListName } from "./event-record";
import { chosen, type PickLists } from "./pick-lists";

/**
 * The editor, the field layout and each Pick share this pair, so it can be spread from one to the
 * next unchanged.
 */
export interface EditorProps {
  form: UseFormReturnType<EventValues>;
  lists: PickLists;
}

/**
 * Joins one pick list to the form. The name serves as the key into both the lists and the picks,
 * and as the element id, so the three must stay the same.
 */
function Pick({
  form,
  lists,
  name,
  label,
  isSingle,
  required,
  description,
}: EditorProps & {
  name: PickListName;
  label: string;
  isSingle?: boolean;
  required?: boolean;
  description?: string;
}) {
  // Validation reports its faults under this same path, for example "picks.selRule"; a different
  // spelling would leave the message without a field.
  const path = `picks.${name}` as const;
  // Shows the resolved choice instead of the raw form value, so a first-row placeholder is not
  // passed to the input as an id.
  const value = chosen(form.values.picks, lists)[name];
  // The option builder receives the ids the record was opened with as well as those chosen now, so
  // an id the user has just removed is still among them. The same id can occur twice. Before the
  // list has data, there are no options.
  const options = lists[name].data?.([...form.getInitialValues().picks[name], ...value]) ?? [];
  const choose = (ids: string[]) => form.setFieldValue(path, ids);
  // A fault of the list itself takes precedence over the validation message for the field.
  const field = {
    id: name,
    label,
    required,
    error: lists[name].error ?? form.errors[path],
    "data-path": path,
  };
  // A native select deals in one string, while picks are arrays. Choosing "7" stores ["7"], and
  // choosing None, whose value is "", stores an empty array, not an array with an empty id. The
  // other branch passes arrays through as they are.
  return isSingle ? (
    <NativeSelect
      {...field}
      description={description}
      inputWrapperOrder={["label", "input", "description", "error"]}
      data={[{ value: "", label: "None" }, ...options]}
      value={value[0] ?? ""}
      onChange={({ currentTarget: { value } }) => choose(value ? [value] : [])}
    />
  ) : (
    <MultiChoice
      {...field}
      isLoading={lists[name].isLoading}
      options={options}
      value={value}
      onChange={choose}
    />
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

/**
 * The explicit button type matters inside a form, where a button without one submits.
 */
const WithLink = ({ children, link, onClick }: { children: ReactNode; link: string; onClick(): void }) => (
  <div className={classes.withLink}>
    {children}
    <Anchor component="button" type="button" size="sm" underline="always" onClick={onClick}>
      {link}
    </Anchor>
  </div>
);

/**
 * These names link the links and buttons here to the frames in the editor, which compares its
 * state with them.
 */
export type Dialog = "sms" | "ivr" | "template";

/**
 * Takes open out of the props, so that the rest, spread into each Pick, holds just the form and
 * the lists.
 */
export function EventFields({ open, ...props }: EditorProps & { open(dialog: Dialog): void }) {
  const { form } = props;
  // Navigates away from the page, relative to its current address, unlike the template button,
  // which opens a dialog.
  const viewRules = () => location.assign("rule");
  // The three message fields share one length limit and differ only in name and label.
  const message = (name: "message" | "message2" | "message3", label: string) => (
    <LongText id={name} label={label} rows={4} maxLength={maxMessageLength} {...form.getInputProps(name)} />
  );
  return (
    <div className={classes.thirds}>
      <Pick {...props} name="riskId" label="Type" isSingle required />
      <Pick {...props} name="selCustomerGroup" label="Customer Segment" required />
      <WithView subject="Rule" onView={viewRules}>
        <Pick {...props} name="selRule" label="Rule" required />
      </WithView>
      <TextInput id="eventName" label="Event" required maxLength={200} {...form.getInputProps("eventName")} />
      <TextInput
        id="reachoutPercentage"
        label="Reachout"
        inputMode="decimal"
        rightSection="%"
        description="Saved with the event. A send goes to everybody whom its rules select; of the customers, to those in its segments."
        inputWrapperOrder={["label", "input", "description", "error"]}
        {...form.getInputProps("reachoutPercentage")}
      />
      <Pick
        {...props}
        name="escalationHeaderId"
        label="Escalation Method"
        isSingle
        description={text("event_escalationUnused", "Saved with the event. Nothing is escalated by itself.")}
      />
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
