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

let latestBreakdown = "";
let isServiceStopped = false;

/**
 * Called after each request, with the id in the service's log where the service broke down. `isStopped`: a proxy has
 * answered in its place.
 */
export function noteOutcome(breakdown = "", isStopped = false) {
  latestBreakdown = breakdown;
  isServiceStopped = isStopped;
}

/** Puts the id of a breakdown below the words for a lost network, so that an operator can find it. */
export const withReference = (message: string, breakdown = latestBreakdown) =>
  breakdown ? `${message}\n${text("failure_reference", "Reference")} ${breakdown}` : message;

export const noAnswer = () => text("labels_noAnswer", "The server did not answer.");

export const getMessageNetwokErrorCommon = (breakdown?: string) =>
  isServiceStopped
    ? noAnswer()
    : withReference(
        messages[session.get("sessionLanguageId") ?? ""] ??
          text("network_lost", "Network Connectivity is UnAvailable"),
        breakdown,
      );
