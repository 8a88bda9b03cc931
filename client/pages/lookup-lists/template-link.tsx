import { IconDownload } from "@tabler/icons-react";
import { useState } from "react";
import { asOperation } from "../../common/request/answer-texts";
import { loadNow } from "../../common/request/load-now";
import { contextWithLanguage } from "../../common/signed-in/user";
import { PlainButton } from "../../parts/plain-button";
import { type Template, TemplateDialog } from "./template-dialog";

interface Props {
  /** The template's file name, such as "Category.xlsx". */
  name: string;
  label: string;
  /** Of the dialog. */
  title: string;
  regType?: string | null;
  /** Without it the template's content is saved. */
  onDownload?(template: Template): unknown;
}

/** Asks for an import template and offers it in a dialog. */
export function TemplateLink({ name, label, title, regType, onDownload }: Props) {
  const [template, setTemplate] = useState<Template>();
  const load = async () => {
    const { clientId, userId } = contextWithLanguage();
    const body = { dtsTemplateName: name, clientId, userId, regType };
    const options = asOperation("getDtsTemplateDetails");
    setTemplate(await loadNow("restDtsUtilityWsUrl", "downloadTemplate", body, options));
  };
  return (
    <div>
      <PlainButton leftSection={<IconDownload size={18} />} onClick={load}>
        {label}
      </PlainButton>
      <TemplateDialog
        title={title}
        template={template}
        onDownload={onDownload}
        onClose={() => setTemplate(undefined)}
      />
    </div>
  );
}
