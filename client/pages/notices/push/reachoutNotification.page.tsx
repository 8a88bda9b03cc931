import { Anchor, NativeSelect } from "@mantine/core";
import { useState } from "react";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { contextWithLanguage } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import { openInnerPage } from "../../../frame/inner-page";
import { DialogFrame } from "../../../parts/dialog-frame";
import { toOptions } from "../../../parts/form/options";
import { FullRow } from "../../../parts/form/record-form";
import { onDemand } from "../../../parts/on-demand";
import classes from "../notices.module.css";
import { Compose } from "./compose";
import { NotificationInbox } from "./notification-inbox";

const TemplatePreview = onDemand(async () => (await import("../template-preview")).TemplatePreview);

const root = "restAdminWsUrl";
const title = text("menu_template_notification", "Template Notifications");

/** The sender's language and the first of its templates count until others are chosen. */
function useTemplates() {
  const [chosenLanguage, setLanguage] = useState<string>();
  const [chosenTemplate, setTemplate] = useState<string>();
  const languages = useService(
    root,
    "languageForVoxtrel",
    {},
    { anonymous: true, ...asOperation("languageForVoxtrel") },
  );
  const sender = contextWithLanguage();
  const languageId = chosenLanguage ?? sender.languageId;
  const name = chosenLanguage ? "getLanguageWiseTemplateList" : "getUserWiseTemplates";
  const body = { userId: sender.userId, langId: languageId };
  const list = useService(root, name, body, asOperation(name));
  const templates = list.data?.notificationTemplate ?? [];
  const template = templates.find(({ id }) => String(id) === chosenTemplate) ?? templates[0];
  return {
    languages,
    languageId,
    setLanguage,
    templates,
    templateId: template?.id.toString() ?? "",
    setTemplate,
    error: list.error,
    markup: template?.languageWiseTemplate[languageId],
  };
}

function TemplateFields({ choice }: { choice: ReturnType<typeof useTemplates> }) {
  const [isViewing, setViewing] = useState(false);
  const { languages, markup } = choice;
  const view = text("notice_viewTemplate", "View Template");
  return (
    <>
      <div id="selLanguageDiv">
        <NativeSelect
          id="selLanguageId"
          label={text("default_language", "Language")}
          data={toOptions(languages.data?.languageList, (row) => [row.languageId, row.languageName])}
          error={languages.error}
          value={choice.languageId}
          onChange={(event) => choice.setLanguage(event.currentTarget.value)}
        />
      </div>
      <div id="emailTemplateDiv" className={classes.withLink}>
        <NativeSelect
          id="selEmailTemplateList"
          label={text("notice_mailTemplate", "Email Template")}
          data={toOptions(choice.templates, ({ id, tempName }) => [id, tempName])}
          error={choice.error}
          value={choice.templateId}
          onChange={(event) => choice.setTemplate(event.currentTarget.value)}
        />
        <Anchor
          id="templateHref"
          component="button"
          type="button"
          size="sm"
          underline="always"
          display={markup ? undefined : "none"}
          onClick={() => setViewing(true)}
        >
          {view}
        </Anchor>
      </div>
      <DialogFrame
        id="viewTemplate"
        title={view}
        size="md"
        opened={isViewing}
        onClose={() => setViewing(false)}
      >
        <TemplatePreview id="templateFrameId" title={view} markup={markup ?? ""} />
      </DialogFrame>
    </>
  );
}

function ComposeWithTemplates({ onSent }: { onSent(): void }) {
  const [type, setType] = useState("1");
  const choice = useTemplates();
  const mail = type === "1" ? { templateId: choice.templateId, languageId: choice.languageId } : undefined;
  const fields = (
    <>
      <FullRow>
        <NativeSelect
          id="selNotificationTypeList"
          label={text("importbulkuser_usernotificationemailid", "Notification Type")}
          data={[
            { value: "1", label: text("notificationType1", "Email Notification") },
            { value: "2", label: text("notificationType2", "Push Notification") },
          ]}
          value={type}
          onChange={(event) => setType(event.currentTarget.value)}
        />
      </FullRow>
      {mail && <TemplateFields choice={choice} />}
    </>
  );
  return <Compose templates={{ fields, mail }} onSent={onSent} />;
}

openInnerPage(
  <NotificationInbox title={title} compose={(close) => <ComposeWithTemplates onSent={close} />} />,
  title,
);
