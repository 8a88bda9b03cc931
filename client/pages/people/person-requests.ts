/*
 * Builds and sends the requests that add, change and load a person. Adding and editing meet in
 * savePoi, which supplies the ids of the signed-in user, the texts for the response codes and the
 * tracking. An edit sends the loaded state next to the new one, whereas an addition has none, and
 * savePoi tells the two apart by exactly that. Both savers take the values of the form and do the
 * trimming and joining themselves.
 */
import { plainAddress } from "../../../contract/contact-rules";
import type { Envelope, Loose } from "../../../contract/endpoint";
import { unshownFields } from "../../../contract/member-rules";
import type { PersonRecord, SentPerson } from "../../../contract/people";
import type { RequestEvents } from "../../common/analytics";
import { trackOutcome } from "../../common/analytics";
import { loadNow } from "../../common/request/load-now";
import { save } from "../../common/request/save";
import type { Question } from "../../common/screen/dialogs";
import { confirmation, showError } from "../../common/screen/dialogs";
import { hasSeveralCompanies } from "../../common/signed-in/company";
import { requestContext } from "../../common/signed-in/user";
import { text } from "../../common/texts/labels";
import { configuration, saveOptions } from "./messages";
import { type PersonValues, valuesOf } from "./person-rules";
import { confirmChange } from "./same-person";

/** No form offers pictures, topics or customer segments. */
const unused = {
  imageUpload: "",
  socialMediaType: "",
  parentConcent: "",
  customerGroup: "-1",
  middleName: "",
};

/**
 * The part that additions and edits share. It trims the phone number and normalises the address,
 * but leaves names as they are: saveRecord trims those before calling. The superiors are not
 * included, since the two callers encode an empty list differently.
 */
function formFields({ firstName, lastName, gender, cellPhone, email, address1, ...values }: PersonValues) {
  const { grade, classId, loginTypeId, active, isAdmin } = values;
  const contact = { cellPhone: cellPhone.trim(), email: plainAddress(email), address1 };
  return { ...unused, ...contact, firstName, lastName, gender, grade, classId, loginTypeId, active, isAdmin };
}

/** For somebody who is known already, perhaps from another company. */
const moveByImport = () =>
  text(
    "people_moveByImport",
    "To move this person to another company, import a row that names it under “Company Name”, with “Bulk User Import” in this form.",
  );

/**
 * loaded is undefined for a new person. An omitted projectId falls back to that of the signed-in
 * context.
 */
function savePoi(
  poi: Loose<SentPerson>,
  loaded: Loose<SentPerson> | undefined,
  operation: string,
  done: string,
  events: RequestEvents,
  ask?: Question,
  projectId = requestContext().projectId,
) {
  const { clientId, userId } = requestContext();
  const texts = {
    100: done,
    200: text("editaccount_validationemailid", "Email Id already exists."),
    // Several refusals come under this code, each with its own message.
    203: ({ responseMessage }: Envelope) => responseMessage,
    refused: text("default_poinotsavesuccess", "User is not saved successfully"),
  };
  // The loaded state is wrapped in an object with its own poi key, so it has the same outline as
  // the request around it.
  const request = { clientId, userId, projectId, poi, loaded: loaded && { poi: loaded } };
  // notify is taken out because the wrapper below needs to call it; the other options pass through
  // unchanged.
  const { notify, ...options } = saveOptions(operation, texts);
  return save(configuration, "savePoi", request, {
    ...options,
    // The hint about importing appears only if a new person's address exists already and the user
    // has several companies. An edit that meets the same code gets the plain message.
    notify: (message, answer) =>
      !loaded && answer?.responseCode === 200 && hasSeveralCompanies()
        ? showError(message, moveByImport())
        : notify(message, answer),
    onSettled: trackOutcome(events),
    ask,
  });
}

export function saveRecord(values: PersonValues, projectId: string) {
  // Trimmed first, as the display name is built from both parts: “ Ann ” and “Lee ” give “Ann
  // Lee”.
  const [firstName, lastName] = [values.firstName.trim(), values.lastName.trim()];
  // Fields that the form lacks go out as empty strings, spread first so that real values override
  // them. Without superiors the joined list is "", which is turned into null here; an edit sends
  // "" instead.
  return savePoi(
    {
      ...Object.fromEntries(unshownFields.map((field) => [field, ""])),
      ...formFields({ ...values, firstName, lastName, address1: values.address1.trim() }),
      poiId: "0",
      languageId: requestContext().languageId,
      userName: `${firstName} ${lastName}`,
      poiImage: "no-image.png",
      accountNumber: "",
      reportToStr: values.reportTo.join() || null,
    },
    undefined,
    "onSavePOI",
    text("default_poisavesuccess", "User saved successfully"),
    "userSetUpPageAddUser",
    {
      ...confirmation(text("default_doyouwanttoinsertnewuser", "Do you want to add new user?")),
      hint: text(
        "people_listedAlready",
        "If this person is listed already, under an earlier name or address, correct that entry instead: a new account does not show what the old one has reported.",
      ),
    },
    projectId,
  );
}

/**
 * Called for the new and for the loaded state. Fields that the form does not show are copied from
 * the record, so saving does not blank them. The code of the employee is the exception: it goes
 * out empty, with the stored one beside it in employeeCodeChange. In the same way, emailChange
 * holds the stored address next to the one from the form.
 */
const editedPerson = (values: PersonValues, record: PersonRecord) => ({
  ...Object.fromEntries(unshownFields.map((field) => [field, record[field]])),
  ...formFields(values),
  reportToStr: values.reportTo.join(),
  employeeCode: "",
  poiId: String(record.poiId),
  userName: record.userName,
  poiImage: record.poiImage,
  accountNumber: record.accountNo,
  emailChange: record.email,
  employeeCodeChange: record.employeeCode,
});

/**
 * Resolves to undefined if the change is not confirmed, and no request is sent then.
 */
export async function saveEditRecord(values: PersonValues, record: PersonRecord) {
  const confirmed = await confirmChange(record, values);
  if (!confirmed) return undefined;
  // The record passes through the same two conversions as the form's values, so a field nobody
  // touched is equal in both states. The confirmed extras go into the new state only. No further
  // question is passed on, as confirmChange has already run.
  return savePoi(
    { ...editedPerson(values, record), ...confirmed },
    editedPerson(valuesOf(record), record),
    "saveEditRecord",
    text("default_poisaveupdate", "User updated successfully"),
    "userSetUpPageEditUser",
  );
}

/** Shows a message and returns undefined when the person is not found. */
export async function getPoiDetailsById(
  poiId: number | string,
  scope: object = {},
): Promise<PersonRecord | undefined> {
  const notFound = text("default_recordnotfound", "Your search did not match any user details.");
  // The order matters: ids in scope replace those of the signed-in user, so a person can be loaded
  // from another context, and the requested id is set last so that neither can replace it.
  const body = { ...requestContext(), ...scope, poiID: String(poiId) };
  const answer = await loadNow(configuration, "getPoiDetailsByPoiId", body, {
    ...saveOptions("getPoiDetailsById", { 200: notFound }),
    onSettled: trackOutcome("userSetUpPageLoadUserDetails"),
  });
  // An empty list gives undefined, just as a missing answer does, so callers have one case to
  // check.
  return answer?.poi[0];
}
