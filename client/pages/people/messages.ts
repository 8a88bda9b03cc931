import type { Envelope } from "../../../contract/endpoint";
import { confirmation, showDialog } from "../../common/dialogs";
import { text } from "../../common/labels";
import { type AnswerTexts, asOperation } from "../../common/request/answer-texts";

export const configuration = "restConfigurationWsUrl";
export const administration = "restAdminWsUrl";

export const showError = (message: string, hint?: string) =>
  showDialog({ id: "account-modal-error", message, hint, mark: "alert" });

export const showNotice = (message: string, mark: "done" | "alert" = "done", closeAfter = 2000) =>
  showDialog({ id: "account-modal", message, mark, closeAfter });

/** The options of a save. What is said about the codes in `notices` closes by itself; the rest waits to be read. */
export const saveOptions = (operation: string, texts: AnswerTexts = {}, notices = [100]) => ({
  ...asOperation(operation, texts),
  notify: (message: string, answer?: Envelope) =>
    answer && notices.includes(answer.responseCode)
      ? showNotice(message, [0, 100].includes(answer.responseCode) ? "done" : "alert")
      : showError(message),
});

export const updateQuestion = () =>
  confirmation(text("default_doyouwanttoupdateuser", "Do you want to update  user?"));
