import type { Envelope, Loose } from "../../../contract/endpoint";
import type { PersonRecord, SentPerson } from "../../../contract/people";
import type { RequestEvents } from "../../common/analytics";
import { trackOutcome } from "../../common/analytics";
import { save } from "../../common/request/save";
import type { Question } from "../../common/screen/dialogs";
import { confirmation } from "../../common/screen/dialogs";
import { requestContext } from "../../common/signed-in/user";
import { text } from "../../common/texts/labels";
import { configuration, saveOptions, updateQuestion } from "./messages";
import { type PersonValues, valuesOf } from "./person-rules";

export function sentFields({ firstName, lastName, gender, cellPhone, email, ...values }: PersonValues) {
  const { address1, grade, classId, loginTypeId, active, isAdmin, reportTo } = values;
  return {
    ...{ firstName, lastName, gender, cellPhone, email, address1, grade, classId, loginTypeId, active },
    ...{ isAdmin, reportToStr: reportTo.join() },
  };
}

function savePoi(
  poi: Loose<SentPerson>,
  operation: string,
  done: string,
  events: RequestEvents,
  ask: Question,
) {
  const { clientId, userId, projectId } = requestContext();
  const texts = {
    100: done,
    200: text("editaccount_validationemailid", "Email Id already exists."),
    // Both the unknown department and the last administrator come under this code, each with its own message.
    203: ({ responseMessage }: Envelope) => responseMessage,
    refused: text("default_poinotsavesuccess", "User is not saved successfully"),
  };
  const options = { ...saveOptions(operation, texts), onSettled: trackOutcome(events), ask };
  return save(configuration, "savePoi", { clientId, userId, projectId, poi }, options);
}

export const saveRecord = (values: PersonValues) =>
  savePoi(
    { ...sentFields(values), poiId: "0", languageId: requestContext().languageId },
    "onSavePOI",
    text("default_poisavesuccess", "User saved successfully"),
    "userSetUpPageAddUser",
    confirmation(text("default_doyouwanttoinsertnewuser", "Do you want to add new user?")),
  );

export const saveEditRecord = (values: PersonValues, record: PersonRecord) =>
  savePoi(
    { ...sentFields(values), loaded: sentFields(valuesOf(record)), poiId: String(record.poiId) },
    "saveEditRecord",
    text("default_poisaveupdate", "User updated successfully"),
    "userSetUpPageEditUser",
    updateQuestion([record], values.grade),
  );

/** Shows a message and returns undefined when the person is not found. */
export async function getPoiDetailsById(
  poiId: number | string,
  scope: object = {},
): Promise<PersonRecord | undefined> {
  const notFound = text("default_recordnotfound", "Your search did not match any user details.");
  const body = { ...requestContext(), ...scope, poiID: String(poiId) };
  const answer = await save(configuration, "getPoiDetailsByPoiId", body, {
    ...saveOptions("getPoiDetailsById", { 200: notFound }),
    onSettled: trackOutcome("userSetUpPageLoadUserDetails"),
    reload: false,
  });
  return answer?.poi[0];
}
