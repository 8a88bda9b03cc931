import type { Envelope } from "../../../../contract/endpoint";
import type { ContactMethod } from "../../../../contract/notices/constants";
import { onShowMsgDialog } from "../../../common/dialogs";
import { operationFailed } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { session } from "../../../common/stores";
import { context } from "../requests";

const root = "restOstrelWsUrl";

/** A refusal is followed by the service's reason. */
const outcome = (operation: string) => ({
  texts: { 100: "Message sent successfully.", failure: operationFailed(operation) },
  tell(message: string, answer?: Envelope) {
    const isRefused = answer && Number(answer.responseCode) !== 100;
    return onShowMsgDialog(
      isRefused ? `Failed to send. Please configure Event again. ${message}` : message,
      answer?.responseCode,
    );
  },
});

/** To everybody whom the event's rules select: the custom message, or else the event's own text. */
export const sendToEvent = (
  eventNotificationID: number,
  { methodId, methodCode }: ContactMethod,
  customMessage?: string,
) =>
  save(
    root,
    "sendNotificationsToAllPOIs",
    {
      eventNotificationID,
      applyBusinessLogic: "N",
      contactMethodId: methodId,
      contactMethodType: methodCode,
      isMMSBasedNotification: false,
      projectUrl: `${session.get("rootUrl")}v4/`,
      isProcessSchedule: false,
      isCustomMessage: customMessage !== undefined,
      customMessage: encodeURIComponent(customMessage ?? ""),
    },
    outcome("sendNotificationsToAllPOIs"),
  );

export const sendToPeople = (
  poiIds: readonly string[],
  { methodId, methodCode }: ContactMethod,
  message: string,
) =>
  save(
    root,
    "sendNotificationToPOI",
    {
      ...context(),
      messageText: encodeURIComponent(message),
      contactMethodId: methodId,
      contactMethodType: methodCode,
      notificationType: methodCode,
      recipientsAddress: poiIds.join(","),
    },
    outcome("sendNotificationToPOI"),
  );
