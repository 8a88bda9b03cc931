import type { Envelope } from "../../../contract/endpoint";
import type { PersonRecord } from "../../../contract/people";
import { type AnswerTexts, asOperation } from "../../common/request/answer-texts";
import { confirmation, showDialog, showError } from "../../common/screen/dialogs";
import { messagesWait } from "../../common/texts/days";
import { text, withColon } from "../../common/texts/labels";
import { managerType, type Named, nameOf, reporterType } from "./captions";
import type { PersonValues } from "./person-rules";

export const configuration = "restConfigurationWsUrl";
export const administration = "restAdminWsUrl";

/** A success. It closes by itself, unless there is more to read. */
export const showNotice = (message: string, hint?: string) =>
  showDialog({ id: "account-modal", message, hint, mark: "done", closeAfter: hint ? undefined : 2000 });

/** Menus are loaded with a sign-in. */
export const menusChangeLater = () =>
  text("people_menusChangeLater", "People see the change in their menu once they sign in again.");

export const invitationLanguage = () =>
  text("people_invitationLanguage", "New people are written to in the language that you use here.");

export const saveOptions = (operation: string, texts: AnswerTexts = {}, hint?: string) => ({
  ...asOperation(operation, texts),
  notify: (message: string, answer?: Envelope & { daysToWait?: number }) =>
    answer && [0, 100].includes(answer.responseCode)
      ? showNotice(message, hint ?? messagesWait(answer.daysToWait))
      : showError(message),
});

type Changed = Named & Pick<PersonRecord, "isAdmin" | "grade" | "active">;
/** What is missing stays as it is. */
type Changes = Partial<Pick<PersonValues, "grade" | "active">>;

/** Only managers are administrators: names those whom this user type would demote. */
function endsAdministrator(people: Changed[], { grade }: Changes) {
  const demoted = !grade || grade === managerType ? [] : people.filter(({ isAdmin }) => isAdmin);
  const names = demoted.map(nameOf).join(", ");
  return names && `${text("people_endsAdmin", "No longer an administrator after this:")} ${names}`;
}

/** A manager above reads the reports of another company only by way of those who answer there. */
function endsAnswering(people: Changed[], { grade, active }: Changes) {
  const isEnd = active === "N" || grade === reporterType;
  const leaving = people.filter((one) => isEnd && one.active === "Y" && one.grade !== reporterType);
  if (leaving.length === 0) return "";
  const warning = text(
    "people_endsAnswering",
    "Where nobody else answers reports, only administrators can read them then, not even a manager of another company to whom this person reports.",
  );
  return people.length === 1 ? warning : `${withColon(leaving.map(nameOf).join(", "))} ${warning}`;
}

/** What a question before a change says of its consequences. */
export const consequences = (people: Changed[], changes: Changes) =>
  [endsAdministrator(people, changes), endsAnswering(people, changes)].filter(Boolean);

export const updateQuestion = (
  people: Changed[],
  changes: Changes,
  question = text("default_doyouwanttoupdateuser", "Do you want to update  user?"),
) => confirmation([question, ...consequences(people, changes)].join("\n"));
