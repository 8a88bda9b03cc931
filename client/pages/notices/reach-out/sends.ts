import type { Envelope } from "../../../../contract/endpoint";
import type { ContactMethod } from "../../../../contract/notices/constants";
import { operationFailed } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { onShowMsgDialog } from "../../../common/screen/dialogs";
import { contextAsNumbers, requestContext } from "../../../common/signed-in/user";
import { session } from "../../../common/stores";
import { type Delivered, withLeftOut } from "../left-out";

const root = "restOstrelWsUrl";

type Sent = Envelope & Partial<Delivered>;

/** The day's limit is reached, or the channel is not set up: no other choice would help. */
const codesOfService = [429, 503];

/** A refusal is followed by the service's reason, and a success by how many were left out. */
function resultText(message: string, answer: Sent, method: ContactMethod, advice: string) {
  const code = Number(answer.responseCode);
  if (code === 100) return withLeftOut(message, answer, method.channel);
  return codesOfService.includes(code) ? message : `Failed to send. ${advice}${message}`;
}

const outcome = (operation: string, method: ContactMethod, advice = "") => ({
  texts: { 100: "Message sent successfully.", failure: operationFailed(operation) },
  notify: (message: string, answer?: Sent) =>
    onShowMsgDialog(answer ? resultText(message, answer, method, advice) : message, answer?.responseCode),
});

/** To everybody whom the event's rules select: the custom message, or else the event's own text. */
export const sendToEvent = (eventNotificationID: number, method: ContactMethod, customMessage?: string) =>
  save(
    root,
    "sendNotificationsToAllPOIs",
    {
      eventNotificationID,
      applyBusinessLogic: "N",
      contactMethodId: method.methodId,
      contactMethodType: method.methodCode,
      isMMSBasedNotification: false,
      projectUrl: `${session.get("rootUrl")}v4/`,
      isProcessSchedule: false,
      isCustomMessage: customMessage !== undefined,
      customMessage: encodeURIComponent(customMessage ?? ""),
      languageId: requestContext().languageId,
    },
    outcome("sendNotificationsToAllPOIs", method, "Please configure Event again. "),
  );

export const sendToPeople = (poiIds: readonly string[], method: ContactMethod, message: string) =>
  save(
    root,
    "sendNotificationToPOI",
    {
      ...contextAsNumbers(),
      messageText: encodeURIComponent(message),
      contactMethodId: method.methodId,
      contactMethodType: method.methodCode,
      notificationType: method.methodCode,
      recipientsAddress: poiIds.join(","),
    },
    outcome("sendNotificationToPOI", method),
  );
