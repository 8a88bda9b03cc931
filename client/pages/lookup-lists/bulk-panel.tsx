import { Button } from "@mantine/core";
import { useState } from "react";
import type { Envelope } from "../../../contract/endpoint";
import { operationFailed } from "../../common/request/answer-texts";
import { save, saved } from "../../common/request/save";
import { leaveFor, whileBusy } from "../../common/screen/busy";
import { contextWithLanguage, currentUser, isStakeholder } from "../../common/signed-in/user";
import { text } from "../../common/texts/labels";
import { IsValidEmail } from "../../common/typed/validators";
import { mayOpen } from "../../frame/permitted";
import { AsyncButton } from "../../parts/async-button";
import { Fields, FormButtons } from "../../parts/form/record-form";
import {
  confirmUpload,
  EmailChips,
  type Emails,
  noEmails,
  WorkbookField,
  workbookBody,
  workbookFault,
} from "../../parts/import";
import { type Kind, kinds, type Page } from "./kinds";
import { showError, showNotice } from "./messages";
import { TemplateLink } from "./template-link";

const endpoints = {
  category: "categoryBulkUpload",
  location: "locationBulkUpload",
  action: "reportActionBulkUpload",
  department: "departmentBulkUpload",
} as const;
const noticeId = "bulkUpload_Alert";
const answerTime = 4000;

const addressesOf = ({ chips, typed }: Emails) => (typed.trim() ? [...chips, typed.trim()] : chips);

function faultOf(file: File | undefined, emails: Emails, page: Page) {
  const addresses = addressesOf(emails);
  const lacksAddress = !page.isMain && (addresses.length === 0 || !addresses.every(IsValidEmail));
  return file && lacksAddress ? "Please enter a valid Email Id" : workbookFault(file);
}

/** The main page has the outcome mailed to the administrator, the other one to the addresses typed. */
async function upload(kind: Kind, page: Page, file: File, emails: Emails, onAnswer: () => void) {
  const { userId, projectId, clientId, languageId } = contextWithLanguage();
  const { emailId, regType } = currentUser();
  const body = { ...(await whileBusy(() => workbookBody(file))), userId, projectId, clientId, languageId };
  const options = {
    reload: false,
    texts: {
      100: text("default_bulkImport", "File upload is in progress, status will be notified through email"),
      failure: operationFailed("importDataWithDts"),
    },
    notify: (message: string, answer?: Envelope) =>
      answer ? showNotice(noticeId, message, answerTime, answer.responseCode === 100) : showError(message),
    onSettled: (answer?: Envelope) => answer && onAnswer(),
  };
  if (page.isMain) {
    const own = { emailId: emailId ?? "", reqstackHolderFlag: String(isStakeholder()), regType };
    return save("restVoxtrelWsUrl", endpoints[kind], { ...body, ...own }, options);
  }
  const own = { dtsId: "0", emailList: addressesOf(emails).join(","), uploadType: "BulkUpload" };
  const name = kind === "category" ? endpoints.category : endpoints.location;
  return save("restDtsUtilityWsUrl", name, { ...body, ...own }, options);
}

interface Props {
  kind: Kind;
  page: Page;
  template: string;
  onClose(): void;
}

export function BulkPanel({ kind, page, template, onClose }: Props) {
  const [file, setFile] = useState<File>();
  const [emails, setEmails] = useState(noEmails);

  const resetFields = () => {
    setFile(undefined);
    setEmails(noEmails);
    if (page.isMain) onClose();
  };
  const onAnswer = () => {
    resetFields();
    saved.emit();
    if (!page.isMain && mayOpen("bulkUpload")) setTimeout(() => leaveFor("bulkUpload"), answerTime);
  };
  const onUpload = async () => {
    const fault = faultOf(file, emails, page);
    if (fault) return showNotice(noticeId, fault, 5000);
    if (file && (await confirmUpload(resetFields))) await upload(kind, page, file, emails, onAnswer);
  };
  const link = page.isMain
    ? { label: "Download Template", title: "Download Template", regType: currentUser().regType }
    : { label: "Download Import Template(s)", title: "Download Templates" };
  return (
    <>
      <Fields>
        <TemplateLink name={template} {...link} />
        {!page.isMain && (
          <EmailChips id={`recipient_email${kinds[kind].choice}`} value={emails} onChange={setEmails} />
        )}
        <WorkbookField id={`bulkfileInput${kinds[kind].choice}`} file={file} onChange={setFile} />
      </Fields>
      <FormButtons>
        <Button variant="default" onClick={resetFields}>
          {page.isMain ? "Cancel" : "Reset"}
        </Button>
        <AsyncButton onClick={onUpload}>Upload</AsyncButton>
      </FormButtons>
    </>
  );
}
