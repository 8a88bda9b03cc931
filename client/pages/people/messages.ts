import type { Envelope } from "../../../contract/endpoint";
import type { PersonRecord } from "../../../contract/people";
import { type AnswerTexts, asOperation } from "../../common/request/answer-texts";
import { confirmation, showDialog, showError } from "../../common/screen/dialogs";
import { messagesWait } from "../../common/texts/days";
import { text } from "../../common/texts/labels";
import { managerType, type Named, nameOf } from "./captions";

export const configuration = "restConfigurationWsUrl";
export const administration = "restAdminWsUrl";

/** A success. It closes by itself, unless there is more to read. */
export const showNotice = (message: string, hint?: string) =>
  showDialog({ id: "account-modal", message, hint, mark: "done", closeAfter: hint ? undefined : 2000 });

export const saveOptions = (operation: string, texts: AnswerTexts = {}) => ({
  ...asOperation(operation, texts),
  notify: (message: string, answer?: Envelope & { daysToWait?: number }) =>
    answer && [0, 100].includes(answer.responseCode)
      ? showNotice(message, messagesWait(answer.daysToWait))
      : showError(message),
});

/** Only managers are administrators: the question names those whom this user type would demote. */
export function updateQuestion(
  people: (Named & Pick<PersonRecord, "isAdmin">)[],
  grade: string,
  question = text("default_doyouwanttoupdateuser", "Do you want to update  user?"),
) {
  const demoted = grade === managerType ? [] : people.filter(({ isAdmin }) => isAdmin);
  const names = demoted.map(nameOf).join(", ");
  const warning = text("people_endsAdmin", "No longer an administrator after this:");
  return confirmation(names ? `${question}\n${warning} ${names}` : question);
}
