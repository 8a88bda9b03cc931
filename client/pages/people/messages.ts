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

/** Menus are loaded with a sign-in. */
export const menusChangeLater = () =>
  text("people_menusChangeLater", "People see the change in their menu once they sign in again.");

export const saveOptions = (operation: string, texts: AnswerTexts = {}, hint?: string) => ({
  ...asOperation(operation, texts),
  notify: (message: string, answer?: Envelope & { daysToWait?: number }) =>
    answer && [0, 100].includes(answer.responseCode)
      ? showNotice(message, hint ?? messagesWait(answer.daysToWait))
      : showError(message),
});

type Changed = Named & Pick<PersonRecord, "isAdmin">;

/** Only managers are administrators: names those whom this user type would demote. */
export function endsAdministrator(people: Changed[], grade: string) {
  const demoted = grade === managerType ? [] : people.filter(({ isAdmin }) => isAdmin);
  const names = demoted.map(nameOf).join(", ");
  return names && `${text("people_endsAdmin", "No longer an administrator after this:")} ${names}`;
}

export const updateQuestion = (
  people: Changed[],
  grade: string,
  question = text("default_doyouwanttoupdateuser", "Do you want to update  user?"),
) => confirmation([question, endsAdministrator(people, grade)].filter(Boolean).join("\n"));
