import { Button, Input } from "@mantine/core";
import { type UseFormReturnType, useForm } from "@mantine/form";
import { type ReactNode, useState } from "react";
import { asOperation } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { showDialog } from "../../../common/screen/dialogs";
import { contextWithLanguage } from "../../../common/signed-in/user";
import { text, withColon } from "../../../common/texts/labels";
import { type Detail, DetailList } from "../../../parts/detail-list";
import { DialogFrame } from "../../../parts/dialog-frame";
import { FormButtons, FullRow, RecordForm } from "../../../parts/form/record-form";
import { QueryError } from "../../../parts/not-loaded";
import { firstFault } from "../first-fault";
import { withLeftOut } from "../left-out";
import { type Audience, captions, useAudience } from "./audience";
import { AudienceFields, MessageFields, type Values } from "./compose-fields";
import classes from "./push.module.css";

const blank: Values = {
  companies: [],
  genders: [],
  departments: [],
  userTypes: [],
  subject: "",
  message: "",
};

/** What the screen with templates adds to the dialog. */
interface TemplateChoice {
  fields: ReactNode;
  /** Set while the type is e-mail. */
  mail?: { templateId: string; languageId: string };
}

function check({ companies, subject, message }: Values, audience: Audience, templates?: TemplateChoice) {
  type Rule = Parameters<typeof firstFault>[number];
  const company: Rule = [
    "companies",
    companies.length === 0,
    text("pushnotification_validation_school", "Please select company"),
  ];
  const texts: Rule[] = [
    ["subject", !subject.trim(), text("lblModelsubject", "Please enter subject")],
    ["message", !message.trim(), text("pushnotification_validation_megtxt", "Please enter message")],
  ];
  // A count that is still on its way arrives in the confirmation, and the service refuses a send to nobody.
  const count: Rule = [
    "count",
    audience.userCount === 0,
    text(
      "pushNotificationZeroUserCount",
      "Notification cannot be sent as there is no users registered for selected school.",
    ),
  ];
  // The templates may still be on their way, too.
  const template: Rule = [
    "template",
    templates?.mail?.templateId === "",
    text("default_pleaseselectrequiredparameter", "Please select the required values."),
  ];
  return templates
    ? firstFault(company, count, ...(templates.mail ? [template] : texts))
    : firstFault(company, ...texts, count);
}

function savePushMessageRecord(
  { subject, message }: Values,
  { filter }: Audience,
  mail: TemplateChoice["mail"],
) {
  const record = {
    pushmessage: encodeURIComponent(message.trim()),
    pushmessagesubject: encodeURIComponent(subject.trim()),
    userId: contextWithLanguage().userId,
    ...filter,
  };
  return mail
    ? save(
        "restAdminWsUrl",
        "sendReachOut",
        { ...record, ...mail, languageId: ` ${mail.languageId}` },
        asOperation("onSavePOI"),
      )
    : save("restConfigurationWsUrl", "savePushMessagelog", record, asOperation("onSavePOI"));
}

const countsOf = ({ phones, userCount }: Audience, isMail: boolean): Detail[] => [
  ...(isMail ? [] : phones),
  [captions().users, userCount],
];

function Confirmation({
  audience,
  isMail,
  onAnswer,
}: {
  audience: Audience;
  isMail: boolean;
  onAnswer(yes: boolean): void;
}) {
  const question = isMail
    ? text(
        "default_doYouWantToSendEmailNotification",
        "Are you sure you want to send Emails as per following filters ?",
      )
    : text("default_doYouWantToSendNotification", "Do you want to send notification?");
  return (
    <DialogFrame
      id="Confirm_msg"
      title={text("default_confirmmessage", "Confirm Message")}
      question={question}
      opened
      onClose={() => onAnswer(false)}
    >
      {question}
      <DetailList
        details={[...audience.summary, ...countsOf(audience, isMail)].map(([label, value]) => [
          withColon(label),
          value,
        ])}
      />
      <FormButtons>
        <Button variant="default" onClick={() => onAnswer(false)}>
          {text("inbox_no", "No")}
        </Button>
        <Button onClick={() => onAnswer(true)}>{text("default_yes", "Yes")}</Button>
      </FormButtons>
    </DialogFrame>
  );
}

export function Compose({ templates, onSent }: { templates?: TemplateChoice; onSent(): void }) {
  const form: UseFormReturnType<Values> = useForm({
    initialValues: blank,
    validate: (values) => check(values, audience, templates),
  });
  const audience: Audience = useAudience(form.values);
  const [isConfirming, setConfirming] = useState(false);
  const isMail = Boolean(templates?.mail);
  const saveconfirm = ({ subject, message }: Values) => {
    form.setValues({ subject: subject.trim(), message: message.trim() });
    setConfirming(true);
  };
  const onAnswer = async (yes: boolean) => {
    setConfirming(false);
    const answer = yes && (await savePushMessageRecord(form.values, audience, templates?.mail));
    if (!answer) return;
    onSent();
    const done = text("default_savelogpushnotification", "Send successfully");
    const message = withLeftOut(done, answer, "email");
    // Who was left out stays until it is read.
    const closeAfter = message === done ? 2000 : undefined;
    void showDialog({ id: "Confirm_Alert", mark: "done", message, closeAfter });
  };
  return (
    <>
      <RecordForm
        form={form}
        columns
        onSave={saveconfirm}
        onCancel={form.reset}
        saveLabel={text("default_submit", "Send")}
        cancelLabel={text("default_clear", "Clear")}
      >
        <AudienceFields form={form} audience={audience} />
        {templates?.fields}
        {!isMail && <MessageFields form={form} />}
        <FullRow>
          <p id="deviceInfo" className={classes.counts} role="status">
            {countsOf(audience, isMail).map(([caption, count]) => (
              <span key={caption}>
                {caption} : <strong>{count}</strong>
              </span>
            ))}
            {!isMail && (
              <small>{text("push_newPhones", "New phones are counted from the next month on.")}</small>
            )}
          </p>
          {form.errors.count && audience.userCount === 0 && (
            <Input.Error className="message-error-user-count" role="alert">
              {form.errors.count}
            </Input.Error>
          )}
          {form.errors.template && templates?.mail?.templateId === "" && (
            <Input.Error role="alert">{form.errors.template}</Input.Error>
          )}
          <QueryError of={audience.failed} />
        </FullRow>
      </RecordForm>
      {isConfirming && <Confirmation audience={audience} isMail={isMail} onAnswer={onAnswer} />}
    </>
  );
}
