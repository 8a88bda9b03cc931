import type { Envelope } from "../../../../contract/endpoint";
import { refusalText } from "../../../common/request/answer-texts";
import { text } from "../../../common/texts/labels";

export const passwordChanged = () =>
  text("chngpass_passwordchangedsuccessmsg", "Your password has been changed successfully!");
export const wrongPassword = () =>
  text("default_credetionalsvalidation", "Wrong current password. Please try again.");
export const databaseException = () => text("default_error_databaseexception", "Database Exception");

/** For the requests that name a person. A reason that the service gives, such as a short password, comes first. */
export const changeRefusal = (answer: Envelope) =>
  refusalText(answer, {
    297: wrongPassword(),
    refused: text("default_credetionalsvalidationUserName", "Incorrect User Name. Please verify again."),
  });
