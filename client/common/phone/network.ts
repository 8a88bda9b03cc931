import { session } from "../stores";
import { text } from "../texts/labels";
import { isMobileDevice, phone } from "./";

const online = ["unknown", "ethernet", "wifi", "2g", "3g", "4g", "cellular"];

/** Desktop browsers always count as online, and so does a phone that cannot tell. */
export function checkConnectionCommon(): boolean {
  if (!isMobileDevice()) return true;
  try {
    return online.includes(phone().connectionType());
  } catch (error) {
    console.log(error);
    return true;
  }
}

/** Built in, because the labels may have failed to load. */
const messages: Record<string, string> = {
  "11": "Netwerkconnectiviteit is niet beschikbaar",
  "24": "La conectividad de red no está disponible",
};

/** An exchange without a proper answer. */
export interface Breakdown {
  /** The id in the service's log, where the service still answered. */
  reference?: string;
  /** A proxy has answered in place of the service. */
  isStopped?: boolean;
}

/** Puts the id of a breakdown below the words for it, so that an operator can find it. */
export const withReference = (message: string, { reference }: Breakdown = {}) =>
  reference ? `${message}\n${text("failure_reference", "Reference")} ${reference}` : message;

export const noAnswer = () => text("labels_noAnswer", "The server did not answer.");

export const getMessageNetwokErrorCommon = (breakdown: Breakdown = {}) =>
  breakdown.isStopped
    ? noAnswer()
    : withReference(
        messages[session.get("sessionLanguageId") ?? ""] ??
          text("network_lost", "Network Connectivity is UnAvailable"),
        breakdown,
      );
